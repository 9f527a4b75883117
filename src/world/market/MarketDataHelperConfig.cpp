/*
 * Translates one UpgradeConfig into the figures the market shows: cost, citizens, build time and
 * speed-up. SetConfig supplies the level; until then, or after a null one, the figures are zero
 * and the cost type is NULL_TAG. The cost getters go through Cost, which takes the first
 * persistent cost delta and disregards further ones.
 */
#include "world/market/MarketDataHelperConfig.h"

#include "config/settings/CitySettings.h"
#include "engine/Math.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {

void MarketDataHelperConfig::SetConfig(std::shared_ptr<const UpgradeConfig> config) {
    m_config = std::move(config);
}

const DeltaConfig* MarketDataHelperConfig::Cost() const {
    return m_config && !m_config->persistentCostDeltas.empty() ? &m_config->persistentCostDeltas.front() : nullptr;
}

int MarketDataHelperConfig::GetNumRequiredCitizens() const {
    return m_config ? m_config->numCitizens : 0;
}

int MarketDataHelperConfig::GetOverrideNumCitizens() const {
    return m_config ? m_config->overrideNumCitizens : 0;
}

TagEnum MarketDataHelperConfig::GetCostType() const {
    return Cost() ? Cost()->tag : TagEnum::NULL_TAG;
}

// The level's time is in minutes: 2.5 becomes 150 seconds.
float MarketDataHelperConfig::GetBuildTime() const {
    return m_config ? m_config->time() * 60.0f : 0;
}

// A time scale of 1.25 gives 25, and one of 1 gives 0.
int MarketDataHelperConfig::GetPercentFaster() const {
    return m_config ? engine::RoundTowardZero((m_config->timeScale() - 1.0) * 100.0) : 0;
}

int MarketDataHelperConfig::GetCostAmount() const {
    return Cost() ? Cost()->GetAmount() : 0;
}

int MarketDataHelperConfig::GetOriginalCostAmount() const {
    return Cost() ? Cost()->GetOriginalAmount() : 0;
}

int MarketDataHelperConfig::GetCostPercentDiscount() const {
    return Cost() && GlobalVars::TimeCitizenConfigEnabled ? Cost()->GetAmountPercentDiscount() : 0;
}

}  // namespace game
