/*
 * Puts Plimbs on a road in a small headless game and draws that game as a screen. The base scene
 * makes the game anew in Activate, stops its Plimbs and then calls Populate, in which each derived
 * scene spawns what it shows. Process advances the game and Draw layers lawn, game, boss abilities
 * and pop effects. One derived scene lines up status effects; the other lets bosses act, keeps the
 * projectiles they fire and damages one of them on a timetable.
 */
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Abilities/ShieldAbility.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Plimbs/StatusEffects/CoatStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DisplacementStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

// The road runs to and fro in three rows, each this long with its bend.
constexpr float c_plimbRowLength = 600.0f;

// Plimbs that stand still on a lawn, for what is done to them and what they do.
class CPlimbShowScene : public CBaseScreen
{
public:
    CPlimbShowScene() : CBaseScreen("PlimbShow") {}

    void PreloadAssets() override
    {
        for (const char* sheet : {"InGame", "boss_death", "revorizezu_sheet", "vortex_sheet", "zedirevuva_sheet",
                                  "derovevavudazo_sheet", "derovevavudazo_fireball_sheet"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    }

    void Activate() override
    {
        CBaseScreen::Activate();
        SHeadlessOptions options;
        // Three rows of 500 units joined by two drops of 100: a row with its bend makes the 600 of
        // c_plimbRowLength, and the whole road is 1700 long.
        options.routes = {{{0, 80}, {500, 80}, {500, 180}, {0, 180}, {0, 280}, {500, 280}}};
        options.textures = textureManager;
        m_game = std::make_unique<CHeadlessGame>(options);
        m_game->StopPlimbs();
        m_lawn.SetColour(CRGBA(126, 200, 80, 255));
        Populate();
    }

    // One step for each call, however long the frame took, so the same number of calls gives the
    // same game time.
    void Process(const SGameTime&) override { m_game->Step(); }

    void Draw() override
    {
        m_lawn.Draw(false);
        m_game->Draw();
        m_game->systems.bossAbilities->DrawAll();
        m_game->systems.bossAbilities->DrawAllAbove();
        m_game->systems.plimbManager->GetPopEffectPool().Draw();
    }

protected:
    // Called at the end of Activate, when m_game exists and is still empty of what the scene adds.
    virtual void Populate() = 0;

    std::unique_ptr<CHeadlessGame> m_game;

private:
    CColouredQuad m_lawn{256, 192, 700, 384};
};

// Fills the road from its start with m_distance as a cursor: Show takes the next slot, and
// Populate moves the cursor by hand to begin a new row.
class CStatusEffectsScene : public CPlimbShowScene
{
    // Spawns a Plimb in the middle of the next slot and moves the cursor past it: with slots of 35
    // the first stands at 17.5 and the second at 52.5. The settings go to the effect's constructor
    // as they are. m_tower must be set before the first call.
    template <class Effect, class... Settings> CPlimb& Show(const char* type, float width, Settings... settings)
    {
        CPlimb& plimb = m_game->Spawn(type, m_distance + width / 2);
        m_distance += width;
        auto effect = std::make_unique<Effect>(settings...);
        // Done before the effect is moved into the Plimb, after which this pointer is null.
        effect->SetSourceTower(m_tower);
        plimb.AddStatusEffect(std::move(effect), true);
        return plimb;
    }

    void Populate() override
    {
        constexpr float c_long = 60.0f;
        constexpr float c_small = 35.0f;
        m_tower = &m_game->Place("DiruRidaze", {470, 350});
        // Two rounds of seven slots of 35 take 490 units, which just fits the first row of 500.
        // The Plimbs of the second round also get a regen effect.
        for (const bool regrows : {false, true})
        {
            // A braced list is evaluated from left to right, so the Plimbs stand along the road in
            // the order written here.
            for (CPlimb* plimb : {&Show<CCamoStatusEffect>("Ceramic", c_small),
                                  &Show<CGlueStatusEffect>("Red", c_small, c_long, 1, 0.5f, -1.0f, 0.0f),
                                  &Show<CGlueStatusEffect>("Ceramic", c_small, c_long, -1, 0.5f, 0.3f, 0.0f),
                                  &Show<CIceStatusEffect>("Green", c_small, c_long, 1),
                                  &Show<CStunStatusEffect>("Yellow", c_small, c_long, 1),
                                  &Show<CNapalmStatusEffect>("Blue", c_small, c_long, -1.0f),
                                  &Show<CBeeSting>("Zebra", c_small, c_long, 1.0f)})
            {
                if (regrows)
                    plimb->AddStatusEffect(std::make_unique<CRegenStatusEffect>());
            }
        }
        // Skips the bend: distance 600 is the right end of the second row. The slots of 160 put
        // Plimbs at 680, 840 and 1000, which is x = 420, 260 and 100, as this row runs to the
        // left.
        m_distance = c_plimbRowLength;
        Show<CDamageMultiplierStatusEffect>("BUVA", 160, c_long);
        Show<CBossModifySpeedStatusEffect>("Revorizezu", 160, 0.0f, c_long, 1);
        Show<CCrippleVUVAEffect>("Revorizezu", 160, c_long);
        // The third row starts at 1200, so 1300 is x = 100 and the three Plimbs stand at x = 150,
        // 250 and 350.
        m_distance = 2 * c_plimbRowLength + 100;
        Show<CMoveOnCurveStatusEffect>("Lead", 100, c_long);
        Show<CVacStatusEffect>("Lead", 100, c_long, 1);
        Show<CShredPlimb>("VUVA", 100, c_long, 1.0f, 1u, false);
    }

    CBaseTower* m_tower = nullptr;
    float m_distance = 0.0f;
};

class CBossesScene : public CPlimbShowScene, public CObserver<CPlimbStunProjectileEvent>
{
    void Populate() override
    {
        // Subscribed before the first boss is spawned, so that none of its projectile events is
        // missed.
        Subscribe(m_game->systems.eventManager);
        m_game->Spawn("Derovevavudazo", 80);
        m_game->Spawn("Zezado", 380);
        m_armoured = &m_game->Spawn("Zedirevuva", 2 * c_plimbRowLength + 120);
        for (const CVec2 place : {CVec2(300, 290), CVec2(390, 135)})
            m_game->Place("DiruRidaze", place);
        m_game->Sell(m_game->Place("DiruRidaze", {}));
    }

    void HandleEvent(const CPlimbStunProjectileEvent& event) override
    {
        // The event only tells where from and where to; the projectile itself is made, moved,
        // drawn and dropped by this scene.
        m_fireballs.push_back(std::make_unique<CBossStunProjectile>(&m_game->systems, event.from, event.to));
    }

    // After its armour has been built, the boss loses a quarter of it each second, and then of its health.
    void Process(const SGameTime& time) override
    {
        CPlimbShowScene::Process(time);
        for (const std::unique_ptr<CBossStunProjectile>& fireball : m_fireballs)
            fireball->Process(time);
        std::erase_if(m_fireballs, [](const auto& fireball) { return fireball->IsFinished(); });

        // The counter comes first in the condition and so counts each call. The first hit falls on
        // step 360, the next on 420 and so on, until the tracked Plimb is gone.
        if (++m_steps < 6 * 60 || m_steps % 60 != 0 || !m_armoured)
            return;
        const CShieldAbility& shield = *m_game->systems.bossAbilities->GetShieldAbilities().front();
        // A shield of at most 400 loses 100 a hit. Once it is down, a hit takes a third of the
        // health that is left, so the hits shrink: 30 of 90, then 20 of 60.
        m_armoured->Damage(shield.GetShield() > 0 ? shield.GetMaximumShield() / 4 : m_armoured->health / 3,
                           DAMAGE_NONE);
    }

    void Draw() override
    {
        CPlimbShowScene::Draw();
        for (const std::unique_ptr<CBossStunProjectile>& fireball : m_fireballs)
            fireball->Draw(true);
    }

    std::vector<std::unique_ptr<CBossStunProjectile>> m_fireballs;
    CTrackedPointer<CPlimb> m_armoured;
    int m_steps = 0;
};

const CSceneEntry s_statusEffects("StatusEffects", "Every status effect that can be seen",
                                  [] { return std::make_unique<CStatusEffectsScene>(); });
const CSceneEntry s_bosses("Bosses", "A fireball, a slowing gust, and armour that is built, breaks and grows back",
                           [] { return std::make_unique<CBossesScene>(); });

} // namespace
