#pragma once

#include "hub/widgets/context_button_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

struct CarViewOptions {
    bool ShowLevelProgress = false;  // the cards that the next level needs
    bool IsNew = false;
    bool IsRecommended = false;
    bool IsLocked = false;                  // the player doesn't own it
    bool ShowOnlyLevelUpIndicator = false;  // without ShowLevelProgress: an arrow when there are enough cards
};

// A car as a card, in every list of cars.
class CarViewBehaviour final : public ContextButtonBehaviour {
public:
    CarViewBehaviour();
    ~CarViewBehaviour() override;

    void Render(Models::Shared<Models::Car> car, CarViewOptions options = {});
    void Lock(bool isLocked);
    void RenderAvailable(bool isAvailable);  // it wobbles to be chosen
    void SetSelected(bool isSelected);       // framed, and no button
    void SetNewBadge(bool isNew);
    const Models::Shared<Models::Car>& Car() const { return _car; }  // rendered last
    bool Recommended() const;
    Engine::Stream<Models::Shared<Models::Car>>& ActionListener() { return _onActionSubject; }  // a tap
    Engine::Stream<Models::Shared<Models::Car>>& LockedListener() { return _onLockedSubject; }  // on a locked one

private:
    Models::Shared<Models::Car> _car;
    bool _isLocked = false;
    Engine::Subject<Models::Shared<Models::Car>> _onActionSubject;
    Engine::Subject<Models::Shared<Models::Car>> _onLockedSubject;
};

}
