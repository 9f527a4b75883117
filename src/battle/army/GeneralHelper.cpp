/*
 * Keeps the state of a castle's generals: who is active, who is recovering, and whether they
 * defend. A cooldown is stored as a start time and a length for each general, and the remaining
 * time is computed on demand with the research bonuses applied. A wounded general leaves the
 * active list, gets a cooldown and is saved. Loading merges a save into the present state, but
 * cooldowns started here since the last reset take precedence. In war, the highest unlocked
 * generals fill the castle and the next ones go to the posts.
 */
#include "battle/army/GeneralHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/ArmyRows.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopContainerHelper.h"
#include "battle/army/TroopMgr.h"
#include "battle/defences/GeneralDefenderHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/training/UtilGenerals.h"
#include "config/settings/ArmySettings.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "liveops/expeditions/Expeditions.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {

const GeneralDefenceConfig& GeneralHelper::DefenceConfig() const {
    return *ec.c->generalHelperConfig;
}

void GeneralHelper::InitOnceOnCreateNew() {
    GeneralDefence::InitOnceOnCreateNew();
    m_reminder.Restart();
}

void GeneralHelper::Reset() {
    GeneralDefence::Reset();
    m_generalCooldownStartTimes.Clear();
    m_generalMaxCooldowns.Clear();
    // Names left in this list would make the next load ignore the saved times of those generals.
    m_startCooldown.clear();
    m_shouldDefend = true;
}

void GeneralHelper::TickAtHome() {
    // The reminder is postponed only after it was shown. While no general can be trained it isn't
    // pushed back, so it can appear once one becomes available.
    if (!m_reminder.IsDue() || !CanTrainGeneral()) return;
    m_reminder.Remind(ec, "reminder_general", TrainingReminder::GREEN);
    m_reminder.Postpone();
}

bool GeneralHelper::CanTrainGeneral() const {
    if (ec.IsUpgrading() || std::ssize(m_activeGeneral) >= ec.pm->GetTotalMaxStat(TagEnum::GENERALS)) return false;
    // One general that passes every test is enough: unlocked, rested, not on an expedition, not
    // active here and not assigned to a post.
    return std::ranges::any_of(TroopMgr::GetGenerals(), [this](TagEnum general) {
        return ec.pm->IsTroopUnlocked(general) && !IsGeneralOnCooldown(general) && !IsGeneralOnExpedition(general) &&
               !Util::IsGeneralActiveAt(ec, general) && !Util::GetGeneralPost(general);
    });
}

std::optional<std::string> GeneralHelper::GetExpeditionState(TagEnum general) const {
    for (const ExpeditionInfo& expedition : ec.pm->sm.GetCurrentExpeditions())
        if (expedition.general == general) return expedition.state;
    // A general who is boarding isn't in the list of current expeditions yet, so that state is
    // looked up separately. An empty result means neither applies.
    return Expeditions::GetBoardingGeneral() == general ? std::optional<std::string>("FILLED") : std::nullopt;
}

void GeneralHelper::SetGeneralDefend(bool shouldDefend) {
    m_shouldDefend = shouldDefend;
    // The flag is part of the save object, so it has to be set before the update.
    Main::UpdateEntity(ec);
}

void GeneralHelper::CheckKavrelFtue() {
    if (ec.pm->GetTotalStat(TagEnum::STAT_FTUE_GENERAL_SKILL) < 1 &&
        ec.pm->GetTotalStat(TagEnum::TECH_KAVREL_SKILL) > 0 && !ec.IsUpgrading())
        ec.ReadyFTUE(std::string(RailsMgr::GENERAL_SKILL_RAIL), GuitarPick::Icon::Kavrel);
}

void GeneralHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) {
    GeneralDefence::FillInfoBarDataList(list, includeBonuses, simple);
    if (const int32_t capacity = ec.pm->GetTotalMaxStat(TagEnum::GENERALS); capacity > 0)
        list.push_back(ArmyRows::Text("info_max_generals", std::to_string(capacity), "icon_action_defender_type"));
}

// --- cooldowns

double GeneralHelper::GetBaseCooldown(TagEnum general, bool afterAttack) const {
    // Cooldowns in the config of the general's level replace the global defaults, for attack and
    // defence alike.
    const auto level = TroopConfig::GetLevelConfig(general, ec.pm->GetTroopLevel(general));
    if (level && level->ActivationCooldowns)
        return afterAttack ? level->ActivationCooldowns->OffenseSeconds : level->ActivationCooldowns->DefenseSeconds;
    return afterAttack ? GlobalVars::generalCooldownOffense : GlobalVars::generalCooldownDefense;
}

double GeneralHelper::GetGeneralCooldownStartTime(TagEnum general) const {
    const double* start = m_generalCooldownStartTimes.Find(general);
    // A general without a record gets 0, the same value that FinishGeneralCooldown stores, so both
    // count as having started at the very beginning of the clock.
    return start ? *start : 0;
}

double GeneralHelper::GetGeneralMaxCooldown(TagEnum general) const {
    const double* stored = m_generalMaxCooldowns.Find(general);
    // Without a stored length the one for defence is assumed.
    const double base = stored ? *stored : GetBaseCooldown(general, false);
    // Dividing by 100.0 keeps the fraction: 3600 seconds with a bonus of 15 become 3060.
    return base * ((100 - ec.pm->GetTotalStat(TagEnum::TECH_GENERAL_RECOVERY_TIME_BONUS)) / 100.0);
}

double GeneralHelper::GetGeneralCooldownDiscount() const {
    return GlobalVars::generalRetrainTimeDiscountFlatAmount * ec.pm->GetTotalStat(TagEnum::TECH_GENERAL_RESPAWN_BONUS);
}

double GeneralHelper::GetGeneralCooldownRemainingTime(TagEnum general) const {
    // The percentage applies first and the flat discount second: 3060 less 60 is 3000, and 1000
    // seconds after the start 2000 remain. The result isn't clamped, so a finished cooldown gives
    // a negative number.
    const double length = GetGeneralMaxCooldown(general) - GetGeneralCooldownDiscount();
    return GetGeneralCooldownStartTime(general) + length - Main::getUnwarpedTime();
}

// An attacker's losses are counted at home, a defender's during the battle.
void GeneralHelper::StartGeneralCooldown(TagEnum general, int32_t basePercent) {
    // From here until the reset, a load takes neither cooldown times nor the active state of this
    // general from the save, which may be older than the loss.
    m_startCooldown.push_back(general);
    std::erase(m_activeGeneral, general);
    const double length = GetBaseCooldown(general, Main::IsAtPeacefulHome());
    m_generalMaxCooldowns.Set(general, length);
    // Health left shortens the recovery by moving the start into the past: with a length of 3600
    // and 25 percent, the start lies 900 seconds back and 2700 remain before bonuses. A negative
    // percentage counts as 0.
    m_generalCooldownStartTimes.Set(general, Main::getUnwarpedTime() - length * std::max(basePercent, 0) / 100);
    // A castle that is still being loaded is saved by its troop container, which has started the cooldown.
    if (ec.InSimulation) Main::UpdateEntity(ec);
}

void GeneralHelper::FinishGeneralCooldown(TagEnum general) {
    m_generalCooldownStartTimes.Set(general, 0);
    Main::UpdateEntity(ec);
}

void GeneralHelper::DeactivateAndRecooldownGeneral(TagEnum general, int32_t healthPercent) {
    // Only an unhurt general stays active; at 99 percent it still leaves, with almost all of its
    // cooldown already served.
    if (healthPercent > 99) return;
    // The troop goes first because StartGeneralCooldown ends with the update, which should find
    // both changes made.
    ec.RemoveTroop(general);
    StartGeneralCooldown(general, healthPercent);
}

// --- war: the best generals defend the castle, and the next ones the posts

void GeneralHelper::ApplyLibraryDependentStats() {
    Generals candidates = ec.GetTroopTypes();
    std::erase_if(candidates, [this](TagEnum general) { return !ec.IsTroopUnlocked(general); });
    // The highest level comes first. The sort is stable, so generals of equal level keep their
    // order and repeated calls give the same split.
    std::ranges::stable_sort(candidates, std::greater(), [this](TagEnum kind) { return ec.pm->GetTroopLevel(kind); });
    // This iterator divides the list: those before it defend the castle, and the posts take theirs
    // from it onward. With five candidates and a stat of 2, the third goes to the first post. The
    // clamp keeps it within the list when the stat exceeds the number of candidates.
    auto next =
        candidates.begin() + std::clamp<ptrdiff_t>(ec.pm->GetTotalStat(TagEnum::GENERALS), 0, std::ssize(candidates));
    m_worldWarGenerals.assign(candidates.begin(), next);
    if (!ec.IsUpgrading()) {
        // Emptying the garrison first keeps repeated calls from housing the same defenders twice.
        ec.RemoveAllGarrisonedDefenders();
        ec.FillGarrisonWithDefenders();
    }

    const EntityController::Entities posts = TagQuery::AllAlive(TagEnum::general_defender);
    // All posts are cleared in a loop of their own, because the next loop can stop early and would
    // leave old generals at the posts it didn't reach.
    for (const EntityController::Ref& post : posts)
        if (auto* helper = post->Get<GeneralDefenderHelper>()) helper->ClearActiveWarGenerals();
    for (const EntityController::Ref& post : posts) {
        if (next == candidates.end() || !post->IsConstructed()) break;
        post->SetActiveWorldWarGeneral(*next++);
    }
    CheckKavrelFtue();
}

// --- saving

JsonValue GeneralHelper::GetSaveObject() {
    // The maps are keyed by name and not by enum number, and LoadTimes turns the names back into
    // tags. These keys must match the ones that LoadObject reads.
    const auto byName = [](const Times& times) {
        JsonValue map = JsonValue::MakeMap();
        for (const auto& [general, seconds] : times) map.Set(ToText(general), seconds);
        return map;
    };
    return JsonValue::MakeMap({{"m_generalCooldowns", byName(m_generalCooldownStartTimes)},
                               {"m_generalMaxCooldowns", byName(m_generalMaxCooldowns)},
                               {"m_activeGeneral", Util::Convert2FastSerializableList(m_activeGeneral)},
                               {"m_shouldDefend", m_shouldDefend ? "True" : "False"}});
}

void GeneralHelper::LoadObject(const JsonValue& save) {
    LoadTimes(save["m_generalCooldowns"], m_generalCooldownStartTimes);
    LoadTimes(save["m_generalMaxCooldowns"], m_generalMaxCooldowns);
    LoadActiveGenerals(save["m_activeGeneral"]);
    // The active list must be loaded before this call, which compares against it. A save without
    // the key says nothing about who was wounded, so nobody is dismissed then.
    if (save.Has("m_activeGeneral")) DismissWounded();
    // The present value is the fallback, so a save without the flag changes nothing.
    m_shouldDefend = save["m_shouldDefend"].ToBool(m_shouldDefend);
}

bool GeneralHelper::HasStartedCooldown(TagEnum general) const {
    return std::ranges::count(m_startCooldown, general) > 0;
}

void GeneralHelper::LoadTimes(const JsonValue& save, Times& times) const {
    for (const auto& [name, value] : save.Entries()) {
        const TagEnum general = Tag::GetTagFromString(name);
        const std::optional<double> seconds = value.To<double>();
        // Unreadable numbers and unknown names are skipped one by one. Generals that the save
        // doesn't mention keep the times they have.
        if (seconds && general != TagEnum::NULL_TAG && !HasStartedCooldown(general)) times.Set(general, *seconds);
    }
}

// An attacker changes only this helper's record, so those who were wounded in the defence are still housed here.
void GeneralHelper::DismissWounded() {
    auto* housed = ec.Get<TroopContainerHelper>();
    if (!housed) return;
    // Other kinds of troops in the container are left alone.
    for (const TagEnum kind : housed->GetTroopsByTagEnum())
        if (Util::IsGeneral(kind) && std::ranges::count(m_activeGeneral, kind) == 0) housed->RemoveTroopType(kind);
}

// Older saves hold one name in place of the list.
void GeneralHelper::LoadActiveGenerals(const JsonValue& save) {
    Generals saved;
    const auto read = [&saved](const JsonValue& name) {
        const TagEnum general = name.IsText() ? Tag::GetTagFromString(*name.AsText()) : TagEnum::NULL_TAG;
        if (general != TagEnum::NULL_TAG) saved.push_back(general);
    };
    // Both forms pass through the same reader: when the save is a list, this first call finds no
    // text and adds nothing.
    read(save);
    std::ranges::for_each(save.Items(), read);
    for (const TagEnum general : saved) {
        // This catches a name that is repeated in the save as well as one that was active before
        // the load.
        if (std::ranges::count(m_activeGeneral, general) > 0)
            DBG::Log("Tried to activate {0} a second time!", DBG::ERROR, DBG::Main, general);
        else if (!HasStartedCooldown(general))
            m_activeGeneral.push_back(general);
    }
    // The order comes from the whole saved list, including generals who weren't activated above.
    ec.pm->ReorderTrainGenerals(saved);
}

REGISTER_HELPER(GeneralHelper, GeneralHelperConfig);

}  // namespace game
