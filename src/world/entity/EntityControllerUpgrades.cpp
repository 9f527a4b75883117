/*
 * Starts, cancels and completes upgrades, then deals with what follows: helper notifications,
 * lessons, world war opt-in and rebates. The UpgradeHelper does the actual work, while the methods
 * here fix the order in which the other helpers hear of it. Starting an expanded selection makes
 * one entity pay and the rest follow without paying. LevelUp runs on any entity but saves and
 * teaches only in the peaceful home. A rebate is worked out per piece, added to the player's
 * resources and announced as one sum.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/EconomyEvents.h"
#include "services/analytics/events/WarEvents.h"
#include "social/alliance/AllianceModel.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilResourceMessages.h"

// An entity gains a level, and a share of its price may come back.
namespace game {

void EntityController::InvalidateCaches() {
    InvalidateCachedArtset();
    if (EntityHelper* upgrade = Find(HelperKind::UpgradeHelper)) upgrade->InvalidateCaches();
}

void EntityController::StartInstantUpgrade(bool useAlternateResource) {
    // The helpers hear of the start before the upgrade begins, so they can still wind up what they
    // do at the current level.
    Tell(*this, HelperAnswers::START_UPGRADE, &EntityHelper::OnStartUpgrade);
    if (auto* upgrade = Get<UpgradeHelper>())
        upgrade->StartUpgrade({.instantOverride = true, .useAlternateResource = useAlternateResource});
}

void EntityController::StartUpgrade(bool useAlternateResource) {
    Tell(*this, HelperAnswers::START_UPGRADE, &EntityHelper::OnStartUpgrade);
    if (auto* upgrade = Get<UpgradeHelper>()) upgrade->StartUpgrade({.useAlternateResource = useAlternateResource});
    // Guards are told last, once the upgrade has been started. StartInstantUpgrade has no such
    // step.
    if (EntityHelper* guards = Find(HelperKind::GarrisonedDefenderHelper)) guards->OnStartUpgrade();
}

void EntityController::StartUpgrade_WithPay(bool useAlternateResource) {
    // Goes straight to the UpgradeHelper: this method itself doesn't notify the START_UPGRADE
    // helpers or the guards.
    if (auto* upgrade = Get<UpgradeHelper>())
        upgrade->StartUpgrade_WithPay({.useAlternateResource = useAlternateResource});
}

void EntityController::StartUpgrade_WithoutPay(bool useAlternateResource) {
    if (auto* upgrade = Get<UpgradeHelper>())
        upgrade->StartUpgrade_WithoutPay({.useAlternateResource = useAlternateResource});
}

// The server has granted the level already: no timer runs for it.
void EntityController::UpgradeWithManuals() {
    if (auto* upgrade = Get<UpgradeHelper>())
        upgrade->StartUpgrade_WithoutPay(
            {.instantOverride = true, .saveEntity = false, .doRebate = false, .ignoreSelection = true});
}

void EntityController::CancelUpgrade() {
    // Keeps the order of StartUpgrade: the upgrade first, then the guards.
    if (auto* upgrade = Get<UpgradeHelper>()) upgrade->CancelUpgrade();
    if (EntityHelper* guards = Find(HelperKind::GarrisonedDefenderHelper)) guards->OnCancelUpgrade();
}

// An age of the town hall, or a technology of the buildings that research.
void EntityController::CompleteResearch(bool isTech) {
    if (isTech)
        TellEach<LibraryHelper>(*this, [](auto& library) { library.FinishResearch(); });
    else
        TellEach<UpgradeHelper>(*this, [](auto& upgrade) { upgrade.AgeUp(); });
    // Told in both cases, for an age as well as for a technology.
    TellEach<WonderHelper>(*this, [](auto& wonder) { wonder.FinishConstruction(); });
    if (isTech) TellEach<ArmoryHelper>(*this, [](auto& armory) { armory.FinishResearch(); });
    // Comes last, so the saved model includes what all these helpers have changed.
    Main::SavePlayerModel();
}

// The first of a selected run pays for all of it.
void EntityController::Upgrade_ExpandedSelection(bool useAlternateResource) {
    if (!Has<UpgradeHelper>()) return;
    // For five pieces with this entity among them, one goes through StartUpgrade_WithPay and four
    // through StartUpgrade. References that have become null are skipped.
    for (const Ref& entity : GetLowestEntitiesInSelection())
        if (entity) entity->StartAsPartOfRun(*this, useAlternateResource);
}

void EntityController::StartAsPartOfRun(const EntityController& payer, bool useAlternateResource) {
    if (!Has<UpgradeHelper>()) return;
    if (this == &payer)
        StartUpgrade_WithPay(useAlternateResource);
    else
        StartUpgrade(useAlternateResource);
}

void EntityController::LevelUp(const LevelUpOptions& options) {
    const bool instantUpgrade = options.instantUpgrade;
    // Has to come first: the hooks and the level checks below rely on the new level.
    if (auto* upgrade = Get<UpgradeHelper>()) upgrade->LevelUp(options);
    Tell(*this, HelperAnswers::LEVEL_UP_FIRST, &EntityHelper::OnLevelUp, instantUpgrade);
    // Selecting again refreshes the open panel and the expanded selection with the new level. It
    // sits between two groups of hooks, so the first group's changes are already visible and the
    // second can build on the refreshed selection.
    if (IsSelected()) {
        for (HelperKind kind : {HelperKind::SelectedInfoHelper, HelperKind::ExpandSelectionHelper})
            if (EntityHelper* helper = Find(kind)) helper->Select();
    }
    Tell(*this, HelperAnswers::LEVEL_UP_SELECTED, &EntityHelper::OnLevelUp, instantUpgrade);
    // Reaching level 1 is the construction of the town hall and not a rise, so this step starts
    // with level 2.
    if (HasTag(TagEnum::town_hall) && GetLevel() > 1) DoTownHallLevelUp();
    Tell(*this, HelperAnswers::LEVEL_UP_LAST, &EntityHelper::OnLevelUp, instantUpgrade);
    // Waits until every hook has run, because they may still change the maximum that health is
    // filled to.
    FillHealth();
    // The level and its hooks apply everywhere; deals, lessons, world wars and saving concern only
    // the player's own home.
    if (!Main::IsAtPeacefulHome()) return;

    SpecialDealMgr::refreshSpecialDealsFlag = true;
    if (!RailsMgr::IsEnabled()) TeachAfterLevelUp();
    // Level 1 together with a count of 1 singles out the first command post; a second one, or a
    // later level, doesn't opt in again.
    if (entityId == TagEnum::command_post && GetLevel() == 1 && TagQuery::All(TagEnum::command_post).Count() == 1)
        JoinWorldWars();
    Main::SavePlayerModel();
}

// The first command post opts its player in to world wars. The server is only told about members of an alliance,
// because it would refuse anybody else with a banner.
void EntityController::JoinWorldWars() const {
    // Looks the player model up afresh, since as a server callback it may run after the model has
    // gone.
    const auto optIn = [](bool) {
        if (!Main::pm()) return;
        Main::pm()->SetWorldWarPreference(true);
        Analytics::GetEvent<WarUserEvent>().PlayerOptIn();
    };
    const PlayerModel* player = Main::pm();
    // Without an alliance the preference is set locally at once and no request is sent.
    if (!player || !player->IsInAlliance() || !player->Alliance()) return optIn(true);
    ServerHVMREST::SetWorldWarCombatantPreference(player->Alliance()->clanId, player->id(), true, optIn);
}

void EntityController::TeachAfterLevelUp() {
    TellEach<FTUEHelper>(*this, [this](auto& steps) {
        // Runs for the first building of a kind, and for the first to reach a level that has a step of its own.
        const int level = GetLevel();
        // An equal level counts as high. On reaching level 4 beside others at 3 and 2 the step
        // runs; if another already has 4, it doesn't.
        const auto isAsHigh = [this, level](const Ref& other) { return other != this && other->GetLevel() >= level; };
        const Entities others = TagQuery::AllAlive(entityId);
        if ((level == 1 && Main::GetNumInSimulationAndQueue(entityId) == 1) ||
            (steps.Config().levelFtues.ContainsKey(level) && std::none_of(others.begin(), others.end(), isAsHigh)))
            steps.ReadyFTUE(std::string(), GuitarPick::Icon::FTUE);
    });
    // The exact count makes the lesson start with the tenth purchased road and not again with the
    // eleventh.
    if (!HasTag(TagEnum::road) || GetLevel() != 1 || QuestMgr::GetLifetimeStat(TagEnum::purchase_road) != 10) return;
    RailsMgr::Go("road");
    WinMgr::HideAchieveGoalsWin();
}

bool EntityController::IsRebateAvailable() const {
    // The parent of an expanded selection handles the rebate for its children, so they don't offer
    // one themselves.
    if (IsChildInExpandSelection()) return false;
    if (const auto* upgrade = Get<UpgradeHelper>()) {
        // Prices in gems are never rebated, whatever the owner's rebate stat is.
        if (upgrade->GetRebate({.isUpgrade = true}).first == TagEnum::GEMS || !upgrade->CanDoRebate()) return false;
    }
    if (IsEventBuilding() || (Has<PortHelper>() && GetLevel() == 0)) return false;
    return OwnerTotal(TagEnum::BUILDING_REBATE_AMOUNT) > 0;
}

static void AddRebate(EntityController& payer, const EntityController::Rebate& rebate, EntityController::Rebate& sum) {
    const auto [resource, amount] = rebate;
    Analytics::GetEvent<EarnEvent>().Rebate(payer, resource, amount);
    // The sum grows by what AddOrWarn returns rather than by the amount due. Returns of 100 and 80
    // give 180, and without a player model nothing is added. The sum keeps a single resource, that
    // of the latest piece, so all pieces should share one.
    sum = {resource, sum.second + (payer.pm ? Util::AddOrWarn(*payer.pm, resource, amount) : 0)};
}

void EntityController::DoRebate(EntityController& entity, Rebate& sum, const RebateOptions& options) {
    if (const auto* upgrade = entity.Get<UpgradeHelper>()) AddRebate(*this, upgrade->GetRebate(options), sum);
}

void EntityController::GiveRebate_Upgrade_SingleAndExpandedSelection(const RebateOptions& options) {
    auto* upgrade = Get<UpgradeHelper>();
    // Roads never go through the expanded selection, even if they have that helper.
    const auto* selection = HasTag(TagEnum::road) ? nullptr : Get<ExpandSelectionHelper>();
    if (!upgrade && !selection) return;
    Rebate sum{TagEnum::DEFAULT, 0};
    const Entities lowest = selection ? selection->GetLowestEntitiesInSelection() : Entities();
    if (!lowest.empty()) {
        for (const Ref& entity : lowest) {
            const auto* piece = entity ? entity->Get<UpgradeHelper>() : nullptr;
            if (!piece) continue;
            // Read before the upgrade starts, because starting it can change the price that the
            // rebate is based on.
            const Rebate rebate = piece->GetRebate(options);
            entity->StartAsPartOfRun(*this, options.useAlternateResource);  // pays, which makes room in full storages
            AddRebate(*this, rebate, sum);
        }
    } else if (upgrade) {
        // Unlike the branch above, this one only pays the rebate; it doesn't start the upgrade.
        DoRebate(*this, sum, options);
        Main::SavePlayerState();
    }

    const bool isWall = HasTag(TagEnum::wall);
    // Upgrades, and everything other than walls and roads, are announced straight away.
    if (options.isUpgrade || !(isWall || HasTag(TagEnum::road))) return DoRebateMessage(sum, true);
    // A line that is laid at once announces what its pieces have brought back with the last of them.
    static int s_sumOfLine = 0;
    // The sum is shared by successive calls on different pieces. Three pieces that bring 5 each,
    // with 0, 1 and 2 previously added, give 5, 10 and 15, and only the last is announced. A piece
    // with none before it starts afresh, so pieces must arrive in order.
    s_sumOfLine = sum.second + (options.numPreviousAdded > 0 ? s_sumOfLine : 0);
    if (options.isLastRoad) DoRebateMessage({sum.first, s_sumOfLine}, isWall);
}

void EntityController::DoRebateMessage(const Rebate& rebate, bool isUpgrade) const {
    // A rebate that brought nothing, for example into full storages, gets no message.
    if (rebate.second <= 0) return;
    // Level 0 uses the construction text even for an upgrade, as the entity is only being built.
    const char* id = isUpgrade && GetLevel() > 0 ? "upgrade_complete_rebate" : "construction_complete_rebate";
    GlobalMessage::Add(TextFormat::Format(MiscMessageMgr::GetWithLoc(id),
                                          NumericFormatter::ToDelimitedString(rebate.second),
                                          UIMarkup::GetResourceTextIcon(rebate.first), GetDisplayName()));
}

}  // namespace game
