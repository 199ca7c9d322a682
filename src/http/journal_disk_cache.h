#pragma once

#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "http/cache_file.h"
#include "http/linked_dictionary.h"

namespace Webbo {

class Editor;
class JournalDiskCache;

// One key of the cache. Every access happens under the cache's lock.
struct UnsafeEntry {
    UnsafeEntry(std::string key, std::filesystem::path directory, int valueCount);
    std::filesystem::path CleanFileAt(int index) const;  // "key.0"
    std::filesystem::path DirtyFileAt(int index) const;  // "key.0.tmp"
    std::string GetLengths() const;                      // " 5 17"
    void SetLengths(const std::vector<std::string>& texts);

    const std::string Key;
    const std::filesystem::path Directory;
    std::vector<std::int64_t> FileLengths;
    bool IsReadable = false;  // was committed at least once
    std::int64_t SequenceNumber = 0;
    Editor* CurrentEditor = nullptr;
    bool IsAbandoned = false;  // while the journal is read: a change began and hasn't ended yet
};

// A change of one entry. It is seen by nobody until Commit; letting go of an unfinished one aborts it.
class Editor {
public:
    ~Editor();
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    // What the entry held before the change; null for a new entry or a missing file.
    std::unique_ptr<CacheFile> ReaderInstanceAt(int index);
    std::unique_ptr<CacheFile> WriterInstanceAt(int index);  // null when it can't be opened
    void PutAt(int index, std::string_view bytes);
    void Put(std::string_view bytes) { PutAt(0, bytes); }
    bool WrittenAt(int index) const;
    // Raises what kept the change from being stored; a half stored entry is gone then.
    void Commit();
    void Abort();
    bool Committed() const { return _isCommitted; }

private:
    friend JournalDiskCache;
    Editor(std::shared_ptr<JournalDiskCache> parent, std::shared_ptr<UnsafeEntry> entry);

    const std::shared_ptr<JournalDiskCache> _parent;
    const std::shared_ptr<UnsafeEntry> _entry;
    std::vector<char> _written;  // one flag for each value of a new entry; empty for others
    bool _isCommitted = false;
};

// The values of an entry as they were when it was read; later changes don't touch them.
class Snapshot {
public:
    CacheFile& ReaderAt(int index) const;
    std::string BytesAt(int index) const { return ReaderAt(index).ReadToEnd(); }  // what hasn't been read yet
    std::string UnsafeUrlAt(int index) const;                                     // "file://" and the full path
    std::int64_t LengthAt(int index) const;                                       // the present one
    // Null when the entry has changed since or is being changed.
    std::unique_ptr<Editor> Edit() const;

private:
    friend JournalDiskCache;
    std::weak_ptr<JournalDiskCache> _parent;
    std::shared_ptr<UnsafeEntry> _entry;
    std::int64_t _sequenceNumber = 0;
    std::vector<std::unique_ptr<CacheFile>> _readers;
};

// Files in a folder, by key, each entry with the same number of values. Above the maximum size the least recently used
// entries go. A journal beside the files says what belongs to whom, so that after a crash only whole entries are left.
// Keys have 1 to 120 lower-case letters, digits, "_" and "-". Safe on any thread.
class JournalDiskCache : public std::enable_shared_from_this<JournalDiskCache> {
public:
    static constexpr const char* JournalFile = "journal";
    static constexpr const char* JournalFileTemp = "journal.tmp";
    static constexpr const char* JournalFileBackup = "journal.bkp";
    static constexpr std::string_view Magic = "webbo.caches.disk.journal";
    static constexpr std::string_view Version1 = "1";
    static constexpr std::int64_t AnySequenceNumber = -1;

    // A folder of another version or with a damaged journal is emptied. Raises an I/O error when there can't be one.
    static std::shared_ptr<JournalDiskCache> Open(const std::filesystem::path& directory, int appVersion,
                                                  std::int64_t maxSize) {
        return Open(directory, appVersion, 1, maxSize, 2000);
    }
    static std::shared_ptr<JournalDiskCache> Open(const std::filesystem::path& directory, int appVersion,
                                                  int valueCount, std::int64_t maxSize, int compactThreshold);
    ~JournalDiskCache();
    JournalDiskCache(const JournalDiskCache&) = delete;
    JournalDiskCache& operator=(const JournalDiskCache&) = delete;

    std::unique_ptr<Snapshot> Get(const std::string& key);  // null when there is nothing to read
    std::unique_ptr<Editor> Edit(const std::string& key, std::int64_t expectedSequenceNumber = AnySequenceNumber);
    bool Remove(const std::string& key);
    void Flush();
    void Collect();
    void Dispose();
    void Delete();  // with the whole folder

    bool Closed() const;
    int ValueCount() const { return _valueCount; }
    const std::filesystem::path& Directory() const { return _directory; }
    std::int64_t Size() const;
    std::int64_t MaxSize() const;
    void SetMaxSize(std::int64_t bytes);

private:
    friend Editor;
    friend Snapshot;
    using EntryPtr = std::shared_ptr<UnsafeEntry>;

    JournalDiskCache(std::filesystem::path directory, int appVersion, int valueCount, std::int64_t maxSize,
                     int compactThreshold);
    static void ValidateKey(const std::string& key);
    void CheckNotClosed() const;

    bool ReadJournal();  // false when its last line was cut off
    void ReadJournalLine(const std::string& line);
    void ProcessJournal();
    void RebuildJournal();
    bool JournalRebuildRequired() const;
    void WriteRecord(std::string_view word, const UnsafeEntry& entry, bool hasLengths = false);
    void FlushJournal();

    bool CompleteEdit(Editor& editor, bool isSuccess);  // false when the change was dropped
    void RemoveEntry(const EntryPtr& entry);
    void TrimToSize();

    mutable std::recursive_mutex _guard;
    const std::filesystem::path _directory;
    const int _appVersion;
    const int _valueCount;
    const int _compactThreshold;
    std::int64_t _maxSize;
    std::int64_t _size = 0;
    std::unique_ptr<CacheFile> _journalWriter;  // null once the cache is closed
    std::string _unflushed;
    int _redundantCount = 0;  // records that a rewriting would drop
    std::int64_t _nextSequenceNumber = 0;
    LinkedDictionary<std::string, EntryPtr> _entries;
};

}
