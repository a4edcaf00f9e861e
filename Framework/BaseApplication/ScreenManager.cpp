/*
 * Sets up the root of the screen tree and clears away its top-level screens.
 */
#include "Framework/BaseApplication/ScreenManager.h"

CScreenManager::CScreenManager(const IBasePointers& services) : CBaseScreen("ScreenManager")
{
    CopyFrom(services);
    screenManager = this;
    m_state = STATE_RUNNING;
    m_flags = SCREEN_NO_INPUT | SCREEN_NO_UPDATE | SCREEN_NO_DRAW;
}

// Null spares none: every child is then marked.
void CScreenManager::CloseOtherScreens(const CBaseScreen* screen)
{
    for (const auto& child : m_children)
        if (child.get() != screen)
            child->MarkForRemoval();
}
