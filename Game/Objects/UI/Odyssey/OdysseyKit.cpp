/*
 * Loads the trek's layouts into the node tree and scales nodes in or out one after the other. Play
 * gives each node a transition with its own delay, and Process carries the values over to the
 * nodes and drops what has finished. IsRunning looks at what is left in the list, so a pop ends
 * only if Process keeps being called.
 */
#include "Game/Objects/UI/Odyssey/OdysseyKit.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/BasePointers.h"

#include <algorithm>

CCompoundSprite* AddOdysseyLayout(const IBasePointers& services, CBasePositionableObject& parent,
                                  const std::string& file, CVec2 place)
{
    return AddNode<CCompoundSprite>(
        parent, place, services.textureManager->LoadCompound("Assets/JSON/UILayout/Odyssey Mode/", file, false),
        nullptr);
}

CCompoundSprite* AddLoopingOdysseyLayout(const IBasePointers& services, CBasePositionableObject& parent,
                                         const std::string& file, CVec2 place)
{
    CCompoundSprite* const layout = AddOdysseyLayout(services, parent, file, place);
    layout->SetAnimationTime(0.0f);
    return layout;
}

const char* GetOdysseyMedalLayout(int32_t path)
{
    constexpr const char* c_medals[] = {"odyssey_bronze.json", "odyssey_silver.json", "odyssey_gold.json"};
    // Path 1 gives silver; a path below 0 gives bronze and one above 2 gives gold.
    return c_medals[std::clamp<ptrdiff_t>(path, 0, std::ssize(c_medals) - 1)];
}

void CStaggeredPop::Play(eDirection direction, const std::vector<CBasePositionableObject*>& nodes)
{
    constexpr float c_popSeconds = 0.15f;
    constexpr float c_secondsApart = 0.1f;
    const float from = direction == POP_IN ? 0.0f : 1.0f;
    m_pops.clear();
    for (CBasePositionableObject* const node : nodes)
    {
        TransitionSlot scale(m_transitions);
        // The size of the list so far is the node's turn: the third waits 0.2 seconds and is done
        // after 0.35.
        scale.Play(from, 1.0f - from, c_popSeconds, direction == POP_IN ? TRANSITION_BACK_OUT : TRANSITION_BACK_IN,
                   c_secondsApart * static_cast<float>(m_pops.size()));
        // Set at once, since a node may have to wait for its turn and should not show its former
        // scale meanwhile.
        node->SetUniformScale(from);
        m_pops.push_back({CTrackedPointer<CBasePositionableObject>(node), std::move(scale)});
    }
}

void CStaggeredPop::Process()
{
    for (const SPop& pop : m_pops)
    {
        // The tracked pointer is empty if the node was deleted during the pop.
        if (pop.node)
            pop.node->SetUniformScale(pop.scale.GetValue());
    }
    // Comes after the scales are written, so that a node gets its final value before its entry
    // goes.
    std::erase_if(m_pops, [](const SPop& pop) { return pop.scale.IsFinished(); });
}
