#pragma once

#include "base/nop_services.h"
#include "framework/ui_service.h"
#include "services/garage/car_service.h"
#include "support/after_race.h"
#include "support/player.h"
#include "support/progress_world.h"
#include "support/silent_services.h"
#include "support/test_context.h"

namespace Tavren::Services {

// The garage's screens over the game's own data, cars and services.
class GarageWorld {
public:
    explicit GarageWorld(Shared<ParamsWrapper> params = GameParams(), TestWorldOptions options = {.HasPicture = true});
    ~GarageWorld();

    static Shared<ParamsWrapper> GameParams();

    template <class I>
    I& Get() {
        return Services.Container.Get<I>();
    }
    Shared<Properties> Me() { return User.Player(); }
    void Save(const Properties::Builder& player) { User.Set(player.Build()); }
    void Own(const std::string& carId, int level, int count);
    Shared<Car> Find(const std::string& carId) { return Get<ICarService>().FindAsync(carId).Result(); }
    // One of: the first day, the thirtieth, and somebody who has every car.
    void Become(const char* player);

    // On the screen, as the template shows it.
    Engine::SceneObject& Show(const std::string& xml);
    template <class T>
    T& Show(const std::string& path) {
        T& view = *Show("<Object template='" + path + "'/>").template Find<T>(true);
        return view;
    }
    // Waits until it is open, or for that long.
    template <class T, class Args>
    Engine::Ref<T> Open(Args args, double seconds = 0.5) {
        Engine::Task<Engine::Ref<T>> opening =
            Get<Lumo::IUiService>().template OpenOverlayAsync<T>(Share(std::move(args)));
        World.Seconds(seconds);
        return opening.IsFinished() ? opening.Result() : Engine::Ref<T>(Engine::FindEverywhere<T>().at(0));
    }

    TestServices Services;
    TestAudio Audio;
    TestHaptic Haptic;
    GameTexts Texts;
    TestParamsService Params;
    TestUserService User;
    TestAnalytics Analytics;
    TestSerializeService Serialize;
    TestTutorial Tutorial{false};
    AfterRaceOffers Offers;  // none
    AfterRaceStore Store;
    Lumo::NopAdsService NoAds;
    Lumo::IAdsService* Ads = &NoAds;
    TestWorld World;
    ::Player Finger{World};

private:
    std::vector<std::unique_ptr<Engine::Template>> _sources;
    Engine::Ref<Engine::SceneObject> _screen;
};

}
