/*
 * Turns a value into JSON text, led by the ValueType that describes it. WriteJson makes one Writer
 * per call; its Write, WriteRecord and WriteAny call each other for nested values and append to
 * one string, so the order of calls is the order of the output. The profile shapes the result:
 * Document adds type tags, Log drops secret fields, and Plain writes enumerations as numbers. An
 * object's commas depend on a flag that its writing method owns and hands to WriteName.
 */
#include "engine/core/error.h"
#include "engine/core/json_tags.h"
#include "engine/core/text.h"

namespace Engine {

namespace {

// Keeps a real number recognizable as one: "3" becomes "3.0", while "0.5" and "1e+20" stay as they
// are.
std::string RealText(std::string text) {
    if (text.find_first_of(".eN") == std::string::npos) text += ".0";
    return text;
}

// What a member really points to: null, or the record with its description.
struct Pointee {
    // Both are null or both are set. Fields are looked up from this address by this description,
    // so the two must belong to the same object.
    const void* Record = nullptr;
    const RecordType* Type = nullptr;
};
// Without a fixed description the held object is taken for a PolymorphicRecord. That cast is
// unchecked, so the ValueType has to be right about it.
Pointee Follow(const ValueType& type, const void* holder) {
    const void* held = type.Get(holder);
    if (!held) return {};
    if (const RecordType* known = type.Record()) return {held, known};
    const auto* base = static_cast<const PolymorphicRecord*>(held);
    // The cast to void gives the start of the most derived object, which can differ from the
    // address of its base. The fields of the dynamic type are counted from there.
    return {dynamic_cast<const void*>(base), &DynamicTypeOf(*base)};
}

class Writer {
public:
    explicit Writer(JsonProfile profile) : _profile(profile) {}

    std::string Text;

    // The value must be of the very type that Kind names, since the casts check nothing.
    void Write(const ValueType& type, const void* value) {
        switch (type.Kind) {
            case ValueKind::Flag:
                Text += *static_cast<const bool*>(value) ? "true" : "false";
                break;
            case ValueKind::Int32:
                Text += std::to_string(*static_cast<const std::int32_t*>(value));
                break;
            case ValueKind::Int64:
                Text += std::to_string(*static_cast<const std::int64_t*>(value));
                break;
            case ValueKind::Single:
                WriteReal(*static_cast<const float*>(value));
                break;
            case ValueKind::Double:
                WriteReal(*static_cast<const double*>(value));
                break;
            case ValueKind::Text:
                WriteText(*static_cast<const std::string*>(value));
                break;
            case ValueKind::Enum:
                WriteEnum(type, value);
                break;
            case ValueKind::DateTime:
                WriteText(ToText(*static_cast<const DateTime*>(value)));
                break;
            case ValueKind::Duration:
                WriteText(ToText(*static_cast<const Duration*>(value)));
                break;
            case ValueKind::Any:
                WriteAny(*static_cast<const Any*>(value));
                break;
            case ValueKind::Optional:
                // An empty field of a record doesn't get this far, as IsLeftOut catches it first.
                // An empty list element or map value does, and needs the null to keep its place.
                if (const void* held = type.Get(value))
                    Write(type.Element(), held);
                else
                    Text += "null";
                break;
            case ValueKind::List: {
                // Serves as opening bracket first and as comma afterwards, so 1 and 2 give
                // "[1,2]". If it is still the bracket after the visit, there was no element and
                // both brackets are due.
                char separator = '[';
                type.Visit(value, [&](const void*, const void* element) {
                    Text += std::exchange(separator, ',');
                    Write(type.Element(), element);
                });
                Text += separator == '[' ? "[]" : "]";
                break;
            }
            case ValueKind::Map: {
                Text += '{';
                bool isFirst = true;
                // The tag shares isFirst with the entries, so that the first entry after it gets
                // its comma.
                if (_profile == JsonProfile::Document) WriteTag(MapTag, isFirst);
                type.Visit(value, [&](const void* key, const void* element) {
                    WriteName(KeyText(type.Key(), key), isFirst);
                    Write(type.Element(), element);
                });
                Text += '}';
                break;
            }
            case ValueKind::Record:
                WriteRecord(*type.Record(), value);
                break;
            case ValueKind::Pointer:
                // Pointers are followed without remembering what was written: a shared object
                // appears once for each pointer to it, and the objects must not form a loop.
                if (const Pointee pointee = Follow(type, value); pointee.Record)
                    WriteRecord(*pointee.Type, pointee.Record);
                else
                    Text += "null";
                break;
        }
    }

    void WriteRecord(const RecordType& type, const void* record) {
        Text += '{';
        bool isFirst = true;
        if (_profile == JsonProfile::Document) WriteTag(type.Tag, isFirst);
        for (const RecordField& field : type.Fields) {
            // Comes before the field's own Write, so that a secret isn't even converted for the
            // log.
            if (field.IsSecret && _profile == JsonProfile::Log) continue;
            // A field with its own conversion bypasses IsLeftOut: a converted zero is written in
            // each profile, and only Nothing drops the field.
            if (field.Write) {
                const Any value = field.Write(field.In(record));
                if (value.IsNothing()) continue;
                WriteName(field.Name, isFirst);
                WriteAny(value);
                continue;
            }
            if (IsLeftOut(*field.Type, field.In(record))) {
                // Plain writes a missing optional text as an empty one, but still drops missing
                // numbers and null pointers. The other profiles drop them all.
                const bool isText =
                    field.Type->Kind == ValueKind::Optional && field.Type->Element().Kind == ValueKind::Text;
                if (_profile != JsonProfile::Plain || !isText) continue;
                WriteName(field.Name, isFirst);
                Text += "\"\"";
                continue;
            }
            WriteName(field.Name, isFirst);
            Write(*field.Type, field.In(record));
        }
        Text += '}';
    }

    // An Any knows its own kind and needs no ValueType. Its maps get no tag, even in Document, but
    // a record inside goes through WriteRecord and so keeps the rules for tags and secrets.
    void WriteAny(const Any& value) {
        switch (value.Holds()) {
            case Any::Kind::Nothing:
                Text += "null";
                break;
            case Any::Kind::Flag:
                Text += value.AsFlag() ? "true" : "false";
                break;
            case Any::Kind::Integer:
                Text += std::to_string(value.AsInteger());
                break;
            case Any::Kind::Real:
                // Narrowed back first, because 0.1f widened to double is 0.10000000149 and would
                // bring those extra digits into the text.
                if (value.IsSinglePrecision())
                    WriteReal(float(value.AsReal()));
                else
                    WriteReal(value.AsReal());
                break;
            case Any::Kind::Text:
                WriteText(value.AsText());
                break;
            case Any::Kind::List: {
                Text += '[';
                bool isFirst = true;
                for (const Any& element : value.AsList()) {
                    if (!std::exchange(isFirst, false)) Text += ',';
                    WriteAny(element);
                }
                Text += ']';
                break;
            }
            case Any::Kind::Map: {
                Text += '{';
                bool isFirst = true;
                for (const auto& [name, element] : value.AsMap()) {
                    WriteName(name, isFirst);
                    WriteAny(element);
                }
                Text += '}';
                break;
            }
            case Any::Kind::Record:
                WriteRecord(value.Type(), value.Record().get());
                break;
            case Any::Kind::Object:
                throw NotSupportedException("An object without a description has no JSON form.");
        }
    }

    void WriteText(std::string_view text) {
        // One broken letter would make the whole text unreadable.
        std::string mended;
        // Plain ASCII skips the decoding. The cast matters where char is signed, as no letter
        // would reach 0x80 there. The view then points into mended, which therefore has to outlive
        // the loop below.
        if (std::ranges::any_of(text, [](char letter) { return std::uint8_t(letter) >= 0x80; }))
            text = mended = EncodeUtf8(DecodeUtf8(text));
        Text += '"';
        for (const char letter : text) {
            switch (letter) {
                case '"':
                    Text += "\\\"";
                    break;
                case '\\':
                    Text += "\\\\";
                    break;
                case '\n':
                    Text += "\\n";
                    break;
                case '\r':
                    Text += "\\r";
                    break;
                case '\t':
                    Text += "\\t";
                    break;
                case '\b':
                    Text += "\\b";
                    break;
                case '\f':
                    Text += "\\f";
                    break;
                default:
                    // JSON forbids raw control characters in strings. Byte 0x1f gives the digits 1
                    // and f after the two zeros. Without the cast a signed UTF-8 byte would count
                    // as below 0x20 and index the digits with a negative number.
                    if (std::uint8_t(letter) < 0x20) {
                        Text += "\\u00";
                        Text += "0123456789abcdef"[letter >> 4];
                        Text += "0123456789abcdef"[letter & 15];
                    } else {
                        Text += letter;
                    }
            }
        }
        Text += '"';
    }

private:
    template <class T>
    void WriteReal(T value) {
        // JSON has neither infinite nor undefined numbers, and one of them mustn't keep all others from being saved.
        Text += RealText(NumberText(std::isfinite(value) ? value : T(0)));
    }

    // The first name with the number wins. A number without a name, such as a sum of flags, is
    // written as a number in all profiles.
    void WriteEnum(const ValueType& type, const void* value) {
        const long long number = type.EnumValue(value);
        if (_profile != JsonProfile::Plain)
            for (const EnumName& name : type.Names())
                if (name.Value == number) return WriteText(ToSnakeCase(name.Name));
        Text += std::to_string(number);
    }

    // JSON names are strings, so numbers become text here and WriteName adds the quotes.
    // Enumeration keys take their text from EnumText and don't follow the profile as WriteEnum
    // does.
    static std::string KeyText(const ValueType& type, const void* key) {
        switch (type.Kind) {
            case ValueKind::Text:
                return *static_cast<const std::string*>(key);
            case ValueKind::Int32:
                return std::to_string(*static_cast<const std::int32_t*>(key));
            case ValueKind::Int64:
                return std::to_string(*static_cast<const std::int64_t*>(key));
            case ValueKind::Enum:
                return EnumText(type.Names(), type.EnumValue(key));
            default:
                throw NotSupportedException("Maps are keyed by texts, whole numbers and enumerations.");
        }
    }

    // Clears the caller's isFirst, so call it only once it is certain that a value follows.
    void WriteName(std::string_view name, bool& isFirst) {
        if (!std::exchange(isFirst, false)) Text += ',';
        WriteText(name);
        Text += ':';
    }
    void WriteTag(std::string_view tag, bool& isFirst) {
        WriteName(TagName, isFirst);
        WriteText(tag);
    }

    // Emptiness counts in every profile, zeros only where LeavesZerosOut says so. Texts, lists,
    // maps and records are written even when they are empty.
    bool IsLeftOut(const ValueType& type, const void* value) const {
        if (type.Kind == ValueKind::Optional || type.Kind == ValueKind::Pointer) return !type.Get(value);
        if (type.Kind == ValueKind::Any) return static_cast<const Any*>(value)->IsNothing();
        if (!LeavesZerosOut(_profile)) return false;
        switch (type.Kind) {
            case ValueKind::Flag:
                return !*static_cast<const bool*>(value);
            case ValueKind::Int32:
                return *static_cast<const std::int32_t*>(value) == 0;
            case ValueKind::Int64:
                return *static_cast<const std::int64_t*>(value) == 0;
            case ValueKind::Single:
                // Negative zero equals zero and is left out too. An undefined number doesn't, so
                // it is written, as the zero that WriteReal puts in its place.
                return *static_cast<const float*>(value) == 0.0f;
            case ValueKind::Double:
                return *static_cast<const double*>(value) == 0.0;
            case ValueKind::Enum:
                return type.EnumValue(value) == 0;
            case ValueKind::DateTime:
                return *static_cast<const DateTime*>(value) == DateTime();
            case ValueKind::Duration:
                return *static_cast<const Duration*>(value) == Duration();
            default:
                return false;
        }
    }

    JsonProfile _profile;
};

}

std::string WriteJson(const ValueType& type, const void* value, JsonProfile profile) {
    Writer writer(profile);
    writer.Write(type, value);
    // A member isn't moved out by a plain return; without the move the whole text would be copied.
    return std::move(writer.Text);
}

}
