/*
 * Builds an information popup from an SInfoBoxPopUpData. Init first adjusts the inherited layout,
 * then creates the body from it, and after that a board chosen by the height of the body. Title,
 * pictures, the optional extra button and the navigation button follow. Derived screens clear
 * m_hasBoard before Init runs if they want no board.
 */
#include "Game/Screens/Generic/InfoBoxPopUp.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Utilities/Assert.h"
#include "Game/Screens/Generic/ScreenData.h"

namespace
{

constexpr float c_boardAbovePictures = -46.0f; // they stand near the lower edge of the screen
constexpr float c_lowBoardTextHeight = 80.0f;
constexpr float c_lowBoardTextDrop = 30.0f; // there the title lies lower, and no button below the text

} // namespace

void CInfoBoxPopUp::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    const auto* const box = dynamic_cast<const SInfoBoxPopUpData*>(data);
    if (!QZAssert(box, "An information box needs its data"))
    {
        // Without its data the popup gets just the navigation button, and everything that reads
        // the box is skipped.
        AddNavButton();
        return;
    }
    for (const std::string& texture : box->textures)
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, texture);

    // A text given outright wins; the id is looked up when that text is empty.
    const auto text = [&](const std::string& own, int32_t id)
    { return own.empty() ? GetText(static_cast<unsigned int>(id)) : own; };
    // The layout must be changed before CreateBodyText, which works from it. A wrap width of 0 or
    // less keeps the default one.
    m_layout.body += box->bodyTextOffset;
    m_layout.bodyAlignment = box->bodyAlignment;
    if (box->bodyWrapWidth > 0)
        m_layout.bodyWrapWidth = static_cast<float>(box->bodyWrapWidth);
    CTextObject* const body = CreateBodyText(text(box->bodyText, box->bodyTextId), box->bodyTextColour);
    if (box->bodyTextHeight > 0.0f)
        body->SetHeight(box->bodyTextHeight);
    if (m_hasBoard)
        CreateBoardFor(*body, *box);
    CreateTitle(text(box->titleText, box->titleTextId), !m_hasBoard);

    QZAssert(
        !box->ExtraIcon || box->vectorExtraIcons.empty(),
        "Setting values in 'vectorExtraIcons' and also setting single value in 'ExtraIcon', choose one or the other!");
    // If both are set, the single icon is shown and the vector is passed over.
    if (box->ExtraIcon)
        AddPopupObject(box->ExtraIcon, m_main.get(), 1);
    else
        for (CBasePositionableObject* const icon : box->vectorExtraIcons)
            AddPopupObject(icon, m_main.get(), 1);

    if (box->showExtraButton)
    {
        m_passInputToLayers = true;
        // A position of (0, 0) counts as not given, and the button then takes the place from the
        // layout.
        const bool placed = box->extraButtonPosition != CVec2();
        CMainButton* const button = AddButton(box->extraButtonName, "newshared_button_wide", "", box->extraButtonText,
                                              placed ? box->extraButtonPosition : CVec2(m_layout.x, m_layout.y));
        button->AddDelegate({1, BE_CLICK, box->extraButtonDelegate});
    }
    AddNavButton(box->navButtonName);
}

// A text alone gets a lower board, if it fits.
void CInfoBoxPopUp::CreateBoardFor(CTextObject& body, const SInfoBoxPopUpData& box)
{
    const float y = box.ExtraIcon || !box.vectorExtraIcons.empty() ? c_boardAbovePictures : 0.0f;
    // The height is read next, so the vertices must match the current text first.
    body.RefreshVertices();
    // A text 80 high without an extra button gets the low board and moves down by 30; one 81 high
    // gets the full board and stays.
    const bool low = !box.showExtraButton && body.GetHeight() <= c_lowBoardTextHeight;
    CreateBoard(y, low ? "newshared_board_low" : "newshared_board");
    body.SetXY(m_layout.body + CVec2(0.0f, low ? c_lowBoardTextDrop : 0.0f));
}
