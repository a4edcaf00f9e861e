#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

// A question with its answers. Whoever asked is told of the pressed button once the popup has closed; it may have gone
// by then. The back key presses the last answer that declines.
class CQuestionScreen : public CPopupScreenBase
{
public:
    using CPopupScreenBase::CPopupScreenBase;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    void SetupQuestion(IButtonDelegate* listener, const std::string& title, const std::string& body);
    void AddAnswer(const std::string& name, const std::string& label, bool declines);
    void OnClosed() override;

private:
    CTrackedPointer<IButtonDelegate> m_listener;
    CTrackedPointer<CBaseButton> m_answer;
};

class CConfirmationScreen : public CQuestionScreen
{
public:
    explicit CConfirmationScreen(CGameSystemPointers* systems) : CQuestionScreen(systems, "ConfirmationScreen") {}
    void Init(const IScreenData* data) override;
};

class CGenericConfirmationScreen : public CQuestionScreen
{
public:
    explicit CGenericConfirmationScreen(CGameSystemPointers* systems)
        : CQuestionScreen(systems, "GenericConfirmationScreen")
    {
    }
    void Init(const IScreenData* data) override;
};

class CAlertScreen : public CPopupScreenBase
{
public:
    explicit CAlertScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "AlertScreen") {}
    void Init(const IScreenData* data) override;
};
