#include "Game/Objects/Weapons/Tasks/TextEffectTask.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"

#include <algorithm>

namespace
{
constexpr float c_iconOffset = -0.8f; // in widths of the text
}

CTextEffectTask::CTextEffectTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_TEXT_EFFECT)
{
    DrawLayer = TASK_LAYER_TEXT;
}

CTextEffectTask::CTextEffectTask(const CTextEffectTask& other)
    : CWeaponTask(other), Fade(other.Fade), EaseFade(other.EaseFade), FadeTime(other.FadeTime),
      FadeDelay(other.FadeDelay), m_text(other.m_text), m_shownTime(other.m_shownTime), m_icon(other.m_icon)
{
    if (other.m_textObject)
        SetFontAndColour(other.m_text, other.m_textObject->GetColour1(), other.m_textObject->GetFont());
    if (m_icon)
    {
        m_icon->SetXY(other.m_icon->GetXY());
        AddChild(m_icon.Get());
    }
}

CTextEffectTask::~CTextEffectTask() = default;

std::unique_ptr<CWeaponTask> CTextEffectTask::Clone() const
{
    return std::make_unique<CTextEffectTask>(*this);
}

void CTextEffectTask::SetText(const std::string& text)
{
    m_text = text;
    if (m_textObject)
        m_textObject->SetText(StringHelper::ReplaceAll(m_text, "%time%", std::to_string(m_shownTime)));
}

void CTextEffectTask::SetFontAndColour(const std::string& text, const CRGBA& colour, const std::shared_ptr<CFont>& font)
{
    m_textObject.reset();
    if (font)
    {
        m_textObject = std::make_unique<CTextObject>(font, "");
        m_textObject->SetColour(colour);
        AddChild(m_textObject.get(), true);
    }
    SetText(text);
}

void CTextEffectTask::SetIcon(const std::string& texture, const std::string& sprite)
{
    if (GameSystems && GameSystems->textureManager)
        m_icon.SetCell(GameSystems->textureManager->GetSpriteInfoPtr(texture, sprite));
    if (!m_icon)
        return;
    m_icon->SetParent(this);
    if (m_textObject)
    {
        m_textObject->RefreshVertices(); // which measures it
        // A wide icon moves further out, or it would cover the first digit of a short number.
        const float width = m_textObject->GetScaledWidth();
        m_icon->SetX(std::min(c_iconOffset * width, -0.5f * (width + m_icon->GetScaledWidth())));
    }
}

void CTextEffectTask::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    SetXY(origin);
    if (Movement)
        Movement->Init(this, target, origin, direction);
}

void CTextEffectTask::Process(const SGameTime& time)
{
    if (Fade && m_textObject)
        UpdateFade(time.frameTime);
    if (Movement)
        Movement->Update(time);
}

void CTextEffectTask::UpdateFade(float frameTime)
{
    m_fadeWaited += frameTime;
    if (m_fadeWaited < FadeDelay)
        return;
    m_fadeElapsed += frameTime;
    const float left = FadeTime > 0.0f ? std::max(1.0f - m_fadeElapsed / FadeTime, 0.0f) : 0.0f;
    m_textObject->SetAlpha(EaseFade ? left * left * left * left : left);
}

void CTextEffectTask::Draw()
{
    Draw(true);
}
