/*
 * Declares a cell that shows one pocket and passes requests for more detail outward as two
 * streams, one for boxes and one for cars. An owner copies the cell, awaits RenderAsync and
 * subscribes to the streams. The cell keeps what it looked up until the next render replaces it.
 */
#pragma once

#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/product.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
struct ICarService;
}

namespace Tavren::Ui {

// One thing that an offer grants, with what there is to know about it.
class ShopOfferInfoCell final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Models::Shared<Models::Box>>& BoxInfoRequestListener() { return _onBoxInfoSubject; }
    Engine::Stream<Models::Shared<Models::Car>>& CarInfoRequestListener() { return _onCarInfoSubject; }
    Engine::Task<> RenderAsync(Models::Pocket pocket);

private:
    void OnInjectComplete() override;
    void Show(const std::string& icon, const std::string& title, const std::string& value, const std::string& notes);

    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _valueText);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Button, _infoButton);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::ICarService, _carService);

    // What the info button reports. Null unless the last rendered pocket was of the box type; _car
    // follows the same rule for cars.
    Models::Shared<Models::Box> _box;
    Models::Shared<Models::Car> _car;
    Engine::Subject<Models::Shared<Models::Box>> _onBoxInfoSubject;
    Engine::Subject<Models::Shared<Models::Car>> _onCarInfoSubject;
};

}
