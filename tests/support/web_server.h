#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/task.h"

namespace Testing {

struct WebCall {
    std::string Verb;
    std::string Path;
    std::map<std::string, std::string> Headers;  // in canonical case
    std::string Body;
};

struct WebReply {
    int Code = 200;
    std::string Body;
    std::map<std::string, std::string> Headers;
    // Bytes after which the connection breaks.
    std::size_t BreakAfter = std::string::npos;
    // Between the headers and each 64 KiB of the body.
    double PauseSeconds = 0.0;
};

// A real server on the loopback. The handler runs on the server's threads.
class WebServer {
public:
    explicit WebServer(std::function<WebReply(const WebCall&)> handler);
    ~WebServer();
    std::string Url(const std::string& path) const;
    std::vector<WebCall> Calls() const;

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

// As a server compresses a body.
std::string Gzip(const std::string& plain);

// Delivers what other threads have finished until the task has ended; gives up after ten seconds.
void WaitFor(const std::function<bool()>& condition);
template <class T>
const Engine::Task<T>& WaitFor(const Engine::Task<T>& task) {
    WaitFor([&task] { return task.IsFinished(); });
    return task;
}

}
