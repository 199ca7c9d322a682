/*
 * Names the special request headers and recognises them by their common beginning. Each constant
 * has to start with Prefix, because IsInternalHeader looks at nothing else: a new name without it
 * would pass for an ordinary header.
 */
#pragma once

#include <string_view>

// Headers that instruct the client itself.
namespace Webbo::InternalHeaders {

inline constexpr std::string_view Prefix = "X-Webbo-";
inline constexpr const char* CompletedResult = "X-Webbo-Completed-Result";
inline constexpr const char* CacheItemMaxAge = "X-Webbo-CacheItem-MaxAge";
inline constexpr const char* ProgressObject = "X-Webbo-Progress-Object";
inline constexpr const char* TextureReadable = "X-Webbo-Texture-NonReadable";  // the name says the opposite of the flag
inline constexpr const char* FilePath = "X-Webbo-File-Path";
inline constexpr const char* FileAppend = "X-Webbo-File-Append";
inline constexpr const char* FileRemoveOnAbort = "X-Webbo-File-RemoveOnAbort";
inline constexpr const char* ResponseCodeOnly = "X-Webbo-ResponseCodeOnly";
inline constexpr const char* AssetBundleCrc = "X-Webbo-AssetBundle-Crc";
inline constexpr const char* AssetBundleHash = "X-Webbo-AssetBundle-Hash";
inline constexpr const char* AssetBundleVersion = "X-Webbo-AssetBundle-Verison";
inline constexpr const char* AssetBundleLoadManifest = "X-Webbo-AssetBundle-LoadManifest";
inline constexpr const char* CancelToken = "X-Webbo-CancelToken";
inline constexpr const char* ConditionObject = "X-Webbo-Condition-Object";
inline constexpr const char* HookObject = "X-Webbo-Hook-Object";
inline constexpr const char* MemoryCacheEnabled = "X-Webbo-MemoryCache-Enabled";
inline constexpr const char* DiskCacheEnabled = "X-Webbo-DiskCache-Enabled";
inline constexpr const char* NativeCacheEnabled = "X-Webbo-NativeCache-Enabled";

// The comparison minds upper and lower case: "X-Webbo-File-Path" gives true, "x-webbo-file-path"
// and an empty name give false. What follows the prefix isn't compared with the constants above,
// so an unlisted name counts as internal too.
inline bool IsInternalHeader(std::string_view name) {
    return name.starts_with(Prefix);
}

}
