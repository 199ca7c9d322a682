/*
 * Hands out car resources without the real models: each car gets a plain template with a body and
 * four wheels, parsed once for each surface and then shared. Two switches change this, one to make
 * loading fail and one to assemble the car from its real skin.
 */
#include "support/test_cars.h"

#include "engine/core/format.h"
#include "race_engine/car/car_object.h"
#include "race_engine/car/shared_car_assets_service.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tumble;

namespace {

// The {0} is filled with the surface. Names after # refer to objects declared further down, so the
// two have to be renamed together.
constexpr const char* BoxOnWheels = R"(
<CarObjectBehaviour _pilotRoot="#CarBody_Tr" _carTr="#CarBody_Tr" _carBodyTr="#CarBody_Tr" _wheelsTr="#CarBody_Tr">
  <With>
    <CarVariantScript CarType="{0}"/>
    <CarTransitionScript/>
    <CarWheelEffectsController Debuff_Wheels_MoveTrs="#front_left #front_right #back_left #back_right"/>
  </With>
  <Object name="CarBody_Tr"/>
  <Object name="front_left" position="-0.8 0.4 1.2"/>
  <Object name="front_right" position="0.8 0.4 1.2"/>
  <Object name="back_left" position="-0.8 0.4 -1.2"/>
  <Object name="back_right" position="0.8 0.4 -1.2"/>
</CarObjectBehaviour>)";

}

Ready<Shared<CarObjectResources>> TestCars::LoadResourcesAsync(ResourceType type, Shared<Car> car,
                                                               Shared<Pilot> pilot) {
    // Checked first, so it wins even when AreReal is set too.
    if (AreMissing) throw ArgumentException("There is no car " + car->Id + ".", "car");
    if (AreReal) return Tavren::Services::SharedCarAssetsService::Assemble(Skins, type, car, pilot);
    const Shared<CarLevel> level = CarExtensions::FindAnyLevel(Levels, car->Id);
    const SurfaceType home = CarExtensions::AsMainSurface(*level);
    // Two cars with the same main surface get the same template. The map keeps ownership and the
    // resources receive a bare pointer, so this object has to outlive them.
    std::unique_ptr<Template>& box = _boxes[home];
    if (!box) box = Templates::Parse(Format(BoxOnWheels, home));
    return CarObjectResources::Builder().ResourceType(type).Car(car).Pilot(pilot).CarTemplate(box.get()).Build();
}
