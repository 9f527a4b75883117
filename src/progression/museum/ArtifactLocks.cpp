/*
 * Works out whether war rules, a switched-off war wing or a pending request stand in the player's
 * way, and gives the reason as a banner or a text. LockedForWar holds the war rule, and the checks
 * for assigning and for upgrading both build on it. Once an artifact has been exhibited or a
 * modifier has gained a level, the message methods ask IsDiscountOverCap whether a discount has
 * reached GlobalVars::MAX_COST_DISCOUNT and tell the player if so. Nothing here changes the
 * artifact or the player's stats.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/MuseumSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/TechConfig.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/UtilArtifacts.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// When an artifact may come and go, and what is said when it does.
namespace game {
namespace {

using DiscountNames = SmallerDictionary<TagEnum, std::string>;

// Stats whose modifiers can run into the cap. ShowEquipMessage splits LibraryAll up before it
// looks here, so that entry matters to ShowCapMessage alone.
constexpr TagEnum DISCOUNT_STATS[] = {
    TagEnum::artifactMod_ResourceRefund_DefensiveLoot, TagEnum::artifactMod_ResourceRefund_LibraryGold,
    TagEnum::artifactMod_ResourceRefund_LibraryFood, TagEnum::artifactMod_ResourceRefund_LibraryAll,
    TagEnum::artifactMod_ResourceRefund_LibraryOil};

// "LibraryAll" consists of these discounts. The numbers are the ids of the modifiers that provide their names.
constexpr std::pair<TagEnum, int32_t> LIBRARY_DISCOUNTS[] = {{TagEnum::artifactMod_ResourceRefund_LibraryGold, 164},
                                                             {TagEnum::artifactMod_ResourceRefund_LibraryFood, 165}};

// NULL_TAG means that the stat is not tied to one resource. IsDiscountOverCap then accepts the
// first technology it finds, whatever that one discounts.
TagEnum DiscountedResource(TagEnum stat) {
    switch (stat) {
        case TagEnum::artifactMod_ResourceRefund_LibraryGold:
            return TagEnum::GOLD;
        case TagEnum::artifactMod_ResourceRefund_LibraryFood:
            return TagEnum::FOOD;
        case TagEnum::artifactMod_ResourceRefund_LibraryOil:
            return TagEnum::OIL;
        default:
            return TagEnum::NULL_TAG;
    }
}

// Makes the same test as LockedForWar, so that a player who is locked out only because the war
// data is still loading is told that, and not that a battle is on.
std::string WarLockMessage() {
    return MiscMessageMgr::GetWithLoc(WorldWarMgr::WorldWarDataReadyToBeUsed() ? "artifact_is_locked_war"
                                                                               : "artifact_is_locked_war_data_loading");
}

// The cap is stored as a positive number and shown as a reduction: a cap of 50 reads as -50.
void SayAtCap(const std::string& name) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("discount_at_cap", name, -GlobalVars::MAX_COST_DISCOUNT));
}

}  // namespace

// Looks at two of the three locks; a running reroll does not make this return true.
bool ArtifactRequests::SayToWait() {
    if (!change.IsHeld() && !leveling.IsHeld()) return false;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    return true;
}

// Peace artifacts are never locked. While the war data is not ready the state of the war can't be
// told, so a war artifact counts as locked. After that it is locked only on battle day, until the
// day is over, and not for observers.
bool Artifact::LockedForWar() const {
    if (isPeace) return false;
    if (!WorldWarMgr::WorldWarDataReadyToBeUsed()) return true;
    return !WorldWarMgr::IsObserver() && WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY &&
           !WorldWarMgr::IsWarDayOver();
}

bool Artifact::IsArtifactAssignLocked(std::string& reason) const {
    // The order decides which reason is shown: a disabled wing comes before a missing alliance,
    // and both come before the battle lock. Only the last of these can follow for a player who
    // could otherwise use the wing.
    constexpr int32_t NO_ALLIANCE = -1;
    reason.clear();
    if (!isPeace && !GlobalVars::EnableMuseumWarWing)
        reason = MiscMessageMgr::GetWithLoc("artifact_war_wing_disabled");
    else if (!isPeace && Main::pm()->GetClanId2() == NO_ALLIANCE)
        reason = MiscMessageMgr::GetWithLoc("museum_war_wing_join");
    else if (LockedForWar())
        reason = WarLockMessage();
    // The text is also the answer, so a new kind of lock has to set a reason that isn't empty.
    return !reason.empty();
}

bool Artifact::ShowArtifactIsUpgradeLockedMessage() const {
    // Only an exhibited artifact is held back by the war; one in the inventory can be upgraded on
    // battle day.
    if (!LockedForWar() || !Main::pm()->sm.IsArtifactActive(*this)) return false;
    GlobalMessage::Add(WarLockMessage());
    return true;
}

void Artifact::ShowEquipMessage() const {
    // Collects capped discounts by stat, so that each is announced once and after the banners of
    // the modifiers. An artifact with both LibraryAll and LibraryGold gives one message about
    // gold.
    DiscountNames capped;
    const auto addIfCapped = [&](TagEnum stat, const ArtifactModifierConfig* config) {
        if (config && !capped.ContainsKey(stat) && IsDiscountOverCap(stat)) capped.Add(stat, config->GetDisplayName());
    };
    for (int32_t i = 0; i < UnlockedModifiers(); ++i) {
        const ArtifactModifier& modifier = modifiers[static_cast<size_t>(i)];
        if (!modifier.Config()) continue;
        GlobalMessage::Add(PrintModifier(i), true);
        if (modifier.tag == TagEnum::artifactMod_ResourceRefund_LibraryAll) {
            // LibraryAll is tested resource by resource, and a message carries the name of the
            // single discount, not that of LibraryAll.
            for (const auto& [stat, modifierId] : LIBRARY_DISCOUNTS)
                addIfCapped(stat, Util::GetArtifactConfig(modifierId));
        } else if (std::ranges::count(DISCOUNT_STATS, modifier.tag) > 0) {
            addIfCapped(modifier.tag, modifier.Config());
        }
    }
    for (const auto& [stat, name] : capped) SayAtCap(name);
}

// For one modifier, after its level has risen. Unlike ShowEquipMessage, it treats LibraryAll as
// one stat with its own name.
void Artifact::ShowCapMessage(int32_t modifier) const {
    const ArtifactModifier& own = modifiers.at(static_cast<size_t>(modifier));
    if (own.Config() && std::ranges::count(DISCOUNT_STATS, own.tag) > 0 && IsDiscountOverCap(own.tag))
        SayAtCap(own.Config()->GetDisplayName());
}

// Reaching the cap is enough, it need not be exceeded. Library discounts are read from the
// technologies, while the refund of defensive loot is summed from the player's stats.
bool Artifact::IsDiscountOverCap(TagEnum discountStat) const {
    const PlayerModel& pm = *Main::pm();
    const auto cap = static_cast<double>(GlobalVars::MAX_COST_DISCOUNT);
    if (discountStat != TagEnum::artifactMod_ResourceRefund_DefensiveLoot) {
        constexpr int32_t BOOKCASE = 0, BRANCH = 5;
        const TagEnum resource = DiscountedResource(discountStat);
        const LibraryTreeConfig* bookcase = LibraryConfig::Current().GetById(BOOKCASE);
        const LibraryBranchConfig* branch = bookcase ? bookcase->GetById(BRANCH) : nullptr;
        if (!branch) return false;
        for (const std::string& id : branch->techs) {
            const TechConfig* tech = TechConfig::TryGet(id);
            if (!tech) continue;
            const auto [discounted, percent] = tech->GetDiscount();
            // The first technology that matches decides, and later ones in the branch are not
            // looked at.
            if (resource == TagEnum::NULL_TAG || discounted == resource) return static_cast<double>(percent) >= cap;
        }
        return false;
    }
    // Summed in 64 bits, so that adding several 32-bit stats can't overflow. With a cap of 50,
    // refunds of 20, 0 and 30 make 50, which counts as capped.
    int64_t total = 0;
    // Blessings count toward the refund for peace artifacts only.
    if (isPeace)
        for (const auto& blessing : TagQuery::All(TagEnum::defense_blessing))
            if (blessing && blessing->entityId == TagEnum::boost_storage_refund)
                total += static_cast<int64_t>(blessing->GetBoostAmount(TagEnum::boost_storage_refund));
    for (const TagEnum refund : {TagEnum::LOOT_REFUND, TagEnum::KOREAN_LOOT_REFUND, discountStat})
        total += std::max(pm.GetTotalStat(refund), 0);
    return cap <= static_cast<double>(total);
}

}  // namespace game
