/*
 * Builds a world in which garage screens run over the game's own params and registered services,
 * with test doubles for sound, texts, user, analytics and the like. The constructor fills the
 * container first, then copies the boot templates, and gives the world a new player last. Tests
 * then change the player through Become, Own and Save, which all end in the same user service, and
 * put one screen at a time into the world with Show.
 */
#include "support/garage_world.h"

#include "base/tavren_ui_service.h"
#include "common/collectables_service.h"
#include "engine/core/file.h"
#include "model/car.h"
#include "model/pilot.h"
#include "race_engine/register.h"
#include "screens/hub/register.h"
#include "services/boxes/register.h"
#include "services/events/register.h"
#include "services/garage/car_service.h"
#include "services/garage/register.h"
#include "services/hunts/register.h"
#include "services/progress/register.h"
#include "services/progress/virtual_time_service.h"
#include "services/race/register.h"
#include "services/roulette/register.h"
#include "services/store/default_daily_service.h"
#include "services/tracks/register.h"

namespace Tavren::Services {

namespace {

const char* const Boot[] = {R"(<SharedAssetsService template="boot/Assets"/>)", R"(<SharedCarAssetsService/>)",
                            R"(<TavrenUiService template="boot/Overlays"/>)"};

}

// Parsed on the first call and then shared by each world that takes the default, which spares the
// tests reading the file again. The path is relative, so the working directory has to be the one
// that holds assets.
Shared<ParamsWrapper> GarageWorld::GameParams() {
    static const Shared<ParamsWrapper> params =
        Engine::FromJson<Shared<ParamsWrapper>>(Engine::ReadFile("assets/settings/params-master.json"));
    return params;
}

GarageWorld::GarageWorld(Shared<ParamsWrapper> params, TestWorldOptions options)
    : Params(std::move(params)), World(std::move(options)) {
    Services.Add<Lumo::IAudioService>(Audio);
    Services.Add<IAudioTrackService>(Audio);
    Services.Add<Lumo::IHapticService>(Haptic);
    Services.Add<Lumo::ILocalizationService>(Texts);
    Services.Add<Lumo::IParamsService>(Params);
    Services.Add<Lumo::IUserService>(User);
    Services.Add<Lumo::IAnalyticsService>(Analytics);
    Services.Add<Lumo::ISerializeService>(Serialize);
    Services.Add<ITutorialService>(Tutorial);
    Services.Add<IOffersService>(Offers);
    Services.Add<IStoreApplyService>(Store);
    Engine::Container& container = Services.Container;
    // A factory, because the overlay service comes into being only with the boot templates below.
    container.Factory<Lumo::IUiService>([] { return TavrenUiService::Instance(); });
    // Reads the Ads pointer when it runs, so a test can point Ads at a service of its own.
    container.Factory<Lumo::IAdsService>([this] { return Ads; });
    RegisterProgress(container);
    RegisterGarage(container);
    RegisterBoxes(container);
    RegisterEvents(container);
    RegisterHunts(container);
    RegisterRoulette(container);
    RegisterRace(container);
    RegisterTracks(container);
    RegisterRaceEngine(container);
    RegisterHub(container);
    container.Single<IDailyService, DefaultDailyService>();
    for (const char* service : Boot)
        _sources.emplace_back(Engine::Templates::Parse(service))->Copy();
    Become("new");
}

GarageWorld::~GarageWorld() = default;

void GarageWorld::Own(const std::string& carId, int level, int count) {
    Save(Properties::Builder(Me()).Car(
        Car::Builder().Id(carId).Level(level).SkinId("default").Color(ColorType::Blue).Count(count).Build()));
}

// Starts from an empty builder, so nothing of the former player remains. A name other than "new"
// and "all" gives the player of the thirtieth day.
void GarageWorld::Become(const char* player) {
    // Comparing the bare pointers with == would compare addresses and not the letters.
    const std::string_view who = player;
    Save(Properties::Builder()
             .Pilot(Pilot::Builder().Name("Ayrton").Plain(10).OffRoad(10).Icy(10).Rainy(10).Build())
             .SelectedCarId("pepper"));
    Own("pepper", 1, 1);
    if (who == "new") return;

    const List<CarLevel>& levels = Params.Params->Cars->Levels;
    int index = 0;
    // The index also counts rows that are passed over. For "all", index 7 with a top level of 5
    // gives level 1 + 7 % 5 = 3 and count 49, while index 10 gives the top level. For the
    // thirtieth day, index 7 gives level 2 + 7 % 4 = 5 and count 28, and index 8 is left out
    // because 8 % 3 is 2.
    for (const Shared<CarLevel>& row : CarExtensions::LowestLevels(levels)) {
        const int top = CarExtensions::Max(levels, row->Id);
        if (who == "all")
            Own(row->Id, index % 5 == 0 ? top : 1 + index % top, index * 7);
        else if (row->GradeType <= GradeType::Rare && index % 3 != 2)
            Own(row->Id, 2 + index % 4, index * 4);
        ++index;
    }
    // Builds on Me() to keep the cars given above. MaxCups and the Cups collectable carry the same
    // number and should be changed together.
    const bool hasAll = who == "all";
    Save(Properties::Builder(Me())
             .Pilot(Pilot::Builder().Name("Ayrton").Plain(61).OffRoad(48).Icy(hasAll ? 250 : 39).Rainy(55).Build())
             .MaxCups(hasAll ? 9000 : 1200)
             .SelectedCarId(hasAll ? "shark" : "badger")
             .NewCars({"moto"})
             .Collectables({{CollectableType::Soft, hasAll ? 250000 : 900},
                            {CollectableType::Keys, 4},
                            {CollectableType::Cups, hasAll ? 9000 : 1200},
                            {CollectableType::SimpleDumbbell, 12}}));
}

// The former screen goes at once, so a search finds parts of the new one only, and references into
// the old one end here. What comes back is the outer element around the xml.
Engine::SceneObject& GarageWorld::Show(const std::string& xml) {
    if (_screen) _screen->DestroyNow();
    _sources.push_back(
        Engine::Templates::Parse("<Element anchors='stretch'><With><Canvas/></With><Image "
                                 "template='widgets/Backdrop'/>" +
                                 xml + "</Element>"));
    _screen = _sources.back()->Copy();
    World.Frames(2);
    return *_screen;
}

}
