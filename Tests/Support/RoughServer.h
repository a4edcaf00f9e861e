/*
 * Two small servers on the loopback address for testing an HTTP client against bad behaviour. The
 * first runs one thread over an io_context: each accepted connection reads one request, chooses
 * its answer by the path and lives as long as some handler or the waiting list holds it. The
 * second serves a single client over TLS with a certificate it signs itself, and notes whether
 * that client went on to send data. Both start in their constructors and join their threads in
 * their destructors.
 */
#pragma once

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>

// An HTTP server on this machine that behaves as badly as it is asked to:
//
//     /echo            the request itself, as it was received
//     /tagged          some headers in odd shapes
//     /status/404      this status
//     /redirect?to=X   sends on to X
//     /slow/200        answers after so many milliseconds
//     /meet/10         answers once so many such requests wait
//     /silent          accepts and never answers
//     /reset           hangs up
//     /half            hangs up in the middle of the body
//     /endless         never stops sending
//     /detour          the same, and sends on to /echo
//     /circle          sends on to itself
class CRoughServer
{
    using tcp = boost::asio::ip::tcp;
    using Error = boost::system::error_code;

public:
    CRoughServer()
    {
        // There must be work before the thread starts, since run returns as soon as the context
        // has none.
        Accept();
        m_thread = std::thread([this] { m_context.run(); });
    }
    ~CRoughServer()
    {
        // An accept is always pending, so run wouldn't end by itself. Without the stop, join would
        // wait for ever.
        m_context.stop();
        m_thread.join();
    }

    // The system picks the port, so it has to be asked of the acceptor.
    std::string GetUrl() const { return "http://127.0.0.1:" + std::to_string(m_acceptor.local_endpoint().port()); }

private:
    // One request and its answer. Each handler holds a shared pointer to the connection. When the
    // last one goes, the connection is destroyed and its socket closes, which is how it hangs up.
    struct SConnection : std::enable_shared_from_this<SConnection>
    {
        // The parameter hides the member and has been moved from by the time the timer is made,
        // hence this->socket.
        SConnection(tcp::socket socket, std::vector<std::shared_ptr<SConnection>>& waiting)
            : socket(std::move(socket)), timer(this->socket.get_executor()), waiting(waiting)
        {
        }

        void Read()
        {
            // The read may take in bytes behind the empty line. The handler's head counts only up
            // to the end of that line.
            boost::asio::async_read_until(socket, boost::asio::dynamic_buffer(request), "\r\n\r\n",
                                          [self = shared_from_this()](Error error, size_t head)
                                          {
                                              if (!error)
                                                  self->ReadBody(head);
                                          });
        }
        void ReadBody(size_t head)
        {
            constexpr std::string_view c_length = "Content-Length: ";
            // The name is matched with exactly this spelling. Without it, find gives npos, which
            // isn't less than head, so the body counts as empty. The same goes for a match that
            // lies in the body.
            const size_t length = request.find(c_length);
            const size_t size =
                length < head ? std::strtoul(request.c_str() + length + c_length.size(), nullptr, 10) : 0;
            // Asks only for what hasn't come yet: with a head of 100 bytes, a body of 20 and 108
            // bytes read, 12 are left. If all is there, the count is 0 and the handler follows
            // without more data.
            boost::asio::async_read(socket, boost::asio::dynamic_buffer(request),
                                    boost::asio::transfer_exactly(head + size - request.size()),
                                    [self = shared_from_this()](Error error, size_t)
                                    {
                                        if (!error)
                                            self->Respond();
                                    });
        }
        // A path without a branch, /reset among them, starts no operation. The last shared pointer
        // then goes with the handler, and the socket closes without an answer.
        void Respond()
        {
            // The path stands between the first two spaces, as in "GET /echo HTTP/1.1".
            const size_t start = request.find(' ') + 1;
            const std::string path = request.substr(start, request.find(' ', start) - start);
            if (path == "/echo")
                Send("200 OK", request);
            else if (path == "/tagged")
                Send("200 OK", "x", "ETag: \"ab\"\r\nX-Spaced:  one \tTWO \r\nnonsense\r\n");
            else if (path.starts_with("/status/"))
                Send(path.substr(8) + " Status", "");
            else if (path.starts_with("/redirect?to="))
                Send("302 Found", "", "Location: " + path.substr(13) + "\r\n");
            else if (path == "/circle")
                Send("302 Found", "", "Location: /circle\r\n");
            else if (path.starts_with("/slow/"))
            {
                timer.expires_after(std::chrono::milliseconds(std::atoi(path.c_str() + 6)));
                timer.async_wait([self = shared_from_this()](Error) { self->Send("200 OK", "late"); });
            }
            else if (path.starts_with("/meet/"))
            {
                // The list keeps the connection alive, as no operation is pending meanwhile. With
                // /meet/2 the first request returns below and the second answers both.
                waiting.push_back(shared_from_this());
                if (waiting.size() < std::strtoul(path.c_str() + 6, nullptr, 10))
                    return;
                // The list is emptied before the answers go out, so the next group counts from
                // zero.
                for (const auto& connection : std::exchange(waiting, {}))
                    connection->Send("200 OK", "met");
            }
            else if (path == "/silent") // until the other side gives up
                boost::asio::async_read(socket, boost::asio::dynamic_buffer(request),
                                        [self = shared_from_this()](Error, size_t) {});
            else if (path == "/half")
                Write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nhalf");
            else if (path == "/endless")
                WriteForEver("HTTP/1.1 200 OK\r\n\r\n", std::string(1 << 20, 'x'));
            else if (path == "/detour")
                WriteForEver("HTTP/1.1 302 Found\r\nLocation: /echo\r\nTransfer-Encoding: chunked\r\n\r\n",
                             "100000\r\n" + std::string(1 << 20, 'x') + "\r\n");
        }
        // Each line in headers must bring its own line end, since the empty line that ends the
        // head is added right behind them.
        void Send(const std::string& status, const std::string& body, const std::string& headers = {})
        {
            const std::string length = "Content-Length: " + std::to_string(body.size()) + "\r\n";
            Write("HTTP/1.1 " + status + "\r\nConnection: close\r\n" + length + headers + "\r\n" + body);
        }
        void Write(std::string bytes)
        {
            // async_write doesn't copy the bytes, so they are kept in a member until the handler
            // runs.
            answer = std::move(bytes);
            boost::asio::async_write(socket, boost::asio::buffer(answer),
                                     [self = shared_from_this()](Error error, size_t)
                                     {
                                         // Passes a copy of more, which stays for the next round.
                                         // The circle ends when a write fails, for instance
                                         // because the client has closed. With more empty, the
                                         // connection ends here.
                                         if (!error && !self->more.empty())
                                             self->Write(self->more);
                                     });
        }
        // more must be set before the first write, whose handler looks at it. In the chunked
        // answer the size 100000 is hexadecimal, 1048576 bytes, and has to match the 1 << 20
        // characters behind it.
        void WriteForEver(std::string start, std::string rest)
        {
            more = std::move(rest);
            Write(std::move(start));
        }

        tcp::socket socket;
        boost::asio::steady_timer timer;
        std::string request;
        std::string answer;
        std::string more; // sent again and again
        // The server's own list, shared by its connections. It needs no lock, since handlers run
        // on the one thread.
        std::vector<std::shared_ptr<SConnection>>& waiting;
    };

    // Each call takes one connection, so the handler calls it again, after an error too.
    void Accept()
    {
        m_acceptor.async_accept(
            [this](Error error, tcp::socket socket)
            {
                if (!error)
                    std::make_shared<SConnection>(std::move(socket), m_waiting)->Read();
                Accept();
            });
    }

    // Declared first and so destroyed last: the acceptor and the sockets of waiting connections
    // need it until they are gone. Handlers that were still pending are destroyed with it, and
    // their connections too.
    boost::asio::io_context m_context;
    tcp::acceptor m_acceptor{m_context, tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)};
    std::vector<std::shared_ptr<SConnection>> m_waiting; // for each other
    std::thread m_thread;
};

// An https server whose certificate nobody vouches for.
class CSelfMadeSecureServer
{
    using tcp = boost::asio::ip::tcp;

public:
    CSelfMadeSecureServer()
    {
        // P-256 is the elliptic curve of the key. Key and certificate are freed at the end of the
        // constructor, while the TLS context holds its own references.
        const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
        const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
        X509_set_pubkey(certificate.get(), key.get());
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
        // Valid from now on for 3600 seconds, an hour.
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
        X509_NAME* const name = X509_get_subject_name(certificate.get());
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("localhost"), -1, -1, 0);
        // Issuer and subject are the same, so the certificate leads to no authority that a client
        // could know.
        X509_set_issuer_name(certificate.get(), name);
        // The signature covers the fields above, so it has to come after them.
        X509_sign(certificate.get(), key.get(), EVP_sha256());
        SSL_CTX_use_certificate(m_secrets.native_handle(), certificate.get());
        SSL_CTX_use_PrivateKey(m_secrets.native_handle(), key.get());
        m_thread = std::thread([this] { Serve(); });
    }
    // Waits for Serve, which blocks in accept until a client connects. A test must therefore
    // connect once, or this doesn't return.
    ~CSelfMadeSecureServer() { m_thread.join(); }

    std::string GetUrl() const { return "https://localhost:" + std::to_string(m_acceptor.local_endpoint().port()); }

    // Whether the one client that came sent anything.
    bool WasTrusted() const { return m_trusted; }

private:
    void Serve()
    {
        boost::system::error_code error;
        boost::asio::ssl::stream<tcp::socket> stream(m_acceptor.accept(), m_secrets);
        stream.handshake(stream.server, error);
        char byte = 0;
        // A finished handshake isn't enough: at least one byte of data has to arrive as well.
        m_trusted = !error && stream.read_some(boost::asio::buffer(&byte, 1), error) > 0;
    }

    boost::asio::io_context m_context;
    boost::asio::ssl::context m_secrets{boost::asio::ssl::context::tls_server};
    tcp::acceptor m_acceptor{m_context, tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)};
    // Written by the server's thread and read by the test's. It stays false until Serve is
    // through, so an early look also gives false.
    std::atomic<bool> m_trusted = false;
    std::thread m_thread;
};
