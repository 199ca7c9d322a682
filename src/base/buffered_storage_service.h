#pragma once

namespace Tavren::Services {

// The key-value store lives in memory; this is how it reaches the disk.
struct IBufferedStorageService {
    virtual ~IBufferedStorageService() = default;
    virtual bool Persist() = 0;  // writes the whole store; false: the disk has what it had
    virtual void Inflate() = 0;  // reads it back
};

}
