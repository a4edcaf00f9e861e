#pragma once

#include "Framework/BaseApplication/BaseScreen.h"

// A meadow with a fence around it, as large as the part of the window that is drawn on.
class CFieldScreen : public CBaseScreen
{
public:
    CFieldScreen();
    void Draw() override;
};
