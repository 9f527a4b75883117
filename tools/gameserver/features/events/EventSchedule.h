#pragma once

#include <memory>
#include <optional>
#include <string>

#include "Service.h"

namespace game {
struct EventConfig;
}

namespace gameserver {

// Live events follow each other without a gap, in the order of data/server/events.json and then from the start again.
// Each time is a round with an id of its own. Times are milliseconds since 1970.
struct EventRound {
    std::string id;
    const JsonValue* event;  // its rules
    int64_t start, active, summary, claim, end;

    static EventRound At(int64_t now);
    // Empty if the rules have another event for that time by now.
    static std::optional<EventRound> Find(const std::string& id);
    // Saves count until a little after the event, because they may have been on their way.
    bool CountsAt(int64_t now) const;
};

// An event as one player sees it: amounts grow with the age in which the player met it, and texts are in the player's
// language.
struct EventDefinition {
    std::string text, hash;  // for the client
    std::shared_ptr<const game::EventConfig> config;

    static const EventDefinition& Of(const EventRound& round, int32_t startingAge, const std::string& language);
};

}  // namespace gameserver
