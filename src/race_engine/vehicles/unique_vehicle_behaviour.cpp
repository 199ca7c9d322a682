/*
 * Holds what the unique vehicles share: what they may know of their car, and the guarded start of
 * their own behaviour. A provider is filled by one of two factories and is constant for its users
 * from then on. Initialize stores it and then calls the vehicle's own setup, and buff updates pass
 * through only after that.
 */
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

#include "engine/core/error.h"
#include "race_engine/car/car_sound.h"

namespace Tumble {

std::shared_ptr<const UniqueParametersProvider> UniqueParametersProvider::Core(Race race) {
    const auto provider = std::make_shared<UniqueParametersProvider>();
    // The place is not set, as it is Core by default.
    provider->_race = std::move(race);
    return provider;
}

std::shared_ptr<const UniqueParametersProvider> UniqueParametersProvider::Empty(Tumble::CarUsePlace place) {
    const auto provider = std::make_shared<UniqueParametersProvider>();
    provider->_place = place;
    return provider;
}

const UniqueParametersProvider::Race& UniqueParametersProvider::InRace() const {
    if (!_race) throw Engine::InvalidOperationException("There is no race around this car.");
    return *_race;
}

UniqueVehicleBehaviour::UniqueVehicleBehaviour() = default;
UniqueVehicleBehaviour::~UniqueVehicleBehaviour() = default;

void UniqueVehicleBehaviour::Initialize(std::shared_ptr<const UniqueParametersProvider> provider) {
    if (_uniqueParametersProvider) return;
    // Stored before the call below, because a vehicle may use Provider() in its setup. It must not
    // be null: the next line reads the place from it.
    _uniqueParametersProvider = std::move(provider);
    InitializeBehaviour(_uniqueParametersProvider->CarUsePlace());
}

void UniqueVehicleBehaviour::UpdateBuff(float buffRatio) {
    if (_uniqueParametersProvider) UpdateBuffBehaviour(buffRatio);
}

const CarSound& UniqueVehicleBehaviour::UniqueCarSound() {
    // One object serves the vehicles without a sound of their own, and being static it outlives
    // the reference.
    static const UseDefaultCarSound common;
    return common;
}

}
