/*
 * Opens rolled boxes without showing a screen: each is recorded as pending, paid, and then cleared
 * from the record.
 */
#include "boxes/default_boxes_ui_service.h"

#include "boxes/boxes_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"

namespace Tavren::Services {

using namespace Models;

Engine::Task<> DefaultBoxesUiService::OpenAsync(List<BoxResultContext> contexts, Lumo::OpenType openType) {
    // Each box is finished before the next begins, because the player has just one pending record.
    for (const Shared<BoxResultContext>& context : contexts)
        co_await OpenAsync(context, openType);
}

Engine::Task<> DefaultBoxesUiService::OpenAsync(Shared<BoxResultContext> context, Lumo::OpenType) {
    const Shared<Box> box = context->Result->Box;
    if (context->SourceType != BoxSourceType::Socket) {
        co_await _boxesService.IncrementBoxSerialNumberAsync();
        _analyticsService.Event(MetaBoxCompleteOpen(box->Id, context->OpenType, context->SourceType));
    }
    co_await _boxesService.SetPendingAsync(box->Id, context->SourceType, context->SocketId);
    // If PersistRewards is off, the box still passes through the pending record but nothing is
    // paid here.
    if (context->PersistRewards) co_await _boxesService.PersistAsync(context->Result, false);
    co_await _boxesService.ResetPendingAsync();
}

}
