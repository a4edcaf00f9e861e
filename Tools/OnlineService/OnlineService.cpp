#include "Tools/OnlineService/OnlineService.h"

#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/SignedRequest.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/files.h"
#include "Tools/OnlineService/EventCalendar.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

#include <boost/asio.hpp>
#include <boost/beast.hpp>

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;

namespace
{

using SHttpQuestion = http::request<http::string_body>;

struct SHttpAnswer
{
    int status = 200;
    std::string body;
    std::string type = "application/json";
};

const SHttpAnswer c_notFound{404, "", "text/plain"}; // not 403, on which the game empties its copy

std::string GetText(const JsonValue& object, const char* name)
{
    const auto member = object.find(name);
    return member != object.end() && member->is_string() ? member->get<std::string>() : "";
}

} // namespace

class COnlineService::CServer
{
public:
    explicit CServer(SOptions options)
        : m_options(std::move(options)),
          m_acceptor(m_context, tcp::endpoint(asio::ip::address_v4::loopback(), m_options.port))
    {
        Accept();
        m_thread = std::thread([this] { m_context.run(); });
    }
    ~CServer()
    {
        m_context.stop();
        m_thread.join();
    }

    std::string GetUrl() const { return "http://127.0.0.1:" + std::to_string(m_acceptor.local_endpoint().port()); }

    void SetAnswer(const std::string& path, const SHttpAnswer& answer)
    {
        const std::lock_guard lock(m_answersLock);
        if (answer.status)
            m_answers[path] = answer;
        else
            m_answers.erase(path);
    }

private:
    // One connection, which may ask many times.
    struct SConnection : std::enable_shared_from_this<SConnection>
    {
        SConnection(CServer& server, tcp::socket socket) : server(server), stream(std::move(socket)) {}

        void Read()
        {
            question = {};
            http::async_read(stream, buffer, question,
                             [self = shared_from_this()](boost::system::error_code error, size_t)
                             {
                                 if (!error)
                                     self->Write();
                             });
        }
        void Write()
        {
            answer = server.Respond(question);
            http::async_write(stream, answer,
                              [self = shared_from_this()](boost::system::error_code error, size_t)
                              {
                                  if (!error && self->answer.keep_alive())
                                      self->Read();
                              });
        }

        CServer& server;
        boost::beast::tcp_stream stream;
        boost::beast::flat_buffer buffer;
        SHttpQuestion question;
        http::response<http::string_body> answer;
    };

    void Accept()
    {
        m_acceptor.async_accept(
            [this](boost::system::error_code error, tcp::socket socket)
            {
                if (!error)
                    std::make_shared<SConnection>(*this, std::move(socket))->Read();
                Accept();
            });
    }

    http::response<http::string_body> Respond(const SHttpQuestion& question)
    {
        const std::string target(question.target());
        SHttpAnswer answer = FindAnswer(question.method(), target, question.body());
        http::response<http::string_body> response;
        response.keep_alive(question.keep_alive());
        if (question.method() != http::verb::post && answer.status == 200)
        {
            const std::string tag = '"' + MD5Hex(answer.body) + '"';
            response.set(http::field::etag, tag);
            if (question[http::field::if_none_match] == tag)
                answer = {304, "", answer.type};
        }
        if (m_options.log)
            m_options.log(
                StringHelper::Format("%s %s %d", std::string(question.method_string()), target, answer.status));
        response.result(static_cast<unsigned>(answer.status));
        response.set(http::field::content_type, answer.type);
        response.content_length(answer.body.size());
        if (question.method() != http::verb::head)
            response.body() = std::move(answer.body);
        return response;
    }

    SHttpAnswer FindAnswer(http::verb method, const std::string& target, const std::string& body)
    {
        const std::string path = target.substr(0, target.find('?'));
        {
            const std::lock_guard lock(m_answersLock);
            if (const auto fixed = m_answers.find(path); fixed != m_answers.end())
                return fixed->second;
        }
        return method == http::verb::post ? AnswerPost(path, body) : AnswerGet(path, target);
    }

    // Calls

    SHttpAnswer AnswerPost(const std::string& path, const std::string& body)
    {
        if (path.starts_with("/pwar/mobile/") || path.starts_with("/framework/mobile/"))
            return {200, R"({"send":true})"};
        JsonValue data;
        if (!OpenEnvelope(body, data))
            return {403, R"({"error":{"type":"ERR_SIGNATURE","details":{"reason":"wrong signature","fix":""}}})"};
        if (path == "/utility/time")
            return Sign(WriteJson(JsonValue{{"date", {{"time", GetUTCTimeMilliseconds()}}}}));
        if (path == "/payment/steam/iaps")
            return AnswerFile("iaps.json", true);
        if (path == "/payment/steam/start")
            return StartOrder(data);
        if (path == "/payment/steam/end")
            return EndOrder(data);
        return c_notFound;
    }

    // False when whoever wrote the envelope does not know the key.
    bool OpenEnvelope(const std::string& body, JsonValue& data) const
    {
        JsonValue envelope;
        if (!ParseJson(body, envelope) || !envelope.is_object() || !envelope.contains("auth"))
            return false;
        const std::string text = GetText(envelope, "data");
        return GetText(envelope, "sig") == MakeRequestSignature(GetText(envelope["auth"], "session"), m_options.key,
                                                                text, GetText(envelope, "nonce")) &&
               ParseJson(text, data) && data.is_object();
    }

    SHttpAnswer StartOrder(const JsonValue& data)
    {
        m_lastOrder = std::max(m_lastOrder + 1, GetUTCTimeMilliseconds());
        const std::string order = MakeOrderId(std::to_string(m_lastOrder), GetText(data, "itemid"));
        const bool asked =
            m_options.steamFolder.empty() || AskPlayer(GetText(data, "steamid"), order, GetText(data, "description"));
        return AnswerOrder(order, asked);
    }

    // It tells what the order is for, so that one can be finished after this service has started anew.
    std::string MakeOrderId(const std::string& number, const std::string& item) const
    {
        return number + '-' + HMACSHA1Hex(m_options.key, number + ' ' + item);
    }

    // The Steam client looks into the player's inbox. The order is written beside it: a file in there is complete.
    bool AskPlayer(const std::string& steamId, const std::string& order, const std::string& description) const
    {
        const auto account = static_cast<uint32_t>(std::strtoull(steamId.c_str(), nullptr, 10));
        const std::string folder = m_options.steamFolder + "/accounts/" + std::to_string(account);
        const std::string text = WriteJson(JsonValue{{"order", order}, {"item", description}});
        return MakeFolder(folder + "/inbox") &&
               ReplaceFile(folder + "/inbox/" + order + ".json", text, folder + "/" + order + ".tmp");
    }

    // Asked again it says the same: the answer may have been lost on its way.
    SHttpAnswer EndOrder(const JsonValue& data) const
    {
        const std::string order = GetText(data, "orderid");
        return AnswerOrder(order, order == MakeOrderId(order.substr(0, order.find('-')), GetText(data, "itemid")));
    }

    SHttpAnswer AnswerOrder(const std::string& order, bool success) const
    {
        return Sign(WriteJson(JsonValue{{"orderid", order}, {"success", success}}));
    }

    SHttpAnswer Sign(const std::string& data) const
    {
        return {200,
                WriteJson(JsonValue{{"data", data}, {"error", nullptr}, {"sig", HMACSHA1Hex(m_options.key, data)}})};
    }

    // Files

    SHttpAnswer AnswerGet(const std::string& path, const std::string& target) const
    {
        if (path == "/appdocs/9/appdocs/skuBranch")
            return AnswerFile("branches.json", true);
        if (path.starts_with("/qzapi/skusettings/"))
            return AnswerFile("settings.json", true);
        if (path == "/appdocs/4/appdocs/xpromo")
            return AnswerFile("xpromo.json", false);
        if (path.starts_with("/appdocs/") && path.ends_with("/appdocs/cross_promotion"))
            return AnswerFile("cross_promotion.json", false);
        if (path.starts_with("/images/") && path.find("..") == path.npos)
            return AnswerFile(path.substr(1), false);
        if (path == "/api/appdetails")
            return AnswerPrice(target);
        return c_notFound;
    }

    SHttpAnswer AnswerFile(const std::string& name, bool sign) const
    {
        std::ifstream file(m_options.folder + "/" + name, std::ios::binary);
        file.peek(); // a folder opens, but reading it would throw
        if (!file)
            return c_notFound;
        std::string text((std::istreambuf_iterator<char>(file)), std::istreambuf_iterator<char>());
        if (name.ends_with(".png"))
            return {200, text, "image/png"};
        text = StringHelper::ReplaceAll(text, "{{URL}}", GetUrl());
        JsonValue value;
        std::string error;
        if (!ParseJson(text, value, &error))
            return {500, name + ": " + error, "text/plain"};
        m_calendar.SetEventTimes(value, GetUTCTimeMilliseconds());
        return sign ? Sign(WriteJson(value)) : SHttpAnswer{200, WriteJson(value)};
    }

    static SHttpAnswer AnswerPrice(const std::string& target)
    {
        constexpr std::string_view c_query = "?appids=";
        const size_t start = target.find(c_query);
        if (start == target.npos)
            return c_notFound;
        const std::string id = target.substr(start + c_query.size(), target.find('&') - start - c_query.size());
        const JsonValue price = {{"price_overview", {{"currency", "USD"}, {"final", 499}}}};
        return {200, WriteJson(JsonValue{{id, {{"success", true}, {"data", price}}}})};
    }

    const SOptions m_options;
    const CEventCalendar m_calendar{m_options.day, GetUTCTimeMilliseconds()};
    uint64_t m_lastOrder = 0;
    std::mutex m_answersLock;
    std::map<std::string, SHttpAnswer> m_answers;
    asio::io_context m_context;
    tcp::acceptor m_acceptor;
    std::thread m_thread;
};

COnlineService::COnlineService(SOptions options) : m_server(std::make_unique<CServer>(std::move(options)))
{
    m_url = m_server->GetUrl();
}

COnlineService::~COnlineService() = default;

void COnlineService::Answer(const std::string& path, int status, const std::string& body)
{
    m_server->SetAnswer(path, {status, body});
}
