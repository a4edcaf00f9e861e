#pragma once

#include "Framework/BehaviourTree/BehaviourTree.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/QZAPI/QZError.h"

#include <cstdint>
#include <memory>
#include <string>

struct SQZErrorBlackboard : BehaviourTree::IBlackboard
{
    QZError error; // the last of the tree
};

// What the server answered.
struct QZMessageResponseFileStorage
{
    std::string data;
    bool success = false;
    std::string etag;
    bool notModified = false;
};

// One download: what is asked for, what came of it, and the tree that does it.
struct SQZFileClientBlackboard : SQZErrorBlackboard, std::enable_shared_from_this<SQZFileClientBlackboard>
{
    QZFileClient* client = nullptr; // null: it is gone
    std::string url;                // empty: a file by its owner and name
    std::string appIDText;
    std::string owner;
    std::string filename;
    std::string folder;
    QZMessageResponseFileStorage result;
    SHttpTimeoutOptions timeouts;
    bool encryptCache = false;
    std::string appKey;
    int32_t environment = 0;
    std::unique_ptr<BehaviourTree::Composite> treeRoot;

    std::string GetLocalPath() const { return folder + "/" + filename; }
};

// Asks for the file, unless the local copy is the latest, and stores it.
class BA_DownloadFile : public BehaviourTree::Leaf, public IHttpCallback
{
public:
    // With an envelope the answer is signed and the file lies within; else the answer is the file.
    explicit BA_DownloadFile(bool envelopeAnswer) : m_envelopeAnswer(envelopeAnswer) {}

    void Start(BehaviourTree::IBlackboard& blackboard) override;
    std::unique_ptr<Action> Clone() const override { return std::make_unique<BA_DownloadFile>(m_envelopeAnswer); }

    void OnHttpRequestComplete(const SHttpRequest& request) override;
    void OnHttpRequestFailed(const SHttpRequest& request) override;
    std::shared_ptr<IHttpCallback> TakeSelf() override;

private:
    std::string GetUrl() const;
    template <class Read> void HandleAnswer(const SHttpRequest& request, const Read& read);
    void Fail(QZError error);

    void DecodeResponse(const SHttpRequest& request);
    void OpenEnvelope(const SHttpRequest& request);
    void DescribeFailure(const SHttpRequest& request);
    void DescribeServerError(const SHttpRequest& request);
    void StoreResult();

    const bool m_envelopeAnswer;
    SQZFileClientBlackboard* m_job = nullptr; // owns the tree, and so this
};

// Reports the job to whoever asked for it.
class BA_FileClientCallback : public BehaviourTree::Leaf
{
public:
    explicit BA_FileClientCallback(QZFileClient::Completion completion) : m_completion(std::move(completion)) {}

    void Start(BehaviourTree::IBlackboard& blackboard) override;
    std::unique_ptr<Action> Clone() const override { return std::make_unique<BA_FileClientCallback>(m_completion); }

private:
    const QZFileClient::Completion m_completion;
};
