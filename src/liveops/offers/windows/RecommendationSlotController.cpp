/*
 * Fills a tile that suggests a next step, with a name, a picture and sometimes a level. Init
 * stores key and type, works out the level and hands over to the display that suits the type;
 * nearly everything ends in Show, which sets the labels. UpdateUI compares the stored level with
 * the present one and runs Init again when the player has moved on.
 */
#include "liveops/offers/windows/RecommendationSlotController.h"

#include <algorithm>

#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/RecommendationRules.h"
#include "player/nations/NationConfig.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/library/TechConfig.h"
#include "progression/university/MasterConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/rules/UtilUnlocks.h"

namespace game {
namespace {

const engine::TemplateComponent<RecommendationSlotController> s_recommendationSlot("RecommendationSlotController");

// For houses and land the suggestion is to get more of them, not a higher level.
bool HasLevel(TagEnum kind) {
    return kind != TagEnum::house && kind != TagEnum::forest_template;
}

int32_t GetLevel(SuggestedType type, TagEnum kind) {
    // Zero stands for "no level", so suggestions other than upgrades compare equal in UpdateUI and
    // aren't rebuilt because of it.
    if (type != SuggestedType::Upgrade || !HasLevel(kind)) return 0;
    if (Util::IsTroop(kind)) return RecommendationRules::GetTroopLevel(kind);
    if (Util::GetSpellConfig(kind)) return RecommendationRules::GetTacticLevel(kind);
    return RecommendationRules::GetBuildingLevel(kind);
}

}  // namespace

void RecommendationSlotController::Init(const std::string& key, SuggestedType type) {
    m_tag = key;
    m_suggestType = type;
    const TagEnum tag = Tag::GetTagFromString(key, true);
    // ShowUpgrade reads m_level, so it has to be set before the switch.
    m_level = GetLevel(type, tag);
    switch (type) {
        case SuggestedType::Upgrade:
            return ShowUpgrade(tag);
        case SuggestedType::Tech: {
            const TechConfig& tech = TechConfig::Get(key);
            // Without a picture Show leaves the icon alone, and the next line draws it.
            Show(tech.GetDisplayName(), {});
            return recommendationsIcon->ShowTech(Util::GetLibraryTechWithoutLevel(key), tech.isCapstone);
        }
        case SuggestedType::Treasure: {
            const std::string package = RecommendationRules::GetPackageOnSale(key);
            const bool isTreaty = key.find("treaty") != std::string::npos;
            // A treaty found on the market shows a general name, with its own name in the place of
            // the level. Otherwise the tile shows the package that is on sale for the key.
            if (const MarketItemConfig* treaty = isTreaty ? MarketItemConfig::GetByName(tag) : nullptr)
                return Show(MiscMessageMgr::GetWithLoc("market_treaty_name_display"), key, treaty->GetDisplayName());
            return Show(Util::GetDisplayName(Tag::GetTagFromString(package, true)), package);
        }
        case SuggestedType::Nation:
            return Show(NationConfig::GetDisplayName(tag), "market_revolution");
        case SuggestedType::Mastery: {
            const MasterConfig& master = *MasterConfig::Get(key);
            return Show(master.GetDisplayedName(), master.sprite);
        }
        default:
            Show(Util::GetDisplayName(tag), key);
    }
}

void RecommendationSlotController::ShowUpgrade(TagEnum kind) {
    // Troops get no level text, as name and picture are already chosen by level.
    if (Util::IsTroop(kind)) return Show(GetResearchedName(kind, m_level), GetResearchedPicture(kind, m_level));
    const std::string level = MiscMessageMgr::GetWithLoc("inventory_level_label", m_level);
    if (Util::GetSpellConfig(kind))
        return Show(GetResearchedName(kind, m_level), Util::GetSpellSpriteName(kind, m_level), level);
    Show(Util::GetDisplayName(kind), {}, HasLevel(kind) ? level : "");
    // Houses and land have level 0, but the icon is asked for level 1 at least.
    recommendationsIcon->ShowKind(kind, std::max(m_level, 1));
}

void RecommendationSlotController::Show(const std::string& name, const std::string& picture, const std::string& level) {
    recommendationsLabel->SetText(name);
    levelLabel->SetText(level);
    // An empty level hides its label, which matters when a tile is filled anew with another
    // suggestion.
    levelLabel->Object().SetActive(!level.empty());
    if (!picture.empty()) recommendationsIcon->ShowImage(picture);
}

void RecommendationSlotController::UpdateUI() {
    // A treasure is rebuilt each time, because its package on sale can change while its level
    // stays 0.
    if (m_suggestType == SuggestedType::Treasure ||
        GetLevel(m_suggestType, Tag::GetTagFromString(m_tag, true)) != m_level)
        Init(m_tag, m_suggestType);
}

}  // namespace game
