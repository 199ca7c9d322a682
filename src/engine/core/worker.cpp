/*
 * Runs work on up to eight background threads and hands the results back to the main thread. Post
 * queues a function; a thread runs it and puts the function it returns on a second queue, which
 * Deliver empties on the calling thread. CallOnMain puts a call straight on that second queue, and
 * Drain delivers until nothing is queued or under way. One mutex guards both queues and the
 * counters.
 */
#include "engine/core/worker.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/signal_stack.h"

namespace Engine {

namespace {

class Pool {
public:
    static Pool& Instance() {
        static Pool pool;
        return pool;
    }

    ~Pool() {
        {
            const std::lock_guard lock(_guard);
            _isEnding = true;
        }
        // A thread leaves Run only once the queue is empty, so work already posted still runs
        // before the joins return; its results are not delivered.
        _hasWork.notify_all();
        for (std::thread& thread : _threads)
            thread.join();
    }

    void Post(std::function<std::function<void()>()> work) {
        {
            const std::lock_guard lock(_guard);
            _work.push_back(std::move(work));
            ++_unfinished;
            // A notified thread counts as idle until it gets the lock, so idle threads are weighed
            // against the whole queue: one idle and two queued start another.
            if (_idle < int(_work.size()) && _threads.size() < 8) _threads.emplace_back([this] { Run(); });
        }
        _hasWork.notify_one();
    }
    void CallOnMain(std::function<void()> call) {
        {
            const std::lock_guard lock(_guard);
            _calls.push_back(std::move(call));
        }
        _hasCalls.notify_one();
    }
    void Deliver() {
        std::deque<std::function<void()>> calls;
        {
            const std::lock_guard lock(_guard);
            // Swapped out so the calls run without the lock and may themselves post; what they add
            // waits for the next Deliver.
            calls.swap(_calls);
        }
        for (std::function<void()>& call : calls) {
            try {
                call();
            } catch (...) {
                ReportUnhandled(std::current_exception());
            }
            call = nullptr;
        }
    }
    void Drain() {
        while (true) {
            {
                std::unique_lock lock(_guard);
                if (_unfinished == 0 && _calls.empty()) return;
                _hasCalls.wait(lock, [this] { return !_calls.empty(); });
            }
            Deliver();
        }
    }

private:
    void Run() {
        const SignalStack signals;
        std::unique_lock lock(_guard);
        while (true) {
            ++_idle;
            _hasWork.wait(lock, [this] { return _isEnding || !_work.empty(); });
            --_idle;
            if (_work.empty()) return;
            auto work = std::move(_work.front());
            _work.pop_front();
            lock.unlock();
            std::function<void()> finish = work();
            // What the work held may belong to the main thread's counters only through its result.
            work = nullptr;
            lock.lock();
            // The queue and the counter change under one lock, so Drain can't find nothing
            // unfinished while a result is still to come.
            _calls.push_back(std::move(finish));
            --_unfinished;
            _hasCalls.notify_one();
        }
    }

    std::mutex _guard;
    std::condition_variable _hasWork;
    std::condition_variable _hasCalls;
    std::deque<std::function<std::function<void()>()>> _work;
    std::deque<std::function<void()>> _calls;
    std::vector<std::thread> _threads;
    int _idle = 0;
    int _unfinished = 0;
    bool _isEnding = false;
};

}

void Workers::Post(std::function<std::function<void()>()> work) {
    Pool::Instance().Post(std::move(work));
}
void Workers::CallOnMain(std::function<void()> call) {
    Pool::Instance().CallOnMain(std::move(call));
}
void Workers::Deliver() {
    Pool::Instance().Deliver();
}
void Workers::Drain() {
    Pool::Instance().Drain();
}

}
