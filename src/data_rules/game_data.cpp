#include "data_rules/game_data.h"

#include <algorithm>
#include <regex>

#include "data_rules/plans.h"
#include "engine/core/error.h"
#include "engine/core/json.h"
#include "model/find_by.h"

namespace Tavren::Data {

namespace {

using Engine::RecordField;
using Engine::RecordType;
using Engine::ValueKind;
using Engine::ValueType;

const RecordField* FindField(const RecordType& type, std::string_view name) {
    return Models::FindBy(type.Fields, &RecordField::Name, name);
}

const ValueType& Unwrapped(const ValueType& type) {
    return type.Kind == ValueKind::Optional ? Unwrapped(type.Element()) : type;
}

const RecordType* RecordOf(const ValueType& type) {
    return type.Kind == ValueKind::Record || type.Kind == ValueKind::Pointer ? type.Record() : nullptr;
}

void ReadAt(const std::string& place, const ValueType& type, void* value, const std::string& json) {
    try {
        Engine::ReadJson(type, value, json, Engine::JsonProfile::Service);
    } catch (const Engine::Error& error) {
        const std::string& message = error.Message();
        const std::size_t start = message.starts_with("[0]") ? message.find_first_not_of(".: ", 3) : 0;
        throw Engine::FormatException(place + ": " + message.substr(start));
    }
}

}

// A misspelt name would otherwise leave its member at zero without a word.
void CheckNames(const RecordType& type, const SourceText& object) {
    for (const SourceMember& member : ReadSourceObject(object)) {
        const RecordField* field = FindField(type, member.Name);
        if (!field) {
            std::string known;
            for (const RecordField& one : type.Fields)
                known += (known.empty() ? "" : ", ") + std::string(one.Name);
            throw Engine::FormatException(member.Value.Place + ": '" + member.Name + "' is none of " + known + ".");
        }
        if (!field->Type) continue;
        const ValueType& valueType = Unwrapped(*field->Type);
        if (const RecordType* record = RecordOf(valueType); record && member.IsObject)
            CheckNames(*record, member.Value);
        if (valueType.Kind != ValueKind::List) continue;
        if (const RecordType* record = RecordOf(valueType.Element()))
            for (const SourceText& row : member.Rows)
                CheckNames(*record, row);
    }
}

void ReadRow(const ValueType& list, void* value, const SourceText& row) {
    ReadAt(row.Place, list, value, "[" + row.Json + "]");
}

namespace {

// All other numbers are amounts, prices, times and odds.
constexpr std::string_view MayBeNegative[] = {
    // Ends of ranges
    "min", "max", "requiredCups", "MinCarLevelDeviation", "minMetaScoreDeviation", "DefaultMinMetaScoreDeviation",
    "MinMetaScoreDeviationMultiplier", "MinMetaScoreDeviationOffset",
    // Differences
    "trackMetaScoreDiff",
    // The cups of the last places
    "cupsFourthPlaceRate", "cupsFifthPlaceRate", "cupsSixthPlaceRate", "cupsRestPlacesRate",
    // How a car handles
    "maxSpeed", "acceleration", "steering", "friction"};

// Also where a text holds it: "Soft -150", "keys:-5", but not "100-200".
bool HoldsNegative(const std::string& json) {
    static const std::regex negative(R"((^|\W)-[.\d])");
    return std::regex_search(json, negative);
}

void CheckSigns(const SourceMember& member) {
    for (const SourceText& value : member.IsList ? member.Rows : std::vector{member.Value}) {
        if (value.Json.starts_with('{'))
            std::ranges::for_each(ReadSourceObject(value), CheckSigns);
        else if (HoldsNegative(value.Json) && std::ranges::find(MayBeNegative, member.Name) == std::end(MayBeNegative))
            throw Engine::FormatException(value.Place + ": '" + member.Name + "' is below 0: " + value.Json);
    }
}

void CheckGroup(const RecordType& type, const std::string& group, const GroupSource& source) {
    for (const RecordField& field : type.Fields) {
        const auto member = std::ranges::find(source.Members(), field.Name, &SourceMember::Name);
        // The older name of a list.
        if (group == "progress" && field.Name == "research") continue;
        if (member == source.Members().end())
            throw Engine::FormatException("assets/params/" + group + ": nothing here holds '" +
                                          std::string(field.Name) + "'.");
    }
    for (const SourceMember& member : source.Members()) {
        const RecordField* field = FindField(type, member.Name);
        if (!field)
            throw Engine::FormatException(member.Value.Place + ": the group '" + group + "' has no '" + member.Name +
                                          "'.");
        const ValueType& valueType = Unwrapped(*field->Type);
        if (const RecordType* record = RecordOf(valueType)) {
            CheckNames(*record, member.Value);
            const std::vector<SourceMember> present = ReadSourceObject(member.Value);
            for (const RecordField& one : record->Fields)
                if (std::ranges::find(present, one.Name, &SourceMember::Name) == present.end())
                    throw Engine::FormatException(member.Value.Place + ": '" + member.Name + "' has no '" +
                                                  std::string(one.Name) + "'.");
        } else if (const RecordType* row = RecordOf(valueType.Element())) {
            for (const SourceText& text : member.Rows)
                CheckNames(*row, text);
        }
    }
}

// Reads every row by itself first, so that an error names the place in the sources.
void CheckRows(const RecordType& type, const GroupSource& source) {
    const std::shared_ptr<void> group = type.Create();
    for (const SourceMember& member : source.Members()) {
        const RecordField& field = *FindField(type, member.Name);
        if (!member.IsList) ReadAt(member.Value.Place, *field.Type, field.In(group.get()), member.Value.Json);
        for (const SourceText& row : member.Rows)
            ReadRow(*field.Type, field.In(group.get()), row);
    }
}

void CollectPlaces(GameData& data, const RecordType& type, const void* group, const GroupSource& source) {
    data.Places.emplace(group, source.Members().front().Value.Place);
    for (const SourceMember& member : source.Members()) {
        const RecordField* field = FindField(type, member.Name);
        if (!member.IsList) {
            if (field->Type->Get) data.Places.emplace(field->Type->Get(field->In(group)), member.Value.Place);
            continue;
        }
        std::size_t index = 0;
        field->Type->Visit(field->In(group), [&](const void*, const void* element) {
            const ValueType& elementType = field->Type->Element();
            const void* row = elementType.Get ? elementType.Get(element) : element;
            data.Places.emplace(row, member.Rows.at(index++).Place);
        });
    }
}

}

SourceMember* GroupSource::Find(std::string_view name) {
    return Models::FindBy(_members, &SourceMember::Name, name);
}

void GroupSource::Add(SourceMember member) {
    SourceMember* present = Find(member.Name);
    if (!present) {
        _members.push_back(std::move(member));
        return;
    }
    if (present->IsList && member.IsList) {
        std::ranges::move(member.Rows, std::back_inserter(present->Rows));
    } else if (present->IsObject && member.IsObject) {
        const std::vector<SourceMember> known = ReadSourceObject(present->Value);
        for (const SourceMember& one : ReadSourceObject(member.Value))
            if (const auto twin = std::ranges::find(known, one.Name, &SourceMember::Name); twin != known.end())
                throw Engine::FormatException(one.Value.Place + ": '" + one.Name + "' stands at " + twin->Value.Place +
                                              " already.");
        present->Value.Json.pop_back();
        present->Value.Json += ", " + member.Value.Json.substr(1);
    } else {
        throw Engine::FormatException(member.Value.Place + ": '" + member.Name + "' stands at " + present->Value.Place +
                                      " already.");
    }
}

std::vector<SourceText> GroupSource::TakeRows(std::string_view name) {
    const auto found = std::ranges::find(_members, name, &SourceMember::Name);
    if (found == _members.end()) return {};
    std::vector<SourceText> rows = std::move(found->Rows);
    _members.erase(found);
    return rows;
}

void GroupSource::AddRow(std::string_view name, std::string json, std::string place) {
    SourceMember* member = Find(name);
    if (!member)
        member = &_members.emplace_back(
            SourceMember{.Name = std::string(name), .Value = {"[]", place}, .Rows = {}, .IsList = true});
    member->Rows.push_back({std::move(json), std::move(place)});
}

std::string GroupSource::ToJson() const {
    std::string json = "{";
    for (const SourceMember& member : _members) {
        json += (json.size() > 1 ? ",\n" : "\n") + Engine::ToJson(member.Name) + ":";
        if (!member.IsList) {
            json += member.Value.Json;
            continue;
        }
        std::string_view separator = "[\n";
        for (const SourceText& row : member.Rows) {
            json += std::string(separator) + row.Json;
            separator = ",\n";
        }
        json += member.Rows.empty() ? "[]" : "]";
    }
    return json + "}";
}

std::string GameData::PlaceOf(const void* row) const {
    const auto found = Places.find(row);
    return found != Places.end() ? found->second : "parameters";
}

GameData ReadGameData(const std::filesystem::path& paramsFolder) {
    std::map<std::string, GroupSource> groups;
    for (const std::filesystem::path& file : ListSourceFiles(paramsFolder)) {
        const std::filesystem::path inside = file.lexically_relative(paramsFolder);
        GroupSource& group = groups[inside.begin()->string()];
        for (SourceMember& member : ReadSourceFile(file, "assets/params/" + inside.generic_string())) {
            CheckSigns(member);
            group.Add(std::move(member));
        }
    }
    ApplyPlans(groups);

    const RecordType& root = Engine::RecordTypeOf<Models::ParamsWrapper>();
    for (const auto& [name, group] : groups)
        if (!FindField(root, name))
            throw Engine::FormatException("assets/params/" + name + ": the parameters have no such group.");
    GameData data;
    for (const RecordField& field : root.Fields) {
        const auto group = groups.find(std::string(field.Name));
        if (group == groups.end())
            throw Engine::FormatException("assets/params/" + std::string(field.Name) + ": this group is missing.");
        CheckGroup(*field.Type->Record(), group->first, group->second);
        CheckRows(*field.Type->Record(), group->second);
        data.Json += (data.Json.empty() ? "{" : ",\n") + Engine::ToJson(group->first) + ":" + group->second.ToJson();
    }
    data.Json += "}\n";
    data.Params = Models::Share(Engine::FromJson<Models::ParamsWrapper>(data.Json));
    for (const RecordField& field : root.Fields)
        CollectPlaces(data, *field.Type->Record(), field.Type->Get(field.In(data.Params.get())),
                      groups.at(std::string(field.Name)));
    return data;
}

GameData AsGameData(Models::Shared<Models::ParamsWrapper> params) {
    return {.Params = std::move(params), .Json = {}, .Places = {}};
}

}
