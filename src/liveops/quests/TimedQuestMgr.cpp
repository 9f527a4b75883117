/*
 * Keeps three lists of timed quests, one for each difficulty, and hands out the next quest from
 * them. The score selects the hardest list the player has reached, and the search falls back to
 * easier ones. Each list maps a quest to the time from which it may come again; handing one out
 * moves that time. Init builds the lists from the configuration, and ReadFrom then lays the saved
 * times and score over them. All of it lives in one shared TimedQuestState.
 */
#include "liveops/quests/TimedQuestMgr.h"

#include <algorithm>
#include <array>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

struct TimedQuestTier {
    TagEnum difficulty;
    std::string_view saveKey;
    int32_t fromScore;
    SmallerDictionary<TagEnum, double> availableFrom{};  // by quest, in shuffled order
};

struct TimedQuestState {
    // Ordered by rising fromScore, which the search in FindNewTimedQuest relies on.
    std::array<TimedQuestTier, 3> tiers{{
        {TagEnum::easy_quest, "easyTimedQuests", 0},
        {TagEnum::medium_quest, "mediumTimedQuests", TimedQuestMgr::m_mediumThreshhold},
        {TagEnum::hard_quest, "hardTimedQuests", TimedQuestMgr::m_hardThreshhold},
    }};
    int32_t score = 0;
};

// Created on first use and not deleted, so it stays usable while other static objects are
// destroyed at exit.
TimedQuestState& TimedQuests() {
    static auto* state = new TimedQuestState;
    return *state;
}

// Draws names without putting them back, so each lands in the tier once and in random order. The
// upper bound of the draw has to be exclusive, as an index equal to size() would be past the end.
void RandomizeQuestList(std::vector<TagEnum> names, TimedQuestTier& tier) {
    while (!names.empty()) {
        const auto drawn = names.begin() + Util::RandomRange(0, static_cast<int32_t>(names.size()));
        // NEVER is negative and so lies before the current time: a quest not yet handed out is
        // available at once.
        tier.availableFrom.Set(*drawn, TimedQuestMgr::NEVER);
        names.erase(drawn);
    }
}

TagEnum FindAvailableTimedQuest(const TimedQuestTier& tier) {
    for (const auto& [name, time] : tier.availableFrom) {
        // The quest that ended last is passed over even if it is the only one left, so it doesn't
        // come twice in a row.
        if (name == QuestMgr::LastQuestCompleted() || time > Main::getTime() || QuestMgr::IsQuestActive(name)) continue;
        // Names can also come from a save, so the definition may be gone by now.
        const auto config = QuestConfig::GetTimed(name);
        if (config && QuestMgr::IsQuestAvailable(*config)) return name;
    }
    return TagEnum::NULL_TAG;
}

// The name must have a timed definition; both callers have checked that.
std::shared_ptr<Quest> HandOutTimedQuest(TagEnum name, TimedQuestTier& tier) {
    const auto quest = std::make_shared<Quest>(QuestConfig::GetTimed(name));
    // The end time that the quest reports is also the moment from which it may be handed out
    // again.
    tier.availableFrom.Set(name, quest->SetStartTimeAndGetEndTime());
    quest->ResetMedalStartCount();
    quest->PopulateStartingAmounts();
    return quest;
}

}  // namespace

void TimedQuestMgr::Init() {
    // Drops the names of the previous configuration, which would otherwise stay in the lists.
    Reset();
    for (const auto& [name, config] : Main::gameConfig().timedQuests) QuestMgr::AddLifetimeStatDeltaData(*config);
    // A quest whose difficulty matches none of the tiers is put in no list.
    for (TimedQuestTier& tier : TimedQuests().tiers) {
        std::vector<TagEnum> names;
        for (const auto& [name, config] : Main::gameConfig().timedQuests)
            if (config->difficulty == tier.difficulty) names.push_back(name);
        RandomizeQuestList(std::move(names), tier);
    }
}

void TimedQuestMgr::Reset() {
    TimedQuests() = {};
}

std::shared_ptr<Quest> TimedQuestMgr::FindNewTimedQuest() {
    auto& [tiers, score] = TimedQuests();
    // Starts at the hardest tier and steps down to the one the score reaches. A score of 4 passes
    // hard (6) and stops at medium (3), then tries easy if medium has nothing. The first loop must
    // end, because the score is at least 0 and easy starts at 0.
    auto tier = tiers.rbegin();
    while (score < tier->fromScore) ++tier;
    // While all of the player's own kind rest, an easier one comes.
    for (; tier != tiers.rend(); ++tier)
        if (const TagEnum name = FindAvailableTimedQuest(*tier); name != TagEnum::NULL_TAG)
            return HandOutTimedQuest(name, *tier);
    return nullptr;
}

void TimedQuestMgr::TryIntroduction() {
    if (QuestMgr::GetLifetimeStat(TagEnum::ftue_first_timed_quest) > 0) return;
    const auto isRunning = [](const auto& quest) { return quest->IsTimedQuest() && !quest->IsExpired(); };
    if (std::ranges::none_of(QuestMgr::GetCurrentQuests(), isRunning)) return;
    // The stat is still unset here, so a later call tries again once no rail runs and no window is
    // open.
    if (!RailsMgr::RailId().empty() || WinMgr::IsAnyWindowActive()) return;
    // Marks the introduction as done before it is queued, so that further calls don't queue it
    // again.
    QuestMgr::SetLifetimeStat(TagEnum::ftue_first_timed_quest, 1);
    RailsMgr::GoOrQueue("timed_quest");
}

std::shared_ptr<Quest> TimedQuestMgr::FindNewTimedQuestByName_DEBUG(TagEnum name) {
    if (name == TagEnum::NULL_TAG) DBG::Log("Quest name was null.", DBG::ERROR);
    const auto config = QuestConfig::GetTimed(name);
    if (!config) return nullptr;
    auto& tiers = TimedQuests().tiers;
    // A difficulty without a tier falls back to the last one, hard. The score and the rest time
    // are not looked at.
    const auto tier = std::ranges::find(tiers, config->difficulty, &TimedQuestTier::difficulty);
    return HandOutTimedQuest(name, tier == tiers.end() ? tiers.back() : *tier);
}

void TimedQuestMgr::CompletedTimedQuest() {
    // At the maximum the score stays put instead of overflowing, while the lifetime stat is still
    // raised.
    if (GetCompletedPoints() < INT32_MAX) SetCompletedPoints(GetCompletedPoints() + 1);
    QuestMgr::AddLifetimeStat(TagEnum::timed_quests_completed, 1);
}

void TimedQuestMgr::FailedTimedQuest() {
    // At 0 this passes -1, which SetCompletedPoints raises to 0 again.
    SetCompletedPoints(GetCompletedPoints() - 1);
}

bool TimedQuestMgr::IsTimedQuestValid(TagEnum name) {
    return QuestConfig::GetTimed(name) != nullptr;
}

double TimedQuestMgr::GetStartTime(TagEnum name) {
    // A name in none of the lists gives NEVER, the same as a quest that was not handed out yet.
    for (const TimedQuestTier& tier : TimedQuests().tiers)
        if (const double* time = tier.availableFrom.Find(name)) return *time;
    return NEVER;
}

int32_t TimedQuestMgr::GetCompletedPoints() {
    return TimedQuests().score;
}

void TimedQuestMgr::SetCompletedPoints(int32_t points) {
    TimedQuests().score = std::max(0, points);
}

void TimedQuestMgr::WriteTo(JsonValue& blob) {
    for (const TimedQuestTier& tier : TimedQuests().tiers) {
        JsonValue times = JsonValue::MakeMap();
        for (const auto& [name, time] : tier.availableFrom) times.Set(Tag::GetStringFromTag(name), time);
        blob.Set(tier.saveKey, std::move(times));
    }
    blob.Set("tqCompletedPoints", GetCompletedPoints());
}

void TimedQuestMgr::ReadFrom(const JsonValue& blob) {
    // Runs on top of the lists from Init, so a quest that the save doesn't mention keeps its
    // entry. An unreadable time becomes NEVER, which makes the quest available.
    for (TimedQuestTier& tier : TimedQuests().tiers)
        for (const auto& [text, time] : blob[tier.saveKey].Entries())
            if (const TagEnum name = Tag::GetTagFromString(text, true); name != TagEnum::NULL_TAG)
                tier.availableFrom.Set(name, time.ToDouble(NEVER));
    // Without a saved score the present one is kept; a negative one becomes 0.
    SetCompletedPoints(blob["tqCompletedPoints"].ToInt(GetCompletedPoints()));
}

}  // namespace game
