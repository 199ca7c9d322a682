/*
 * Runs an HTTP server on the loopback for tests, and holds two helpers that pack a body and wait
 * for other threads. The constructor binds a free port and listens on a thread of its own; each
 * request then goes through Answer, which notes the call, asks the test's handler and turns its
 * reply into a response. Data holds what the test's thread and the server's threads share: the
 * list of calls stands behind a mutex, and an atomic flag tells running answers that the server is
 * ending.
 */
#include "support/web_server.h"

#include <httplib.h>
#include <zlib.h>

#include <chrono>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "engine/core/worker.h"
#include "engine/web/web_request.h"

namespace Testing {

struct WebServer::Data {
    httplib::Server Server;
    std::thread Thread;
    int Port = 0;
    std::atomic<bool> IsEnding = false;
    std::mutex Guard;
    std::vector<WebCall> Calls;

    // Sleeps in steps of 10 ms, so half a second is about fifty steps, and a server that is ending
    // needn't sit out a long pause.
    void Pause(double seconds) const {
        for (double passed = 0.0; passed < seconds && !IsEnding; passed += 0.01)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }

    void Answer(const httplib::Request& request, httplib::Response& response,
                const std::function<WebReply(const WebCall&)>& handler) {
        WebCall call{request.method, request.path, {}, request.body};
        for (const auto& [name, value] : request.headers)
            call.Headers[Engine::CanonicalHeaderName(name)] = value;
        {
            // The call is noted before the handler runs, so Calls() has it even while the reply is
            // pending. The lock ends first, so a handler may itself ask for Calls().
            const std::lock_guard lock(Guard);
            Calls.push_back(call);
        }
        const WebReply reply = handler(call);
        response.status = reply.Code;
        for (const auto& [name, value] : reply.Headers)
            response.set_header(name, value);
        const auto type = reply.Headers.find("Content-Type");
        const std::string contentType = type == reply.Headers.end() ? "application/octet-stream" : type->second;
        // Without a body there is no provider, so BreakAfter and PauseSeconds have no effect.
        if (reply.Body.empty()) return;
        // set_content_provider adds the type again, and the header would be sent twice.
        response.headers.erase("Content-Type");
        // The provider runs after Answer has returned, hence its own copy of the reply.
        response.set_content_provider(reply.Body.size(), contentType.c_str(),
                                      [this, reply](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
                                          Pause(reply.PauseSeconds);
                                          // With BreakAfter at 100000 and a longer body, the
                                          // pieces are 65536 and 34464 bytes; the third call
                                          // starts at 100000 and returns false, which breaks the
                                          // connection.
                                          const std::size_t piece =
                                              std::min({length, std::size_t(64 * 1024), reply.BreakAfter - offset});
                                          if (offset >= reply.BreakAfter || IsEnding) return false;
                                          return sink.write(reply.Body.data() + offset, piece);
                                      });
    }
};

WebServer::WebServer(std::function<WebReply(const WebCall&)> handler) : _data(std::make_unique<Data>()) {
    const auto answer = [this, handler](const httplib::Request& request, httplib::Response& response) {
        _data->Answer(request, response, handler);
    };
    _data->Server.Get(".*", answer);  // and HEAD
    _data->Server.Post(".*", answer);
    _data->Server.Put(".*", answer);
    _data->Server.Patch(".*", answer);
    _data->Server.Delete(".*", answer);
    _data->Server.set_keep_alive_max_count(1);
    _data->Port = _data->Server.bind_to_any_port("127.0.0.1");
    _data->Thread = std::thread([this] { _data->Server.listen_after_bind(); });
    // Whoever has a WebServer can send requests at once, and the destructor's stop() meets a
    // server that runs.
    while (!_data->Server.is_running())
        std::this_thread::yield();
}

WebServer::~WebServer() {
    // Set before stop() so that pauses end early; the thread must be joined before Data goes.
    _data->IsEnding = true;
    _data->Server.stop();
    _data->Thread.join();
}

std::string WebServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(_data->Port) + path;
}

std::vector<WebCall> WebServer::Calls() const {
    const std::lock_guard lock(_data->Guard);
    return _data->Calls;
}

std::string Gzip(const std::string& plain) {
    z_stream stream{};
    // 15 is the largest window, and 16 more asks zlib for a gzip header and trailer.
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    // deflateBound is the most the packed text can take, so a single deflate with Z_FINISH is
    // enough.
    std::string packed(deflateBound(&stream, plain.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(plain.data()));
    stream.avail_in = uInt(plain.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

void WaitFor(const std::function<bool()>& condition) {
    const auto start = std::chrono::steady_clock::now();
    while (!condition()) {
        Engine::Workers::Deliver();
        if (std::chrono::steady_clock::now() - start > std::chrono::seconds(10))
            throw std::runtime_error("waited for ten seconds in vain");
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

}
