/*
 * Turns the XML of a wonder's powers into plain values and works out how much a power gives to a
 * certain player. Attributes are read with a default, and lists by age get one entry per age. An
 * amount is found in two steps: the base for the player's age, then the technology's share if the
 * player has its stat. Amounts aren't cached, so a change of age or technology shows in the next
 * call.
 */
#include "progression/wonders/WonderBonus.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "content/texts/LocMgr.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

// Reads the "config" children, each of which is about one age. None for a missing node.
template <class Value, class Reader>
std::vector<Value> ReadByAge(const BXmlNode& node, const Reader& read) {
    std::vector<Value> values;
    for (const BXmlNode& config : node.FindChildren("config")) {
        // Sized only once a child is found, so a node without any gives an empty list. Ages that
        // no child names keep 0 or an empty text, and if two children name the same age, the later
        // one wins.
        values.resize(static_cast<size_t>(std::max(GlobalVars::NUM_AGES, 0)));
        // A negative age turns into a huge unsigned number, so the upper bound below refuses it.
        const auto age = static_cast<size_t>(Util::BXmlInt(config, "age", 0));
        if (age >= 1 && age <= values.size())
            values[age - 1] = read(config);
        else
            DBG::Log("A wonder's power names the age {0}; expected 1 to {1}.", DBG::ERROR, DBG::World, age,
                     values.size());
    }
    return values;
}

}  // namespace

WonderChest WonderChest::GetByXml(const BXmlNode& node) {
    WonderChest chest;
    chest.boxTitleID = Util::BXmlLocID(node, "boxTitle", "boxTitleID", true);
    chest.boxBaseSprite = Util::BXmlString(node, "boxBaseSprite", "");
    chest.boxTopOpen = Util::BXmlString(node, "boxTopOpen", "");
    chest.boxTopClosed = Util::BXmlString(node, "boxTopClosed", "");
    chest.lootTable = Util::BXmlString(node, "lootTable", "");
    chest.lootTablesByAge = ReadByAge<std::string>(node.FindChild("lootTablesByAge"), [](const BXmlNode& config) {
        return Util::BXmlString(config, "lootTable", "");
    });
    return chest;
}

std::string WonderChest::GetBoxTitle() const {
    return LocMgr::Get(boxTitleID);
}

const std::string& WonderChest::GetLootTable(int32_t age) const {
    // Age 0 wraps to the largest index and fails the size check, which leaves lootTable. The
    // result refers to a member, so it must not outlive the chest.
    const auto index = static_cast<size_t>(age - 1);
    return lootTable.empty() && index < lootTablesByAge.size() ? lootTablesByAge[index] : lootTable;
}

WonderBonus WonderBonus::GetByXml(const BXmlNode& node) {
    WonderBonus bonus;
    bonus.bonusType = Util::BXmlTagEnumNoEdit(node, "bonusType");
    bonus.key = Util::BXmlTagEnum(node, "key", TagEnum::NULL_TAG);
    bonus.amount = Util::BXmlInt(node, "amount", 0);
    bonus.amountsByAge = ReadByAge<int32_t>(node.FindChild("amountsByAge"),
                                            [](const BXmlNode& config) { return Util::BXmlInt(config, "amount", 0); });
    bonus.rewardType = Util::BXmlTagEnum(node, "rewardType", TagEnum::NULL_TAG);
    bonus.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    bonus.infoTextOverrideID = Util::BXmlLocID(node, "infoTextOverride", "infoTextOverrideID", true);
    bonus.infoSprite = Util::BXmlString(node, "infoSprite", "");
    bonus.isMax = Util::BXmlBool(node, "isMax", false);
    bonus.isPercent = Util::BXmlBool(node, "isPercent", true);
    bonus.techBonusType = Util::BXmlTagEnum(node, "techBonusType", TagEnum::NULL_TAG);
    bonus.techBonusAmount = Util::BXmlInt(node, "techBonusAmount", 0);
    bonus.techBonusIsMultiplier = Util::BXmlBool(node, "techBonusIsMultiplier", false);
    bonus.cooldownOverride = Util::BXmlInt(node, "cooldownOverride", 0);
    bonus.level = Util::BXmlInt(node, "level", 0);
    bonus.bonusMultiplier = Util::BXmlFloat(node, "bonusMultiplier", 0);
    bonus.rewardMin = Util::BXmlInt(node, "rewardMin", 0);
    bonus.rewardMax = Util::BXmlInt(node, "rewardMax", 0);
    bonus.wonderChest = WonderChest::GetByXml(node.FindChild("wonderChest"));
    return bonus;
}

int32_t WonderBonus::GetAmountOfAge(const PlayerModel& player) const {
    // With amount 5 and amountsByAge {0, 8, 0}, age 2 gives 8, while ages 1 and 3 give 5.
    const auto index = static_cast<size_t>(player.GetAge() - 1);
    return index < amountsByAge.size() && amountsByAge[index] >= 1 ? amountsByAge[index] : amount;
}

bool WonderBonus::HasTechModifier(const PlayerModel& player) const {
    return player.GetTotalStat(techBonusType) > 0;
}

bool WonderBonus::IsRaisedByTech(const PlayerModel& player) const {
    // A technology amount of 0 or less changes nothing, even when the player has the stat.
    return techBonusAmount >= 1 && HasTechModifier(player);
}

int32_t WonderBonus::GetAmountWithTechModifier(const PlayerModel& player) const {
    const int32_t base = GetAmountOfAge(player);
    if (!IsRaisedByTech(player)) return base;
    if (!techBonusIsMultiplier) return base + techBonusAmount;
    // A base of 15 with a technology amount of 10 becomes 15 * 110 / 100 = 16.5, cut to 16.
    return engine::RoundTowardZero(static_cast<float>(base) * static_cast<float>(techBonusAmount + 100) / 100.0f);
}

int32_t WonderBonus::GetAmountOfModifier(const PlayerModel& player) const {
    if (!IsRaisedByTech(player)) return 0;
    if (!techBonusIsMultiplier) return techBonusAmount;
    // Widened to 64 bits so that the product can't overflow. For a base of 15 and 10 percent the
    // share is 16 - 15 = 1.
    const int64_t base = GetAmountOfAge(player);
    return static_cast<int32_t>(base * (techBonusAmount + 100) / 100 - base);
}

}  // namespace game
