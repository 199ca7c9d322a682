#pragma once

#include <functional>

#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "platform/system_screen.h"

namespace Platform {

struct DialogContent {
    std::string Title;
    std::string Message;
    std::string Detail;  // larger, below the message: a price
    std::string Accept = "OK";
    std::string Cancel;  // empty: a notice that can only be accepted
};

class SystemDialog final : public SystemScreen {
public:
    // Answers exactly once, whatever becomes of the dialog.
    static void Open(const DialogContent& content, std::function<void(bool isAccepted)> answered = {});

private:
    void OnWake() override;
    void OnBack() override { Answer(false); }
    void OnDestroy() override;
    void Answer(bool isAccepted);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _messageText);
    FIELD(Engine::Text, _detailText);
    FIELD(Engine::Button, _acceptButton);
    FIELD(Engine::Text, _acceptText);
    FIELD(Engine::Button, _cancelButton);
    FIELD(Engine::Text, _cancelText);
    std::function<void(bool)> _answered;
};

}
