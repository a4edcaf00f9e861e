#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

class CBuildingName;
class CColouredQuad;
class CCompoundSprite;

// The first screen: the logo, the menu music, the tables of sounds; then the town. Escape asks whether to leave.
class CVXSplashScreen : public CPlimbsBaseScreen, public IButtonDelegate
{
public:
    explicit CVXSplashScreen(CGameSystemPointers* systems);
    ~CVXSplashScreen() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void ScreenSizeChanged() override;
    void BackButtonPressed() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    CSprite* AddSprite(const char* cell, float x, float y);
    void PlaceSky();
    void MoveScenery();
    void AskForTown();

    std::unique_ptr<CBasePositionableObject> m_root;
    CColouredQuad* m_sky = nullptr; // these hang in the root
    std::vector<CSprite*> m_clouds;
    std::vector<CSprite*> m_monkeys;
    std::vector<CSprite*> m_parade;
    CCompoundSprite* m_logo = nullptr;
    CBuildingName* m_line = nullptr;
    float m_time = 0.0f;
    bool m_lineStarted = false;
    bool m_townAsked = false;
};
