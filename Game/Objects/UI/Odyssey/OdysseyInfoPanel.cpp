/*
 * Shows how the chosen path stands, in two layers. The path layer carries sea and islands and is
 * moved sideways by drags; the header layer, which is no child of the panel, carries texts, medal
 * and rewards and stays in place. Which status texts exist is settled once, by the state of the
 * trek at construction, so later code tests their pointers. Process moves the animations on and
 * refreshes the texts that count down, while HandleInput shares the pointer between the scroller
 * of the islands and the dragging of the layer.
 */
#include "Game/Objects/UI/Odyssey/OdysseyInfoPanel.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/UI/Odyssey/OdysseyPathDisplay.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr unsigned int c_textTrekEndsIn = 290;
constexpr unsigned int c_textTrekRule = 292;
constexpr unsigned int c_textTrekLives = 293;
constexpr unsigned int c_textTrekTracks = 294;
constexpr unsigned int c_textTrekProgress = 295;
constexpr unsigned int c_textTrekWon = 296;
constexpr unsigned int c_textTrekRewarded = 297;
constexpr unsigned int c_textNextTrekIn = 298;

// In heights of the screen, from its middle.
constexpr float c_seaLevel = -0.13f;
constexpr float c_deckLevel = 0.3f;
constexpr float c_emblemLevel = 0.4f;

constexpr float c_seaX = 190.0f;
constexpr float c_emblemInset = 100.0f;
constexpr CVec2 c_sundialInset = {50.0f, 20.0f};
constexpr CVec2 c_timeLeftInset = {10.0f, 20.0f};
constexpr float c_timeLeftScale = 0.8f;
constexpr float c_timeLeftWidth = 72.0f;
constexpr float c_trekLivesInset = 36.0f;
constexpr float c_trekHeartGap = 20.0f;
constexpr float c_statusLineStep = 20.0f;
constexpr float c_rewardedMessageMargins = 140.0f;
constexpr float c_waitingMessageMargins = 20.0f;
constexpr float c_messageFadeSeconds = 0.5f;
constexpr float c_messageDelay = 1.0f;

constexpr float c_rewardHolderY = -2.0f;
constexpr float c_rewardPreviewY = 46.0f;
constexpr float c_rewardPreviewStep = 80.0f;
constexpr CVec2 c_rewardAmountPlace = {0.0f, 10.0f};
constexpr float c_rewardAmountScale = 0.6f;

constexpr float c_pathDisplayY = -20.0f;
constexpr float c_pathEnds = 160.0f; // sea beside the first and the last island, together
constexpr float c_pathStartX = -100.0f;
constexpr float c_pathDragMargin = 150.0f;
constexpr float c_pathFarX = -300.0f;
constexpr float c_islandTapDistance = 10.0f;

} // namespace

COdysseyInfoPanel::COdysseyInfoPanel(CGameSystemPointers* systems, std::shared_ptr<CFont> titleFont,
                                     std::shared_ptr<CFont> bodyFont, bool animateShipArrival)
    : m_systems(systems), m_odyssey(*systems->odysseyManager), m_titleFont(std::move(titleFont)),
      m_bodyFont(std::move(bodyFont)), m_animateShipArrival(animateShipArrival),
      m_pathLayer(AddNode<CBasePositionableObject>(*this)), m_headerLayer(new CBasePositionableObject),
      m_pop(systems->transitions), m_messageFade(systems->transitions)
{
    // The sea is the first child of the layer, before the path display.
    m_sea = AddLoopingOdysseyLayout(*systems, *m_pathLayer, "odyssey_sea.json",
                                    {c_seaX, std::trunc(c_seaLevel * GetLayoutSize().y)});
    CreateHeader();
    CreateMedal();
    CreateStatusTexts();
    // Relayout needs the sundial from CreateHeader and the time text from CreateStatusTexts, so it
    // follows both. RefreshPathInfo comes last because it uses the path display as well as the
    // title and the reward holder.
    Relayout();
    CreatePathDisplay();
    RefreshPathInfo();
}

int32_t COdysseyInfoPanel::GetPath() const
{
    // An index outside the range is drawn to the nearest end, so the result can be used on paths
    // and progress unchecked.
    return std::clamp(m_odyssey.pathIndex, 0, COdysseyManager::c_pathCount - 1);
}

float COdysseyInfoPanel::GetPathWidth() const
{
    // With the medal's there is one island more than there are maps, so from the first to the last
    // it is one step for each map. Five maps give 5 * 112 + 160 = 720.
    return static_cast<float>(m_odyssey.paths[GetPath()].maps.size()) * COdysseyPathDisplay::c_itemSpacing + c_pathEnds;
}

// The header

void COdysseyInfoPanel::CreateHeader()
{
    const CVec2 size = GetLayoutSize();
    // Not being below the panel, the layer has to be put in the middle of the screen itself.
    // Places on it are counted from there: minus half the height is the upper edge.
    m_headerLayer->SetXY(size * 0.5f);
    AddLoopingOdysseyLayout(*m_systems, *m_headerLayer, "odyssey_header.json", {0.0f, -0.5f * size.y});
    // Its mirror image carries it on to the edge of a wide window.
    m_sundial = AddLoopingOdysseyLayout(*m_systems, *m_headerLayer, "odyssey_sundail.json");
    AddOdysseyLayout(*m_systems, *m_sundial, "odyssey_sundail.json", {m_sundial->GetScaledWidth(), 0.0f})
        ->SetScaleX(-1.0f);
    m_border = AddLoopingOdysseyLayout(*m_systems, *m_headerLayer, "odyssey_border.json",
                                       {0.0f, std::trunc(c_deckLevel * size.y)});
    // Hung from the border, so that the rewards follow it.
    m_rewardHolder = AddNode<CBasePositionableObject>(*m_border);
    m_rewardHolder->SetY(c_rewardHolderY);
    AddLoopingOdysseyLayout(*m_systems, *m_headerLayer, "odyssey_ship_icon.json",
                            {c_emblemInset - 0.5f * size.x, std::trunc(c_emblemLevel * size.y)});
}

void COdysseyInfoPanel::CreateMedal()
{
    // A temporary owner deletes the former medal before its pointer is replaced.
    // PlayPopInAnimation comes here again, so that the medal fits a path chosen since.
    OwnedTree<CCompoundSprite>(m_medal).reset();
    const CVec2 size = GetLayoutSize();
    m_medal = AddOdysseyLayout(*m_systems, *m_headerLayer, GetOdysseyMedalLayout(GetPath()),
                               {0.5f * size.x - c_emblemInset, c_emblemLevel * size.y});
    m_medal->SetTime(0.0f);
    // Unseen until m_pop enlarges it.
    m_medal->SetUniformScale(0.0f);
}

CTextObject* COdysseyInfoPanel::AddText(const std::shared_ptr<CFont>& font, float y, const std::string& text)
{
    return AddNode<CTextObject>(*m_headerLayer, CVec2(0.0f, y), font, text);
}

void COdysseyInfoPanel::CreateStatusTexts()
{
    CLoc& loc = *m_systems->loc;
    const CVec2 size = GetLayoutSize();
    const float y = c_deckLevel * size.y;
    m_titleText = AddText(m_titleFont, y);
    m_timeText = AddText(m_bodyFont, 0.0f);
    m_timeText->SetAlignment(SA_RIGHT, SA_CENTRE);
    // These comparisons rest on the order of eState: whatever comes after Completed counts as
    // waiting for the next trek.
    if (m_odyssey.state >= COdysseyManager::eState::Completed)
    {
        m_waitingForNextOdyssey = m_odyssey.state > COdysseyManager::eState::Completed;
        AddText(m_titleFont, y + c_statusLineStep, loc.GetText(c_textTrekWon));
        m_messageText = AddText(m_titleFont, y - c_statusLineStep, loc.GetText(c_textTrekRewarded));
        m_messageText->SetWrapWidth(size.x -
                                    (m_waitingForNextOdyssey ? c_waitingMessageMargins : c_rewardedMessageMargins));
        // Hidden until FadeInStatusMessage, which takes the visibility as the sign that it has
        // already run.
        m_messageText->SetVisible(false);
        // The progress text, the lives and the hearts stay null from here on, and RefreshPathInfo
        // goes by the first of them.
        return;
    }
    m_progressText = AddText(m_bodyFont, y - c_statusLineStep);
    AddText(m_bodyFont, y + c_statusLineStep, loc.GetText(c_textTrekRule));
    m_livesText = AddText(m_bodyFont, c_trekLivesInset - 0.5f * size.y);
    SSpriteInfo* const heart = m_systems->textureManager->GetSpriteInfoPtr("odyssey_assets", "odyssey_lives");
    // Both hearts start in the middle. RefreshProgressTexts moves them apart once the width of the
    // text is known.
    m_livesIconLeft = AddNode<CSprite>(*m_headerLayer, heart, false, 0.0f, m_livesText->GetY());
    m_livesIconRight = AddNode<CSprite>(*m_headerLayer, heart, false, 0.0f, m_livesText->GetY());
}

void COdysseyInfoPanel::Relayout()
{
    const CVec2 half = GetLayoutSize() * 0.5f;
    // Both are measured from the upper right corner, so they have to be placed anew when the size
    // of the layout changes.
    m_sundial->SetXY(half.x - c_sundialInset.x, c_sundialInset.y - half.y);
    m_timeText->SetXY(half.x - c_timeLeftInset.x, c_timeLeftInset.y - half.y);
}

void COdysseyInfoPanel::FadeInStatusMessage(bool delayed)
{
    // Without a message there is nothing to show, and a second call must not start the fade again.
    if (!m_messageText || m_messageText->IsVisible())
        return;
    m_messageFade.Play(0.0f, 1.0f, c_messageFadeSeconds, TRANSITION_LINEAR, delayed ? c_messageDelay : 0.0f);
    // Process sets the alpha from the next frame on. Until then the text would stand there in
    // full.
    m_messageText->SetAlpha(0.0f);
    m_messageText->SetVisible(true);
}

// The chosen path

void COdysseyInfoPanel::CreatePathDisplay()
{
    // Null on the first call, where delete does nothing. The new display starts with its islands
    // at scale zero and no current one, hence the need for RefreshPathInfo and a pop.
    delete m_pathDisplay;
    m_pathDisplay = AddNode<COdysseyPathDisplay>(*m_pathLayer, m_systems, GetPath(), m_bodyFont);
    // The row lies about its own position, so half the width puts the left end of the path at the
    // layer's x.
    m_pathDisplay->SetXY(0.5f * GetPathWidth(), c_pathDisplayY);
}

void COdysseyInfoPanel::RefreshPathInfo()
{
    // The keys count from one: path 0 reads LOC_ODYSSEY_PATH_1.
    m_titleText->SetText(m_systems->loc->GetText(StringHelper::Format("LOC_ODYSSEY_PATH_%d", GetPath() + 1)));
    if (m_progressText)
        RefreshProgressTexts();
    const int32_t won = m_odyssey.progress[GetPath()];
    // The number of maps won is also the index of the next one. With all of them won it is the
    // index of the medal's island.
    m_pathDisplay->SetCurrentMap(won, m_animateShipArrival);

    // One won island stays in view beside the current one. Three wins give 2 * 112 = 224 and so an
    // x of -324; none and one both give -100.
    const float behind = static_cast<float>(std::max(won - 1, 0)) * COdysseyPathDisplay::c_itemSpacing;
    const bool completed = m_odyssey.state >= COdysseyManager::eState::Completed;
    m_pathLayer->SetXY(completed ? -GetPathWidth() : c_pathStartX - behind, 0.0f);
    // A distance of zero just applies the limits. A completed path relies on this: minus the whole
    // width is brought back to the right-hand limit.
    ScrollPathLayer(0.0f);
    CreateCompletionRewards();
}

void COdysseyInfoPanel::RefreshProgressTexts()
{
    CLoc& loc = *m_systems->loc;
    m_livesText->SetText(StringHelper::Format(loc.GetText(c_textTrekLives), m_odyssey.livesLeft));
    // The width is read next, so the letters have to be laid out for the new text first.
    m_livesText->RefreshVertices();
    // The text is centred, so half its width is its edge. A width of 81 gives 40 + 20, and the
    // hearts stand at -60 and 60.
    const float heartX = std::trunc(0.5f * m_livesText->GetScaledWidth()) + c_trekHeartGap;
    m_livesIconLeft->SetX(-heartX);
    m_livesIconRight->SetX(heartX);

    const auto tracks = static_cast<int32_t>(m_odyssey.paths[GetPath()].maps.size());
    m_progressText->SetText(
        m_odyssey.state == COdysseyManager::eState::NotStarted
            ? StringHelper::Format(loc.GetText(c_textTrekTracks), tracks)
            : StringHelper::Format(loc.GetText(c_textTrekProgress), m_odyssey.progress[GetPath()], tracks));
}

void COdysseyInfoPanel::RefreshTimeTexts()
{
    const auto second = static_cast<int64_t>(SpecialTimedEventHelper::GetNow() / 1000);
    // The texts change once a second at most. The field starts at -1, so the first frame gets
    // through.
    if (std::exchange(m_shownSecond, second) == second)
        return;
    CLoc& loc = *m_systems->loc;
    const std::string timeLeft = m_odyssey.GetTimeLeftText();
    // Once the time is up, that text is a sentence of its own.
    const auto sentence = [&](unsigned int format)
    { return m_odyssey.HasEventTimeEnded() ? timeLeft : StringHelper::Format(loc.GetText(format), timeLeft); };
    FitLabel(*m_timeText, sentence(c_textTrekEndsIn), c_timeLeftScale, c_timeLeftWidth);
    // The flag is set only where the message text is made, so the pointer needs no test.
    if (m_waitingForNextOdyssey)
        m_messageText->SetText(sentence(c_textNextTrekIn));
}

void COdysseyInfoPanel::CreateCompletionRewards()
{
    m_rewardHolder->DeleteChildren();
    // The flag is read here alone, so a change of it shows after the next RefreshPathInfo.
    if (rewardsHidden)
        return;
    const std::vector<COdysseyManager::SRewardDisplay> rewards = m_odyssey.GetRewardDisplayList();
    // Centres the row about the holder: three rewards start at 0.5 * 80 * (1 - 3) = -80 and go on
    // to 0 and 80.
    float x = 0.5f * c_rewardPreviewStep * (1.0f - static_cast<float>(rewards.size()));
    for (const COdysseyManager::SRewardDisplay& reward : rewards)
    {
        CBasePositionableObject& tile = *AddNode<CBasePositionableObject>(*m_rewardHolder);
        tile.SetXY(x, c_rewardPreviewY);
        tile.SetUniformScale(0.0f);
        AddLoopingOdysseyLayout(*m_systems, tile, reward.iconFile);
        AddNode<CTextObject>(tile, c_rewardAmountPlace, m_titleFont, reward.amount)
            ->SetUniformScale(c_rewardAmountScale);
        x += c_rewardPreviewStep;
    }
}

// Popping in and out

void COdysseyInfoPanel::PlayPopInAnimation()
{
    // The medal has to be replaced before PlayPop gathers the nodes, or the pop would work on the
    // old one.
    CreateMedal();
    PlayPop(CStaggeredPop::POP_IN);
}

void COdysseyInfoPanel::PlayPopOutAnimation()
{
    PlayPop(CStaggeredPop::POP_OUT);
}

void COdysseyInfoPanel::PlayPop(CStaggeredPop::eDirection direction)
{
    std::vector<CBasePositionableObject*> nodes;
    for (CBasePositionableObject* const tile : m_rewardHolder->GetChildren())
        nodes.push_back(tile);
    // The order of the list is the order of popping, so the medal follows the rewards. The islands
    // have a pop of their own that runs at the same time.
    nodes.push_back(m_medal);
    m_pop.Play(direction, nodes);
    m_pathDisplay->PlayPop(direction);
}

bool COdysseyInfoPanel::IsAnimating() const
{
    return m_pop.IsRunning() || m_pathDisplay->IsAnimating();
}

// The frame

void COdysseyInfoPanel::Process(const SGameTime& time)
{
    // OnDeleteChildren clears this pointer, and the sea is a descendant of the panel that goes
    // with the children too.
    if (!m_pathDisplay)
        return;
    m_pop.Process();
    m_sea->Process(time);
    m_border->ProcessTree(time); // and once more with its layer: its animations are timed for that
    m_headerLayer->ProcessTree(time);
    m_pathDisplay->Process(time);
    RefreshTimeTexts();
    if (m_messageText && m_messageText->IsVisible())
        m_messageText->SetAlpha(m_messageFade.GetValue());
}

void COdysseyInfoPanel::HandleInput(const SGameTime& time)
{
    CInput& input = *m_systems->input;
    const CInput::SPointer pointer = input.GetPointer(0);
    const bool held = pointer.flags & CInput::POINTER_DOWN;
    const bool released = pointer.flags & CInput::POINTER_ENDED;
    const bool drags = dragEnabled && !IsAnimating();
    // While the pointer is down its current place counts, afterwards the place where it was let
    // go.
    const CVec2 travel = (held ? pointer.current : pointer.end) - pointer.start;
    // The scroller hears the pointer as long as it has moved less than 10 units and may still be a
    // tap. A longer drag is kept from it, so that letting go does not choose an island. While
    // dragging is off or something pops, it hears everything.
    if (!drags || !(held || released) || travel.Length() < c_islandTapDistance)
        m_pathDisplay->GetScroller().ProcessInput(time);
    if (!drags)
        return;
    if (held)
    {
        m_dragReleaseHandled = false;
        // A new touch has no earlier x to compare with, and one left from a touch that was broken
        // off would make the layer jump. Moving from 200 to 185 scrolls by -15.
        if (!(pointer.flags & CInput::POINTER_BEGAN) && m_lastTouchX)
            ScrollPathLayer(pointer.current.x - *m_lastTouchX);
        m_lastTouchX = pointer.current.x;
    }
    else if (released && !std::exchange(m_dragReleaseHandled, true))
    {
        m_lastTouchX.reset();
        // Comes after the scroller has had its turn above, so a tap still reaches its island.
        input.Reset();
    }
}

void COdysseyInfoPanel::ScrollPathLayer(float distance)
{
    const float margin = dragEnabled ? c_pathDragMargin : 0.0f;
    // With a width of 720 and dragging on, x stays between 150 - 720 = -570 and -150; with
    // dragging off, between -720 and 0. The lower bound is applied last and so wins on a path
    // narrower than both margins together.
    const float x = std::max(std::min(m_pathLayer->GetX() + distance, -margin), margin - GetPathWidth());
    // Once set, it is not cleared here. The opening place chosen by RefreshPathInfo can set it
    // too.
    scrolledFar |= x < c_pathFarX;
    m_pathLayer->SetX(x);
}
