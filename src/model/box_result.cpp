/*
 * Ties the types around opened boxes and the hub's slots to their document fields, and provides
 * two small changes to a slot. Both changes copy the given slot into a builder, set one field and
 * return a new slot, so the caller has to store the result in place of the old one.
 */
#include "model/box_result.h"

#include "model/activity.h"

namespace Tavren::Models {

RECORD(BoxSurfaceRewardResult, "Tavren.Models.Meta.BoxSurfaceRewardResult, Tavren.Models") {
    type.Field("type", &BoxSurfaceRewardResult::Type).Field("value", &BoxSurfaceRewardResult::Value);
}

RECORD(BoxRewardResult, "Tavren.Models.Meta.BoxRewardResult, Tavren.Models") {
    type.Field("type", &BoxRewardResult::Type).Field("car", &BoxRewardResult::Car);
    type.Field("surface", &BoxRewardResult::Surface);
}

RECORD(BoxRewardStepResult, "Tavren.Models.Meta.BoxRewardStepResult, Tavren.Models") {
    type.Field("id", &BoxRewardStepResult::Id).Field("pool", &BoxRewardStepResult::Pool);
    type.Field("reward", &BoxRewardStepResult::Reward).Field("choices", &BoxRewardStepResult::Choices);
}

RECORD(BoxResult, "Tavren.Models.Meta.BoxResult, Tavren.Models") {
    type.Field("box", &BoxResult::Box).Field("seedIndex", &BoxResult::SeedIndex);
    type.Field("collectables", &BoxResult::Collectables).Field("steps", &BoxResult::Steps);
}

RECORD(OwedBox, "Tavren.Models.Meta.OwedBox, Tavren.Models") {
    type.Field("id", &OwedBox::Id).Field("sourceType", &OwedBox::SourceType);
}

// Holds what OwedBox holds, plus the slot and the number of choices already paid, so that paying
// later can carry on after them.
RECORD(PendingBoxIndex, "Tavren.Models.Meta.PendingBoxIndex, Tavren.Models") {
    type.Field("id", &PendingBoxIndex::Id).Field("sourceType", &PendingBoxIndex::SourceType);
    type.Field("socketId", &PendingBoxIndex::SocketId).Field("paidChoices", &PendingBoxIndex::PaidChoices);
}

// Whether a slot is empty isn't stored; it follows from Box and Activity both being null.
RECORD(BoxSocket, "Tavren.Models.Meta.BoxSocket, Tavren.Models") {
    type.Field("id", &BoxSocket::Id).Field("viewed", &BoxSocket::Viewed).Field("streakIndex", &BoxSocket::StreakIndex);
    type.Field("seed", &BoxSocket::Seed).Field("serialNumber", &BoxSocket::SerialNumber);
    type.Field("box", &BoxSocket::Box).Field("activity", &BoxSocket::Activity);
}

RECORD(BoxOpenRequest, "Tavren.Models.Meta.BoxOpenRequest, Tavren.Models") {
    type.Field("socket", &BoxOpenRequest::Socket);
}

// Just counts: a streak of 2 becomes 3, with no upper limit or reset here.
Shared<BoxSocket> BoxSocketExtensions::IncrementStreak(const BoxSocket& socket) {
    return BoxSocket::Builder(socket).StreakIndex(socket.StreakIndex + 1).Build();
}

// Viewing a slot again does no harm, as the flag is already true.
Shared<BoxSocket> BoxSocketExtensions::View(const BoxSocket& socket) {
    return BoxSocket::Builder(socket).Viewed(true).Build();
}

}
