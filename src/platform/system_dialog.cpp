/*
 * Fills a dialog from its content, hides a message, detail or button whose text is empty, and
 * reports the player's choice once. The buttons, the back key and destruction end in Answer, which
 * empties the callback before calling it, so later calls find nothing to answer.
 */
#include "platform/system_dialog.h"

namespace Platform {

BEHAVIOUR(SystemDialog)

namespace {

void Show(Engine::Text& text, Engine::SceneObject& part, const std::string& content) {
    text.SetText(content);
    part.SetActive(!content.empty());
}

}

void SystemDialog::Open(const DialogContent& content, std::function<void(bool)> answered) {
    const Engine::Ref<SystemDialog> dialog = OpenSystemScreen<SystemDialog>("Dialog");
    dialog->_answered = std::move(answered);
    dialog->_titleText->SetText(content.Title);
    Show(*dialog->_messageText, dialog->_messageText->Object(), content.Message);
    Show(*dialog->_detailText, dialog->_detailText->Object(), content.Detail);
    Show(*dialog->_acceptText, dialog->_acceptButton->Object(), content.Accept);
    Show(*dialog->_cancelText, dialog->_cancelButton->Object(), content.Cancel);
}

void SystemDialog::OnWake() {
    SystemScreen::OnWake();
    _acceptButton->ClickListener().Subscribe(*this, [this] { Answer(true); });
    _cancelButton->ClickListener().Subscribe(*this, [this] { Answer(false); });
}

void SystemDialog::OnDestroy() {
    SystemScreen::OnDestroy();
    Answer(false);
}

void SystemDialog::Answer(bool isAccepted) {
    // OnDestroy must not run inside this call: it would answer false before the real answer is
    // given.
    Object().Destroy();
    if (const auto answered = std::exchange(_answered, nullptr)) answered(isAccepted);
}

}
