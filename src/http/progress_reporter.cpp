/*
 * Passes the progress of running transfers to their receivers. AddReporterRef files both under an
 * id and subscribes Report to the physics step; RemoveReporterRef drops the id and ends the
 * subscription with the last one. Only weak references are kept, so an entry doesn't prolong the
 * life of its transfer or receiver.
 */
#include "http/progress_reporter.h"

#include <map>

#include "engine/scene/world.h"
#include "engine/web/web_request.h"

using namespace Engine;

namespace Webbo::HostWebRequestReporter {

namespace {

struct Reporter {
    std::weak_ptr<const Progress> Receiver;
    std::weak_ptr<WebRequest> Request;
};

std::map<std::string, Reporter>& Reporters() {
    static std::map<std::string, Reporter> reporters;
    return reporters;
}

SubscriptionSlot& EveryStep() {
    static SubscriptionSlot slot;
    return slot;
}

void Report() {
    // A receiver may begin or end other transfers.
    const std::map<std::string, Reporter> present = Reporters();
    // An entry whose transfer or receiver has gone is skipped, but stays until its id is removed.
    for (const auto& [id, reporter] : present) {
        const auto request = reporter.Request.lock();
        const auto receiver = reporter.Receiver.lock();
        if (!request || !receiver || !*receiver) continue;
        (*receiver)(request->HasBody() ? request->UploadProgress() : request->DownloadProgress());
    }
}

}

// An entry added without a world stays silent until a later call subscribes.
void AddReporterRef(const std::string& id, std::weak_ptr<const Progress> progress, const WebRequestPtr& request) {
    Reporters()[id] = {std::move(progress), request};
    // Anew each time: the world may be another one.
    if (World::Exists()) EveryStep() = EveryPhysicsStep().Subscribe(Report);
}

void RemoveReporterRef(const std::string& id) {
    Reporters().erase(id);
    if (Reporters().empty()) EveryStep().Clear();
}

}
