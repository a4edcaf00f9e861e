/*
 * Builds the one settings object on the first call.
 */
#include "Framework/Utilities/ScreenSettings.h"

CScreenSettings& CScreenSettings::GetInstance()
{
    static CScreenSettings s_settings;
    return s_settings;
}
