/*
 * Moves what a generator has produced into the player's storages and shows when that is worth
 * doing. What waits depends on the time since the last harvest and on the remainder kept in
 * m_storedResources. SimTick() shows or hides the marker, and DoHarvest() collects from one
 * building or from those of the same resource. HarvestSingle() books the amount, keeps what did
 * not fit, restarts the clock and leaves the moved amount in m_transferred, which OnHarvested()
 * shows and clears. A static flag per resource keeps two collecting rounds from overlapping.
 */
#include "world/production/HarvestHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "config/tags/ResourceEnum.h"
#include "config/tags/Tag.h"
#include "core/flow/ActionScheduler.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/production/GatherRewards.h"
#include "world/rules/UtilResourceMessages.h"

// Collecting what a generator has made.
namespace game {

HarvestHelperConfig::HarvestHelperConfig(const BXmlNode& node)
    : resourceKey(Util::BXmlTagEnumNoEdit(node, "resource")),
      maxResourceKey(Util::BXmlTagEnum(node, "maxResource", TagEnum::NULL_TAG)),
      resourceRate(Util::BXmlTagEnum(node, "resourceRate", TagEnum::NULL_TAG)) {}

const HarvestHelperConfig& HarvestHelper::Config() const {
    return *ec.c->harvestHelperConfig;
}

void HarvestHelper::Reset() {
    ResetHarvestTime();
    m_hideDisabledPick = m_hideGuitarPick = false;
    m_lootableResources = m_initialResourcesAvailable = m_storedResources = m_transferred = 0;
    // No step is negative, so this marks the cached boosts as not yet computed.
    m_boostsStep = -1;
}

void HarvestHelper::ResetHarvestTime() {
    m_lastTimeHarvested = Main::getTime();
}

void HarvestHelper::OnRemovedFromSimulation() {
    LocalNotifManager::UnregisterNotifSource(*this);
    // Must go along with the unregistering: SimTick() registers again only while this is false.
    m_isNotifSource = false;
    m_guitarPick = nullptr;
}

JsonValue HarvestHelper::GetSaveObject() {
    return JsonValue::MakeMap(
        {{"m_lastTimeHarvested", NumberToText(m_lastTimeHarvested)}, {"m_storedResources", m_storedResources}});
}

void HarvestHelper::LoadObject(const JsonValue& save) {
    // Without a time it begins to fill now, rather than being full since 1970.
    m_lastTimeHarvested = save["m_lastTimeHarvested"].ToDouble(Main::getTime());
    // A negative remainder in a save would reduce the next harvest, so it counts as none.
    m_storedResources = std::max(save["m_storedResources"].ToInt(), 0);
}

std::vector<LocalNotif> HarvestHelper::onRetrieveNotif() const {
    if (ec.IsUpgrading()) return {};  // nothing is made meanwhile
    const TagEnum resource = GetHarvestResourceType();
    const double left = GetTimeUntilCap();
    const char* message = resource == TagEnum::GOLD   ? "notification_max_gold"
                          : resource == TagEnum::FOOD ? "notification_max_farm"
                          : resource == TagEnum::OIL  ? "notification_max_oilwell"
                                                      : nullptr;
    // The negated comparison also rejects NaN. A negative time means already full, an infinite one
    // that nothing is produced, and neither leaves a moment to announce.
    if (!(left >= 0) || !std::isfinite(left) || !ec.IsConstructed() || !message) return {};
    return {LocalNotifManager::CreateLocalNotif(message, LocalNotif::Category::ResourceCollection, left,
                                                Tag::GetStringFromTag(ec.entityId))};
}

// --- the marker over the building

void HarvestHelper::SimTick() {
    const bool isAtHome = Main::IsAtPeacefulHome();
    if (isAtHome && !m_isNotifSource) {
        LocalNotifManager::RegisterNotifSource(*this);
        m_isNotifSource = true;
    }
    if (isAtHome && !m_hideDisabledPick && !ec.IsUpgrading() && AtHarvestIconThreshold()) return ShowPick();
    // Once dismissed, the disabled marker stays away until the storages have room again; a later
    // tick can then show it.
    if (m_hideDisabledPick && ec.pm && ec.pm->CanHoldMoreResource(GetHarvestResourceType())) m_hideDisabledPick = false;
    // The IsOf() test keeps this from hiding a marker that belongs to another building.
    if (m_guitarPick && m_guitarPick->IsOf(ec)) m_guitarPick->Object().SetActive(false);
}

void HarvestHelper::ShowPick() {
    const TagEnum resource = GetHarvestResourceType();
    if (!m_guitarPick || !m_guitarPick->IsOf(ec)) {
        // Without an overlay there is nothing to attach to; the next tick tries again.
        if (!ec.GetOverlayComponent()) return;
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, resource == TagEnum::GOLD  ? GuitarPick::Icon::Gold
                                                              : resource == TagEnum::OIL ? GuitarPick::Icon::Oil
                                                                                         : GuitarPick::Icon::Food);
        if (!m_guitarPick) return;
    }
    // A hidden marker stays attached and is only switched off, so it can return without being
    // created anew.
    m_guitarPick->Object().SetActive(!m_hideGuitarPick);
    if (m_hideGuitarPick) return;
    if (CanHarvest())
        m_guitarPick->ShowEnabledBackground();
    else
        m_guitarPick->ShowDisabledBackground();
}

bool HarvestHelper::AtHarvestIconThreshold() const {
    const int waiting = GetHarvestResourceAvailable(), capacity = GetMaxResourceAmount();
    // Without this, 0 <= 0 below would make a building that can hold nothing count as ready.
    if (capacity == 0) return false;
    // With a threshold of 0.25 and a capacity of 400, 100 waiting units are enough.
    if (GlobalVars::harvest_icon_storage_threshold * static_cast<float>(capacity) <= static_cast<float>(waiting))
        return true;
    // A slow or large building qualifies by time as well: the seconds become minutes, and the
    // waiting amount must exceed a minimum.
    return GetHarvestDeltaTime() / 60 >= GlobalVars::harvest_icon_time_threshold &&
           waiting > GlobalVars::harvest_icon_min_cap_threshold;
}

bool HarvestHelper::CanHarvest() const {
    return !ec.IsUpgrading() && GetHarvestResourceAvailable() >= 1 && ec.pm &&
           ec.pm->CanHoldMoreResource(GetHarvestResourceType());
}

bool HarvestHelper::ShouldHarvestOnTap() const {
    // Unlike CanHarvest(), this does not ask whether the storages have room.
    return !ec.IsUpgrading() && AtHarvestIconThreshold();
}

// --- collecting

void HarvestHelper::DoHarvest(HarvestOptions options) {
    // HarvestMultiple() comes back through here with single set, which collects one building
    // instead of opening another round.
    if (options.single || !GlobalVars::EnableOneTouchCollect)
        HarvestSingle(options.showParticles);
    else
        HarvestMultiple();
}

void HarvestHelper::HarvestSingle(bool showParticles) {
    if (!ec.pm) return;
    const TagEnum resource = GetHarvestResourceType();
    // Read before m_storedResources is cleared, since the remainder is part of it.
    const int amount = GetHarvestResourceAvailable();
    if (amount < 0) DBG::Log("Trying to harvest negative resources", DBG::SEVERE);
    const EarnRecord record = Analytics::EarnOf(
        ec, {.action = "harvest", .category = "building", .classification = "economy", .currency = resource});
    m_storedResources = 0;
    // SimAdd() returns what found no room. With 500 waiting and room for 300 it returns 200, so
    // 300 are moved and 200 go back into m_storedResources below.
    const int moved = m_transferred = amount - ec.pm->SimAdd(resource, amount);
    ReportHarvest(record, moved);
    Util::UpdateResourceEventProgress(resource, moved);
    m_storedResources = amount - moved;
    // Without particles m_transferred keeps its value, and the caller has to run OnHarvested()
    // later.
    if (showParticles) OnHarvested();
    // The threshold also looks at the time since the last harvest, so this has to come before
    // ResetHarvestTime().
    if (AtHarvestIconThreshold()) RollTradeGood(amount, moved);
    for (const auto& wonder : TagQuery::All(TagEnum::wonder))
        wonder->ProcessWonderPower(TagEnum::wonder_harvest, resource, moved);
    ResetHarvestTime();
    // Saved last, when the remainder and the clock both have their new values.
    Main::OnHarvestSave(ec);
}

// Reports to analytics how much of the harvest came from technologies, artifacts and boosts.
void HarvestHelper::ReportHarvest(EarnRecord record, int moved) const {
    const Origins origins = GetOrigins();
    int left = std::max(moved, 0);
    // Fills the parts in order until the moved amount is used up. With origins of 100, 20, 10 and
    // 30 and 125 moved, they report 100, 20, 5 and 0, so a full storage cuts the boosts first.
    const auto share = [&left](int part) {
        const int taken = std::min(part, left);
        left -= taken;
        return taken;
    };
    record.base_amount = share(origins.base);
    record.tech_amount = share(origins.tech);
    record.artifact_amount = share(origins.artifact);
    record.boost_amount = share(origins.boost);
    record.free_amount = record.base_amount + record.tech_amount + record.artifact_amount + record.boost_amount;
    Analytics::EarnEvent(record);
    // The extra event is sent only for food with a boost share of at least 1.
    if (record.boost_amount < 1 || record.currency != TagEnum::FOOD) return;
    Analytics::EarnEvent({.action = "bonus",
                          .category = "wonder",
                          .currency = TagEnum::FOOD,
                          .free_amount = record.boost_amount,
                          .base_amount = record.boost_amount,
                          .objectName = Tag::GetStringFromTag(TagEnum::wonder_pyramid),
                          .objectLevel = 1,
                          .wallet_size = record.wallet_size,
                          .cap = record.cap});
}

// The chance is the share of the harvest that the storages could hold.
void HarvestHelper::RollTradeGood(int amount, int moved) const {
    const float luck = Util::RandomFloatBetween(0, 1);
    // If 300 of 500 were moved, the roll succeeds in about 60 percent of cases; if everything
    // fitted, it cannot fail here. The zero test comes first to avoid dividing by zero.
    if (amount == 0 || luck > static_cast<float>(moved) / static_cast<float>(amount)) return;
    const auto [good, count] = Collectible::CollectibleRoll(ec, false);
    if (count < 1) return;
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "harvest",
                                                .category = "building",
                                                .classification = "economy",
                                                .currency = good,
                                                .free_amount = count,
                                                .base_amount = count,
                                                .cap = ec.pm->GetTotalMaxStat(TagEnum::COLLECTIBLE)}));
}

void HarvestHelper::HarvestMultiple() {
    const TagEnum resource = GetHarvestResourceType();
    const auto index = static_cast<size_t>(ResourceEnumExtensions::ToResourceEnum(resource));
    const auto& scheduler = Main::Context().atHomeActionScheduler;
    // The flag is shared by all generators, so a tap on a second farm does nothing while a round
    // for food is still being shown.
    if (index >= isCollectingResource.size() || isCollectingResource[index] || !scheduler) return;
    const TagEnum tag = resource == TagEnum::FOOD   ? TagEnum::food_mine
                        : resource == TagEnum::OIL  ? TagEnum::oil_mine
                        : resource == TagEnum::GOLD ? TagEnum::caravan
                                                    : TagEnum::NULL_TAG;
    // Has to leave before the flag is set, because nothing would clear it on this path.
    if (tag == TagEnum::NULL_TAG)
        return DBG::Log("Tried to collect a resource that isn't FGO!", DBG::WARN, DBG::System);
    isCollectingResource[index] = true;
    std::vector<engine::Ref<EntityController>> generators;
    // Copied into Refs first, so the loop does not walk the live query while harvests run, and a
    // generator that has gone is skipped.
    for (const auto& generator : TagQuery::All(tag)) generators.push_back(generator);
    int32_t place = 0;
    for (const auto& generator : generators) {
        if (generator && generator->CanHarvest()) {
            // The resources are booked at once; only their display is spread over the coming
            // frames.
            generator->DoHarvest({.single = true, .showParticles = false});
            // One after the other, so that each can be seen.
            scheduler->WaitForNumFrames(place, [generator] {
                if (auto* helper = generator ? generator->Get<HarvestHelper>() : nullptr) helper->OnHarvested();
            });
        }
        // Counts skipped generators too. If the second of three cannot be harvested, the others
        // show after 0 and 2 frames and the flag is released after 3.
        ++place;
    }
    scheduler->WaitForNumFrames(place, [index] { isCollectingResource[index] = false; });
}

void HarvestHelper::OnHarvested() {
    // Nothing is shown if nothing fitted, or if the amount was already shown, as it is cleared at
    // the end.
    if (m_transferred <= 0) return;
    const TagEnum resource = GetHarvestResourceType();
    if (resource == TagEnum::GOLD)
        Util::fireGoldParticles(ec, m_transferred);
    else if (resource == TagEnum::OIL)
        Util::fireOilParticles(ec, m_transferred);
    else
        Util::fireFruitParticles(ec, m_transferred);
    GatherRewards::ShowAmount(ec, resource, m_transferred, HasBonus());
    m_transferred = 0;
}

REGISTER_HELPER(HarvestHelper, HarvestHelperConfig);

}  // namespace game
