#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocStringConfig.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

constexpr std::string_view EXPERTISE_DAMAGE_TEMPLATE = "EXPERTISE_{0}_DAMAGE_BONUS";
constexpr std::string_view EXPERTISE_HP_TEMPLATE = "EXPERTISE_{0}_HP_BONUS";
constexpr std::string_view EXPERTISE_NATION_DAMAGE_TEMPLATE = "EXPERTISE_{0}_{1}_DAMAGE_BONUS";
constexpr std::string_view EXPERTISE_NATION_HP_TEMPLATE = "EXPERTISE_{0}_{1}_HP_BONUS";

TagEnum BuildExpertiseTag(TagEnum unitType, TagEnum nation, std::string_view general, std::string_view national) {
    const std::string unit = ToUpperLetters(ToText(unitType));
    return Tag::GetTagFromString(TextFormat::Format(nation == TagEnum::DEFAULT ? general : national, unit, nation));
}

}  // namespace

std::string Tag::GetTagDescription(TagEnum tag) {
    if (Util::IsEventTroopSpell(tag)) tag = Util::GetTroopSpellName(tag);  // all levels share one description
    const auto* description = Main::gameConfig().tagDescriptions.Find(tag);
    if (description && *description) return (*description)->GetText();
    DBG::Log("Missing tag description for tag: " + ToText(tag), DBG::ERROR);
    return {};
}

TagEnum Tag::BuildExpertiseDamageTag(TagEnum unitType, TagEnum nation) {
    return BuildExpertiseTag(unitType, nation, EXPERTISE_DAMAGE_TEMPLATE, EXPERTISE_NATION_DAMAGE_TEMPLATE);
}

TagEnum Tag::BuildExpertiseHPTag(TagEnum unitType, TagEnum nation) {
    return BuildExpertiseTag(unitType, nation, EXPERTISE_HP_TEMPLATE, EXPERTISE_NATION_HP_TEMPLATE);
}

}  // namespace game
