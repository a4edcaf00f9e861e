#pragma once

#include <memory>

class CAnimationSystem;
class CCompoundSprite;
class CSprite;
struct SCompoundSprite;
struct SSpriteInfo;

// The picture of a task: nothing, one cell or a compound sprite. A copy is a new sprite of the same look that hangs
// nowhere, so a task that holds one is cloned like any other.
class CTaskSprite
{
public:
    CTaskSprite();
    CTaskSprite(const CTaskSprite& other);
    CTaskSprite& operator=(const CTaskSprite&) = delete;
    ~CTaskSprite();

    // Each takes the place of what it showed. Null changes nothing.
    void SetCell(SSpriteInfo* cell);
    void SetCompound(SCompoundSprite* definition);
    std::unique_ptr<CSprite> Release();

    CSprite* Get() const { return m_sprite.get(); }
    CSprite* operator->() const { return Get(); }
    explicit operator bool() const { return m_sprite != nullptr; }
    // Null unless it is one, and has one.
    CCompoundSprite* GetCompound() const;
    CAnimationSystem* GetAnimation() const;

    // Loops, or plays once and stands still that many seconds before the end. The compounds in it loop either way.
    void Play(bool loop, float stopShortBy);

private:
    std::unique_ptr<CSprite> m_sprite;
};
