#pragma once

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Colour.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

class CTexture;
struct SCompoundSprite;
struct SSpriteInfo;

enum eStageObjectType : int32_t
{
    STAGE_SPRITE = 1,
    STAGE_COMPOUND = 2
};

// An actor of a stage file, as it stands before the animation moves it.
class CStageObject
{
public:
    virtual ~CStageObject() = default;
    // Whether there is something to show.
    virtual bool IsValid() const = 0;

    eStageObjectType type;
    int32_t uid = 0; // what timelines call it
    CVec2 position;
    CVec2 alignmentPoint; // counts when an alignment is SA_CUSTOM
    CVec2 scale = {1.0f, 1.0f};
    SPRITE_ALIGNMENT horizontalAlignment = SA_CENTRE;
    SPRITE_ALIGNMENT verticalAlignment = SA_CENTRE;
    float angle = 0.0f;
    CRGBA colour = c_White;
    bool shown = true;

protected:
    explicit CStageObject(eStageObjectType type_) : type(type_) {}
};

class CSpriteObject : public CStageObject
{
public:
    explicit CSpriteObject(SSpriteInfo* info) : CStageObject(STAGE_SPRITE), spriteInfo(info) {}
    bool IsValid() const override { return spriteInfo != nullptr; }

    SSpriteInfo* spriteInfo;
};

class CCompoundObject : public CStageObject
{
public:
    explicit CCompoundObject(SCompoundSprite* nested) : CStageObject(STAGE_COMPOUND), definition(nested) {}
    bool IsValid() const override { return definition != nullptr; }

    SCompoundSprite* definition; // the texture manager's
};

// What a stage file describes, read once and kept by the texture manager. Any number of CCompoundSprites are built from
// it. After a failed load it is empty: no actors and no animation.
struct SCompoundSprite
{
    std::vector<std::unique_ptr<CStageObject>> actors;
    std::unique_ptr<CAnimationSystem> animation;
    CTexture* texture = nullptr; // of the last actor
    std::string name;            // the stage file
    std::string folder;
    CVec2 alignmentPoint;
    SPRITE_ALIGNMENT horizontalAlignment = SA_CENTRE;
    SPRITE_ALIGNMENT verticalAlignment = SA_CENTRE;
    std::atomic<int32_t> useCount = 0; // look-ups, counted by the texture manager
};
