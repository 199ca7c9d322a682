/*
 * Declares the service that opens and closes the game's overlays. Its two streams are the subjects
 * that the opening and closing code emits to, and the list of entries is the state that both
 * share.
 */
#pragma once

#include "base/overlay.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

class TavrenUiService final : public Engine::Behaviour,
                              public Lumo::IUiService,
                              public Lumo::SingleInstance<TavrenUiService> {
public:
    static constexpr std::string_view ResourcesPath = "Overlays";

    Engine::Stream<OverlayRef>& OpenListener() override { return _onOpenSubject; }
    Engine::Stream<OverlayRef>& CloseListener() override { return _onCloseSubject; }
    std::vector<OverlayRef> Overlays() const override;
    Engine::Task<> CloseAsync(OverlayRef overlay) override;
    Engine::Task<> CloseAsync() override;

protected:
    Engine::Task<Engine::Ref<Engine::SceneObject>> OpenAsync(std::string className, Lumo::OpenType openType,
                                                             bool awaitRender, Render render) override;

private:
    struct Entry {
        Engine::Ref<IManagedOverlay> Overlay;
        // Empty while the overlay is simply open. Once it is set, a further request to close waits
        // on it.
        std::optional<Engine::Completion<>> Closing;  // for whoever asks again meanwhile
    };

    void OnWake() override { Claim(*this); }
    // Null when the overlay is not open. The pointer leads into the vector, so it holds only until
    // an entry is added or erased.
    Entry* Find(const IManagedOverlay* overlay);

    FIELD(Engine::SceneObject, _defaultParent);

    int _invokeCount = 0;
    std::vector<Entry> _instances;  // oldest first
    Engine::Subject<OverlayRef> _onOpenSubject;
    Engine::Subject<OverlayRef> _onCloseSubject;
};

}
