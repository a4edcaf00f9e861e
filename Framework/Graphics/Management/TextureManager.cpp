/*
 * Keeps a table of texture sheets by name, each a texture with the cells and animations cut from
 * it, and steers the textures through the loader. A texture is registered first, which reads no
 * pixels; a load by name then queues it, ProcessLoader lets the loader announce it, and
 * UnloadTexture undoes the request. Textures given up move from the table to m_retired and are
 * freed some frames later. m_textureLock guards all this and is recursive, because the methods
 * call one another under it; the compounds have a lock of their own.
 */
#include "Framework/Graphics/Management/TextureManager.h"

#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Animation/StageLoader.h"
#include "Framework/Graphics/Management/SpriteXmlReader.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"

#include <utility>

namespace
{

constexpr const char* c_errorTexture = "error"; // its cells show what is missing

// Compares addresses, not contents: a policy counts as document, cache or external only if it is
// that very member of fileIO. Anything else, a copy included, is recorded as an asset.
eTextureStorage StorageOf(const CBaseFileIO& fileIO, const CFilePolicy& policy)
{
    if (&policy == &fileIO.m_document)
        return eTextureStorage::Document;
    if (&policy == &fileIO.m_cache)
        return eTextureStorage::Cache;
    if (&policy == &fileIO.m_external)
        return eTextureStorage::External;
    return eTextureStorage::Asset;
}

} // namespace

eTextureSize GetDeviceTextureSize()
{
    // The screen setting is the index, so the order matters: 0 gives Low, 1 High, 2 Tablet and 3
    // Ultra. A value outside the table gives Low.
    constexpr eTextureSize c_sets[] = {eTextureSize::Low, eTextureSize::High, eTextureSize::Tablet,
                                       eTextureSize::Ultra};
    const auto set = static_cast<size_t>(CScreenSettings::GetInstance().textureResolution);
    return set < std::size(c_sets) ? c_sets[set] : eTextureSize::Low;
}

CTextureManager::CTextureManager(CTextureLoader& loader, CBaseFileIO& fileIO) : m_loader(loader), m_fileIO(fileIO) {}

CTextureManager::~CTextureManager()
{
    m_loader.Stop(); // it may be decoding one of these textures
}

// A cell 200 pixels wide covers 200 units in a Low image, 100 in a High or Tablet one and 50 in an
// Ultra one, so that it keeps its size whichever quality was found. Any other value is logged and
// treated as Low.
float CTextureManager::GetSpriteScale(eTextureSize quality)
{
    switch (quality)
    {
    case eTextureSize::Low:
        return 1.0f;
    case eTextureSize::High:
    case eTextureSize::Tablet:
        return 0.5f;
    case eTextureSize::Ultra:
        return 0.25f;
    default:
        QZLog("Unhandled texture resolution: %d", quality);
        return 1.0f;
    }
}

bool CTextureManager::LoadTextureXMLFile(const std::string& path, bool lowMemory)
{
    return LoadTextureXMLFile(path, m_fileIO.m_asset, lowMemory);
}

bool CTextureManager::LoadTextureXMLFile(const std::string& path, const CFilePolicy& policy, bool lowMemory)
{
    std::unique_ptr<IFile> file;
    if (m_fileIO.FileExists(path, policy))
        file = m_fileIO.OpenFile(path, policy, eFileOpenMode::Read);
    if (!file)
    {
        QZLog("TextureManager: Couldn't load texture XML file (%s)", path);
        return false;
    }
    std::string text;
    if (!file->ReadString(text) || text.empty())
    {
        QZLog("TextureManager: Texture XML exists, but is unreadable (%s)", path);
        return false;
    }
    // No lock is held across the file work; the reader's calls back into this manager take it one
    // by one. True says that the text was read, not that each entry in it could be registered.
    CSpriteXmlReader(*this, m_fileIO).ParseSpriteXmlDoc(path, text, "Assets/Textures/", lowMemory);
    return true;
}

// The caller holds m_textureLock. The pointer survives later insertions, since an unordered_map
// does not move its elements when it rehashes; only erasing this sheet ends it.
CTextureManager::SSheet* CTextureManager::FindSheet(std::string_view name)
{
    const auto found = m_sheets.find(name);
    return found == m_sheets.end() ? nullptr : &found->second;
}

const CTextureManager::SSheet* CTextureManager::FindSheet(std::string_view name) const
{
    const auto found = m_sheets.find(name);
    return found == m_sheets.end() ? nullptr : &found->second;
}

// The caller holds the lock and has made sure that the name is free: on a taken one the assignment
// would free the old texture at once, past m_retired, while the render thread may still use it.
CTexture* CTextureManager::Register(std::unique_ptr<CTexture> texture, eTextureSize quality)
{
    texture->fallback = m_defaultTexture;
    SSheet& sheet = m_sheets[texture->name];
    sheet.entry.quality = quality;
    sheet.entry.texture = std::move(texture);
    return sheet.entry.texture.get();
}

CTexture* CTextureManager::AddTexture(const std::string& folder, const std::string& name, const std::string& file,
                                      eTextureType type, bool premultiplied)
{
    return AddTexture(folder, name, file, type, premultiplied, m_fileIO.m_asset);
}

CTexture* CTextureManager::AddTexture(const std::string& folder, const std::string& name, const std::string& file,
                                      eTextureType type, bool premultiplied, const CFilePolicy& policy)
{
    if (const std::optional<STextureFile> found = FindTextureFile(folder, file, type, policy))
        return CreateTexture(name, found->path, type, found->quality, premultiplied, StorageOf(m_fileIO, policy));
    QZLog("File does not exist '%s', '%s'.", file, folder);
    return nullptr;
}

std::optional<STextureFile> CTextureManager::FindTextureFile(const std::string& folder, const std::string& file,
                                                             eTextureType type, const CFilePolicy& policy) const
{
    const std::string fileName = file + "." + TextureFileTypeToString(type);
    // Counts down to 0, which stands for the folder itself. On a High device, "InGame" in
    // "Assets/Textures/" is tried in "Assets/Textures/High/" first and right in "Assets/Textures/"
    // last. The folder has to bring its own trailing slash.
    for (int quality = static_cast<int>(GetDeviceTextureSize()); quality >= 0; --quality)
    {
        const auto size = static_cast<eTextureSize>(quality);
        const std::string path = folder + (quality > 0 ? std::string(TextureSizeToString(size)) + "/" : "") + fileName;
        if (m_fileIO.FileExists(path, policy))
            return STextureFile{path, size};
    }
    return std::nullopt;
}

CTexture* CTextureManager::AddTexture(std::unique_ptr<CTexture> texture)
{
    if (!texture)
        return nullptr;
    std::lock_guard lock(m_textureLock);
    if (SSheet* sheet = FindSheet(texture->name))
    {
        QZLog("Attempting to add texture with name that already exists: '%s'", texture->name);
        // The refused texture takes the same way out as a removed one, because the render thread
        // may already know it. The caller must go on with the returned pointer, since the one it
        // gave dies a few frames later.
        SSheet refused;
        refused.entry.texture = std::move(texture);
        Retire(std::move(refused));
        return sheet->entry.texture.get();
    }
    return Register(std::move(texture), eTextureSize::None);
}

CTexture* CTextureManager::CreateTexture(const std::string& name, const std::string& path, eTextureType type,
                                         eTextureSize quality, bool premultiplied, eTextureStorage storage)
{
    std::lock_guard lock(m_textureLock);
    // A taken name wins over the arguments: its texture comes back as it was registered, even if
    // the path or type differs now.
    if (SSheet* sheet = FindSheet(name))
        return sheet->entry.texture.get();
    auto texture = std::make_unique<CTexture>();
    texture->name = name;
    texture->file = path;
    texture->type = type;
    texture->quality = quality;
    texture->premultiplied = premultiplied;
    texture->storage = storage;
    // JPEG has no alpha channel, so three bytes a pixel are enough.
    if (type == eTextureType::Jpg)
        texture->sourceFormat = texture->targetFormat = ePixelFormat::RGB_888;
    return Register(std::move(texture), quality);
}

void CTextureManager::RemoveTexture(CTexture* texture)
{
    std::lock_guard lock(m_textureLock);
    const auto found = m_sheets.find(texture->name);
    // The pointer is compared too, so that a texture that was retired already, or whose name
    // belongs to another by now, does not take a foreign sheet down.
    if (found == m_sheets.end() || found->second.entry.texture.get() != texture)
        return;
    Retire(std::move(found->second));
    m_sheets.erase(found);
}

// The render queue and the loader may still name the texture. It loses its own name, so that nobody takes what happens
// to it for news of the texture that carries the name now.
void CTextureManager::Retire(SSheet sheet)
{
    sheet.entry.texture->name.clear();
    m_retired.push_back({std::move(sheet), 0});
}

// A texture that was given up while the main thread wrote a frame is drawn with that frame, after the first call;
// nothing names it at the second.
void CTextureManager::DeleteRetired()
{
    std::erase_if(m_retired,
                  [this](SRetiredSheet& retired)
                  {
                      CTexture* texture = retired.sheet.entry.texture.get();
                      // The count is 1 at the first call, which keeps the sheet without asking the
                      // loader, and 2 at the second. If Forget refuses then, as it does for the
                      // front of the queue, the sheet stays and is tried again at each later call.
                      if (++retired.frames < 2 || !m_loader.Forget(texture))
                          return false;
                      // Without an OpenGL name there is nothing to delete. The listeners must hear
                      // of it now, since the texture is freed once this returns true.
                      if (texture->GetOwnGLName() != 0)
                          m_loader.Notify(eTextureLoaderEvent::Unloaded, texture);
                      return true;
                  });
}

STextureEntry* CTextureManager::GetTexture(std::string_view name)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(name);
    if (!sheet)
        return nullptr;
    ++sheet->entry.lookUps;
    return &sheet->entry;
}

CTexture* CTextureManager::GetTexturePtr(std::string_view name)
{
    STextureEntry* entry = GetTexture(name);
    return entry ? entry->texture.get() : nullptr;
}

SSpriteInfo* CTextureManager::AddSpriteInfoStruct(std::string_view texture, std::string_view sprite,
                                                  std::unique_ptr<SSpriteInfo> info)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(texture);
    if (!sheet)
    {
        QZLog("Texture Not Found ('%s').", texture);
        return nullptr;
    }
    info->name = sprite;
    // The name goes in with an empty record first, so that info is still whole if the name turns
    // out to be taken.
    const auto [place, added] = sheet->sprites.try_emplace(std::string(sprite));
    if (added)
        place->second = std::move(info);
    else
    {
        QZLog("Duplicate sprite info id ('%s').", sprite);
        *place->second = std::move(*info);
    }
    return place->second.get();
}

// Unlike a sprite, the first animation of a name stays as it is: try_emplace leaves info alone
// when the key exists, and the newcomer is freed on return.
void CTextureManager::AddAnimationStruct(std::string_view texture, std::string_view animation,
                                         std::unique_ptr<SAnimationInfo> info)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(texture);
    if (!sheet)
        QZLog("Texture Not Found ('%s').", texture);
    else if (!sheet->animations.try_emplace(std::string(animation), std::move(info)).second)
        QZLog("Duplicate animation info id ('%s').", animation);
}

// Counts the use on the name asked for and returns the end of its redirects: if "a" leads to "b"
// and "b" to "c", asking for "a" raises the count of "a" and returns "c". Redirects must not form
// a ring, or the loop never ends.
SSpriteInfo* CTextureManager::FindSprite(SSheet& sheet, std::string_view sprite)
{
    const auto found = sheet.sprites.find(sprite);
    if (found == sheet.sprites.end())
        return nullptr;
    SSpriteInfo* info = found->second.get();
    ++info->uses;
    while (info->redirect)
        info = info->redirect;
    return info;
}

SSpriteInfo* CTextureManager::GetSpriteInfoPtr(std::string_view texture, std::string_view sprite)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(texture);
    if (sheet)
    {
        if (SSpriteInfo* info = FindSprite(*sheet, sprite))
            return info;
        if (LegacyFeatures::SpriteLookupFallback)
        {
            // The part before the first underscore, or the whole name without one: "InGame_2"
            // gives "InGame". A sheet qualifies with that text anywhere in its name; if several
            // hold the cell, the table's unspecified order decides.
            const std::string_view family = texture.substr(0, texture.find('_'));
            for (auto& [name, other] : m_sheets)
            {
                if (name.find(family) == std::string::npos || !other.sprites.contains(sprite))
                    continue;
                QZLog("Found sprite '%s' in '%s' NOT '%s' through legacy fallback", sprite, name, texture);
                return FindSprite(other, sprite);
            }
        }
        QZLog("No SSpriteInfo found by the name '%s' in texture '%s'.", sprite, texture);
    }
    else
        QZLog("No texture found with name '%s' while searching for sprite '%s'.", texture, sprite);

    // Ends the recursion: a miss in the error sheet itself gives null instead of asking for that
    // sheet again.
    if (texture == c_errorTexture || !FindSheet(c_errorTexture))
        return nullptr;
    return GetSpriteInfoPtr(c_errorTexture, sheet ? "sprite_not_found" : "texture_not_found");
}

// Counts no use, logs nothing and tries no other sheet, so it can be asked without side effects.
bool CTextureManager::SpriteInfoExists(std::string_view texture, std::string_view sprite) const
{
    std::lock_guard lock(m_textureLock);
    const SSheet* sheet = FindSheet(texture);
    return sheet && sheet->sprites.contains(sprite);
}

const SAnimationInfo* CTextureManager::GetAnimationInfoPtr(std::string_view texture, std::string_view animation) const
{
    std::lock_guard lock(m_textureLock);
    const SSheet* sheet = FindSheet(texture);
    if (!sheet)
        return nullptr;
    const auto found = sheet->animations.find(animation);
    return found == sheet->animations.end() ? nullptr : found->second.get();
}

SCompoundSprite* CTextureManager::LoadCompound(const std::string& folder, const std::string& file, bool keepOnFailure)
{
    if (file.empty())
        return nullptr;
    // File first, then folder: "Intro" in "Stages/" is kept as "IntroStages/". A caller of
    // GetCompoundPtr has to build the key alike.
    const std::string key = file + folder;
    if (SCompoundSprite* known = GetCompoundPtr(key, false))
        return known;
    auto compound = std::make_unique<SCompoundSprite>();
    compound->name = file;
    compound->folder = folder;
    // Unlocked, since it reads files: of two threads that load the same one, the first to finish gives the definition.
    if (!CStageLoader::Load(this, &m_fileIO, folder, file, *compound) && !keepOnFailure)
        return nullptr;
    return AddCompoundStruct(key, std::move(compound));
}

SCompoundSprite* CTextureManager::GetCompoundPtr(const std::string& key, bool logIfMissing)
{
    std::lock_guard lock(m_compoundLock);
    const auto found = m_compounds.find(key);
    if (found == m_compounds.end())
    {
        if (logIfMissing)
            QZLog("No SCompoundSprite found by the name ('%s').", key);
        return nullptr;
    }
    ++found->second->useCount;
    return found->second.get();
}

SCompoundSprite* CTextureManager::AddCompoundStruct(const std::string& key, std::unique_ptr<SCompoundSprite> compound)
{
    std::lock_guard lock(m_compoundLock);
    const auto [place, added] = m_compounds.try_emplace(key, std::move(compound));
    if (!added)
        QZLog("Duplicate compound info id ('%s').", key);
    return place->second.get();
}

void CTextureManager::LoadTexture(std::string_view name, eTextureLoadMethod method)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(name);
    if (!sheet)
    {
        QZLog("Texture %s could not be loaded. Add to XML first", name);
        return;
    }
    CTexture* texture = sheet->entry.texture.get();
    if (sheet->entry.requested)
    {
        m_loader.Notify(eTextureLoaderEvent::AlreadyRequested, texture);
        return;
    }
    // An empty texture needs OpenGL and no file: it only waits for the render thread.
    if (texture->type == eTextureType::Empty)
        m_loader.EnqueueReady(texture);
    else if (method == eTextureLoadMethod::Background)
        m_loader.EnqueueAndStart(texture);
    else
    {
        // It joins the queue although it is decoded right here, because Process announces what is
        // queued. The decoding runs under m_textureLock, so look-ups on other threads wait for it.
        m_loader.Enqueue(texture);
        m_loader.LoadTexture(*texture);
    }
    // Set whatever the decoding gave, so a texture that failed is not tried again until it has
    // been unloaded.
    sheet->entry.requested = true;
}

bool CTextureManager::UnloadTexture(std::string_view name)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(name);
    if (!sheet || !sheet->entry.requested)
        return true;
    CTexture* texture = sheet->entry.texture.get();
    // One that nobody waits for any more leaves the queue, so that those behind it come sooner.
    const eTextureState state = texture->state;
    // Decoded pixels still wait for Process, and a queued texture that Forget refuses is at the
    // front or in the loader thread's hands. In both cases requested stays set, so that the call
    // can simply be repeated.
    if (state == eTextureState::Decoded || (state == eTextureState::Queued && !m_loader.Forget(texture)))
        return false;
    texture->state = eTextureState::Cancelled;
    m_loader.RemoveFromQueue(texture);
    sheet->entry.requested = false;
    return true;
}

// Has to run every frame, even with an empty queue, because DeleteRetired takes its calls for
// frames. Process comes first, so that a retired texture it has just finished with can be
// forgotten in the same call.
void CTextureManager::ProcessLoader()
{
    std::lock_guard lock(m_textureLock);
    if (m_loader.HasQueued())
        m_loader.Process();
    if (!m_retired.empty())
        DeleteRetired();
}

int CTextureManager::AddTextureReference(std::string_view name)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(name);
    if (!sheet)
        return -1;
    std::atomic<int32_t>& count = sheet->entry.texture->referenceCount;
    // The first reference replaces the sentinel by 1 instead of counting up from it. Reaching 1
    // queues the load, 2 and more queue nothing. Reading and writing are separate steps on the
    // atomic; the lock keeps them together.
    count = count == CReferenceCounted::c_NeverReferenced ? 1 : count + 1;
    if (count == 1)
        RenderSystem::LoadTexture(name);
    return count;
}

int CTextureManager::ReleaseTextureReference(std::string_view name)
{
    std::lock_guard lock(m_textureLock);
    SSheet* sheet = FindSheet(name);
    if (!sheet)
        return -1;
    std::atomic<int32_t>& count = sheet->entry.texture->referenceCount;
    // A texture that was never counted keeps its sentinel and is not unloaded, so a stray release
    // leaves alone what was loaded by other means.
    if (count == CReferenceCounted::c_NeverReferenced)
        return count;
    if (count > 0)
        --count;
    if (count == 0)
        RenderSystem::UnloadTexture(name);
    return count;
}

int CTextureManager::GetTextureReferenceCount(std::string_view name) const
{
    std::lock_guard lock(m_textureLock);
    const SSheet* sheet = FindSheet(name);
    return sheet ? sheet->entry.texture->referenceCount.load() : -1;
}

bool CTextureManager::RequestTextureLoad(std::string_view name)
{
    std::lock_guard lock(m_textureLock);
    const SSheet* sheet = FindSheet(name);
    // Only a texture that is still counted but has no request on record is asked for again. True
    // means that the command was given, not that the image is there.
    if (!sheet || sheet->entry.requested || sheet->entry.texture->referenceCount <= 0)
        return false;
    RenderSystem::LoadTexture(name);
    return true;
}

bool CTextureManager::IsTextureRequested(std::string_view name) const
{
    std::lock_guard lock(m_textureLock);
    const SSheet* sheet = FindSheet(name);
    return sheet && sheet->entry.requested;
}
