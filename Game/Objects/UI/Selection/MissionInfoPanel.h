#pragma once

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/UI/WidgetKit.h"

class CCompoundSprite;
class CFont;
class CMissionInfoPanel;
class CSprite;
class CTextObject;
struct CGameSystemPointers;

// What a mission's file tells the player. The same file is the last mode file of the mission's game.
struct SMissionInfo
{
    std::string id;
    std::string titleKey;
    std::string descriptionKey;
    uint32_t mode = 1; // 0 to 2 are the difficulties, 4 is Dry Season and 5 Downpour
    std::string track;
    int32_t rankRequired = 0;
    size_t inventoryCount = 0;
    uint32_t zoderiVerur = 0;
    uint32_t xp = 0;                    // is shown only where no money is
    std::vector<uint64_t> lockedTowers; // tower types
};

class IMissionInfoPanelListener
{
public:
    virtual ~IMissionInfoPanelListener() = default;
    // From inside the panel's Process, which the panel must outlive.
    virtual void MissionPanelAnimationEnded(CMissionInfoPanel* panel) = 0;
};

// The card of one mission: its track, reward, towers and description. It is loaded once.
class CMissionInfoPanel : public CBaseScrollerItem
{
public:
    CMissionInfoPanel(CGameSystemPointers* systems, const std::shared_ptr<CFont>& descriptionFont,
                      const std::shared_ptr<CFont>& rewardFont, std::shared_ptr<CFont> lockFont);
    ~CMissionInfoPanel() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override { m_panelCompound = m_completedOverlay = nullptr; }

    // False when the file names no description or no track: the panel is then blank, and unplayable.
    bool LoadMission(int32_t number);
    bool LoadSpecialMission(const std::string& name);

    std::shared_ptr<SGameScreenPacket> CreateGameScreenPacket() const;
    // The stamp of a mission that was just won comes down before the player's eyes.
    void HideCompletedStamp();
    void PlayCompletedAnimation();

    const std::string& GetTitle() const { return m_title; }
    const std::string& GetRewardString() const { return m_rewardString; }
    int32_t GetRankRequired() const { return m_mission.rankRequired; }
    bool IsRankTooLow() const;

    bool unplayable = false; // also when the player has none of its towers
    IMissionInfoPanelListener* listener = nullptr;

private:
    bool Load(eGameType type, const std::string& id, const std::string& file, bool completed);
    bool ReadMissionFile(const std::string& file);
    void BuildGamePacket(eGameType type, const std::string& id, const std::string& file);
    CSprite* AddSprite(CBasePositionableObject& parent, const char* sheet, const std::string& cell, CVec2 place = {});
    void ShowDescription();
    void ShowReward(bool completed);
    void ShowTowers(CSprite& thumbnail);
    void ShowModeIcon();
    void ShowRankLock(CSprite& thumbnail);
    void FollowScroller();

    CGameSystemPointers* const m_systems;
    const std::shared_ptr<CFont> m_lockFont;
    CCompoundSprite* m_panelCompound; // null once the children are gone
    CCompoundSprite* m_completedOverlay;
    CTextObject* m_descriptionText;
    CSprite* m_rewardIcon;
    CTextObject* m_rewardText;
    SMissionInfo m_mission;
    std::string m_title;
    std::string m_rewardString;
    SGameScreenPacket m_packet;
    float m_alpha = 1.0f;
    bool m_waitingForOverlay = false;
};
