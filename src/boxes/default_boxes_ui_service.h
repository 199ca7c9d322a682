/*
 * Declares the implementation of IBoxesUiService that leaves the payment to the box service and
 * reports the opening to analytics.
 */
#pragma once

#include "boxes/boxes_ui_service.h"

namespace Lumo {
class IAnalyticsService;
}

namespace Tavren::Services {

struct IBoxesService;

// Pays rolled boxes, without their bonus step.
class DefaultBoxesUiService final : public IBoxesUiService {
public:
    // Both services are kept by reference and have to outlive this object, including any opening
    // that still waits.
    DefaultBoxesUiService(IBoxesService& boxesService, Lumo::IAnalyticsService& analyticsService)
        : _boxesService(boxesService), _analyticsService(analyticsService) {}

    Engine::Task<> OpenAsync(Models::List<Models::BoxResultContext> contexts, Lumo::OpenType openType) override;
    Engine::Task<> OpenAsync(Models::Shared<Models::BoxResultContext> context, Lumo::OpenType openType) override;

private:
    IBoxesService& _boxesService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
