/*
 * Holds a war's loot in a building and hands it to the player on request, with a pick icon while
 * there is something to collect. Each SimTick first lets WarLootDelivery store into the entity,
 * then decides whether the icon shows and looks enabled. The collect action leads through
 * AskToCollect's popup to CollectResources, which moves one resource at a time and saves
 * afterwards. Most amounts lie in the entity itself, but rubies can be pending in the player's
 * model instead, so the code asks for them separately.
 */
#include "social/war/WorldWarLootHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerWar.h"
#include "services/analytics/Analytics.h"
#include "social/war/WarLootDelivery.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/production/ResourceContainerHelper.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

void SayStoreIsFull(TagEnum resource) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_resource_limit", UIMarkup::GetResourceTextIcon(resource)));
}

void FireLootParticles(EntityController& entity, TagEnum resource, int32_t amount) {
    switch (resource) {
        case TagEnum::GOLD:
            return Util::fireGoldParticles(entity, amount);
        case TagEnum::FOOD:
            return Util::fireFoodParticles(entity, amount);
        case TagEnum::OIL:
            return Util::fireOilParticles(entity, amount);
        case TagEnum::RUBIES:
            return Util::fireRubyParticles(entity, amount);
        default:
            return;
    }
}

// While this holds, the amount comes from the player's pending currency and is claimed from the
// server. Otherwise rubies are handled like gold, out of the entity's own amount.
bool WaitsOnServer(TagEnum resource) {
    return resource == TagEnum::RUBIES && GlobalVars::EnableAllianceCurrency;
}

int32_t AmountToCollect(const EntityController& entity, TagEnum resource) {
    return WaitsOnServer(resource) ? entity.pm->sm.GetCurrencyPending(resource) : entity.GetResourceAvailable(resource);
}

// Returns how much was moved. The rest stays here.
int32_t MoveToPlayer(PlayerModel& player, TagEnum resource, int32_t available) {
    // SimAdd returns what did not fit, so the difference is what was moved: with 500 available and
    // room for 300 it returns 200, and 300 is reported.
    if (!WaitsOnServer(resource)) return available - player.SimAdd(resource, available);
    const int32_t claimed = player.sm.SimAddWarLoot(resource, available);
    if (claimed > 0) ServerHVMREST::ClaimWarLoot(player.id(), claimed);
    return claimed;
}

void ExplainRubies(PlayerModel& player) {
    // The stat is a flag for having seen the rail. It is raised and saved right after the rail
    // starts, so later collections return here.
    if (player.GetTotalStat(TagEnum::STAT_FTUE_ALLIANCE_GATE_RUBIES) >= 1) return;
    RailsMgr::Go("alliance_gate_rubies");
    player.SimAdd(TagEnum::STAT_FTUE_ALLIANCE_GATE_RUBIES, 1);
    Main::SavePlayerModel();
}

}  // namespace

// --- the icon

GuitarPickController* WorldWarLootHelper::EnsureGuitarPick() {
    // A pick that no longer belongs to this entity is let go, so that a new one can be attached.
    // Without an overlay component the result is null, which ShowPick accepts.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    if (!m_guitarPick && ec.GetOverlayComponent())
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::War_Loot);
    return m_guitarPick.Get();
}

void WorldWarLootHelper::ShowPick(bool isShown, bool isEnabled) {
    // Hiding uses the existing pick only, so that none is created just to be switched off.
    GuitarPickController* pick = isShown ? EnsureGuitarPick() : m_guitarPick.Get();
    if (!pick || !pick->IsOf(ec)) return;
    if (isShown) isEnabled ? pick->ShowEnabledBackground() : pick->ShowDisabledBackground();
    pick->Object().SetActive(isShown);
}

void WorldWarLootHelper::OnAddedToSimulation() {
    if (!Main::IsAtPeacefulHome()) ShowPick(false);
}

void WorldWarLootHelper::SimTick() {
    // Comes first, so that loot stored in this tick already counts for the checks below.
    WarLootDelivery::StoreIn(ec);
    const bool isWaiting = !Main::IsAtPeacefulHome() || ec.IsFTUEReady() || RailsMgr::RailId() == "command_post";
    if (isWaiting || !HasResources())
        ShowPick(false);
    else
        ShowPick(true, CanHoldAll());
}

// --- what it holds

// The list ends at the rubies, which therefore come last in a definition.
bool WorldWarLootHelper::HasResources() const {
    const auto* container = ec.Get<ResourceContainerHelper>();
    if (!container) return false;
    for (const TagEnum resource : container->GetResourceTypes()) {
        if (ec.GetResourceAvailable(resource) >= 1) return true;
        if (resource == TagEnum::RUBIES) return HasRubies();
    }
    return false;
}

bool WorldWarLootHelper::HasRubies() const {
    return ec.pm && ec.pm->sm.GetCurrencyPending(TagEnum::RUBIES) > 0;
}

bool WorldWarLootHelper::CanHoldAll() const {
    return ec.pm && std::ranges::all_of(ec.GetResourceTypes(), [this](TagEnum resource) {
               const bool isHeld = resource == TagEnum::RUBIES ? HasRubies() : ec.GetResourceAvailable(resource) >= 1;
               // Resources that aren't held don't matter: with only gold and food inside, a full
               // oil store leaves the icon enabled, while a full food store disables it.
               return !isHeld || ec.pm->CanHoldMoreResource(resource);
           });
}

bool WorldWarLootHelper::CanHarvest() const {
    const auto hasRoom = [this](TagEnum resource) { return ec.pm->CanHoldMoreResource(resource); };
    return !ec.IsUpgrading() && ec.pm && std::ranges::any_of(ec.GetResourceTypes(), hasRoom) && HasResources();
}

void WorldWarLootHelper::AddLoot(TagEnum key, int amount) {
    // Summed in 64 bits, since 2,000,000,000 + 500,000,000 would overflow int32_t before the cap
    // applies. What exceeds the maximum is dropped: 900 + 200 with a maximum of 1,000 leaves
    // 1,000.
    const int64_t sum = int64_t{ec.GetResourceAvailable(key)} + amount;
    ec.SetResource(key, static_cast<int32_t>(std::min<int64_t>(sum, ec.GetMaxResource(key))));
    ec.UpdateSecondaryDisplay();
    ShowPick(true);
}

// --- collecting

void WorldWarLootHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!HasResources()) return;
    ActionIconData collect = ActionIconData::Make("action_collect", "world_war_loot");
    collect.id = "action_collect_world_war";
    // Refers to the entity and looks this helper up on the click, because either may be gone by
    // then.
    collect.action = [self = engine::Ref(&ec)] {
        if (auto* loot = self ? self->Get<WorldWarLootHelper>() : nullptr) loot->AskToCollect();
    };
    list.push_back(std::move(collect));
}

void WorldWarLootHelper::AskToCollect() {
    WinMgr::ShowOkCancelPopup(
        MiscMessageMgr::GetWithLoc("war_loot_collection_title"), MiscMessageMgr::GetWithLoc("war_loot_collection_body"),
        [self = engine::Ref(&ec)] {
            auto* loot = self ? self->Get<WorldWarLootHelper>() : nullptr;
            if (!loot || !self->pm) return;
            const std::vector<TagEnum> resources = self->GetResourceTypes();
            const auto hasRoom = [&](TagEnum resource) { return self->pm->CanHoldMoreResource(resource); };
            // Room is measured on confirmation, as it may have changed while the popup was open.
            // If nothing has room, nothing is moved and each held resource gets its message.
            if (std::ranges::any_of(resources, hasRoom)) return loot->CollectResources();
            for (const TagEnum resource : resources)
                if (AmountToCollect(*self, resource) >= 1) SayStoreIsFull(resource);
        },
        [] {});
}

void WorldWarLootHelper::CollectResources() {
    // Oil stays in the entity until the player may see it. Collect dereferences ec.pm, so it must
    // be set.
    for (const TagEnum resource : ec.GetResourceTypes())
        if (resource != TagEnum::OIL || Util::ShouldShowOil()) Collect(resource);
    Main::SavePlayerState();
    ec.UpdateSecondaryDisplay();
    Main::UpdateEntity(ec);
    ShowPick(false);
}

void WorldWarLootHelper::Collect(TagEnum resource) {
    PlayerModel& player = *ec.pm;
    const bool isPending = WaitsOnServer(resource);
    // Must be read before the move, which may itself fill the store. With room for 300 of 500 the
    // rest stays without a message; only a store that was full beforehand gets one.
    const bool wasFull = player.GetTotalStat(resource) >= player.GetTotalMaxStat(resource);
    const int32_t available = AmountToCollect(ec, resource);
    EarnRecord record = Analytics::EarnOf(
        ec, {.action = "harvest", .category = "building", .classification = "economy", .currency = resource});
    const int32_t collected = MoveToPlayer(player, resource, available);
    // Unclaimed pending rubies are not written into the entity, which doesn't hold them. For other
    // resources the remainder stays, such as 200 of 500 after 300 were collected.
    ec.SetResource(resource, isPending ? 0 : available - collected);
    record.free_amount = record.base_amount = collected;
    Analytics::EarnEvent(record);
    if (wasFull && collected < available) SayStoreIsFull(resource);
    Util::UpdateResourceEventProgress(resource, collected);
    if (collected < 1) return;
    FireLootParticles(ec, resource, collected);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(collected) + UIMarkup::GetResourceTextIcon(resource));
    if (isPending) ExplainRubies(player);
}

REGISTER_HELPER(WorldWarLootHelper, WorldWarLootHelperConfig);

}  // namespace game
