#include "Game/Objects/Weapons/Tasks/TaskSprite.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Objects/Towers/SpriteCopy.h"

CTaskSprite::CTaskSprite() = default;
CTaskSprite::~CTaskSprite() = default;

CTaskSprite::CTaskSprite(const CTaskSprite& other)
{
    if (const CCompoundSprite* compound = other.GetCompound())
        m_sprite = CopySprite(*compound);
    else if (other)
        SetCell(other->GetSpriteInfo());
}

void CTaskSprite::SetCell(SSpriteInfo* cell)
{
    if (!cell)
        return;
    if (m_sprite && !m_sprite->IsCompound())
        m_sprite->SetSpriteInfo(cell);
    else
        m_sprite = std::make_unique<CSprite>(cell, false, 0.0f, 0.0f);
}

void CTaskSprite::SetCompound(SCompoundSprite* definition)
{
    if (definition)
        m_sprite = std::make_unique<CCompoundSprite>(CVec2(), definition, nullptr);
}

std::unique_ptr<CSprite> CTaskSprite::Release()
{
    return std::move(m_sprite);
}

CCompoundSprite* CTaskSprite::GetCompound() const
{
    return m_sprite && m_sprite->IsCompound() ? static_cast<CCompoundSprite*>(m_sprite.get()) : nullptr;
}

CAnimationSystem* CTaskSprite::GetAnimation() const
{
    const CCompoundSprite* compound = GetCompound();
    return compound ? compound->GetAnimation() : nullptr;
}

void CTaskSprite::Play(bool loop, float stopShortBy)
{
    CAnimationSystem* animation = GetAnimation();
    if (!animation)
        return;
    if (loop)
        animation->PlayLooping(false);
    else
        animation->PlayTo(animation->length - stopShortBy);
    animation->PlayChildrenLooping();
}
