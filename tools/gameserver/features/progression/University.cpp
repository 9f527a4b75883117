/*
 * Keeps the record of the skills a player has learnt and is researching. Start, finish, cancel and
 * speed-up each load it into a Studies object, check the request against the taught skills, which
 * are read once from XML, change the object in memory and store it with Save; a declined request
 * returns before that. A running study has only a start time, and its end follows from the length
 * of the level. Nothing ends by itself: a study that is due is learnt when a request touches it.
 */
#include "features/progression/University.h"

#include <algorithm>
#include <map>
#include <pugixml.hpp>
#include <vector>

#include "config/bxml/UniversityXmlConverter.h"
#include "features/Consumables.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "progression/university/MasteryTags.h"

// The masters' skills; see docs/protocol/university.md. What a player has learnt and researches is one record.
namespace gameserver {
namespace {

// A study with 5 seconds or less left passes for finished, so a client whose clock runs a little
// ahead isn't refused.
constexpr int64_t CLOCK_TOLERANCE = 5000;  // milliseconds, between the client's clock and this one
constexpr int32_t MOST_TECHS = 20;

// seconds[n] is the time from level n to n + 1, so its length is also the highest level.
struct TaughtSkill {
    int32_t master = 0, buildingLevel = 0, masterLevels = 0;
    bool isCapstone = false, affectsResearch = false;
    std::map<int32_t, int32_t> requirements;  // skills and their levels
    std::vector<int64_t> seconds;             // by level
    int32_t MostLevel() const { return static_cast<int32_t>(seconds.size()); }
};

std::vector<int64_t> ReadSeconds(pugi::xml_node university, std::string_view table, size_t levels) {
    std::vector<int64_t> seconds;
    // An unknown table gives an empty list, and the skill then has no level to learn. A table with
    // fewer rows than levels lowers the highest level.
    for (const pugi::xml_node tier : university.child("costs").children("tier"))
        if (tier.attribute("id").value() == table)
            for (const pugi::xml_node level : tier.children())
                if (seconds.size() < levels) seconds.push_back(level.attribute("timeInSecs").as_llong());
    return seconds;
}

std::map<int32_t, TaughtSkill> ReadTaughtSkills() {
    pugi::xml_document document, more;
    const auto [complete, simple] = UniversityXml();
    document.load_buffer(complete.data(), complete.size());
    more.load_buffer(simple.data(), simple.size());
    const pugi::xml_node university = document.child("university");
    // The second text has to be merged in first; the loops below read only the assembled tree.
    game::UniversityXmlConverter::Assemble(university, more.document_element());

    std::map<int32_t, TaughtSkill> skills;
    for (const pugi::xml_node master : university.child("masters").children("master")) {
        if (master.attribute("availableStatus").as_int() != 2) continue;
        for (const pugi::xml_node cell : master.child("skills").children("skill")) {
            if (cell.attribute("skillId").as_int() == 0) continue;
            TaughtSkill& skill = skills[cell.attribute("skillId").as_int()];
            skill.master = master.attribute("skillTreeListId").as_int();
            skill.buildingLevel = cell.attribute("univLv").as_int();
            skill.masterLevels = cell.attribute("leaderLv").as_int();
            skill.isCapstone = cell.attribute("isCapstone").as_int() == 1;
            // Differs from the flag above: only "0" means no, so a missing attribute counts as
            // yes.
            skill.affectsResearch = std::string_view(cell.attribute("affectsResearch").value()) != "0";
            for (const pugi::xml_node required : cell.child("prereqs").children())
                skill.requirements[required.attribute("id").as_int()] = required.attribute("level").as_int();
            // A negative maxLv is raised to 0 first, since as a size_t it would become huge.
            skill.seconds = ReadSeconds(university, cell.attribute("buffCost").value(),
                                        static_cast<size_t>(std::max(cell.attribute("maxLv").as_int(), 0)));
        }
    }
    return skills;
}

const std::map<int32_t, TaughtSkill>& TaughtSkills() {
    static const std::map<int32_t, TaughtSkill> s_skills = ReadTaughtSkills();
    return s_skills;
}

const TaughtSkill* FindTaught(int32_t id) {
    const auto found = TaughtSkills().find(id);
    return found == TaughtSkills().end() ? nullptr : &found->second;
}

// The record has "levels" by skill id, and "running" research with "start" in milliseconds, "modifiers" and "techs".
class Studies {
  public:
    Studies(Call& call, int64_t player) : m_call(call), m_player(player) {
        const JsonValue record = ReadRecord(call.database, player, "university", "");
        // A player who never studied gets empty maps, so the other methods needn't ask.
        m_levels = record["levels"].IsMap() ? record["levels"] : JsonValue::MakeMap();
        m_running = record["running"].IsMap() ? record["running"] : JsonValue::MakeMap();
    }

    int32_t LevelOf(int32_t id) const { return m_levels[std::to_string(id)].ToInt(); }
    bool IsRunning(int32_t id) const { return m_running.Has(std::to_string(id)); }

    int64_t TimeLeft(int32_t id) const {  // milliseconds
        // The skill must be taught, with at least one level.
        const TaughtSkill& skill = *FindTaught(id);
        const auto next = static_cast<size_t>(std::clamp(LevelOf(id), 0, std::max(skill.MostLevel() - 1, 0)));
        // A start at 1,000,000 and 60 seconds end at 1,060,000; at 1,050,000 there are 10,000
        // left. Overdue studies give a negative number.
        return m_running[std::to_string(id)]["start"].ToLong() + skill.seconds[next] * 1000 - m_call.now;
    }

    // Null means that nothing stands in the way. Start relies on the first check: without it the
    // level could point past the end of seconds.
    const char* FindObstacle(int32_t id, const TaughtSkill& skill) const {
        if (LevelOf(id) >= skill.MostLevel()) return "learnt already";
        if (BuildingLevel() < skill.buildingLevel) return "the university's level is too low";
        // A capstone asks for a sum of levels, and its own requirements aren't looked at. With
        // masterLevels at 10, skills at 4, 3 and 3 are enough.
        if (skill.isCapstone) {
            int32_t levels = 0;
            for (const auto& [other, config] : TaughtSkills())
                if (config.master == skill.master) levels += LevelOf(other);
            return levels < skill.masterLevels ? "too few levels of this master" : nullptr;
        }
        for (const auto& [other, level] : skill.requirements)
            if (LevelOf(other) < level) return "another skill has to come first";
        return nullptr;
    }

    // A master teaches one skill at a time. One that has run out is learnt, whether or not the player has collected it.
    bool IsBusy(int32_t master) {
        // Learn takes entries out of m_running, so the due ones are collected first and learnt
        // after the loop. What is learnt here lasts only if the caller saves.
        std::vector<int32_t> due;
        for (const auto& [key, research] : m_running.Entries()) {
            const int32_t id = JsonValue(key).ToInt();
            const TaughtSkill* skill = FindTaught(id);
            if (!skill || skill->master != master) continue;
            if (TimeLeft(id) > CLOCK_TOLERANCE) return true;
            due.push_back(id);
        }
        for (const int32_t id : due) Learn(id);
        return false;
    }

    void Start(int32_t id, int64_t startTime, const JsonValue& techs) {
        // The skill mustn't be at its highest level. Ten milliseconds per second of length are 1
        // percent, so with a MOST_TIME_BONUS of 20 an hour's study may start up to 720,000
        // milliseconds before the last sync.
        const TaughtSkill& skill = *FindTaught(id);
        // It may have begun without a connection, but not before the last sync.
        const int64_t earliest = ReadLastSync(m_call) - skill.seconds[static_cast<size_t>(LevelOf(id))] * 10 *
                                                            game::MasteryTags::MOST_TIME_BONUS;
        JsonValue modifiers = JsonValue::MakeList(), known = JsonValue::MakeList();
        // Kept with the study as they are at its start; skills learnt later don't join them.
        for (const auto& [other, config] : TaughtSkills())
            if (config.affectsResearch && LevelOf(other) > 0) modifiers.Append(other);
        for (const JsonValue& tech : techs.Items())
            if (known.Count() < MOST_TECHS) known.Append(tech.ToText());
        // A start in the future becomes the present, and one too far back becomes earliest.
        m_running.Set(std::to_string(id), JsonValue::MakeMap({{"start", std::clamp(startTime, earliest, m_call.now)},
                                                              {"modifiers", std::move(modifiers)},
                                                              {"techs", std::move(known)}}));
    }

    int64_t SpeedUp(int32_t id, int64_t seconds) {  // the new start
        JsonValue& research = m_running.Entry(std::to_string(id));
        // Moves the start back instead of shortening the length: 60 seconds take 60,000 off, but
        // never below 0. It must be set before TimeLeft reads it.
        const int64_t start = std::max<int64_t>(0, research["start"].ToLong() - seconds * 1000);
        research.Set("start", start);
        const int64_t left = TimeLeft(id);
        if (left > CLOCK_TOLERANCE) return start;
        Learn(id);
        // With 3,000 left the result is 8,000 before the new start. Learn has removed the entry by
        // now, so the copy in start is used, not research.
        return start - std::max<int64_t>(0, left) - CLOCK_TOLERANCE;  // so that it has ended by the client's clock, too
    }

    void Learn(int32_t id) {
        // Also serves instant purchases, where nothing runs and Drop has nothing to remove. The
        // highest level isn't checked here.
        m_levels.Set(std::to_string(id), LevelOf(id) + 1);
        Drop(id);
    }
    void Drop(int32_t id) { m_running.Remove(std::to_string(id)); }

    void Save() const {
        SetRecord(m_call.database, m_player, "university", "",
                  JsonValue::MakeMap({{"levels", m_levels}, {"running", m_running}}));
    }

    JsonValue Describe() const {
        JsonValue researched = JsonValue::MakeMap(), researching = JsonValue::MakeList();
        for (const auto& [id, level] : m_levels.Entries())
            researched.Set(id, JsonValue::MakeMap({{"skillId", JsonValue(id).ToInt()}, {"level", level}}));
        // The level is the one being researched, one above what is learnt: 2 learnt shows as 3.
        for (const auto& [id, research] : m_running.Entries())
            researching.Append(JsonValue::MakeMap({{"skillId", JsonValue(id).ToInt()},
                                                   {"level", LevelOf(JsonValue(id).ToInt()) + 1},
                                                   {"startTimeMS", research["start"]},
                                                   {"researchingModifiers", research["modifiers"]},
                                                   {"techModifiers", research["techs"]}}));
        return JsonValue::MakeMap(
            {{"researchedSkills", std::move(researched)}, {"researchingSkills", std::move(researching)}});
    }

  private:
    int32_t BuildingLevel() const {
        auto rows = m_call.database.Query(
            "SELECT data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = "
            "'university'",
            m_player);
        if (!rows.Next()) return 0;
        const JsonValue object = FromJson(rows.Text(0));
        for (const JsonValue& component : object["components"].Items())
            if (component["componentType"].ToText() == "EntityController")
                return component["data"]["statsHelper"]["level"].ToInt();
        return 0;
    }

    Call& m_call;
    int64_t m_player;
    JsonValue m_levels, m_running;
};

Reply StartStudy(Call& call, const JsonValue& change) {
    Studies studies(call, call.player);
    // An instant purchase may name in "levels" the level it wants: 3 is declined when 3 is learnt
    // already. Without a named level, INT32_MAX lets the check pass.
    const bool isInstant = change["isInstantPurchase"].ToBool();
    if (change["skills"].Count() < 1) return Reply::Decline("no skill");
    // One declined skill ends the request before Save, so none of the others is stored either.
    for (const auto& [key, time] : change["skills"].Entries()) {
        const int32_t id = JsonValue(key).ToInt();
        const TaughtSkill* skill = FindTaught(id);
        if (!skill) return Reply::Decline("nobody teaches that");
        // An item or a helper may have ended it a moment ago.
        if (isInstant && change["levels"][key].ToInt(INT32_MAX) <= studies.LevelOf(id))
            return Reply::Decline("learnt already");
        // Crowns end what runs, or bring a level without any research.
        if (isInstant && studies.IsRunning(id)) {
            studies.Learn(id);
            continue;
        }
        // Comes before FindObstacle, because it may learn a study that is due, and that level can
        // meet a requirement.
        if (studies.IsBusy(skill->master)) return Reply::Decline("that master is busy");
        if (const char* obstacle = studies.FindObstacle(id, *skill)) return Reply::Decline(obstacle);
        if (isInstant)
            studies.Learn(id);
        else
            studies.Start(id, change["startTimeMS"].ToLong(time.ToLong()), change["techResearched"]);
    }
    studies.Save();
    return {};
}

// A study that isn't running has been learnt or cancelled already, so a repeated request changes nothing.
Reply FinishStudy(Call& call, const JsonValue& change) {
    Studies studies(call, call.player);
    for (const auto& [key, time] : change["skills"].Entries()) {
        const int32_t id = JsonValue(key).ToInt();
        if (!FindTaught(id) || !studies.IsRunning(id)) continue;
        // A study that is too early declines the whole request; those learnt before it in the loop
        // aren't stored.
        if (studies.TimeLeft(id) > CLOCK_TOLERANCE) return Reply::Decline("it isn't due yet");
        studies.Learn(id);
    }
    studies.Save();
    return {};
}

Reply CancelStudy(Call& call, const JsonValue& change) {
    Studies studies(call, call.player);
    for (const JsonValue& id : change["skills"].Items()) {
        if (!studies.IsRunning(id.ToInt())) return Reply::Decline("it doesn't run");  // or it would refund the price
        studies.Drop(id.ToInt());
    }
    studies.Save();
    return {};
}

Reply ChangeStudies(Call& call, const Action& action) {
    const JsonValue& change = action.data["university"];
    const std::string verb = change["action"].ToText();
    if (verb == "start") return StartStudy(call, change);
    if (verb == "finish") return FinishStudy(call, change);
    if (verb == "cancel") return CancelStudy(call, change);
    if (verb == "graduate") return {};  // the citizens are the client's
    return Reply::Decline("unknown action");
}

void AddUniversity(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    // Takes the inner value out, or the sync would have one "university" inside another.
    data.Set("university", ReadUniversity(call, player)["university"]);
}

const SyncParts UNIVERSITY_SYNC_PARTS = {AddUniversity};
const DataTopicTable UNIVERSITY_TOPICS = {{"university", ChangeStudies}};
const RouteTable UNIVERSITY_ROUTES = {
    {"GET", "university/skills/{player}", [](Call& call) { return Reply{.data = ReadUniversity(call, call.player)}; }},
};

}  // namespace

JsonValue ReadUniversity(Call& call, int64_t player) {
    return JsonValue::MakeMap({{"university", ToJson(Studies(call, player).Describe())}});
}

bool IsResearching(Call& call, int32_t skill) {
    // True also for a study that is due but hasn't been learnt yet.
    return FindTaught(skill) && Studies(call, call.player).IsRunning(skill);
}

int64_t ShortenResearch(Call& call, int32_t skill, int64_t seconds) {
    Studies studies(call, call.player);
    // IsResearching has to have said yes: SpeedUp doesn't check, and an unknown skill would give
    // it a null pointer.
    const int64_t start = studies.SpeedUp(skill, seconds);
    studies.Save();
    return start / 1000;
}

Reply SpeedUpResearch(Call& call, const JsonValue& use) {
    const int32_t id = use["targetId"].ToInt();
    Studies studies(call, call.player);
    if (!FindTaught(id) || !studies.IsRunning(id)) return Reply::Decline("nothing to speed up");
    // Comes after the check, so that no items are spent when nothing runs.
    const int64_t seconds = SpendSpeedUps(call, use, "university");
    if (seconds <= 0) return Reply::Decline("no such items");
    const int64_t start = studies.SpeedUp(id, seconds);
    studies.Save();
    const std::string key = "university!" + std::to_string(id);
    // Seconds with their fraction, unlike ShortenResearch: 1500 milliseconds give 1.5.
    return {.data = JsonValue::MakeMap(
                {{"archiveMessages", JsonValue::MakeMap({{key, static_cast<double>(start) / 1000}})}})};
}

}  // namespace gameserver
