/*
 * Shows an animated title above the same words as plain text, whose measured size a ruler makes
 * visible. Init builds both, Activate starts the letters, and from then on clicks reverse them
 * while Process moves them along. The title is reached through a plain pointer, but the root owns
 * it with the rest and deletes it in the destructor.
 */
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Widgets/Ruler.h"
#include "Framework/IO/Input.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// A title that pops in and then pulses; a click pops it out, the next one in again. Below it the plain text, measured
// by a ruler.
class CLettersScene : public CBaseScreen
{
public:
    CLettersScene() : CBaseScreen("Letters") {}
    ~CLettersScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        StartUsingAsset(CAssetBag::ASSET_FONT, "main_menu_font");
        StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_16");
        const std::shared_ptr<CFont> font = fontManager->GetFont("main_menu_font");
        m_title = new CBuildingName(transitions, font, 0.0f);
        m_title->SetXY(256.0f, 100.0f);
        m_title->SetName("Plimb Wars");
        m_title->ResetLetters();
        m_root.AddChild(m_title);

        auto* const plain = new CTextObject({256.0f, 250.0f}, font, "Plimb Wars");
        // Brings the text's vertices up to date before the ruler below reads its size.
        plain->RefreshVertices();
        m_root.AddChild(plain);
        auto* const ruler = new CRuler(fontManager->GetFont("oetztype_16"));
        // Goes from the text's centre to its corner: a text of 200 by 40 puts the ruler at (156,
        // 230).
        ruler->SetXY(256.0f - plain->GetHalfWidth(), 250.0f - plain->GetHalfHeight());
        ruler->SetWH(plain->GetWidth(), plain->GetHeight());
        m_root.AddChild(ruler);
    }

    void Activate() override
    {
        CBaseScreen::Activate();
        m_title->StartLetterTransitions();
    }

    void ProcessInput(const SGameTime&) override
    {
        // Reacts only to the moment of pressing, so holding the button doesn't reverse the letters
        // on every frame.
        if (!input->IsPointerState(0, CInput::POINTER_BEGAN))
            return;
        // Letters come in again only when the last one is hidden; a click while some still show
        // sends them out.
        if (m_title->AllLettersHidden())
            m_title->StartLetterTransitions();
        else
            m_title->StopLetterTransitions();
    }

    void Process(const SGameTime& time) override
    {
        m_root.ProcessTree(time);
        // Checked on every frame, as this is what keeps the title moving once its letters have
        // paused.
        if (m_title->AreLetterTransitionsPaused())
            m_title->AnimateLettersIn();
    }

    void Draw() override { m_root.Draw(true); }

private:
    CBasePositionableObject m_root;
    CBuildingName* m_title = nullptr;
};

const CSceneEntry s_letters("Letters", "A title whose letters pop in and out",
                            [] { return std::make_unique<CLettersScene>(); });

} // namespace
