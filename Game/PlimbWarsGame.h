#pragma once

#include "Framework/BaseApplication/App.h"

#include <memory>

class CAssetBag;

// The game's application object: chooses the engine's older behaviours that this game is built on, mounts its assets,
// builds its systems and opens the first screen.
class CPlimbWarsGame : public CApp
{
public:
    CPlimbWarsGame();
    ~CPlimbWarsGame() override;

    std::string GetAppName() const override { return "pwar"; }
    bool Start() override;
    void Update() override;
    void DidReceiveMemoryWarning() override;

protected:
    // Scenes and tests open something else here.
    virtual void OpenFirstScreen();

private:
    bool MountAssets();

    std::shared_ptr<CAssetBag> m_appAssetBag; // what any screen may need to show
    bool m_initialised = false;
};
