/*
 * Draws the rows of several lists and keeps the state that belongs to a row, such as a tick or its
 * sparkles. The rows with a picture hang their parts in one root, and choose between picture and
 * placeholder at each draw. The others wrap a single finished object, and the level-up row adds a
 * pulse and particles once StartSparkles has been called. Deleting the children clears the pointer
 * to the root or the object, which the drawing code tests before it touches the parts.
 */
#include "Game/Objects/UI/ScrollerRows.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/ScissorObject.h"

namespace
{

// Without a frame the object is drawn unclipped. The clip lasts until the function returns, so it
// has to be a named local.
void DrawWithin(const CBasePositionableObject* frame, CBasePositionableObject& object, bool drawChildren)
{
    if (!frame)
        return object.Draw(drawChildren);
    const CClipToNode clip(*frame);
    object.Draw(drawChildren);
}

} // namespace

CAvatarScrollerItem::CAvatarScrollerItem(CBasePositionableObject* root, CBasePositionableObject* placeholder,
                                         CSprite* avatar)
    : m_root(root), m_placeholder(placeholder), m_avatar(avatar)
{
    AddChild(root);
}

void CAvatarScrollerItem::AddToRoot(std::initializer_list<CBasePositionableObject*> objects)
{
    for (CBasePositionableObject* const object : objects)
    {
        if (object)
            m_root->AddChild(object);
    }
}

// A texture can become ready at any time after the row is built, so this is asked again before
// each draw. No avatar, no texture and a texture not yet ready all bring up the placeholder.
void CAvatarScrollerItem::SwapAvatar()
{
    const CTexture* const texture = m_avatar ? m_avatar->GetTexture() : nullptr;
    const bool loaded = texture && texture->state == eTextureState::Ready;
    if (m_avatar)
        m_avatar->SetVisible(loaded);
    if (m_placeholder)
        m_placeholder->SetVisible(!loaded);
}

CChallengeScrollerItem::CChallengeScrollerItem(CBasePositionableObject* root, SChallengeInfo challenge,
                                               CBasePositionableObject* placeholder, CSprite* avatar,
                                               CBasePositionableObject* extraA, CBasePositionableObject* extraB)
    : CAvatarScrollerItem(root, placeholder, avatar), challengeInfo(std::move(challenge))
{
    AddToRoot({placeholder, avatar, extraA, extraB});
}

void CChallengeScrollerItem::Draw(bool)
{
    UpdateTransform();
    if (!inView || !m_root)
        return;
    SwapAvatar();
    m_root->Draw(true);
}

// The avatar may be null, but the check box, tick, placeholder and label are used without a test
// and must exist.
CFriendScrollerItem::CFriendScrollerItem(CBasePositionableObject* root, SPlayerInfo player,
                                         CBasePositionableObject* placeholder, CSprite* avatar,
                                         CBasePositionableObject* checkBox, CBasePositionableObject* tick,
                                         CBasePositionableObject* label)
    : CAvatarScrollerItem(root, placeholder, avatar), friendInfo(std::move(player)), m_checkBox(checkBox), m_tick(tick),
      m_label(label)
{
    AddToRoot({checkBox, placeholder, avatar, label});
    checkBox->AddChild(tick);
}

// The root is drawn without its children and the parts follow one by one, so that the tick can be
// left out while the row is not selected. SwapAvatar has to come before the two pictures, as it
// sets which of them is visible.
void CFriendScrollerItem::Draw(bool)
{
    UpdateTransform();
    if (!m_root)
        return;
    m_root->Draw(false);
    SwapAvatar();
    const bool hasPicture = m_avatar && m_avatar->GetTexture();
    m_placeholder->Draw(hasPicture);
    if (hasPicture)
        m_avatar->Draw(true);
    m_label->Draw(false);
    m_checkBox->Draw(false);
    if (selected)
        m_tick->Draw(false);
}

void CFriendScrollerItem::ToggleIfHit(float x, float y)
{
    // The check box goes with the root, so its pointer must not be used after that.
    if (!m_root)
        return;
    const CVec2 from =
        m_checkBox->GetAbsolutePosition() - CVec2(m_checkBox->GetHalfWidth(), m_checkBox->GetHalfHeight());
    const CVec2 to = from + m_checkBox->GetScaledWH();
    if (x > from.x && x < to.x && y > from.y && y < to.y)
        selected = !selected;
}

// The extras arrive as B, C, D, A but are added as A, B, C, D, after the picture.
CLeaderboardScrollerItem::CLeaderboardScrollerItem(CBasePositionableObject* root, CBasePositionableObject* extraB,
                                                   CBasePositionableObject* placeholder, CSprite* avatar,
                                                   CBasePositionableObject* extraC, CBasePositionableObject* extraD,
                                                   CBasePositionableObject* extraA, int32_t first, int32_t second)
    : CAvatarScrollerItem(root, placeholder, avatar), firstValue(first), secondValue(second)
{
    AddToRoot({placeholder, avatar, extraA, extraB, extraC, extraD});
}

void CLeaderboardScrollerItem::Draw(bool)
{
    UpdateTransform();
    if (!inView || !m_root)
        return;
    SwapAvatar();
    // The frame is the row's parent; a row without one is not clipped.
    DrawWithin(GetParent(), *m_root, true);
}

CObjectScrollerItem::CObjectScrollerItem(CBasePositionableObject* object) : m_object(object)
{
    if (object)
        AddChild(object);
}

void CObjectScrollerItem::Draw(bool drawChildren)
{
    UpdateTransform();
    if (inView && m_object)
        DrawWithin(clipToScroller ? owner : nullptr, *m_object, drawChildren);
}

CTowerLevelUpScrollerItem::CTowerLevelUpScrollerItem(const CGameSystemPointers& systems, CTransitions* transitions,
                                                     CBasePositionableObject* object,
                                                     CBasePositionableObject* pulseObject, bool continuousSparkles,
                                                     CBasePositionableObject* sparkleTarget)
    : CObjectScrollerItem(object), m_systems(systems), m_pulse(transitions), m_pulseObject(pulseObject),
      m_sparkleTarget(sparkleTarget), m_continuousSparkles(continuousSparkles)
{
}

// Works once; later calls change nothing. The beat lasts 0.2 + 0.5 + 2.5 = 3.2 seconds, after
// which Process bursts again and restarts it. For continuous sparkles it is paused, so it does not
// reach its end and the emitter does the work.
void CTowerLevelUpScrollerItem::StartSparkles()
{
    if (m_sparkles)
        return;
    SSpriteInfo* const cell = FindSparkleCell(m_systems);
    m_sparkles = m_continuousSparkles
                     ? std::make_unique<CSparkleBurst>(cell, 3, SSpread{0.8f, 0.3f}, SSpread{75.0f, 20.0f})
                     : std::make_unique<CSparkleBurst>(cell, 16, SSpread{0.4f, 0.35f}, SSpread{40.0f, 38.0f});
    // Set before the first burst, so that those particles hang in the anchor too. The anchor is
    // declared before the sparkles and so outlives them.
    m_sparkles->attachParent = &m_sparkleAnchor;
    m_sparkles->Burst();
    m_sparkles->emitting = m_continuousSparkles;

    m_pulse.AddSegment(1.0f, 1.4f, 0.2f, TRANSITION_QUAD_IN_OUT);
    m_pulse.AddSegment(1.4f, 1.0f, 0.5f, TRANSITION_QUAD_IN_OUT);
    m_pulse.AddSegment(1.0f, 1.0f, 2.5f, TRANSITION_LINEAR);
    if (m_continuousSparkles)
        m_pulse.Pause();
}

void CTowerLevelUpScrollerItem::Process(const SGameTime& time)
{
    if (!m_sparkles)
        return;
    m_sparkles->Process(time.frameTime);
    if (m_pulse.IsFinished())
    {
        m_sparkles->Burst();
        m_pulse.Restart();
    }
    if (m_pulseObject)
        m_pulseObject->SetUniformScale(m_pulse.GetValue());
}

// The anchor is no child of the row, so it is moved to the target's absolute position at each draw
// and follows the scrolling. It is drawn first, which puts the sparkles behind the object.
void CTowerLevelUpScrollerItem::Draw(bool drawChildren)
{
    if (m_sparkles && m_sparkleTarget)
    {
        m_sparkleAnchor.SetXY(m_sparkleTarget->GetAbsolutePosition() +
                              (m_continuousSparkles ? CVec2() : c_burstOffset));
        DrawWithin(clipToScroller ? owner : nullptr, m_sparkleAnchor, true);
    }
    CObjectScrollerItem::Draw(drawChildren);
}

// Flags of 2 give {1, -1} and 3 gives {-1, -1}; higher bits are ignored.
CVec2 FlipFlagsToScale(uint32_t flags)
{
    return {flags & 1 ? -1.0f : 1.0f, flags & 2 ? -1.0f : 1.0f};
}
