#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CCompoundSprite;
class CRoundEndedEvent;
class CRoundSetEvent;
class CRoundStartedEvent;
class CTowerRemovedEvent;
struct CGameSystemPointers;
struct SGameTime;

// Where a prop is drawn. From the bottom: ground, scissored, Plimbs in tunnel mouths, underlay, Plimbs on the ground,
// midlay, Plimbs on bridges with towers and their shots, overlay, Plimbs in the air.
enum ePropLayer : uint32_t
{
    PROP_LAYER_GROUND = 1,
    PROP_LAYER_UNDERLAY = 2,
    PROP_LAYER_MIDLAY = 4,
    PROP_LAYER_OVERLAY = 8,
    PROP_LAYER_SCISSORED = 16 // seen only between the two edges that "ScissorArea" moves
};

// The picture of a track and its moving parts: one stage file, "<track>.props", whose actors the game screen draws
// layer by layer between its own passes. Pieces of the stage's timeline play as rounds end and start. Stage files among
// the actors loop by themselves, and the game finds them by their file names.
class CPropManager : public CObservers<CRoundEndedEvent, CRoundStartedEvent, CRoundSetEvent, CTowerRemovedEvent>
{
public:
    // The frame at which a plinth of the crucible shows no tower.
    static constexpr float c_emptyIconFrame = 17.0f;
    // The props of one of the crucible's two plinths.
    struct SPlinth
    {
        const char* icons;
        const char* iconsGlow;
        const char* glow;
    };
    static constexpr SPlinth c_leftPlinth = {"the_crucible_plinth_icons_left.json", "the_crucible_icons_glow_left.json",
                                             "the_crucible_left_plinth_glow.json"};
    static constexpr SPlinth c_rightPlinth = {"the_crucible_right_plinth_icons.json",
                                              "the_crucible_icons_glow_right.json",
                                              "the_crucible_plinth_glow_right.json"};

    explicit CPropManager(CGameSystemPointers* systems);
    ~CPropManager() override;

    bool LoadForMap(const std::string& track, const CVec2& offset);

    void Process(const SGameTime& time);
    // Those that lie in one of the ePropLayers.
    void DrawLayers(uint32_t layers);

    // A name that no prop has does nothing.
    CCompoundSprite* FindProp(std::string_view name) const;
    void SetPropTime(std::string_view name, float time);
    void SetPropFrameForTowerType(std::string_view name, uint64_t towerType);
    void ShowProp(std::string_view name);
    void HideProp(std::string_view name);
    // Also stops them.
    void SetAllPropTimes(float time);

    static float TowerTypeToFrame(uint64_t towerType);
    // The one on that half of the screen.
    static const SPlinth& GetPlinthAt(float x);

    // Null until loaded.
    CCompoundSprite* GetProps() const { return m_props.get(); }
    // From the end of a round to the start of the next.
    bool IsBetweenRounds() const { return m_betweenRounds; }

    void HandleEvent(const CRoundEndedEvent& event) override;
    void HandleEvent(const CRoundSetEvent& event) override;
    void HandleEvent(const CRoundStartedEvent& event) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;

private:
    struct SAnimationStep
    {
        float start;
        float end;
    };
    struct SScissorKey
    {
        float time;
        float left;
        float right;
    };

    bool LoadMap(const std::string& track, const CVec2& offset);
    void ExtractPropInfo();
    void ExtractAnimationSteps(const char* variableName, std::vector<SAnimationStep>& steps) const;
    void ExtractScissorAnimation();
    static void RestartPropLoop(CCompoundSprite& prop);
    void PlayStep(const std::vector<SAnimationStep>& steps, int round);
    void PushScissorAnimation() const;

    CGameSystemPointers* m_systems;
    std::unique_ptr<CCompoundSprite> m_props;
    std::vector<uint32_t> m_layers; // of each actor, in their order
    std::vector<SAnimationStep> m_roundSteps;
    std::vector<SAnimationStep> m_startSteps;
    std::vector<SScissorKey> m_scissorKeys;
    bool m_betweenRounds = false;
};
