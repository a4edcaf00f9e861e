/*
 * Lists the online events that are active now and, once there is one, shows the picture of a
 * promotion. Init makes only the background and an empty text. Process writes the text anew on
 * each frame from the service's current state, so events appear and vanish while the scene is
 * open. The picture is added once, and its texture pointer doubles as the sign that this has
 * happened.
 */
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/LiveContent.h"
#include "Game/PlimbWarsGame.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// What the online service has announced. Without PWAR_SERVICE naming the file of one, that is what the last run knew.
class CLiveContentScene : public CBaseScreen
{
public:
    CLiveContentScene() : CBaseScreen("LiveContent") {}
    ~CLiveContentScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        auto* const ground = new CColouredQuad(256.0f, 192.0f, 682.0f, 384.0f);
        ground->SetColour({70, 150, 60, 255});
        m_root.AddChild(ground);
        constexpr const char* c_font = "oetztype_20_black_stroke";
        StartUsingAsset(CAssetBag::ASSET_FONT, c_font);
        m_text = new CTextObject({30.0f, 60.0f}, fontManager->GetFont(c_font), "");
        m_text->SetHorizontalAlignment(SA_LEFT);
        m_text->SetWrapWidth(450.0f);
        m_root.AddChild(m_text);
    }
    void Process(const SGameTime&) override
    {
        std::string text = "Running now:";
        // Events are asked for by type and measured against the server's time, not the local
        // clock. With none active only the heading remains.
        for (const char* const type : {"pwar_multiplyMM", "pwar_news"})
            for (const auto* const event :
                 CSpecialEvents::GetInstance()->GetActiveEvents(type, QZManager::GetInstance().GetServerTime()))
                text += "\n" + event->id + " " + WriteJson(JsonValue(*event->metadata));
        m_text->SetText(text);
        // Tried on each frame until a promotion is found, since its data may arrive after the
        // scene has opened.
        if (!m_picture.texture)
            ShowPromotion();
    }
    void Draw() override { m_root.Draw(true); }

private:
    void ShowPromotion()
    {
        // The cast is unchecked, so this scene can only run in an application that is a
        // CPlimbWarsGame.
        const CLiveContent& content = *static_cast<CPlimbWarsGame*>(app)->GetGameSystems()->liveContent;
        const SCrossPromotion* const promotion = content.GetCrossPromo().FindPromotionByTag("landscape");
        // Leaves m_picture without a texture, so that Process tries again on the next frame.
        if (!promotion)
            return;
        SSpriteCell cell;
        cell.textureWidth = 1; // all of the picture, whatever its resolution
        cell.textureHeight = 1;
        cell.width = 1.0f;
        cell.height = 1.0f;
        cell.scale = {210.0f, 120.0f};
        SetupSpriteInfo(m_picture, cell);
        // The texture is taken into use under the promotion's own name before the manager is asked
        // for it by that name.
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, promotion->textureName);
        m_picture.texture = textureManager->GetTexturePtr(promotion->textureName);
        // The sprite gets the address of m_picture, not a copy made here. As a member it outlives
        // the sprite, which the destructor deletes before any member goes.
        m_root.AddChild(new CSprite(&m_picture, false, 256.0f, 300.0f));
    }

    CBasePositionableObject m_root;
    CTextObject* m_text = nullptr;
    SSpriteInfo m_picture;
};

const CSceneEntry s_liveContent("LiveContent", "What the online service has announced",
                                [] { return std::make_unique<CLiveContentScene>(); });

} // namespace
