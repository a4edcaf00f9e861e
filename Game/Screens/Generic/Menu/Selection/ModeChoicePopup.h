#pragma once

#include "Game/Objects/Profile/GameEnums.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

#include <span>

struct SGameScreenPacket;

// One of the games that a track offers.
struct SModeChoice
{
    const char* name; // of its button
    const char* labelKey;
    const char* icon;
    const char* descriptionKey; // also the start hint's
    eGameDifficulty difficulty;
    eGameMode mode;
    uint32_t rank;          // that unlocks it
    const char* unlockMark; // in the profile's ViewedGenericUnlocks once the player has seen it open; null without rank
};

// The four difficulties, then the other modes.
std::span<const SModeChoice> GetModeChoices();
// Medium's for a kind of game without a choice of its own, as a host may send one.
const SModeChoice& FindModeChoice(eGameMode mode, eGameDifficulty difficulty);

// What a win pays: experience on an extreme track, else monkey money. A medal that is won again pays less.
uint32_t GetWinReward(CGameSystemPointers* systems, const SGameScreenPacket& packet, bool extremeTrack, bool coop);

// What the mode choice and its add-ons share: buttons with rewards, locks and prices, and buying what is locked.
class CModeChoicePopup : public CPopupScreenBase
{
public:
    using CPopupScreenBase::CPopupScreenBase;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    // The label is the key of a text, or the text itself.
    CMainButton* AddButtonAlt(CBasePositionableObject* parent, const std::string& name, const std::string& buttonCell,
                              const std::string& iconCell, const std::string& label, CVec2 position) override;

protected:
    static constexpr CRGBA c_lockedTint = {175, 175, 175, 255};

    // From that far below the button's middle downwards.
    void AddReward(CMainButton& button, float y, const SGameScreenPacket& packet);
    void LockByRank(CMainButton& button, unsigned int textId, uint32_t rank);
    CBasePositionableObject* AddPriceTag(CMainButton& button, uint32_t price);
    // Says what an extreme track costs and pays. The caller takes it.
    CBasePositionableObject* CreateExtremeInformation();

    // Asks; this screen hears "BuyYes" or "BuyNo".
    void Offer(int32_t titleTextId, unsigned int bodyTextId, uint32_t price);
    // Pays, sets the profile's switch and closes the question. Without the money it shows the shop instead.
    bool AcceptOffer(uint32_t price, const std::string& description, bool& unlocked);
    void CloseOffer();

    bool m_isExtremeTrack = false;
    bool m_isCoop = false;

private:
    void AddCollectibleReward(CMainButton& button, float y, int32_t count);
    CPopupScreenBase* FindOffer();
    SSpriteInfo* GetMoneyIcon() const;
};
