#pragma once

#include "Game/Objects/Weapons/WeaponTask.h"

class CThickLines;

// Lightning. It fires its sub-tasks at its target, then leaps on from Plimb to Plimb, forking as its jumps allow, and
// fades. One firing never hits a Plimb twice, nor what comes out of one that it hit.
class CChainWeaponTask : public CWeaponTask
{
public:
    explicit CChainWeaponTask(CWeaponFactory* factory);
    CChainWeaponTask(const CChainWeaponTask& other);
    ~CChainWeaponTask() override;

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void Draw() override;

    int32_t NumPersists = 0;     // chains that start at the target
    int32_t NumJumps = 0;        // of a new chain, and the forks at each hit
    float CutOffDistance = 0.0f; // how far a jump reaches

private:
    struct SChainEnd
    {
        CVec2 position;
        int32_t jumpsLeft;
        CThickLines* bolt; // that it extends
        float elapsed = 0.0f;
    };

    void Hit(CPlimb& plimb);
    void AdvanceEnds(float frameTime);
    void NextJump(const SChainEnd& end);
    CPlimb* FindCandidate(CVec2 position) const;
    CThickLines& StartBolt(CVec2 start);
    void ExtendBolt(CThickLines& bolt, CVec2 to);

    std::vector<SChainEnd> m_pendingEnds;
    std::vector<std::unique_ptr<CThickLines>> m_bolts;
    std::vector<int32_t> m_hitPlimbIds;
    WeaponTaskList m_subTasks;
    int32_t m_chainId = 0;
    float m_fadeTime = 0.0f; // left
    bool m_isFading = false;
};
