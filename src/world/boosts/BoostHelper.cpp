/*
 * Carries a standing boost from placement to its end. Placing it starts its clock and adds the
 * effects of its level to the player's stats, though some kinds wait for that until they join the
 * simulation. Each added amount is recorded in m_added, and that record, not the config, decides
 * what is taken back later. The simulation tick then watches the time, while counted defenses and
 * attacks use up the limits. Limits and durations are computed on demand, so they can change while
 * the boost stands.
 */
#include "world/boosts/BoostHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "liveops/events/EventConfig.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "server/transport/Message.h"
#include "services/analytics/events/LiveEvents.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/UtilBoosts.h"
#include "world/boosts/UtilBuildingPowers.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

// Adding and subtracting both go through this mapping; if just one did, the amount would stay
// behind in the wrong stat.
TagEnum StatOfBoostEffect(TagEnum type) {
    return type == TagEnum::boost_attack_resources ? TagEnum::STEALING_BONUS : type;
}

// Compares with >= because a limit can shrink below the count: with 4 uses, a limit that falls
// from 6 to 3 ends the boost, while a limit of 0 or -1 doesn't.
bool IsUsedUp(int32_t uses, int32_t limit) {
    return limit >= 1 && uses >= limit;
}

}  // namespace

const BoostHelperConfig& BoostHelper::Config() const {
    return *ec.c->boostHelperConfig;
}

// Clearing m_added only forgets the amounts and leaves the player's stats as they are. Effects
// that must be taken back need RemovePlayerBoost first.
void BoostHelper::Reset() {
    m_startTime = Main::getTime();
    m_defenseUses = m_attackUses = m_eventMaxUses = 0;
    m_eventMaxDuration = 0;
    level = 1;
    m_inSimulation = m_isGlobalExpiration = false;
    m_added.clear();
}

void BoostHelper::SetLevel(int value) {
    level = std::max(value, 1);
}

float BoostHelper::GetRange() const {
    return BoostHelperConfig::range;
}

void BoostHelper::OnAddedToSimulation() {
    m_inSimulation = true;
    if (ec.IsSelected()) ShowProgressBar();
    ec.ShowDisplayState("default");
    WinMgr::UpdateBattlePrepWin();

    const bool isEventPass = ec.entityId == TagEnum::event_boost_funky;
    // Passing true gets past the tag check in ApplyPlayerBoost, which holds the tagged kinds back
    // when they are placed.
    if (isEventPass || ec.HasTag(TagEnum::apply_on_added_to_simulation)) ApplyPlayerBoost(true);
    // In a city that is being loaded, training times were rescaled when the pass was bought.
    if (isEventPass && GlobalVars::isWorldFinishedPopulating) RescaleTraining();
    // So do traps: the loading itself rearms them.
    if (ec.HasTag(TagEnum::rearm) && GlobalVars::isWorldFinishedPopulating) Util::ApplyTrapBlessing();
}

// Looks at the effects of level 1, whatever the current level. Two effects concern air units, but
// either is enough, so air factories are rescaled once.
void BoostHelper::RescaleTraining() const {
    const auto rescale = [](TagEnum factories) {
        for (const auto& factory : TagQuery::All(factories)) factory->ScaleTrainingTime();
    };
    if (Config().HasEffect(TagEnum::boost_unit_training_time, 1)) rescale(TagEnum::barracks);
    if (Config().HasEffect(TagEnum::boost_air_unit_training_time, 1) ||
        Config().HasEffect(TagEnum::boost_time_limited_air_training_time, 1))
        rescale(TagEnum::air_barracks);
}

// A boost expires only at home, and one with a use limit never does.
void BoostHelper::SimTick() {
    if (!m_inSimulation) return;
    if (GetBoostTimeRemaining() > 0) return UpdateProgressBar();
    // A boost without a duration gets a negative remaining time, so its use limits have to be
    // checked before it is destroyed.
    if (GetMaxAttackUses() >= 1 || GetMaxDefenseUses() >= 1 || WaitsForEventData()) return;
    if (!ec.IsEventBuilding()) Analytics::GetEvent<EventEvent>().BuildingExpired(ToText(ec.entityId));
    Destroy("expiry");
}

// Until the first sync has answered, it isn't known whether the event of the pass still runs.
bool BoostHelper::WaitsForEventData() const {
    return ec.entityId == TagEnum::event_boost_funky && !EventConfig::HasLoaded;
}

// The flag is cleared first so that a further tick returns at once. The effects go before traps
// and blessings are refreshed, so that CheckBoostUses sees the state without this building.
void BoostHelper::Destroy(std::string_view source) {
    DBG::Log("[BoostHelper] Destroying entity with ID: {0}.", ToText(ec.entityId));
    m_inSimulation = false;
    RemovePlayerBoost();
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    if (Main::ShouldSaveInBattle()) Main::DeleteGameObject(ec, source);
    Main::RemoveFromSimulation(&ec);

    if (ec.entityId == TagEnum::event_boost_mayan) Util::ApplyTrapBlessing();
    if (ec.HasTag(TagEnum::event_building))
        for (const auto& blessing : TagQuery::AllAlive(TagEnum::blessing)) blessing->CheckBoostUses();
    WinMgr::UpdateTradeWin();
}

void BoostHelper::OnMoveComplete(const MoveEnd& end) {
    if (end.saveEntity) Main::UpdateEntity(ec, {}, "move");
}

// --- saving

JsonValue BoostHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_startTime", TextFormat::Format("{0}", m_startTime)},
                               {"m_defenseUses", std::to_string(m_defenseUses)},
                               {"m_attackUses", std::to_string(m_attackUses)},
                               {"m_eventMaxUses", std::to_string(m_eventMaxUses)},
                               {"duration", std::to_string(m_eventMaxDuration)},
                               {"level", std::to_string(level)}});
}

// A value that can't be read keeps its default.
void BoostHelper::LoadObject(const JsonValue& save) {
    m_startTime = save["m_startTime"].ToDouble(m_startTime);
    m_defenseUses = save["m_defenseUses"].ToInt(m_defenseUses);
    m_attackUses = save["m_attackUses"].ToInt(m_attackUses);
    m_eventMaxUses = save["m_eventMaxUses"].ToInt(m_eventMaxUses);
    // Tries "duration" first, then "m_eventMaxDuration", and otherwise keeps the current value.
    m_eventMaxDuration = save["duration"].ToLong(save["m_eventMaxDuration"].ToLong(m_eventMaxDuration));
    SetLevel(save["level"].ToInt(level));
}

void BoostHelper::OnPlaced() {
    // With a global expiration, placing the boost doesn't restart its clock, so SetDuration has to
    // set that flag before this runs.
    if (!m_isGlobalExpiration) m_startTime = Main::getTime();
    TryToApplyBoost();
}

// --- effects

void BoostHelper::TryToApplyBoost() {
    if (ec.HasTag(TagEnum::player_boost)) ApplyPlayerBoost();
}

void BoostHelper::ApplyPlayerBoost(bool calledFromOnAddToSimulation) {
    if (!calledFromOnAddToSimulation && ec.HasTag(TagEnum::apply_on_added_to_simulation)) return;
    for (const BoostEffectConfig& effect : Config().GetEffects(level)) AddPlayerBoostEffect(effect);
}

// Ends because each pass erases an entry: the type at the back is in the list by definition.
void BoostHelper::RemovePlayerBoost() {
    while (!m_added.empty()) RemovePlayerBoostEffect(m_added.back().type);
}

void BoostHelper::AddPlayerBoostsByConfig(std::span<const BoostEffectConfig> effects) {
    if (!ec.HasTag(TagEnum::player_boost)) return;
    for (const BoostEffectConfig& effect : effects) AddPlayerBoostEffect(effect);
}

void BoostHelper::RemovePlayerBoostsByConfig(std::span<const BoostEffectConfig> effects) {
    if (!ec.HasTag(TagEnum::player_boost)) return;
    for (const BoostEffectConfig& effect : effects) RemovePlayerBoostEffect(effect.type);
}

// Without a player nothing is recorded, and RemovePlayerBoostEffect relies on that when it uses
// ec.pm for an entry it has found. Removing first keeps one entry for each type: if 10 was added
// and the amount is now 15, the stat ends 5 higher.
void BoostHelper::AddPlayerBoostEffect(const BoostEffectConfig& effect) {
    if (!ec.pm) return;
    RemovePlayerBoostEffect(effect.type);
    const int32_t amount = GetBoostAmountByConfig(&effect);
    m_added.push_back({effect.type, amount});
    ec.pm->AddNonPersistent(StatOfBoostEffect(effect.type), amount);
}

void BoostHelper::RemovePlayerBoostEffect(TagEnum type) {
    const auto added = std::ranges::find(m_added, type, &AddedEffect::type);
    if (added == m_added.end()) return;
    ec.pm->SubtractNonPersistent(StatOfBoostEffect(type), added->amount);
    m_added.erase(added);
}

int32_t BoostHelper::GetBoostAmount(TagEnum type) const {
    return GetBoostAmountByConfig(Config().GetEffect(type, level));
}

// Kinds tagged ignore_blessing_library_tech skip GetBlessedAmount, but with a player they still
// get the university bonus on top of the amount for the age.
int32_t BoostHelper::GetBoostAmountByConfig(const BoostEffectConfig* effect) const {
    if (!effect) return 0;
    if (ec.pm && !ec.HasTag(TagEnum::ignore_blessing_library_tech)) return Util::GetBlessedAmount(*ec.pm, *effect);
    return GetUniversityBonus(effect->type) + effect->GetAmountOfAge(ec.pm);
}

int32_t BoostHelper::GetUniversityBonus(TagEnum type) const {
    return ec.pm ? Util::GetBlessingTechBonus(*ec.pm, type) : 0;
}

bool BoostHelper::GetBoostIsPercent(TagEnum type) const {
    const BoostEffectConfig* effect = Config().GetEffect(type, level);
    return !effect || effect->isPercent;
}

// --- time

double BoostHelper::GetOriginalDuration() const {
    // Events bring their own minutes, so their kinds go on even without a configured duration.
    // Example: 60 configured and 30 event minutes make 90, or 5400 seconds, and a player bonus of
    // 20 raises that to 6480.
    const bool isOfEvent = Util::IsEventBlessing(ec.entityId) || Util::IsEventBuilding(ec.entityId);
    if (!isOfEvent && Config().GetDuration(1) < 0) return -1;
    const double minutes = std::max(0.0, Config().GetDuration(level)) + static_cast<double>(m_eventMaxDuration);
    const double seconds = std::max(0.0, minutes) * 60;
    if (!ec.pm || ec.HasTag(TagEnum::ignore_blessing_library_tech)) return seconds;
    return seconds * (100 + Util::GetBoostBlessingDuration(*ec.pm)) / 100;
}

double BoostHelper::GetBoostTimeRemaining() const {
    if (ec.ShouldGetDurationFromEventBuilding()) return std::max(0.0, ec.GetEventBuildingDuration());
    if (ec.entityId == TagEnum::event_boost_funky) {
        // A pass is valid for one event only.
        const bool isHeld = ec.pm->HasPurchasedEventPass() && EventConfig::DoesValidEventExist();
        return isHeld ? EventConfig::GetSecondsUntilEnd() : 0;
    }
    // Negative once the time is over: a start at 1000 with 600 seconds leaves 200 at 1400 and -100
    // at 1700.
    return m_startTime + GetOriginalDuration() - Main::getTime();
}

// With -1 only event blessings get a new value, the configured default; other kinds keep their
// minutes. The expiration flag is replaced in either case.
void BoostHelper::SetDuration(double durationMinutes, bool isGlobalExpiration) {
    if (durationMinutes > -1)
        m_eventMaxDuration = engine::SaturatingCast<int32_t>(durationMinutes);
    else if (Util::IsEventBlessing(ec.entityId))
        m_eventMaxDuration = Config().defaultDuration;
    m_isGlobalExpiration = isGlobalExpiration;
}

void BoostHelper::SetEventStats(int32_t uses, double duration) {
    const int32_t attacks = Config().GetMaxAttackUses(level), defenses = Config().GetMaxDefenseUses(level);
    // Keeps only what exceeds the level's own limit, because ScaleUses adds that limit again: 5 in
    // total with 3 configured attacks stores 2. The defense limit is the base if there is no
    // attack limit.
    m_eventMaxUses = uses >= 1 ? uses - (attacks > 0 ? attacks : std::max(defenses, 0)) : uses;
    if (!Util::IsEventBlessing(ec.entityId) || m_isGlobalExpiration) return;
    const double total = duration < 0 ? static_cast<double>(Config().defaultDuration) : duration;
    // The level's minutes are subtracted because GetOriginalDuration adds them back. With a total
    // of 10080 and 1440 configured, 8640 is stored.
    SetDuration(std::max(0.0, total - std::max(0.0, Config().GetDuration(level))), false);
}

// The added time stays unscaled: GetOriginalDuration applies the player's bonus to the whole.
void BoostHelper::AddEventStats(int32_t uses, double duration) {
    // A duration still negative after this means that the level has none, and the default is added
    // instead.
    if (duration < 0) duration = Config().GetDuration(level);
    m_eventMaxUses += uses;
    m_eventMaxDuration += duration < 0 ? Config().defaultDuration : engine::SaturatingCast<int32_t>(duration);
}

// --- uses

double BoostHelper::GetUsesMultiplier() {
    // At least 1, so that an amount of 0 doesn't wipe out the limits.
    return std::max(1, Util::GetMayanBoostAmount(TagEnum::event_boost_mayan_multiplier));
}

int32_t BoostHelper::ScaleUses(int32_t configured) const {
    // Event uses are added only to an existing limit; otherwise they could give one to a boost
    // that has none. With 3 configured, 2 from the event and a multiplier of 2 the limit is 10,
    // while -1 becomes -2 and still means no limit.
    const double uses = configured > 0 ? static_cast<double>(configured) + m_eventMaxUses : configured;
    return engine::SaturatingCast<int16_t>(GetUsesMultiplier() * uses);
}

int32_t BoostHelper::GetMaxDefenseUses() const {
    return ScaleUses(Config().GetMaxDefenseUses(level));
}

int32_t BoostHelper::GetMaxAttackUses() const {
    return ScaleUses(Config().GetMaxAttackUses(level));
}

// The replay of a real attack counts the use too, so that the effect ends at the same moment as it did in the battle.
void BoostHelper::UpdateDefenseUses() {
    const bool isSaved = Main::ShouldSaveInBattle();
    if (Main::IsVisiting() || !(isSaved || Util::IsReplayOfRealAttack())) return;
    // Counts first, then compares: with a limit of 3 the third defense ends the boost. A replay
    // drops the effects but doesn't go on to update or delete the entity.
    if (!IsUsedUp(++m_defenseUses, GetMaxDefenseUses())) {
        if (isSaved) Main::UpdateEntity(ec);
        return;
    }
    RemovePlayerBoost();
    if (isSaved) EndAfterLastUse("defense");
}

void BoostHelper::UpdateAttackUses() {
    if (!Main::IsAtPeacefulHome()) return;
    if (!IsUsedUp(++m_attackUses, GetMaxAttackUses())) return Main::UpdateEntity(ec);
    RemovePlayerBoost();
    EndAfterLastUse("attack");
}

// In a battle the building stays on the field until the end.
void BoostHelper::EndAfterLastUse(std::string_view source) {
    // The message refers to the entity, so it is sent before the deletion. -1 stands for a missing
    // player.
    Message::Send(MessageAction::Update, {&ec, ec.pm ? ec.pm->id() : -1, std::string(source)});
    Main::DeleteGameObject(ec, source);
    if (Main::IsAtPeacefulHome()) Main::RemoveFromSimulation(&ec);
}

void BoostHelper::CheckUses() {
    if (!IsUsedUp(m_defenseUses, GetMaxDefenseUses()) && !IsUsedUp(m_attackUses, GetMaxAttackUses())) return;
    RemovePlayerBoost();
    Main::DeleteGameObject(ec, "expiry");
    Main::RemoveFromSimulation(&ec);
}

// SimTick doesn't check where it runs, so keeping expiry to the home city rests on this constant.
// A specialization has to be declared before its first implicit instantiation, hence its place
// ahead of the registration.
template <>
inline constexpr bool TICKS_AT_HOME_ONLY<BoostHelper> = true;
REGISTER_HELPER(BoostHelper, BoostHelperConfig);

}  // namespace game
