/*
 * Connects the race engine to the game's services, once injection is complete. The engine's
 * manager has plain pointer members for them, and this behaviour fills them in a single pass.
 */
#include "screens/race/scene/race_engine_services_behaviour.h"

#include "base/audio_track_service.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/driving/cards_service.h"
#include "race_engine/object_pool_service.h"
#include "race_engine/tracks/road_builder_service.h"
#include "race_engine/tracks/track_assets_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(RaceEngineServicesBehaviour)

RaceEngineServicesBehaviour::RaceEngineServicesBehaviour() = default;
// Defined here, where the includes above give the full types of the injected services.
RaceEngineServicesBehaviour::~RaceEngineServicesBehaviour() = default;

void RaceEngineServicesBehaviour::OnInjectComplete() {
    Tumble::Race_Manager& race = *_raceManager;
    // These are bare addresses that pass on no ownership: context and services have to outlive the
    // manager's use of them.
    race.UnsafeContext = &Context();
    race.UnsafeCarAssetsService = &*_carAssetsService;
    race.UnsafeTrackAssetsService = &*_trackAssetsService;
    race.UnsafeObjectPoolService = &*_objectPoolService;
    race.UnsafeCardsService = &*_cardsService;
    race.UnsafeAudioTrackService = &*_audioTrackService;
    race.UnsafeParamsService = &Context().Params();
    race.UnsafeCarService = &*_carService;
    race.DefaultRoadBuilderService = &*_roadBuilderService;
    race.DefaultLoggerService = &Context().Logger();
}

}
