#pragma once

#include <optional>
#include <string>

namespace Engine {

// What becomes of the bytes that arrive, when they aren't wanted as they are. An error in it ends the request as a
// network error.
class DownloadHandler {
public:
    virtual ~DownloadHandler() = default;
    // On a worker thread, before anything is sent: the bytes, when they are at hand already.
    virtual std::optional<std::string> Find() { return {}; }
    // On a worker thread, once all bytes have come with a good answer. What it leaves in the text stays readable.
    virtual void Decode(std::string& bytes) = 0;
    // Then on the main thread.
    virtual void Finish() {}
    // For logs: "Texture(64x64)"; empty while there is nothing.
    virtual std::string Description() const = 0;
};

}
