#pragma once

#include "Framework/Graphics/Management/TextureLoaderListener.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

class CBaseFileIO;
class CFilePolicy;
enum class eTextureState : int;

// Decodes image files on a thread of its own, "Tex Loader", and hands the finished textures to its listeners on the
// render thread:
//
//   texture manager --EnqueueAndStart--> queue --"Tex Loader" decodes the front--> Process --event--> listeners
//
// The thread lives only while the queue holds something. It decodes the texture at the front, then waits until Process
// has taken it away, so that no more than one texture a frame waits for its upload.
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
    // Takes the texture out of the queue, unless it is the front one, which the thread may be decoding: that one stays
    // until Process. The listeners hear that it was unloaded.
    void RemoveFromQueue(CTexture* texture);
    // Takes it out silently. False while it is the front one.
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
    void Append(CTexture* texture, eTextureState state); // with the queue lock held
    void Run();

    CBaseFileIO& m_fileIO;
    mutable std::mutex m_queueLock;
    std::condition_variable m_queueChanged;
    std::deque<CTexture*> m_queue;
    std::thread m_thread;
    bool m_running = false;
    bool m_stopping = false;

    std::mutex m_listenerLock;
    std::vector<ITextureLoaderListener*> m_listeners;
};
