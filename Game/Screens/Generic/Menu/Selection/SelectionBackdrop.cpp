#include "Game/Screens/Generic/Menu/Selection/SelectionBackdrop.h"

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Objects/UI/Cards/CardKit.h"

#include <cmath>

CSelectionBackdrop::CSelectionBackdrop(CBaseScreen& screen)
{
    screen.StartUsingAsset(CAssetBag::ASSET_TEXTURE, "map_select_walls");
    screen.StartUsingAsset(CAssetBag::ASSET_TEXTURE, "cog_sheet");
    const CVec2 centre = GetLayoutSize() * 0.5f;
    m_rear.reset(NewLayout(screen, "map_select_rear.json", centre));
    m_cogs.reset(NewLayout(screen, "rotating_cog_layout.json", centre));
    m_front.reset(NewLayout(screen, "map_select_front.json", centre));
    m_rear->SetAnimationTime(0.0f);
    m_front->SetAnimationTime(0.0f);
}

CSelectionBackdrop::~CSelectionBackdrop() = default;

void CSelectionBackdrop::Process(const SGameTime& time)
{
    m_rear->Process(time);
    m_front->Process(time);
}

void CSelectionBackdrop::SyncCogsToList(float scrollOffset)
{
    for (CCompoundSprite* const cog : m_cogs->GetSubCompounds())
        cog->SetTime(1.0f - std::fmod(scrollOffset, 1.0f));
}

void CSelectionBackdrop::DrawRear()
{
    m_rear->Draw(true);
    m_cogs->Draw(true);
}

void CSelectionBackdrop::DrawFront()
{
    m_front->Draw(true);
}
