/*
 * Makes a fresh sprite from another's definition, and prepares a sprite's parts and muzzle
 * position for a tower.
 */
#include "Game/Objects/Towers/SpriteCopy.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"

std::unique_ptr<CCompoundSprite> CopySprite(const CCompoundSprite& original)
{
    // The copy shares the definition and event manager but starts at the default position, and the
    // original's animation time is not carried over.
    auto copy = std::make_unique<CCompoundSprite>(CVec2(), original.GetDefinition(), original.GetEventManager());
    copy->SetCustomAlignment(original.GetCustomAlignment());
    if (copy->GetHorizontalAlignment() != original.GetHorizontalAlignment() ||
        copy->GetVerticalAlignment() != original.GetVerticalAlignment())
        copy->SetAlignment(original.GetHorizontalAlignment(), original.GetVerticalAlignment());
    return copy;
}

void RewindAndLoopSubCompounds(CCompoundSprite& sprite, float startTime)
{
    for (CCompoundSprite* part : sprite.GetSubCompounds())
        if (CAnimationSystem* animation = part->GetAnimation())
        {
            animation->SetTime(startTime, true);
            animation->PlayLooping(true);
        }
}

CVec2 FindFirePosition(const CCompoundSprite& sprite)
{
    const CAnimationSystem* animation = sprite.GetAnimation();
    const SCustomVariable* variable = animation ? animation->FindCustomVariable("FirePosition") : nullptr;
    // get_if gives null for a variable of another type, so that case ends in the default position,
    // just like a missing animation or variable.
    const CVec2* position = variable ? std::get_if<CVec2>(&variable->value) : nullptr;
    return position ? *position : CVec2();
}
