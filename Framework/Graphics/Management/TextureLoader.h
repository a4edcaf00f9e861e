#pragma once

#include "Framework/Graphics/Management/TextureLoaderListener.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

class CBaseFileIO;
class CFilePolicy;
struct SDecodedImage;
enum class eTextureState : int;
enum class eTextureStorage : int;

// Decodes image files on a thread of its own, "Tex Loader", and hands the finished textures to its listeners on the
// render thread:
//
//   texture manager --EnqueueAndStart--> queue --"Tex Loader" decodes the front--> Process --event--> listeners
//
// The thread lives only while the queue holds something. A texture gets its pixels at the front, so that no more than
// one a frame waits for its upload; until Process has taken that one away, the thread decodes the next one's file.
class CTextureLoader
{
public:
    explicit CTextureLoader(CBaseFileIO& fileIO);
    virtual ~CTextureLoader(); // stops the thread
    CTextureLoader(const CTextureLoader&) = delete;
    CTextureLoader& operator=(const CTextureLoader&) = delete;

    void AddListener(ITextureLoaderListener* listener);
    void RemoveListener(ITextureLoaderListener* listener);
    void Notify(eTextureLoaderEvent event, CTexture* texture);

    void Enqueue(CTexture* texture);
    void EnqueueAndStart(CTexture* texture);
    // Puts a texture that needs no decoding in line, for Process to announce.
    void EnqueueReady(CTexture* texture);
    // Takes the texture out of the queue, unless it is the front one or the thread decodes it: then it stays until
    // Process. The listeners hear that it was unloaded.
    void RemoveFromQueue(CTexture* texture);
    // Takes it out silently. False while it has to stay.
    bool Forget(CTexture* texture);
    bool HasQueued() const;

    // Render thread only.
    void MarkReadyAndNotify(CTexture* texture);
    void NotifyPixelsChanged(CTexture* texture);
    void Process();

    // Decodes on the calling thread; the first form reads through the texture's own storage policy.
    bool LoadTexture(CTexture& texture);
    bool LoadTexture(CTexture& texture, const CFilePolicy& policy);

    // Ends the thread after the texture that it is decoding, and forgets the queue. No texture is loaded afterwards.
    void Stop();

private:
    const CFilePolicy& GetPolicy(eTextureStorage storage) const;
    SDecodedImage Decode(const CTexture& texture, const CFilePolicy& policy);
    // With the queue lock held.
    void Append(CTexture* texture, eTextureState state);
    bool HandOver(CTexture& texture, SDecodedImage image);

    void Run();

    CBaseFileIO& m_fileIO;
    mutable std::mutex m_queueLock;
    std::condition_variable m_queueChanged;
    std::deque<CTexture*> m_queue;
    CTexture* m_decoding = nullptr; // by the thread, which keeps the image until it is this texture's turn
    std::thread m_thread;
    bool m_running = false;
    bool m_stopping = false;

    std::mutex m_listenerLock;
    std::vector<ITextureLoaderListener*> m_listeners;
};
