#include "support/filled_player.h"

#include <algorithm>

#include "model/activity.h"
#include "model/box.h"
#include "model/progress.h"

using namespace Tavren::Models;
using Engine::RecordType;
using Engine::ValueKind;
using Engine::ValueType;

namespace {

// What may stand behind an interface.
const std::vector<const RecordType*>& Implementations() {
    static const std::vector<const RecordType*> types{
        &Engine::RecordTypeOf<UnlockableCar>(),         &Engine::RecordTypeOf<UnlockableTrack>(),
        &Engine::RecordTypeOf<UnlockableCollectable>(), &Engine::RecordTypeOf<UnlockableBox>(),
        &Engine::RecordTypeOf<UnlockableSubject>(),     &Engine::RecordTypeOf<Activity<BoxOpenRequest>>()};
    return types;
}

class Filler {
public:
    void Fill(const RecordType& type, void* record) {
        _open.push_back(&type);
        for (const Engine::RecordField& field : type.Fields)
            Fill(*field.Type, field.In(record), field.Name);
        if (type.Finish) type.Finish(record);
        _open.pop_back();
    }

private:
    void Fill(const ValueType& type, void* value, std::string_view name) {
        const int number = ++_number;
        switch (type.Kind) {
            case ValueKind::Flag:
                *static_cast<bool*>(value) = true;
                break;
            case ValueKind::Int32:
                *static_cast<std::int32_t*>(value) = number;
                break;
            case ValueKind::Int64:
                *static_cast<std::int64_t*>(value) = number;
                break;
            case ValueKind::Single:
                *static_cast<float*>(value) = float(number) + 0.1f;
                break;
            case ValueKind::Double:
                *static_cast<double*>(value) = number + 0.1;
                break;
            case ValueKind::Text:
                *static_cast<std::string*>(value) = TextFor(name) + std::to_string(number);
                break;
            case ValueKind::Enum: {
                const auto names = type.Names();
                const long long one = names[std::size_t(number) % names.size()].Value;
                type.SetEnum(value, one != 0 ? one : names.back().Value);
                break;
            }
            case ValueKind::DateTime:
                *static_cast<Engine::DateTime*>(value) =
                    Engine::DateTime::Of(2030, 1, 1) + Engine::Duration::FromSeconds(number + 0.25);
                break;
            case ValueKind::Duration:
                *static_cast<Engine::Duration*>(value) = Engine::Duration::FromMinutes(number);
                break;
            case ValueKind::Any:
                *static_cast<Engine::Any*>(value) = number;
                break;
            case ValueKind::Optional:
                Fill(type.Element(), type.Add(value, nullptr), name);
                break;
            case ValueKind::List:
                FillList(type, value, name);
                break;
            case ValueKind::Map: {  // by enumeration: resource bags
                alignas(8) char key[8] = {};
                Fill(type.Key(), key, name);
                Fill(type.Element(), type.Add(value, key), name);
                break;
            }
            case ValueKind::Record:
                Fill(*type.Record(), value);
                break;
            case ValueKind::Pointer:
                if (const RecordType* known = type.Record())
                    Point(type, value, *known);
                else
                    for (const RecordType* one : Implementations())
                        if (Point(type, value, *one)) break;
                break;
        }
    }

    void FillList(const ValueType& type, void* list, std::string_view name) {
        if (type.Element().Kind != ValueKind::Pointer || type.Element().Record()) {
            for (int i = 0; i < 2; ++i)
                Fill(type.Element(), type.Add(list, nullptr), name);
            return;
        }
        // One of everything that may stand there.
        std::vector<const RecordType*> fitting = Implementations();
        void* probe = type.Add(list, nullptr);
        std::erase_if(fitting, [&](const auto* one) { return !type.Element().SetPointer(probe, one->Create(), *one); });
        type.Clear(list);
        for (const RecordType* one : fitting)
            Point(type.Element(), type.Add(list, nullptr), *one);
    }

    // A record inside one of its own type stays away: a slot's timer is about that slot.
    bool Point(const ValueType& pointer, void* holder, const RecordType& type) {
        const std::shared_ptr<void> record = type.Create();
        if (std::ranges::find(_open, &type) != _open.end() || !pointer.SetPointer(holder, record, type)) return false;
        Fill(type, record.get());
        return true;
    }

    // Compact texts have to be readable.
    static std::string TextFor(std::string_view name) {
        if (name == "collectables") return "soft:1:";
        if (name == "indexedId") return "cup:";
        if (name == "rewardValue") return "hard:";
        return "text";
    }

    std::vector<const RecordType*> _open;
    int _number = 0;
};

}

Shared<Properties> FilledPlayer() {
    const auto player = std::make_shared<Properties>();
    Filler().Fill(Engine::RecordTypeOf<Properties>(), player.get());
    return player;
}
