/*
 * Computes from the clock alone which event round is running, and builds what the client reads
 * about it. EventRound::At divides time into equal periods and takes the events in turn, and Find
 * turns a round's id back into the round. EventDefinition::Of has EventWriter write the rules as a
 * JSON record, scaled to the player's age and put into their language. That record becomes both
 * the text for the client and the server's own config, so both count by the same numbers.
 * Definitions are cached for one round at a time.
 */
#include "features/events/EventSchedule.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

#include "engine/Math.h"
#include "features/GlobalSettings.h"
#include "liveops/events/EventConfig.h"

namespace gameserver {
namespace {

// Times are in milliseconds, while the rules give hours and seconds.
constexpr int64_t SECOND = 1000, HOUR = 3600 * SECOND;

const JsonValue& EventRules() {
    return Rules()["liveEvents"];
}

int64_t Hours(const JsonValue& hours) {
    // The rules may use fractions: 0.5 hours are 1800000 ms.
    return engine::RoundTowardZero<int64_t>(hours.ToDouble() * static_cast<double>(HOUR));
}

// Between the starts of two rounds.
int64_t GetPeriod() {
    const JsonValue& rules = EventRules();
    // The claim delay isn't part of the sum, since claiming starts within the summary phase.
    return Hours(rules["countdownHours"]) + Hours(rules["activeHours"]) + Hours(rules["summaryHours"]);
}

// Turns the rules of an event into the record that the client reads.
class EventWriter {
  public:
    EventWriter(const EventRound& round, int32_t growths, std::string suffix)
        : m_round(round), m_event(*round.event), m_growths(growths), m_suffix(std::move(suffix)) {}

    JsonValue Write() const {
        // The modifiers pass no stage start and count their ids from 0.
        JsonValue record = JsonValue::MakeMap({{"eventId", m_round.id},
                                               {"countdownStartTime", m_round.start},
                                               {"activeStartTime", m_round.active},
                                               {"summaryStartTime", m_round.summary},
                                               {"claimStartTime", m_round.claim},
                                               {"endTime", m_round.end},
                                               {"splashURL", m_event["splash"]},
                                               {"bundleSize", m_event["splashSize"].ToInt()},
                                               {"eventPass", WritePass()},
                                               {"eventXPModifiers", WriteGoals(m_event["xpModifiers"], nullptr, 0)},
                                               {"stages", WriteStages()},
                                               {"rewards", WriteTrack()},
                                               {"leaderboardConfig", WriteBoards()}});
        for (const char* text : {"teaser", "title", "summary", "description"}) record.Set(text, Text(m_event, text));
        return record;
    }

  private:
    const JsonValue& Text(const JsonValue& rules, const std::string& key) const {
        // Each text falls back on its own, so a partly translated event shows the remaining texts
        // in the default language.
        const JsonValue& translated = rules[key + m_suffix];
        return translated.IsNull() ? rules[key] : translated;
    }

    // Two digits are enough for a round number.
    int64_t Scale(const JsonValue& rules) const {
        // Without a growth the factor is 1 and the amount stays as written.
        const double amount = rules["amount"].ToDouble() * std::pow(rules["growth"].ToDouble(1), m_growths);
        if (!rules.Has("growth") || amount < 100) return std::llround(amount);
        // This is the value of the second digit. An amount of 250 with growth 1.3 is 549.25 after
        // 3 ages; the digit is worth 10, so it becomes 550. Amounts below 100 have at most two
        // digits and were only rounded to whole numbers above.
        const double digits = std::pow(10, std::floor(std::log10(amount)) - 1);
        return std::llround(std::round(amount / digits) * digits);
    }

    JsonValue WriteItem(const JsonValue& rules) const {
        JsonValue item = JsonValue::MakeMap({{"key", rules["key"]}, {"amount", Scale(rules)}, {"level", 0}});
        // Items that are boxes carry their contents along, as JSON text within the record.
        if (const JsonValue& box = Rules()["boxes"][rules["key"].ToText()]; box.IsMap())
            item.Set("payload", ToJson(box));
        return item;
    }

    JsonValue WriteItems(const JsonValue& rules) const {
        JsonValue items = JsonValue::MakeList();
        for (const JsonValue& item : rules.Items()) items.Append(WriteItem(item));
        return items;
    }

    // A list has an item for each span of ages, the last one without an end.
    const JsonValue& ItemForAge(const JsonValue& rules) const {
        if (!rules.IsList()) return rules;
        const auto& items = rules.Items();
        // This is the starting age after clamping, since m_growths was counted from firstAge.
        const int32_t age = EventRules()["firstAge"].ToInt() + m_growths;
        // The search leaves out the last item and returns it when no other fits. With last ages 8,
        // 12 and none, age 10 takes the second and age 15 the third. The list must not be empty,
        // as there would be no last item.
        return *std::ranges::find_if(items.begin(), items.end() - 1,
                                     [age](const JsonValue& item) { return age <= item["lastAge"].ToInt(age); });
    }

    static JsonValue WriteRequirements(bool needsPass) {
        JsonValue names = JsonValue::MakeList();
        if (needsPass) names.Append("EVENT_PASS");
        return names;
    }

    // Without a stage they are XP modifiers. Ids count from the given one on.
    JsonValue WriteGoals(const JsonValue& rules, const int64_t* stageStart, int32_t firstId) const {
        JsonValue goals = JsonValue::MakeList();
        for (const JsonValue& rule : rules.Items()) {
            // The id is the first one plus the number of goals written so far, so it depends on
            // the order in the rules.
            JsonValue goal = JsonValue::MakeMap({{stageStart ? "goalID" : "modifierID", firstId + goals.Count()},
                                                 {"stat", rule["stat"]},
                                                 {"amount", Scale(rule)},
                                                 {"rewardPoints", rule["rewardPoints"]},
                                                 {"eventXP", rule["eventXP"]},
                                                 {"requirements", WriteRequirements(rule["pass"].ToBool())}});
            // A goal's hours run from the start of its stage, not from that of the event.
            if (stageStart && rule.Has("hours")) goal.Set("expiryTime", *stageStart + Hours(rule["hours"]));
            goals.Append(std::move(goal));
        }
        return goals;
    }

    JsonValue WriteStages() const {
        // Stage 1 has the goal ids from 100, stage 2 those from 200. More than 100 goals in a
        // stage would run into the ids of the next.
        constexpr int32_t IDS_OF_A_STAGE = 100;
        JsonValue stages = JsonValue::MakeList();
        for (const JsonValue& rule : m_event["stages"].Items()) {
            const int32_t id = stages.Count() + 1;
            const int64_t start = m_round.active + Hours(rule["startHours"]);
            stages.Append(JsonValue::MakeMap({{"stageID", id},
                                              {"startTime", start},
                                              {"displayName", Text(rule, "name")},
                                              {"rewardItems", WriteItems(rule["rewards"])},
                                              {"goals", WriteGoals(rule["goals"], &start, id * IDS_OF_A_STAGE)}}));
        }
        return stages;
    }

    JsonValue WriteTrack() const {
        JsonValue rewards = JsonValue::MakeList();
        for (const JsonValue& step : m_event["track"].Items())
            for (const char* row : {"free", "pass"}) {
                // A step may have a reward in just one of the two rows.
                if (!step.Has(row)) continue;
                JsonValue items = JsonValue::MakeList();
                items.Append(WriteItem(ItemForAge(step[row])));
                // Ids run through both rows: the first step's free reward is 1 and its pass reward
                // 2. A step inserted into the rules renumbers those after it.
                rewards.Append(JsonValue::MakeMap({{"trackRewardID", rewards.Count() + 1},
                                                   {"pointsNeeded", step["points"]},
                                                   {"requirements", WriteRequirements(std::string_view(row) == "pass")},
                                                   {"rewardItems", std::move(items)}}));
            }
        return rewards;
    }

    JsonValue WriteBrackets(const JsonValue& rules) const {
        JsonValue brackets = JsonValue::MakeList();
        for (const auto& [rank, items] : rules.Entries())
            brackets.Append(
                JsonValue::MakeMap({{"minRank", JsonValue(rank).ToInt()}, {"rewardItems", WriteItems(items)}}));
        return brackets;
    }

    JsonValue WriteBoards() const {
        const JsonValue& rules = m_event["leaderboards"];
        return JsonValue::MakeMap({{"eventXPMin", rules["eventXPMin"]},
                                   {"globalNumToDisplay", rules["globalNumToDisplay"]},
                                   {"groupConfig", JsonValue::MakeMap({{"groupSize", rules["groupSize"]}})},
                                   {"globalBrackets", WriteBrackets(rules["globalBrackets"])},
                                   {"groupBrackets", WriteBrackets(rules["groupBrackets"])}});
    }

    // The token names the round: a pass is good for one event.
    JsonValue WritePass() const {
        const JsonValue& rules = m_event["pass"];
        // An event without a pass gets a null entry.
        if (!rules.IsMap()) return {};
        return JsonValue::MakeMap({{"eventPassId", rules["id"]},
                                   {"iapIOS", rules["product"]},
                                   {"iapAndroid", rules["product"]},
                                   {"token", m_round.id},
                                   {"priceInCents", rules["priceInCents"]},
                                   {"boosts", rules["boosts"]},
                                   {"title", Text(rules, "title")},
                                   {"subtitle", Text(rules, "subtitle")}});
    }

    // The writer keeps only references to the round and its event, so both must outlive it.
    const EventRound& m_round;
    const JsonValue& m_event;
    int32_t m_growths;     // how many ages the player is beyond the first
    std::string m_suffix;  // of texts in the player's language
};

}  // namespace

EventRound EventRound::At(int64_t now) {
    const JsonValue &rules = EventRules(), &events = rules["rounds"];
    const int64_t countdown = Hours(rules["countdownHours"]), active = Hours(rules["activeHours"]);
    // Rounds are counted from time 0. With phases of 24, 72 and 24 hours a period has 120: hour
    // 1000 falls into round 8, which starts at hour 960, is active from 984 and in summary from
    // 1056. Changing the length of a phase in the rules therefore moves and renumbers all rounds.
    const int64_t period = GetPeriod(), number = now / period, start = number * period;
    // The events take turns: of three, round 8 uses index 8 % 3 = 2. The list must have at least
    // one.
    const JsonValue& event = events[number % events.Count()];
    // The number makes the id unique when the same event comes round again, and Find reads it
    // back.
    return {.id = fmt::format("{}_{}", event["id"].ToText(), number),
            .event = &event,
            .start = start,
            .active = start + countdown,
            .summary = start + countdown + active,
            .claim = start + countdown + active + Hours(rules["claimDelayHours"]),
            .end = start + period - 1};
}

std::optional<EventRound> EventRound::Find(const std::string& id) {
    // Without an underscore rfind gives npos, and adding 1 wraps to 0, so the whole id is tried as
    // a number. What isn't a number becomes -1.
    const int64_t number = JsonValue(id.substr(id.rfind('_') + 1)).ToLong(-1);
    // The upper bound keeps the multiplication below from overflowing.
    if (number < 0 || number > INT64_MAX / GetPeriod()) return std::nullopt;
    EventRound round = At(number * GetPeriod());
    // Comparing the rebuilt id rejects a wrong event name before a valid number, and other
    // spellings such as "_08" for "_8".
    return round.id == id ? std::optional(std::move(round)) : std::nullopt;
}

bool EventRound::CountsAt(int64_t now) const {
    // The start counts and the end doesn't. Saves that arrive shortly after the active phase are
    // still accepted, and TimeForEvents dates them back into it.
    return now >= active && now < summary + EventRules()["lateSaveSeconds"].ToLong() * SECOND;
}

const EventDefinition& EventDefinition::Of(const EventRound& round, int32_t startingAge, const std::string& language) {
    static std::string s_round;
    static std::map<std::pair<int32_t, std::string>, EventDefinition> s_definitions;  // of that round
    // A request for another round discards all definitions, so a returned reference lasts only
    // until then. Adding one for another age or language leaves the others in place, as map
    // entries don't move.
    if (s_round != round.id) s_definitions.clear();
    s_round = round.id;
    // Age and language are what a client says, and only a few of them make a difference.
    const auto lastAge = static_cast<int32_t>(GlobalSettings::Number("NUM_AGES"));
    // With first age 4 and 20 ages, age 2 gives 0 growths, age 10 gives 6 and age 25 gives 16.
    const int32_t first = EventRules()["firstAge"].ToInt(), growths = std::clamp(startingAge, first, lastAge) - first;
    std::string suffix = "-" + language.substr(0, 2);
    // The title decides whether a language is supported: "pt-BR" looks for "title-pt". Clearing
    // the suffix lets all languages without a translation share one definition.
    if (!round.event->Has("title" + suffix)) suffix.clear();
    EventDefinition& definition = s_definitions[{growths, suffix}];
    // The config is set last, so it tells whether the entry is complete. One whose writing threw
    // an exception is built again at the next call.
    if (definition.config) return definition;
    JsonValue record = EventWriter(round, growths, suffix).Write();
    // The hash is taken before it is added to the record, as it can't cover itself. It changes
    // whenever the record's text does, apart from rare collisions.
    definition.hash = fmt::format("{:016x}", std::hash<std::string>()(ToJson(record)));
    record.Set("dataHash", definition.hash);
    definition.text = ToJson(record);
    // The config is made from the same record as the text, including the hash.
    definition.config = game::EventConfig::GetByServer(record);
    return definition;
}

}  // namespace gameserver
