#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

struct SInfoBoxPopUpData;

// A title, a text, pictures, and one more button if wanted. Shops build on it.
class CInfoBoxPopUp : public CPopupScreenBase
{
public:
    explicit CInfoBoxPopUp(CGameSystemPointers* systems, const std::string& name = "InfoBoxPopUp")
        : CPopupScreenBase(systems, name)
    {
    }
    void Init(const IScreenData* data) override;

protected:
    bool m_hasBoard = true; // without one the title stands at the top, and the middle is free

private:
    void CreateBoardFor(CTextObject& body, const SInfoBoxPopUpData& box);
};
