#pragma once

#include <string>

#include "engine/core/type_name.h"
#include "engine/scene/template.h"

namespace Lumo {

// How an open treats the screens that are open already.
enum class OpenType {
    Stack,   // on top of them
    Queue,   // refused
    Single,  // closes them first
};
ENUM_NAMES(OpenType, Stack, Queue, Single)

enum class OverlayType { Default, Important };
ENUM_NAMES(OverlayType, Default, Important)

struct IOverlayBase {
    virtual ~IOverlayBase() = default;
    // Once, when it has closed; its object still exists then. The player may close a screen before whoever opened it
    // goes on: who comes later hears it at once.
    virtual Engine::Stream<Engine::Unit>& CloseListener() = 0;
    virtual Engine::Task<> ClosedAsync() = 0;  // waits for the same
    virtual Engine::Task<> CloseAsync() = 0;
    virtual OverlayType Type() const = 0;
};

template <class TArgs>
struct IOverlay {
    using Args = TArgs;
    virtual ~IOverlay() = default;
    virtual Engine::Task<> RenderAsync(std::shared_ptr<const TArgs> args) = 0;
};

// Opens, orders and closes every screen that lies over the hub or the race.
//
//   Ref<BoxInfoOverlay> overlay = co_await Context().Ui().OpenOverlayAsync<BoxInfoOverlay>(box);
//   co_await overlay->ClosedAsync();
class IUiService {
public:
    using OverlayRef = Engine::Ref<IOverlayBase>;

    virtual ~IUiService() = default;
    virtual Engine::Stream<OverlayRef>& OpenListener() = 0;
    virtual Engine::Stream<OverlayRef>& CloseListener() = 0;
    virtual std::vector<OverlayRef> Overlays() const = 0;  // oldest first

    // From the template "Overlays/" and the class's name. With awaitRender the task finishes when the screen has
    // rendered its argument.
    template <class TOverlay>
    Engine::Task<Engine::Ref<TOverlay>> OpenOverlayAsync(std::shared_ptr<const typename TOverlay::Args> args,
                                                         OpenType openType = OpenType::Stack, bool awaitRender = true) {
        const Engine::Ref<Engine::SceneObject> opened = co_await OpenAsync(
            Engine::ShortTypeName(typeid(TOverlay)), openType, awaitRender, [args](Engine::SceneObject& object) {
                TOverlay* overlay = object.Get<TOverlay>();
                if (!overlay) throw Engine::InvalidCastException("The template's top is another screen.");
                return overlay->RenderAsync(args);
            });
        co_return Engine::Ref<TOverlay>(opened->template Get<TOverlay>());
    }
    // For screens that take no argument.
    template <class TOverlay>
        requires std::is_empty_v<typename TOverlay::Args>
    Engine::Task<Engine::Ref<TOverlay>> OpenOverlayAsync(OpenType openType = OpenType::Stack, bool awaitRender = true) {
        return OpenOverlayAsync<TOverlay>(std::make_shared<const typename TOverlay::Args>(), openType, awaitRender);
    }
    virtual Engine::Task<> CloseAsync(OverlayRef overlay) = 0;
    virtual Engine::Task<> CloseAsync() = 0;  // all of them, oldest first

protected:
    using Render = std::function<Engine::Task<>(Engine::SceneObject& object)>;
    virtual Engine::Task<Engine::Ref<Engine::SceneObject>> OpenAsync(std::string className, OpenType openType,
                                                                     bool awaitRender, Render render) = 0;
};

}
