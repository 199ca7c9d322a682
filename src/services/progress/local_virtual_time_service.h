/*
 * Declares the clock that other services ask for the current time and for spans as text, without
 * state of its own apart from a reference to the localization service that supplies the unit
 * labels.
 */
#pragma once

#include "services/progress/virtual_time_service.h"

namespace Lumo {
struct ILocalizationService;
}

namespace Tavren::Services {

class LocalVirtualTimeService final : public IVirtualTimeService {
public:
    explicit LocalVirtualTimeService(Lumo::ILocalizationService& localizationService);

    Engine::DateTime Current() const override;
    Engine::Duration TimeLeft(const Models::IActivity& activity) const override;
    /* Shares its name with the overload above but gives the time passed since createdAt, not the
       time remaining. */
    Engine::Duration TimeLeft(Engine::DateTime createdAt) const override;
    bool PreviousDay(Engine::DateTime at) const override;
    std::string DefaultFormat(Engine::Duration span) const override;
    std::string OnlyNonZeroTimeValuesFormat(Engine::Duration span) const override;
    std::string RaceTimeFormat(Engine::Duration span) const override;
    std::string ExtendedFormat(Engine::Duration span) const override;

private:
    std::string Days(Engine::Duration span) const;
    std::string Hours(Engine::Duration span) const;
    std::string Minutes(Engine::Duration span) const;
    std::string Seconds(Engine::Duration span) const;

    Lumo::ILocalizationService& _lnService;
};

}
