#pragma once

#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/hub.h"

namespace Tavren::Services {
struct IProgressService;
}

namespace Tavren::Ui {

struct TabItemClick {
    Models::TabType Type = Models::TabType::None;
    bool IsAvailable = false;
};

// One tab of the hub's bar. Each kind has a class of its own for its title and badge.
class TabItemView : public Lumo::InjectContextBehaviour {
public:
    TabItemView();
    ~TabItemView() override;

    virtual Models::TabType Type() const = 0;
    Engine::Stream<TabItemClick>& OnClickListener() { return _onClickSubject; }
    Engine::Button& ActionButton() const { return *_button; }
    void SetActive(Models::TabType type);  // large and bright when it is its own

protected:
    void OnInjectComplete() override;
    void SetTitle(std::string title) { _titleText->SetText(std::move(title)); }

private:
    FIELD(Engine::Button, _button);
    FIELD(Engine::Text, _titleText);
    INJECT(Services::IProgressService, _progressService);
    Engine::Subject<TabItemClick> _onClickSubject;
};

}
