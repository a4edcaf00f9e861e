#pragma once

#include "Framework/Graphics/Colour.h"
#include "Game/Objects/Weapons/Tasks/TaskSprite.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <string>

class CFont;
class CTextObject;

// A floating line of text, such as the worth of a pickup. Only its movement ends it.
class CTextEffectTask : public CWeaponTask
{
public:
    explicit CTextEffectTask(CWeaponFactory* factory);
    CTextEffectTask(const CTextEffectTask& other);
    ~CTextEffectTask() override;

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    using CWeaponTask::Draw;
    void Draw() override;

    // "%time%" stands for the display value as it is at this call.
    void SetText(const std::string& text);
    void SetDisplayValue(uint32_t value) override { m_shownTime = value; }
    // Without a font no text is shown.
    void SetFontAndColour(const std::string& text, const CRGBA& colour, const std::shared_ptr<CFont>& font);
    // To the left of the text.
    void SetIcon(const std::string& texture, const std::string& sprite);

    const std::string& GetText() const { return m_text; }
    const CTextObject* GetTextObject() const { return m_textObject.get(); }

    bool Fade = false;
    bool EaseFade = false;
    float FadeTime = 0.0f;
    float FadeDelay = 0.0f;

private:
    void UpdateFade(float frameTime);

    std::string m_text;
    uint32_t m_shownTime = 0;
    std::unique_ptr<CTextObject> m_textObject;
    CTaskSprite m_icon;
    float m_fadeWaited = 0.0f;
    float m_fadeElapsed = 0.0f;
};
