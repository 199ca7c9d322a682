#pragma once

#include <deque>
#include <mutex>

#include "engine/core/log.h"
#include "engine/ui/control.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"

// What developers switch on inside the running game. They wait in the boot scene and stay for the whole run.
namespace Platform {

class RuntimeTools final : public Engine::Behaviour {
protected:
    void OnWake() override { Object().KeepAcrossScenes(); }
};

// The latest lines of the log, behind a small button that counts what went wrong.
class LogConsole final : public Engine::Behaviour {
public:
    static constexpr std::size_t MaxLines = 200;

    static LogConsole* Find();  // null when there is none
    bool IsPopupEnabled() const;
    void SetPopupEnabled(bool isEnabled);
    ~LogConsole() override;

private:
    void OnWake() override;
    void OnStep() override;
    void Render();

    FIELD(Engine::Button, _popupButton);
    FIELD(Engine::Text, _countText);
    FIELD(Engine::SceneObject, _window);
    FIELD(Engine::ScrollView, _scroll);
    FIELD(Engine::Text, _linesText);
    FIELD(Engine::Button, _clearButton);
    FIELD(Engine::Button, _closeButton);

    // Lines come from any thread, perhaps while this ends.
    struct Buffer {
        std::mutex Guard;
        std::deque<Engine::LogMessage> Lines;
        int Errors = 0;
    };
    const std::shared_ptr<Buffer> _buffer = std::make_shared<Buffer>();
    std::function<void()> _endListening;
    int _shownErrors = 0;
};

// Frames a second, how long they take, and the memory in use.
class PerformanceMonitor final : public Engine::Behaviour {
public:
    static constexpr float Period = 0.5f;  // seconds between two readings

    static PerformanceMonitor* Find();  // null when there is none
    bool IsOn() const { return Object().ActiveSelf(); }
    void SetOn(bool isOn) { Object().SetActive(isOn); }

private:
    void OnStep() override;

    FIELD(Engine::Text, _readingText);
    int _frames = 0;
    float _seconds = 0.0f;
    float _longest = 0.0f;
};

}
