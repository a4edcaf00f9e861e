/*
 * Decodes queued textures on a thread of its own, or at once for a caller of LoadTexture, and
 * reports to listeners. Decode reads files without the queue lock, and HandOver stores the image
 * under it. Run hands a texture over only when it stands at the front, and Process takes finished
 * ones away, so the thread advances only as fast as Process is called. The texture's state tells
 * both sides what to do next. Where both locks are held, the queue lock is taken first.
 */
#include "Framework/Graphics/Management/TextureLoader.h"

#include "Framework/Graphics/Management/ImageDecoders.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Core.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/system_info.h"

#include <algorithm>
#include <utility>

namespace
{

// Scales the colours by alpha, rounding down: 200 at alpha 128 becomes 200 * 128 / 255 = 100. The
// length must be a multiple of 4, or the pointer would step past the end; Decode checks the length
// beforehand.
void PremultiplyAlpha(SDecodedImage& image)
{
    uint8_t* end = image.pixels.get() + image.length;
    for (uint8_t* pixel = image.pixels.get(); pixel != end; pixel += 4)
    {
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = static_cast<uint8_t>(pixel[channel] * pixel[3] / 255);
    }
}

bool IsQueued(const CTexture* texture)
{
    return texture->state == eTextureState::Queued;
}

bool HasSharedPixels(const CTexture& texture)
{
    return texture.KeepsPixels() && texture.GetPixels();
}

} // namespace

CTextureLoader::CTextureLoader(CBaseFileIO& fileIO) : m_fileIO(fileIO) {}

CTextureLoader::~CTextureLoader()
{
    Stop();
}

void CTextureLoader::AddListener(ITextureLoaderListener* listener)
{
    std::lock_guard lock(m_listenerLock);
    m_listeners.push_back(listener);
}

void CTextureLoader::RemoveListener(ITextureLoaderListener* listener)
{
    std::lock_guard lock(m_listenerLock);
    std::erase(m_listeners, listener);
}

void CTextureLoader::Notify(eTextureLoaderEvent event, CTexture* texture)
{
    std::lock_guard lock(m_listenerLock);
    for (ITextureLoaderListener* listener : m_listeners)
        listener->TextureEvent(event, texture);
}

// A texture stands in line once, however often it was asked for.
void CTextureLoader::Append(CTexture* texture, eTextureState state)
{
    // The caller holds the queue lock. The state changes even for a texture already in line, so
    // one that failed or was cancelled is tried again at its old place.
    texture->state = state;
    if (std::find(m_queue.begin(), m_queue.end(), texture) == m_queue.end())
        m_queue.push_back(texture);
    m_queueChanged.notify_all();
}

void CTextureLoader::Enqueue(CTexture* texture)
{
    if (!texture)
        return;
    std::lock_guard lock(m_queueLock);
    Append(texture, eTextureState::Queued);
}

void CTextureLoader::EnqueueAndStart(CTexture* texture)
{
    if (!texture)
        return;
    std::lock_guard lock(m_queueLock);
    Append(texture, eTextureState::Queued);
    if (m_running || m_stopping)
        return;
    // A thread that has run out of work is still joinable, and assigning over it would end the
    // program.
    if (m_thread.joinable())
        m_thread.join(); // it has given the lock back for the last time
    m_running = true;
    m_thread = std::thread(&CTextureLoader::Run, this);
}

// Loads nothing: the texture only takes a place in line, and the next Process tells the listeners.
void CTextureLoader::EnqueueReady(CTexture* texture)
{
    std::lock_guard lock(m_queueLock);
    Append(texture, eTextureState::Ready);
}

void CTextureLoader::RemoveFromQueue(CTexture* texture)
{
    Forget(texture);
    Notify(eTextureLoaderEvent::Unloaded, texture);
}

// False means that the loader may still use the pointer, so the texture must stay alive.
bool CTextureLoader::Forget(CTexture* texture)
{
    std::lock_guard lock(m_queueLock);
    if (texture == m_decoding || (!m_queue.empty() && texture == m_queue.front()))
        return false;
    std::erase(m_queue, texture);
    return true;
}

bool CTextureLoader::HasQueued() const
{
    std::lock_guard lock(m_queueLock);
    return !m_queue.empty();
}

void CTextureLoader::MarkReadyAndNotify(CTexture* texture)
{
    texture->state = eTextureState::Ready;
    Notify(eTextureLoaderEvent::Ready, texture);
}

void CTextureLoader::NotifyPixelsChanged(CTexture* texture)
{
    Notify(eTextureLoaderEvent::PixelsChanged, texture);
}

void CTextureLoader::Process()
{
    std::lock_guard lock(m_queueLock);
    // Visits the whole queue, not just its front. Listeners are called in the middle of the
    // erasing and under the queue lock, so they must not add to the queue or take from it.
    std::erase_if(m_queue,
                  [this](CTexture* texture)
                  {
                      switch (texture->state)
                      {
                      case eTextureState::Queued:
                          return false;
                      case eTextureState::Decoded:
                      case eTextureState::Ready:
                          MarkReadyAndNotify(texture);
                          return true;
                      case eTextureState::Failed:
                          Notify(eTextureLoaderEvent::Failed, texture);
                          return true;
                      case eTextureState::Cancelled:
                          return true;
                      default:
                          QZLog("Unhandled texture state, potential memory leaks and thread locks ahoy!");
                          return false;
                      }
                  });
    m_queueChanged.notify_all();
}

const CFilePolicy& CTextureLoader::GetPolicy(eTextureStorage storage) const
{
    switch (storage)
    {
    case eTextureStorage::Document:
        return m_fileIO.m_document;
    case eTextureStorage::Cache:
        return m_fileIO.m_cache;
    case eTextureStorage::External:
        return m_fileIO.m_external;
    default:
        return m_fileIO.m_asset;
    }
}

bool CTextureLoader::LoadTexture(CTexture& texture)
{
    return LoadTexture(texture, GetPolicy(texture.storage));
}

bool CTextureLoader::LoadTexture(CTexture& texture, const CFilePolicy& policy)
{
    SDecodedImage image = Decode(texture, policy);
    std::lock_guard lock(m_queueLock);
    return HandOver(texture, std::move(image));
}

SDecodedImage CTextureLoader::Decode(const CTexture& texture, const CFilePolicy& policy)
{
    SDecodedImage image;
    {
        std::lock_guard lock(m_queueLock);
        // Shared pixels need no file; the empty image returned here is no failure, because
        // HandOver looks for shared pixels first.
        if (HasSharedPixels(texture))
            return image;
    }
    if (!m_fileIO.FileExists(texture.file, policy))
        QZLog("Image '%s' does not exist", texture.file);
    else if (texture.type == eTextureType::Png)
        image = load_png(m_fileIO, texture.file, policy);
    else if (texture.type == eTextureType::Jpg)
        image = LoadJPEGTexture(m_fileIO, texture.file, policy);
    else if (texture.type == eTextureType::Jpng)
        image = LoadJPNGTexture(m_fileIO, texture.file, policy);
    else
        QZLog("CTextureLoader::LoadTexture No File Type Supplied: %s", TextureFileTypeToString(texture.type));
    // Only images of four bytes a pixel qualify: 2 by 2 pixels must give 16 bytes.
    if (image.pixels && texture.premultiplied && image.length == static_cast<size_t>(image.width) * image.height * 4)
        PremultiplyAlpha(image);
    return image;
}

bool CTextureLoader::HandOver(CTexture& texture, SDecodedImage image)
{
    if (HasSharedPixels(texture))
    {
        texture.state = eTextureState::Decoded;
        return true;
    }
    // Another thread may have loaded the same texture meanwhile, or nobody wants it any more.
    if (texture.state == eTextureState::Decoded || texture.state == eTextureState::Ready)
        return true;
    if (texture.state == eTextureState::Cancelled)
        return false;
    if (!image.pixels)
    {
        texture.state = eTextureState::Failed;
        return false;
    }
    texture.width = image.width;
    texture.height = image.height;
    texture.SetPixels(std::move(image.pixels), image.length);
    // Set after size and pixels, so whoever sees Decoded finds them complete.
    texture.state = eTextureState::Decoded;
    return true;
}

void CTextureLoader::Stop()
{
    {
        std::lock_guard lock(m_queueLock);
        m_stopping = true;
        m_queue.clear();
        m_queueChanged.notify_all();
    }
    // Joined outside the lock, since Run needs it to see the empty queue and finish.
    if (m_thread.joinable())
        m_thread.join();
}

void CTextureLoader::Run()
{
    SetThreadName("Tex Loader");
    CCore::SetThreadID(THREAD_TEXTURE_LOADER);
    std::unique_lock lock(m_queueLock);
    while (!m_queue.empty())
    {
        // The first waiting texture may stand behind finished ones that Process has not fetched.
        // With A handed over and B next, B is decoded already but its image is held back until A
        // has left.
        const auto next = std::ranges::find_if(m_queue, IsQueued);
        if (next == m_queue.end())
        {
            m_queueChanged.wait(lock);
            continue;
        }
        // Set while the lock is held, so that Forget refuses this texture during the decoding.
        m_decoding = *next;
        lock.unlock();
        SDecodedImage image = Decode(*m_decoding, GetPolicy(m_decoding->storage));
        lock.lock();
        // Its turn comes when Process has taken away those before it; one of them may be asked for again meanwhile.
        m_queueChanged.wait(lock, [this] { return m_queue.empty() || IsQueued(m_queue.front()); });
        // The image is dropped when Stop has emptied the queue or another queued texture stands in
        // front; a texture that is still in line as Queued is decoded anew later.
        if (!m_queue.empty() && m_queue.front() == m_decoding)
            HandOver(*m_decoding, std::move(image));
        m_decoding = nullptr;
    }
    Notify(eTextureLoaderEvent::QueueEmpty, nullptr);
    CCore::ClearThreadID();
    // Cleared under the same hold of the lock that found the queue empty, so EnqueueAndStart
    // cannot add a texture in between and take this thread for a running one.
    m_running = false;
}
