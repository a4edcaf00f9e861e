/*
 * Builds the pieces that several cards share: layouts loaded from JSON, a scaled-down corner
 * button and a burst of sparkles. The free functions return raw pointers or a unique_ptr and keep
 * nothing between calls. COneShotLayout ties its visibility to its animation: it starts hidden,
 * Play() rewinds and shows it, and both process paths hide it again once the animation has
 * stopped.
 */
#include "Game/Objects/UI/Cards/CardKit.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Utilities/BasePointers.h"
#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

SCompoundSprite* LoadLayout(const IBasePointers& services, const std::string& file)
{
    return services.textureManager->LoadCompound("Assets/JSON/UILayout/", file, false);
}

} // namespace

CCompoundSprite* NewLayout(const IBasePointers& services, const std::string& file, CVec2 position)
{
    return new CCompoundSprite(position, LoadLayout(services, file), services.eventManager);
}

void ShowLastFrame(CCompoundSprite& layout)
{
    // A layout without an animation stays as it was loaded.
    if (const CAnimationSystem* const animation = layout.GetAnimation())
        layout.SetTime(animation->length);
}

CSpriteButton* AddCardCornerButton(CBasePositionableObject& face, const CBasePositionableObject& card, CInput* input,
                                   const char* name, SSpriteInfo* cell)
{
    constexpr float c_scale = 0.7f;
    CSpriteButton* const button = AddNode<CSpriteButton>(face, input, name, cell, true, 0.0f, 0.0f);
    // The card's centre is the origin and negative y is up. On a card of 200 by 300, a button of
    // 40 by 40 gets its centre at (80, -130). The measures are taken before the button is scaled
    // down.
    button->SetXY(card.GetHalfWidth() - button->GetHalfWidth(), button->GetHalfHeight() - card.GetHalfHeight());
    button->SetUniformScale(c_scale);
    return button;
}

SSpriteInfo* FindSparkleCell(const IBasePointers& services)
{
    CTextureManager& textures = *services.textureManager;
    return textures.SpriteInfoExists("shared_sheet", "sparkle_shared")
               ? textures.GetSpriteInfoPtr("shared_sheet", "sparkle_shared")
               : nullptr;
}

std::unique_ptr<CSparkleBurst> MakeCardSparkles(const IBasePointers& services)
{
    return std::make_unique<CSparkleBurst>(FindSparkleCell(services), 16, SSpread{1.0f, 0.4f}, SSpread{50.0f, 15.0f});
}

COneShotLayout::COneShotLayout(const IBasePointers& services, const std::string& file, CVec2 position)
    : CCompoundSprite(position, LoadLayout(services, file), nullptr)
{
    SetVisible(false);
}

void COneShotLayout::Process(const SGameTime& time)
{
    // The base goes first, so an animation that ends in this call hides the layout in the same
    // frame.
    CCompoundSprite::Process(time);
    ShowWhilePlaying();
}

void COneShotLayout::ProcessTree(const SGameTime& time)
{
    CCompoundSprite::ProcessTree(time);
    ShowWhilePlaying();
}

void COneShotLayout::Play()
{
    if (CAnimationSystem* const animation = GetAnimation())
    {
        animation->Restart();
        // Poses the parts at the start at once; otherwise the end pose of the last run could still
        // be seen.
        animation->ApplyKeyframes();
    }
    ShowWhilePlaying();
}

void COneShotLayout::ShowWhilePlaying()
{
    SetVisible(GetAnimation() && GetAnimation()->IsPlaying());
}
