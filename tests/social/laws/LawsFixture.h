/*
 * Holds a small law configuration as XML text and parses it into the object that the game's law
 * code reads. Point costs are steps, not totals: the food law reaches its levels at 100, then 100
 * + 200 = 300, then 600 points. Expected numbers in the law tests follow from this text, so a
 * changed cost, effect or prerequisite changes them as well. The chances of the contribution
 * multipliers add up to 100.
 */
#pragma once

#include <memory>
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "social/laws/AllianceLawConfig.h"

namespace game {

// A small set of laws: EDUCATION_GOLD_BUDGET needs two others.
constexpr const char* SAMPLE_LAWS = R"(<root>
<allianceLaws><branch id="EDUCATION"><laws>
  <law id="EDUCATION_FOOD_BUDGET" resource="FOOD"><levels>
    <level pointCostDelta="100"><effect type="food_budget_reduction" amount="5"/><effect type="TEMPLE_DEFENSE" amount="10"/></level>
    <level pointCostDelta="200"><effect type="food_budget_reduction" amount="8"/></level>
    <level pointCostDelta="300"><effect type="gold_budget_reduction" amount="2"/></level></levels></law>
  <law id="EDUCATION_OIL_BUDGET" resource="OIL"><levels><level pointCostDelta="10"/></levels></law>
  <law id="EDUCATION_GOLD_BUDGET" resource="GOLD">
    <prereqs><prereq id="EDUCATION_FOOD_BUDGET" level="1"/><prereq id="EDUCATION_OIL_BUDGET" level="1"/></prereqs>
    <levels><level pointCostDelta="10"/></levels></law>
  <law id="EDUCATION_TIMETABLE"/>
</laws></branch></allianceLaws>
<allianceLawConstants>
  <dailyContributionCosts>
    <cost contributionNum="1" isPercentage="1" amount="2.5"><overrideCost resource="OIL" amount="4"/></cost>
    <cost contributionNum="3" isPercentage="1" amount="5"/>
    <cost contributionNum="10" type="GEMS" amount="25"/></dailyContributionCosts>
  <contributionMultipliers><parliamentLevel>
    <multiplier amount="1" percentChance="60"/><multiplier amount="2" percentChance="20"/>
    <multiplier amount="3" percentChance="10"/><multiplier amount="10" percentChance="7"/>
    <multiplier amount="20" percentChance="3"/></parliamentLevel></contributionMultipliers>
  <maxContributions><maxContribution age="IRON" food="50000" gold="50000" oil="1000"/></maxContributions>
  <speedupAssistCost><cost resource="FOOD" amount="60"/><cost resource="OIL" amount="10"/></speedupAssistCost>
</allianceLawConstants></root>)";

// The text is parsed by pugixml first and then loaded into the game's own document type, whose
// nodes GetByXml takes. The sample has no allianceLawLayout, so the third lookup finds no element.
// The caller gets shared ownership and can put the result straight into the game's configuration.
inline std::shared_ptr<const AllianceLawDataConfig> ReadSampleLaws() {
    pugi::xml_document source;
    source.load_string(SAMPLE_LAWS);
    BXmlDocument document;
    document.Load(source);
    const BXmlNode root = document.Root();
    return std::make_shared<AllianceLawDataConfig>(AllianceLawDataConfig::GetByXml(
        root.FindChild("allianceLaws"), root.FindChild("allianceLawConstants"), root.FindChild("allianceLawLayout")));
}

}  // namespace game
