/*
 * Reads the VIP levels and the looks of their bonuses from XML, and answers what the home player's
 * points are worth. The level is never stored: each question works it out anew from the current
 * points, so it follows them at once. The static methods go through VipLevels, which gives null
 * while the feature is off or no levels are loaded, and they then fall back to neutral values.
 */
#include "liveops/store/VipBonusConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

// The pointer belongs to the game config, so use it at once and don't keep it. Since the list
// isn't empty when it is given, callers may index the last level.
const VipBonusConfig* VipLevels() {
    const auto& config = Main::gameConfig().vipBonusConfig;
    return GlobalVars::vipBonusEnabled && config && !config->levels.empty() ? config.get() : nullptr;
}

int32_t VipPoints() {
    return Main::pm() ? Main::pm()->sm.vipData.GetPoints() : 0;
}

// The points that the next level takes; those of the last one when there is none.
int32_t PointsOfNextLevel(const VipBonusConfig& config) {
    // Below the first level, -1 + 1 gives index 0. At the top, the index is held at the last
    // level.
    const auto next = static_cast<size_t>(VipBonusConfig::CurrentLevel() + 1);
    return config.levels[std::min(next, config.levels.size() - 1)].points;
}

}  // namespace

VipBonusConfig VipBonusConfig::MakeConfig(const BXmlNode& node) {
    VipBonusConfig config;
    for (const BXmlNode& level : node.FindChild("levels").FindChildren("level")) {
        // The order in the XML becomes the level's index. The reference stays valid because the
        // levels don't grow again until the next round.
        Level& added = config.levels.emplace_back(Level{.points = Util::BXmlInt(level, "points", 0)});
        for (const BXmlNode& bonus : level.FindChildren("bonus"))
            added.bonuses.push_back({Util::BXmlTagEnumNoEdit(bonus, "tag"), Util::BXmlFloat(bonus, "amount", 0),
                                     Util::BXmlBool(bonus, "isPowerup", false)});
    }
    for (const BXmlNode& display : node.FindChild("displayConfigs").FindChildren("display"))
        config.displayConfigs.push_back({Util::BXmlTagEnumNoEdit(display, "tag"), Util::BXmlString(display, "icon", ""),
                                         Util::BXmlLocID(display, "text", "textID", true)});
    return config;
}

const VipBonusConfig::Display* VipBonusConfig::FindDisplay(TagEnum bonus) const {
    const auto found = std::ranges::find(displayConfigs, bonus, &Display::tag);
    return found == displayConfigs.end() ? nullptr : &*found;
}

int32_t VipBonusConfig::LevelAt(int32_t points) const {
    // Expects the levels in rising order of points, as it stops at the first one out of reach.
    // With levels at 100 and 500, 99 points give -1, 100 give 0 and 500 give 1.
    int32_t level = -1;
    while (level + 1 < std::ssize(levels) && points >= levels[static_cast<size_t>(level + 1)].points) ++level;
    return level;
}

// Amounts of several levels aren't added up: the highest level that names the bonus decides. If
// level 0 gives 5 and level 2 gives 10, the answer is 5 at level 1 and 10 at level 2. The level
// must be below the number of levels; -1 skips the loop.
float VipBonusConfig::GetBonusUpTo(TagEnum bonus, int32_t level) const {
    for (; level >= 0; --level)
        for (const Bonus& known : levels[static_cast<size_t>(level)].bonuses)
            if (known.tag == bonus) return known.amount;
    return 0;
}

std::string VipBonusConfig::Display::GetText(float amount) const {
    return TextFormat::Format(LocMgr::Get(textID), NumberToText(amount));
}

int32_t VipBonusConfig::CurrentLevel() {
    const VipBonusConfig* config = VipLevels();
    if (!config) return -1;
    return config->LevelAt(VipPoints());
}

float VipBonusConfig::Progress() {
    const VipBonusConfig* config = VipLevels();
    if (!config) return 0;
    const int32_t level = CurrentLevel();
    const int32_t from = level < 0 ? 0 : config->levels[static_cast<size_t>(level)].points;
    const int32_t to = PointsOfNextLevel(*config);
    // At the last level both ends are the same, which counts as full and avoids a division by
    // zero. With levels at 100 and 500, 200 points give (200 - 100) / (500 - 100) = 0.25.
    return to <= from ? 1 : static_cast<float>(VipPoints() - from) / static_cast<float>(to - from);
}

std::string VipBonusConfig::ProgressDisplay() {
    const VipBonusConfig* config = VipLevels();
    return config ? NumericFormatter::ToDelimitedString(VipPoints()) + "/" +
                        NumericFormatter::ToDelimitedString(PointsOfNextLevel(*config))
                  : "0/0";
}

float VipBonusConfig::GetLevelBonus(TagEnum stat) {
    const VipBonusConfig* config = VipLevels();
    return config ? config->GetBonusUpTo(stat, CurrentLevel()) : 0;
}

}  // namespace game
