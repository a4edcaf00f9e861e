/*
 * Loads the stage that pictures a track, reads the variables that steer it, draws its actors by
 * layer and plays pieces of its timeline as rounds end and start. LoadForMap has to succeed first:
 * it fills the layers, steps and scissor keys from the stage and only then subscribes to events.
 * Drawing picks actors through m_layers, which runs parallel to the stage's own list of objects.
 * The round handlers move the time of the whole stage, while the calls that take a name move a
 * single stage file inside it.
 */
#include "Game/Objects/Maps/PropManager.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <algorithm>

namespace
{
// In the order of their frames in the plinths' icon props.
constexpr TOWER_TYPE c_plinthIcons[] = {
    TOWER_ZEVIVU_ZEV,   TOWER_MONKEY_APPRENTICE, TOWER_PLIMBCHIPPER,    TOWER_BOMB_TOWER,    TOWER_BOOMERANG_THROWER,
    TOWER_DIRU_RIDAZE,  TOWER_DARTLING_GUN,      TOWER_MONKEY_ENGINEER, TOWER_GLUE_GUNNER,   TOWER_HELI_PILOT,
    TOWER_ICE_TOWER,    TOWER_MORTAR_TOWER,      TOWER_NINJA_MONKEY,    TOWER_SNIPER_MONKEY, TOWER_SPIKE_FACTORY,
    TOWER_SUPER_MONKEY, TOWER_TACK_TOWER};
// Ties the table's 17 entries to the empty frame, so a tower added here won't compile until
// c_emptyIconFrame moves along with it.
static_assert(std::size(c_plinthIcons) == CPropManager::c_emptyIconFrame);

// Empty when the stage has no such variable, and null when it is of another type.
template <class Number> const std::vector<Number>* FindNumbers(const CCompoundSprite& props, const char* name)
{
    // Static because callers go on using the returned pointer after this function has ended.
    static const std::vector<Number> none;
    const SCustomVariable* variable = props.GetAnimation()->FindCustomVariable(name);
    return variable ? std::get_if<std::vector<Number>>(&variable->value) : &none;
}
} // namespace

CPropManager::CPropManager(CGameSystemPointers* systems) : m_systems(systems) {}

CPropManager::~CPropManager() = default;

bool CPropManager::LoadForMap(const std::string& track, const CVec2& offset)
{
    if (!LoadMap(track, offset))
        return false;
    // The Extract calls read their variables from m_props, so they can't run before LoadMap has
    // created it.
    ExtractPropInfo();
    ExtractAnimationSteps("AnimationRoundSteps", m_roundSteps);
    ExtractAnimationSteps("AnimationStartRoundSteps", m_startSteps);
    ExtractScissorAnimation();
    // Reached only after a load that worked, so a failed one leaves without subscribing to any
    // event.
    SubscribeAll(m_systems->eventManager);
    return true;
}

// Each failure returns before m_props and m_layers are touched, so they stay as they were.
bool CPropManager::LoadMap(const std::string& track, const CVec2& offset)
{
    if (!m_systems)
    {
        QZLog("No game system pointers");
        return false;
    }
    const std::string folder = CMap::GetFolder(track);
    if (!C_ZipArchive::FindArchive(folder))
    {
        QZLog("Prop file doesn't exist");
        return false;
    }
    SCompoundSprite* definition = m_systems->textureManager->LoadCompound(folder, track + ".props", false);
    if (!definition || !definition->animation)
        return false;

    // The stage is placed by its centre, hence half the map's size on top of the offset.
    // DrawLayers takes the same half off again to find the left edge.
    m_props = std::make_unique<CCompoundSprite>(offset + CMap::c_size / 2.0f, definition, nullptr);
    // One entry for each actor, in the order of GetObjects. An actor that the "Layers" variable
    // doesn't mention stays on the ground.
    m_layers.assign(m_props->GetObjects().size(), PROP_LAYER_GROUND);
    for (CCompoundSprite* prop : m_props->GetSubCompounds())
        RestartPropLoop(*prop);
    return true;
}

void CPropManager::RestartPropLoop(CCompoundSprite& prop)
{
    prop.SetAnimationTime(0.0f);
}

// "Layers" is a flat list of object id and layer in turn: {7, 8, 9, 4} puts object 7 in the
// overlay and object 9 in the midlay. A variable of the wrong type leaves every actor on the
// ground.
void CPropManager::ExtractPropInfo()
{
    const std::vector<uint32_t>* pairs = FindNumbers<uint32_t>(*m_props, "Layers");
    if (!pairs)
    {
        QZLog("Prop's layer variable is not uint array");
        return;
    }
    const std::vector<CSprite*>& actors = m_props->GetObjects();
    // An odd number at the end has no partner and is ignored, and so is an id whose object isn't
    // among the actors.
    for (size_t i = 0; i + 1 < pairs->size(); i += 2)
        if (const auto actor = std::ranges::find(actors, m_props->GetObjectById(int32_t((*pairs)[i])));
            actor != actors.end())
            m_layers[actor - actors.begin()] = (*pairs)[i + 1];
}

// The variable holds start and end times in turn, so {0, 2, 2, 4.5} becomes one step from 0 to 2
// and another from 2 to 4.5. The old steps go first, so a variable that is absent or of the wrong
// type leaves none, and PlayStep then does nothing.
void CPropManager::ExtractAnimationSteps(const char* variableName, std::vector<SAnimationStep>& steps) const
{
    steps.clear();
    const std::vector<float>* pairs = FindNumbers<float>(*m_props, variableName);
    if (!pairs)
    {
        QZLog("Prop's animation round time steps variable is not f32 array: %s", variableName);
        return;
    }
    for (size_t i = 0; i + 1 < pairs->size(); i += 2)
        steps.push_back({(*pairs)[i], (*pairs)[i + 1]});
}

// Each key takes three numbers: a time, a left edge and a right edge, both edges counted from the
// stage's x. The keys are kept in file order, and PushScissorAnimation relies on their times
// ascending. Without keys DrawLayers leaves out the scissored layer altogether.
void CPropManager::ExtractScissorAnimation()
{
    m_scissorKeys.clear();
    const std::vector<float>* triples = FindNumbers<float>(*m_props, "ScissorArea");
    if (!triples)
    {
        QZLog("Prop's scissor animation variable is not f32 array");
        return;
    }
    for (size_t i = 0; i + 2 < triples->size(); i += 3)
        m_scissorKeys.push_back({(*triples)[i], (*triples)[i + 1], (*triples)[i + 2]});
}

void CPropManager::Process(const SGameTime& time)
{
    if (m_props)
        m_props->Process(time);
}

// The mask may join several layers, but one scissor covers the whole call: with
// PROP_LAYER_SCISSORED in it, the other layers are clipped to the moving edges too. Before a load
// m_layers is empty, for which none_of is true, so the call returns ahead of the first use of
// m_props.
void CPropManager::DrawLayers(uint32_t layers)
{
    const bool scissored = layers & PROP_LAYER_SCISSORED;
    const auto isWanted = [layers](uint32_t layer) { return (layer & layers) != 0; };
    // A scissor ends a batch, and most tracks use few of the layers.
    if (std::ranges::none_of(m_layers, isWanted) || (scissored && m_scissorKeys.empty()))
        return;

    m_props->UpdateTransform(false);
    if (scissored)
        PushScissorAnimation();
    else
        RenderSystem::PushScissor(std::max(m_props->GetXY().x - CMap::c_size.x / 2.0f, 0.0f), 0.0f, CMap::c_size.x,
                                  float(CScreenSettings::GetInstance().height));
    for (size_t i = 0; i < m_layers.size(); ++i)
    {
        CSprite* actor = m_props->GetObjects()[i];
        // A null actor is passed over but keeps its place, so the indices of m_layers and the
        // actors stay in step.
        if (!actor || !isWanted(m_layers[i]))
            continue;
        actor->GetParent()->UpdateTransform(false);
        actor->Draw(true);
    }
    RenderSystem::PopScissor();
}

// Needs at least one key, which DrawLayers has checked. Before the first key its edges hold, after
// the last key the last ones, and in between they move evenly: with left at -100 at time 0 and -50
// at time 2, time 0.5 gives a fraction of 0.25 and a left edge of -87.5.
void CPropManager::PushScissorAnimation() const
{
    const float time = m_props->GetAnimation()->time;
    const auto next = std::ranges::find_if(m_scissorKeys, [time](const SScissorKey& key) { return time <= key.time; });
    SScissorKey now = next == m_scissorKeys.end() ? m_scissorKeys.back() : *next;
    // The key found is the first that isn't earlier than the time, so the one before it is earlier
    // and the divisor below is above zero, even where two keys share a time.
    if (next != m_scissorKeys.end() && next != m_scissorKeys.begin())
    {
        const SScissorKey& before = *(next - 1);
        const float fraction = (time - before.time) / (next->time - before.time);
        now = {time, std::lerp(before.left, next->left, fraction), std::lerp(before.right, next->right, fraction)};
    }

    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // Turns an edge relative to the stage into a screen coordinate and keeps it on the screen.
    // Should the right edge come to lie left of the left one, the width below becomes 0 instead of
    // negative.
    const auto onScreen = [&](float edge) { return std::clamp(edge + m_props->GetXY().x, 0.0f, float(screen.width)); };
    const float left = onScreen(now.left);
    RenderSystem::PushScissor(left, 0.0f, std::max(onScreen(now.right) - left, 0.0f), float(screen.height));
}

// Goes by the order of the stage, so of two props with the same file name only the first can be
// reached by name.
CCompoundSprite* CPropManager::FindProp(std::string_view name) const
{
    if (!m_props)
        return nullptr;
    for (CCompoundSprite* prop : m_props->GetSubCompounds())
        if (prop->GetDefinition() && prop->GetDefinition()->name == name)
            return prop;
    return nullptr;
}

void CPropManager::SetPropTime(std::string_view name, float time)
{
    if (CCompoundSprite* prop = FindProp(name))
        prop->SetTime(time);
}

// The index in c_plinthIcons serves as the prop's time: TOWER_ZEVIVU_ZEV gives 0, TOWER_BOMB_TOWER
// 3, and a tower that isn't in the table 17.
void CPropManager::SetPropFrameForTowerType(std::string_view name, uint64_t towerType)
{
    SetPropTime(name, TowerTypeToFrame(towerType));
}

void CPropManager::ShowProp(std::string_view name)
{
    if (CCompoundSprite* prop = FindProp(name))
    {
        prop->SetVisible(true);
        // Starts the loop over, so that a prop is seen from its beginning each time it is shown.
        RestartPropLoop(*prop);
    }
}

void CPropManager::HideProp(std::string_view name)
{
    if (CCompoundSprite* prop = FindProp(name))
        prop->SetVisible(false);
}

// Reaches the stage files among the actors but not the stage's own timeline, which the round
// events drive.
void CPropManager::SetAllPropTimes(float time)
{
    if (!m_props)
        return;
    for (CCompoundSprite* prop : m_props->GetSubCompounds())
    {
        if (CAnimationSystem* animation = prop->GetAnimation())
            animation->playState = CAnimationSystem::STOPPED;
        prop->SetTime(time);
    }
}

// A kind without an icon is found at the end of the table, which is the empty frame.
float CPropManager::TowerTypeToFrame(uint64_t towerType)
{
    return float(std::ranges::find(c_plinthIcons, TOWER_TYPE(towerType)) - std::begin(c_plinthIcons));
}

// The halving is done in integers and the middle counts as left: on a screen 1025 wide, 512 is
// still left and 513 is right.
const CPropManager::SPlinth& CPropManager::GetPlinthAt(float x)
{
    return x <= float(CScreenSettings::GetInstance().width / 2) ? c_leftPlinth : c_rightPlinth;
}

// Rounds go through the steps in a circle: with three steps, round 7 plays the one at index 1. The
// cast keeps the index in range for a negative round as well. The check for empty steps avoids a
// remainder by zero, and also a null m_props, since only a loaded stage can supply steps.
void CPropManager::PlayStep(const std::vector<SAnimationStep>& steps, int round)
{
    if (steps.empty())
        return;
    const SAnimationStep& step = steps[unsigned(round) % steps.size()];
    m_props->SetTime(step.start);
    m_props->GetAnimation()->PlayTo(step.end);
}

void CPropManager::HandleEvent(const CRoundEndedEvent& event)
{
    m_betweenRounds = true;
    PlayStep(m_roundSteps, event.round);
}

void CPropManager::HandleEvent(const CRoundStartedEvent& event)
{
    m_betweenRounds = false;
    PlayStep(m_startSteps, event.round);
}

// Jumps to where the piece for the end of this round comes to rest, without playing it. Whether
// the game is between rounds is left unchanged.
void CPropManager::HandleEvent(const CRoundSetEvent& event)
{
    if (!m_roundSteps.empty())
        m_props->SetTime(m_roundSteps[unsigned(event.round) % m_roundSteps.size()].end);
}

// The plinth is told by where the tower stood, so the tower must still exist with its position
// while this event is handled. Towers outside the crucible change nothing.
void CPropManager::HandleEvent(const CTowerRemovedEvent& event)
{
    const CGameProfile* game = m_systems->currentGame;
    if (!game || game->GameType != eGameType::TheCrucible || !event.Tower->IsInCrucible)
        return;
    const SPlinth& plinth = GetPlinthAt(event.Tower->GetXY().x);
    SetPropTime(plinth.icons, c_emptyIconFrame);
    SetPropTime(plinth.iconsGlow, c_emptyIconFrame);
    HideProp(plinth.glow);
}
