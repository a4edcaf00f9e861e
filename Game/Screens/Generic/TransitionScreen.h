#pragma once

#include "Game/Screens/Generic/PlimbsBaseScreen.h"

class CSpinner;
class CColouredQuad;

// What a transition waits for: usually the next screen itself.
class ITransitionLoader : public CTracked
{
public:
    virtual ~ITransitionLoader() = default;
    virtual bool IsLoadingDone() { return true; }
    virtual bool IsReadyToFinish() { return true; } // asked every frame once the next screen runs
    virtual void Update(float) {}
    virtual void Finished() {}
    virtual void StartLoading() {}
};

// Covers the screen while one screen gives way to another: the cover closes, the loader works, the other screens close,
// the next one opens behind the cover, and the cover opens again.
class CTransitionScreen : public CPlimbsBaseScreen
{
public:
    explicit CTransitionScreen(CGameSystemPointers* systems);
    ~CTransitionScreen() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    void ScreenSizeChanged() override;
    void BackButtonPressed() override {}

private:
    enum eStep
    {
        STEP_BEGIN,
        STEP_START_LOADING,
        STEP_COVER,
        STEP_OPEN_NEXT,
        STEP_WAIT_FOR_NEXT,
        STEP_UNCOVER
    };

    bool IsLoaderDone() const;
    void OpenNextScreen();
    bool IsNextScreenReady();

    std::unique_ptr<CBaseScreen> m_nextScreen;
    std::shared_ptr<const IScreenData> m_nextScreenData;
    CBaseScreen* m_openedScreen = nullptr; // compared with the parent's children before it is used
    CTrackedPointer<ITransitionLoader> m_loader;
    float m_nextScreenDepth = 0.0f;
    float m_loaderTimeout = 0.0f;
    bool m_closeOtherScreens = false;
    uint32_t m_addFlags = 0;

    eStep m_step = STEP_BEGIN;
    float m_time = 0.0f;  // since the transition began
    float m_cover = 0.0f; // 0: open, 1: closed
    std::unique_ptr<CColouredQuad> m_quad;
    std::unique_ptr<CSpinner> m_spinner;
};
