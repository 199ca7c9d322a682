#pragma once

#include "model/record_builder.h"

// The parameter document: all balancing and content of the game. Include the header of each group you look into.
namespace Tavren::Models {

struct CarsWrapper {
    Shared<Models::Base> Base;
    List<CarLevel> Levels;
    List<Card> Cards;
    List<CarSkin> Skins;

    static void Describe(Engine::Description<CarsWrapper>& type);
};

// A group that the document leaves out is null.
struct ParamsWrapper {
    Shared<AdsWrapper> Ads;
    Shared<BoxesWrapper> Boxes;
    Shared<CarsWrapper> Cars;
    Shared<EventsWrapper> Events;
    Shared<RacesWrapper> Races;
    Shared<ValuesWrapper> Values;
    Shared<ProgressWrapper> Progress;
    Shared<StoreWrapper> Store;
    Shared<RouletteWrapper> Roulette;
    Shared<DicesWrapper> Dices;
    Shared<HuntsWrapper> Hunts;
    Shared<DailyWrapper> Daily;
    Shared<WheelWrapper> Wheel;

    // Has all groups, with the settings that nothing works without.
    bool IsComplete() const;

    class Builder;
    static void Describe(Engine::Description<ParamsWrapper>& type);
};
BUILDER(ParamsWrapper, Ads, Boxes, Cars, Events, Races, Values, Progress, Store, Roulette, Dices, Hunts, Daily, Wheel)

}
