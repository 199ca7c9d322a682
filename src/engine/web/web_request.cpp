/*
 * Holds a request and its answer in a Transfer that is shared with the work going on beside it.
 * Until Send, the setters fill in the question through Unsent, which refuses changes afterwards.
 * Send starts Complete, which waits for Transport to fetch and decode, then marks the transfer as
 * done. The getters show an empty answer until that mark is set, so the main thread doesn't read
 * what another thread may still be writing.
 */
#include "engine/web/web_request.h"

#include <atomic>
#include <cctype>

#include "engine/core/file.h"
#include "engine/core/worker.h"
#include "engine/web/transfer.h"

namespace Engine {

namespace {

const Detail::Answer noAnswer;

bool IsToken(std::string_view name) {
    return !name.empty() && std::ranges::all_of(name, [](unsigned char letter) {
        return std::isalnum(letter) || std::string_view("!#$%&'*+-.^_`|~").find(char(letter)) != std::string_view::npos;
    });
}

// Addresses of files hold the path as it is: nothing in it is escaped.
void ReadLocalFile(const Detail::Question& question, Detail::Answer& answer) {
    if (question.Verb != "GET" && question.Verb != "HEAD")
        throw NotSupportedException("a file doesn't understand " + question.Verb);
    // Cutting off the 7 characters of the scheme leaves the path. HEAD reads the whole file too,
    // as the length is taken from the content.
    std::string content = ReadFile(question.Url.substr(Detail::FileScheme.size()));
    answer.Headers["Content-Length"] = std::to_string(content.size());
    if (question.Verb == "GET") answer.Data = std::move(content);
    answer.Code = 200;
}

// The bytes come from the handler if it has them, else from a file or the network. Each piece of
// work captures the shared transfer, which therefore outlives a request that is disposed of.
Task<> Transport(std::shared_ptr<Detail::Transfer> transfer) {
    const Detail::Question& question = transfer->Question;
    Detail::Answer& answer = transfer->Answer;
    DownloadHandler* const handler = question.Handler.get();
    std::optional<std::string> known;
    if (handler) known = co_await Workers::Run([transfer] { return transfer->Question.Handler->Find(); });
    if (known) {
        answer.Code = 200;
        answer.Data = std::move(*known);
    } else if (question.Url.starts_with(Detail::FileScheme)) {
        co_await Workers::Run([transfer] { ReadLocalFile(transfer->Question, transfer->Answer); });
    } else {
        co_await Detail::Carry(transfer);
    }
    // An error page doesn't reach the handler; its bytes stay in the answer as they came.
    if (!handler || answer.Code >= 300 || answer.IsNetworkError) co_return;
    co_await Workers::Run([transfer] { transfer->Question.Handler->Decode(transfer->Answer.Data); });
    handler->Finish();
}

Task<> Complete(std::shared_ptr<Detail::Transfer> transfer, Completion<> sent) {
    const Task<> transport = Transport(transfer);
    co_await transport.Settled();
    if (transport.Failure()) {
        transfer->Answer.Error = Describe(transport.Failure()).Message;
        transfer->Answer.IsNetworkError = true;
    }
    // The order matters: the error is in place before the getters show the answer, and they show
    // it before whoever awaits Send goes on.
    transfer->IsDone = true;
    sent.Succeed();
}

}

WebRequest::WebRequest(std::string verb, std::string url) : _transfer(std::make_shared<Detail::Transfer>()) {
    _transfer->Question.Verb = std::move(verb);
    _transfer->Question.Url = std::move(url);
}

const std::string& WebRequest::Verb() const {
    return _transfer->Question.Verb;
}
const std::string& WebRequest::Url() const {
    return _transfer->Question.Url;
}

Detail::Transfer& WebRequest::Unsent() {
    if (_transfer->IsSent) throw InvalidOperationException("The request has been sent already.");
    return *_transfer;
}

void WebRequest::SetUrl(std::string url) {
    Unsent().Question.Url = std::move(url);
}

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    if (!IsToken(name)) throw ArgumentException("This is no name of a header.", "name");
    // The length is given because the text would otherwise end at its zero byte.
    if (value.find_first_of(std::string_view("\r\n\0", 3)) != std::string_view::npos)
        throw ArgumentException("The value of the header " + std::string(name) + " has a line break.", "value");
    Unsent().Question.Headers[CanonicalHeaderName(name)] = value;
}

void WebRequest::SetBody(std::string bytes) {
    Unsent().Question.Body = std::move(bytes);
}

void WebRequest::SetHandler(std::shared_ptr<DownloadHandler> handler) {
    Unsent().Question.Handler = std::move(handler);
}

void WebRequest::SetTimeout(double seconds) {
    Unsent().Question.Timeout = seconds;
}

Task<> WebRequest::Send() {
    Unsent().IsSent = true;
    // Complete gets its own hold on both, so it can finish after the request is gone. Callers
    // await _sent rather than Complete, which lets Dispose cancel them without waiting for the
    // transfer.
    Start(Complete(_transfer, _sent));
    return _sent.Task();
}

void WebRequest::Rewind() {
    Dispose();
    const Detail::Question question = _transfer->Question;
    // A fresh transfer, as an aborted one may still be in use on another thread. The handler is
    // carried over, not made anew.
    _transfer = std::make_shared<Detail::Transfer>();
    _transfer->Question = question;
    _sent = Completion<>();
}

bool WebRequest::HasBody() const {
    return !_transfer->Question.Body.empty();
}
DownloadHandler* WebRequest::Handler() const {
    return _transfer->Question.Handler.get();
}
bool WebRequest::IsDone() const {
    return _transfer->IsDone;
}
float WebRequest::UploadProgress() const {
    return IsDone() ? 1.0f : _transfer->UploadProgress.load();
}
float WebRequest::DownloadProgress() const {
    return IsDone() ? 1.0f : _transfer->DownloadProgress.load();
}

const Detail::Answer& WebRequest::Answer() const {
    return IsDone() ? _transfer->Answer : noAnswer;
}
int WebRequest::Code() const {
    return Answer().Code;
}
const WebRequest::Headers& WebRequest::ResponseHeaders() const {
    return Answer().Headers;
}
const std::string& WebRequest::Data() const {
    return Answer().Data;
}
std::string WebRequest::TakeData() {
    return IsDone() ? std::exchange(_transfer->Answer.Data, {}) : std::string();
}
const std::string& WebRequest::Error() const {
    return Answer().Error;
}
bool WebRequest::IsHttpError() const {
    return Code() >= 400;
}
bool WebRequest::IsNetworkError() const {
    return Answer().IsNetworkError;
}
// The code alone isn't enough: when Decode raises an error, it stays 200 while the network error
// is set.
bool WebRequest::IsSuccess() const {
    return Code() >= 200 && Code() < 300 && !IsNetworkError();
}

// After the end only the data is dropped; code, headers and error stay readable. Before it, the
// flag is noticed at curl's next progress call, while a file being read isn't interrupted.
void WebRequest::Dispose() {
    if (_transfer->IsDone) {
        _transfer->Answer.Data = {};
        return;
    }
    _transfer->IsAborted = true;
    _sent.Cancel();
}

std::string CanonicalHeaderName(std::string_view name) {
    static const std::map<std::string_view, std::string_view> special = {
        {"Etag", "ETag"}, {"Www-Authenticate", "WWW-Authenticate"}, {"Content-Md5", "Content-MD5"}};
    std::string canonical(name);
    bool isStart = true;
    for (char& letter : canonical) {
        letter = char(isStart ? std::toupper(static_cast<unsigned char>(letter))
                              : std::tolower(static_cast<unsigned char>(letter)));
        isStart = letter == '-';
    }
    // The keys are in the form the loop leaves: "content-md5" becomes "Content-Md5" and from that
    // "Content-MD5".
    const auto known = special.find(canonical);
    return known == special.end() ? canonical : std::string(known->second);
}

}
