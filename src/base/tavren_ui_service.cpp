/*
 * Opens overlay templates under one common parent and closes them again, working from a list with
 * one entry for each open overlay. An entry is added before the overlay is rendered and leaves
 * only after its closing animation and disposal. Closing is shared: a second request for the same
 * overlay waits for the first one instead of repeating its steps.
 */
#include "base/tavren_ui_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/scene/template.h"

namespace Tavren::Services {

BEHAVIOUR(TavrenUiService)

std::vector<Lumo::IUiService::OverlayRef> TavrenUiService::Overlays() const {
    std::vector<OverlayRef> overlays;
    for (const Entry& entry : _instances)
        if (entry.Overlay) overlays.emplace_back(entry.Overlay);
    return overlays;
}

TavrenUiService::Entry* TavrenUiService::Find(const IManagedOverlay* overlay) {
    const auto found =
        std::ranges::find_if(_instances, [&](const Entry& entry) { return entry.Overlay.Pointer() == overlay; });
    return found == _instances.end() ? nullptr : &*found;
}

Engine::Task<Engine::Ref<Engine::SceneObject>> TavrenUiService::OpenAsync(std::string className,
                                                                          Lumo::OpenType openType, bool awaitRender,
                                                                          Render render) {
    if (openType == Lumo::OpenType::Queue) throw Engine::NotSupportedException("queue open type is not supported yet");
    const std::string path = std::string(ResourcesPath) + "/" + className;
    const Engine::Ref<Engine::SceneObject> copy = Engine::Copy(Engine::Templates::Load(path));
    // The counter keeps copies of one template apart: if the first overlay opened is "Shop", it is
    // named "Shop.Instance.0".
    copy->SetName(Engine::Format("{0}.Instance.{1}", className, _invokeCount++));
    IManagedOverlay* overlay = copy->Get<IManagedOverlay>();
    if (!overlay) {
        copy->Destroy();
        throw Engine::InvalidCastException("The template " + path + " has no overlay at its top.");
    }
    // The new overlay is not in the list yet, so closing everything here leaves it alone. For the
    // same reason it has to be destroyed by hand if that closing fails.
    if (openType == Lumo::OpenType::Single) {
        try {
            co_await CloseAsync();
        } catch (...) {
            copy->Destroy();
            throw;
        }
    }

    overlay->LinkParentService(*this);
    // The entry stands before listeners are told and before the render starts, so both can already
    // find the overlay and close it.
    _instances.push_back({overlay, {}});
    _onOpenSubject.Emit(overlay);
    copy->SetParent(_defaultParent.Get(), false);
    copy->SetAsLastSibling();

    const Engine::Task<> rendering = render(*copy);
    if (awaitRender)
        co_await rendering;
    else
        Engine::Start(rendering);
    overlay->AnimateRender();
    co_return copy;
}

Engine::Task<> TavrenUiService::CloseAsync(OverlayRef overlay) {
    IManagedOverlay* managed = dynamic_cast<IManagedOverlay*>(overlay.Pointer());
    if (!managed) throw Engine::InvalidCastException("This is no overlay of the game.");
    Entry* entry = Find(managed);
    if (!entry) co_return;  // has closed already
    if (entry->Closing) {
        co_await entry->Closing->Task();
        co_return;
    }
    const Engine::Completion<> closed;
    entry->Closing = closed;
    // Taken before the first wait. Other overlays may open or close during it and move the
    // entries, so the entry pointer must not be used below.
    const Engine::Ref<IManagedOverlay> kept = entry->Overlay;
    // Whatever fails on its way out, it goes, and whoever waits for that hears of it.
    std::exception_ptr failure;
    try {
        co_await kept->AnimateClose();
    } catch (const Engine::CanceledException&) {
        // Somebody has cut the animation short.
    } catch (...) {
        failure = std::current_exception();
    }
    kept->CloseSubject().Emit({});
    try {
        kept->Dispose();
    } catch (...) {
        failure = std::current_exception();
    }
    std::erase_if(_instances, [&](const Entry& one) { return one.Overlay.Pointer() == managed; });
    _onCloseSubject.Emit(overlay);
    kept->RootObject().Destroy();
    // Those who wait are released before the rethrow, so the failure reaches only the caller who
    // began the closing.
    closed.Succeed();
    if (failure) std::rethrow_exception(failure);
}

Engine::Task<> TavrenUiService::CloseAsync() {
    // The loop runs over a copy, since each closing erases from the list. If one closing throws,
    // the later overlays stay open.
    for (const OverlayRef& overlay : Overlays())
        co_await CloseAsync(overlay);
}

}
