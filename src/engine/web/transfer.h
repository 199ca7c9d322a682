#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

// Between a web request and the thread that carries it out.
namespace Engine::Detail {

inline constexpr std::string_view FileScheme = "file://";

struct Answer {
    int Code = 0;
    std::map<std::string, std::string> Headers;
    std::string Data;
    std::string Error;
    bool IsNetworkError = false;
};

struct Transfer {
    // Set before the sending, then only read.
    std::string Verb;
    std::string Url;
    std::map<std::string, std::string> Headers;
    std::string Body;
    double Timeout = 30.0;

    std::atomic<float> UploadProgress = 0.0f;
    std::atomic<float> DownloadProgress = 0.0f;
    std::atomic<bool> IsAborted = false;

    // Belongs to the transferring thread until the main thread has heard of the end.
    Detail::Answer Answer;

    // Main thread only.
    bool IsSent = false;
    bool IsDone = false;
};

// Calls back on the main thread when the transfer has ended in whatever way.
void StartTransfer(std::shared_ptr<Transfer> transfer, std::function<void()> ended);

}
