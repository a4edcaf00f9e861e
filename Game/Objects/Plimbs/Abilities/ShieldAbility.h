#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"

#include <array>
#include <deque>

// Armour of rock that takes the hits in the boss's place. It grows back whole with each section lost, and on high
// levels in part from time to time; meanwhile the boss stands still and hits are lost.
class CShieldAbility : public CPlimbAbility, public CObserver<CPlimbDamagedEvent>, public CObserver<CPlimbSparkEvent>
{
public:
    CShieldAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack, int32_t sections,
                   std::vector<float> regenPercentages);

    void Update(float frameTime) override;
    void Draw() override;
    void HandleEvent(const CPlimbDamagedEvent& event) override;
    void HandleEvent(const CPlimbSparkEvent& event) override;

    float GetShield() const { return m_shield; }
    float GetMaximumShield() const { return m_maximumShield; }

private:
    static constexpr int32_t c_pieceCount = 4;

    float GetFraction(float shield) const { return m_maximumShield > 0.0f ? shield / m_maximumShield : 0.0f; }
    float DrawRegenDelay(int32_t shortest);
    void ProtectBoss();
    void StartRegrowing(float target);
    void Regrow(float frameTime);
    void RegenerateWhenDue(float frameTime);
    void PassOnOverflow();

    void QueuePieces();
    void UpdatePieces(const SGameTime& time);
    void UpdateEmitters(const SGameTime& time);
    void ShowArmour(float fraction);
    void StepIntro();

    std::vector<float> m_regenPercentages;
    int32_t m_sectionsLost;
    float m_maximumShield;
    float m_shield;
    float m_targetShield = 0.0f;
    float m_regrowTimer = -1.0f; // above 0 while it regrows
    float m_regenTimer = 0.0f;
    uint32_t m_randomState = 0; // 0 until the first draw

    CCompoundSprite m_armour; // its time shows how full the shield is
    std::array<std::unique_ptr<CCompoundSprite>, c_pieceCount> m_pieces;
    std::deque<int32_t> m_pieceQueue;
    CBossShieldEmitter m_rechargeEmitter;
    CBossShieldEmitter m_shatterEmitter;
    float m_shatterTimer = 0.0f;
    bool m_introRunning = true;
    float m_introDelay = 3.0f;
    int32_t m_introPiece = -1;
};
