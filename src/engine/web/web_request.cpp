#include "engine/web/web_request.h"

#include <atomic>
#include <cctype>

#include "engine/core/file.h"
#include "engine/core/text.h"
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
void ReadLocalFile(Detail::Transfer& transfer) {
    Detail::Answer& answer = transfer.Answer;
    try {
        if (transfer.Verb != "GET" && transfer.Verb != "HEAD")
            throw NotSupportedException("a file can't be sent " + transfer.Verb);
        std::string content = ReadFile(transfer.Url.substr(Detail::FileScheme.size()));
        answer.Headers["Content-Length"] = std::to_string(content.size());
        if (transfer.Verb == "GET") answer.Data = std::move(content);
        answer.Code = 200;
    } catch (const std::exception& error) {
        answer.Error = error.what();
        answer.IsNetworkError = true;
    }
}

}

WebRequest::WebRequest(std::string verb, std::string url) : _transfer(std::make_shared<Detail::Transfer>()) {
    _transfer->Verb = std::move(verb);
    _transfer->Url = std::move(url);
}

const std::string& WebRequest::Verb() const {
    return _transfer->Verb;
}
const std::string& WebRequest::Url() const {
    return _transfer->Url;
}

void WebRequest::SetUrl(std::string url) {
    if (_transfer->IsSent) throw InvalidOperationException("The request has been sent already.");
    _transfer->Url = std::move(url);
}

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
    if (_transfer->IsSent) throw InvalidOperationException("The request has been sent already.");
    if (!IsToken(name)) throw ArgumentException("This is no name of a header.", "name");
    if (value.find_first_of(std::string_view("\r\n\0", 3)) != std::string_view::npos)
        throw ArgumentException("The value of the header " + std::string(name) + " has a line break.", "value");
    _transfer->Headers[CanonicalHeaderName(name)] = value;
}

void WebRequest::SetBody(std::string bytes) {
    if (_transfer->IsSent) throw InvalidOperationException("The request has been sent already.");
    _transfer->Body = std::move(bytes);
}

void WebRequest::SetTimeout(double seconds) {
    _transfer->Timeout = seconds;
}

Task<> WebRequest::Send() {
    if (_transfer->IsSent) throw InvalidOperationException("The request has been sent already.");
    _transfer->IsSent = true;
    std::function<void()> ended = [transfer = _transfer, sent = _sent] {
        transfer->IsDone = true;
        sent.Succeed();
    };
    if (_transfer->Url.starts_with(Detail::FileScheme)) {
        Workers::Run([transfer = _transfer] { ReadLocalFile(*transfer); }).OnFinished(std::move(ended));
    } else {
        Detail::StartTransfer(_transfer, std::move(ended));
    }
    return _sent.Task();
}

bool WebRequest::HasBody() const {
    return !_transfer->Body.empty();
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
const std::string& WebRequest::Error() const {
    return Answer().Error;
}
bool WebRequest::IsHttpError() const {
    return Code() >= 400;
}
bool WebRequest::IsNetworkError() const {
    return Answer().IsNetworkError;
}
bool WebRequest::IsSuccess() const {
    return Code() >= 200 && Code() < 300 && !IsNetworkError();
}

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
    const auto known = special.find(canonical);
    return known == special.end() ? canonical : std::string(known->second);
}

}
