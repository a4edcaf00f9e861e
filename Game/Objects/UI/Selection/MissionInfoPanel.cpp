/*
 * Reads a mission's file, shows the mission on a panel with thumbnail, text, reward and stamp, and
 * prepares the packet for its game. LoadMission and LoadSpecialMission differ in the file and the
 * profile query and meet in Load, which fills m_mission and then m_packet before the Show methods
 * use them. A failed read, or a numbered mission without a usable tower, sets unplayable.
 * PlayCompletedAnimation only starts the stamp and sets a flag; Process notices the end and tells
 * the listener. With an owner, Process also fits scale and alpha to the place in the scroller.
 */
#include "Game/Objects/UI/Selection/MissionInfoPanel.h"

#include "Framework/Graphics/Animation/TransitionHelper.h"
#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Rules/ModeFileFactory.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Plimbs/PlimbArt.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/RepeatedWins.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr unsigned int c_textMissionReward = 207;

constexpr CVec2 c_missionThumbnailPlace = {-55.0f, -46.0f};
constexpr CVec2 c_missionRewardPlace = {55.0f, -47.0f};
constexpr CVec2 c_missionModePlace = {-8.0f, -75.0f};
constexpr float c_missionTextInset = 45.0f;
constexpr float c_missionTextTop = 6.0f;
constexpr float c_missionTextHeight = 68.0f;
// These lie on the thumbnail. The rows of towers are filled from the bottom.
constexpr CVec2 c_firstMissionTower = {-37.0f, 24.0f};
constexpr float c_missionTowerStep = 25.0f;
constexpr size_t c_missionTowersInRow = 4;
constexpr CVec2 c_missionPadlockPlace = {0.0f, -10.0f};
constexpr CVec2 c_missionRankPlace = {0.0f, 20.0f};
constexpr CRGBA c_lockedMissionTint = {175, 175, 175, 255};
constexpr CRGBA c_lockedMissionReward = {94, 214, 0, 200};

struct SMissionMode
{
    const char* icon;
    eGameDifficulty difficulty;
    eGameMode mode;
};

// The number from the mission file is an index here, so the order of the rows is part of the file
// format. 2 gives Hard with Standard, 4 gives Medium with Deflation. A number past the table is
// cast to eGameMode as it stands, with Medium and no icon.
SMissionMode GetMissionMode(uint32_t number)
{
    constexpr SMissionMode c_modes[] = {{"easy_icon", eGameDifficulty::Easy, eGameMode::Standard},
                                        {"medium_icon", eGameDifficulty::Medium, eGameMode::Standard},
                                        {"hard_icon", eGameDifficulty::Hard, eGameMode::Standard},
                                        {nullptr, eGameDifficulty::Medium, eGameMode::Sandbox},
                                        {"deflation_icon", eGameDifficulty::Medium, eGameMode::Deflation},
                                        {"zerididade_icon", eGameDifficulty::Medium, eGameMode::Zerezividi}};
    return number < std::size(c_modes) ? c_modes[number]
                                       : SMissionMode{nullptr, eGameDifficulty::Medium, static_cast<eGameMode>(number)};
}

void ReadMissionRules(const JSON_PropertyReader& rules, const CTowerFactory& towers, SMissionInfo& mission)
{
    if (const JsonObject* const reward = FindObject(rules, "Reward"))
    {
        ReaderOf(*reward).TryGetValue(mission.zoderiVerur, "ZoderiVerur");
        ReaderOf(*reward).TryGetValue(mission.xp, "XP");
    }
    std::vector<std::string> names;
    rules.TryGetValue(names, "LockedTowers");
    for (const std::string& name : names)
    {
        // Types are bit sets. A name whose type shares no bit with the basic towers gives 0 and is
        // dropped, so the list holds basic types alone, which ListAvailableTowers can compare.
        if (const uint64_t type = towers.GetTypeByName(name) & c_basicTowerSet)
            mission.lockedTowers.push_back(type);
    }
}

std::vector<uint64_t> ListAvailableTowers(const SMissionInfo& mission)
{
    std::vector<uint64_t> available;
    for (const uint64_t type : c_basicTowers)
    {
        if (std::ranges::count(mission.lockedTowers, type) == 0)
            available.push_back(type);
    }
    return available;
}

// Colours the descendants and not the root itself. Texts are overwritten like sprites, so a text
// that needs its own colour must get it after this call.
void SetTreeColour(CBasePositionableObject& root, const CRGBA& colour)
{
    for (CBasePositionableObject* const child : root.GetChildren())
    {
        SetTreeColour(*child, colour);
        if (auto* const sprite = dynamic_cast<CSprite*>(child))
            sprite->SetColour(colour);
        else if (auto* const text = dynamic_cast<CTextObject*>(child))
            text->SetColour(colour);
    }
}

} // namespace

CMissionInfoPanel::CMissionInfoPanel(CGameSystemPointers* systems, const std::shared_ptr<CFont>& descriptionFont,
                                     const std::shared_ptr<CFont>& rewardFont, std::shared_ptr<CFont> lockFont)
    : m_systems(systems), m_lockFont(std::move(lockFont)),
      m_panelCompound(NewLayout(*systems, "mission_panel_compound.json"))
{
    AddChild(m_panelCompound);
    const float width = m_panelCompound->GetScaledWidth();
    m_descriptionText = AddNode<CTextObject>(*m_panelCompound, descriptionFont, "");
    // Places are measured from the panel's middle. At a width of 300 the text starts at 45 - 150 =
    // -105 and wraps at 210, which leaves the same inset on the right.
    m_descriptionText->SetXY(c_missionTextInset - 0.5f * width, c_missionTextTop);
    m_descriptionText->SetAlignment(SA_LEFT, SA_TOP);
    m_descriptionText->SetWrapWidth(width - 2.0f * c_missionTextInset);
    m_rewardIcon = AddSprite(*m_panelCompound, "shared_sheet", "monkey_reward_shared", c_missionRewardPlace);
    m_rewardText = AddNode<CTextObject>(*m_panelCompound, c_missionRewardPlace, rewardFont, "");
    m_rewardText->SetColour(c_GreenText);

    SCompoundSprite* const stamp = systems->textureManager->LoadCompound(
        "Assets/JSON/ScreenDefinitions/MapSelectScreen/", "challenge_completed_special_mission_overlay.json", false);
    m_completedOverlay = AddNode<CCompoundSprite>(*this, CVec2(), stamp, nullptr); // until there is a thumbnail
    m_completedOverlay->SetVisible(false);
}

CMissionInfoPanel::~CMissionInfoPanel()
{
    DeleteChildren();
}

// The file

bool CMissionInfoPanel::LoadMission(int32_t number)
{
    const std::string id = std::to_string(number);
    return Load(eGameType::Random, id, ModeFileList::RandomMissionFile(id),
                m_systems->profile->IsRandomMissionCompleted(number));
}

bool CMissionInfoPanel::LoadSpecialMission(const std::string& name)
{
    return Load(eGameType::Special, name, ModeFileList::SpecialMissionFile(name),
                m_systems->profile->IsSpecialMissionCompleted(name));
}

// The order matters: the title goes into the packet, and ShowReward looks up money by the packet's
// missionId, so the packet is built before anything is shown. False means that the file gave no
// usable mission. True does not yet mean playable, since ShowTowers may still set unplayable.
bool CMissionInfoPanel::Load(eGameType type, const std::string& id, const std::string& file, bool completed)
{
    unplayable = !ReadMissionFile(file);
    if (unplayable)
        return false;
    m_title = m_systems->loc->GetText(m_mission.titleKey);
    BuildGamePacket(type, id, file);

    const bool special = type == eGameType::Special;
    CSprite& thumbnail =
        *AddSprite(*m_panelCompound, special ? "special_mission_map_thumbs" : "random_mission_map_thumbs",
                   (special ? "special_" + id : "random_" + m_mission.track) + "_thumb", c_missionThumbnailPlace);
    ShowDescription();
    ShowReward(completed);
    if (!special)
    {
        ShowTowers(thumbnail);
        ShowModeIcon();
    }
    else if (IsRankTooLow())
        ShowRankLock(thumbnail);

    // The stamp moves from the panel to the thumbnail only now. It comes after the towers and the
    // padlock, and ShowRankLock has not tinted it, since it was outside the compound until here.
    thumbnail.AddChild(m_completedOverlay);
    m_completedOverlay->SetVisible(completed);
    // A mission won earlier shows the finished stamp at once, without playing it.
    if (completed)
        ShowLastFrame(*m_completedOverlay);
    return true;
}

bool CMissionInfoPanel::ReadMissionFile(const std::string& file)
{
    const JsonObject root = CJSONWrapper(m_systems->fileIO).ReadObject(c_GameModeFolder + file, false);
    const JSON_PropertyReader reader = ReaderOf(root);
    try
    {
        reader.TryGetValue(m_mission.id, "qz_id");
        reader.TryGetValue(m_mission.titleKey, "qz_title");
        reader.GetValue(m_mission.descriptionKey, "qz_description");
        reader.TryGetValue(m_mission.mode, "qz_mode");
        reader.GetValue(m_mission.track, "qz_track");
        reader.TryGetValue(m_mission.rankRequired, "qz_rank_required");
        // IsRankTooLow casts this to an unsigned type, where -1 would become a huge rank that
        // locks the mission for everybody. 0 means no requirement.
        m_mission.rankRequired = std::max(m_mission.rankRequired, 0);
        const JsonObject* const setup = FindObject(reader, "Setup");
        const JsonArray* const inventory = setup ? FindArray(ReaderOf(*setup), "Inventory") : nullptr;
        m_mission.inventoryCount = inventory ? inventory->size() : 0;
        if (const JsonObject* const rules = FindObject(reader, "Rules"))
            ReadMissionRules(ReaderOf(*rules), *m_systems->towerFactory, m_mission);
    }
    catch (const JSON_PropertyException& reason)
    {
        QZLog("%s: %s", file, reason.what());
    }
    // Description and track are what a panel can't do without. Trouble met after both have been
    // read is logged, and the mission is still accepted with the values read so far and defaults
    // for the rest.
    return !m_mission.descriptionKey.empty() && !m_mission.track.empty();
}

void CMissionInfoPanel::BuildGamePacket(eGameType type, const std::string& id, const std::string& file)
{
    const SMissionMode mode = GetMissionMode(m_mission.mode);
    m_packet.gameType = type;
    m_packet.difficulty = mode.difficulty;
    m_packet.mode = mode.mode;
    m_packet.mapName = m_mission.track;
    m_packet.missionId = id;
    m_packet.spareName = m_title;
    m_packet.missionLocId = m_mission.titleKey;
    m_packet.modeFiles = ModeFileList::ForMission(mode.difficulty, mode.mode, m_mission.track, file);
}

std::shared_ptr<SGameScreenPacket> CMissionInfoPanel::CreateGameScreenPacket() const
{
    // Each caller gets a packet of its own, so the panel keeps its original for another start.
    return std::make_shared<SGameScreenPacket>(m_packet);
}

bool CMissionInfoPanel::IsRankTooLow() const
{
    // A rank equal to the required one is enough.
    return m_systems->profile->Rank < static_cast<uint64_t>(m_mission.rankRequired);
}

// What it shows

CSprite* CMissionInfoPanel::AddSprite(CBasePositionableObject& parent, const char* sheet, const std::string& cell,
                                      CVec2 place)
{
    return AddNode<CSprite>(parent, m_systems->textureManager->GetSpriteInfoPtr(sheet, cell), false, place.x, place.y);
}

// A long one is squeezed.
void CMissionInfoPanel::ShowDescription()
{
    m_descriptionText->SetText(m_systems->loc->GetText(m_mission.descriptionKey));
    // Has to come before GetLineCount, so that the lines counted are those of the new text.
    m_descriptionText->RefreshVertices();
    const std::shared_ptr<CFont>& font = m_descriptionText->GetFont();
    const float height = font ? static_cast<float>(m_descriptionText->GetLineCount()) * font->GetLineHeight() : 0.0f;
    // Only the height is scaled, so the width and the line breaks stay as they are. Lines that are
    // 85 high together get 68 / 85 = 0.8.
    m_descriptionText->SetScale(1.0f, Ratio(c_missionTextHeight, height, 1.0f));
}

void CMissionInfoPanel::ShowReward(bool completed)
{
    CLoc& loc = *m_systems->loc;
    const auto scaled = [](uint32_t amount, float factor)
    { return ClampToUnsigned(static_cast<float>(amount) * factor); };
    // Money goes before experience: XP is shown only when the mission pays no money. With neither,
    // m_rewardString is left as it was.
    if (m_mission.zoderiVerur != 0)
    {
        uint32_t money = m_mission.zoderiVerur;
        // A mission that was won before pays the special sum for its id if there is one, otherwise
        // its reward times c_repeatedMoney. GetPaidZoderiVerur is applied to the outcome in both
        // cases.
        if (completed)
            money = GetShortMissionMoney(m_packet.missionId).value_or(scaled(money, c_repeatedMoney));
        m_rewardString = "$" + GroupDigits(loc, GetPaidZoderiVerur(money));
    }
    else if (m_mission.xp != 0)
    {
        m_rewardString =
            StringHelper::Format("%u %s", scaled(m_mission.xp, completed ? c_repeatedXP : 1.0f), loc.GetText(c_textXP));
        m_rewardIcon->SetSpriteInfo(m_systems->textureManager->GetSpriteInfoPtr("shared_sheet", "xp_background"));
    }
    m_rewardText->SetText(StringHelper::Format(loc.GetText(c_textMissionReward), m_rewardString));
}

// The shorter of the two lists: the towers that may be used, or those that may not.
void CMissionInfoPanel::ShowTowers(CSprite& thumbnail)
{
    const CPlayerProfileV1& profile = *m_systems->profile;
    const auto isUnlocked = [&profile](uint64_t type) { return profile.IsTowerUnlocked(type); };
    const std::vector<uint64_t> available = ListAvailableTowers(m_mission);
    // An inventory makes the mission playable whatever towers the player has. Without one, at
    // least one available tower must be unlocked.
    unplayable = m_mission.inventoryCount == 0 && std::ranges::none_of(available, isUnlocked);

    // With 3 locked and 15 available towers the three are shown, each under the mark for
    // unavailable. On a tie the available ones are shown, without marks.
    const bool showsLocked = m_mission.lockedTowers.size() < available.size();
    const std::vector<uint64_t>& shown = showsLocked ? m_mission.lockedTowers : available;
    for (size_t i = 0; i < shown.size(); ++i)
    {
        const STowerInfo* const info = m_systems->towerFactory->GetTowerInfo(shown[i]);
        // A tower that hides while it is locked must not be given away here, so it is left out
        // until the player has it.
        if (info && info->hideWhenLocked && !isUnlocked(shown[i]))
            continue;
        // The row is negative because rows grow upwards. Tower 5 is in column 1 of the second row,
        // at (-37 + 25, 24 - 25) = (-12, -1).
        const CVec2 cell(static_cast<float>(i % c_missionTowersInRow), -static_cast<float>(i / c_missionTowersInRow));
        CSprite& tile = *AddSprite(thumbnail, "mission_select", "missions_icon_back",
                                   c_firstMissionTower + cell * c_missionTowerStep);
        CSprite& icon =
            *AddSprite(tile, "quest_icons",
                       "daily_quests_" + StringHelper::ToLower(m_systems->towerFactory->GetTypeName(shown[i])));
        // The longer side is fitted to the tile's width, so the icon keeps its shape: 48 by 40 on
        // a tile of 24 is scaled by 0.5.
        icon.SetUniformScale(Ratio(tile.GetWidth(), std::max(icon.GetWidth(), icon.GetHeight()), 1.0f));
        if (showsLocked)
            AddSprite(tile, "mission_select", "missions_unavailable");
    }
}

void CMissionInfoPanel::ShowModeIcon()
{
    // Null for Sandbox and for numbers past the table. The panel then goes without an icon, which
    // does not stop the load.
    if (const char* const icon = GetMissionMode(m_mission.mode).icon)
        AddSprite(*m_panelCompound, "mission_select", icon, c_missionModePlace);
    else
        QZLog("Unhandled mission mode for icon.");
}

void CMissionInfoPanel::ShowRankLock(CSprite& thumbnail)
{
    // The tint comes first because it covers the whole compound: the reward text gets its own
    // colour back afterwards, and the padlock and its rank, added later, stay untinted.
    SetTreeColour(*m_panelCompound, c_lockedMissionTint);
    m_rewardText->SetColour(c_lockedMissionReward);
    CSprite& padlock = *AddSprite(thumbnail, "shared_sheet", "padlock_shared", c_missionPadlockPlace);
    const std::string rank = StringHelper::Format(m_systems->loc->GetText(c_textRankNumber), m_mission.rankRequired);
    AddNode<CTextObject>(padlock, c_missionRankPlace, m_lockFont, rank)->SetAlignment(SA_CENTRE, SA_TOP);
}

// The stamp

void CMissionInfoPanel::HideCompletedStamp()
{
    // Rewinds as well as hides, since Load leaves the stamp of a completed mission on its last
    // frame.
    m_completedOverlay->SetTime(0.0f);
    m_completedOverlay->SetVisible(false);
}

void CMissionInfoPanel::PlayCompletedAnimation()
{
    PlayFromStart(*m_completedOverlay);
    m_completedOverlay->SetVisible(true);
    // Makes Process wait for the end of the animation and report it once.
    m_waitingForOverlay = true;
}

// The frame

void CMissionInfoPanel::Process(const SGameTime& time)
{
    if (!m_panelCompound)
        return;
    // The stamp is advanced before the test below, so its end is reported in the same frame in
    // which it is reached.
    m_completedOverlay->Process(time);
    if (m_waitingForOverlay && !IsPlaying(*m_completedOverlay))
    {
        // Cleared before the call, so that a listener which starts the animation again does not
        // have its new wait wiped out.
        m_waitingForOverlay = false;
        if (listener)
            listener->MissionPanelAnimationEnded(this);
    }
    if (owner)
        FollowScroller();
}

// It shrinks away from the middle, and a numbered mission fades too: its neighbours stay a surprise.
void CMissionInfoPanel::FollowScroller()
{
    // Half a screen from the middle gives 1 - 0.5 * 0.5 = 0.75.
    const float scale = 1.0f - 0.5f * std::abs(GetX()) / static_cast<float>(CScreenSettings::GetInstance().width);
    if (scale != GetScale().x)
        SetScale(scale, scale);
    // A numbered mission with an itemOffset of 0.25 has an alpha of 0.75, and from one whole item
    // away it is 0. A special mission stays at 1. The alpha is passed down the tree only when it
    // has changed.
    const float alpha = m_packet.gameType == eGameType::Random ? 1.0f - std::min(std::abs(itemOffset), 1.0f) : 1.0f;
    if (std::exchange(m_alpha, alpha) != alpha)
        SetTreeAlpha(this, alpha);
}

void CMissionInfoPanel::Draw(bool drawChildren)
{
    // The transform is updated even when nothing is drawn. A panel faded to 0 skips its children
    // altogether.
    UpdateTransform();
    if (inView && drawChildren && m_alpha > 0.0f)
        DrawChildren();
}
