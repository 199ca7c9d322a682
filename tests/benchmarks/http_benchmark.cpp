/*
 * Measures the disk cache of the HTTP layer, first by itself with plain writes and reads, then
 * through whole requests to a local web server. The two cache benchmarks each open a cache in a
 * temporary folder and cycle through a hundred keys; the request benchmark waits for the default
 * context before it sends anything and destroys it at the end. They run with bodies of 1 KiB and 1
 * MiB and go by real time, so that waiting for the disk and for other threads counts too.
 */
#include <benchmark/benchmark.h>

#include "engine/core/worker.h"
#include "http/context.h"
#include "http/journal_disk_cache.h"
#include "http/request_types.h"
#include "support/temporary_folder.h"
#include "support/test_world.h"
#include "support/web_server.h"

using namespace Webbo;

namespace {

// 256 MiB, more than twice what a hundred bodies of 1 MiB take up.
constexpr std::int64_t cacheSize = 256 << 20;

void CacheWrites(benchmark::State& state) {
    const Testing::TemporaryFolder folder;
    const auto cache = JournalDiskCache::Open(folder.Path, 1, cacheSize);
    const std::string body(std::size_t(state.range(0)), 'x');
    int i = 0;
    for (auto _ : state) {
        // Keys repeat after a hundred writes: i = 100 writes key-0 again, so later rounds replace
        // entries instead of adding new ones.
        const auto editor = cache->Edit("key-" + std::to_string(i++ % 100));
        editor->Put(body);
        editor->Commit();
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CacheWrites)->Arg(1 << 10)->Arg(1 << 20)->UseRealTime();

void CacheReads(benchmark::State& state) {
    const Testing::TemporaryFolder folder;
    const auto cache = JournalDiskCache::Open(folder.Path, 1, cacheSize);
    // The timed loop dereferences what Get returns without a check, so each of the hundred keys
    // has to be committed first.
    for (int i = 0; i < 100; ++i) {
        const auto editor = cache->Edit("key-" + std::to_string(i));
        editor->Put(std::string(std::size_t(state.range(0)), 'x'));
        editor->Commit();
    }
    int i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(cache->Get("key-" + std::to_string(i++ % 100))->BytesAt(0));
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CacheReads)->Arg(1 << 10)->Arg(1 << 20)->UseRealTime();

// Whole requests, eight at a time, whose answers lie in the disk cache.
void CachedRequests(benchmark::State& state) {
    TestWorld world;
    bool isReady = false;
    Context::InitializeDefault(1, [&] { isReady = true; });
    Testing::WaitFor([&] { return isReady; });
    const std::string body(std::size_t(state.range(0)), 'x');
    Testing::WebServer server([&](const Testing::WebCall&) { return Testing::WebReply{200, body}; });
    const auto request = Bytes(server.Url("/")).Get().Cache(Storage::Disk).As<std::string>();
    // Awaited before timing starts, so that the loop can find this answer in the cache.
    Testing::WaitFor(request.Send());
    for (auto _ : state) {
        std::vector<Engine::Task<std::string>> tasks;
        for (int i = 0; i < 8; ++i)
            tasks.push_back(request.Send());
        Engine::Workers::Drain();
        for (const auto& task : tasks)
            benchmark::DoNotOptimize(task.Result());
    }
    state.SetItemsProcessed(state.iterations() * 8);
    Context::Builder(*Context::Instance()).Destroy();
}
BENCHMARK(CachedRequests)->Arg(1 << 10)->Arg(1 << 20)->UseRealTime();

}
