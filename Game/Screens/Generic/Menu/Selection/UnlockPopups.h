#pragma once

// The popups that announce what the player has unlocked, a page each. Whoever opens one has noted that in the profile.

#include "Game/Screens/Generic/BaseUnlockPopup.h"

class CCompoundSprite;

enum eUnlockKind : int32_t
{
    UNLOCK_TRACK = 0,
    UNLOCK_SPECIAL_MISSION = 1,
    UNLOCK_RANDOM_MISSIONS = 2
};

struct SMapUnlockEntry
{
    eUnlockKind kind = UNLOCK_TRACK;
    std::string name; // of the track or the special mission
};

struct SMapUnlockBundleData : IScreenData
{
    std::vector<SMapUnlockEntry> entries;
};

struct SMasteryUnlockData : IScreenData
{
    uint32_t newLevel = 0;
    uint32_t previousLevel = 0;
};

// A page is a picture before a flare, with a title above it and a description below.
class CPagedUnlockPopup : public CBaseUnlockPopup
{
public:
    using CBaseUnlockPopup::CBaseUnlockPopup;
    void PreloadAssets() override;

protected:
    void CreatePageList(unsigned int titleTextId, size_t pages);
    // Takes the pictures, the first lowest. Returns the description.
    CTextObject* AddPage(std::initializer_list<CBasePositionableObject*> pictures, const std::string& title,
                         const CRGBA& titleColour, const std::string& description);
};

class CMapUnlockPopup : public CPagedUnlockPopup
{
public:
    explicit CMapUnlockPopup(CGameSystemPointers* systems) : CPagedUnlockPopup(systems, "MapUnlockPopup") {}
    void Init(const IScreenData* data) override;

private:
    CTextObject* AddFramedPage(const char* sheet, const std::string& cell, const std::string& name, const CRGBA& colour,
                               const std::string& description);
    void AddTrackPage(const std::string& id);
    void AddSpecialMissionPage(const std::string& name);
    void AddRandomMissionsPage();
};

class CMasteryUnlockPopup : public CPagedUnlockPopup
{
public:
    explicit CMasteryUnlockPopup(CGameSystemPointers* systems) : CPagedUnlockPopup(systems, "MasteryUnlockPopupScreen")
    {
    }
    void Init(const IScreenData* data) override;
};
