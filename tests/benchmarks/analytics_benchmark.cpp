/*
 * Measures the reporting of one game event through both analytics paths: routed to the publisher
 * service, and written by name and arguments to an events file. Everything but the event is built
 * once before the loop, so setting up the services and opening the files don't count.
 */
#include <benchmark/benchmark.h>

#include "framework/loading_service.h"
#include "model/analytics_events.h"
#include "model/progress.h"
#include "platform/analytics_client.h"
#include "platform/local_publisher_sdk.h"
#include "services/analytics/default_harbor_service.h"
#include "services/analytics/harbor_routes.h"
#include "support/test_services.h"
#include "support/test_world.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace {

// Satisfies the service's constructor and drops the progress it is told of.
struct NoLoading final : Lumo::ILoadingService {
    void Report(const Lumo::FluentProgress&) override {}
};

// What one event costs the frame in which it happens: both services, with their lines on the disk.
void ReportEvent(benchmark::State& state) {
    TestWorld world;
    TestLogger logger;
    NoLoading loading;
    Platform::LocalPublisherSdk sdk(world.PersistentData() / "publisher.jsonl");
    DefaultHarborService harbor(sdk, logger, loading, nullptr);
    Platform::FileAnalyticsClient client(world.PersistentData() / "events.jsonl");
    client.Initialize("", "");
    const HarborAnalyticsContext context{.Properties = Share(Properties{})};
    for (auto _ : state) {
        // Made inside the loop, because building the event is part of its cost to the frame.
        const ResourceReceived event({CollectableType::Tickets, 2}, ResourceSourceType::Timer);
        HarborRoutes::Route(event, context, harbor);
        client.LogEvent(event.Name(), *event.Args());
    }
}
BENCHMARK(ReportEvent);

}
