#include "common/widgets/blocking_loading_overlay.h"

#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BlockingLoadingOverlay)

Engine::Task<> BlockingLoadingOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    _notice->SetText(Context().Localization().GetString("please_wait"));
    return {};
}

}
