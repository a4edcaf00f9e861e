#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Framework/Utilities/Version.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/MenuData.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <optional>
#include <vector>

class CCompoundSprite;
class CSparkleBurst;

// The menus. The town is the screen that the player comes back to; what its buildings open are popups, its children,
// and the roads to a game replace it (HandOver).
//
// This is the town without its looks, which CMainMenuScreen_Tablet adds: what the player owns along the top edge, the
// offer, the marks of the daily quests, and the popups that wait for the player on arrival, one at a time.
class CMainMenuScreen : public CPlimbsBaseScreen,
                        public IButtonDelegate,
                        CObservers<CZoderiVerurUpdated, CTokensUpdated, CRankUpEvent, CMoveToTopBarEvent,
                                   QZSKUSettingsAvailableEvent, QZSKUSettingsUpdatedEvent>
{
public:
    explicit CMainMenuScreen(CGameSystemPointers* systems);
    ~CMainMenuScreen() override;

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void BackButtonPressed() override;
    void ScreenClosed(SScreenClosed closed) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void UpdateDailyQuestsIndicator();

protected:
    virtual void BuildSpecialtyLand() = 0;
    virtual void BuildTown() = 0;
    // Fills the offer, which stays hidden until it pops in. Without a special the next in turn is taken. False: there
    // is none.
    virtual bool ShowPromotion(const SSpecial* special);

    static void SetSpriteAnimationsPlaying(const CCompoundSprite& compound, bool playing); // those of its actors
    void OpenChild(const std::string& name, const IScreenData* data = nullptr); // nothing for an unknown name
    void CreateTopBar();
    void RefreshTopBar();
    void RefreshTrackList();
    void CreateOffer();
    void RefreshPromotion();
    void RunStartUpPopups(bool afterIntro);
    bool IsWelcomeDue() const;

    OwnedTree<CPlayerCurrencyButton> m_tokensButton;
    OwnedTree<CPlayerCurrencyButton> m_zoderiVerurButton;
    OwnedTree<CSprite> m_rankBar;
    CCompoundSprite* m_newQuestsMark = nullptr; // these hang in the town
    CCompoundSprite* m_questRewardMark = nullptr;
    std::vector<std::unique_ptr<CSparkleBurst>> m_emitters;

    OwnedTree<> m_offerRoot;
    CCompoundSprite* m_offerGlow = nullptr; // these hang in it
    CSpriteButton* m_offerButton = nullptr;
    CBasePositionableObject* m_offerTextHolder = nullptr;
    float m_offerScaleFactor = 1.0f;
    eSpecialType m_offerType = SPECIAL_NONE;

private:
    enum class eQuestion
    {
        None,
        Leave,
        GetNewVersion,
        KeepCloudCopy
    };

    void HandleEvent(const CZoderiVerurUpdated&) override { RefreshTopBar(); }
    void HandleEvent(const CTokensUpdated&) override { RefreshTopBar(); }
    void HandleEvent(const CRankUpEvent&) override { RefreshTopBar(); }
    void HandleEvent(const CMoveToTopBarEvent& event) override;
    void HandleEvent(const QZSKUSettingsAvailableEvent&) override { OnNewSettings(); }
    void HandleEvent(const QZSKUSettingsUpdatedEvent&) override { OnNewSettings(); }
    void OnNewSettings();

    void Ask(eQuestion question, const char* titleKey, const std::string& body);
    void AskToLeave();
    void AnswerYes();

    // Each opens its popup when that is due, and says whether it did.
    void OpenNextStartUpPopup();
    bool OpenVersionNotice();
    bool OpenWelcome();
    bool OpenSubscriptionAward();
    bool OpenCloudPrompt();
    bool OpenOdysseyWarning();

    std::optional<SSpecial> FindNextPromotion() const;
    void AddOfferIcon(const std::string& icon);
    void AddOfferTexts(const SSpecial& special);
    void ProcessOffer(const SGameTime& time);
    void FollowOffer();

    CSprite* m_rankFill = nullptr; // these hang in the rank bar
    CTextObject* m_rankText = nullptr;
    TransitionSlot m_offerPop;
    std::optional<float> m_offerSeconds; // until the next special's turn; none before the first

    SVersion m_version;
    eQuestion m_question = eQuestion::None;
    bool m_arrived = false;   // the town is at rest, so popups may open
    bool m_popupsDue = false; // some have not been looked at
    bool m_versionCheckDue = false;
    bool m_cloudPromptDue = false;
    bool m_awardOffered = false;
    bool m_versionNoticed = false;
};
