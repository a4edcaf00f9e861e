/*
 * Shows the boss's name, icon, health and shield, on top of a base class that slides a hidden
 * display into view. Show starts the slide and Process turns its value into a position.
 * UpdateHealth narrows the clip over the colour gradient, moves the frame's stopped animation to
 * the matching damage and brings the shield's plates up to date. The popping of the boss, heard as
 * an event, empties the bar through the same method.
 */
#include "Game/Objects/UI/Hud/BossHealthBar.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Abilities/ShieldAbility.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/UI/ScissorObject.h"

namespace
{

constexpr float c_bossSlideSeconds = 0.3f;

// The clip's middle lies on the gradient's left end, so half of it is what shows.
constexpr CVec2 c_healthClipSize = {559.0f, 26.0f};
constexpr CVec2 c_healthClipPlace = {-0.5f, -7.0f};
constexpr int32_t c_healthClipActor = 5;
constexpr CVec2 c_gradientHalf = {140.0f, 20.0f};
constexpr CRGBA c_healthLow = {255, 0, 0, 255};
constexpr CRGBA c_healthHalf = {248, 252, 0, 255};
constexpr CRGBA c_healthFull = {92, 212, 3, 255};
constexpr float c_highlightStretch = 150.0f;
constexpr float c_damageTrackSeconds = 4.0f;
constexpr float c_armourX = -50.0f;
constexpr CVec2 c_bossNamePlace = {-156.0f, -5.0f};
constexpr float c_bossNameWidth = 60.0f;

// Not baked: its actors get other cells, and children.
CCompoundSprite* AddBossStage(CBasePositionableObject& parent, const CGameSystemPointers& systems, const char* file)
{
    auto* const stage = AddNode<CCompoundSprite>(parent, CVec2(), nullptr, nullptr);
    stage->CreateFromCompound(systems.textureManager->LoadCompound("Assets/JSON/Bosses/", file, false), true, false);
    // The animation must stand still, because its time is set from the health or the shield.
    if (stage->GetAnimation())
        stage->GetAnimation()->Stop();
    return stage;
}

CColouredQuad* AddGradientHalf(CBasePositionableObject& parent, CVec2 place, CRGBA left, CRGBA right)
{
    auto* const half = AddNode<CColouredQuad>(parent, place.x, place.y, c_gradientHalf.x, c_gradientHalf.y);
    half->SetAlignment(SA_LEFT, SA_TOP);
    // The order matters: the call without a corner comes first, and corners 1 and 2 are then given
    // the right-hand colour.
    half->SetColour(left);
    for (const int corner : {1, 2})
        half->SetColour(right, corner);
    return half;
}

} // namespace

CBossDisplay::CBossDisplay(CGameSystemPointers* systems, CVec2 shownPlace, CVec2 hiddenPlace)
    : m_systems(systems), m_shownPlace(shownPlace), m_hiddenPlace(hiddenPlace), m_slide(systems->transitions)
{
    SetXY(hiddenPlace);
    SetVisible(false);
}

// Visibility doubles as the mark that the slide has begun, so a repeated call does not restart it.
void CBossDisplay::Show()
{
    if (IsVisible())
        return;
    SetVisible(true);
    m_slide.Play(0.0f, 1.0f, c_bossSlideSeconds, TRANSITION_ELASTIC_OUT);
}

void CBossDisplay::Process(const SGameTime&)
{
    // A value of 0 is the hidden place and 1 the shown one; the elastic curve goes a little past 1
    // before it settles.
    if (IsVisible())
        SetXY(m_hiddenPlace + (m_shownPlace - m_hiddenPlace) * m_slide.GetValue());
}

// m_armour is built as a child of m_frame, so the two must stay declared in this order.
// Subscribing comes last, when all that the event handler touches exists.
CBossHealthBar::CBossHealthBar(CGameSystemPointers* systems, CVec2 shownPlace, CVec2 hiddenPlace,
                               const std::string& name, uint32_t bossType)
    : CBossDisplay(systems, shownPlace, hiddenPlace), m_frame(AddBossStage(*this, *systems, "boss_health_bar.json")),
      m_armour(AddBossStage(*m_frame, *systems, "zedirevuva_armoured_health.json"))
{
    CSprite* const holder = m_frame->GetObjectById(c_healthClipActor);
    QZAssert(holder, "The boss's health bar has no actor to hold the gradient");
    m_clip = AddNode<PWAR::CScissorObject>(holder ? *holder : *m_frame);
    CreateGradient();
    ShowIcon(bossType);
    m_frame->SetSubCompoundsAnimationTime(0.0f);
    m_armour->SetX(c_armourX);
    m_armour->SetVisible(false);
    AddNode<CTextObject>(*m_frame, c_bossNamePlace, systems->fontManager->GetFont("oetztype_24_black_stroke"), name)
        ->ScaleToFitWidth(c_bossNameWidth, 0.0f);
    Subscribe(systems->eventManager);
}

void CBossHealthBar::CreateGradient()
{
    m_clip->SetXY(c_healthClipPlace);
    m_clip->SetWH(c_healthClipSize.x, c_healthClipSize.y);
    CColouredQuad* const red = AddGradientHalf(*m_clip, {0.0f, 2.0f}, c_healthLow, c_healthHalf);
    // The second half starts where the first ends, at 140, and with the same yellow, so no seam
    // shows.
    AddGradientHalf(*red, {c_gradientHalf.x, 0.0f}, c_healthHalf, c_healthFull);
    auto* const highlight = AddNode<CSprite>(
        *red, m_systems->textureManager->GetSpriteInfoPtr("boss_defeat", "bar_highlight"), false, 0.0f, -3.0f);
    highlight->SetAlignment(SA_LEFT, SA_TOP);
    highlight->SetScaleX(c_highlightStretch);
}

// Puts the icon on the first actor that is not itself a compound, and stops there.
void CBossHealthBar::ShowIcon(uint32_t bossType)
{
    const std::string icon = StringHelper::ToLower(m_systems->plimbFactory->GetTypeName(bossType)) + "_icon";
    for (CSprite* const actor : m_frame->GetObjects())
    {
        if (!dynamic_cast<CCompoundSprite*>(actor))
            return actor->SetSpriteInfo(m_systems->textureManager->GetSpriteInfoPtr("boss_defeat", icon));
    }
}

void CBossHealthBar::Process(const SGameTime& time)
{
    m_frame->Process(time);
    CBossDisplay::Process(time);
}

// A fraction of 0.25 makes the clip 139.75 wide, of which the right half, 69.875, shows the
// gradient, and sets the frame to 3 of its 4 seconds.
void CBossHealthBar::UpdateHealth(float fraction)
{
    fraction = Ratio(fraction, 1.0, 0.0f);
    m_clip->SetWidth(fraction * c_healthClipSize.x);
    m_frame->SetTime((1.0f - fraction) * c_damageTrackSeconds);
    ShowShield();
}

// Takes the first shield ability alone. Its remaining share picks the moment in the plates'
// animation, half a shield standing at half the length. UpdateHealth is the caller, so the plates
// change only when the health is reported.
void CBossHealthBar::ShowShield()
{
    const std::vector<CShieldAbility*> shields = m_systems->bossAbilities->GetShieldAbilities();
    const float shield = shields.empty() ? 0.0f : Ratio(shields[0]->GetShield(), shields[0]->GetMaximumShield(), 0.0f);
    m_armour->SetVisible(shield > 0.0f);
    if (const CAnimationSystem* const plates = m_armour->GetAnimation(); plates && shield > 0.0f)
        m_armour->SetTime(shield * plates->length);
}

void CBossHealthBar::HandleEvent(const CPlimbPoppedEvent& event)
{
    if (event.plimb->isBoss)
        UpdateHealth(0.0f);
}
