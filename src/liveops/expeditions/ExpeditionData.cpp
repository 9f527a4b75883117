/*
 * Turns the server's record of the port into slots and answers questions about them. Loading
 * replaces the whole list, so a pointer from GetExpeditionInfo must not be kept across it.
 */
#include "liveops/expeditions/ExpeditionData.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"

namespace game {

// The state counts before the clock: once SetState has put another state in place of ACTIVE, the
// voyage has no time left, whatever its duration.
double ExpeditionInfo::GetTimeLeft() const {
    return state == "ACTIVE" ? std::max(0.0, startTime + duration - Main::getTime()) : 0;
}

void ExpeditionData::LoadData(const JsonValue& record) {
    const auto tagOf = [](const JsonValue& name) {
        return name.IsText() ? Tag::GetTagFromString(name.ToText(), true) : TagEnum::NULL_TAG;
    };
    m_slots.clear();
    for (const JsonValue& slot : record["expeditionSlots"].Items()) {
        ExpeditionInfo& info = m_slots.emplace_back();
        info.id = slot["id"].ToInt();
        info.state = slot["state"].ToText();
        info.hasCitizenDiscount = slot["hasCitizenDiscount"].ToBool();
        info.general = tagOf(slot["general"]);
        for (const JsonValue& item : slot["generalRewards"].Items()) info.generalRewards.push_back(tagOf(item["tag"]));
        info.citizens = slot["citizens"].ToInt();
        // Points in time come in milliseconds and are kept in seconds, so 1500 becomes 1.5. The
        // duration is taken over unscaled.
        info.startTime = slot["startTime"].ToDouble() / 1000;
        info.duration = slot["duration"].ToDouble();
        info.refreshTime = slot["refreshTime"].ToDouble() / 1000;
    }
}

const ExpeditionInfo* ExpeditionData::GetExpeditionInfo(int index) const {
    return index >= 0 && index < std::ssize(m_slots) ? &m_slots[static_cast<size_t>(index)] : nullptr;
}

void ExpeditionData::SetState(int index, std::string state) {
    if (GetExpeditionInfo(index)) m_slots[static_cast<size_t>(index)].state = std::move(state);
}

}  // namespace game
