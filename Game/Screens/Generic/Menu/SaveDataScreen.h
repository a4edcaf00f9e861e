#pragma once

#include "Game/Screens/Generic/Menu/SettingsScreen.h"

// The profile and its copy in the cloud. Nothing replaces the profile without asking, and a reset asks twice.
class CSaveDataScreen : public CSettingsBoard
{
public:
    explicit CSaveDataScreen(CGameSystemPointers* systems) : CSettingsBoard(systems, "SaveDataScreen") {}

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    enum class eQuestion
    {
        Upload,
        Restore,
        Reset,
        ResetReally
    };

    void Ask(eQuestion question);
    void AnswerYes();
    void Upload();
    bool Restore();
    bool Reset();
    void AdoptProfile();
    void ShowState(const std::string& outcomeKey = "");
    std::string FormatDate(int64_t time) const;

    eQuestion m_question = eQuestion::Restore;
    CTextObject* m_profileDate = nullptr; // these hang in the main root
    CTextObject* m_cloudDate = nullptr;
    CTextObject* m_outcome = nullptr;
    CMainButton* m_upload = nullptr;
    CMainButton* m_restore = nullptr;
};
