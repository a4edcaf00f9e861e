/*
 * Strikes a target, then walks on from Plimb to Plimb in timed steps, drawing the path, and fades
 * the picture out. FireAt opens the chains and queues their ends in m_pendingEnds; Process lets
 * AdvanceEnds turn each end that is due into a NextJump, which may queue more. Once the queue is
 * empty, the task only counts m_fadeTime down and expires. The chains of one firing share
 * m_chainId and m_hitPlimbIds, so a Plimb hit by one is closed to the others.
 */
#include "Game/Objects/Weapons/Tasks/ChainWeaponTask.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ThickLines.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{
constexpr float c_jumpInterval = 0.05f;
constexpr float c_boltFadeTime = 0.65f;
constexpr float c_boltWidth = 4.0f;
constexpr float c_shortestJaggedBoltSquared = 200.0f;
constexpr uint32_t c_boltJitter = 12; // the span, on each axis
} // namespace

CChainWeaponTask::CChainWeaponTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_CHAIN_TASKS) {}

// The state of a run stays at its defaults: m_bolts holds unique pointers, which cannot be copied,
// and FireAt fills the rest.
CChainWeaponTask::CChainWeaponTask(const CChainWeaponTask& other)
    : CWeaponTask(other), NumPersists(other.NumPersists), NumJumps(other.NumJumps), CutOffDistance(other.CutOffDistance)
{
}

CChainWeaponTask::~CChainWeaponTask() = default;

std::unique_ptr<CWeaponTask> CChainWeaponTask::Clone() const
{
    return std::make_unique<CChainWeaponTask>(*this);
}

void CChainWeaponTask::FireAt(CPlimb* target, CVec2 origin, CVec2)
{
    if (!target)
    {
        Expire();
        return;
    }
    // Plimbs keep the ids of chains and of projectiles in one list, so both come from one counter.
    m_chainId = CProjectile::NextShotId();
    m_subTasks = CloneSubTasks();
    m_fadeTime = c_boltFadeTime;

    // The target is hit once, however many chains start there: NumPersists of 3 draws three bolts
    // but fires the sub-tasks a single time.
    if (NumPersists > 0)
        Hit(*target);
    for (int32_t i = 0; i < NumPersists && NumJumps >= 0; ++i)
    {
        CThickLines& bolt = StartBolt(origin);
        ExtendBolt(bolt, target->GetXY());
        m_pendingEnds.push_back({target->GetXY(), NumJumps, &bolt});
    }
}

void CChainWeaponTask::Hit(CPlimb& plimb)
{
    for (const auto& subTask : m_subTasks)
        FireSubTask(subTask->Clone(), &plimb, plimb.GetXY(), {1.0f, 1.0f});
    if (!plimb.IsVUVAClass())
        plimb.AddHitTask(m_chainId);
    m_hitPlimbIds.push_back(plimb.GetUniqueId());
}

void CChainWeaponTask::Process(const SGameTime& time)
{
    if (!m_isFading)
    {
        AdvanceEnds(time.frameTime);
        m_isFading = m_pendingEnds.empty();
        return;
    }
    m_fadeTime -= time.frameTime;
    if (m_fadeTime <= 0.0f)
        Expire();
}

// The ends that a jump leaves are reached by the same walk, so they start with this step's time.
void CChainWeaponTask::AdvanceEnds(float frameTime)
{
    for (size_t i = 0; i < m_pendingEnds.size();)
    {
        m_pendingEnds[i].elapsed += frameTime;
        if (m_pendingEnds[i].elapsed <= c_jumpInterval)
        {
            ++i;
            continue;
        }
        // Copied and erased before the jump, because NextJump appends to m_pendingEnds and may
        // move its elements. The index stays, as the next end has slid into its place.
        const SChainEnd end = m_pendingEnds[i];
        m_pendingEnds.erase(m_pendingEnds.begin() + ptrdiff_t(i));
        NextJump(end);
    }
}

void CChainWeaponTask::NextJump(const SChainEnd& end)
{
    if (!Weapon)
    {
        Expire();
        return;
    }
    CPlimb* next = FindCandidate(end.position);
    if (!next)
        return;

    ExtendBolt(*end.bolt, next->GetXY());
    if (NumJumps > 0)
        Hit(*next);
    // An end with 0 left still makes one jump. With NumJumps at 2, the first end leaves ends with
    // 1 and 0, and the 1 leaves another 0: up to four Plimbs beyond the target.
    for (int32_t fork = 1; fork <= std::min(NumJumps, end.jumpsLeft); ++fork)
        m_pendingEnds.push_back({next->GetXY(), end.jumpsLeft - fork, end.bolt});
}

// The last one that the grid gives, not the nearest: the lightning strays.
CPlimb* CChainWeaponTask::FindCandidate(CVec2 position) const
{
    CPlimbManager& plimbs = *GameSystems->plimbManager;
    const CPlimbTargetingFilter filter = MakeQueryFilter();
    const CPlimbManager::CFilterScope scope(plimbs, filter);
    std::vector<CPlimb*> near;
    plimbs.GetPlimbsInRadius(position, CutOffDistance, near);

    const auto found =
        std::find_if(near.rbegin(), near.rend(),
                     [this](const CPlimb* plimb) { return !plimb->HasBeenHitBy(m_chainId, m_hitPlimbIds); });
    return found != near.rend() ? *found : nullptr;
}

CThickLines& CChainWeaponTask::StartBolt(CVec2 start)
{
    // Held by pointer, so that the address kept in SChainEnd stays good when m_bolts grows.
    CThickLines& bolt = *m_bolts.emplace_back(std::make_unique<CThickLines>(CVec2(), c_White));
    if (CTextureManager* textures = GameSystems->textureManager)
        bolt.spriteInfo = textures->GetSpriteInfoPtr("InGame", "monkey_apprentice_lightning");
    if (bolt.spriteInfo)
        bolt.SetTexture(bolt.spriteInfo->texture);
    bolt.AddPoint(start, c_boltWidth);
    return bolt;
}

void CChainWeaponTask::ExtendBolt(CThickLines& bolt, CVec2 to)
{
    // A whole number from -6 to 5, or 0 without a tower. The braces at the call make x draw before
    // y.
    const auto jitter = [this]
    { return Tower ? float(Tower->NextRandom() % c_boltJitter) - c_boltJitter / 2.0f : 0.0f; };
    // Forks share one bolt, so the line runs on from the Plimb that it reached last, which may be
    // on another fork.
    const CVec2 from = bolt.points.back().position;
    if ((to - from).LengthSquared() >= c_shortestJaggedBoltSquared)
    {
        for (const float part : {1.0f / 3.0f, 2.0f / 3.0f})
            bolt.AddPoint(Lerp(from, to, part) + CVec2{jitter(), jitter()}, c_boltWidth);
    }
    bolt.AddPoint(to, c_boltWidth);
    bolt.BuildMesh();
}

void CChainWeaponTask::Draw()
{
    // Opaque while the chain still jumps, as m_fadeTime is untouched until then; with 0.325
    // seconds left it is half transparent.
    const CRGBA colour = CRGBA::FromFloats(1.0f, 1.0f, 1.0f, m_fadeTime / c_boltFadeTime);
    for (const auto& bolt : m_bolts)
    {
        bolt->SetColour(colour);
        bolt->Draw(true);
    }
}
