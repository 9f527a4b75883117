/*
 * Writes the player's totals of gold, food, oil and crowns into their labels whenever UpdateUI is
 * called; it doesn't follow later changes by itself.
 */
#include "progression/research/windows/ResourceBar.h"

#include "app/Main.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {

namespace {

const engine::TemplateComponent<ResourceBar> s_resourceBar("ResourceBar");

}  // namespace

void ResourceBar::UpdateUI() {
    const std::pair<engine::Label*, TagEnum> counters[] = {
        {m_gold, TagEnum::GOLD}, {m_food, TagEnum::FOOD}, {m_oil, TagEnum::OIL}, {m_crowns, TagEnum::GEMS}};
    for (const auto& [label, resource] : counters)
        label->SetText(NumericFormatter::ToDelimitedString(Main::pm()->GetTotalStat(resource)));
    // The oil label is filled either way; only its counter as a whole is hidden.
    m_oilCounter->SetActive(Util::ShouldShowOil(true));
}

}  // namespace game
