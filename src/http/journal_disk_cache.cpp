/*
 * Stores values as files under a key and keeps a text journal that is replayed on opening. Open
 * reads the journal into _entries, drops what was left half changed and hands out a shared cache.
 * Edit writes a DIRTY line before it gives out an Editor, whose writers fill ".tmp" files;
 * CompleteEdit renames them over the clean files and then writes CLEAN, or drops them. Get opens
 * the clean files into a Snapshot. Entries, sizes and unflushed journal lines are shared under one
 * recursive lock, since these methods call one another while they hold it.
 */
#include "http/journal_disk_cache.h"

#include "engine/core/error.h"
#include "engine/core/format.h"
#include "engine/core/text.h"

using namespace Engine;

namespace Webbo {

namespace {

// These words are stored in the journal. With one of them changed, ReadJournalLine refuses
// existing journals and Open empties their folders.
constexpr std::string_view cleanFlag = "CLEAN";
constexpr std::string_view dirtyFlag = "DIRTY";
constexpr std::string_view removeFlag = "REMOVE";
constexpr std::string_view readFlag = "READ";

// A key is both a word in a journal line and the start of a file name, so spaces, line feeds,
// slashes and dots must stay out. Without dots, even the key "journal" gives "journal.0" and can't
// hit "journal.tmp" or "journal.bkp".
bool IsLegalKey(std::string_view key) {
    return !key.empty() && key.size() <= 120 && std::ranges::all_of(key, [](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9') || letter == '_' || letter == '-';
    });
}

[[noreturn]] void FailLine(const std::string& line) {
    throw IoException("unexpected journal line: " + line);
}

std::string Joined(const std::vector<std::string>& texts) {
    std::string joined;
    for (const std::string& text : texts)
        joined += (joined.empty() ? "" : ", ") + text;
    return joined;
}

// This is 2^60, far below the limit of a 64-bit integer, so that ProcessJournal can add up lengths
// from the journal without an overflow.
constexpr std::int64_t MostBytes = std::int64_t(1) << 60;

constexpr const char* endedMessage = "this change of the entry has ended already";

// A query that fails counts as a missing file.
bool Exists(const std::filesystem::path& file) {
    std::error_code error;
    return std::filesystem::exists(file, error);
}

// A missing file is no error for remove, so callers needn't look first.
void DeleteIfExists(const std::filesystem::path& file) {
    std::error_code error;
    std::filesystem::remove(file, error);
    if (error) throw IoException("failed to delete " + file.string());
}

std::int64_t SizeOf(const std::filesystem::path& file) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(file, error);
    if (error) throw IoException("failed to measure " + file.string() + ": " + error.message());
    return std::int64_t(size);
}

// An existing target is replaced. CompleteEdit relies on this to put a new value in the place of
// the old one.
void RenameTo(const std::filesystem::path& from, const std::filesystem::path& to) {
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (error) throw IoException("failed to move " + from.string() + ": " + error.message());
}

}

// --- entries

UnsafeEntry::UnsafeEntry(std::string key, std::filesystem::path directory, int valueCount)
    : Key(std::move(key)), Directory(std::move(directory)), FileLengths(std::size_t(valueCount)) {}

std::filesystem::path UnsafeEntry::CleanFileAt(int index) const {
    return Directory / (Key + "." + std::to_string(index));
}

std::filesystem::path UnsafeEntry::DirtyFileAt(int index) const {
    return Directory / (Key + "." + std::to_string(index) + ".tmp");
}

std::string UnsafeEntry::GetLengths() const {
    std::string text;
    for (const std::int64_t length : FileLengths)
        text += " " + std::to_string(length);
    return text;
}

// Takes the lengths over only when all of them are good. With two values, "5 17" gives {5, 17},
// while "5", "5 x" and "5 -1" raise an IoException, upon which Open empties the folder.
void UnsafeEntry::SetLengths(const std::vector<std::string>& texts) {
    std::vector<std::int64_t> lengths;
    for (const std::string& text : texts)
        if (const auto length = ParseInteger(text); length && *length >= 0) lengths.push_back(*length);
    if (texts.size() != FileLengths.size() || lengths.size() != texts.size()) FailLine("[" + Joined(texts) + "]");
    FileLengths = std::move(lengths);
}

// --- changes

Editor::Editor(std::shared_ptr<JournalDiskCache> parent, std::shared_ptr<UnsafeEntry> entry)
    : _parent(std::move(parent)),
      _entry(std::move(entry)),
      _written(_entry->IsReadable ? 0 : std::size_t(_parent->ValueCount())) {}

// After a commit, an abort or the cache's Dispose this is no longer the current editor, and
// nothing is left to do. The lock is released at the end of the body, before _parent goes, which
// may be the last owner of the cache and its mutex.
Editor::~Editor() {
    const std::lock_guard lock(_parent->_guard);
    if (_entry->CurrentEditor != this) return;
    try {
        _parent->CompleteEdit(*this, false);
    } catch (const Error&) {
        // The journal says that this change was never finished; the next opening cleans up.
        _entry->CurrentEditor = nullptr;
    }
}

std::unique_ptr<CacheFile> Editor::ReaderInstanceAt(int index) {
    const std::lock_guard lock(_parent->_guard);
    if (_entry->CurrentEditor != this) throw InvalidOperationException(endedMessage);
    return _entry->IsReadable ? CacheFile::OpenToRead(_entry->CleanFileAt(index)) : nullptr;
}

std::unique_ptr<CacheFile> Editor::WriterInstanceAt(int index) {
    if (index < 0 || index >= _parent->ValueCount())
        throw ArgumentException(
            Format("Expected index {0} to be greater than 0 and less than the maximum value count of {1}", index,
                   _parent->ValueCount()));
    const std::lock_guard lock(_parent->_guard);
    if (_entry->CurrentEditor != this) throw InvalidOperationException(endedMessage);
    // Only a new entry has flags. CompleteEdit refuses to commit it until each index has been
    // asked for here.
    if (!_entry->IsReadable) _written[std::size_t(index)] = true;
    const std::filesystem::path file = _entry->DirtyFileAt(index);
    // The first try can fail because the folder has vanished, so it is made again before the
    // second one.
    if (auto writer = CacheFile::OpenToAppend(file)) return writer;
    std::error_code error;
    std::filesystem::create_directories(_entry->Directory, error);
    return CacheFile::OpenToAppend(file);
}

void Editor::PutAt(int index, std::string_view bytes) {
    const auto writer = WriterInstanceAt(index);
    if (!writer) throw IoException("can't write " + _entry->DirtyFileAt(index).string());
    writer->WriteAll(bytes);
}

// For an entry that was committed before, the flags are empty and the answer is false. A negative
// index turns into a huge unsigned one and gives false too.
bool Editor::WrittenAt(int index) const {
    return std::size_t(index) < _written.size() && _written[std::size_t(index)];
}

void Editor::Commit() {
    const std::lock_guard lock(_parent->_guard);
    try {
        // This can become false without an error: when a temporary file of a new entry has
        // vanished, CompleteEdit drops the change, and only Committed tells.
        _isCommitted = _parent->CompleteEdit(*this, true);
    } catch (const Error&) {
        // Still being the current editor means that the failure came in the middle, perhaps with
        // some values already renamed. Old and new values must not stay mixed, so the whole entry
        // goes. When CompleteEdit has already ended the change, as for a value never written, the
        // error is only passed on.
        if (_entry->CurrentEditor == this) {
            _parent->CompleteEdit(*this, false);
            _parent->Remove(_entry->Key);
        }
        throw;
    }
}

// Raises an error when the change has ended already, where the destructor would do nothing.
void Editor::Abort() {
    _parent->CompleteEdit(*this, false);
}

// --- readings

CacheFile& Snapshot::ReaderAt(int index) const {
    return *_readers.at(std::size_t(index));
}

// Unlike the open reader, this is just a path: after a later commit it leads to the new bytes.
std::string Snapshot::UnsafeUrlAt(int index) const {
    return "file://" + std::filesystem::absolute(ReaderAt(index).Path()).string();
}

std::int64_t Snapshot::LengthAt(int index) const {
    const auto parent = _parent.lock();
    // Without a cache there is no lock to take, but no change either, since each Editor keeps the
    // cache alive. The lock is declared after the parent and so released before it, even if this
    // was its last owner.
    const auto lock = parent ? std::unique_lock(parent->_guard) : std::unique_lock<std::recursive_mutex>();
    return _entry->FileLengths.at(std::size_t(index));
}

std::unique_ptr<Editor> Snapshot::Edit() const {
    const auto parent = _parent.lock();
    return parent ? parent->Edit(_entry->Key, _sequenceNumber) : nullptr;
}

// --- the cache

JournalDiskCache::JournalDiskCache(std::filesystem::path directory, int appVersion, int valueCount,
                                   std::int64_t maxSize, int compactThreshold)
    : _directory(std::move(directory)),
      _appVersion(appVersion),
      _valueCount(valueCount),
      _compactThreshold(compactThreshold),
      _maxSize(maxSize) {}

std::shared_ptr<JournalDiskCache> JournalDiskCache::Open(const std::filesystem::path& directory, int appVersion,
                                                         int valueCount, std::int64_t maxSize, int compactThreshold) {
    if (maxSize < 1) throw ArgumentException("maxSize <= 0");
    if (valueCount < 1) throw ArgumentException("valueCount <= 0");
    const auto make = [&] {
        return std::shared_ptr<JournalDiskCache>(
            new JournalDiskCache(directory, appVersion, valueCount, maxSize, compactThreshold));
    };
    const std::filesystem::path journal = directory / JournalFile;
    const std::filesystem::path backup = directory / JournalFileBackup;
    // A backup exists only around the exchange in RebuildJournal. Beside a journal it is a
    // leftover; alone it means that the exchange stopped between the two renames, and it becomes
    // the journal again.
    if (Exists(backup)) {
        if (Exists(journal)) {
            DeleteIfExists(backup);
        } else {
            RenameTo(backup, journal);
        }
    }
    if (Exists(journal)) {
        const auto cache = make();
        try {
            const bool isWhole = cache->ReadJournal();
            cache->ProcessJournal();
            // The torn end is still in the file. Without a rewrite the next record would be
            // appended to it and spoil that line.
            if (!isWhole) cache->RebuildJournal();
            return cache;
        } catch (const IoException&) {
            // The damaged journal can't tell which files are whole, so all go. A fresh object
            // follows below, because this one is closed and may hold half of the entries.
            cache->Delete();
        }
    }
    std::error_code error;
    std::filesystem::create_directories(directory, error);
    if (error) throw IoException("can't make the folder " + directory.string() + ": " + error.message());
    const auto cache = make();
    cache->RebuildJournal();
    return cache;
}

JournalDiskCache::~JournalDiskCache() {
    try {
        Dispose();
    } catch (const Error&) {
        // What the journal lacks now is found missing at the next opening.
    }
}

void JournalDiskCache::ValidateKey(const std::string& key) {
    if (!IsLegalKey(key)) throw ArgumentException("invalid key: keys must match regex ^[a-z0-9_-]{1,120}$: " + key);
}

void JournalDiskCache::CheckNotClosed() const {
    if (!_journalWriter) throw InvalidOperationException("cache is closed");
}

bool JournalDiskCache::ReadJournal() {
    const auto reader = CacheFile::OpenToRead(_directory / JournalFile);
    if (!reader) throw IoException("can't read the journal in " + _directory.string());
    std::string text = reader->ReadToEnd();
    // The program may have ended while it wrote the last line; what that one wanted to say never happened.
    const std::size_t end = text.rfind('\n') + 1;
    // For "CLEAN a 5\nDIRT" the end is 10, and "DIRT" is cut off. Without any line feed rfind
    // gives npos, which plus one is 0, and nothing remains.
    const bool isWhole = end == text.size();
    text.resize(end);

    std::vector<std::string> lines = Split(text, '\n');
    if (!lines.empty()) lines.pop_back();  // behind the last line feed
    const std::vector<std::string> header = {std::string(Magic), std::string(Version1), std::to_string(_appVersion),
                                             std::to_string(_valueCount), ""};
    std::vector<std::string> found(lines.begin(),
                                   lines.begin() + std::ptrdiff_t(std::min(lines.size(), header.size())));
    // The version is part of the header, so another appVersion or valueCount fails here, and Open
    // starts with an empty folder.
    if (found != header) {
        found.resize(header.size());
        throw IoException("unexpected journal header: [" + Joined({found[0], found[1], found[3], found[4]}));
    }
    for (std::size_t i = header.size(); i < lines.size(); ++i)
        ReadJournalLine(lines[i]);
    // One line for each entry is enough; the rest is redundant. With 10 records and 4 entries left
    // this gives 6.
    _redundantCount = int(lines.size() - header.size()) - int(_entries.Count());
    _journalWriter = CacheFile::OpenToAppend(_directory / JournalFile);
    if (!_journalWriter) throw IoException("can't write the journal in " + _directory.string());
    return isWhole;
}

void JournalDiskCache::ReadJournalLine(const std::string& line) {
    const std::vector<std::string> words = Split(line, ' ');
    if (words.size() < 2 || !IsLegalKey(words[1])) FailLine(line);
    const std::string& word = words[0];
    const std::string& key = words[1];
    const bool isAlone = words.size() == 2;
    if (isAlone && word == removeFlag) {
        _entries.Remove(key);
        return;
    }
    // DIRTY comes before the first CLEAN of a key, so an entry has to be made for any of the
    // remaining words.
    const EntryPtr* const known = _entries.TryGetValue(key);
    const EntryPtr entry =
        known ? *known : _entries.Add(key, std::make_shared<UnsafeEntry>(key, _directory, _valueCount));
    // CLEAN ends the change begun by DIRTY, whether it was committed or aborted; the lengths
    // behind it are the valid ones. "CLEAN abc 5 17" makes two values of 5 and 17 bytes.
    if (!isAlone && word == cleanFlag) {
        entry->IsReadable = true;
        entry->IsAbandoned = false;
        entry->SetLengths({words.begin() + 2, words.end()});
    } else if (isAlone && word == dirtyFlag) {
        entry->IsAbandoned = true;
    } else if (!isAlone || word != readFlag) {
        FailLine(line);
    }
}

void JournalDiskCache::ProcessJournal() {
    DeleteIfExists(_directory / JournalFileTemp);
    // The loop runs over a copy, since Remove would disturb an iteration of _entries itself.
    for (const auto& [key, entry] : std::vector(_entries.begin(), _entries.end())) {
        if (!entry->IsAbandoned) {
            for (const std::int64_t length : entry->FileLengths) {
                // Comparing with what is left of the limit avoids the overflow that adding first
                // could cause.
                if (length > MostBytes - _size) throw IoException("the journal speaks of more than any disk holds");
                _size += length;
            }
            continue;
        }
        // The last change never ended. Even an entry committed earlier loses its clean files,
        // because some may already have been replaced before the CLEAN line was due.
        for (int i = 0; i < _valueCount; ++i) {
            DeleteIfExists(entry->CleanFileAt(i));
            DeleteIfExists(entry->DirtyFileAt(i));
        }
        _entries.Remove(key);
    }
}

void JournalDiskCache::RebuildJournal() {
    std::string text = Format("{0}\n{1}\n{2}\n{3}\n\n", Magic, Version1, _appVersion, _valueCount);
    // An entry under change gets DIRTY here, so that it is still dropped if the program ends
    // before the change does.
    for (const auto& [key, entry] : _entries)
        text += std::string(entry->CurrentEditor ? dirtyFlag : cleanFlag) + " " + key +
                (entry->CurrentEditor ? "" : entry->GetLengths()) + "\n";
    const std::filesystem::path journal = _directory / JournalFile;
    const std::filesystem::path fresh = _directory / JournalFileTemp;
    const std::filesystem::path backup = _directory / JournalFileBackup;
    DeleteIfExists(fresh);
    const auto writer = CacheFile::OpenToAppend(fresh);
    if (!writer) throw IoException("can't write " + fresh.string());
    writer->WriteAll(text);
    // From here on the old journal is only a backup; should the program end in between, the next opening takes it.
    if (Exists(journal)) RenameTo(journal, backup);
    RenameTo(fresh, journal);
    DeleteIfExists(backup);
    // The new journal was written from _entries, which already contain what these waiting lines
    // say.
    _unflushed.clear();
    _redundantCount = 0;
    _journalWriter = CacheFile::OpenToAppend(journal);
    if (!_journalWriter) throw IoException("can't write the journal in " + _directory.string());
}

// Both limits must be reached. With a threshold of 2000 and 5000 entries, 2000 redundant records
// don't suffice but 5000 do; so a rewrite of many entries isn't repeated for little gain.
bool JournalDiskCache::JournalRebuildRequired() const {
    return _redundantCount >= _compactThreshold && _redundantCount >= int(_entries.Count());
}

// Only adds to the waiting text, for example "CLEAN abc 5 17" and a line feed. FlushJournal,
// Dispose or a rewrite brings it to the disk.
void JournalDiskCache::WriteRecord(std::string_view word, const UnsafeEntry& entry, bool hasLengths) {
    _unflushed += std::string(word) + " " + entry.Key + (hasLengths ? entry.GetLengths() : "") + "\n";
}

void JournalDiskCache::FlushJournal() {
    // What a full disk doesn't take now stays for the next time, so that no line is ever torn.
    std::string_view rest = _unflushed;
    try {
        _journalWriter->Write(rest);
    } catch (...) {
        // The rest points into _unflushed itself, so it is copied to a new string before the old
        // text is overwritten.
        _unflushed = std::string(rest);
        throw;
    }
    _unflushed.clear();
}

std::unique_ptr<Snapshot> JournalDiskCache::Get(const std::string& key) {
    const std::lock_guard lock(_guard);
    CheckNotClosed();
    ValidateKey(key);
    const EntryPtr* const found = _entries.TryGetValue(key);
    if (!found || !(*found)->IsReadable) return nullptr;
    auto snapshot = std::make_unique<Snapshot>();
    snapshot->_parent = weak_from_this();
    snapshot->_entry = *found;
    // Snapshot::Edit hands this back to Edit, which refuses once a commit has given the entry
    // another number.
    snapshot->_sequenceNumber = (*found)->SequenceNumber;
    for (int i = 0; i < _valueCount; ++i) {
        auto reader = CacheFile::OpenToRead((*found)->CleanFileAt(i));
        // Somebody else took the file away or cut it short.
        if (!reader || reader->Size() != (*found)->FileLengths[std::size_t(i)]) return nullptr;
        snapshot->_readers.push_back(std::move(reader));
    }
    // A READ line holds nothing that a rewritten journal needs, so it is redundant from the start.
    ++_redundantCount;
    WriteRecord(readFlag, **found);
    FlushJournal();
    if (JournalRebuildRequired()) Collect();
    return snapshot;
}

std::unique_ptr<Editor> JournalDiskCache::Edit(const std::string& key, std::int64_t expectedSequenceNumber) {
    const std::lock_guard lock(_guard);
    CheckNotClosed();
    ValidateKey(key);
    const EntryPtr* const found = _entries.TryGetValue(key);
    // An entry has one editor at a time; a second caller gets null and doesn't wait.
    if (found && (*found)->CurrentEditor) return nullptr;
    if (expectedSequenceNumber != AnySequenceNumber && (!found || (*found)->SequenceNumber != expectedSequenceNumber))
        return nullptr;
    const EntryPtr entry =
        found ? *found : _entries.Add(key, std::make_shared<UnsafeEntry>(key, _directory, _valueCount));
    std::unique_ptr<Editor> editor(new Editor(shared_from_this(), entry));
    entry->CurrentEditor = editor.get();
    // DIRTY must be written before the caller can touch a file, or a crash would leave changes the
    // journal knows nothing of. If the flush fails, the editor's destructor ends the change and
    // takes a new entry out again.
    WriteRecord(dirtyFlag, *entry);
    FlushJournal();
    return editor;
}

// Ends a change in either way. The order matters: files first, then the CLEAN or REMOVE line, so
// that a crash in between leaves DIRTY as the last word and the next opening removes the entry.
bool JournalDiskCache::CompleteEdit(Editor& editor, bool isSuccess) {
    const std::lock_guard lock(_guard);
    UnsafeEntry& entry = *editor._entry;
    if (entry.CurrentEditor != &editor) throw InvalidOperationException(endedMessage);
    // A new entry needs all its values. One committed before may leave some out; they keep their
    // old file and length.
    if (isSuccess && !entry.IsReadable) {
        for (int i = 0; i < _valueCount; ++i) {
            if (!editor.WrittenAt(i)) {
                CompleteEdit(editor, false);
                throw InvalidOperationException(Format("newly created entry didn't create value for index {0}", i));
            }
            if (!Exists(entry.DirtyFileAt(i))) return CompleteEdit(editor, false);
        }
    }
    for (int i = 0; i < _valueCount; ++i) {
        const std::filesystem::path dirty = entry.DirtyFileAt(i);
        if (!isSuccess) {
            DeleteIfExists(dirty);
        } else if (Exists(dirty)) {
            const std::filesystem::path clean = entry.CleanFileAt(i);
            RenameTo(dirty, clean);
            std::int64_t& length = entry.FileLengths[std::size_t(i)];
            // The old length is exchanged for the new one: replacing 5 bytes with 17 raises the
            // total by 12.
            _size -= length;
            length = SizeOf(clean);
            _size += length;
        }
    }
    ++_redundantCount;
    entry.CurrentEditor = nullptr;
    // An aborted change of a committed entry also writes CLEAN, with the old lengths, to cancel
    // its DIRTY line. An aborted new entry has nothing to return to and is removed.
    if (entry.IsReadable || isSuccess) {
        entry.IsReadable = true;
        WriteRecord(cleanFlag, entry, true);
        // An abort leaves the number alone, so snapshots taken before it can still start an edit.
        if (isSuccess) entry.SequenceNumber = _nextSequenceNumber++;
    } else {
        WriteRecord(removeFlag, entry);
        _entries.Remove(entry.Key);
    }
    FlushJournal();
    if (_size > _maxSize || JournalRebuildRequired()) Collect();
    return isSuccess;
}

bool JournalDiskCache::Remove(const std::string& key) {
    const std::lock_guard lock(_guard);
    CheckNotClosed();
    ValidateKey(key);
    const EntryPtr* const found = _entries.TryGetValue(key);
    if (!found || (*found)->CurrentEditor) return false;
    // The copy keeps the entry alive, since RemoveEntry takes the dictionary's own pointer away.
    RemoveEntry(EntryPtr(*found));
    if (JournalRebuildRequired()) Collect();
    return true;
}

void JournalDiskCache::RemoveEntry(const EntryPtr& entry) {
    for (int i = 0; i < _valueCount; ++i) {
        DeleteIfExists(entry->CleanFileAt(i));
        // Setting the length to 0 keeps a repeated try right: if the second file can't be deleted,
        // the first one's bytes aren't subtracted again next time.
        _size -= std::exchange(entry->FileLengths[std::size_t(i)], 0);
    }
    ++_redundantCount;
    WriteRecord(removeFlag, *entry);
    _entries.Remove(entry->Key);
}

void JournalDiskCache::TrimToSize() {
    // Goes from the front and stops as soon as the total fits. The iterator moves on before the
    // entry is removed, as it would otherwise point to what is gone. Entries under change are
    // passed over, so the total can stay above the maximum.
    for (auto next = _entries.begin(); _size > _maxSize && next != _entries.end();) {
        const EntryPtr entry = next->second;
        ++next;
        if (entry->CurrentEditor) continue;
        try {
            RemoveEntry(entry);
        } catch (const IoException&) {
            // It can't go now; the next one can.
        }
    }
}

void JournalDiskCache::Flush() {
    const std::lock_guard lock(_guard);
    CheckNotClosed();
    TrimToSize();
    FlushJournal();
}

// Does nothing on a closed cache, where Flush raises an error.
void JournalDiskCache::Collect() {
    const std::lock_guard lock(_guard);
    if (!_journalWriter) return;
    TrimToSize();
    if (JournalRebuildRequired()) RebuildJournal();
}

void JournalDiskCache::Dispose() {
    const std::lock_guard lock(_guard);
    if (!_journalWriter) return;
    // Open changes are aborted while the journal can still be written, because CompleteEdit
    // flushes to it. Again over a copy, as aborting a new entry removes it.
    for (const auto& [key, entry] : std::vector(_entries.begin(), _entries.end()))
        if (entry->CurrentEditor) CompleteEdit(*entry->CurrentEditor, false);
    TrimToSize();
    // Taking the writer out first closes the cache even if the last write fails, and makes a
    // second Dispose do nothing.
    const std::unique_ptr<CacheFile> writer = std::move(_journalWriter);
    writer->WriteAll(std::exchange(_unflushed, {}));
}

void JournalDiskCache::Delete() {
    const std::lock_guard lock(_guard);
    try {
        Dispose();
    } catch (const IoException&) {
        // The folder goes anyway, so unwritten lines don't matter, but the journal file has to be
        // let go and the cache count as closed.
        _journalWriter = nullptr;
    }
    std::error_code error;
    std::filesystem::remove_all(_directory, error);
    if (error) throw IoException("failed to delete " + _directory.string() + ": " + error.message());
}

bool JournalDiskCache::Closed() const {
    const std::lock_guard lock(_guard);
    return !_journalWriter;
}

std::int64_t JournalDiskCache::Size() const {
    const std::lock_guard lock(_guard);
    return _size;
}

std::int64_t JournalDiskCache::MaxSize() const {
    const std::lock_guard lock(_guard);
    return _maxSize;
}

// A smaller limit works at once: Collect removes entries until the total fits, apart from those
// under change or impossible to delete.
void JournalDiskCache::SetMaxSize(std::int64_t bytes) {
    const std::lock_guard lock(_guard);
    _maxSize = bytes;
    Collect();
}

}
