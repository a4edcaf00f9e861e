#include "Game/Screens/Generic/Menu/Daily/DailyChallengeScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ScissorObject.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/MainButton.h"
#include "Game/Objects/UI/Selection/TrackThumbnail.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"

#include <span>

namespace
{

constexpr unsigned int c_textDailyChallenge = 339;
constexpr unsigned int c_textChallengeIsSet = 342;
constexpr const char* c_priceFont = "oetztype_30_black_stroke";

// From the middle of the screen.
constexpr CVec2 c_trackWindowPlace = {-54.0f, 0.0f};
constexpr CVec2 c_trackWindowSize = {200.0f, 144.0f};
constexpr CVec2 c_towerWindowPlace = {110.0f, 0.0f};
constexpr float c_towerIconReach = 25.0f;
constexpr float c_towerIconSize = 46.0f;

constexpr float c_stallTitleY = 10.0f;
constexpr float c_challengeIsSetY = 306.0f;
constexpr float c_spinAboveEdge = 35.0f;
constexpr float c_stallMargin = 5.0f;
constexpr float c_priceIconX = -113.0f;
constexpr float c_priceTextX = 10.0f;

struct SShakeStep
{
    float to;
    float seconds;
};
constexpr SShakeStep c_stallShake[] = {{1.0f, 0.05f}, {-1.0f, 0.1f}, {0.5f, 0.075f}, {-0.5f, 0.05f}, {0.0f, 0.025f}};
constexpr SShakeStep c_pictureShake[] = {{1.0f, 0.05f},    {-1.0f, 0.1f},    {0.5f, 0.075f}, {-0.5f, 0.05f},
                                         {0.25f, 0.0375f}, {-0.25f, 0.025f}, {0.0f, 0.0125f}};
constexpr float c_stallShakeHeight = 10.0f;
constexpr float c_pictureShakeHeight = 5.0f;
constexpr float c_pictureShakeDelay = 0.2f;

TransitionSlot MakeShake(CTransitions* transitions, std::span<const SShakeStep> steps, float delay)
{
    TransitionSlot shake(transitions);
    float from = 0.0f;
    for (const SShakeStep& step : steps)
    {
        const TRANSITION_TYPE easing = from == 0.0f      ? TRANSITION_QUAD_IN
                                       : step.to == 0.0f ? TRANSITION_QUAD_OUT
                                                         : TRANSITION_QUAD_IN_OUT;
        shake.AddSegment(from, step.to, step.seconds, easing);
        from = step.to;
    }
    shake.Restart(delay);
    return shake;
}

} // namespace

void CDailyChallengeScreen::CreateStall()
{
    for (const char* const sheet : {"shared_sheet", "newshared", "daily_challenge", "quest_icons", "cog_sheet"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    StartUsingAsset(CAssetBag::ASSET_FONT, c_priceFont);
    const std::string word = StringHelper::ToLower(DifficultyName(m_difficulty));
    const CVec2 centre = GetLayoutSize() * 0.5f;

    m_root.reset(new CBasePositionableObject);
    m_wheelBack = AddStage("daily_challenge_wheel_back.json");
    m_wheelBack->SetAnimationTime(0.0f);
    m_towerWindow = AddNode<CBasePositionableObject>(*m_root);
    m_towerWindow->SetXY(centre + c_towerWindowPlace);
    m_door = AddStageButton("Door", "daily_challenge_door_" + word + ".json");
    m_questionMark = AddStageButton("QuestionMark", "daily_challenge_questionmark.json");
    m_questionMark->SetAnimationTime(0.0f);

    auto* const window = AddNode<CScissorObject>(*m_root, c_trackWindowSize * -0.5f, c_trackWindowSize);
    window->relative = true;
    window->SetXY(centre + c_trackWindowPlace);
    m_pictureWindow = window;

    m_spinSprite = AddStage("daily_challenge_spin.json");
    m_spinSprite->SetVisible(false);
    m_wheel = AddStage("daily_challenge_wheel.json");
    AddStage("daily_challenge_ring_" + word + ".json");
    for (size_t side = 0; side < m_vines.size(); ++side)
    {
        const float flip = side == 0 ? 1.0f : -1.0f;
        SetupSpriteObject(&m_vines[side], m_root.get(), "newshared", "newshared_vines", SA_LEFT, SA_TOP, 0.0f, 0.0f);
        m_vines[side]->SetScaleX(flip);
        SetupSpriteObject(&m_leaves[side], m_root.get(), "newshared", "newshared_leaves", SA_LEFT, SA_TOP, 0.0f, 0.0f);
        m_leaves[side]->SetScale(flip, -1.0f);
    }
    SetupFontObject(&m_title, m_root.get(), m_mainFont, {centre.x, c_stallTitleY}, SA_CENTRE, SA_TOP,
                    loc->GetText(c_textDailyChallenge), c_White);
    CreateButtons();
    PlaceEdges();
}

CCompoundSprite* CDailyChallengeScreen::AddStage(const std::string& file)
{
    CCompoundSprite* const stage = NewLayout(*this, "Daily_Challenge/" + file, GetLayoutSize() * 0.5f);
    m_root->AddChild(stage);
    return stage;
}

CCompoundSpriteButton* CDailyChallengeScreen::AddStageButton(const std::string& name, const std::string& file)
{
    auto* const button = AddNode<CCompoundSpriteButton>(
        *m_root, input, name, false, GetLayoutSize() * 0.5f,
        textureManager->LoadCompound("Assets/JSON/UILayout/Daily_Challenge/", file, false));
    button->AddDelegate({c_anyPointer, BE_CLICK, this});
    return button;
}

void CDailyChallengeScreen::CreateButtons()
{
    m_close = CreateBackButton(this, "Close", true);
    m_root->AddChild(m_close);

    SMainButtonDef look;
    look.font = m_mainFont;
    look.labelColour = c_White;
    look.labelY = -2.0f;
    m_spin = AddNode<CMainButton>(*m_root, input, this, "Spin", loc->GetText(c_textSpin),
                                  textureManager->GetSpriteInfoPtr("daily_challenge", "daily_challenge_button"),
                                  nullptr, look);
    m_spin->SetXY(GetLayoutSize().x * 0.5f, GetLayoutSize().y - c_spinAboveEdge);
    m_price = m_spin->AddSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_shared"),
                                c_priceIconX, 0.0f);
    CTextObject* priceText = nullptr;
    SetupFontObject(&priceText, m_price, fontManager->GetFont(c_priceFont), {c_priceTextX, 0.0f}, SA_LEFT, SA_CENTRE,
                    FormatZoderiVerur(c_respinPrice), c_GreenText);
    m_price->SetVisible(false);

    m_play = AddNode<CMainButton>(*m_root, input, this, "Play", "",
                                  textureManager->GetSpriteInfoPtr("newshared", "newshared_button"),
                                  textureManager->GetSpriteInfoPtr("shared_sheet", "resume"), look);
    SetPlayEnabled(false);

    m_zoderiVerurButton =
        CreateZoderiVerurButton(this, storeInterface && storeInterface->standardRewards, "ZoderiVerur", true);
    m_root->AddChild(m_zoderiVerurButton);
}

void CDailyChallengeScreen::CreateLockedText()
{
    AddNode<CTextObject>(*m_root, CVec2(GetLayoutSize().x * 0.5f, c_challengeIsSetY), m_mainFont,
                         loc->GetText(c_textChallengeIsSet));
}

void CDailyChallengeScreen::ScreenSizeChanged()
{
    CPlimbsBaseScreen::ScreenSizeChanged();
    PlaceEdges();
}

void CDailyChallengeScreen::PlaceEdges()
{
    const CVec2 topLeft = (GetLayoutSize() - GetSeenSize()) * 0.5f;
    const CVec2 bottomRight = topLeft + GetSeenSize();
    for (size_t side = 0; side < m_vines.size(); ++side)
    {
        const float x = side == 0 ? topLeft.x : bottomRight.x;
        m_vines[side]->SetXY(x, topLeft.y);
        m_leaves[side]->SetXY(x, bottomRight.y);
    }
    const auto inset = [](const CSprite& button)
    { return CVec2(button.GetHalfWidth() + c_stallMargin, button.GetHalfHeight() + c_stallMargin); };
    m_close->SetXY(topLeft + inset(*m_close));
    m_play->SetXY(bottomRight - inset(*m_play));
    m_zoderiVerurButton->Reposition();
}

void CDailyChallengeScreen::SetPlayEnabled(bool enabled)
{
    m_play->SetEnabled(enabled);
    m_play->SetInputDisabled(!enabled);
}

// The result

// Hidden; it loads while the wheel spins.
void CDailyChallengeScreen::BuildTrackPicture()
{
    SSpriteInfo* const cell =
        GetTrackThumbnailCell(*textureManager, m_challenge->track.ID + "_thumb", m_gameSystems->trackList.GetSize());
    if (m_trackPicture && m_trackPicture->GetSpriteInfo() == cell)
        return m_trackPicture->SetVisible(false);
    DeleteTrackPicture();
    if (!cell)
        return;
    RenderSystem::LoadTexture(cell->texture->name);
    m_trackPicture = AddNode<CSprite>(*m_pictureWindow, cell, false, 0.0f, 0.0f);
    m_trackPicture->SetUniformScale(c_trackWindowSize.x / m_trackPicture->GetWidth());
    m_trackPicture->SetVisible(false);
}

void CDailyChallengeScreen::DeleteTrackPicture()
{
    if (!m_trackPicture)
        return;
    RenderSystem::UnloadTexture(m_trackPicture->GetSpriteInfo()->texture->name);
    delete std::exchange(m_trackPicture, nullptr);
}

void CDailyChallengeScreen::PlaceTowerIcons()
{
    for (size_t slot = 0; slot < m_towerIcons.size(); ++slot)
    {
        const std::string name = m_gameSystems->towerFactory->GetTypeName(m_challenge->towers[slot]);
        SSpriteInfo* const cell =
            textureManager->GetSpriteInfoPtr("quest_icons", "daily_quests_" + StringHelper::ToLower(name));
        delete m_towerIcons[slot];
        m_towerIcons[slot] =
            AddNode<CSprite>(*m_towerWindow, cell, false, slot % 2 ? c_towerIconReach : -c_towerIconReach,
                             slot < 2 ? -c_towerIconReach : c_towerIconReach);
        m_towerIcons[slot]->SetUniformScale(c_towerIconSize / m_towerIcons[slot]->GetWidth());
    }
}

void CDailyChallengeScreen::ShowTrack()
{
    m_questionMark->SetVisible(false);
    m_spinSprite->SetVisible(false);
    if (m_trackPicture)
        m_trackPicture->SetVisible(true);
    m_title->SetText(loc->GetText(m_challenge->track.NAME_LOC_ID));
    m_title->SetColour(m_challenge->nameColour);
}

void CDailyChallengeScreen::StartShakes()
{
    m_stallShake = MakeShake(transitions, c_stallShake, 0.0f);
    m_pictureShake = MakeShake(transitions, c_pictureShake, c_pictureShakeDelay);
}

// Both rest at 0, before and after.
void CDailyChallengeScreen::AdvanceShakes()
{
    m_root->SetY(m_stallShake.GetValue() * c_stallShakeHeight);
    if (m_trackPicture)
        m_trackPicture->SetY(m_pictureShake.GetValue() * c_pictureShakeHeight);
}

void CDailyChallengeScreen::Draw()
{
    m_root->Draw(true);
}
