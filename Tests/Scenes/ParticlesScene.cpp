/*
 * Runs three particle emitters over a dark ground. Activate builds and configures them, Process
 * passes each the frame time, and Draw paints the ground first and then the emitters in the order
 * they were added. They share one sprite, and each points to a modifier that is a member of the
 * scene.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// Snow over the whole screen, a firework every second and a fountain.
class CParticlesScene : public CBaseScreen
{
public:
    CParticlesScene() : CBaseScreen("Particles") {}

    void PreloadAssets() override { StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet"); }

    void Activate() override
    {
        CBaseScreen::Activate();
        constexpr float c_halfTurn = 3.1415927f;

        CParticleEmitter& snow = AddEmitter({256, -20});
        snow.modifiers = {&m_snow};
        snow.interval = 0.1f;
        snow.spread = {350, 0};
        snow.lifetime.centre = -1;
        snow.scale = {0.5f, 0.2f};
        snow.particleColour = CRGBA(255, 255, 255, 200);
        // Run ahead before the first picture, so that it opens with flakes already on their way
        // and not with an empty sky. At one burst each 0.1 second this makes about 600 bursts.
        for (int i = 0; i < 60 * 60; ++i) // a minute
            snow.Process(1.0 / 60.0);

        CParticleEmitter& firework = AddEmitter({380, 120});
        firework.modifiers = {&m_fade};
        firework.interval = 1;
        firework.particlesPerBurst = 100;
        firework.useEmissionAngle = true;
        firework.emissionAngle = {-c_halfTurn / 2, c_halfTurn};
        firework.lifetime = {0.5f, 0.2f};
        firework.speed = {200, 50};
        firework.particleColour = CRGBA(255, 128, 128, 255);

        CParticleEmitter& fountain = AddEmitter({130, 300});
        fountain.modifiers = {&m_fall};
        fountain.interval = 0.02f;
        fountain.useEmissionAngle = true;
        // A centre of about -1.57, a quarter turn, points up, since y grows downwards here.
        fountain.emissionAngle = {-c_halfTurn / 2, 0.3f};
        fountain.lifetime = {1.5f, 0.2f};
        fountain.speed = {220, 20};
        fountain.spin = {0, 360};
        fountain.scale = {0.6f, 0.3f};
    }

    void Process(const SGameTime& time) override
    {
        for (const std::unique_ptr<CParticleEmitter>& emitter : m_emitters)
            emitter->Process(time.frameTime);
    }

    void Draw() override
    {
        m_night.SetColour(CRGBA(42, 60, 100, 255));
        m_night.Draw(false);
        for (const std::unique_ptr<CParticleEmitter>& emitter : m_emitters)
            emitter->Draw();
    }

private:
    CParticleEmitter& AddEmitter(CVec2 position)
    {
        SSpriteInfo* const sparkle = textureManager->GetSpriteInfoPtr("shared_sheet", "sparkle_shared");
        // The emitters live behind unique_ptr, so the references held in Activate stay valid when
        // the vector grows.
        return *m_emitters.emplace_back(std::make_unique<CParticleEmitter>(position, sparkle));
    }

    CColouredQuad m_night{256, 192, 700, 384};
    PARTICLES::CSnowModifier m_snow;
    PARTICLES::CFadeWithGrav m_fade;
    // Built with 250 along y, where m_fade keeps its defaults.
    PARTICLES::CFadeWithGrav m_fall{{0, 250}};
    // Declared after the modifiers and so destroyed before them, as the emitters hold their
    // addresses.
    std::vector<std::unique_ptr<CParticleEmitter>> m_emitters;
};

const CSceneEntry s_particles("Particles", "Snow, a firework each second and a fountain",
                              [] { return std::make_unique<CParticlesScene>(); });

} // namespace
