/*
 * Reads boost effects from XML or server records and computes the amount in force. The amount is
 * either grown by the player's age or raised by coalition bonuses; each method starts from the
 * stored amount, so the two don't combine. Equality and hash share one list of fields.
 */
#include "world/boosts/BoostEffectConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/FindConfig.h"
#include "core/io/JsonValue.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"

namespace game {
namespace {

int32_t RaiseEffectAmount(int32_t amount, int64_t bonus) {
    // A bonus of 0 or less leaves the amount alone, so a negative total can't reduce it. A bonus
    // of 25 turns 10 into 12.5, cut to 12.
    if (bonus < 1) return amount;
    return engine::RoundTowardZero(static_cast<float>(bonus + 100) / 100.0f * static_cast<float>(amount));
}

// Both operator== and GetHashCode go through this list, which keeps equal effects at equal hashes.
// A field that should count has to be added here; growth is not among them.
std::array<int32_t, 7> ComparedEffectFields(const BoostEffectConfig& effect) {
    return {static_cast<int32_t>(effect.type),
            effect.isPercent,
            effect.shouldShow,
            effect.isUiNegative,
            effect.amount,
            effect.min,
            effect.max};
}

}  // namespace

BoostEffectConfig BoostEffectConfig::GetByXml(const BXmlNode& node) {
    BoostEffectConfig effect;
    effect.type = Util::BXmlTagEnumNoEdit(node, "type");
    effect.amount = Util::BXmlInt(node, "amount", 0);
    effect.growth = Util::BXmlFloat(node, "growth", 1);
    effect.min = Util::BXmlInt(node, "min", 0);
    effect.max = Util::BXmlInt(node, "max", 0);
    // Here a missing isPercent or shouldShow means true, unlike the defaults of the struct.
    effect.isPercent = Util::BXmlBool(node, "isPercent", true);
    effect.effectSpriteID = Util::BXmlString(node, "effectSpriteID", "icon_action_boost_amount");
    effect.effectTitle = Util::BXmlString(node, "effectTitle", "action_sub_boost_amount");
    effect.effectDesc = Util::BXmlString(node, "effectDesc", "");
    effect.shouldShow = Util::BXmlBool(node, "shouldShow", true);
    effect.isUiNegative = Util::BXmlBool(node, "isUiNegative", false);
    return effect;
}

std::vector<BoostEffectConfig> BoostEffectConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<BoostEffectConfig>(nodes);
}

BoostEffectConfig BoostEffectConfig::GetByServer(const JsonValue& record) {
    // Fields that the record doesn't set keep the struct's defaults: growth stays 1, so age
    // doesn't change the amount, and shouldShow stays false.
    BoostEffectConfig effect;
    effect.fromServer = true;
    effect.type = Tag::GetTagFromString(record["type"].ToText());
    effect.effectTitle = record["title"].ToText();
    effect.amount = record["amount"].ToInt();
    effect.isPercent = record["isPercent"].ToBool();
    // The range may come under either of two names; minRange and maxRange are used when min or max
    // gives no number.
    effect.min = record["min"].ToInt(record["minRange"].ToInt());
    effect.max = record["max"].ToInt(record["maxRange"].ToInt());
    return effect;
}

std::vector<BoostEffectConfig> BoostEffectConfig::GetManyByServer(const JsonValue& records) {
    std::vector<BoostEffectConfig> effects;
    for (const JsonValue& record : records.Items()) effects.push_back(GetByServer(record));
    return effects;
}

bool BoostEffectConfig::operator==(const BoostEffectConfig& other) const {
    return ComparedEffectFields(*this) == ComparedEffectFields(other);
}

uint32_t BoostEffectConfig::GetHashCode() const {
    uint32_t hash = 0;
    // Multiplication binds tighter than ^, so each step mixes a field into the multiplied hash and
    // the order matters. Unsigned arithmetic wraps without undefined behaviour.
    for (const int32_t field : ComparedEffectFields(*this)) hash = hash * 397 ^ static_cast<uint32_t>(field);
    return hash;
}

int32_t BoostEffectConfig::GetAmountOfAge(const PlayerModel* player) const {
    if (!player || growth == 1) return amount;
    auto value = static_cast<float>(amount);
    // Starts at 1, so the first age keeps the amount. With 10, a growth of 1.5 and age 3 it gives
    // 22.5, cut to 22 once at the end so that fractions carry between ages.
    for (int32_t age = 1; age < player->GetAge(); ++age) value *= growth;
    return engine::RoundTowardZero(value);
}

int32_t BoostEffectConfig::GetCoalitionBoostedAmount(const PlayerModel& player) const {
    // Both bonuses are added before the one raise, in 64 bits so that the sum can't overflow: 10
    // and 15 act as 25 percent.
    return RaiseEffectAmount(amount, int64_t{player.GetTotalStat(TagEnum::TECH_COALITION_POWER_BONUS)} +
                                         player.GetTotalStat(TagEnum::coalition_training_boost));
}

int32_t BoostEffectConfig::GetCoalitionBoostedAmountForBadGuys(bool hasParliament) const {
    // Without a parliament the bonus is 0 and the amount comes back unchanged.
    return RaiseEffectAmount(amount,
                             hasParliament ? WorldWarMgr::GetBadLawBonus(TagEnum::coalition_training_boost) : 0);
}

}  // namespace game
