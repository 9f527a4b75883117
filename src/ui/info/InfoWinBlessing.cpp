/*
 * Chooses the texts and stat rows for a blessing tag or a law and passes them to the window's
 * shared drawing methods. In SetBlessing, two bonus tags take their texts from fixed ids and their
 * rows from builders of their own, while other tags use the general names and BoostRows.
 * SetAllianceLaw makes one row per level and puts them in the dynamic panel instead of the stat
 * panel.
 */
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "social/laws/AllianceLawConfig.h"
#include "ui/info/InfoWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostRows.h"
#include "world/rules/UtilNames.h"

// The pages of a blessing, of the two bonuses that are listed like blessings, and of an alliance law.
namespace game {

void InfoWinController::SetBlessing(TagEnum blessing, int level, bool showBlessingBonus) {
    // One id gives both texts: the title is "action_sub_german_bonus", the description the same
    // with "_description" added.
    const auto showBonus = [&](const std::string& id) {
        ShowItem(blessing, MiscMessageMgr::GetWithLoc(id), MiscMessageMgr::GetWithLoc(id + "_description"),
                 ToText(blessing));
    };
    if (blessing == TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED) {
        showBonus("action_sub_german_bonus");
        BuildTeutonicFuryInfoBar();
    } else if (blessing == TagEnum::PEACE_TREATY_CANCEL_ATTACK_BONUS) {
        showBonus("action_sub_broken_peace_treaty_bonus");
        BuildBrokenPeaceTreatyInfoBar();
    } else {
        ShowItem(blessing, Util::GetDisplayName(blessing), Util::GetDescription(blessing), ToText(blessing));
        ShowStats(BoostRows::OfKind(blessing, level, showBlessingBonus));
    }
}

void InfoWinController::BuildBrokenPeaceTreatyInfoBar() {
    // Only the upper end comes from the settings. A maximum printed as "25%" gives "~ 1-25%".
    const std::string range = "~ 1-" + NumericFormatter::ToPercentString(GlobalVars::peaceTreatyCancelBonusMax);
    Rows rows;
    AddInfoBar(rows, MiscMessageMgr::GetWithLoc("action_sub_broken_peace_treaty_attack_bonus"),
               Extensions::Colorized(range, UIMarkup::bonusColor), "icon_action_dps");
    ShowStats(rows);
}

// The levels that the alliance has reached are coloured.
void InfoWinController::SetAllianceLaw(int lawId, int currentLevel) {
    const AllianceLawConfig& law = AllianceLawDataConfig::Current().GetLawConfig(static_cast<AllianceLaw>(lawId));
    // Leaves before anything is drawn. Close may lead back to an earlier page instead of closing
    // the window.
    if (law.IsNull()) return Close();
    ShowItem(TagEnum::NULL_TAG, law.GetDisplayName(), law.GetDescription(), law.GetSpriteId());
    Rows rows;
    for (int level = 1; level <= law.GetMaxLevel(); ++level) {
        const std::string effect = law.GetLevelDescription(level);
        // With currentLevel 2 of 5, rows 1 and 2 are coloured. preserveColors stops DrawChange
        // from setting the title label's own colour.
        AddInfoBar(rows, MiscMessageMgr::GetWithLoc("mastery_node_branch_level_label", level),
                   level <= currentLevel ? Extensions::Colorized(effect, UIMarkup::bonusColor) : effect, {})
            .preserveColors = true;
    }
    // Hides the other panels first; BuildInfoBars then turns on dynamicPanel. The reverse order
    // would hide the new rows.
    ResetInfoBars();
    BuildInfoBars(*dynamicPanel, *dynamicTable, *dynamicInfoBar, rows);
}

}  // namespace game
