#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

// The way into co-op: a match with a stranger, hosting one, joining one, or a look at the medals won together.
class CCoopGameSelectPopup : public CPopupScreenBase
{
public:
    explicit CCoopGameSelectPopup(CGameSystemPointers* systems) : CPopupScreenBase(systems, "CoopGameSelectScreen") {}

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    CMainButton* AddChoice(const char* name, const char* icon, unsigned int textId);
    void AnnounceNewTracks(CMainButton& button);
    void OpenInstead(const std::string& screen);
    void ShowOfflineAlert();
    void ChooseTrackToHost();
};
