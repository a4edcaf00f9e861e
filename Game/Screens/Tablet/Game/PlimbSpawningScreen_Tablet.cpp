/*
 * Lays out and runs a strip of buttons along the bottom of the screen, one for each spawnable
 * Plimb type, with two switches and two captions. Everything hangs from one root node on the
 * bottom edge, so places are negative heights and a single call draws it all. Init makes the
 * switches before the captions, because a caption is placed by the camo switch. Clicks and held
 * shortcut keys both go through the buttons, which have this screen as their delegate.
 */
#include "Game/Screens/Tablet/Game/PlimbSpawningScreen_Tablet.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Loc/Loc.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/UI/Hud/PlimbSelectionButton.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr unsigned int c_textSendPlimbs = 241;
constexpr unsigned int c_textSendWith = 242;

// Heights count up from the bottom of the screen.
constexpr float c_plimbRowHeight = 43.0f;
constexpr float c_firstPlimbX = 75.0f;
constexpr float c_plimbGap = 3.0f;
constexpr float c_smallestPreview = 0.5f; // of the box's height
constexpr float c_largestPreview = 1.1f;
constexpr size_t c_smallTypes = 12; // the first of the type list: they all get one scale
constexpr float c_smallTypeScale = 0.8f;
constexpr float c_camoFromRight = 180.0f;
constexpr float c_switchMargin = 4.0f;
constexpr float c_switchIconScale = 0.8f;
constexpr float c_spawnerTitleX = 33.0f;
constexpr float c_spawnerTitleWidth = 56.0f;
constexpr float c_sendWithGap = 29.0f; // leaves room for the switch's icon

// Searched from front to back by type, so the order is free. A type without an entry has no key.
constexpr std::pair<uint32_t, char> c_plimbKeys[] = {
    {PLIMB_RED, '1'},     {PLIMB_BLUE, '2'},  {PLIMB_GREEN, '3'}, {PLIMB_YELLOW, '4'}, {PLIMB_PINK, '5'},
    {PLIMB_BLACK, '6'},   {PLIMB_WHITE, '7'}, {PLIMB_LEAD, '8'},  {PLIMB_ZEBRA, '9'},  {PLIMB_RAINBOW, '0'},
    {PLIMB_CERAMIC, 'u'}, {PLIMB_VUVA, 'i'},  {PLIMB_BUVA, 'o'},  {PLIMB_ZUVA, 'p'}};

// A null Plimb is looked up as PLIMB_NONE, which has no entry, and so gets '\0' like any other
// type without a key.
char GetPlimbKey(const CPlimb* plimb)
{
    const auto entry =
        std::ranges::find(c_plimbKeys, plimb ? plimb->GetType() : PLIMB_NONE, &std::pair<uint32_t, char>::first);
    return entry != std::end(c_plimbKeys) ? entry->second : '\0';
}

} // namespace

void CPlimbSpawningScreen_Tablet::Init(const IScreenData* data)
{
    CPlimbSpawningScreen::Init(data);
    UseHudAssets(*this);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
    m_root.reset(new CBasePositionableObject);
    m_root->SetY(GetLayoutSize().y);

    m_camoButton = CreateSwitch("Camo", GetLayoutSize().x - c_camoFromRight, "sandbox_camo", m_camoToggle);
    // Three button widths and gaps to the right of the camo switch: with a button 40 wide that is
    // 3 * 43 = 129.
    const float regenX = m_camoButton->GetX() + 3.0f * (m_camoButton->GetWidth() + c_plimbGap);
    m_regenButton = CreateSwitch("Regen", regenX, "sandbox_regen", m_regenToggle);
    CreatePlimbButtons();
    CreateCaptions();
    // Applied last, when both switches and their marks exist.
    SetCamo(s_camo);
    SetRegen(s_regen);
}

// The mark is the button's child and moves with it; the caller gets a plain pointer to it, as the
// tree holds the node. The icon hangs from the root instead.
CSpriteButton* CPlimbSpawningScreen_Tablet::CreateSwitch(const std::string& name, float x, const char* icon,
                                                         CSprite*& mark)
{
    CSpriteButton* const button = AddHudButton(*this, *m_root, name, "abilities_thumb_box", this);
    // Leaves the margin under the button: one 30 high has its centre at -19 and its lower edge at
    // -4.
    button->SetXY(x, -button->GetHalfHeight() - c_switchMargin);
    mark = AddHudSprite(*this, *button, "plimb_type_toggle");
    CSprite* const picture = AddHudSprite(*this, *m_root, icon, {x - button->GetHalfWidth(), button->GetY()});
    // The icon's right edge meets the button's left edge, in the room that c_sendWithGap keeps
    // free of the caption.
    picture->SetHorizontalAlignment(SA_RIGHT);
    picture->SetScale(c_switchIconScale, c_switchIconScale);
    return button;
}

void CPlimbSpawningScreen_Tablet::CreatePlimbButtons()
{
    CPlimbFactory& factory = *m_gameSystems->plimbFactory;
    const std::vector<std::string>& names = factory.GetCategoryPtr(CPlimbFactory::CATEGORY_PLIMB_TYPE)->second;
    SSpriteInfo* const box = GetHudCell(*this, "abilities_thumb_box");
    float x = c_firstPlimbX;
    for (size_t index = 0; index < names.size(); ++index)
    {
        // A type that is left out leaves no hole, as x moves on only after a button has been made.
        if (!IsSpawnableType(names[index]))
            continue;
        auto* const button = AddNode<CPlimbSelectionButton>(
            *m_root, input, x, -c_plimbRowHeight, box, names[index], factory.InstantiateByName(names[index] + ".plimb"),
            c_smallestPreview * box->spriteHeight, c_largestPreview * box->spriteHeight);
        button->AddDelegate({c_anyPointer, BE_CLICK, this});
        // The index counts the whole type list, skipped types included, not the buttons made so
        // far.
        if (index < c_smallTypes && button->GetPlimb())
            button->SetPlimbScale(c_smallTypeScale);
        button->shortcutKey = GetPlimbKey(button->GetPlimb());
        button->shortcutEnabled = button->shortcutKey != '\0';
        m_plimbButtons.push_back(button);
        // Cut to a whole number so that the boxes don't drift onto fractions: 75 + 46.5 + 3 gives
        // 124, not 124.5.
        x = std::trunc(x + box->spriteWidth + c_plimbGap);
    }
}

void CPlimbSpawningScreen_Tablet::CreateCaptions()
{
    const std::shared_ptr<CFont> font = fontManager->GetFont("oetztype_24_black_stroke");
    CTextObject* text;
    SetupFontObject(&text, m_root.get(), font, {c_spawnerTitleX, -c_plimbRowHeight}, SA_CENTRE, SA_CENTRE,
                    loc->GetText(c_textSendPlimbs), c_GoldText);
    // Centred on 33 and 56 wide, the title takes up 5 to 61, left of the first button's centre at
    // 75.
    text->SetWrapWidth(c_spawnerTitleWidth);
    const CVec2 hint = m_camoButton->GetXY() - CVec2(m_camoButton->GetHalfWidth() + c_sendWithGap, 0.0f);
    SetupFontObject(&text, m_root.get(), font, hint, SA_RIGHT, SA_CENTRE, loc->GetText(c_textSendWith), c_OrangeText);
}

void CPlimbSpawningScreen_Tablet::ProcessInput(const SGameTime& time)
{
    // The upgrade panel shares the lower bar with this strip. While it is open among the parent's
    // children, clicks and shortcut keys are both ignored here.
    if (GetParent()->FindChildByName(c_upgradePanelName))
        return;
    m_camoButton->ProcessInput(time);
    m_regenButton->ProcessInput(time);
    for (CPlimbSelectionButton* const button : m_plimbButtons)
    {
        if (button->shortcutEnabled)
            button->TriggerWhileKeyHeld(button->shortcutKey, time);
        button->ProcessInput(time);
    }
}

void CPlimbSpawningScreen_Tablet::Draw()
{
    m_root->Draw(true);
}
