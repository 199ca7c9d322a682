#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// One car of a line-up: its pilot, picture, grade and level, in the player's colours or in those of a rival.
class BaseTeamCellBehaviour : public Lumo::InjectContextBehaviour {
public:
    BaseTeamCellBehaviour();
    ~BaseTeamCellBehaviour() override;

    bool IsPlayer() const { return _isPlayer; }
    virtual void Render(Models::Shared<Models::RaceSubject> subject);

protected:
    static constexpr Engine::Color PlayerAdditionalInfoColor{0.74f, 0.26f, 0.15f, 1.0f};
    static constexpr Engine::Color OpponentAdditionalInfoColor{0.03f, 0.33f, 0.61f, 1.0f};

    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);

private:
    bool _isPlayer = false;
};

}
