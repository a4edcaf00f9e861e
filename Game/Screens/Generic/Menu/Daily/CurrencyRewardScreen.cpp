/*
 * Shows an icon and an amount that pop up at one point, fly to another and then have the balance
 * there refreshed. Init builds the picture at scale zero, Activate starts the two transitions, and
 * Process reads them each frame until the flight is over and Arrive ends the screen. The profile
 * is only read here, so the reward must have been added to it beforehand.
 */
#include "Game/Screens/Generic/Menu/Daily/CurrencyRewardScreen.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"

#include <algorithm>

namespace
{

constexpr const char* c_flightFont = "oetztype_30_black_stroke";
constexpr float c_flightRestSeconds = 0.5f;
constexpr float c_flightSeconds = 1.0f;
constexpr float c_flightPopSeconds = 0.2f;

} // namespace

void CCurrencyRewardScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet");
    StartUsingAsset(CAssetBag::ASSET_FONT, c_flightFont);
    // The data is copied, as the flight is needed long after Init. Without data of this type
    // m_flight keeps its defaults.
    if (const auto* const flight = dynamic_cast<const SCurrencyRewardScreenData*>(data))
        m_flight = *flight;

    const bool tokens = m_flight.currency == REWARD_TOKENS;
    m_root.reset(new CBasePositionableObject);
    m_root->SetXY(m_flight.startX, m_flight.startY);
    m_root->SetUniformScale(0.0f);
    const char* const icon = tokens ? "tokens_icon_shared" : "monkey_money_icon_shared";
    AddNode<CSprite>(*m_root, textureManager->GetSpriteInfoPtr("shared_sheet", icon), false, 0.0f, 0.0f);
    // A negative amount is raised to 0 first; cast directly, -5 would become 18446744073709551611.
    CTextObject* const amount = AddNode<CTextObject>(*m_root, fontManager->GetFont(c_flightFont),
                                                     FormatAmount(static_cast<uint64_t>(std::max(0, m_flight.amount))));
    amount->SetAlignment(SA_LEFT, SA_CENTRE);
    amount->SetColour(tokens ? c_OrangeText : c_GreenText);
}

void CCurrencyRewardScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    // Rest, flight and rest add up to 0.5 + 1 + 0.5 = 2 seconds. The pop runs alongside and is
    // over within the first rest.
    m_move = TransitionSlot(transitions);
    m_move.AddSegment(0.0f, 0.0f, c_flightRestSeconds, TRANSITION_LINEAR);
    m_move.AddSegment(0.0f, 1.0f, c_flightSeconds, TRANSITION_QUAD_IN_OUT);
    m_move.AddSegment(1.0f, 1.0f, c_flightRestSeconds, TRANSITION_LINEAR);
    m_pop = TransitionSlot(transitions);
    m_pop.Play(0.0f, 1.0f, c_flightPopSeconds, TRANSITION_BACK_OUT);
}

void CCurrencyRewardScreen::Uninit()
{
    m_root.reset();
    m_move = TransitionSlot();
    m_pop = TransitionSlot();
    CPlimbsBaseScreen::Uninit();
}

void CCurrencyRewardScreen::Process(const SGameTime&)
{
    m_root->SetUniformScale(m_pop.GetValue());
    if (m_move.IsFinished())
        return Arrive();
    const CVec2 start(m_flight.startX, m_flight.startY);
    // A start of 100, an end of 300 and a value of 0.25 give 150.
    m_root->SetXY(start + (CVec2(m_flight.endX, m_flight.endY) - start) * m_move.GetValue());
}

std::string CCurrencyRewardScreen::FormatAmount(uint64_t amount) const
{
    const std::string sum = FormatZoderiVerur(amount);
    // Cuts exactly one character, so the formatted sum must begin with the sign: "$50" becomes
    // "50".
    return m_flight.currency == REWARD_TOKENS ? sum.substr(1) : sum; // tokens go without the "$"
}

// Shows the whole balance from the profile, not the amount that flew. A target button must still
// exist at this point, about two seconds after Activate.
void CCurrencyRewardScreen::Arrive()
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    if (m_flight.targetButton)
        m_flight.targetButton->SetValueText(
            FormatAmount(m_flight.currency == REWARD_TOKENS ? player.Tokens : player.ZoderiVerur));
    else
        eventManager->SendEvent(CZoderiVerurUpdated(player.ZoderiVerur));
    MarkForRemoval();
}
