/*
 * Runs a storage that holds resources as stats of its entity: the display state for its fill, its
 * info rows, the particles on mines and trees it helps, and its loot in a battle. The resource
 * list comes from the config and drives both the rows and the fill. Loot is counted apart from the
 * stats, so a theft has to lower both. Select and Unselect belong together through
 * m_buffedTargets, which remembers whose particles must be stopped.
 */
#include "world/production/ResourceContainerHelper.h"

#include <algorithm>
#include <string>
#include <utility>

#include "battle/combat/UtilTargets.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/info/InfoBarData.h"
#include "world/boosts/UtilBuildingPowers.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/production/ResourceRows.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {

ResourceContainerHelperConfig::ResourceContainerHelperConfig(const BXmlNode& node)
    : resources(Util::BXml2StatList(node.FindChild("list"))) {}

const std::vector<TagEnum>& ResourceContainerHelper::GetResourceTypes() const {
    return ec.c->resourceContainerHelperConfig->resources;
}

bool ResourceContainerHelper::HasResourceType(TagEnum type) const {
    return std::ranges::count(GetResourceTypes(), type) > 0;
}

bool ResourceContainerHelper::IsHidden(TagEnum resource) const {
    // Other storages show their oil regardless; a command post shows it only when ShouldShowOil
    // agrees.
    return resource == TagEnum::OIL && ec.HasTag(TagEnum::command_post) && !Util::ShouldShowOil(true);
}

const char* ResourceContainerHelper::CapacityText() const {
    return ec.HasTag(TagEnum::command_post) ? "action_sub_war_loot_capacity" : "action_sub_storage_capacity";
}

// --- how full it looks

std::string ResourceContainerHelper::GetFillState() const {
    // One share for all resources together: 300 of 1000 gold and 900 of 1000 food make 0.6.
    float total = 0, capacity = 0;
    for (const TagEnum resource : GetResourceTypes()) {
        total += static_cast<float>(ec.GetResourceAvailable(resource));
        capacity += static_cast<float>(ec.GetMaxResource(resource));
    }
    const std::string name = "level_" + std::to_string(ec.GetLevel());
    // These two storages have only two looks: any content at all counts as full.
    if (ec.entityId == TagEnum::mongol_food_storage || ec.entityId == TagEnum::mongol_gold_storage)
        return NationConfig::GetStateName(ec, total > 0 ? name + "_full" : name);
    // Without capacity the share is 0, which avoids a division by zero. When there is no suffix,
    // the state is an empty string.
    const char* suffix = Util::GetFillSuffix(capacity > 0 ? total / capacity : 0);
    return suffix ? NationConfig::GetStateName(ec, name + suffix) : std::string();
}

void ResourceContainerHelper::UpdateSecondaryDisplay() {
    if (!ec.IsUpgrading()) Util::ShowSecondaryState(ec, GetFillState());
}

// --- rows

void ResourceContainerHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (!ec.IsConstructed()) return;
    const bool isWarLoot = ec.HasTag(TagEnum::command_post);
    for (const TagEnum resource : GetResourceTypes()) {
        if (IsHidden(resource)) continue;
        int content = ec.GetResourceAvailable(resource), capacity = ec.GetMaxResource(resource);
        // Rubies are read from the player's pending currency, not from the stats of the entity,
        // and count as 0 without a player. In a command post the alliance perk raises the limit:
        // 200 with a perk of 15 becomes 230.
        if (resource == TagEnum::RUBIES) {
            content = ec.pm ? ec.pm->sm.GetCurrencyPending(resource) : 0;
            if (isWarLoot)
                capacity = engine::RoundTowardZero(
                    static_cast<float>(capacity) *
                    static_cast<float>(100 + OwnerTotal(TagEnum::alliance_perk_war_rubies)) / 100);
        }
        const auto add = [&](InfoBarData row) {
            row.spriteId = ResourceRows::SpriteOf(resource);
            list.push_back(std::move(row));
        };
        if (capacity > 0) {
            add(ResourceRows::Capacity(CapacityText(), content, capacity));
            const int trees = ec.IsMill() ? OwnerTotal(TagEnum::TECH_FRUIT_TREE_MILL_BONUS) : 0;
            const int mines = ec.IsMarket() ? OwnerTotal(TagEnum::TECH_GOLD_MINE_MARKET_BONUS) : 0;
            // At most one of these two rows is added, and the trees go first.
            if (trees > 0)
                add(ResourceRows::Bonus("fruit_tree_gather_amount", trees));
            else if (mines > 0)
                add(ResourceRows::Bonus("gold_mine_gather_amount", mines));
        }
        // Stands outside the capacity check, so a resource without capacity can still show its VIP
        // row. The bonus is cut to a whole percent first, so 0.9 shows nothing.
        const int vip = engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(resource));
        if (vip >= 1) add(ResourceRows::Bonus("vip_bonus", vip));
    }
}

void ResourceContainerHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    if (!upgrade) return;
    for (const TagEnum resource : GetResourceTypes()) {
        const int capacity = ec.GetMaxResource(resource), increase = upgrade->GetNextLevelAmount(resource);
        // A resource that the next level introduces is kept: capacity 0 with an increase of 500
        // still gets a row.
        if (IsHidden(resource) || (capacity < 1 && increase < 1)) continue;
        list.push_back(
            ResourceRows::NextLevel(CapacityText(), capacity, upgrade->GetMaxLevelAmount(resource), increase));
        list.back().spriteId = ResourceRows::SpriteOf(resource);
    }
}

// --- its effect on mines and trees

void ResourceContainerHelper::Select() {
    // The same tech bonuses that add the gathering rows decide whether anything is highlighted.
    if (ec.IsMarket() && OwnerTotal(TagEnum::TECH_GOLD_MINE_MARKET_BONUS) > 0) {
        ShowBuffOn(TagEnum::GoldMine);
        ShowBuffOn(TagEnum::GoldMine2);
    } else if (ec.IsMill() && OwnerTotal(TagEnum::TECH_FRUIT_TREE_MILL_BONUS) > 0) {
        ShowBuffOn(TagEnum::fruit_tree);
    }
}

void ResourceContainerHelper::ShowBuffOn(TagEnum tag) {
    // The query is read to its end before any particle starts, so the second loop doesn't work on
    // a running query. Each Ref is checked again there.
    std::vector<engine::Ref<EntityController>> targets;
    for (const auto& target : TagQuery::All(tag)) targets.push_back(target);
    for (const auto& target : targets) {
        // A target without a display passes this check; only one that is hidden is skipped.
        if (!target || (target->display && target->display->IsHidden())) continue;
        if (!Util::AttackerRangeCheck(*target, ec, ec.GetRange())) continue;
        ParticleEffectsMgr::PlayBuffParticle(TagEnum::wonderBuff, *target);
        // Remembered only when a particle was started, so Unselect stops exactly those.
        m_buffedTargets.push_back(target);
    }
}

void ResourceContainerHelper::Unselect() {
    // The exchange empties the member before the loop, so a second Unselect finds nothing to stop.
    // Targets that are gone by then are skipped.
    for (const auto& target : std::exchange(m_buffedTargets, {}))
        if (target) ParticleEffectsMgr::StopLoopedParticle(TagEnum::wonderBuff, *target);
}

// --- battles

int* ResourceContainerHelper::Loot::Find(TagEnum resource) {
    // Points into the struct so that callers can change the amount in place. Null for a resource
    // that has no loot count, such as rubies, so the result must be checked.
    return resource == TagEnum::GOLD   ? &gold
           : resource == TagEnum::FOOD ? &food
           : resource == TagEnum::OIL  ? &oil
                                       : nullptr;
}

int ResourceContainerHelper::Loot::Of(TagEnum resource) const {
    // The pointer is only read here, so casting const away changes nothing.
    const int* amount = const_cast<Loot*>(this)->Find(resource);
    return amount ? *amount : 0;
}

void ResourceContainerHelper::InitLootable(TagEnum resource, int amount) {
    // Both counts start equal. Thefts lower only m_lootable, and the gap between the two is what
    // was taken.
    for (Loot* loot : {&m_lootable, &m_initialLootable})
        if (int* held = loot->Find(resource)) *held = amount;
}

void ResourceContainerHelper::StealResource(TagEnum resource, int amount) {
    if (int* held = m_lootable.Find(resource)) *held -= amount;
    // Runs even for a resource without a loot count. No lower limit is applied here to either
    // number, so the amount has to fit what is left.
    ec.GetStats().Update(resource, -amount);
}

REGISTER_HELPER(ResourceContainerHelper, ResourceContainerHelperConfig);

}  // namespace game
