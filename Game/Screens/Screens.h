#pragma once

#include <memory>
#include <string>

class CPlimbsBaseScreen;
struct CGameSystemPointers;

// What kind of device the screens are laid out for; CScreenSettings::desktopLayout holds it.
enum eUserInterfaceParadigm
{
    PARADIGM_PHONE = 0,
    PARADIGM_TABLET = 1
};

// Makes a screen by its name. An unknown name is logged and gives null.
std::unique_ptr<CPlimbsBaseScreen> GetScreenForParadigm(const std::string& name, int paradigm,
                                                        CGameSystemPointers* systems);
