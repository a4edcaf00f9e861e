#pragma once

#include <optional>
#include <random>
#include <vector>

class CPathManager;

// Chooses where the next Plimb starts, on a track with several starts. It answers by CPathManager::SetSpawnNode.
class IPathModifier
{
public:
    virtual ~IPathModifier() = default;
    // The Plimb has its route already: the choice is for the one after it.
    virtual void OnPlimbSpawned(CPathManager& manager, int round) = 0;
    // Also when the round's number is set.
    virtual void OnRoundEnd(CPathManager& manager, int round) = 0;
};

// Rounds take the lists of the pattern in turn, and the Plimbs of a round the spawn indices of its list.
class CPatternedPathModifier : public IPathModifier
{
public:
    explicit CPatternedPathModifier(std::vector<std::vector<int>> pattern) : m_pattern(std::move(pattern)) {}

    void OnPlimbSpawned(CPathManager& manager, int round) override;
    void OnRoundEnd(CPathManager& manager, int round) override;

private:
    const std::vector<int>& GetListOfRound(int round) const;

    std::vector<std::vector<int>> m_pattern;
    size_t m_index = 0;
};

// Draws one of its spawn indices for each Plimb.
class CRandomisedPathModifier : public IPathModifier
{
public:
    explicit CRandomisedPathModifier(std::vector<int> pattern) : m_pattern(std::move(pattern)) {}

    void OnPlimbSpawned(CPathManager& manager, int round) override;
    void OnRoundEnd(CPathManager&, int) override {}

private:
    // Seeded at the first draw: partners agree on their seed only after the track is loaded.
    std::optional<std::mt19937> m_generator;
    std::vector<int> m_pattern;
};
