/*
 * Adds a navigation button to the common popup base and nothing else, once that base has been
 * initialised.
 */
#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

// A popup without content, to be closed.
class CProcessingScreen : public CPopupScreenBase
{
public:
    explicit CProcessingScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "ProcessingScreen") {}
    void Init(const IScreenData* data) override
    {
        CPopupScreenBase::Init(data);
        AddNavButton();
    }
};
