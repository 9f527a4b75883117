/*
 * Times an event building, shows its stay in the windows and takes it off the map. The time left
 * is worked out on demand from a start in seconds and a duration in minutes, so no counter has to
 * run down. The end comes by one of two roads: the tick at home finds the time used up, or the
 * player confirms the destroy popup. Both take back what the building gave before they remove it,
 * and the removal closes with a save. The tick passes over boosts.
 */
#include "liveops/events/buildings/EventBuildingHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "engine/Clock.h"
#include "liveops/events/buildings/EventPresentWorkshopV2Helper.h"
#include "liveops/events/buildings/EventSpellFactoryHelper.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LiveEvents.h"
#include "ui/info/InfoBarData.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

using Category = EventBuildingHelperConfig::Category;

// The rows must keep the order of the Category enum: FromText searches them by name, but
// CategoryDisplayName uses the enum's value as the index, so DEFENSIVE, with the value 1, has to
// be the second row.
constexpr struct {
    std::string_view name;
    Category category;
    const char* textId;
} EVENT_BUILDING_CATEGORIES[] = {
    {"OFFENSIVE", Category::OFFENSIVE, "event_building_type_offensive"},
    {"DEFENSIVE", Category::DEFENSIVE, "event_building_type_defensive"},
    {"SPECIAL", Category::SPECIAL, "event_building_type_special"},
};

// The button to confirm counts down first, so that nobody destroys a building by a hasty tap.
WinMgr::PopupUpdate CountDownToConfirm(std::string okLabel) {
    // The start is taken when the popup is built. The elapsed time is cut to whole seconds: after
    // 1.2 s the label reads 3 - 1 = 2, and from 3.0 s on the real label appears and the button
    // works.
    return [okLabel = std::move(okLabel), start = engine::Clock::RealTime()](PopupWinController& popup) {
        const int32_t left = EventBuildingHelper::WAIT_TIME - static_cast<int32_t>(engine::Clock::RealTime() - start);
        popup.SetDoLabel(left > 0 ? std::to_string(left) : okLabel);
        popup.GrayOutDoButton(left > 0);
        popup.DoButtonEnable(left <= 0);
    };
}

}  // namespace

// The match is exact. An unknown name returns false and leaves the category as the caller set it.
bool FromText(std::string_view text, Category& category) {
    const auto row = std::ranges::find(EVENT_BUILDING_CATEGORIES, text, [](const auto& entry) { return entry.name; });
    if (row == std::end(EVENT_BUILDING_CATEGORIES)) return false;
    category = row->category;
    return true;
}

// Without an entry the stay is 7 * 24 * 60 = 10080 minutes, a week. Fractions of a minute are
// dropped.
EventBuildingHelperConfig::EventBuildingHelperConfig(const BXmlNode& node)
    : defaultDuration(engine::RoundTowardZero<int64_t>(Util::BXmlDouble(node, "defaultDuration", 7 * 24 * 60))),
      category(Util::BXmlEnum(node, "category", Category::OFFENSIVE)) {}

std::string EventBuildingHelperConfig::CategoryDisplayName() const {
    return MiscMessageMgr::GetWithLoc(EVENT_BUILDING_CATEGORIES[static_cast<size_t>(category)].textId);
}

// Needs an entity whose configuration has this part. DescribeStay starts from a bare kind instead
// and has to check for it.
const EventBuildingHelperConfig& EventBuildingHelper::Config() const {
    return *ec.c->eventBuildingHelperConfig;
}

// A kind with a boost configuration gives an empty text too, since the tick doesn't end boosts by
// this duration. The default of 10080 minutes is handed on as 604800 seconds.
std::string EventBuildingHelper::DescribeStay(TagEnum kind) {
    constexpr double SECONDS_PER_MINUTE = 60;
    const EntityConfig* config = EntityConfig::Get(kind);
    if (!config || !config->eventBuildingHelperConfig || config->boostHelperConfig) return {};
    const auto minutes = static_cast<double>(config->eventBuildingHelperConfig->defaultDuration);
    return MiscMessageMgr::GetWithLoc("event_building_stays", UIMarkup::GetTimeString(minutes * SECONDS_PER_MINUTE));
}

// --- time

void EventBuildingHelper::Reset() {
    m_startTime = Main::getUnwarpedTime();
    m_duration = engine::RoundTowardZero<int64_t>(GlobalVars::EVENT_BONUS_PROCESS_TIME);
    m_isGlobalExpiration = false;
}

void EventBuildingHelper::OnPlaced() {
    // A global expiration keeps its start, because a later one would push back the end that all
    // players share.
    if (!m_isGlobalExpiration) m_startTime = Main::getUnwarpedTime();
}

void EventBuildingHelper::SetDuration(double durationMinutes, bool isGlobalExpiration) {
    m_isGlobalExpiration = isGlobalExpiration;
    // A value of -1 or less asks for the default. The start isn't touched here, so a new duration
    // counts from the old start.
    if (durationMinutes > -1)
        m_duration = engine::RoundTowardZero<int64_t>(durationMinutes);
    else
        m_duration = isGlobalExpiration ? 0 : Config().defaultDuration;  // a global expiration is over already
}

// Values of -1 or less add nothing. Fractions are cut here as well: 90.7 adds 90 minutes.
void EventBuildingHelper::AddDuration(double minutes) {
    if (minutes > -1) m_duration += engine::RoundTowardZero<int64_t>(minutes);
}

// With a start at 1000, 2 minutes of duration and the clock at 1090, this gives 1000 + 120 - 1090
// = 30 seconds.
double EventBuildingHelper::GetDuration() const {
    constexpr double SECONDS_PER_MINUTE = 60;
    return m_startTime + static_cast<double>(m_duration) * SECONDS_PER_MINUTE - Main::getUnwarpedTime();
}

// A boost without a global end gives 0, so that the destroy popup falls back on the boost's own
// remaining time.
double EventBuildingHelper::GetDurationIfGlobalOrNotBoost() const {
    return m_isGlobalExpiration || !ec.IsABoost() ? GetDuration() : 0;
}

// --- the end

// Not while the player looks for a place for something: it may be what this building sold. A present that was paid for
// is handed over first.
void EventBuildingHelper::SimTick() {
    if (ec.IsABoost() || GetDuration() > 0 || !Main::IsAtPeacefulHome() || GlobalVars::isPurchasingBuilding) return;
    // The building then outstays its time, with a negative GetDuration, and each later tick asks
    // again.
    if (const auto* workshop = ec.Get<EventPresentWorkshopV2Helper>(); workshop && workshop->HasBoughtPresent()) return;
    // Removal goes last, so that the troops, the spell and the id are dealt with while the
    // building is still in the game.
    TakeBackGifts();
    Analytics::GetEvent<EventEvent>().BuildingExpired(ToText(ec.entityId));
    Remove();
}

void EventBuildingHelper::TakeBackGifts() {
    ec.RefundEventTroops();
    if (auto* factory = ec.Get<EventSpellFactoryHelper>()) factory->RemovePersistentSpell();
}

// The selection is dropped first, so that the input doesn't hold on to a building that is being
// deleted. The save goes last and so records the city without it.
void EventBuildingHelper::Remove() {
    if (GameInputArbitrator::isSelected(ec)) GameInputArbitrator::DoUnselect(false);
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
    Main::SavePlayerState();
}

void EventBuildingHelper::OnRemovedFromSimulation() {
    // True for a building of the city under attack: the attacker's model isn't its owner. Its
    // passing stats are then withdrawn, except while the attack is still being started.
    const bool isForeign = Main::IsAttackingRealPerson() && BattleMgr::GetAttackerModel() != ec.pm;
    if (isForeign && !GlobalVars::inStartPlayerAttack) ec.RemoveNonPersistentStats();
    WinMgr::ForceWinUIUpdate();
}

void EventBuildingHelper::DisplayDestroyPopup() {
    // For a plain boost the first value is 0 and the second counts: 0 and 3600 show an hour.
    const double seconds = std::max(GetDurationIfGlobalOrNotBoost(), ec.GetBoostTimeRemaining());
    DisplayDestroyPopup(
        MiscMessageMgr::GetWithLoc("destroy_building"),
        MiscMessageMgr::GetWithLoc("destroy_event_building_map", ec.GetDisplayName(), UIMarkup::GetTimeString(seconds)),
        MiscMessageMgr::GetWithLoc("destroy"), {});
}

void EventBuildingHelper::DisplayDestroyPopup(const std::string& title, const std::string& body, std::string okLabel,
                                              std::function<void()> onComplete) {
    // The popup can outlast the building or the stay at home, so the callback holds a reference
    // and checks both again before it destroys anything. The caller's onComplete runs only after a
    // real destruction.
    WinMgr::ShowOkCancelPopupWithUpdate(title, body, CountDownToConfirm(std::move(okLabel)),
                                        [self = engine::Ref(&ec), onComplete = std::move(onComplete)] {
                                            if (!self || !self->InSimulation || !Main::IsAtPeacefulHome()) return;
                                            self->Get<EventBuildingHelper>()->Destroy();
                                            if (onComplete) onComplete();
                                        },
                                        {});
}

void EventBuildingHelper::Destroy() {
    // Read up front, because the answer is needed after the building has been removed. Only the
    // loss of a boost makes the remaining blessings check their uses.
    const bool isBoost = ec.HasTag(TagEnum::player_boost);
    ec.RemovePlayerBoost();
    TakeBackGifts();
    Remove();
    if (!isBoost) return;
    for (const auto& blessing : TagQuery::AllAlive(TagEnum::blessing)) blessing->CheckBoostUses();
}

// --- saving

JsonValue EventBuildingHelper::GetSaveObject() {
    // The two times are written as text, and LoadObject turns them back into numbers.
    return JsonValue::MakeMap({{"startTime", JsonValue(m_startTime).ToText()},
                               {"duration", std::to_string(m_duration)},
                               {"isGlobalExpiration", m_isGlobalExpiration}});
}

void EventBuildingHelper::LoadObject(const JsonValue& save) {
    // The present values serve as fallbacks, so a field that the save lacks keeps what was set
    // before loading.
    m_startTime = save["startTime"].ToDouble(m_startTime);
    m_duration = save["duration"].ToLong(m_duration);
    m_isGlobalExpiration = save["isGlobalExpiration"].ToBool(m_isGlobalExpiration);
}

// --- what windows show

void EventBuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool simple) {
    // A boost gets the time row only in the simple list, and only if its duration comes from this
    // helper. The category row below is added in either case.
    if (!ec.IsABoost() || (simple && ec.ShouldGetDurationFromEventBuilding())) {
        constexpr double SECONDS_PER_MINUTE = 60;
        // Only a global expiration shows the time left. Other buildings show their whole duration:
        // 10080 minutes read as a week, however long they have stood.
        const double left = GetDurationIfGlobalOrNotBoost(),
                     shown = m_isGlobalExpiration ? left : static_cast<double>(m_duration) * SECONDS_PER_MINUTE;
        const bool hasExpired = m_isGlobalExpiration && left <= 0;
        list.push_back({.title = hasExpired ? MiscMessageMgr::GetWithLoc("expired") : UIMarkup::GetTimeString(shown),
                        .subtitle = MiscMessageMgr::GetWithLoc(m_isGlobalExpiration ? "battle_time_remaining_label"
                                                                                    : "action_sub_duration"),
                        .spriteId = "icon_action_duration"});
    }
    list.push_back({.title = Config().CategoryDisplayName(),
                    .subtitle = MiscMessageMgr::GetWithLoc("event_building_info_bar_subtitle"),
                    .spriteId = "event_building_type"});
}

void EventBuildingHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    // The reference points into the list, so the icon must be filled in before anything else is
    // added there.
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_delete", "trash"));
    icon.title = MiscMessageMgr::GetInterned("destroy");
    icon.action = ActLater<EventBuildingHelper>(ec, [](auto& building) { building.DisplayDestroyPopup(); });
}

REGISTER_HELPER(EventBuildingHelper, EventBuildingHelperConfig);

}  // namespace game
