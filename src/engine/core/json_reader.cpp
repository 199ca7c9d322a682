/*
 * Fills typed values from JSON, strictly through ReadJson or piece by piece through SalvageJson.
 * Both first refuse a text that is nested too deeply, then parse it into a tree that keeps the
 * order of members, and a Reader walks that tree side by side with the ValueType. Without a list
 * of losses the first error ends the reading; with one, Attempt notes the error and goes on behind
 * it. A damaged text is mended before that: impossible numbers become texts, and if it still
 * doesn't parse, its whole beginning is closed and parsed, with the values that were open there
 * remembered as cut off.
 */
#include "engine/core/json.h"

// The library checks itself at each step, which takes a fifth of the reading.
#define JSON_ASSERT(condition) ((void)0)
#include <nlohmann/json.hpp>

#include "engine/core/error.h"
#include "engine/core/json_tags.h"
#include "engine/core/text.h"

namespace Engine {

namespace {

// In the order of the text. The library's own copies all members, with everything inside, whenever it grows.
template <class Key, class T, class Order, class Allocator>
struct Members final : nlohmann::ordered_map<Key, T, Order, Allocator> {
    using Base = nlohmann::ordered_map<Key, T, Order, Allocator>;
    using Base::Base;

    T& operator[](const Key& name) {
        // Makes room before the library's own insertion, so that it doesn't have to grow there: at
        // least 8 places, then twice as many. The members move to a new place, so references to
        // them from before this call are no longer valid.
        if (this->size() == this->capacity()) {
            Members grown;
            grown.reserve(std::max<std::size_t>(8, this->size() * 2));
            for (auto& [old, value] : *this)
                grown.emplace_back(old, std::move(value));
            this->swap(grown);
        }
        return Base::operator[](name);
    }
};
using Json = nlohmann::basic_json<Members>;

constexpr int DeepestNesting = 200;
constexpr const char* TooDeep = "The text is nested too deeply.";

// Serves one walk through one parsed text. The path, the losses and the element flag change on the
// way, and the scopes Step and Strict put the first two back, also when an error passes through.
class Reader {
public:
    explicit Reader(JsonProfile profile) : _profile(profile) {}
    // Leaves out what can't be read, and notes it. What was cut off holds the values in which the text broke off.
    Reader(JsonProfile profile, std::vector<std::string>& losses, std::vector<const Json*> cutOff)
        : _profile(profile), _losses(&losses), _cutOff(std::move(cutOff)) {}

    void Read(const ValueType& type, void* value, const Json& json) {
        switch (type.Kind) {
            case ValueKind::Flag:
                if (!json.is_boolean()) Fail(json, "true or false");
                *static_cast<bool*>(value) = json.get<bool>();
                break;
            case ValueKind::Int32: {
                const std::int64_t number = Integer(json);
                // Checked in 64 bits before narrowing, so 3000000000 is an error and doesn't wrap
                // to a negative number.
                if (number < INT32_MIN || number > INT32_MAX) Fail(json, "a number of 32 bits");
                *static_cast<std::int32_t*>(value) = std::int32_t(number);
                break;
            }
            case ValueKind::Int64:
                *static_cast<std::int64_t*>(value) = Integer(json);
                break;
            case ValueKind::Single:
                *static_cast<float*>(value) = float(Real(json));
                break;
            case ValueKind::Double:
                *static_cast<double*>(value) = Real(json);
                break;
            case ValueKind::Text:
                if (!json.is_string()) Fail(json, "a text");
                *static_cast<std::string*>(value) = json.get_ref<const std::string&>();
                break;
            case ValueKind::Enum:
                type.SetEnum(value, EnumNumber(type.Names(), json));
                break;
            case ValueKind::DateTime:
                ReadParsed(json, *static_cast<DateTime*>(value), ParseDateTime);
                break;
            case ValueKind::Duration:
                ReadParsed(json, *static_cast<Duration*>(value), ParseDuration);
                break;
            case ValueKind::Any:
                *static_cast<Any*>(value) = ReadAny(json);
                break;
            case ValueKind::Optional:
                // Add makes the value inside first and Read then fills it in place. When that
                // fails, ReadRecord clears the member again.
                if (json.is_null())
                    type.Clear(value);
                else
                    Read(type.Element(), type.Add(value, nullptr), json);
                break;
            case ValueKind::List:
                if (!json.is_array()) Fail(json, "a list");
                // What the list held before is replaced and not added to. This comes after the
                // check above, so JSON of the wrong kind leaves the old list alone.
                type.Clear(value);
                for (std::size_t i = 0; i < json.size(); ++i) {
                    if (json[i].is_null() && HoldsRecords(type)) continue;
                    // The number is the place in the text, which differs from the place in the
                    // list once a null or an unreadable element was passed over.
                    const Step step(*this, "[" + std::to_string(i) + "]");
                    void* added = type.Add(value, nullptr);
                    const bool isRead = Attempt([&] {
                        // An element in which the text broke off is given up whole: of
                        // [{"n":1},{"n":2 the first record stays and "[1]" is noted as a loss.
                        CheckWhole(json[i]);
                        _isElement = _losses && HoldsRecords(type) && type.Element().Record();
                        std::optional<Strict> strict;
                        // An element that is no record must be readable as a whole while
                        // salvaging: [1,"x",3] as whole numbers gives 1 and 3 and one loss.
                        // Records get the flag instead, and ReadRecord decides member by member.
                        if (!_isElement) strict.emplace(*this, json[i]);
                        ReadElement(type.Element(), added, json[i]);
                    });
                    // ReadRecord takes the flag back itself, but an error before that, such as an
                    // unknown type tag, would leave it set for the next record.
                    _isElement = false;
                    if (!isRead) type.Drop(value, nullptr);
                }
                break;
            case ValueKind::Map:
                if (!json.is_object()) Fail(json, "an object");
                type.Clear(value);
                for (const auto& [name, element] : json.items()) {
                    if (_profile == JsonProfile::Document && name == TagName) continue;
                    const Step step(*this, "." + name);
                    // Two attempts, since a bad key has added nothing that could be dropped, while
                    // a bad value has to take its key out again.
                    Attempt([&] {
                        const MapKey key = KeyOf(type.Key(), name);
                        void* added = type.Add(value, key.Get());
                        if (!Attempt([&] { ReadElement(type.Element(), added, element); })) type.Drop(value, key.Get());
                    });
                }
                break;
            case ValueKind::Record:
                ReadRecord(*type.Record(), value, json);
                break;
            case ValueKind::Pointer:
                ReadPointer(type, value, json);
                break;
        }
    }

    // The value stays as it is when nothing of it can be read.
    void Salvage(const ValueType& type, void* value, const Json& json) {
        Attempt([&] { Read(type, value, json); });
    }

private:
    // Where reading stands, for error messages.
    struct Step {
        Step(Reader& reader, std::string name) : Owner(reader) { reader._path.push_back(std::move(name)); }
        ~Step() { Owner._path.pop_back(); }
        Reader& Owner;
    };

    // Within, everything must be readable, also while a damaged text is salvaged.
    struct Strict {
        // The check comes first: if it throws, the losses haven't been touched yet and no
        // destructor runs. Otherwise the destructor gives the list back while the error unwinds,
        // before the Attempt around it notes the loss there.
        Strict(Reader& reader, const Json& json) : Owner(reader), Losses(reader._losses) {
            reader.CheckWhole(json);
            reader._losses = nullptr;
        }
        ~Strict() { Owner._losses = Losses; }
        Reader& Owner;
        std::vector<std::string>* Losses;
    };

    void CheckWhole(const Json& json) const {
        // Compares addresses and not contents, so an equal value elsewhere in the text isn't taken
        // for a broken one.
        if (std::ranges::find(_cutOff, &json) != _cutOff.end()) Fail("the text breaks off within it.");
    }

    // False for what couldn't be read, while a damaged text is salvaged.
    template <class Action>
    bool Attempt(Action read) {
        // Without a list of losses, errors go straight through to the caller. With one, only the
        // game's own errors count as a loss; others, such as a lack of memory, still end the
        // reading.
        if (!_losses) {
            read();
            return true;
        }
        try {
            read();
            return true;
        } catch (const Error& error) {
            _losses->push_back(error.Message());
            return false;
        }
    }

    [[noreturn]] void Fail(const std::string& problem) const {
        std::string place;
        // The steps make one place, such as "cars[3].name", without the leading point. It has to
        // be put together here, because unwinding takes the steps off the path.
        for (const std::string& step : _path)
            place += step;
        throw FormatException(
            (place.empty() ? std::string("The document") : place.substr(place.starts_with('.') ? 1 : 0)) + ": " +
            problem);
    }
    [[noreturn]] void Fail(const Json& json, const std::string& wanted) const {
        // Broken UTF-8 is replaced, since dump would otherwise throw an error of the library,
        // which Attempt doesn't catch.
        const std::string text = json.dump(-1, ' ', false, Json::error_handler_t::replace);
        Fail(FirstLetters(text, 40) + (text.size() > 40 ? "…" : "") + " is not " + wanted + ".");
    }

    template <class T>
    void ReadParsed(const Json& json, T& value, T (*parse)(std::string_view)) {
        if (!json.is_string()) Fail(json, "a text with a time");
        try {
            // The value is assigned only after parsing succeeded, so it stays as it was on an
            // error. The parser doesn't know the place, so its message is raised again with the
            // path in front.
            value = parse(json.get_ref<const std::string&>());
        } catch (const FormatException& error) {
            Fail(error.Message());
        }
    }

    std::int64_t Integer(const Json& json) const {
        // Has to come before the next check, which is true for unsigned numbers too: one above
        // INT64_MAX would turn negative there.
        if (json.is_number_unsigned() && json.get<std::uint64_t>() > std::uint64_t(INT64_MAX))
            Fail(json, "a number of 64 bits");
        if (json.is_number_integer()) return json.get<std::int64_t>();
        if (json.is_number_float()) {
            const double number = json.get<double>();
            // Whole numbers written as 5.0 or 1e3 are taken, 2.5 is not. The limit stays below
            // 2^63, about 9.22e18, from where on the conversion is undefined.
            if (std::trunc(number) == number && std::fabs(number) < 9e18) return std::int64_t(number);
        }
        Fail(json, "a whole number");
    }
    double Real(const Json& json) const {
        if (!json.is_number()) Fail(json, "a number");
        return json.get<double>();
    }

    // A number is taken as it is, even if no name has it. A text is compared exactly first, so
    // that names which differ only in case stay apart, then without case, and at last read as a
    // number.
    long long EnumNumber(std::span<const EnumName> names, const Json& json) const {
        if (json.is_number()) return Integer(json);
        if (json.is_string()) {
            const std::string& text = json.get_ref<const std::string&>();
            for (const EnumName& name : names)
                if (ToSnakeCase(name.Name) == text) return name.Value;
            for (const EnumName& name : names)
                if (EqualsIgnoreCase(ToSnakeCase(name.Name), text)) return name.Value;
            if (const auto number = ParseInteger(text)) return *number;
        }
        std::string known;
        for (const EnumName& name : names)
            known += (known.empty() ? "" : ", ") + ToSnakeCase(name.Name);
        Fail(json, "one of " + known);
    }

    // A key in the form in which the map takes it: a text, or the bytes of a number, aligned for
    // the widest of them. Get points into this object, so it must outlive the calls that use the
    // pointer.
    struct MapKey {
        std::string Text;
        alignas(8) char Number[8] = {};
        bool IsText = false;
        const void* Get() const { return IsText ? static_cast<const void*>(&Text) : Number; }
    };
    MapKey KeyOf(const ValueType& type, const std::string& name) const {
        MapKey key{name, {}, type.Kind == ValueKind::Text};
        if (type.Kind == ValueKind::Enum) {
            long long value = 0;
            // Keys go by the declared name or a number, not by the converted names that EnumNumber
            // accepts for values.
            if (!TryParseEnum(type.Names(), name, value)) Fail("'" + name + "' is not a known key.");
            type.SetEnum(key.Number, value);
        } else if (!key.IsText) {
            const auto number = ParseInteger(name);
            if (!number) Fail("the key '" + name + "' is not a whole number.");
            if (type.Kind == ValueKind::Int32 && (*number < INT32_MIN || *number > INT32_MAX))
                Fail("the key '" + name + "' is too large.");
            // The number must have exactly the width of the key's type, since the map sees only
            // its address.
            if (type.Kind == ValueKind::Int64)
                std::memcpy(key.Number, &*number, sizeof(std::int64_t));
            else
                std::memcpy(key.Number, std::array{std::int32_t(*number)}.data(), sizeof(std::int32_t));
        }
        return key;
    }

    // Whoever walks a list of records expects records: a null among them isn't there.
    static bool HoldsRecords(const ValueType& list) {
        const ValueKind kind = list.Element().Kind;
        return kind == ValueKind::Record || kind == ValueKind::Pointer;
    }

    // An element of a list can do without a colour or a date, but not without what it is called or how many it stands
    // for.
    static bool TellsWhich(const RecordField& field) {
        // A field without a type has only its own Read function, so its kind can't be judged and
        // it counts as well.
        return !field.Type || field.Type->Kind == ValueKind::Text || field.Type->Kind == ValueKind::Int32 ||
               field.Type->Kind == ValueKind::Int64;
    }

    // Any other null in a list or map stays the element's empty value.
    void ReadElement(const ValueType& type, void* value, const Json& json) {
        // For the kinds named below, a null leaves the element as Add made it. For others, such as
        // a number or a flag, it is an error.
        if (!json.is_null()) return Read(type, value, json);
        if (type.Kind != ValueKind::Pointer && type.Kind != ValueKind::Optional && type.Kind != ValueKind::Text &&
            type.Kind != ValueKind::Any)
            Fail(json, "a value");
    }

    // Zero is false, any 0 or 0.0, or the name of the enumerator with the value 0. Empty texts and
    // lists don't count.
    static bool IsZero(const Json& json, const ValueType& type) {
        if (json.is_boolean()) return !json.get<bool>();
        if (json.is_number()) return json.get<double>() == 0.0;
        if (type.Kind == ValueKind::Enum && json.is_string())
            for (const EnumName& name : type.Names())
                if (name.Value == 0)
                    return EqualsIgnoreCase(ToSnakeCase(name.Name), json.get_ref<const std::string&>());
        return false;
    }

    void ReadRecord(const RecordType& type, void* record, const Json& json) {
        if (!json.is_object()) Fail(json, "an object");
        // Taken and reset at once, so that records inside this one aren't treated as elements of
        // the list too.
        const bool isElement = std::exchange(_isElement, false);
        std::optional<Strict> strict;
        // With the losses off, one unreadable member makes the whole record unreadable.
        if (type.IsAllOrNothing) strict.emplace(*this, json);
        for (const auto& [name, value] : json.items()) {
            const auto exact = std::ranges::find(type.Fields, std::string_view(name), &RecordField::Name);
            const auto field =
                exact != type.Fields.end() ? exact : std::ranges::find_if(type.Fields, [&](const RecordField& one) {
                    return one.Name.size() == name.size() && EqualsIgnoreCase(one.Name, name);
                });
            // Unknown members are passed over, and a null leaves the field at what it was built
            // with.
            if (field == type.Fields.end() || value.is_null()) continue;
            // A better match stands elsewhere in the text.
            if (exact == type.Fields.end() && json.contains(std::string(field->Name))) continue;
            const Step step(*this, "." + name);
            const bool isRead = Attempt([&] {
                std::optional<Strict> whole;
                if (isElement) whole.emplace(*this, value);
                ReadMember(type, *field, field->In(record), value);
            });
            // Ends the element, not just the member: the error reaches the Attempt of the list,
            // which drops the record. The losses then hold two lines, one for the member and one
            // for this.
            if (!isRead && isElement && TellsWhich(*field)) Fail("nothing else tells which one this is.");
            // Add had already put a value inside before the reading failed, and a half-read one
            // must not stay.
            if (!isRead && field->Type && field->Type->Kind == ValueKind::Optional)
                field->Type->Clear(field->In(record));
        }
        // Runs after the last member, so it sees the record as filled as it will get.
        if (type.Finish) NamePlaceOfErrors([&] { type.Finish(record); });
    }

    void ReadMember(const RecordType& type, const RecordField& field, void* member, const Json& json) {
        if (field.Read) {
            const Any plain = ReadAny(json);
            NamePlaceOfErrors([&] { field.Read(member, plain); });
            return;
        }
        // A zero counts like an absent member here: a field that is built as 5 stays 5 when the
        // text says 0. An optional field is exempt, since for it zero and absent are different
        // things.
        const bool keepsZeroOut =
            LeavesZerosOut(_profile) && !type.TakesZeros && field.Type->Kind != ValueKind::Optional;
        if (!keepsZeroOut || !IsZero(json, *field.Type)) Read(*field.Type, member, json);
    }

    template <class Action>
    void NamePlaceOfErrors(Action action) const {
        try {
            action();
        } catch (const Error& error) {
            Fail(error.Message());
        }
    }

    const RecordType* TaggedType(const Json& json) const {
        // Only the first member can be the tag, which is why the tree must keep the order of the
        // text. Null means that no record type is named here, also for the tag that marks a plain
        // map.
        if (_profile != JsonProfile::Document || !json.is_object() || json.empty() || json.begin().key() != TagName)
            return nullptr;
        const Json& tag = json.begin().value();
        if (!tag.is_string()) Fail(tag, "a type tag");
        if (tag == MapTag) return nullptr;
        const RecordType* type = FindRecordType(tag.get_ref<const std::string&>());
        if (!type) Fail(tag, "the type tag of a known record");
        return type;
    }

    void ReadPointer(const ValueType& type, void* holder, const Json& json) {
        if (json.is_null()) return type.Clear(holder);
        const RecordType* actual = TaggedType(json);
        // A tag in the text goes before the declared type, so a pointer to a base can receive a
        // derived record.
        if (!actual) actual = type.Record();
        if (!actual) Fail("an object without a type tag can't be built.");
        const std::shared_ptr<void> record = actual->Create();
        ReadRecord(*actual, record.get(), json);
        // The holder changes only now, after the record was read to its end; an error before
        // leaves what it held.
        if (!type.SetPointer(holder, record, *actual))
            Fail("a " + std::string(actual->ShortName()) + " doesn't belong here.");
    }

    Any ReadAny(const Json& json) {
        if (const RecordType* type = TaggedType(json)) {
            const std::shared_ptr<void> record = type->Create();
            ReadRecord(*type, record.get(), json);
            return Any(record, *type);
        }
        // Comes after the tagged case, so a record that is cut off can still be read member by
        // member, while a list or map without a type is given up whole.
        CheckWhole(json);
        switch (json.type()) {
            case Json::value_t::boolean:
                return json.get<bool>();
            case Json::value_t::number_integer:
            case Json::value_t::number_unsigned:
                return Integer(json);
            case Json::value_t::number_float:
                return json.get<double>();
            case Json::value_t::string:
                return json.get_ref<const std::string&>();
            case Json::value_t::array: {
                AnyList list;
                for (const Json& element : json)
                    list.push_back(ReadAny(element));
                return list;
            }
            case Json::value_t::object: {
                AnyMap map;
                for (const auto& [name, element] : json.items())
                    if (_profile != JsonProfile::Document || name != TagName) map.emplace_back(name, ReadAny(element));
                return map;
            }
            default:
                return {};
        }
    }

    JsonProfile _profile;
    std::vector<std::string> _path;
    std::vector<std::string>* _losses = nullptr;
    // Addresses within the parsed tree, which must neither change nor go away while this reads.
    std::vector<const Json*> _cutOff;
    bool _isElement = false;  // the next record is one of a salvaged list
};

// Gives the place behind the closing quote, or npos if no text starts here or it has no end. A
// backslash skips the letter after it, so an escaped quote doesn't end the text.
std::size_t SkipText(std::string_view json, std::size_t at) {
    if (at >= json.size() || json[at] != '"') return std::string_view::npos;
    for (++at; at < json.size(); ++at) {
        if (json[at] == '\\')
            ++at;
        else if (json[at] == '"')
            return at + 1;
    }
    return std::string_view::npos;
}

// Everything that walks a parsed text calls itself, so a hostile one must not get that far.
bool IsTooDeep(std::string_view json) {
    int depth = 0;
    for (std::size_t at = 0; at < json.size(); ++at) {
        if (json[at] == '"') {
            at = SkipText(json, at);
            // The rest belongs to a text without an end, so no further bracket counts.
            if (at == std::string_view::npos) return false;
            --at;
        } else if (json[at] == '{' || json[at] == '[') {
            // 200 open brackets pass, the 201st doesn't. Those inside texts were skipped above.
            if (++depth > DeepestNesting) return true;
        } else if (json[at] == '}' || json[at] == ']') {
            --depth;
        }
    }
    return false;
}

// Without what was read last: that may be a secret.
std::string Reason(const Json::exception& error) {
    std::string what = error.what();
    what = what.substr(0, what.find("; last read"));
    // The library puts its own error name in square brackets in front, which says nothing to a
    // reader.
    const std::size_t bracket = what.find("] ");
    return "The text is not JSON: " + what.substr(bracket == std::string::npos ? 0 : bracket + 2);
}

// A number that none can be, such as 10e833333, becomes a text: then it is unreadable alone, and not all that stands
// around it.
std::string WithOddNumbersAsTexts(std::string_view json) {
    std::string text;
    for (std::size_t at = 0; at < json.size();) {
        std::size_t end = at + 1;
        if (json[at] == '"') {
            end = std::min(SkipText(json, at), json.size());
        } else if (json[at] == '-' || (json[at] >= '0' && json[at] <= '9')) {
            // Takes the whole run of letters that numbers are made of and lets the library judge
            // it: [1,10e833333] becomes [1,"10e833333"]. Quoted texts were copied whole above, so
            // digits within them stay untouched.
            end = std::min(json.find_first_not_of("+-.eE0123456789", at), json.size());
            const std::string_view number = json.substr(at, end - at);
            if (!Json::accept(number)) {
                text.append(1, '"').append(number).append(1, '"');
                at = end;
                continue;
            }
        }
        text += json.substr(at, end - at);
        at = end;
    }
    return text;
}

// What is whole at the beginning of a text that breaks off, with the objects and lists closed that are open there.
struct Beginning {
    std::string Text;
    // How many objects and lists had to be closed, which tells SalvageJson how deep the cut goes.
    std::size_t OpenCount = 0;
};
// Remembers the last place where the text could be closed: behind a bracket or before a comma.
// From {"a":1,"b":[2,3 comes {"a":1,"b":[2]} with two open; the 3 goes, as it may be the start of
// a longer number. Each closing bracket needs its opening one before it, since pop_back must not
// meet an empty text.
Beginning WholeBeginning(std::string_view json) {
    std::string open;  // how they close, innermost last
    std::string openAtEnd;
    std::size_t end = 0;
    for (std::size_t at = 0; at < json.size();) {
        const char letter = json[at];
        if (letter == '"') {
            at = SkipText(json, at);
            continue;
        }
        ++at;
        if (letter == '{' || letter == '[')
            open += letter == '{' ? '}' : ']';
        else if (letter == '}' || letter == ']')
            open.pop_back();
        else if (letter != ',')
            continue;
        // The comma stays out, because JSON allows none before a closing bracket.
        end = letter == ',' ? at - 1 : at;
        openAtEnd = open;
    }
    return {std::string(json.substr(0, end)).append(openAtEnd.rbegin(), openAtEnd.rend()), openAtEnd.size()};
}

}

void ReadJson(const ValueType& type, void* value, std::string_view json, JsonProfile profile) {
    // Has to come before parsing and walking, which both rely on the limit.
    if (IsTooDeep(json)) throw FormatException(TooDeep);
    Json parsed;
    try {
        parsed = Json::parse(json.begin(), json.end());
    } catch (const Json::exception& error) {
        throw FormatException(Reason(error));
    }
    // Writes straight into the value, so what was read before an error stays in it.
    Reader(profile).Read(type, value, parsed);
}

std::vector<std::string> SalvageJson(const ValueType& type, void* value, std::string_view damaged,
                                     JsonProfile profile) {
    // Nothing is read in this case: the value stays as it is, and this is the only line.
    if (IsTooDeep(damaged)) return {TooDeep};
    const std::string json = WithOddNumbersAsTexts(damaged);
    std::vector<std::string> losses;
    std::vector<const Json*> cutOff;
    Json parsed;
    try {
        parsed = Json::parse(json.begin(), json.end());
    } catch (const Json::parse_error& error) {
        losses.push_back(Reason(error));
        // The byte counts from 1 and is the last one that was looked at.
        const Beginning whole =
            WholeBeginning(std::string_view(json).substr(0, std::max<std::size_t>(error.byte, 1) - 1));
        parsed = Json::parse(whole.Text, nullptr, false);
        // Not even the beginning can be parsed, as when the text is empty, so the value stays
        // untouched.
        if (parsed.is_discarded()) return losses;
        cutOff.push_back(&parsed);
        // The break lies in the last member of each value that was open, so the way leads from the
        // root along the last ones. It stops at the count of open ones, because a last member that
        // was closed in the text itself is whole.
        while (cutOff.size() < whole.OpenCount && !cutOff.back()->empty() && cutOff.back()->is_structured())
            cutOff.push_back(&cutOff.back()->back());
    }
    Reader reader(profile, losses, std::move(cutOff));
    reader.Salvage(type, value, parsed);
    return losses;
}

}
