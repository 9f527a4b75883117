/*
 * Sends the museum's requests and repeats their effect in the local model once the server has
 * agreed. Most commands change artifacts, stats and analytics only in the callback, but payments
 * are taken before the request leaves. Callbacks look at the artifact's state again, because it
 * may have changed while the request was under way. When an exhibited artifact's modifiers change,
 * its old bonuses are removed before the change and the new ones added after it. The callbacks
 * hold shared pointers to their artifacts, and also use this object, which has to outlive them.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "liveops/offers/ConditionalID.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRecords.h"
#include "progression/museum/MuseumData.h"
#include "progression/museum/UtilArtifacts.h"
#include "server/requests/ServerMuseum.h"
#include "services/analytics/Analytics.h"
#include "social/assistance/RefusedPayments.h"

// The museum's commands: asking the server, and doing here what it has accepted.
namespace game {
namespace {

// Takes a price out of the player's own stats and saves it in the batch that will hold the command.
JsonValue PayForMuseum(TagEnum resource, int32_t amount) {
    // The result describes the payment, and callers pass it to the server along with the command.
    JsonValue spend = RefusedPayments::Pay(resource, amount);
    Main::SavePlayerModelImmediate();
    return spend;
}

// Used when an upgrade starts, while the artifact still has its old quality: at quality 2 the text
// is "3".
std::string NextQualityText(const Artifact& artifact) {
    return std::to_string(static_cast<int32_t>(artifact.quality) + 1);
}

}  // namespace

// Exhibits an artifact, in place of originalArtifact if there is one. Unlike the callbacks of the
// other commands, onComplete is called without a test here and in UnassignArtifact, so it must be
// set.
void MuseumData::AssignArtifact(const ArtifactPtr& artifact, const ArtifactPtr& originalArtifact,
                                ArtifactCategory exhibitCategory, SuccessAction onComplete, bool showGlobal) {
    if (MuseumUtils::IsExhibitCategoryDisabled(exhibitCategory)) {
        DBG::Log("[AssignArtifact] User tried to assign an artifact to an exhibit of disabled category {0}", DBG::WARN,
                 DBG::Main, ToName(exhibitCategory));
        // Refused without a request, so the callback runs before this method returns.
        return onComplete(false);
    }
    const int32_t replacedId = originalArtifact ? originalArtifact->id : ServerHVMREST::NO_ARTIFACT;
    ServerHVMREST::AssignArtifact(artifact->id, replacedId, exhibitCategory,
                                  [this, artifact, originalArtifact, exhibitCategory,
                                   onComplete = std::move(onComplete), showGlobal](bool success) {
                                      // A load of the server's record may have moved the artifacts already.
                                      if (success && originalArtifact && IsArtifactActive(*originalArtifact)) {
                                          // The replaced artifact leaves before the new one
                                          // enters, so the two are never active together through
                                          // this command.
                                          MoveToInventory(originalArtifact);
                                          TryRemoveFromBonusArtifacts(originalArtifact->id, exhibitCategory);
                                          Analytics::GetEvent<MuseumEquipEvent>().Unequip(RecordOf(*originalArtifact));
                                      }
                                      // If a load has already made the artifact active, moving it
                                      // again would add it twice, so this is skipped along with
                                      // its event and banners.
                                      if (success && !IsArtifactActive(*artifact)) {
                                          RemoveArtifactFromInventory(*artifact);
                                          AddArtifactToActive(artifact);
                                          TryAddToBonusArtifacts(artifact->id, exhibitCategory);
                                          Analytics::GetEvent<MuseumEquipEvent>().Equip(RecordOf(*artifact));
                                          // Comes after the artifact has become active, since the
                                          // search for capped discounts reads the owner's current
                                          // stats.
                                          if (showGlobal) artifact->ShowEquipMessage();
                                      }
                                      // Reports the server's answer, even if there was nothing
                                      // left to move here.
                                      onComplete(success);
                                  });
}

void MuseumData::UnassignArtifact(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory,
                                  SuccessAction onComplete) {
    ServerHVMREST::UnassignArtifact(
        artifact->id, exhibitCategory,
        [this, artifact, exhibitCategory, onComplete = std::move(onComplete)](bool success) {
            // As in AssignArtifact, a load may already have taken the artifact out of its exhibit.
            if (success && IsArtifactActive(*artifact)) {
                MoveToInventory(artifact);
                TryRemoveFromBonusArtifacts(artifact->id, exhibitCategory);
                Analytics::GetEvent<MuseumEquipEvent>().Unequip(RecordOf(*artifact));
            }
            onComplete(success);
        });
}

// --- quality

void MuseumData::StartUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete) {
    ServerHVMREST::StartUpgradeArtifact(
        artifact->id, [this, artifact, onComplete = std::move(onComplete)](double endTime) {
            // The server answers with the end time; zero or less means that it refused, and then
            // no material is taken.
            if (endTime > 0) {
                artifact->upgradeEndTimeSeconds = endTime;
                // The costs are looked up by the present quality, so they must be taken before the
                // upgrade raises it.
                for (const auto& [material, amount] : artifact->GetUpgradeCosts()) m_owner.sm.SimSub(material, amount);
                Analytics::GetEvent<MuseumActionEvent>().UpgradeQuality(RecordOf(*artifact),
                                                                        static_cast<int32_t>(artifact->quality));
                m_owner.UpdateConditional(ConditionalID::ArtifactQuality, 1, NextQualityText(*artifact));
            }
            if (onComplete) onComplete(endTime > 0);
        });
}

void MuseumData::CancelUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete) {
    ServerHVMREST::CancelUpgradeArtifact(
        artifact->id, [this, artifact, onComplete = std::move(onComplete)](bool success) {
            // The upgrade may have ended while the request was under way, and then there is
            // nothing to refund.
            if (success && artifact->IsUpgrading()) {
                // Has to be decided before the end time is reset below, because IsFullRefund
                // calculates with it. After the free period half is returned, rounded down: 25
                // gives back 12.
                const int32_t share = artifact->IsFullRefund() ? 1 : 2;
                for (const auto& [material, amount] : artifact->GetUpgradeCosts())
                    m_owner.sm.SimAdd(material, amount / share);
                artifact->upgradeEndTimeSeconds = 0;
                Analytics::GetEvent<MuseumActionEvent>().CancelUpgrade(RecordOf(*artifact));
            }
            if (onComplete) onComplete(success);
        });
}

// --- modifiers

// For an exhibited artifact, also replaces the bonuses that it gives its owner.
void MuseumData::ReplaceData(const ArtifactPtr& artifact, const Artifact::Packed& packed) {
    // The old bonuses must go first: AddNonPersistentBonuses appends to what is noted for this
    // artifact, so the old amounts would otherwise keep counting beside the new ones.
    const bool isActive = IsArtifactActive(*artifact);
    if (isActive) RemoveNonPersistentBonuses(*artifact);
    artifact->LoadData(packed);
    // Only the wing that fits the present mode gives bonuses, so a war artifact that changes in
    // peacetime adds nothing.
    if (isActive) AddNonPersistentBonuses(*artifact, !BattleMgr::IsWorldWar());
}

// Raises one modifier by a level, for blueprints and an amount of the artifact's cost resource.
// The blueprints are taken when the server agrees, the resource before it is asked.
void MuseumData::LevelUpArtifactModifier(const ArtifactPtr& artifact, int32_t blueprints, int32_t modifier,
                                         SuccessAction onComplete) {
    const TagEnum resource = artifact->GetLevelCostType();
    // The price is that of the level to be reached: a modifier at level 3 pays for level 4.
    const int32_t level = artifact->modifiers.at(static_cast<size_t>(modifier)).level;
    const int32_t cost = Util::GetArtifactModifiedResourceAmount(
        Main::gameConfig().artifactLevelingConfig->GetLevelCostAmount(resource, level + 1), resource, m_owner);
    // Rubies are the server's.
    const bool isServers = resource == TagEnum::RUBIES;
    // Lowers only the local count. The request carries an empty payment for rubies, whereas other
    // resources go through PayForMuseum.
    if (isServers) m_owner.sm.SimSub(resource, cost);
    ServerHVMREST::LevelUpArtifactMod(
        artifact->id, modifier, blueprints, isServers ? JsonValue() : PayForMuseum(resource, cost),
        [this, artifact, modifier, blueprints, isServers, cost,
         onComplete = std::move(onComplete)](const Artifact::Packed& packed) {
            // An empty answer means refusal. Otherwise it holds the artifact's new data, which
            // replaces the old as a whole.
            const bool isDone = !packed.empty();
            if (isDone) {
                m_owner.sm.SimSub(TagEnum::ARTIFACT_LEVELUP1, blueprints);
                m_owner.UpdateEventProgress(TagEnum::event_artifact_mod_level_up, 1, false);
                ReplaceData(artifact, packed);
                // Fetched after ReplaceData, as loading may rebuild the list and leave an earlier
                // reference dangling.
                const ArtifactModifier& improved = artifact->modifiers[static_cast<size_t>(modifier)];
                // Reports the level that the modifier rose from, so 3 when it is now at 4.
                Analytics::GetEvent<MuseumModifierEvent>().LevelModifier(RecordOf(*artifact), improved.modifierId,
                                                                         improved.level - 1);
                m_owner.UpdateConditional(ConditionalID::ArtifactModifierLevel, 1,
                                          std::to_string(artifact->modifiers[static_cast<size_t>(modifier)].level));
                if (IsArtifactActive(*artifact)) artifact->ShowCapMessage(modifier);
            } else if (isServers) {
                // Returns the amount that was taken before the request. It was kept because a
                // fresh calculation could give another one if the owner's discounts have changed.
                m_owner.sm.SimAdd(TagEnum::RUBIES, cost);
            }
            if (onComplete) onComplete(isDone);
        });
}

void MuseumData::RerollArtifactModifier(const ArtifactPtr& artifact, int32_t modifier, SuccessAction onComplete) {
    const int32_t cost = Main::gameConfig().artifactCraftingConfig->rerollCost;
    // Sent before PayForMuseum runs, so the wallet size is the balance before the payment. The
    // classification names the modifier that is about to be replaced.
    Analytics::SpendEvent(
        {.action = "buy",
         .category = "artifact_reroll",
         .classification = std::to_string(artifact->modifiers[static_cast<size_t>(modifier)].modifierId),
         .currency = TagEnum::GEMS,
         .cost = cost,
         .objectName = "museum",
         .wallet_size = Main::pm()->GetTotalStat(TagEnum::GEMS),
         .cap = 1});
    ServerHVMREST::RerollArtifactMod(
        artifact->id, modifier, PayForMuseum(TagEnum::GEMS, cost),
        [this, artifact, modifier, onComplete = std::move(onComplete)](int32_t modifierId) {
            const bool isActive = IsArtifactActive(*artifact);
            // The answer is the id of the new modifier; zero or less means that the reroll failed
            // and the artifact keeps the old one.
            if (modifierId > 0) {
                // Must come before ChangeModifier, for the same reason as in ReplaceData: the
                // bonuses added below would otherwise join those of the old modifier.
                if (isActive) RemoveNonPersistentBonuses(*artifact);
                artifact->ChangeModifier(modifier, modifierId);
                Analytics::GetEvent<MuseumActionEvent>().Reroll(RecordOf(*artifact));
                if (isActive) {
                    // The artifact stays in its exhibit, but is reported as equipped again because
                    // its modifiers are now different.
                    Analytics::GetEvent<MuseumEquipEvent>().Equip(RecordOf(*artifact));
                    AddNonPersistentBonuses(*artifact, !BattleMgr::IsWorldWar());
                }
            }
            if (onComplete) onComplete(modifierId > 0);
        });
}

// --- breaking down

Artifact::Payout MuseumData::GetBreakdownPayout(const Artifact& artifact) {
    // Legendary artifacts have a payout of their own. Others give fragments according to their
    // renown and blueprints according to their worth, each adjusted by Util.
    if (artifact.IsLegendary()) return artifact.LegendaryBreakdownPayout();
    Artifact::Payout payout;
    payout.Set(TagEnum::MYSTERIOUS_FRAGMENT, Util::GetModifiedArtifactMysteriousFragmentWorth(artifact.Renown()));
    payout.Set(TagEnum::ARTIFACT_LEVELUP1, Util::GetModifiedArtifactBlueprintWorth(artifact.Worth()));
    return payout;
}

// The server pays the currencies that it holds; others, such as gold, are the player's own.
void MuseumData::PayOut(const Artifact& artifact) {
    for (const auto& [resource, amount] : GetBreakdownPayout(artifact)) {
        // Pays no more than fits under the limit: with a limit of 1000 and 950 held, a payout of
        // 100 adds 50. At or above the limit the result is zero or negative, and the next line
        // skips it.
        const int32_t paid = std::min(amount, GlobalVars::CurrencyOverflowLimit - m_owner.sm.GetCurrency(resource));
        if (paid > 0) m_owner.sm.SimAdd(resource, paid);
    }
}

void MuseumData::BreakdownArtifact(Artifacts artifacts, SuccessAction onComplete) {
    std::vector<int32_t> ids;
    // The ids are collected first, since the list itself is moved into the callback below.
    for (const ArtifactPtr& artifact : artifacts) ids.push_back(artifact->id);
    ServerHVMREST::BreakdownArtifact(
        ids, [this, artifacts = std::move(artifacts), onComplete = std::move(onComplete)](bool success) {
            // One summary event is sent for several artifacts, in addition to the event that each
            // of them gets in the loop.
            if (success && artifacts.size() > 1)
                Analytics::GetEvent<MuseumActionEvent>().BreakDownMultiple(static_cast<int32_t>(artifacts.size()));
            for (const ArtifactPtr& artifact : artifacts) {
                // After a refusal no artifact is paid out or removed; the callback still runs.
                if (!success) break;
                Analytics::GetEvent<MuseumActionEvent>().BreakDown(RecordOf(*artifact), artifacts.size() > 1);
                PayOut(*artifact);
                RemoveArtifactFromInventory(*artifact);
                RemoveSeenUpgradedArtifact(artifact->id);  // the server gives ids again
            }
            if (onComplete) onComplete(success);
        });
}

// --- room

void MuseumData::IncreaseArtifactCap(SuccessAction onComplete) {
    // Buys more places in the inventory for gems. The gems are taken before the request, the
    // places are added when the server agrees.
    const ArtifactCraftingConfig& config = *Main::gameConfig().artifactCraftingConfig;
    const int32_t cost = config.inventoryUpgradeCost, places = config.inventoryUpgradeAmount;
    // Sent ahead of the payment, so it reports the gems and the capacity from before the purchase.
    Analytics::SpendEvent({.action = "increase",
                           .category = "artifact_inventory",
                           .classification = "museum",
                           .currency = TagEnum::GEMS,
                           .cost = cost,
                           .objectName = "museum",
                           .objectLevel = m_artifactInventoryCap,
                           .quantity = places,
                           .wallet_size = m_owner.GetTotalStat(TagEnum::GEMS),
                           .cap = 1});
    ServerHVMREST::IncreaseArtifactCap(
        PayForMuseum(TagEnum::GEMS, cost), [this, places, onComplete = std::move(onComplete)](bool success) {
            // The capacity stops at the maximum: 95 places and 10 more, with a maximum of 100,
            // make 100.
            if (success)
                m_artifactInventoryCap = std::min(m_artifactInventoryCap + places, Util::GetMaxArtifactInventoryCap());
            if (onComplete) onComplete(success);
        });
}

}  // namespace game
