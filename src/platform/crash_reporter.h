#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "engine/core/log.h"

namespace Platform {

class ICrashReporter {
public:
    virtual ~ICrashReporter() = default;
    // From here on, errors of the log and crashes of the program are reported.
    virtual void Start(const std::string& version, const std::string& releaseStage) = 0;
    virtual void SetUser(const std::string& id, const std::string& email, const std::string& name) = 0;
    virtual void SetFeatureFlag(const std::string& name, const std::string& variant) = 0;
};

// Writes a line of JSON for every reported error, and a text file when the program itself breaks down.
class FileCrashReporter final : public ICrashReporter {
public:
    explicit FileCrashReporter(std::filesystem::path folder);
    ~FileCrashReporter() override;

    void Start(const std::string& version, const std::string& releaseStage) override;
    void SetUser(const std::string& id, const std::string& email, const std::string& name) override;
    void SetFeatureFlag(const std::string& name, const std::string& variant) override;

private:
    struct Data;
    std::shared_ptr<Data> _data;
};

}
