/*
 * Carries http and https requests with libcurl on one thread of its own. Carry wraps a Transfer in
 * a Running and queues it; the thread takes it from there, lets Running set up its curl handle and
 * drives all handles through one multi handle. Curl's callbacks fill in the answer and the
 * progress as bytes come. The answer is completed before the callback goes to the main thread,
 * which may read it from then on.
 */
#include "engine/web/transfer.h"

#include <curl/curl.h>

#include <list>
#include <mutex>
#include <thread>

#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "engine/web/web_request.h"

namespace Engine::Detail {

namespace {

// Seconds without a byte after which nobody answers any more. A slow but steady transfer may take its time.
constexpr long Patience = 30;
// Of one answer, unpacked.
constexpr std::size_t MostBytes = 64 << 20;

// One request on its way.
class Running {
public:
    Running(std::shared_ptr<Transfer> transfer, std::function<void()> ended)
        : _transfer(std::move(transfer)), _ended(std::move(ended)) {}
    // Curl keeps the address of this object and of its error buffer, so it must never move.
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;
    // Curl doesn't copy the header list, so the list has to last as long as the transfer. Both
    // calls accept null, as when the request never began.
    ~Running() {
        curl_slist_free_all(_headers);
        curl_easy_cleanup(_easy);
    }

    CURL* Begin() {
        _easy = curl_easy_init();
        curl_easy_setopt(_easy, CURLOPT_PRIVATE, this);
        curl_easy_setopt(_easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(_easy, CURLOPT_ERRORBUFFER, _error);
        // Curl counts in milliseconds: 1.5 seconds give 1500, and 0 sets no limit.
        curl_easy_setopt(_easy, CURLOPT_TIMEOUT_MS, long(_transfer->Question.Timeout * 1000.0));
        curl_easy_setopt(_easy, CURLOPT_CONNECTTIMEOUT, Patience);
        // Nobody waits for a name server that doesn't answer.
        curl_easy_setopt(_easy, CURLOPT_QUICK_EXIT, 1L);
        curl_easy_setopt(_easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(_easy, CURLOPT_LOW_SPEED_TIME, Patience);
        SetAddress();
        SetVerb();
        SetHeaders();
        curl_easy_setopt(_easy, CURLOPT_WRITEFUNCTION, &Running::OnData);
        curl_easy_setopt(_easy, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(_easy, CURLOPT_HEADERFUNCTION, &Running::OnHeader);
        curl_easy_setopt(_easy, CURLOPT_HEADERDATA, this);
        // Without this curl never calls OnProgress, and an abort would go unnoticed.
        curl_easy_setopt(_easy, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(_easy, CURLOPT_XFERINFOFUNCTION, &Running::OnProgress);
        curl_easy_setopt(_easy, CURLOPT_XFERINFODATA, this);
        return _easy;
    }

    // Hands the callback out: what it holds belongs to the main thread, here it is only carried.
    std::function<void()> End(CURLcode result) {
        Answer& answer = _transfer->Answer;
        long code = 0;
        curl_easy_getinfo(_easy, CURLINFO_RESPONSE_CODE, &code);
        answer.Code = int(code);
        // A code can be there although the transfer failed, as when the connection breaks after
        // the headers. When no answer came it is 0.
        if (result != CURLE_OK) {
            answer.IsNetworkError = true;
            // The message about the size goes first, since curl would only speak of a failed
            // write. Then comes curl's detailed text if it left one, else its general one.
            answer.Error = _isTooLarge ? "The answer is too large." : _error[0] ? _error : curl_easy_strerror(result);
        } else if (code >= 400) {
            answer.Error = _status;
        }
        return std::move(_ended);
    }

private:
    void SetAddress() {
        // What may not stand in an address, such as a blank, is escaped; the rest stays as it was given.
        std::string url;
        for (const char letter : _transfer->Question.Url) {
            const auto byte = static_cast<unsigned char>(letter);
            // A blank (0x20) becomes %20 and the byte 0xC3 becomes %C3. A percent sign passes, so
            // what is escaped already isn't escaped twice.
            if (byte > 0x20 && byte < 0x7f) {
                url += letter;
            } else {
                url += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
            }
        }
        curl_easy_setopt(_easy, CURLOPT_URL, url.c_str());
        curl_easy_setopt(_easy, CURLOPT_PROTOCOLS_STR, "http,https");
        // A redirect to another scheme, such as a local file, is refused by curl.
        curl_easy_setopt(_easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(_easy, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(_easy, CURLOPT_MAXREDIRS, 20L);
    }

    // HEAD goes without a body, even if one was set. Any other verb with a body is set up as a
    // POST and then renamed, and so are PUT and PATCH without one, which send a length of 0.
    // DELETE without a body only changes the name.
    void SetVerb() {
        const std::string& verb = _transfer->Question.Verb;
        if (verb == "HEAD") {
            curl_easy_setopt(_easy, CURLOPT_NOBODY, 1L);
            return;
        }
        if (!_transfer->Question.Body.empty() || verb == "POST" || verb == "PUT" || verb == "PATCH") {
            curl_easy_setopt(_easy, CURLOPT_POST, 1L);
            curl_easy_setopt(_easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(_transfer->Question.Body.size()));
            // Curl keeps this pointer and copies nothing; the body lives in the transfer, which
            // this object holds until the end.
            curl_easy_setopt(_easy, CURLOPT_POSTFIELDS, _transfer->Question.Body.c_str());
            if (verb != "POST") curl_easy_setopt(_easy, CURLOPT_CUSTOMREQUEST, verb.c_str());
        } else if (verb != "GET") {
            curl_easy_setopt(_easy, CURLOPT_CUSTOMREQUEST, verb.c_str());
        }
    }

    void SetHeaders() {
        const auto add = [this](const std::string& line) { _headers = curl_slist_append(_headers, line.c_str()); };
        // No waiting for a go-ahead, and no form type that nobody asked for.
        add("Expect:");
        if (!_transfer->Question.Headers.contains("Content-Type")) add("Content-Type:");
        // The length of what HEAD asks about is that of the plain content.
        std::string encoding = _transfer->Question.Verb == "HEAD" ? "" : "gzip, deflate";
        for (const auto& [name, value] : _transfer->Question.Headers) {
            // This goes through curl's own option, which also makes curl unpack the answer; as a
            // plain header line it would leave the bytes packed.
            if (name == "Accept-Encoding") {
                encoding = value;
            } else {
                // An empty value is sent as such with a semicolon; with a colon it would take the header out.
                add(value.empty() ? name + ";" : name + ": " + value);
            }
        }
        if (!encoding.empty()) curl_easy_setopt(_easy, CURLOPT_ACCEPT_ENCODING, encoding.c_str());
        curl_easy_setopt(_easy, CURLOPT_HTTPHEADER, _headers);
    }

    static std::size_t OnData(char* data, std::size_t size, std::size_t count, void* running) {
        Running& self = *static_cast<Running*>(running);
        std::string& received = self._transfer->Answer.Data;
        // A small packed answer can hide one that fills the memory.
        if (received.size() + size * count > MostBytes) {
            received = {};
            self._isTooLarge = true;
            // Taking fewer bytes than were offered makes curl end the transfer with an error,
            // which End then reports.
            return 0;
        }
        received.append(data, size * count);
        return size * count;
    }

    static std::size_t OnHeader(char* data, std::size_t size, std::size_t count, void* running) {
        Running& self = *static_cast<Running*>(running);
        const std::string_view line = Trim({data, size * count});
        auto& headers = self._transfer->Answer.Headers;
        if (line.starts_with("HTTP/")) {
            // Another answer: a redirect's target, or the one after a "100 Continue".
            headers.clear();
            self._status = line;
        } else if (const std::size_t colon = line.find(':'); colon != std::string_view::npos) {
            // A name that comes twice has its values joined: "a" and then "b" give "a, b". Only
            // the first colon splits, so a value may hold more of them. The blank line after the
            // headers has none and is passed over.
            const auto [entry, isNew] = headers.emplace(CanonicalHeaderName(line.substr(0, colon)), "");
            if (!isNew) entry->second += ", ";
            entry->second += Trim(line.substr(colon + 1));
        }
        return size * count;
    }

    static int OnProgress(void* running, curl_off_t downTotal, curl_off_t down, curl_off_t upTotal, curl_off_t up) {
        Transfer& transfer = *static_cast<Running*>(running)->_transfer;
        // A total of 0 means that the length isn't known; the progress then stays where it was.
        if (downTotal > 0) transfer.DownloadProgress = float(double(down) / double(downTotal));
        if (upTotal > 0) transfer.UploadProgress = float(double(up) / double(upTotal));
        // Anything but 0 makes curl stop this transfer with an error.
        return transfer.IsAborted ? 1 : 0;
    }

    std::shared_ptr<Transfer> _transfer;
    std::function<void()> _ended;
    CURL* _easy = nullptr;
    curl_slist* _headers = nullptr;
    std::string _status;
    char _error[CURL_ERROR_SIZE] = {};
    bool _isTooLarge = false;
};

// All transfers share one thread, so that slow servers never keep the workers from files and pictures.
class Transfers {
public:
    static Transfers& Instance() {
        static Transfers transfers;
        return transfers;
    }

    void Start(std::unique_ptr<Running> running) {
        {
            const std::lock_guard lock(_guard);
            _fresh.push_back(std::move(running));
        }
        // Comes after the push, so that the thread, roused from its wait in Run, finds the new
        // request.
        curl_multi_wakeup(_multi);
    }

private:
    Transfers() {
        // Makes the queue to the main thread first: it has to outlive this thread.
        Workers::CallOnMain([] {});
        curl_global_init(CURL_GLOBAL_DEFAULT);
        _multi = curl_multi_init();
        _thread = std::thread([this] { Run(); });
    }
    // The thread is joined before anything it uses is taken down, and the easy handles go before
    // the multi handle. Transfers still on their way are dropped without calling back.
    ~Transfers() {
        _isEnding = true;
        curl_multi_wakeup(_multi);
        _thread.join();
        _running.clear();
        curl_multi_cleanup(_multi);
        curl_global_cleanup();
    }

    void Run() {
        while (!_isEnding) {
            TakeFresh();
            int left = 0;
            curl_multi_perform(_multi, &left);
            int messages = 0;
            while (const CURLMsg* message = curl_multi_info_read(_multi, &messages))
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            // Returns early on network activity or a wake-up; a second is only the longest wait.
            curl_multi_poll(_multi, nullptr, 0, 1000, nullptr);
        }
        for (const auto& running : _running)
            curl_multi_remove_handle(_multi, running.first);
    }

    void TakeFresh() {
        std::vector<std::unique_ptr<Running>> fresh;
        {
            const std::lock_guard lock(_guard);
            // The lock covers just the swap, so Start doesn't wait while handles are being set up.
            fresh.swap(_fresh);
        }
        for (std::unique_ptr<Running>& running : fresh) {
            CURL* easy = running->Begin();
            _running.emplace(easy, std::move(running));
            curl_multi_add_handle(_multi, easy);
        }
    }

    // The easy handle must leave the multi handle before the erase frees it. The callback is moved
    // out first, so it is not destroyed on this thread.
    void End(CURL* easy, CURLcode result) {
        curl_multi_remove_handle(_multi, easy);
        const auto running = _running.find(easy);
        Workers::CallOnMain(running->second->End(result));
        _running.erase(running);
    }

    CURLM* _multi = nullptr;
    std::atomic<bool> _isEnding = false;
    std::mutex _guard;
    std::vector<std::unique_ptr<Running>> _fresh;
    std::map<CURL*, std::unique_ptr<Running>> _running;
    std::thread _thread;
};

}

// The task succeeds even when the transfer failed: how it went stands in the answer.
Task<> Carry(std::shared_ptr<Transfer> transfer) {
    const Completion<> ended;
    Transfers::Instance().Start(std::make_unique<Running>(std::move(transfer), [ended] { ended.Succeed(); }));
    return ended.Task();
}

}
