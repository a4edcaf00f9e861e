#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"

#include <memory>
#include <string>
#include <vector>

class CHeadlessGame;

// A track with its props, and Plimbs walking every route in the order in which the game draws them. Dots show where a
// tower of radius 10 is accepted: white on land, blue in water, red on the path.
class CTrackScene : public CBaseScreen
{
public:
    explicit CTrackScene(std::string track, bool showsPlacement = false);
    ~CTrackScene() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void Draw() override;

    CHeadlessGame& GetGame() { return *m_game; }

    bool spawnsPlimbs = true;

private:
    void MarkPlaces();

    std::string m_track;
    bool m_showsPlacement;
    std::unique_ptr<CHeadlessGame> m_game;
    std::vector<std::unique_ptr<CColouredQuad>> m_dots;
    int m_steps = 0;
};
