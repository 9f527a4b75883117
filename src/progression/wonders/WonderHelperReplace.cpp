#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsHooks.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/wonders/TreatyHelper.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/rules/UtilUnlocks.h"

// Another wonder of the same age takes this one's place. While it is being built that is free, and the paid stages
// count; later it has a price, and citizens need a while for it.
namespace game {

namespace {

// Where the player's record keeps when the power of a kind was last used, while another wonder stands in its place.
std::string PowerUseKey(TagEnum kind) {
    return "power_used_" + ToText(kind);
}

}  // namespace

int32_t WonderHelper::GetWonderAge() const {
    return Util::GetAgeRequirement(ec.entityId, 0, true);
}

WonderHelper::ReplaceTerms WonderHelper::GetReplaceTerms() const {
    const int32_t age = GetWonderAge();
    return {GlobalVars::WONDER_REPLACE_COST_TYPE, GlobalVars::GetWonderReplaceCostAmount(age),
            GlobalVars::GetWonderReplaceCitizens(age), GlobalVars::GetWonderReplaceTime(age)};
}

bool WonderHelper::CanBeExchanged() const {
    return m_stateMachine.nextState == STATE_CONSTRUCTION2 || m_stateMachine.nextState == STATE_FINISHED2;
}

std::vector<WonderHelper::ResourceAmount> WonderHelper::GetLossesWithoutIt() const {
    std::vector<ResourceAmount> losses;
    if (!ec.pm) return losses;
    const ReplaceTerms terms = GetReplaceTerms();
    for (const TagEnum resource : ec.GetResourceTypes()) {
        const int32_t rest = ec.pm->GetTotalMaxStat(resource) - ec.GetMaxResource(resource);
        const int32_t kept = ec.pm->GetTotalStat(resource) - (resource == terms.resource ? terms.amount : 0);
        if (kept > rest) losses.emplace_back(resource, kept - rest);
    }
    return losses;
}

void WonderHelper::ReplaceWonder(TagEnum type, const ReplaceOptions& options) {
    const EntityConfig* kind = EntityConfig::Get(type);
    if (!ec.pm || !CanBeExchanged() || !kind || !kind->wonderHelperConfig) return;
    // Checks the citizens before anything is paid.
    const bool isTimed = IsConstructed() && !options.instant;
    const int32_t available = CitizenManager::GetNumCitizensAvailable();
    const int32_t needed = GlobalVars::TimeCitizenConfigEnabled ? kind->wonderHelperConfig->overrideNumCitizens
                                                                : kind->wonderHelperConfig->numCitizens;
    if (isTimed && available < needed) {
        Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", ec.Name(), ec.GetLevel());
        return WinMgr::ShowWorkerFinishPopup(available, needed, {});
    }

    EntityController* created = EntityFactory::CreateEntityByConfig(type, *ec.pm);
    if (!created) return;
    GameInputArbitrator::DoUnselect(false);
    if (ec.entityId == TagEnum::wonder_hermitage) SettingsHooks().RemoveHermitageArtifactsInBonusExhibit();
    if (options.take_resources) PayForReplacement(type);
    created->ForcePosition(ec.isobody->position());
    KeepPowerUse();
    auto& wonder = *created->Get<WonderHelper>();
    wonder.PrepareToReplace(*this, options.instant);
    created->FillHealth();  // else it would recover like a damaged one
    Main::AddToSimulation(created);
    created->isobody->MarkPositionSafeForPersistence();
    Main::InsertEntity(*created);
    std::vector<engine::Vector3> places = ec.isobody->GetLayoutPositions();
    created->isobody->SetLayoutPositions(places);
    wonder.BeginInPlace(isTimed);
    Main::UpdateEntity(*created);
    DestroyMe();
    Main::SavePlayerState();  // saves the stats without the old wonder's bonuses
    ServerHVMREST::FlushAllBatches();
}

void WonderHelper::PayForReplacement(TagEnum type) const {
    const ReplaceTerms terms = GetReplaceTerms();
    const std::string replaced = ToText(ec.entityId);
    Analytics::SpendEvent(Analytics::SpendOf(ec, {.action = "replace",
                                                  .category = "building",
                                                  .classification = replaced,
                                                  .currency = terms.resource,
                                                  .cost = terms.amount,
                                                  .objectName = ToText(type)}));
    ec.pm->SimSubtract(terms.resource, terms.amount);
}

// Stores the cooldown of the power, or of the treaty, for the case that this kind is built again. Otherwise it would be
// ready at once, and the server would refuse to pay.
void WonderHelper::KeepPowerUse() const {
    if (const auto* treaty = ec.Get<TreatyHelper>(); treaty && treaty->OnCooldown())
        ec.pm->attribs.SetNumber(PowerUseKey(ec.entityId), static_cast<double>(treaty->GetStartTime()));
    else if (OnCooldown())
        ec.pm->attribs.SetNumber(PowerUseKey(ec.entityId), m_bonusStartTime);
}

// The experience of its stages is the player's already, thanks to the old one. At least one stage is left to be built
// of a wonder that wasn't finished.
void WonderHelper::PrepareToReplace(const WonderHelper& old, bool instant) {
    m_noxp = true;
    const double lastUse = ec.pm->attribs.GetNumber(PowerUseKey(ec.entityId));
    if (auto* treaty = ec.Get<TreatyHelper>())
        treaty->SetStartTime(static_cast<int64_t>(lastUse));
    else
        m_bonusStartTime = lastUse;
    ec.pm->attribs.Remove(PowerUseKey(ec.entityId));
    if (old.IsConstructed()) {
        m_resourcesContributed = GetConstructionCost();
        SetState(instant ? STATE_FINISHED2 : STATE_REPLACING2);
    } else {
        SetContributedResources(std::min(old.NumStagesComplete() * old.GetContributionAmount(),
                                         (NumStages() - 1) * GetContributionAmount()));
        SetState(STATE_CONSTRUCTION2);
        m_isChanged = true;
    }
    m_stateMachine.ReenterCurrentState();
}

void WonderHelper::BeginInPlace(bool isTimed) {
    if (isTimed)
        StartJob(STATE_REPLACING2);
    else if (IsConstructed())
        Celebrate();
    ec.UpdateDisplay();
}

void WonderHelper::FinishReplace() {
    EndJob();
    m_stateMachine.NextState(STATE_TAP_TO_FINISH2);
    SaveWonder();
    Main::SavePlayerState();  // in the same batch: crowns may have ended it
    CheckAllianceSpeedUpGuitarPick();
}

void WonderHelper::BuyThroughReplace(int32_t cost) {
    if (m_stateMachine.nextState != STATE_REPLACING2 || !ec.pm) return;
    if (OwnerTotal(TagEnum::GEMS) < cost) return WinMgr::NotEnoughCrowns();
    Analytics::SpendEvent(Analytics::SpendOf(
        ec,
        {.action = "finish_replace", .category = "wonder", .currency = TagEnum::GEMS, .cost = cost, .objectLevel = 1}));
    ec.pm->SimSubtract(TagEnum::GEMS, cost);
    HideJobBars();
    FinishReplace();
    ec.CompleteResearch(false);
    ec.UpdateDisplay();
}

// Removes the wonder and its bonuses. Stored resources move to the player's other storages.
void WonderHelper::DestroyMe() {
    PlayerModel* const player = ec.pm;
    TakeBack(m_given);
    TakeBack(m_givenByRoad);
    m_connectedToRoad = false;
    if (ec.HasTag(TagEnum::wonder_terra_cotta_army) && ec.display && ec.display->GetState() == "activated")
        ec.RemoveTerraCottaArmy();
    if (IsConstructed()) RemoveWonderSpell();
    std::vector<ResourceAmount> stored;
    for (const TagEnum resource : ec.GetResourceTypes())
        stored.emplace_back(resource, ec.GetResourceAvailable(resource));
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
    for (const auto& [resource, amount] : stored)
        if (amount > 0) Util::AddOrWarn(*player, resource, amount);
}

}  // namespace game
