#pragma once

#include <memory>
#include <string>
#include <vector>

class CBaseScreen;
class CPlimbsBaseScreen;
class IScreenData;
struct CGameSystemPointers;

// What kind of device the screens are laid out for; CScreenSettings::desktopLayout holds it.
enum eUserInterfaceParadigm
{
    PARADIGM_PHONE = 0,
    PARADIGM_TABLET = 1
};

// A phone with no room for the bars beside the track.
bool IsNarrowScreen();

std::vector<std::string> GetScreenNames();
// Makes a screen by its name. An unknown name is logged and gives null.
std::unique_ptr<CPlimbsBaseScreen> GetScreenForParadigm(const std::string& name, int paradigm,
                                                        CGameSystemPointers* systems);
// For the paradigm of this device.
std::unique_ptr<CPlimbsBaseScreen> GetScreen(const std::string& name, CGameSystemPointers* systems);

// In front of the parent. Nothing happens for a name that is no screen's.
void OpenInFront(CBaseScreen& parent, CGameSystemPointers* systems, const std::string& name, const IScreenData* data);

// Closes every screen and opens this one, behind a transition at that depth. False, and nothing happens, for an unknown
// name.
bool HandOver(CGameSystemPointers* systems, const std::string& name, std::shared_ptr<const IScreenData> data = nullptr,
              float depth = 5.0f);
