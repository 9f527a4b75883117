/*
 * Collects rules that several kinds of defence share, plus the step-driven timer behind their
 * lockdowns. A defender passes through in two stages: CreateUnit builds it outside the simulation,
 * so the caller can still set it up, and SendIntoBattle then queues, counts and, in a logged
 * battle, records it. The sums over power plants and units skip empty references, while the bar
 * helpers write to the building's overlay. StepTimer moves only when its owner calls Step, so it
 * follows simulation steps and not real time.
 */
#include "battle/defences/DefenceRules.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "services/devtools/ReplayTester.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"

namespace game {
namespace Defence {

void Watch(EntityController& source, TagEnum targetType, float minRange, float maxRange) {
    AoeManager::RegisterAoeSource(source, AoeManager::GetPossibleTargetFlags(targetType), minRange, maxRange);
}

// The half width is rounded up, so the range doesn't fall short of the wall: an aggroRange of 10
// with extents.x of 1.5 gives 10 + 2 = 12.
int RangeBeyondWalls(const EntityController& building, int aggroRange) {
    return aggroRange + engine::RoundTowardZero(std::ceil(building.GetAttackBounds().extents.x));
}

bool IsOutOfAction(const EntityController& building) {
    return building.IsDead() || building.IsUpgrading();
}

// Compares the clamped health before and after instead of returning delta, so damage beyond the
// last health isn't counted: a unit that goes from 30 to 0 gives 30, however hard the blow. A rise
// in health gives a negative result.
float ChangeHealth(EntityController& unit, float delta) {
    const float before = unit.GetClampedHealth();
    unit.UpdateHealth(delta);
    return before - unit.GetClampedHealth();
}

// A building with several of the tags gets the sum of their stats; one with none gets 0.
int SumOfBonuses(const EntityController& building, std::span<const TagBonus> bonuses) {
    int sum = 0;
    for (const auto& [tag, stat] : bonuses)
        if (building.HasTag(tag)) sum += building.OwnerTotal(stat);
    return sum;
}

int SumOfPowerPlants(const EntityController& building, TagEnum baseEffect, TagEnum boostedEffect) {
    int sum = 0;
    for (const auto& plant : TagQuery::All(TagEnum::power_plant)) {
        // The reach is the plant's own, not the building's. Each plant picks the boosted or the
        // base effect by its own state, so both can mix in one sum.
        if (!plant || plant->IsDead() || !Util::AttackerRangeCheck(building, *plant, plant->GetRange())) continue;
        sum += plant->IsBoosted() ? plant->GetPowerPlantBoostedEffect(building.entityId, boostedEffect)
                                  : plant->GetPowerPlantBaseEffect(building.entityId, baseEffect);
    }
    return sum;
}

EntityController* CreateUnit(PlayerModel* owner, TagEnum kind, int level, engine::Vector3 place, TagEnum nation) {
    EntityController* unit = owner ? EntityFactory::CreateEntityByConfig(kind, *owner) : nullptr;
    if (!unit) return nullptr;
    if (nation != TagEnum::NULL_TAG) unit->OverrideNation(nation);
    unit->ForcePosition(place);
    unit->SetLevel(level);
    unit->SetAttackMode(true);
    return unit;
}

void SendIntoBattle(EntityController& defender) {
    Main::AddToSimulation(&defender);
    BattleMgr::RecordDefenderCreation();
    // The count above is kept in either case; only the record depends on logging.
    if (!IsBattleLogged()) return;
    const engine::Vector3 place = defender.isobody->position();
    ReplayTester::RecordReplayCall("defender_spawned", TextFormat::Format("{0}{1} {2} {3}", defender.entityId,
                                                                          defender.battleId, place.x, place.y));
}

engine::Vector3 DrawPlaceOnRim(const EntityController& building, float inset) {
    engine::Bounds bounds = building.isobody->GetBounds();
    // Extents are half sizes, so each side moves in by the inset: 1.5 with an inset of 0.625
    // becomes 0.875.
    bounds.extents -= engine::Vector3(inset, inset, inset);
    return Util::GetRandomOnBoundsEdgeForBattle(bounds, false);
}

bool CanAlarmDefenders(const EntityController& building, const EntityController& unit) {
    // Defenders are left out because those already outside could otherwise set off the next wave.
    return &unit != &building && !unit.HasTag(TagEnum::defender) && !unit.HasTag(TagEnum::defender_factory_stealth) &&
           !unit.IsDead();
}

bool IsOnOrNearGround(const EntityController& unit) {
    return unit.HasTag(TagEnum::ground_unit) || unit.IsAirHoverUnit();
}

float SumOfDamageDealt(std::span<const engine::Ref<EntityController>> units) {
    float sum = 0;
    for (const auto& unit : units)
        if (unit) sum += unit->GetTotalDamageDealt();
    return sum;
}

bool IsBattleLogged() {
    return Main::ShouldBattleLogData() || Main::ShouldReplayLogData();
}

void ShowDefenderBar(EntityController& building, bool shown) {
    Overlay* overlay = building.GetOverlayComponent();
    if (!overlay) return;
    const bool isOwnBar =
        overlay->IsProgressBarActive() && overlay->GetProgressBarType() == TagEnum::progress_bar_defender;
    // Switches only on a difference. Hiding leaves a bar of another type alone, as isOwnBar is
    // false then; showing replaces such a bar.
    if (shown != isOwnBar) overlay->SetProgressBarActive(shown, TagEnum::progress_bar_defender);
    if (shown) overlay->UpdateProgressBarText("");
}

void FillDefenderBar(EntityController& building, const std::string& icon, std::string_view sizeClass, int elapsedMs,
                     int delayMs) {
    Overlay* overlay = building.GetOverlayComponent();
    if (!overlay || !overlay->progressBar()) return;
    overlay->SetProgressBarIcon(icon, sizeClass);
    // Fills from 0 to 1 as the delay runs: 2000 of 5000 ms gives 1 - 3000 / 5000 = 0.4. SpawnTick
    // calls this only while the elapsed time is below the delay, which keeps the divisor above 0.
    overlay->UpdateProgressBarSlider(
        std::max(0.0f, 1 - static_cast<float>(delayMs - elapsedMs) / static_cast<float>(delayMs)));
}

InfoBarData Row(std::string_view subtitleId, std::string title, std::string_view sprite, double current, double max) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitleId);
    row.title = std::move(title);
    row.spriteId = sprite;
    row.current = static_cast<float>(current);
    row.max = static_cast<float>(max);
    return row;
}

std::string Grouped(double number) {
    // A number beyond the int range is held at the limit instead of overflowing.
    return NumericFormatter::ToDelimitedString(engine::SaturatingCast<int>(number));
}

std::string Percent(int number) {
    return NumericFormatter::ToPercentString(number);
}

std::string Colored(std::string_view color, const std::string& text) {
    return std::string(color) + text + std::string(UIMarkup::endMarkup);
}

}  // namespace Defence

// Fractions of initialDelay are cut off, so 2.9 counts as 2 seconds. Without a targetType, ground
// units are the trigger.
DefenderTriggerConfig::DefenderTriggerConfig(const BXmlNode& node)
    : aggroRange(Util::BXmlInt(node, "aggroRange", 0)),
      initialDelay(std::trunc(Util::BXmlFloat(node, "initialDelay", 0))),
      targetType(Util::BXmlTagEnum(node, "targetType", TagEnum::ground_unit)) {}

// Starting a running timer begins it anew with the new duration; what was left is dropped.
void StepTimer::Start(double seconds) {
    m_isRunning = true;
    m_duration = engine::SaturatingCast<int>(seconds * 1000);
    m_elapsed = 0;
}

// Returns true on just the step that ends the run, so the caller can clean up once. With a step of
// 50 ms, a run of 125 ms ends on the third step, at 150. A duration of 0 still lasts until the
// next step.
bool StepTimer::Step() {
    if (!m_isRunning) return false;
    m_elapsed += Main::FIXED_UPDATE_TIME_MS;
    m_isRunning = m_elapsed < m_duration;
    return !m_isRunning;
}

}  // namespace game
