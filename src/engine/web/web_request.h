#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/task.h"

namespace Engine {

class DownloadHandler;

namespace Detail {
struct Transfer;
struct Answer;
}

// One request to an http, https or file address. Made, sent and read on the main thread; the transfer itself runs
// beside it.
//
//   WebRequest request("GET", "https://example.org/params.json");
//   request.SetHeader("Accept", "application/json");
//   co_await request.Send();
//   if (request.IsSuccess()) Use(request.Data());
class WebRequest {
public:
    using Headers = std::map<std::string, std::string>;

    WebRequest(std::string verb, std::string url);
    ~WebRequest() { Dispose(); }
    WebRequest(const WebRequest&) = delete;
    WebRequest& operator=(const WebRequest&) = delete;

    const std::string& Verb() const;
    // As it was asked for; a redirect doesn't change it.
    const std::string& Url() const;

    // --- until it is sent
    void SetUrl(std::string url);
    // Replaces an earlier value. Raises an argument error for what could smuggle in another header.
    void SetHeader(std::string_view name, std::string_view value);
    void SetBody(std::string bytes);
    // Sees the bytes of a good answer.
    void SetHandler(std::shared_ptr<DownloadHandler> handler);
    // Of the whole request; 0, as at first, sets no limit. A server that is silent for 30 seconds is given up anyway.
    void SetTimeout(double seconds);

    // Finishes when the transfer has ended, well or not; canceled when it is disposed of before.
    Task<> Send();
    // Forgets the answer: the same request can be changed and sent again.
    void Rewind();

    bool HasBody() const;
    DownloadHandler* Handler() const;  // null without one
    bool IsDone() const;
    float UploadProgress() const;  // 0 to 1
    float DownloadProgress() const;

    // --- once it is done
    int Code() const;  // 0 when no answer came; 200 for a file that was read
    // Names in canonical case: "Content-Length", "ETag".
    const Headers& ResponseHeaders() const;
    const std::string& Data() const;   // decoded, when it came compressed
    std::string TakeData();            // the same, and leaves it empty
    const std::string& Error() const;  // empty when all went well
    bool IsHttpError() const;          // the server answered with 400 or more
    bool IsNetworkError() const;       // no whole answer: no connection, time-out, a missing file
    bool IsSuccess() const;            // 200 to 299 and no error

    // Ends a running transfer and lets go of what arrived.
    void Dispose();

private:
    Detail::Transfer& Unsent();
    const Detail::Answer& Answer() const;

    std::shared_ptr<Detail::Transfer> _transfer;
    Completion<> _sent;
};

// "content-length" gives "Content-Length", "etag" gives "ETag".
std::string CanonicalHeaderName(std::string_view name);

}
