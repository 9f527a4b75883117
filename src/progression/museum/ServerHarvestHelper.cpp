/*
 * Works out what a building has made from the time since its last collection, instead of adding to
 * a counter on each tick. Rate and capacity come from the entity's stats that the config names,
 * raised by the owner's bonuses, and GetAmountMadeAt turns them into the amount that the marker,
 * the tap, the action icon and the rows share. A collection restarts the time, asks the server,
 * and credits the player once the server agrees. An upgrading building reads as empty, so its
 * product is collected as the upgrade starts.
 */
#include "progression/museum/ServerHarvestHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/MuseumSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerMuseum.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/production/ResourceRows.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {

// The capacity and rate stats fall back to NULL_TAG, while the resource is read without a
// fallback.
ServerHarvestHelperConfig::ServerHarvestHelperConfig(const BXmlNode& node)
    : resourceKey(Util::BXmlTagEnumNoEdit(node, "resource")),
      maxResourceKey(Util::BXmlTagEnum(node, "maxResource", TagEnum::NULL_TAG)),
      resourceRate(Util::BXmlTagEnum(node, "resourceRate", TagEnum::NULL_TAG)) {}

const ServerHarvestHelperConfig& ServerHarvestHelper::Config() const {
    return *ec.c->serverHarvestHelperConfig;
}

void ServerHarvestHelper::Reset() {
    m_guitarPick = nullptr;
    m_hideGuitarPick = m_hideDisabledPick = false;
}

// --- what waits

double ServerHarvestHelper::GetHarvestDeltaTime() const {
    // During an attack or a replay the clock stands at the start of the battle, so the amount
    // doesn't grow while the fight goes on.
    const bool isInBattle = Main::IsInAttackState() || Main::IsInReplay();
    return (isInBattle ? Main::GetOriginalBattleStartTime() : Main::getUnwarpedTime()) -
           ec.pm->sm.GetLastMuseumHarvestedTime();
}

int ServerHarvestHelper::GetBaseMaxResourceRate() const {
    return ec.GetMaxStats().Get(Config().resourceRate);
}
int ServerHarvestHelper::GetMaxResourceAmountUnBoosted() const {
    return ec.GetMaxStats().Get(Config().maxResourceKey);
}

int ServerHarvestHelper::GetBonusResourceRatePercent() const {
    // The production bonus is for fragments; with another resource the rate stays at its base.
    return GetHarvestResourceType() == TagEnum::MYSTERIOUS_FRAGMENT
               ? OwnerTotal(TagEnum::TECH_MYSTERIOUS_FRAGMENTS_PRODUCTION_RATE)
               : 0;
}

float ServerHarvestHelper::GetMaxResourceRate() const {
    // The fraction is kept: a base of 10 with a bonus of 25 percent gives 12.5 an hour. Rounding
    // waits until an amount is worked out.
    return static_cast<float>(100 + GetBonusResourceRatePercent()) / 100 * static_cast<float>(GetBaseMaxResourceRate());
}

int ServerHarvestHelper::GetMaxResourceAmount() const {
    const int capacity = GetMaxResourceAmountUnBoosted();
    // The capacity bonus depends on the stat that names the capacity, not on the resource. A bonus
    // of 15 percent on 50 gives 57.5, which becomes 57.
    if (Config().maxResourceKey != TagEnum::MUSEUM_FRAGMENT) return capacity;
    const int bonus = OwnerTotal(TagEnum::TECH_MYSTERIOUS_FRAGMENTS_PRODUCTION_CAP);
    return engine::RoundTowardZero(static_cast<float>(bonus + 100) / 100 * static_cast<float>(capacity));
}

int ServerHarvestHelper::GetAmountMadeAt(float ratePerHour) const {
    if (ec.IsUpgrading() || !ec.pm) return 0;
    const auto made = static_cast<float>(static_cast<double>(ratePerHour) * GetHarvestDeltaTime() / 3600);
    // At 12.5 an hour, 5400 seconds make 18.75, so 18 are ready, or 15 if that is the capacity. A
    // time below zero, as when the last collection is later than the clock, gives 0 rather than a
    // negative amount.
    return engine::RoundTowardZero(
        std::min(std::floor(std::max(made, 0.0f)), static_cast<float>(GetMaxResourceAmount())));
}

double ServerHarvestHelper::GetTimeUntilCap() const {
    // Falls below zero once the building has been full for a while: 50 at 10 an hour take 18000
    // seconds, so after 20000 seconds the result is -2000.
    return GetMaxResourceAmount() / static_cast<double>(GetMaxResourceRate()) * 3600 - GetHarvestDeltaTime();
}

// --- the marker over the building

bool ServerHarvestHelper::AtHarvestIconThreshold() const {
    const int capacity = GetMaxResourceAmount();
    // A capacity of 0 is ruled out first, or an empty building would count as full.
    return capacity != 0 && GetHarvestResourceAvailable() >= capacity;
}

bool ServerHarvestHelper::CanHarvest() const {
    return !ec.IsUpgrading() && GetHarvestResourceAvailable() > 0;
}

bool ServerHarvestHelper::ShouldHarvestOnTap() const {
    // A tap collects only from a full building, whereas CanHarvest is content with a single unit.
    return !ec.IsUpgrading() && AtHarvestIconThreshold();
}

void ServerHarvestHelper::SimTick() {
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    // Upgraded artifacts take precedence: MuseumHelper shows its own icon for them, and this one
    // stays hidden.
    if (Main::IsAtPeacefulHome() && !m_hideDisabledPick && ShouldHarvestOnTap() &&
        ec.pm->sm.GetUpgradedArtifacts().empty())
        return ShowPick();
    // The request to hide lasts until the player has room for the resource again; the marker can
    // then return on the next tick.
    if (m_hideDisabledPick && ec.pm && ec.pm->CanHoldMoreResource(GetHarvestResourceType())) m_hideDisabledPick = false;
    if (m_guitarPick) m_guitarPick->Object().SetActive(false);
}

void ServerHarvestHelper::ShowPick() {
    constexpr std::pair<TagEnum, GuitarPick::Icon> ICONS[] = {
        {TagEnum::MYSTERIOUS_FRAGMENT, GuitarPick::Icon::Mysterious_Fragment},
        {TagEnum::GOLD, GuitarPick::Icon::Gold},
        {TagEnum::OIL, GuitarPick::Icon::Oil}};
    if (!m_guitarPick && ec.GetOverlayComponent()) {
        // A resource outside the table gets the Food icon. The resource comes from the config, so
        // a pick that is already attached isn't compared with it again.
        const auto* icon =
            std::ranges::find(ICONS, GetHarvestResourceType(), &std::pair<TagEnum, GuitarPick::Icon>::first);
        m_guitarPick =
            Util::AttachGuitarpickToGameObject(ec, icon == std::end(ICONS) ? GuitarPick::Icon::Food : icon->second);
    }
    if (!m_guitarPick) return;
    m_guitarPick->Object().SetActive(!m_hideGuitarPick);
    if (!m_hideGuitarPick) m_guitarPick->ShowEnabledBackground();
}

// --- collecting

void ServerHarvestHelper::OnStartUpgrade() {
    // This must happen before the building counts as upgrading, since from then on the amount
    // reads 0 and DoHarvest would return at once.
    if (GetHarvestResourceAvailable() > 0) DoHarvest({.single = true});
}

void ServerHarvestHelper::OnLevelUp(bool) {
    // Restarts the count at the new level, so that the time spent upgrading isn't paid out as
    // production.
    if (ec.HasTag(TagEnum::museum)) ec.pm->sm.ResetLastMuseumHarvestTime();
}

void ServerHarvestHelper::DoHarvest(HarvestOptions) {
    if (!Main::IsAtPeacefulHome() || GetHarvestResourceAvailable() < 1) return;
    const TagEnum resource = GetHarvestResourceType();
    // A player above the limit has no room, not negative room. With a limit of 1000, 990 held and
    // 25 waiting, room and moved are both 10.
    const int room = std::max(GlobalVars::CurrencyOverflowLimit - ec.pm->sm.GetCurrency(resource), 0);
    const int moved = std::min(GetHarvestResourceAvailable(), room);
    // The part that the base rate alone would have made: after two hours at a base of 10 and a
    // bonus of 25 percent, 25 are moved and 20 of them are base.
    const int ofBase = std::min(moved, GetBaseHarvestResourceAvailable());
    EarnRecord record = Analytics::EarnOf(ec, {.action = "harvest",
                                               .category = "building",
                                               .classification = "economy",
                                               .currency = resource,
                                               .free_amount = ofBase,
                                               .base_amount = ofBase});
    // The amounts above are read before this, because the restart empties the building. Doing it
    // ahead of the reply keeps a second tap from collecting the same product while the request is
    // under way.
    ec.pm->sm.ResetLastMuseumHarvestTime();
    ServerHVMREST::HarvestMuseumFragments([entity = engine::Ref(&ec), resource, moved, record](bool success) {
        // The reply may come after the player or the building has gone. The player is needed for
        // the credit; a missing building costs just the effects.
        if (!success || !Main::pm()) return;
        Analytics::EarnEvent(record);
        Main::pm()->sm.SimAdd(resource, moved);
        if (const auto* helper = entity ? entity->Get<ServerHarvestHelper>() : nullptr) helper->ShowHarvested(moved);
    });
}

void ServerHarvestHelper::ShowHarvested(int amount) const {
    const TagEnum resource = GetHarvestResourceType();
    if (resource == TagEnum::MYSTERIOUS_FRAGMENT) Util::fireFragmentParticles(ec, amount);
    BubbleText::Fire(NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource), ec);
}

// --- what the player reads

void ServerHarvestHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading() || ec.GetLevel() == 0) return;
    // The helper is looked up through the entity when the icon is tapped, so the action does
    // nothing if either no longer exists.
    list.emplace_back(ActionIconData::Make("action_collect", "mysterious_fragment")).action = [self =
                                                                                                   engine::Ref(&ec)] {
        if (auto* helper = self ? self->Get<ServerHarvestHelper>() : nullptr) helper->CollectByIcon();
    };
}

void ServerHarvestHelper::CollectByIcon() {
    // Unlike a tap on the building, the icon collects any amount above 0, and tells the player
    // when there is nothing.
    if (CanHarvest()) return DoHarvest({.single = true});
    GlobalMessage::Add(
        MiscMessageMgr::GetWithLoc("harvest_nothing_collect", UIMarkup::GetResourceTextIcon(GetHarvestResourceType())));
}

void ServerHarvestHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    list.push_back(ResourceRows::Capacity(
        ec.HasTag(TagEnum::museum) ? "action_sub_production_capacity" : "action_sub_storage_capacity",
        GetHarvestResourceAvailable(), GetMaxResourceAmount()));
    list.back().spriteId = "icon_action_storage_capacity";
    InfoBarData& rate = list.emplace_back();
    rate.subtitle = MiscMessageMgr::GetWithLoc("action_sub_production_rate");
    rate.current = GetMaxResourceRate();
    rate.title =
        NumericFormatter::ToDelimitedString(rate.current) + " " + MiscMessageMgr::GetWithLoc("action_per_hour");
    rate.max = 1;
    rate.spriteId = ResourceRows::SpriteOf(GetHarvestResourceType());
}

void ServerHarvestHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    if (!upgrade) return;
    // Current amounts are whole numbers here, so the rate is cut before it is passed: 12.5 shows
    // as 12, while FillInfoBarDataList keeps the fraction in its current value.
    const auto add = [&](const char* subtitle, TagEnum stat, int current, const std::string& unit, std::string sprite) {
        list.push_back(ResourceRows::NextLevel(subtitle, current, upgrade->GetMaxLevelAmount(stat),
                                               upgrade->GetNextLevelAmount(stat), unit));
        list.back().spriteId = std::move(sprite);
    };
    add("action_sub_production_capacity", Config().maxResourceKey, GetMaxResourceAmount(), {},
        "icon_action_storage_capacity");
    add("action_sub_production_rate", Config().resourceRate, engine::RoundTowardZero(GetMaxResourceRate()),
        " " + MiscMessageMgr::GetWithLoc("action_per_hour"), ResourceRows::SpriteOf(GetHarvestResourceType()));
}

REGISTER_HELPER(ServerHarvestHelper, ServerHarvestHelperConfig);

}  // namespace game
