#pragma once

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Management/Texture.h"

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class CBaseFileIO;
class CFilePolicy;
class CTextureLoader;
struct SCompoundSprite;

enum class eTextureLoadMethod : int
{
    Background = 0,
    Immediate = 1, // decoded before the call returns; the upload still waits for the render thread
};

struct STextureEntry
{
    eTextureSize quality = eTextureSize::None; // where the files were found
    bool requested = false;                    // loading was asked for and not undone
    std::unique_ptr<CTexture> texture;
    int lookUps = 0;
};

struct STextureFile
{
    std::string path;
    eTextureSize quality;
};

// The quality that this screen asks for; a texture that lacks it is taken from the next lower one.
eTextureSize GetDeviceTextureSize();

// Owns every texture the program knows by name, the sprite cells and animations cut from them, and the compound sprites
// read from stage files. Nothing handed out here is freed before the manager is, RemoveTexture excepted.
//
// How a cell is found: "Assets/Textures/SpriteInfo.xml" names the sheets. Each sheet's own XML lies beside its image in
// a quality folder, say "Assets/Textures/High/InGame.xml", registers the texture "InGame" and lists its cells. After
// that GetSpriteInfoPtr("InGame", "pop") is two look-ups by name.
//
// Any thread may look things up and register them. What queues texture commands, as counting references does, belongs
// to the main thread.
class CTextureManager
{
public:
    CTextureManager(CTextureLoader& loader, CBaseFileIO& fileIO);
    ~CTextureManager();
    CTextureManager(const CTextureManager&) = delete;
    CTextureManager& operator=(const CTextureManager&) = delete;

    // Reads a texture XML file and all that it names. False: there is no such file, or nothing in it.
    bool LoadTextureXMLFile(const std::string& path, bool lowMemory = false);
    bool LoadTextureXMLFile(const std::string& path, const CFilePolicy& policy, bool lowMemory);

    // Registers an image file, looked for from the device's quality downwards and then in the folder itself. Null when
    // there is none.
    CTexture* AddTexture(const std::string& folder, const std::string& name, const std::string& file,
                         eTextureType type = eTextureType::Png, bool premultiplied = false);
    CTexture* AddTexture(const std::string& folder, const std::string& name, const std::string& file, eTextureType type,
                         bool premultiplied, const CFilePolicy& policy);
    // The same search alone, without a word when there is no such file.
    std::optional<STextureFile> FindTextureFile(const std::string& folder, const std::string& file, eTextureType type,
                                                const CFilePolicy& policy) const;
    // Registers a texture made at run time. When the name is taken, the texture that has it is returned, and the new
    // one lives on only until the render thread has done with it.
    CTexture* AddTexture(std::unique_ptr<CTexture> texture);
    // Registers a file known by its whole path. A name that is taken returns its texture.
    CTexture* CreateTexture(const std::string& name, const std::string& path, eTextureType type, eTextureSize quality,
                            bool premultiplied = false, eTextureStorage storage = eTextureStorage::Asset);
    void RemoveTexture(CTexture* texture);
    // What textures registered from now on show until they have an image of their own. At first there is none.
    void SetDefaultTexture(CTexture* texture) { m_defaultTexture = texture; }

    STextureEntry* GetTexture(std::string_view name);
    CTexture* GetTexturePtr(std::string_view name);

    // Returns the record that carries the name from now on: the one given, or the first of that name with the contents
    // of the one given, so that pointers handed out stay good. Null when the texture is unknown.
    SSpriteInfo* AddSpriteInfoStruct(std::string_view texture, std::string_view sprite,
                                     std::unique_ptr<SSpriteInfo> info);
    void AddAnimationStruct(std::string_view texture, std::string_view animation, std::unique_ptr<SAnimationInfo> info);

    // A missing cell is logged and shown by a cell of the sheet "error", when that is there.
    SSpriteInfo* GetSpriteInfoPtr(std::string_view texture, std::string_view sprite);
    bool SpriteInfoExists(std::string_view texture, std::string_view sprite) const;
    const SAnimationInfo* GetAnimationInfoPtr(std::string_view texture, std::string_view animation) const;

    // The definition of a stage file, read on first use. A file that cannot be read gives null, or with keepOnFailure
    // an empty definition that is kept, so that the file is not tried again.
    SCompoundSprite* LoadCompound(const std::string& folder, const std::string& file, bool keepOnFailure);
    SCompoundSprite* GetCompoundPtr(const std::string& key, bool logIfMissing = true);
    // Returns the definition that is kept under the key: the first one.
    SCompoundSprite* AddCompoundStruct(const std::string& key, std::unique_ptr<SCompoundSprite> compound);

    // The render thread's texture commands. UnloadTexture answers false while the texture is being decoded: try again.
    void LoadTexture(std::string_view name, eTextureLoadMethod method);
    bool UnloadTexture(std::string_view name);
    void ProcessLoader();
    // Held by the render thread over its texture commands.
    std::recursive_mutex& GetTextureLock() { return m_textureLock; }

    // Counts the screens that use a texture: the first loads it, the last one's leaving unloads it. Both return the new
    // count, or -1 for an unknown name.
    int AddTextureReference(std::string_view name);
    int ReleaseTextureReference(std::string_view name);
    int GetTextureReferenceCount(std::string_view name) const;
    bool RequestTextureLoad(std::string_view name);
    bool IsTextureRequested(std::string_view name) const;

    // Units a pixel of an image of that quality.
    static float GetSpriteScale(eTextureSize quality);

    // The game screen brackets its drawing with these.
    void BeginBatch() { m_batching = true; }
    void EndBatch() { m_batching = false; }

private:
    struct SNameHash
    {
        using is_transparent = void;
        size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
    };
    template <typename T> using NameTable = std::unordered_map<std::string, T, SNameHash, std::equal_to<>>;

    struct SSheet
    {
        STextureEntry entry;
        NameTable<std::unique_ptr<SSpriteInfo>> sprites;
        NameTable<std::unique_ptr<SAnimationInfo>> animations;
    };
    // What the render thread may still name in the frame it draws.
    struct SRetiredSheet
    {
        SSheet sheet;
        int frames = 0;
    };

    SSheet* FindSheet(std::string_view name);
    const SSheet* FindSheet(std::string_view name) const;
    CTexture* Register(std::unique_ptr<CTexture> texture, eTextureSize quality);
    SSpriteInfo* FindSprite(SSheet& sheet, std::string_view sprite);
    void Retire(SSheet sheet);
    void DeleteRetired();

    CTextureLoader& m_loader;
    CBaseFileIO& m_fileIO;
    CTexture* m_defaultTexture = nullptr;

    mutable std::recursive_mutex m_textureLock;
    NameTable<SSheet> m_sheets;
    std::vector<SRetiredSheet> m_retired;

    std::recursive_mutex m_compoundLock;
    NameTable<std::unique_ptr<SCompoundSprite>> m_compounds;

    bool m_batching = false;
};
