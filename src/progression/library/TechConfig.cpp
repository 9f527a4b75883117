/*
 * Reads technologies from the configuration's XML and works out their texts, research time and
 * price for the home player. GetManyByXml builds the table that Get and TryGet later search in the
 * configuration in use. The records themselves are constant; time and price are computed anew on
 * each call from the player's current stats and artifact bonuses. The price takes two steps, with
 * GetDiscount adding up the percentages and GetCostWithBonus limiting the sum and applying it.
 */
#include "progression/library/TechConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/bxml/AttributeTable.h"
#include "config/settings/ArmySettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {

namespace {

constexpr AttributeRow<TechConfig> TECH_ATTRIBUTES[] = {
    {"id", &TechConfig::id},
    {"displayName", &TechConfig::displayName},
    {"time", &TechConfig::time},
    {"validateMarbleBags", &TechConfig::validateMarbleBags},
    {"troopType", &TechConfig::troopType, AttributeForms::EXACT},
    {"decoyType", &TechConfig::decoyType, AttributeForms::EXACT},
    {"isCapstone", &TechConfig::isCapstone},
};

// Matched against the first character of the id, so "ep_farming_a" gets the economic discount. An
// id that starts with another letter gets none of these.
constexpr std::pair<char, TagEnum> TECH_DISCOUNT_BY_LETTER[] = {
    {'d', TagEnum::TECH_DEFENSIVE_TECH_COST},
    {'m', TagEnum::TECH_ARMY_TECH_COST},
    {'e', TagEnum::TECH_ECONOMIC_TECH_COST},
};

constexpr std::pair<TagEnum, TagEnum> TECH_DISCOUNT_BY_RESOURCE[] = {
    {TagEnum::GOLD, TagEnum::artifactMod_ResourceRefund_LibraryGold},
    {TagEnum::FOOD, TagEnum::artifactMod_ResourceRefund_LibraryFood},
    {TagEnum::OIL, TagEnum::artifactMod_ResourceRefund_LibraryOil},
};

// Functions that return the level of defenders, which depends on the best building that sends them.
constexpr std::pair<TagEnum, int (*)()> TECH_DEFENDER_LEVELS[] = {
    {TagEnum::defender_soldier, Util::GetHighestGarrisonDefenderLevel},
    {TagEnum::defender_cavalry, Util::GetHighestForestDefenderLevel},
    {TagEnum::defender_heavytank, Util::GetHighestHeavyTankDefenderLevel},
    {TagEnum::defender_unique_soldier, Util::GetHighestUniqueUnitDefenderLevel},
    {TagEnum::defender_unique_archer, Util::GetHighestUniqueUnitDefenderLevel},
    {TagEnum::defender_unique_cavalry, Util::GetHighestUniqueUnitDefenderLevel},
};

// Needs the home player's model to be present, as do the time and price methods that call it.
float TechStat(TagEnum stat) {
    return static_cast<float>(Main::pm()->GetTotalStat(stat));
}

std::string TroopNameInTech(TagEnum troop) {
    if (ToText(troop).find("defender_") == std::string::npos) return TroopConfig::GetDisplayName(troop);
    // The general unique unit is replaced by the nation's own defender before the search, because
    // the table has rows only for the specific units.
    if (troop == TagEnum::defender_unique_unit) troop = NationConfig::GetUniqueDefender(Main::pm()->GetNation());
    // These names depend on a level, so the function of the matching row is called for the current
    // one. A defender without a row is logged and gets an empty name, except for the mercenary
    // tank handled below.
    for (const auto& [defender, level] : TECH_DEFENDER_LEVELS)
        if (defender == troop) return TroopConfig::GetDisplayName(troop, level());
    if (troop == TagEnum::defender_merc_industrial_heavytank) return TroopConfig::GetDisplayName(troop);
    DBG::Log("Unsupported defender type in TechConfig description" + ToText(troop), DBG::ERROR);
    return {};
}

}  // namespace

// The table is keyed by each technology's own id and holds constant shared objects, so readers
// can't change a technology through it.
TechConfig::Table TechConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Table techs;
    for (const BXmlNode& node : nodes) {
        auto tech = std::make_shared<const TechConfig>(GetByXml(node));
        techs.Set(tech->id, tech);
    }
    return techs;
}

TechConfig TechConfig::GetByXml(const BXmlNode& node) {
    TechConfig tech;
    ReadAttributes<TechConfig>(node, tech, TECH_ATTRIBUTES);
    tech.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    tech.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    tech.flavorTextID = Util::BXmlLocID(node, "flavorText", "flavorTextID", true);
    // The order in the XML is kept, and it matters: GetLevelReq takes the first LEVEL requirement.
    for (const BXmlNode& needed : node.FindChild("requirements").FindChildren("requirement"))
        tech.requirements.push_back({Util::BXmlString(needed, "type", ""), Util::BXmlString(needed, "value", "")});
    tech.costDeltas = DeltaConfig::GetManyByXml(node.FindChild("persistentCostDeltas").FindChildren("delta"));
    tech.nonPersistentDeltas =
        DeltaConfig::GetManyByXml(node.FindChild("nonPersistentPlayerDeltas").FindChildren("delta"));
    return tech;
}

const TechConfig& TechConfig::Get(const std::string& id) {
    return *Main::gameConfig().techs.At(id);
}

// The table keeps ownership of the technology, so the pointer mustn't be deleted or outlive its
// entry.
const TechConfig* TechConfig::TryGet(const std::string& id) {
    const auto* tech = Main::gameConfig().techs.Find(id);
    return tech ? tech->get() : nullptr;
}

std::string TechConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

std::string TechConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

std::string TechConfig::GetFlavorText() const {
    return LocMgr::Get(flavorTextID);
}

std::string TechConfig::GetFormattedDescriptionText() const {
    return FormatDescription(GetDescription(), nonPersistentDeltas, troopType);
}

std::string TechConfig::FormatDescription(const std::string& description, const std::vector<DeltaConfig>& deltas,
                                          TagEnum troopType) {
    // With fewer than two deltas there is no second amount to insert, and the description is
    // returned with its placeholders untouched.
    if (deltas.size() < 2) return description;
    const int32_t amount = deltas[1].GetAmount();
    // Without a troop the amount is inserted as delimited text. With one, the plain number and the
    // troop's name are handed to the formatter.
    if (troopType == TagEnum::NULL_TAG)
        return TextFormat::Format(description, NumericFormatter::ToDelimitedString(amount));
    return TextFormat::Format(description, amount, TroopNameInTech(troopType));
}

// Several deltas of the same stat add up: 5 and 10 give 15. A stat that the technology doesn't
// touch gives 0.
int TechConfig::GetAmount(TagEnum tag) const {
    int amount = 0;
    for (const DeltaConfig& delta : nonPersistentDeltas)
        if (delta.tag == tag) amount += delta.GetAmount();
    return amount;
}

int32_t TechConfig::GetXP() const {
    int32_t xp = 0;
    for (const DeltaConfig& delta : nonPersistentDeltas)
        if (delta.tag == TagEnum::XP) xp = delta.GetAmount();
    return xp;
}

std::string TechConfig::GetXPText() const {
    return MiscMessageMgr::GetWithLoc("library_tech_XP", NumericFormatter::ToDelimitedString(GetXP()));
}

double TechConfig::GetTime(bool forceArtifactDiscount) const {
    const float artifacts = forceArtifactDiscount
                                ? TechStat(TagEnum::artifactMod_ResearchTime_Library)
                                : static_cast<float>(Main::pm()->GetArtifactBoostAmountsTouchingLibraryResearch(id));
    // The percentages are added before they are applied: 15 from technologies and 10 from
    // artifacts leave a share of 0.75, so 120 minutes become 90 and the result is 5400 seconds.
    // Discounts above 100 percent give 0, not a negative time.
    const float share = std::max(100 - (TechStat(TagEnum::TECH_TIME_DISCOUNT) + artifacts), 0.0f) / 100;
    return double{share * static_cast<float>(time)} * 60;
}

// All matching percentages are simply added. For an economic technology paid in gold, 5 general,
// 10 economic, 3 for all resources and 2 for gold make 20. The sum isn't limited here, so it can
// exceed what GetCostWithBonus applies.
std::pair<TagEnum, float> TechConfig::GetDiscount() const {
    if (costDeltas.empty()) throw InvalidOperationError("The technology " + id + " has no price");
    const TagEnum resource = costDeltas.front().tag;
    float percent = TechStat(TagEnum::TECH_COST_DISCOUNT);
    for (const auto& [letter, stat] : TECH_DISCOUNT_BY_LETTER)
        if (id.starts_with(letter)) percent += TechStat(stat);
    percent += TechStat(TagEnum::artifactMod_ResourceRefund_LibraryAll);
    for (const auto& [paidIn, stat] : TECH_DISCOUNT_BY_RESOURCE)
        if (paidIn == resource) percent += TechStat(stat);
    return {resource, percent};
}

std::pair<TagEnum, int32_t> TechConfig::GetCostWithBonus() const {
    const auto [resource, discount] = GetDiscount();
    // Keeps the discount between 0 and MAX_COST_DISCOUNT, so a negative sum can't raise the price.
    // Fractions are then dropped: 999 at 25 percent off is 749.25 and costs 749.
    const float share = (100 - std::max(std::min(discount, GlobalVars::MAX_COST_DISCOUNT), 0.0f)) / 100;
    return {resource, engine::RoundTowardZero(share * static_cast<float>(costDeltas.front().GetAmount()))};
}

}  // namespace game
