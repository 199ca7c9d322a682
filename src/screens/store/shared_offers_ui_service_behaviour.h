/*
 * Declares the behaviour that holds the offer templates and hands them out through the service
 * interface.
 */
#pragma once

#include "framework/single_instance.h"
#include "screens/store/offers_ui_service.h"

namespace Tavren::Services {

// Three looks serve all kinds of offers.
//
//   <SharedOffersUiServiceBehaviour _button="store/Button" _cell="store/Cell" _carCell="store/CarCell"/>
class SharedOffersUiServiceBehaviour final : public Engine::Behaviour,
                                             public IOffersUiService,
                                             public Lumo::SingleInstance<SharedOffersUiServiceBehaviour> {
public:
    Engine::Ready<const Engine::Template*> ButtonAsync(Models::OfferType type) override;
    Engine::Ready<const Engine::Template*> CellAsync(Models::OfferType type) override;

private:
    // The container's factory asks for the claimed instance, so without this step it would not
    // find these templates.
    void OnWake() override { Claim(*this); }

    TEMPLATE_FIELD(Engine::SceneObject, _button);
    TEMPLATE_FIELD(Engine::SceneObject, _cell);
    TEMPLATE_FIELD(Engine::SceneObject, _carCell);
};

}
