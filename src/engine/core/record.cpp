/*
 * Keeps the registry that finds record descriptions by type tag or by C++ type. Registration only
 * stores the tag and function pointers; the fields are filled in by the first lookup through
 * either key. Both maps lead to the same entry, so a record is described once whichever way it is
 * found.
 */
#include "engine/core/record.h"

#include <mutex>
#include <typeindex>

#include "engine/core/error.h"
#include "engine/core/type_name.h"

namespace Engine {

namespace {

struct Entry {
    RecordType Type;
    void (*Describe)(RecordType&);
    std::once_flag IsDescribed;
};

// Filled by static initializers; descriptions are read on first use, when everything is registered, on any thread.
struct Registry {
    // Owns the entries; being on the heap, they stay put when the table grows, so ByTag and
    // returned references remain valid.
    std::unordered_map<std::type_index, std::unique_ptr<Entry>> ByType;
    std::map<std::string, Entry*, std::less<>> ByTag;

    static Registry& Instance() {
        static Registry registry;
        return registry;
    }
};

const RecordType& Described(Entry& entry) {
    // Threads that arrive during the description wait for it. If it throws, the next lookup runs
    // it again.
    std::call_once(entry.IsDescribed, [&entry] { entry.Describe(entry.Type); });
    return entry.Type;
}

}

std::string_view RecordType::ShortName() const {
    // "Tavren.Models.Meta.Car, Tavren.Models" is cut at the comma, then after the last dot, giving
    // "Car". Without a dot, rfind gives npos, and adding 1 wraps to 0, keeping the whole name.
    const std::string_view name = Tag.substr(0, Tag.find(','));
    return name.substr(name.rfind('.') + 1);
}

const RecordType* FindRecordType(std::string_view tag) {
    const auto found = Registry::Instance().ByTag.find(tag);
    return found == Registry::Instance().ByTag.end() ? nullptr : &Described(*found->second);
}

const RecordType& DynamicTypeOf(const PolymorphicRecord& record) {
    return Detail::GetRecordType(typeid(record));
}

namespace Detail {

const RecordType& RegisterRecord(std::string_view tag, const std::type_info& cppType, std::shared_ptr<void> (*create)(),
                                 PolymorphicRecord* (*asPolymorphic)(void*), void (*describe)(RecordType&)) {
    auto entry = std::make_unique<Entry>();
    entry->Type.Tag = tag;
    entry->Type.CppType = &cppType;
    entry->Type.Create = create;
    entry->Type.AsPolymorphic = asPolymorphic;
    entry->Describe = describe;
    Registry& registry = Registry::Instance();
    if (!registry.ByTag.emplace(tag, entry.get()).second) {
        std::fprintf(stderr, "Two records have the type tag %s.\n", std::string(tag).c_str());
        std::abort();
    }
    // Not described yet: Fields stays empty until a lookup goes through Described.
    return (registry.ByType[cppType] = std::move(entry))->Type;
}

const RecordType& GetRecordType(const std::type_info& cppType) {
    const auto found = Registry::Instance().ByType.find(cppType);
    if (found == Registry::Instance().ByType.end())
        throw InvalidOperationException(ShortTypeName(cppType) + " has no description.");
    return Described(*found->second);
}

}

}
