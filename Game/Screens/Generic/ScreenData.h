#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class IButtonDelegate;
class ITransitionLoader;
struct SGameScreenPacket;
struct SSpriteInfo;

// What the common popups and those of a game are given when they open. The opener builds a record on its stack; the
// popup copies what it keeps. The records own nothing.

enum eButtonSet : int32_t
{
    BUTTON_SET_NO_YES = 0, // "ConfirmNo" and "ConfirmYes"
    BUTTON_SET_OK = 1      // "ConfirmOk"
};

struct SConfirmationScreenData : IScreenData
{
    IButtonDelegate* listener = nullptr; // told of the chosen button after the popup has closed
    std::string bodyText;
    std::string titleText;
    int32_t buttonSet = BUTTON_SET_NO_YES; // any other value than an eButtonSet: no buttons
    CVec2 buttonOrigin;                    // the middle of the row; (0, 0): its usual place
    CVec2 bodyTextOffset;
};

// The same with labels of its own.
struct SGenericConfirmationScreenData : IScreenData
{
    IButtonDelegate* listener = nullptr;
    std::string bodyText;
    std::string titleText;
    std::string yesLabel;
    std::string noLabel;
    std::string extraLine;
    std::string noName = "GenericConfirmNo";
    std::string yesName = "GenericConfirmYes";
};

struct SAlertScreenData : IScreenData
{
    int32_t titleTextId = 0;
    int32_t bodyTextId = 0;
};

struct SInfoBoxPopUpData : IScreenData
{
    int32_t titleTextId = 0; // the numbers count where the texts are empty
    std::string navButtonName = "Close";
    int32_t bodyTextId = 0;
    CRGBA bodyTextColour = c_White;
    bool showExtraButton = false;
    std::string extraButtonText;
    IButtonDelegate* extraButtonDelegate = nullptr; // after the popup itself
    std::string extraButtonName;
    CVec2 extraButtonPosition;
    CBasePositionableObject* ExtraIcon = nullptr; // this one or several, not both; the popup takes them
    std::vector<CBasePositionableObject*> vectorExtraIcons;
    uint32_t bodyWrapWidth = 0; // 0: the popup's own
    float bodyTextHeight = 0.0f;
    CVec2 bodyTextOffset;
    SPRITE_ALIGNMENT bodyAlignment = SA_CENTRE;
    std::string titleText;
    std::string bodyText;
    std::vector<std::string> textures; // to load before it opens
};

enum eShopPage : int32_t
{
    SHOP_ZODERI_VERUR = 0,
    SHOP_TOKENS = 1,
    SHOP_LIVES_AND_CASH = 2 // for the running game
};

struct SShopPopUpData : SInfoBoxPopUpData
{
    eShopPage shopPage = SHOP_ZODERI_VERUR;
    bool resumeGameOnClose = true;
};

enum eCurrency : int32_t
{
    CURRENCY_CASH = 1,
    CURRENCY_ZODERI_VERUR = 2,
    CURRENCY_TOKENS = 3,
    CURRENCY_GIFT = 4 // of monkey money
};

struct SBuyPopupData : IScreenData
{
    SBuyPopupData(IButtonDelegate* listener, bool closeOnAnyButton, int32_t titleTextId, int32_t currencyType,
                  std::string priceText, SSpriteInfo* currencyIcon, std::string bodyText, bool informationOnly)
        : listener(listener), closeOnAnyButton(closeOnAnyButton), titleTextId(titleTextId),
          priceText(std::move(priceText)), currencyType(currencyType), currencyIcon(currencyIcon),
          informationOnly(informationOnly), bodyText(std::move(bodyText))
    {
    }

    // An item for monkey money.
    SBuyPopupData(IButtonDelegate* listener, int32_t titleTextId, std::string priceText, SSpriteInfo* itemIcon,
                  std::string itemLabel, const CRGBA& itemLabelColour, std::string itemText)
        : listener(listener), closeOnAnyButton(false), titleTextId(titleTextId), priceText(std::move(priceText)),
          currencyType(CURRENCY_ZODERI_VERUR), currencyIcon(nullptr), informationOnly(false), itemIcon(itemIcon),
          itemLabel(std::move(itemLabel)), itemLabelColour(itemLabelColour), itemText(std::move(itemText))
    {
    }

    IButtonDelegate* listener; // hears of every press, after the popup
    bool closeOnAnyButton;
    int32_t titleTextId;
    std::string priceText;
    int32_t currencyType; // eCurrency
    SSpriteInfo* currencyIcon;
    bool informationOnly; // nothing is bought
    std::string bodyText; // counts without an item's picture
    SSpriteInfo* itemIcon = nullptr;
    std::string itemLabel; // the amount, to the right of the picture
    CRGBA itemLabelColour = {0, 0, 0, 0};
    std::string itemText; // the caption, to its left
};

struct STransitionScreenData : IScreenData
{
    mutable std::unique_ptr<CBaseScreen> nextScreen; // the transition takes it
    std::shared_ptr<const IScreenData> nextScreenData;
    float nextScreenDepth = 6.0f;
    ITransitionLoader* loader = nullptr;
    float loaderTimeout = -1.0f; // seconds; none unless above 0
    bool closeOtherScreens = true;
    uint32_t addFlags = 0; // CBaseScreen::eAddOptions
};

// What a game hands to its popups

struct SWinScreenData : IScreenData
{
    uint64_t zoderiVerur = 0; // before the multipliers below and the running special
    uint64_t tokens = 0;
    uint32_t xp = 0;
    uint32_t collectibles = 0; // of the running event
    int32_t medal = 0;         // bits
    bool hidesScreensBelow = true;
    bool reverseMedal = false;
    bool classicMedal = false;
    int64_t bossType = 0; // the defeated boss, by its Plimb type
    bool goldenPlimbPopped = false;
    // Above 1 the amounts are shown multiplied, the first by the bonus + 1 too; else the second counts.
    float preferredMonkeyMultiplier = 1.0f;
    float preferredMonkeyBonus = 0.0f;
    float challengeMultiplier = 1.0f;
};

struct SGameOverScreenPacket : IScreenData
{
    int32_t gameType = 0;
    int32_t reason = 0;
    uint64_t bossType = 0;
};

struct SCoopGameOverScreenPacket : IScreenData
{
    int32_t gameType = 0;
    int32_t reason = 0;
};

struct SCoopWelcomePopup : IScreenData
{
    const SGameScreenPacket* packet = nullptr;
};

struct STowerUnlockScreenData : IScreenData
{
    uint64_t towerType = 0;
    int32_t path = 0;
    int32_t reason = 0; // 0: the tower itself, 3: its fourth upgrade
};

struct STowerLevelUpData
{
    uint64_t towerType = 0;
    int32_t path = 0;
    int32_t level = 0;
    bool operator==(const STowerLevelUpData&) const = default;
};

struct STowerLevelUpBundleData : IScreenData
{
    std::vector<STowerLevelUpData> levelUps;
};

struct SAchievementPopupData : IScreenData
{
    std::string achievementId;
    float percent = 0.0f;
    int32_t progress = -1;
};

struct SPlimbHuntInfoScreenData : IScreenData
{
    int32_t value = 0;
};

struct STipsInfo : IScreenData
{
    int32_t tip = 0; // one bit of the tip mask
};
