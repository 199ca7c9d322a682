/*
 * Keeps the list of loaded bundles and hands out their files by name. A bundle reads through a
 * Source, which is either a folder, whose files are read when they are asked for, or a zip archive
 * held whole in memory. Loading builds the source first and then enters the bundle in the list,
 * unless its name is taken. Load keeps what it has read, so that later calls return the same
 * object, until Unload drops the source and the list entry.
 */
#include "engine/web/asset_bundle.h"

#include <zlib.h>

#include "engine/core/error.h"
#include "engine/core/file.h"

namespace Engine {

RECORD(BundleManifest, "Engine.BundleManifest, Engine") {
    type.Field("bundles", &BundleManifest::Bundles);
}

class AssetBundle::Source {
public:
    virtual ~Source() = default;
    virtual std::vector<std::string> Names() const = 0;
    virtual std::string Read(const std::string& name) const = 0;
};

namespace {

std::vector<std::shared_ptr<AssetBundle>>& Loaded() {
    static std::vector<std::shared_ptr<AssetBundle>> bundles;
    return bundles;
}

class Folder final : public AssetBundle::Source {
public:
    explicit Folder(std::filesystem::path path) : _path(std::move(path)) {
        if (!std::filesystem::is_directory(_path)) throw IoException("there is no folder " + _path.string());
    }
    // Names have forward slashes on every platform, as in an archive, and are sorted because the
    // iterator promises no order.
    std::vector<std::string> Names() const override {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(_path))
            if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(_path).generic_string());
        std::ranges::sort(names);
        return names;
    }
    std::string Read(const std::string& name) const override { return ReadFile(_path / name); }

private:
    std::filesystem::path _path;
};

// Reads the common kind of zip archive: one part, up to 4 GiB, files stored or deflated.
class Archive final : public AssetBundle::Source {
public:
    explicit Archive(std::string bytes) : _bytes(std::move(bytes)) {
        constexpr std::size_t endSize = 22;
        if (_bytes.size() < endSize) Fail("it is too short");
        // The end record is the last thing in the file, but for a comment.
        std::size_t end = _bytes.size() - endSize;
        // Steps back from 22 bytes before the end and gives up once the comment would have to be
        // longer than 65535 bytes.
        while (Number(end, 4) != 0x06054b50) {
            if (end == 0 || _bytes.size() - end > endSize + 0xffff) Fail("it has no end record");
            --end;
        }
        const std::size_t count = Number(end + 10, 2);
        std::size_t at = Number(end + 16, 4);
        for (std::size_t i = 0; i < count; ++i) {
            if (Number(at, 4) != 0x02014b50) Fail("its list of files is damaged");
            const std::size_t nameSize = Number(at + 28, 2);
            const std::string name(Part(at + 46, nameSize));
            // A name that ends in a slash is a folder without content; it is left out, but the
            // step to the next entry still has to pass over it.
            if (!name.ends_with('/'))
                _files[name] = {Number(at + 10, 2), Number(at + 16, 4), Number(at + 20, 4), Number(at + 24, 4),
                                Number(at + 42, 4)};
            at += 46 + nameSize + Number(at + 30, 2) + Number(at + 32, 2);
        }
    }
    std::vector<std::string> Names() const override {
        std::vector<std::string> names;
        for (const auto& [name, file] : _files)
            names.push_back(name);
        return names;
    }
    std::string Read(const std::string& name) const override {
        const File& file = _files.at(name);
        // The header in front of the content has its own lengths for the name and the extra data,
        // which may differ from those in the list, so they are read here. With a name of 9 bytes
        // and no extra data, the content begins 39 bytes after Start.
        const std::size_t start = file.Start + 30 + Number(file.Start + 26, 2) + Number(file.Start + 28, 2);
        const std::string_view packed = Part(start, file.PackedSize);
        std::string content;
        if (file.Method == 0) {
            content = packed;
        } else if (file.Method == 8) {
            content = Inflate(packed, file.Size);
        } else {
            Fail(name + " is packed in an unknown way");
        }
        // Also finds a deflate stream that broke off or was damaged: Inflate returns whatever came
        // out and leaves the verdict to this check.
        if (content.size() != file.Size || Checksum(content) != file.Checksum) Fail(name + " is damaged");
        return content;
    }
    static std::size_t Checksum(std::string_view bytes) {
        return crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    }

private:
    struct File {
        std::size_t Method;
        std::size_t Checksum;
        std::size_t PackedSize;
        std::size_t Size;
        std::size_t Start;
    };

    [[noreturn]] static void Fail(const std::string& why) {
        throw FormatException("The bundle can't be read: " + why + ".");
    }
    std::string_view Part(std::size_t start, std::size_t size) const {
        // Compares size with what is left instead of adding it to start, as a sum could overflow.
        // Headers and contents are both read through here, so a wrong offset ends in a format
        // error.
        if (start > _bytes.size() || size > _bytes.size() - start) Fail("it is cut off");
        return std::string_view(_bytes).substr(start, size);
    }
    // The lowest byte comes first: the bytes 34 12 give 0x1234.
    std::size_t Number(std::size_t start, std::size_t size) const {
        std::size_t number = 0;
        for (std::size_t i = size; i-- > 0;)
            number = number << 8 | static_cast<unsigned char>(Part(start, size)[i]);
        return number;
    }
    // The buffer gets its full size at once and doesn't grow, so the claimed size is tested before
    // the allocation: 10 packed bytes may claim up to 12099 bytes, while 12100 is refused.
    std::string Inflate(std::string_view packed, std::size_t size) const {
        // Deflate gains a factor of 1032 at most: a size beyond that is a lie.
        if (size / 1100 > packed.size()) Fail("it claims impossible sizes");
        std::string content(size, '\0');
        z_stream stream{};
        // Negative window bits make zlib expect a bare deflate stream, as zip files hold it,
        // without a zlib header and trailer.
        if (inflateInit2(&stream, -15) != Z_OK) Fail("there is no memory for it");
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
        stream.avail_in = uInt(packed.size());
        stream.next_out = reinterpret_cast<Bytef*>(content.data());
        stream.avail_out = uInt(content.size());
        inflate(&stream, Z_FINISH);
        content.resize(stream.total_out);
        inflateEnd(&stream);
        return content;
    }

    std::string _bytes;
    std::map<std::string, File, std::less<>> _files;
};

// The name is compared only after the source has been built, so a damaged archive is reported
// before a name that is taken.
std::shared_ptr<AssetBundle> Add(std::string name, std::unique_ptr<AssetBundle::Source> source) {
    for (const auto& bundle : Loaded())
        if (bundle->Name() == name) throw InvalidOperationException("A bundle named " + name + " is loaded already.");
    return Loaded().emplace_back(std::make_shared<AssetBundle>(std::move(name), std::move(source)));
}

}

std::shared_ptr<AssetBundle> AssetBundle::LoadFolder(const std::filesystem::path& folder) {
    return Add(folder.filename().string(), std::make_unique<Folder>(folder));
}

std::shared_ptr<AssetBundle> AssetBundle::LoadArchive(std::string name, std::string archive, std::uint32_t checksum) {
    CheckArchive(archive, checksum);
    return Add(std::move(name), std::make_unique<Archive>(std::move(archive)));
}

// Parses a copy and throws it away without touching the list of bundles, which is why it may run
// on any thread. The files inside aren't unpacked, so a damaged one shows only when it is read. A
// checksum of 0 means that none was given.
void AssetBundle::CheckArchive(const std::string& archive, std::uint32_t checksum) {
    if (checksum != 0 && Archive::Checksum(archive) != checksum)
        throw FormatException("The bundle isn't the one that was asked for: its checksum differs.");
    // The call of Names makes this an expression; Archive(archive) alone would be taken for a
    // declaration.
    Archive(archive).Names();
}

const std::vector<std::shared_ptr<AssetBundle>>& AssetBundle::AllLoaded() {
    return Loaded();
}

AssetBundle::AssetBundle(std::string name, std::unique_ptr<Source> source)
    : _name(std::move(name)), _source(std::move(source)) {}

AssetBundle::~AssetBundle() = default;

std::vector<std::string> AssetBundle::AssetNames() const {
    return _source ? _source->Names() : std::vector<std::string>();
}

// After Unload there are no names left, so the result is null. A read that fails throws before
// anything is kept, and the next call tries again.
std::shared_ptr<const BundledAsset> AssetBundle::Load(std::string_view asset) {
    for (const auto& loaded : _assets)
        if (loaded->Name == asset) return loaded;
    const std::vector<std::string> names = AssetNames();
    const auto name = std::ranges::find(names, asset);
    if (name == names.end()) return nullptr;
    return _assets.emplace_back(std::make_shared<BundledAsset>(*name, _source->Read(*name)));
}

void AssetBundle::Unload(bool withLoadedAssets) {
    if (!_isLoaded) return;
    _isLoaded = false;
    _source = nullptr;
    // The assets are shared, so everybody who still holds one sees its bytes vanish.
    if (withLoadedAssets)
        for (const auto& asset : _assets)
            asset->Bytes.clear();
    _assets.clear();
    // Has to stay last: the list may hold the final reference to this bundle, which is then
    // destroyed here.
    std::erase_if(Loaded(), [this](const auto& bundle) { return bundle.get() == this; });
}

}
