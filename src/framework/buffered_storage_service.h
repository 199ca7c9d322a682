#pragma once

namespace Tavren::Services {

// The key-value store lives in memory; this is how it reaches the disk.
struct IBufferedStorageService {
    virtual ~IBufferedStorageService() = default;
    virtual void Persist() = 0;  // writes the whole store
    virtual void Inflate() = 0;  // reads it back
};

}
