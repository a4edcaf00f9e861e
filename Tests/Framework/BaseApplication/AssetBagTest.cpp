/*
 * Checks when an asset bag takes its assets as loaded, with the test itself playing the loader and
 * passing events to the bag. The bag asks for a texture and for a font whose page is a texture
 * too, so it waits for two textures. When the bag leaves its scope, its references must be gone.
 */
#include "Framework/BaseApplication/AssetBag.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Loc/Loc.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(AssetBag, WaitsForItsTexturesAndFontPages)
{
    WinFileIO fileIO;
    CTextureLoader loader(fileIO);
    CTextureManager textures(loader, fileIO);
    CFontManager fonts(&textures, &fileIO);
    IBasePointers services;
    services.textureManager = &textures;
    services.textureLoader = &loader;
    services.fontManager = &fonts;
    const CLogCapture log;

    // The content is no picture, which does not matter: how each load ends is told by hand below.
    WriteTestFile("Assets/Textures/sheet.png", "image");
    CTexture* const sheet = textures.AddTexture("Assets/Textures/", "sheet", "sheet");
    WriteTestFile("Assets/Fonts/Low/page.png", "image");
    WriteTestFile("Assets/Fonts/Low/demo.fnt", "<font><info face='' size='1'/>"
                                               "<common lineHeight='1' scaleW='1' scaleH='1'/>"
                                               "<pages><page id='0' file='page.png'/></pages><chars/></font>");
    SLocalisedFontInfo info;
    info.id = "title";
    info.file = "demo";
    fonts.AddFont(info);
    {
        CAssetBag bag(services, "Menu");
        // Asking twice for the same asset takes one reference, not two.
        for (int time = 0; time < 2; ++time)
        {
            bag.StartUsing(CAssetBag::ASSET_TEXTURE, "sheet");
            bag.StartUsing(CAssetBag::ASSET_FONT, "title");
        }
        EXPECT_EQ(sheet->referenceCount, 1);
        EXPECT_EQ(fonts.GetFont("title")->referenceCount, 1);
        EXPECT_FALSE(bag.AllLoaded());
        // A failed load ends the wait for the page as well, but the sheet is still outstanding.
        bag.TextureEvent(eTextureLoaderEvent::Failed, textures.GetTexturePtr("page"));
        EXPECT_FALSE(bag.AllLoaded());
        sheet->state = eTextureState::Queued; // asked for again by somebody while it is on its way
        // The event says that a request exists, not that it has finished. As the state is still
        // Queued, the bag must go on waiting.
        bag.TextureEvent(eTextureLoaderEvent::AlreadyRequested, sheet);
        EXPECT_FALSE(bag.AllLoaded());
        bag.TextureEvent(eTextureLoaderEvent::Ready, sheet);
        EXPECT_TRUE(bag.AllLoaded());

        bag.StartUsing(CAssetBag::ASSET_TEXTURE, "nothing");
        bag.StartUsing(CAssetBag::ASSET_FONT, "nothing");
        // Unknown names are logged and not waited for.
        EXPECT_TRUE(bag.AllLoaded());
        EXPECT_TRUE(log.Has("Texture not found? \"nothing\""));
        EXPECT_TRUE(log.Has("Font not found? nothing"));
    }
    EXPECT_EQ(sheet->referenceCount, 0);
    EXPECT_EQ(fonts.GetFont("title")->referenceCount, 0);
    // The queue is a shared instance, so it is emptied while the textures of this test still
    // exist.
    CRenderQueue::GetInstance().Clear();
}
