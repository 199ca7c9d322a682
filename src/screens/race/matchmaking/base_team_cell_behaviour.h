/*
 * Declares the common part of a line-up cell, meant to be derived from. Render is virtual, and an
 * override should call it first, since it stores whether the subject is the player; IsPlayer and
 * AdditionalInfoColor answer from that flag. The services are protected so that derived cells can
 * load more with them, while the image and text fields stay private.
 */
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
    // Defined in the .cpp, where the headers of both services are included.
    BaseTeamCellBehaviour();
    ~BaseTeamCellBehaviour() override;

    bool IsPlayer() const { return _isPlayer; }
    virtual void Render(Models::Shared<Models::RaceSubject> subject);

protected:
    static constexpr Engine::Color PlayerAdditionalInfoColor{0.74f, 0.26f, 0.15f, 1.0f};
    static constexpr Engine::Color OpponentAdditionalInfoColor{0.03f, 0.33f, 0.61f, 1.0f};
    // Valid after Render; before it, this gives the rival's colour.
    Engine::Color AdditionalInfoColor() const {
        return _isPlayer ? PlayerAdditionalInfoColor : OpponentAdditionalInfoColor;
    }

    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);

private:
    Engine::Task<> RenderCarAsync(Models::Shared<Models::Car> car);

    FIELD(Engine::SceneObject, _glowObject);
    FIELD(Engine::Text, _teamTitleText);
    FIELD(Engine::Text, _powerValueText);
    FIELD(Engine::Text, _levelText);
    FIELD(Engine::Image, _carIconImage);
    FIELD(Engine::Image, _backgroundImage);
    FIELD(Engine::Image, _gradeImage);
    FIELD(Engine::Image, _gradeGradientImage);
    FIELD(Engine::Image, _gradientLeftImage);
    FIELD(Engine::Image, _gradientRightImage);
    bool _isPlayer = false;
};

}
