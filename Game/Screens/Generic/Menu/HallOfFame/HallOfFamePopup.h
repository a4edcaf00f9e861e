#pragma once

// The hall of fame shows what the platform's achievement and score service knows. Each screen is a child of the one
// before it:
//
//     HallOfFameScreen               a card for each achievement
//       HallOfFameLeaderboards       three boards, among all players or among friends
//         FriendSelectionScreen      whom to challenge
//         ChallengeSelectionScreen   who has challenged the player; a row leads back to a card or a board
//
// A screen offers only what the service says that it has.

#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Framework/Steam/AchievementScoreInterface.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CRowScroller;

// What those popups share. It hears the service for as long as it is open.
class CHallOfFamePopup : public CPopupScreenBase, public CDynamicScrollerDelegate, public CAchievementScoreDelegate
{
public:
    using CPopupScreenBase::CPopupScreenBase;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    CRowScroller* GetRows() const { return m_rows; }

protected:
    // A player's picture, and what stands in for it. Neither has a parent yet.
    struct SAvatar
    {
        CSprite* placeholder;
        CSprite* picture; // null without one
    };

    void OnClosed() override;

    // Where there is no platform, one that has nothing.
    CAchievementScoreInterface& GetService() const;
    bool TakesPresses() const;
    void OpenChild(const std::string& name, const IScreenData* data);
    void ShowHelp();
    CSprite* NewSprite(const std::string& sheet, const std::string& cell, CVec2 position) const;
    CTextObject* NewLabel(const std::string& font, const std::string& text, CVec2 position,
                          SPRITE_ALIGNMENT alignment) const;
    // An empty id asks for no picture.
    SAvatar NewAvatar(const std::string& playerId, CVec2 position);
    // In the lower left corner; it leads to the platform's own pages.
    void AddPlatformButton(const std::string& name);

    void CreateSpinner();
    void SetWaiting(bool waiting);
    bool IsWaiting() const;

    // A board with a list of players, and the ground of one of its rows.
    void CreatePlayerList(const std::string& previousArrow, const std::string& nextArrow);
    static CBasePositionableObject* NewPlayerRow();

    CRowScroller* m_rows = nullptr; // in the main layer; null on a screen without a list
    bool m_releaseAvatars = true;

private:
    struct SShownAvatar
    {
        CTrackedPointer<CBasePositionableObject> picture;
        std::string texture;
    };

    CSpriteButton* AddListArrow(const std::string& name, float direction);
    void KeepAvatarsFresh();
    void ReleaseAvatars();

    std::vector<SShownAvatar> m_avatars;
    CBasePositionableObject* m_spinner = nullptr; // these hang in the layers
    CSpriteButton* m_previousArrow = nullptr;
    CSpriteButton* m_nextArrow = nullptr;
};
