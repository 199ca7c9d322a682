/*
 * Runs the developers' log window and the performance reading inside the game. Log lines arrive
 * through a listener that fills a locked buffer, perhaps on other threads, and never touches the
 * interface; the console reads that buffer in OnStep for the error count and in Render for the
 * lines. The performance monitor works by itself and sums up frames until a period is full.
 */
#include "platform/runtime_tools.h"

#include <unistd.h>

#include <fstream>

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"

namespace Platform {

BEHAVIOUR(RuntimeTools)
BEHAVIOUR(LogConsole)
BEHAVIOUR(PerformanceMonitor)

namespace {

template <class T>
T* FindTool() {
    const std::vector<T*> found = Engine::FindEverywhere<T>(true);
    return found.empty() ? nullptr : found.front();
}

constexpr std::string_view ColorOf(Engine::LogType type) {
    return type >= Engine::LogType::Error ? "#FF8177" : type == Engine::LogType::Warning ? "#FFD25A" : "#FFFFFF";
}

// Of this process, in MB.
int UsedMemory() {
    std::int64_t total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    // The file counts in pages: 51200 of 4096 bytes make 200 MB, as the shift by 20 divides by
    // 1048576. If it can't be opened, both numbers stay 0 and so does the result.
    return int(resident * ::sysconf(_SC_PAGESIZE) >> 20);
}

}

LogConsole* LogConsole::Find() {
    return FindTool<LogConsole>();
}
PerformanceMonitor* PerformanceMonitor::Find() {
    return FindTool<PerformanceMonitor>();
}

LogConsole::~LogConsole() {
    // Empty when the console never woke.
    if (_endListening) _endListening();
}

void LogConsole::OnWake() {
    _window->SetActive(false);
    _popupButton->ClickListener().Subscribe(*this, [this] {
        _window->SetActive(true);
        Render();
    });
    _closeButton->ClickListener().Subscribe(*this, [this] { _window->SetActive(false); });
    _clearButton->ClickListener().Subscribe(*this, [this] {
        {
            const std::lock_guard lock(_buffer->Guard);
            _buffer->Lines.clear();
            _buffer->Errors = 0;
        }
        Render();
    });
    // The listener holds the buffer, not the console, so a line that arrives while the console is
    // being destroyed still finds a living buffer.
    _endListening = Engine::Log::Listen([buffer = _buffer](const Engine::LogMessage& message) {
        const std::lock_guard lock(buffer->Guard);
        buffer->Lines.push_back(message);
        // Errors isn't lowered when an old line drops out, so it can exceed the errors still
        // listed.
        if (buffer->Lines.size() > MaxLines) buffer->Lines.pop_front();
        if (message.Type >= Engine::LogType::Error) ++buffer->Errors;
    });
}

bool LogConsole::IsPopupEnabled() const {
    return Object().ActiveSelf() && _popupButton->Object().ActiveSelf();
}

void LogConsole::SetPopupEnabled(bool isEnabled) {
    if (isEnabled) Object().SetActive(true);
    _popupButton->Object().SetActive(isEnabled);
    if (!isEnabled) _window->SetActive(false);
}

void LogConsole::OnStep() {
    // Copies the count under the lock and sets the text outside it, and then just when the count
    // has changed.
    const int errors = [this] {
        const std::lock_guard lock(_buffer->Guard);
        return _buffer->Errors;
    }();
    if (std::exchange(_shownErrors, errors) != errors) _countText->SetText(std::to_string(errors));
}

// What is shown stands still until the window is opened again.
void LogConsole::Render() {
    std::string text;
    {
        const std::lock_guard lock(_buffer->Guard);
        for (const Engine::LogMessage& line : _buffer->Lines)
            text +=
                Engine::Format("<color={0}>{1}</color>\n", ColorOf(line.Type), Engine::FirstLetters(line.Text, 400));
    }
    _linesText->SetText(std::move(text));
    _scroll->SetNormalizedPosition({0.0f, 0.0f});
}

void PerformanceMonitor::OnStep() {
    const float frame = Engine::Time::UnscaledDelta();
    ++_frames;
    _seconds += frame;
    _longest = std::max(_longest, frame);
    if (_seconds < Period) return;
    // 30 frames in 0.5 s read as 60 fps; a longest frame of 0.021 s reads as 21 ms.
    _readingText->SetText(Engine::Format("{0:F0} fps   {1:0.#} ms   {2} MB", float(_frames) / _seconds,
                                         _longest * 1000.0f, UsedMemory()));
    _frames = 0;
    _seconds = _longest = 0.0f;
}

}
