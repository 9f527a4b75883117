/*
 * Keeps a home filled with citizens while it stands and gives them up when it goes. SimTick calls
 * FillIfEmpty, which goes through GetCitizens: homeless citizens move in first, CreateNewCitizens
 * makes the rest, and the new ones alone are given to CitizenManager. m_citizens holds who lives
 * here, m_newCitizens who was created in the last filling. Once GetCitizensForTransfer has handed
 * the citizens to another home, this one no longer fills itself until Reset.
 */
#include "world/citizens/CitizenHomeHelper.h"

#include <utility>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/sprites/ConfigMgr.h"
#include "ui/hud/MainHud.h"
#include "world/citizens/CitizenHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

CitizenHomeHelperConfig::CitizenHomeHelperConfig(const BXmlNode& node)
    : citizenOverrideAmount(Util::BXmlInt(node, "citizenOverrideAmount", 0)) {}

// Clears this home's lists only; the pool behind CitizenManager has a Reset of its own.
void CitizenHomeHelper::Reset() {
    m_citizens.clear();
    m_newCitizens.clear();
    m_citizensBeingTransfered = false;
}

void CitizenHomeHelper::OnAddedToSimulation() {
    ec.UpdateDisplay();
    // The citizens appear in the first step, so their sprites are loaded now.
    for (const TagEnum gender : {TagEnum::Male, TagEnum::Female})
        EntityFactory::AllocateSpritePool(
            *ConfigMgr::GetCitizenSpriteConfig(gender, ec.GetAge(), ec.GetArtset(), TagEnum::walk, TagEnum::se), 1);
}

// The town hall takes its number from the player's stat, and a stat of 0 keeps it empty; without a
// player it is 0 too. Elsewhere an override of 3 gives 3, and an override of 0 gives the usual 2.
int CitizenHomeHelper::GetNumCitizensPerHome() const {
    if (ec.HasTag(TagEnum::town_hall)) return ec.pm ? ec.pm->GetTotalStat(TagEnum::TOWN_HALL_CITIZEN_BONUS) : 0;
    const int amount = ec.c->citizenHomeHelperConfig->citizenOverrideAmount;
    return amount >= 1 ? amount : CITIZENS_PER_HOME;
}

void CitizenHomeHelper::FillIfEmpty() {
    if (!m_citizens.empty() || m_citizensBeingTransfered || !ec.IsConstructed() || GetNumCitizensPerHome() < 1) return;
    // Rehomed citizens are in the pool already and would be listed twice, so only the new ones are
    // added.
    CitizenManager::AddCitizens(GetNewCitizens());
    if (Main::IsAtPeacefulHome() && GlobalVars::isWorldFinishedPopulating) Main::updateHud(Main::pm());
}

const CitizenHomeHelper::Citizens& CitizenHomeHelper::GetCitizens() {
    if (!m_citizens.empty()) return m_citizens;
    m_newCitizens.clear();
    int needed = GetNumCitizensPerHome();
    // Working citizens without a home come first.
    if (CitizenManager::GetNumHomelessCitizens() > 0) {
        const Citizens homeless = CitizenManager::GetHomelessCitizens(needed);
        // This replaces m_citizens, so it must come before CreateNewCitizens, which appends. With
        // 2 places and 1 homeless citizen, 1 is created.
        AcceptCitizenTransfer(homeless);
        CitizenManager::NotifyCitizensRehomed(homeless);
        needed -= static_cast<int>(homeless.size());
    }
    CreateNewCitizens(needed);
    return m_citizens;
}

const CitizenHomeHelper::Citizens& CitizenHomeHelper::GetNewCitizens() {
    GetCitizens();
    return m_newCitizens;
}

void CitizenHomeHelper::CreateNewCitizens(int needed) {
    if (!ec.pm) return;
    for (int i = 0; i < needed; ++i) {
        const TagEnum kind = i % 2 == 0 ? TagEnum::citizen_f : TagEnum::citizen;
        EntityController* citizen = EntityFactory::CreateEntityByConfig(kind, *ec.pm);
        if (!citizen) return;
        Main::AddToSimulation(citizen);
        // AddCitizens later looks up the home to place the citizen there, so it is set first.
        if (auto* walker = citizen->Get<CitizenHelper>()) walker->SetCitizenHome(&ec);
        m_citizens.emplace_back(citizen);
        m_newCitizens.emplace_back(citizen);
    }
}

CitizenHomeHelper::Citizens CitizenHomeHelper::GetCitizensForTransfer() {
    m_citizensBeingTransfered = true;
    // The list is left empty, so removing this home afterwards takes nobody out of the city.
    return std::exchange(m_citizens, {});
}

void CitizenHomeHelper::AcceptCitizenTransfer(Citizens citizens) {
    m_citizens = std::move(citizens);
    for (const auto& citizen : m_citizens)
        if (auto* walker = citizen ? citizen->Get<CitizenHelper>() : nullptr) walker->SetCitizenHome(&ec);
}

void CitizenHomeHelper::SimTick() {
    if (m_citizensBeingTransfered || !ec.IsConstructed()) return;
    if (m_citizens.empty())
        FillIfEmpty();
    else if (NumCitizens() > GetNumCitizensPerHome())
        CitizenManager::RemoveCitizens(m_citizens);  // the next step brings the right number
}

void CitizenHomeHelper::OnRemovedFromSimulation() {
    if (Main::IsAtPeacefulHome() && GlobalVars::isWorldFinishedPopulating) CitizenManager::RemoveCitizens(m_citizens);
}

template <>
inline constexpr bool TICKS_AT_HOME_ONLY<CitizenHomeHelper> = true;
REGISTER_HELPER(CitizenHomeHelper, CitizenHomeHelperConfig);

}  // namespace game
