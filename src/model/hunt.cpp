/*
 * Describes the hunt's records field by field, and answers whether a box is open, the idol found
 * or the step won. The settings carry their idol steps as compact text, which is parsed into
 * IdolsSteps when the record is finished. Progress is worked out from the sockets and the list of
 * opened ids, not from a stored flag.
 */
#include "model/hunt.h"

#include <algorithm>

#include "model/compact_text.h"

namespace Tavren::Models {

RECORD(HuntSocket, "Tavren.Models.Meta.HuntSocket, Tavren.Models") {
    type.Field("id", &HuntSocket::Id).Field("createdAt", &HuntSocket::CreatedAt).Field("result", &HuntSocket::Result);
    type.Field("isUnpaid", &HuntSocket::IsUnpaid);
    type.AllOrNothing();
}

RECORD(HuntIndex, "Tavren.Models.Meta.HuntIndex, Tavren.Models") {
    type.Field("completed", &HuntIndex::Completed).Field("stepCompleted", &HuntIndex::StepCompleted);
    type.Field("idolsCount", &HuntIndex::IdolsCount).Field("idolBoxKey", &HuntIndex::IdolBoxKey);
    type.Field("specialBoxKey", &HuntIndex::SpecialBoxKey).Field("type", &HuntIndex::Type);
    type.Field("refreshAt", &HuntIndex::RefreshAt).Field("sockets", &HuntIndex::Sockets);
    type.Field("openedBoxKeys", &HuntIndex::OpenedBoxKeys);
}

RECORD(HuntValues, "Tavren.Models.Meta.HuntValues, Tavren.Models") {
    type.Field("id", &HuntValues::Id).Field("type", &HuntValues::Type);
}

RECORD(HuntSettings, "Tavren.Models.Meta.HuntSettings, Tavren.Models") {
    type.Field("HuntType", &HuntSettings::Type).Field("KeysTargetCount", &HuntSettings::KeysTargetCount);
    type.Field("EventDuration", &HuntSettings::EventDuration);
    type.Field("OpenBoxKeysAmount", &HuntSettings::OpenBoxKeysAmount);
    type.Field("IdolsStepValues", &HuntSettings::IdolsStepValues);
    // IdolsSteps has no field of its own and is filled from the text, so this has to run after the
    // fields are read. "Hill:3:5, Sand:4" gives Hill with 3 to 5 boxes and Sand with exactly 4.
    type.Finish([](HuntSettings& settings) {
        for (const std::string& piece : CompactText::Pieces(settings.IdolsStepValues)) {
            const bool isFound = CompactText::FindName(piece, CompactText::Letters::Any, [&](CompactText::Name name) {
                const std::string_view min = name.Behind.Digits();
                // A name without a number behind it is refused; if no reading of the piece is
                // accepted, the exception below is thrown.
                if (min.empty()) return false;
                name.Behind.Take(':');
                const std::string_view max = name.Behind.Digits();
                HuntStep step{CompactText::ParseEnum<HuntStepType>(name.Text), CompactText::ParseInt(min)};
                step.Max = max.empty() ? step.Min : CompactText::ParseInt(max);
                settings.IdolsSteps.push_back(step);
                return true;
            });
            if (!isFound) throw Engine::FormatException("'" + piece + "' is no step of a hunt.");
        }
    });
}

RECORD(HuntsWrapper, "Tavren.Models.Params.HuntsWrapper, Tavren.Models") {
    type.Field("values", &HuntsWrapper::Values).Field("settings", &HuntsWrapper::Settings);
}

// OpenedBoxKeys holds ids of sockets, so a catalogue id of a box won't be found here.
bool HuntExtensions::IsOpened(const HuntIndex& hunt, std::string_view socketId) {
    return std::ranges::find(hunt.OpenedBoxKeys, socketId) != hunt.OpenedBoxKeys.end();
}

// Two different ids are at work: the idol's socket is found by its box's catalogue id, then looked
// up among the opened ones by its own id. Sockets without a result or box are skipped.
bool HuntExtensions::IsIdolFound(const HuntIndex& hunt) {
    const auto idol = std::ranges::find_if(hunt.Sockets, [&](const Shared<HuntSocket>& socket) {
        return socket->Result && socket->Result->Box && socket->Result->Box->Id == hunt.IdolBoxKey;
    });
    return idol != hunt.Sockets.end() && IsOpened(hunt, (*idol)->Id);
}

bool HuntExtensions::IsStepWon(const HuntIndex& hunt, const HuntSettings& settings) {
    switch (settings.Type) {
        case HuntType::Keys:
            // With a target of 3, the third opened box wins the step. The cast keeps the
            // comparison between signed numbers.
            return int(hunt.OpenedBoxKeys.size()) >= settings.KeysTargetCount;
        case HuntType::Idols:
            return IsIdolFound(hunt);
    }
    return false;
}

}
