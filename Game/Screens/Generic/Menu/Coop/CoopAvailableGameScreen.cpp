/*
 * Shows the games a player may join as a deck of cards, or a plain message when there are none.
 * Init copies the games, and CreateDeck makes one card for each in the same order. A press on a
 * card's button goes through ButtonPressed to ChooseGameOf, which finds the card, uses its index
 * to pick the game and passes that to the parent screen. The order of m_games must therefore not
 * change while the deck exists.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopAvailableGameScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/IO/Input.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"

namespace
{

constexpr const char* c_invitationCardStage = "wooden_card_w_large_parch.json";
constexpr float c_invitationDeckY = 10.0f;
constexpr float c_invitationMonkeyY = -44.0f;
constexpr float c_invitationNameWidth = 160.0f;

} // namespace

CAvailableGameCard::CAvailableGameCard(CGameSystemPointers* systems, IButtonDelegate* delegate,
                                       const std::string& hostName, const std::string& label,
                                       const std::shared_ptr<CFont>& font)
    : CCardUpgrades(
          new CSprite(systems->textureManager->GetSpriteInfoPtr("shared_sheet", "coop_monkey_03"), false, 0.0f, 0.0f),
          font, NewLayout(*systems, c_invitationCardStage), systems, delegate, hostName, label, nullptr, nullptr, 0.0f,
          c_invitationMonkeyY)
{
    m_infoButton->SetInvisibleAndDisabled(); // it has no back
    m_titleText->SetWrapWidth(0.0f);
    // The name is fitted to 160 by scaling, which is why the wrap width is cleared first.
    m_titleText->ScaleToFitWidth(c_invitationNameWidth, 0.0f);
}

void CCoopAvailableGameScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = m_processLayers = true;
    // With other data, or none, the list stays empty and the popup shows the message.
    if (const auto* const found = dynamic_cast<const SCoopAvailableGameScreenData*>(data))
        m_games = found->games;
    if (m_games.empty())
    {
        CreateBoard();
        CreateBodyText(GetText(c_textNoGamesFound));
    }
    else
        CreateDeck();
    CreateTitle(GetText(c_textPrivateMatch));
    AddNavButton();
}

void CCoopAvailableGameScreen::CreateDeck()
{
    // This layout is built just to learn the height of a card, which the deck needs before it has
    // any.
    const OwnedTree<> sample(NewLayout(*this, c_invitationCardStage));
    m_deck = new CDeck(*this, 0.0f, c_invitationDeckY, GetSeenSize().x, sample->GetHeight());
    m_deck->CreateArrowButtons(this);
    // Cards are added in the order of m_games, so the third card has index 2 and stands for
    // m_games[2].
    for (const SPrivateGameInfo& game : m_games)
        m_deck->AddItem(new CAvailableGameCard(m_gameSystems, this, game.playerName, GetText(c_textJoin), m_font24));
    m_deck->SetScrollOffset(0.0f);
    m_deck->AddDelegate(this);
    AddPopupObject(m_deck, m_main.get(), 1);
}

void CCoopAvailableGameScreen::ScreenSizeChanged()
{
    // Without games there is no deck to lay out.
    if (m_deck)
        m_deck->LayoutArrows();
    CPopupScreenBase::ScreenSizeChanged();
}

void CCoopAvailableGameScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // The deck sees the event first, since its arrow buttons report to this screen as well.
    if (m_deck)
        m_deck->HandleArrowEvent(button, event);
    if (button->GetName() != "CardButton")
        CPopupScreenBase::ButtonPressed(button, event);
    else if (!m_deck->IsSwipe(event))
        ChooseGameOf(*button);
}

// A tap on a card just scrolls to it; choosing takes the card's button.
void CCoopAvailableGameScreen::ItemSelected(CDynamicScroller*, int index)
{
    m_deck->ScrollToTapped(index);
}

void CCoopAvailableGameScreen::ChooseGameOf(CBaseButton& cardButton)
{
    const CCard* card = nullptr;
    // The button lies somewhere inside its card, so this climbs from parent to parent until it
    // meets a CCard or runs out of parents.
    for (CBasePositionableObject* node = cardButton.GetDrawnObject(); node && !card; node = node->GetParent())
        card = dynamic_cast<const CCard*>(node);
    // The popup closes below even if no parent takes the choice.
    if (auto* const chooser = dynamic_cast<ICoopGameChooser*>(m_parent); chooser && card)
        chooser->SetSelectedGame(m_games[static_cast<size_t>(card->index)]);
    input->Reset();
    ClosePopup();
}
