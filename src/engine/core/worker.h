#pragma once

#include <functional>

#include "engine/core/task.h"

// File, network and decoding work beside the main thread. Only plain functions run there, never flows.
namespace Engine {

class Workers {
public:
    // Calls the work on a worker thread; the task finishes on the main thread, with its failure when it threw.
    template <class F>
    static auto Run(F work) -> Task<std::invoke_result_t<F&>> {
        using Result = std::invoke_result_t<F&>;
        Completion<Result> completion;
        const Task<Result> task = completion.Task();
        Post([work = std::move(work), completion = std::move(completion)]() mutable -> std::function<void()> {
            // The completion belongs to the main thread: here it is only moved, never copied.
            try {
                if constexpr (std::is_void_v<Result>) {
                    work();
                    return [completion = std::move(completion)] { completion.Succeed(); };
                } else {
                    auto result = std::make_shared<Result>(work());
                    return [completion = std::move(completion), result = std::move(result)] {
                        completion.Succeed(std::move(*result));
                    };
                }
            } catch (...) {
                return
                    [completion = std::move(completion), error = std::current_exception()] { completion.Fail(error); };
            }
        });
        return task;
    }

    // Lets the main thread call something at its next Deliver. From any thread.
    static void CallOnMain(std::function<void()> call);
    // Calls what has arrived. The frame loop does this once a frame.
    static void Deliver();
    // Waits until nothing is running or waiting, delivering meanwhile. For tests and the end of the game.
    static void Drain();

private:
    static void Post(std::function<std::function<void()>()> work);
};

}
