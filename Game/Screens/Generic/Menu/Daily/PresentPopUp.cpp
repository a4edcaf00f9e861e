/*
 * Shows either a tag with the number of pops still missing or a present that opens in a scripted
 * show; Init chooses between them by GetPopsNeeded. The show is a state machine in m_show:
 * SetPopupState starts it when the popup has opened, and Process then calls AdvanceShow, which
 * moves it on by at most one state a frame. OpenPresent unlocks the tower and saves the profile
 * before the flash, so the states after it are display only. Until m_show is Over, input and the
 * back key are held off from the base class.
 */
#include "Game/Screens/Generic/Menu/Daily/PresentPopUp.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/CardKit.h"

#include <algorithm>

namespace
{

constexpr uint64_t c_presentTower = TOWER_REZADI_DAD;
constexpr unsigned int c_textPopsToGo = 47;
constexpr unsigned int c_textOnePopToGo = 48;

constexpr CVec2 c_tagTextPlace = {20.0f, 0.0f};
constexpr float c_tagTextShare = 0.6f; // of the tag's width
constexpr float c_tagTextAngle = 5.0f;
constexpr CRGBA c_tagInk = {83, 0, 0, 255};

constexpr CVec2 c_presentPlace = {0.0f, 82.0f};
constexpr CVec2 c_giftTrackPlace = {120.0f, 10.0f};
constexpr float c_giftAvatarScale = 1.5f;
constexpr float c_giftDescriptionY = 80.0f;
constexpr float c_giftNameDrop = 10.0f;

constexpr float c_presentBurstsAt = 1.199999f; // of its animation
constexpr float c_flashSeconds = 0.3f;
constexpr float c_flashFading = 0.2f;
constexpr float c_giftPopSeconds = 0.3f;
constexpr float c_descriptionPopSeconds = 0.2f;

} // namespace

void CPresentPopUp::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    AddNavButton();
    if (const uint64_t pops = GetPopsNeeded(); pops > 0)
        CreateTag(pops);
    else
        CreatePresent();
}

// The min keeps the unsigned subtraction from wrapping: a price of 1000 with 400 pops gives 600,
// and with 1200 pops 1000 - 1000 = 0. A tower without info has price 0, so the present appears.
uint64_t CPresentPopUp::GetPopsNeeded() const
{
    const STowerInfo* const tower = m_gameSystems->towerFactory->GetTowerInfo(c_presentTower);
    const uint64_t price = tower ? tower->popsToUnlock : 0;
    return price - std::min(price, m_gameSystems->profile->GetTowerUnlockPopCount(c_presentTower));
}

void CPresentPopUp::CreateTag(uint64_t pops)
{
    const std::string number = FormatZoderiVerur(pops).substr(1); // grouped, without the "$"
    // Only the plural text takes the number; the singular one is used as it stands.
    const std::string text =
        pops == 1 ? GetText(c_textOnePopToGo) : StringHelper::Format(GetText(c_textPopsToGo), number);
    CCompoundSprite* const tag = NewLayout(*this, "shared_tag.json");
    tag->SetAnimationTime(0.0f);
    CTextObject* const label = AddNode<CTextObject>(*tag, c_tagTextPlace, m_font30, text);
    // A tag 300 wide wraps its text at 180.
    label->SetWrapWidth(tag->GetWidth() * c_tagTextShare);
    label->SetAngle(c_tagTextAngle);
    label->SetColour(c_tagInk);
    AddPopupObject(tag, m_main.get(), 1);
}

void CPresentPopUp::CreatePresent()
{
    UseAssets(CAssetBag::ASSET_TEXTURE, {"upgrades_popup"});
    UseAssets(CAssetBag::ASSET_FONT, {"oetztype_36"});
    // m_show starts as Over, which lets the tag behave like an ordinary popup. Only this line arms
    // the show, and SetPopupState looks for exactly this state.
    m_show = eShow::Wrapped;
    m_backButton->SetInputDisabled(true);

    // The present keeps its own offset inside the holder, and it is the holder that joins the
    // popup's group.
    auto* const holder = new CBasePositionableObject;
    m_present = NewLayout(*this, "present_opening_complete.json", c_presentPlace);
    holder->AddChild(m_present);
    AddPopupObject(holder, m_main.get(), 1);

    // The order of the AddGift calls is the order in which the gifts pop in: left track, right
    // track, tower.
    AddGift(new CSprite(textureManager->GetSpriteInfoPtr("upgrades_popup", "upgrades_ice_flow_thumb"), false,
                        -c_giftTrackPlace.x, c_giftTrackPlace.y));
    AddGift(new CSprite(textureManager->GetSpriteInfoPtr("upgrades_popup", "upgrades_challenger_deep_thumb"), false,
                        c_giftTrackPlace.x, c_giftTrackPlace.y));
    // This has to run before the tower joins m_gifts, or the tower would get a thumb frame as
    // well.
    for (const SGift& track : m_gifts)
        AddNode<CSprite>(*track.object, textureManager->GetSpriteInfoPtr("upgrades_popup", "upgrades_thumb_frame"),
                         false, 0.0f, 0.0f);
    AddGift(CreateReveal());
    // The title stays empty until OpenPresent fills in the name, so it does not give away what is
    // in the present.
    CreateTitle("");
    GetTitle()->SetFont(fontManager->GetFont("oetztype_36"));

    m_flashQuad = AddNode<CColouredQuad>(*m_main, 0.0f, 0.0f, GetSeenSize().x, GetSeenSize().y);
    m_flashQuad->SetVisible(false);
    // These two slots are set up only for the present. With the tag, m_show stays Over and
    // AdvanceShow never touches them.
    m_flash = TransitionSlot(transitions);
    m_descriptionPop = TransitionSlot(transitions);
}

// It is a member of a group only to shrink with the popup.
void CPresentPopUp::AddGift(CBasePositionableObject* object)
{
    // Stays hidden until AdvanceGifts shows it at the scale of its own pop.
    object->SetVisible(false);
    AddPopupObject(object, m_main.get(), 1);
    m_gifts.push_back({object, TransitionSlot(transitions)});
}

// Builds the tower's gift from a flare, an avatar and a description under one root. The
// description has its own visibility, because it must stay hidden through Gifts and Name while its
// parent is already on show.
CBasePositionableObject* CPresentPopUp::CreateReveal()
{
    const CTowerFactory& towers = *m_gameSystems->towerFactory;
    auto* const reveal = new CBasePositionableObject;
    CCompoundSprite* const flare = NewLayout(*this, "spinning_flare.json");
    flare->SetAnimationTime(0.0f);
    reveal->AddChild(flare);
    SSpriteInfo* const avatar =
        textureManager->GetSpriteInfoPtr("upgrades_popup", towers.GetTypeName(c_presentTower) + "_avatar");
    AddNode<CSprite>(*reveal, avatar, false, 0.0f, 0.0f)->SetUniformScale(c_giftAvatarScale);

    m_description = AddNode<CTextObject>(*reveal, CVec2(0.0f, c_giftDescriptionY), m_buttonDef.font,
                                         towers.GetTowerDescription(c_presentTower));
    // Two thirds of the screen: a width of 960 wraps at 640.
    m_description->SetWrapWidth(static_cast<float>(CScreenSettings::GetInstance().width) / 1.5f);
    m_description->SetVisible(false);
    return reveal;
}

// Testing for Wrapped makes the start happen once, however often the popup is set to open. A
// layout without an animation still goes to Unwrapping, where AdvanceShow opens the present at
// once.
void CPresentPopUp::SetPopupState(ePopupState state)
{
    if (state == POPUP_OPEN && m_show == eShow::Wrapped)
    {
        m_show = eShow::Unwrapping;
        if (CAnimationSystem* const animation = m_present->GetAnimation())
            animation->PlayOnce(true);
    }
    CPopupScreenBase::SetPopupState(state);
}

void CPresentPopUp::ProcessInput(const SGameTime& time)
{
    if (m_show == eShow::Over)
        CPopupScreenBase::ProcessInput(time);
}

void CPresentPopUp::BackButtonPressed()
{
    // Without the same guard as in ProcessInput, a back press would reach the base class in the
    // middle of the show.
    if (m_show == eShow::Over)
        CPopupScreenBase::BackButtonPressed();
}

void CPresentPopUp::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // In any other popup state the show stands still.
    if (GetPopupState() == POPUP_OPEN)
        AdvanceShow();
}

void CPresentPopUp::AdvanceShow()
{
    switch (m_show)
    {
    case eShow::Unwrapping:
    {
        // A stage file that is missing or too short must not lock the player in.
        const CAnimationSystem* const animation = m_present->GetAnimation();
        // Whichever comes first opens the present: no animation, one that has stopped, or one that
        // has reached the moment of the burst.
        if (!animation || !animation->IsPlaying() || animation->time >= c_presentBurstsAt)
            OpenPresent();
        break;
    }
    case eShow::Flash:
        return AdvanceFlash();
    case eShow::Gifts:
        return AdvanceGifts();
    case eShow::Name:
        // AdvanceGifts has started the letter transitions. The letters are brought in only once
        // those are paused; until then this state waits, and the description's pop waits with it.
        if (GetTitle()->AreLetterTransitionsPaused())
        {
            GetTitle()->AnimateLettersIn();
            m_descriptionPop.Play(0.0f, 1.0f, c_descriptionPopSeconds, TRANSITION_BACK_OUT);
            m_show = eShow::Description;
        }
        break;
    case eShow::Description:
        // Shown and scaled in the same frame, so the text does not flash up at full size before
        // its pop.
        m_description->SetVisible(true);
        m_description->SetUniformScale(m_descriptionPop.GetValue());
        if (m_descriptionPop.IsFinished())
            m_show = eShow::Over;
        break;
    default:
        break;
    }
}

void CPresentPopUp::OpenPresent()
{
    const CTowerFactory& towers = *m_gameSystems->towerFactory;
    // Leaving Unwrapping here keeps AdvanceShow from opening the present, and so unlocking the
    // tower, a second time.
    m_show = eShow::Flash;
    m_flash.Play(0.0f, c_flashFading, c_flashSeconds, TRANSITION_LINEAR);
    GetTitle()->MoveY(c_giftNameDrop);
    GetTitle()->SetName(towers.GetTowerName(c_presentTower));
    GetTitle()->ResetLetters();

    // Unlocked and saved before the gifts are shown, so a player who quits during the show keeps
    // the tower.
    m_gameSystems->profile->UnlockTower(c_presentTower);
    eventManager->SendEvent(CTowerUnlockedEvent(c_presentTower, 0, 0));
    m_gameSystems->profile->Save(fileIO);
    LogGameEvent(SAnalyticsEvent("OpenParcel").AddValue("Tower", towers.GetTypeName(c_presentTower)));
}

void CPresentPopUp::AdvanceFlash()
{
    m_present->SetVisible(false);
    m_backButton->SetInputDisabled(false);
    // The slot runs from 0 to 0.2, so alpha only falls from 1 to 0.8, with 0.9 halfway, before the
    // quad is hidden altogether.
    m_flashQuad->SetAlpha(1.0f - m_flash.GetValue());
    m_flashQuad->SetVisible(!m_flash.IsFinished());
    if (!m_flash.IsFinished())
        return;
    m_show = eShow::Gifts;
    // The delays are 0, 0.3 and 0.6 seconds and a pop lasts 0.3, so a gift starts as the one
    // before it ends and all three are done after 0.9 seconds.
    for (size_t i = 0; i < m_gifts.size(); ++i)
        m_gifts[i].pop.Play(0.0f, 1.0f, c_giftPopSeconds, TRANSITION_BACK_OUT,
                            c_giftPopSeconds * static_cast<float>(i));
}

void CPresentPopUp::AdvanceGifts()
{
    for (const SGift& gift : m_gifts)
    {
        gift.object->SetVisible(true);
        gift.object->SetUniformScale(gift.pop.GetValue());
    }
    // The last gift has the longest delay, so its end is the end of them all. CreatePresent has
    // filled the list by now; back() on an empty one would be undefined.
    if (!m_gifts.back().pop.IsFinished())
        return;
    m_show = eShow::Name;
    GetTitle()->StartLetterTransitions();
}
