/*
 * Shows a button, a scroller with five cards and a line of text that records the events both of
 * them send. The scene is the delegate of both widgets, and their callbacks end in Note, which
 * adds to the text. The widgets hang under one root that processes and draws them, while input is
 * passed on separately. Init builds them and must come before the other calls, as these use the
 * scroller.
 */
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Graphics/Widgets/SpriteScrollerItem.h"
#include "Tests/Scenes/Scene.h"

#include <string>

namespace
{

const char* GetEventName(eButtonEvent event)
{
    switch (event)
    {
    case BE_PRESS:
        return "press";
    case BE_RELEASE_INSIDE:
        return "release inside";
    case BE_MOVE_INSIDE:
        return "move";
    case BE_CLICK:
        return "click";
    case BE_DRAG_OUT:
        return "drag out";
    default:
        return "move outside";
    }
}

// A button and a strip of five cards, which tell what they hear.
class CWidgetsScene : public CBaseScreen, public IButtonDelegate, public CDynamicScrollerDelegate
{
public:
    CWidgetsScene() : CBaseScreen("Widgets") {}
    // The root is a plain member, but its children were made with new and have to be deleted
    // through it.
    ~CWidgetsScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "newshared");
        StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_24");
        m_font = fontManager->GetFont("oetztype_24");
        m_button = new CSpriteButton(input, "button", GetCell("newshared_button_wide"), true, 256, 50);
        // The button reports to this scene, which therefore has to outlive it; the destructor sees
        // to that.
        m_button->AddDelegate({15, ~0u, this});
        m_root.AddChild(m_button);
        m_diary = new CTextObject({256, 110}, m_font, "");
        m_diary->SetWrapWidth(480);
        m_root.AddChild(m_diary);

        m_scroller = new CDynamicScroller(*this, 256, 260, 512, 140);
        m_scroller->step = {220, 0};
        m_scroller->itemLength = 220;
        m_scroller->snap = m_scroller->momentum = true;
        for (int card = 0; card < 5; ++card)
            m_scroller->AddItem(MakeCard(card));
        m_scroller->SetLimits(CDynamicScroller::LIMIT_ITEMS, 0.5f, 0.0f);
        m_scroller->AddDelegate(this);
        m_root.AddChild(m_scroller);
    }

    void Process(const SGameTime& time) override { m_root.ProcessTree(time); }
    // Input does not travel down the root: buttons get theirs from ProcessButtons and the scroller
    // from a call of its own.
    void ProcessInput(const SGameTime& time) override
    {
        ProcessButtons(time);
        m_scroller->ProcessInput(time);
    }
    void Draw() override { m_root.Draw(true); }

    void ButtonPressed(CBaseButton*, SButtonCB& event) override { Note(GetEventName(event.event)); }
    // Items count from 0 but the cards are labelled from 1, so item 2 is told as "tap 3".
    void ItemSelected(CDynamicScroller*, int item) override { Note("tap " + std::to_string(item + 1)); }
    void CurrentItemChanged(CDynamicScroller*, int item) override { Note("centre " + std::to_string(item + 1)); }

private:
    SSpriteInfo* GetCell(const char* cell) { return textureManager->GetSpriteInfoPtr("newshared", cell); }

    CBaseScrollerItem* MakeCard(int number)
    {
        CSprite* const card = new CSprite(GetCell("newshared_board"), false, 0, 0);
        card->SetScale(0.55f, 0.55f);
        card->AddChild(new CTextObject({0, 0}, m_font, std::to_string(number + 1)));
        return new CSpriteScrollerItem(card);
    }

    // Events that repeat every frame are told once.
    void Note(const std::string& event)
    {
        // An empty m_last means that nothing has been told yet and no comma is due. The events
        // press, move, move, click become "press, move, click".
        if (event != m_last)
            m_diary->SetText(m_diary->GetText() + (m_last.empty() ? "" : ", ") + event);
        m_last = event;
    }

    CBasePositionableObject m_root;
    std::shared_ptr<CFont> m_font;
    CSpriteButton* m_button = nullptr; // these hang in the root
    CTextObject* m_diary = nullptr;
    CDynamicScroller* m_scroller = nullptr;
    std::string m_last;
};

const CSceneEntry s_widgets("Widgets", "A button and a strip of cards tell what they hear",
                            [] { return std::make_unique<CWidgetsScene>(); });

} // namespace
