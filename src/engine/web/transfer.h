#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/task.h"
#include "engine/web/download_handler.h"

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

// Set before the sending, then only read.
struct Question {
    std::string Verb;
    std::string Url;
    std::map<std::string, std::string> Headers;
    std::string Body;
    double Timeout = 0.0;
    std::shared_ptr<DownloadHandler> Handler;
};

struct Transfer {
    Detail::Question Question;

    std::atomic<float> UploadProgress = 0.0f;
    std::atomic<float> DownloadProgress = 0.0f;
    std::atomic<bool> IsAborted = false;

    // Belongs to the transferring thread until the main thread has heard of the end.
    Detail::Answer Answer;

    // Main thread only.
    bool IsSent = false;
    bool IsDone = false;
};

// For http and https. Finishes when the transfer has ended in whatever way.
Task<> Carry(std::shared_ptr<Transfer> transfer);

}
