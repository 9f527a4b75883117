/*
 * Brings a player's stored stats into the form the rest of the code works with. FTUE stats get a
 * store of their own: ConvertFtueStats copies them there and RemoveFtueStatsFromRegularStats drops
 * the originals, so the copy has to come first or the marks are lost. ValidatePlayerModel zeroes
 * stats that the config hands out as bonuses. The two loaders take gems and purchase stats from
 * JSON and return false when its shape is wrong.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "config/settings/GuideSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityConfig.h"

// Migrates records of older clients to the current form.
namespace game {

void ClientModel::ConvertFtueStats() {
    // The amount isn't carried over: a stat of 3 leads to the same single AddFtueStat call as a
    // stat of 1.
    for (const TagEnum stat : GlobalVars::FtueStats)
        if (m_stats.Get(stat) > 0) m_ftueStats.AddFtueStat(stat);
    if (Main::IsOnHomeBlob()) Main::SavePlayerModel();
}

void ClientModel::RemoveFtueStatsFromRegularStats() {
    // Unlike the conversion, which merely goes unsaved elsewhere, the removal doesn't happen at
    // all away from the home blob.
    if (!Main::IsOnHomeBlob()) return;
    for (const TagEnum stat : GlobalVars::FtueStats) m_stats.RemoveFtueStat(stat);
    Main::SavePlayerModel();
}

// Some stats may only come from bonuses, so their stored values are cleared.
void ClientModel::ValidatePlayerModel() {
    const auto clear = [this](TagEnum stat) {
        if (m_stats.Get(stat) != 0) m_stats.Set(stat, 0);
    };
    // XP is spared because SimAdd puts earned XP into the same stat, and clearing it would wipe
    // that out.
    for (const auto& [id, tech] : Main::gameConfig().techs)
        for (const DeltaConfig& delta : tech->nonPersistentDeltas)
            if (delta.tag != TagEnum::XP) clear(delta.tag);
    for (const TagEnum blessing : GlobalVars::blessings) {
        const EntityConfig* definition = EntityConfig::Get(blessing);
        if (!definition || !definition->boostHelperConfig) continue;
        for (const BoostEffectConfig& effect : definition->boostHelperConfig->GetEffects(1)) clear(effect.type);
    }
    for (const TagEnum wonder : GlobalVars::wonders) {
        const EntityConfig* definition = EntityConfig::Get(wonder);
        if (!definition || !definition->wonderHelperConfig) continue;
        if (const auto* bonuses = definition->wonderHelperConfig->wonderBonuses.Find(TagEnum::wonder_player_stat))
            for (const WonderBonus& bonus : *bonuses) clear(bonus.key);
    }
}

bool ClientModel::LoadLegacyInventory(const JsonValue& items) {
    if (!items.IsList()) return false;
    for (const JsonValue& item : items.Items()) {
        if (!item.Has("type")) return false;
        // Other kinds are skipped before their quantity is looked at, so only a gems item can fail
        // on a bad number.
        if (Tag::GetTagFromString(item["type"].ToText(), true) != TagEnum::GEMS) continue;
        const std::string* quantity = item["quantity"].AsText();
        const auto crowns = quantity ? ParseNumber<int32_t>(*quantity) : std::nullopt;
        if (!crowns) return false;
        SimAdd(TagEnum::GEMS, *crowns);
    }
    return true;
}

bool ClientModel::LoadPurchaseData(const JsonValue& data) {
    const JsonValue& stats = data["stats"];
    if (!data.IsMap() || !(stats.IsNull() || stats.IsMap())) return false;
    for (const TagEnum stat : {TagEnum::GEMS, TagEnum::STAT_STARTER_PACK_PURCHASED}) {
        const JsonValue& amount = stats[Tag::GetStringFromTag(stat)];
        // Set replaces the amount, where LoadLegacyInventory adds to it, so loading the same data
        // twice changes nothing more.
        if (amount.IsInteger()) m_stats.Set(stat, amount.ToInt());
    }
    return true;
}

}  // namespace game
