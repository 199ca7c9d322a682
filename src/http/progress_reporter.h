#pragma once

#include <memory>
#include <string>

#include "http/async_operation.h"
#include "http/request.h"

// Tells the receivers of running transfers how far they are, once for each physics step.
namespace Webbo::HostWebRequestReporter {

void AddReporterRef(const std::string& id, std::weak_ptr<const Progress> progress, const WebRequestPtr& request);
void RemoveReporterRef(const std::string& id);

}
