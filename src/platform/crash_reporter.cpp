/*
 * Records trouble in two ways. Logged errors go through a listener into errors.jsonl while the
 * program runs; a crash goes through a signal handler into a text file of its own. Both carry the
 * same facts, such as version and user. Each change of a fact also renews a prepared text in a
 * fixed buffer, because the handler can't build one itself. Start names the crash file before it
 * installs the handlers.
 */
#include "platform/crash_reporter.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <mutex>

#include "engine/core/clock.h"
#include "engine/core/error.h"
#include "engine/core/json.h"
#include "engine/core/signal_stack.h"
#include "platform/event_file.h"

using namespace Engine;

namespace Platform {

namespace {

// What the program writes with its last breath: prepared ahead, because then nothing may be allocated any more.
char crashFile[1024];
// The facts as one line of JSON with its line break, ready to be written as it is.
char crashContext[2048];
// Filled by OnTerminate; after a plain signal it is empty and the cause stands alone.
char crashReason[1024];

template <std::size_t Size>
void Keep(char (&buffer)[Size], const std::string& text) {
    // Longer text is cut. The last byte is never written and the buffers start as zeros, so the
    // text always ends.
    std::strncpy(buffer, text.c_str(), Size - 1);
}

void WriteLast(int file, const char* text) {
    // A failed write can't be helped at this point; the variable just takes the result that the
    // compiler wants used.
    [[maybe_unused]] const ssize_t ignored = ::write(file, text, std::strlen(text));
}

// Uses the prepared buffers and plain system calls, as the heap may be broken or locked. The order
// is facts, cause, reason, then the call stack.
void OnSignal(int signal) {
    const int file = ::open(crashFile, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file >= 0) {
        WriteLast(file, crashContext);
        WriteLast(file, signal == SIGABRT   ? "aborted: "
                        : signal == SIGSEGV ? "no such memory "
                        : signal == SIGBUS  ? "bus error "
                        : signal == SIGFPE  ? "arithmetic error "
                                            : "illegal instruction ");
        WriteLast(file, crashReason);
        WriteLast(file, "\n");
        // At most 64 frames fit. The symbols go straight to the file, since backtrace_symbols
        // would allocate its result.
        void* frames[64];
        ::backtrace_symbols_fd(frames, ::backtrace(frames, 64), file);
        ::close(file);
    }
    // The handler is gone by now: the program ends the way it would have ended.
    ::raise(signal);
}

// Keeps the exception's kind and message, then aborts; SIGABRT brings OnSignal, which writes
// "aborted: " and this reason.
[[noreturn]] void OnTerminate() {
    const ErrorText error = Describe(std::current_exception());
    Keep(crashReason, error.Kind + ": " + error.Message);
    std::abort();
}

void CatchCrashes() {
    // A handler for a stack overflow can't run on the full stack. SA_ONSTACK below makes it use
    // the thread's alternate stack, which has to last as long as the handlers do.
    static const SignalStack forMainThread;
    // The first call loads a library, which must not happen inside a handler.
    void* frame = nullptr;
    ::backtrace(&frame, 1);
    struct sigaction action = {};
    action.sa_handler = OnSignal;
    // SA_RESETHAND restores the default action on entry, and SA_NODEFER leaves the signal
    // unblocked, so the raise at the handler's end takes effect at once.
    action.sa_flags = SA_RESETHAND | SA_NODEFER | SA_ONSTACK;
    ::sigaction(SIGABRT, &action, nullptr);
#if !__has_feature(address_sanitizer)
    // The address sanitizer reports these signals itself, so in such a build they are left to it.
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL})
        ::sigaction(signal, &action, nullptr);
#endif
    std::set_terminate(OnTerminate);
}

}

// Shared with the log listener, so it stays alive while a message is being handled even if the
// reporter goes.
struct FileCrashReporter::Data {
    explicit Data(std::filesystem::path folder) : Folder(std::move(folder)), Errors(Folder / "errors.jsonl") {}

    // Copies the facts under the lock, so the caller can turn them into JSON without holding it.
    AnyMap Context() {
        const std::lock_guard lock(Guard);
        AnyMap context;
        for (const auto& [name, value] : Facts)
            context.emplace_back(name, Any(value));
        return context;
    }
    void Set(const std::string& name, const std::string& value) {
        {
            // The lock ends with this block, because Context takes it again and a std::mutex
            // locked twice by one thread would deadlock.
            const std::lock_guard lock(Guard);
            Facts[name] = value;
        }
        Keep(crashContext, ToJson(Any(Context())) + "\n");
    }

    // Stands before Errors, whose path is built from it; members are initialised in the order of
    // their declaration.
    const std::filesystem::path Folder;
    EventFile Errors;
    std::mutex Guard;
    std::map<std::string, std::string> Facts;
    std::function<void()> EndListening;
};

FileCrashReporter::FileCrashReporter(std::filesystem::path folder) : _data(std::make_shared<Data>(std::move(folder))) {}

FileCrashReporter::~FileCrashReporter() {
    // Empty when Start was never called. The signal handlers remain installed after this.
    if (_data->EndListening) _data->EndListening();
}

void FileCrashReporter::Start(const std::string& version, const std::string& releaseStage) {
    // A second start changes nothing, not even the version.
    if (_data->EndListening) return;
    std::error_code error;
    // With an error code this doesn't throw, so a folder that can't be made doesn't stop the game
    // from starting.
    std::filesystem::create_directories(_data->Folder, error);
    // The time in milliseconds gives each run a file of its own, which appears when there is a
    // crash.
    Keep(crashFile,
         (_data->Folder / ("crash-" + std::to_string(Clock::UtcNow().UnixMilliseconds()) + ".txt")).string());
    _data->Set("version", version);
    _data->Set("releaseStage", releaseStage);
    CatchCrashes();
    // Captures the data and not the reporter, which may be gone before the listener is.
    _data->EndListening = Log::Listen([data = _data](const LogMessage& message) {
        // Messages below an error are passed over, and so are errors logged while Unreported is
        // on.
        if (message.Type < LogType::Error || Unreported::IsOn()) return;
        AnyMap members = data->Context();
        members.emplace_back("message", Any(message.Text));
        data->Errors.Write("error", std::move(members));
    });
}

void FileCrashReporter::SetUser(const std::string& id, const std::string& email, const std::string& name) {
    _data->Set("userId", id);
    if (!email.empty()) _data->Set("userEmail", email);
    if (!name.empty()) _data->Set("userName", name);
}

void FileCrashReporter::SetFeatureFlag(const std::string& name, const std::string& variant) {
    // The prefix keeps a flag called "version" from replacing the fact of that name.
    _data->Set("flag." + name, variant);
}

}
