#pragma once

#include "framework/inject_context_behaviour.h"
#include "race_engine/driving/race_manager.h"

namespace Tavren::Scenes {

// Hands the race engine the services that it asks for. It belongs to no container itself.
class RaceEngineServicesBehaviour final : public Lumo::InjectContextBehaviour {
public:
    RaceEngineServicesBehaviour();
    ~RaceEngineServicesBehaviour() override;

private:
    void OnInjectComplete() override;

    FIELD(Tumble::Race_Manager, _raceManager);
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::ITrackAssetsService, _trackAssetsService);
    INJECT(Services::IObjectPoolService, _objectPoolService);
    INJECT(Services::ICardsService, _cardsService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IRoadBuilderService, _roadBuilderService);
};

}
