/*
 * Picks the spawn index for the next Plimb, from a list that changes with the round or by a random
 * draw. The choice goes to the manager at once, and when there is nothing to choose from, the
 * start stays as it was.
 */
#include "Game/Objects/Paths/PathModifier.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Managers/SharedSeed.h"
#include "Game/Objects/Paths/PathManager.h"

const std::vector<int>& CPatternedPathModifier::GetListOfRound(int round) const
{
    // The pattern must not be empty, or this divides by zero; both callers test for that first.
    return m_pattern[unsigned(round) % m_pattern.size()];
}

void CPatternedPathModifier::OnPlimbSpawned(CPathManager& manager, int round)
{
    if (m_pattern.empty())
        return;
    const std::vector<int>& spawns = GetListOfRound(round);
    if (spawns.size() < 2)
        return;
    // With the list {0, 1}, the round opens on 0, the first Plimb moves the choice to 1, and the
    // second back to 0.
    m_index = (m_index + 1) % spawns.size();
    manager.SetSpawnNode(spawns[m_index]);
}

void CPatternedPathModifier::OnRoundEnd(CPathManager& manager, int round)
{
    if (m_pattern.empty())
    {
        QZLog("Path modifier has no spawn pattern");
        return;
    }
    const std::vector<int>& spawns = GetListOfRound(round + 1);
    if (spawns.empty())
        return;
    m_index = 0;
    manager.SetSpawnNode(spawns.front());
}

void CRandomisedPathModifier::OnPlimbSpawned(CPathManager& manager, int)
{
    if (m_pattern.empty())
        return;
    if (!m_generator)
        m_generator.emplace(DrawSharedSeed(*manager.systems));
    // Not a standard distribution: those differ between libraries, and a partner may have another.
    manager.SetSpawnNode(m_pattern[(*m_generator)() % m_pattern.size()]);
}
