#include "engine/web/asset_bundle.h"

#include <gtest/gtest.h>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/task.h"
#include "engine/core/text.h"
#include "engine/web/bundle_cache.h"
#include "engine/web/web_request.h"
#include "support/temporary_folder.h"
#include "support/web_server.h"

using namespace Engine;

namespace {

// Made with another program: "assetbundlemanifest" is stored, "cars/red.txt" deflated.
const std::string archive = FromBase64(
    "UEsDBBQAAAAAAAAAIVgtxdCUDgAAAA4AAAATAAAAYXNzZXRidW5kbGVtYW5pZmVzdHsiYnVuZGxlcyI6W119UEsDBBQAAAAIAAAAIVgcVvBgDQAA"
    "ACADAAAMAAAAY2Fycy9yZWQudHh0K0pNUSgaxaN4FGPFAFBLAQIUAxQAAAAAAAAAIVgtxdCUDgAAAA4AAAATAAAAAAAAAAAAAACAAQAAAABhc3Nl"
    "dGJ1bmRsZW1hbmlmZXN0UEsBAhQDFAAAAAgAAAAhWBxW8GANAAAAIAMAAAwAAAAAAAAAAAAAAIABPwAAAGNhcnMvcmVkLnR4dFBLBQYAAAAAAgAC"
    "AHsAAAB2AAAAAAA=");

TEST(AssetBundle, IsKnownByNameAndKeepsWhatWasLoadedFromIt) {
    const auto bundle = AssetBundle::LoadArchive("cars", archive, 0xa4a2f2bd);
    EXPECT_EQ(bundle->AssetNames(), (std::vector<std::string>{"assetbundlemanifest", "cars/red.txt"}));
    EXPECT_THROW(AssetBundle::LoadArchive("cars", archive), InvalidOperationException);
    const auto red = bundle->Load("cars/red.txt");
    ASSERT_TRUE(red);
    EXPECT_EQ(red->Bytes.size(), 800u);
    EXPECT_EQ(bundle->Load("cars/red.txt"), red);
    EXPECT_FALSE(bundle->Load("../cars/red.txt"));
    bundle->Unload(false);
    EXPECT_EQ(red->Bytes.substr(0, 8), "red red ");
    EXPECT_FALSE(bundle->Load("cars/red.txt"));
    EXPECT_TRUE(AssetBundle::AllLoaded().empty());
}

TEST(AssetBundle, RefusesADamagedArchiveWhereverItIsCutOrChanged) {
    EXPECT_THROW(AssetBundle::LoadArchive("cars", archive, 1), FormatException);
    for (std::size_t size = 0; size < archive.size(); ++size)
        EXPECT_THROW(AssetBundle::LoadArchive("cars", archive.substr(0, size)), FormatException) << size;
    // Any single wrong byte: an error, or the right content all the same.
    for (std::size_t i = 0; i < archive.size(); ++i) {
        std::string changed = archive;
        changed[i] = char(~changed[i]);
        try {
            const auto bundle = AssetBundle::LoadArchive("cars", changed);
            const ScopeGuard guard([&] { bundle->Unload(true); });
            if (const auto red = bundle->Load("cars/red.txt")) EXPECT_EQ(red->Bytes.substr(0, 8), "red red ") << i;
        } catch (const FormatException&) {
        }
    }
}

TEST(BundleCache, KeepsDownloadsByEditionAndDropsTheOldestFirst) {
    const Testing::TemporaryFolder folder;
    Testing::WebServer server([](const Testing::WebCall&) { return Testing::WebReply{200, archive}; });
    const auto cache = BundleCache::Of(folder.Path);
    EXPECT_EQ(BundleCache::Of(folder.Path), cache);
    EXPECT_TRUE(cache->IsValid());
    BundleCache::SetCurrent(cache);
    const ScopeGuard guard([&] { BundleCache::Remove(cache); });

    const auto download = [&](const std::string& path, const std::string& edition) {
        const auto handler = std::make_shared<BundleDownload>(server.Url(path), 0xa4a2f2bd, edition);
        WebRequest request("GET", server.Url(path));
        request.SetHandler(handler);
        Testing::WaitFor(request.Send());
        EXPECT_TRUE(request.IsSuccess()) << request.Error();
        EXPECT_EQ(handler->Description(), "AssetBundle(" + path.substr(1) + ")");
        if (handler->Bundle()) handler->Bundle()->Unload(true);
        return server.Calls().size();
    };
    EXPECT_EQ(download("/a", "1"), 1u);
    EXPECT_EQ(download("/a", "1"), 1u);
    EXPECT_EQ(download("/a", "2"), 2u);
    EXPECT_EQ(download("/a", ""), 3u);

    // What was damaged on the disk comes anew.
    for (const auto& file : std::filesystem::directory_iterator(folder.Path))
        ReplaceFile(file.path(), "damaged");
    EXPECT_EQ(download("/a", "1"), 4u);

    cache->SetMaximumSize(std::int64_t(archive.size()) * 2);
    cache->Clear();
    download("/a", "1");
    download("/b", "1");
    download("/a", "1");
    EXPECT_EQ(download("/c", "1"), 7u);
    EXPECT_EQ(download("/a", "1"), 7u);
    EXPECT_EQ(download("/b", "1"), 8u);
}

TEST(AssetBundle, ReadsAFolder) {
    const Testing::TemporaryFolder folder;
    ReplaceFile(folder.Path / "a" / "b.txt", "content");
    const auto bundle = AssetBundle::LoadFolder(folder.Path);
    EXPECT_EQ(bundle->Name(), folder.Path.filename());
    const auto asset = bundle->Load("a/b.txt");
    ASSERT_TRUE(asset);
    bundle->Unload(true);
    EXPECT_EQ(asset->Bytes, "");
}

}
