#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <utility>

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

// What this thread logs while one of these exists is no fault of the program, and isn't reported.
class Unreported {
public:
    explicit Unreported(bool isTrue = true) : _before(std::exchange(_isOn, _isOn || isTrue)) {}
    ~Unreported() { _isOn = _before; }
    Unreported(const Unreported&) = delete;
    Unreported& operator=(const Unreported&) = delete;

    static bool IsOn() { return _isOn; }

private:
    static inline thread_local bool _isOn = false;
    bool _before;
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
