/*
 * Reads peace treaties from XML, finds them by id in the loaded configuration and puts them into
 * effect. Begin turns a treaty's length into an end time on the player's status, then passes that
 * on to the status query and the HUD.
 */
#include "progression/wonders/PeaceTreatyConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/rules/UtilLootBonuses.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "player/session/PlayerStatusModel.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"

namespace game {

PeaceTreatyConfig PeaceTreatyConfig::GetByXml(const BXmlNode& node) {
    PeaceTreatyConfig treaty;
    treaty.id = Util::BXmlTagEnumNoEdit(node, "id");
    treaty.length = Util::BXmlFloat(node, "length", 0);
    treaty.cooldown = Util::BXmlFloat(node, "cooldown", 0);
    treaty.costKey = Util::BXmlTagEnumNoEdit(node, "costKey");
    treaty.costAmount = Util::BXmlInt(node, "costAmount", 0);
    treaty.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    treaty.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    return treaty;
}

std::vector<PeaceTreatyConfig> PeaceTreatyConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<PeaceTreatyConfig>(nodes);
}

const PeaceTreatyConfig* PeaceTreatyConfig::Get(TagEnum id) {
    return FindConfig(Main::gameConfig().peaceTreaties, &PeaceTreatyConfig::id, id);
}

std::string PeaceTreatyConfig::GetTreatyName() const {
    return LocMgr::Get(displayNameID);
}

std::string PeaceTreatyConfig::GetTreatyDescription() const {
    return LocMgr::Get(descriptionID);
}

// The bonus is a percentage on top of the base length. A length of 8 hours is 28800 seconds; with
// a bonus of 20 it becomes 28800 * 120 / 100 = 34560.
double PeaceTreatyConfig::GetTreatyLength(const PlayerModel& player, bool useBonus) const {
    const double seconds = length * 3600.0f;
    return useBonus ? seconds * (Util::GetPeaceTreatyBonus(player) + 100) / 100 : seconds;
}

void PeaceTreatyConfig::Begin(const PlayerModel& player) const {
    PlayerStatusModel* status = Main::psm();
    if (!status) return;
    // The end is counted from now and replaces an earlier one, so time left on an old shield is
    // not added. Both fields are written before the update below, which takes the status as it
    // then stands.
    status->shieldEndTime = Main::getUnwarpedTime() + GetTreatyLength(player, true);
    status->shieldHidden = false;
    PlayerStatusQuery::Update(*status, {});
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->SetShieldEndTime(status->shieldEndTime);
}

}  // namespace game
