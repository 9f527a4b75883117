#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "world/entity/EntityOrders.h"

namespace game {

class EntityController;
class JsonValue;
struct ActionIconData;
struct InfoBarData;

// One optional part of an entity: what makes a farm harvest or a barracks train. A kind has a helper exactly when its
// definition holds that helper's configuration. A new helper registers itself with REGISTER_HELPER and gets a line in
// BuiltHelpers.h (see CONTRIBUTING.md).
//
// Override what you need, publicly; the rest costs nothing. First come the hooks, which every entity calls in the
// orders of HelperOrder.h. Then the queries and commands, which EntityController passes to the helpers that
// HelperAnswers.h lists for each: an override is never called unless its class is in that list. Operations that only
// one class has are not virtual; EntityForwards.inc names them.
class EntityHelper {
  public:
    explicit EntityHelper(EntityController& entity) : ec(entity) {}
    EntityHelper(const EntityHelper&) = delete;
    EntityHelper& operator=(const EntityHelper&) = delete;
    virtual ~EntityHelper() = default;

    EntityController& Entity() const { return ec; }

    // --- hooks: don't overload their names
    virtual void InitOnceOnCreateNew() {}  // once, when the whole entity is composed
    virtual void Reset() {}                // before each use: entities come back from a pool
    virtual void OnPreAddedToSimulation() {}
    virtual void OnAddedToSimulation() {}
    virtual void OnPostAddedToSimulation() {}
    virtual void OnRemovedFromSimulation() {}
    virtual void OnNewWorldWakeup() {}  // the world has been loaded: bring timers and states up to now
    virtual void OnSoftReset() {}
    virtual void SimTick() {}     // once per fixed step
    virtual void RenderTick() {}  // once per frame
    virtual JsonValue GetSaveObject();
    virtual void LoadObject(const JsonValue& save);

    // --- health and battle
    virtual float GetHealth() const { return 0; }
    virtual float GetMaxHealth() const { return 0; }
    virtual bool IsDead() const { return false; }
    virtual void SetMaxHealth(int amount) {}
    virtual void UpdateHealth(float delta, bool fireEffects) {}
    virtual void OnDeath() {}
    virtual bool CanBeAttacked() const { return true; }
    virtual float GetRange() const { return 0; }
    virtual float GetMinRange() const { return 0; }
    virtual float GetDamageRange() const { return 0; }  // of a trap, or of a town hall that may shoot
    virtual bool IsConnectedToTownHall() const { return false; }
    virtual float GetTotalDamageDealt() const { return 0; }
    virtual bool IsLockdown() const { return false; }
    virtual void SetLockdown(bool onOff, double duration) {}
    virtual void SetSuppressed(double duration, int amount) {}
    virtual bool CanBeTaunted() const { return false; }
    virtual void Taunt(EntityController& taunter) {}
    virtual int GetSlow() const { return 0; }
    virtual bool ShouldSlow() const { return false; }

    // --- display
    virtual void UpdateDisplay(bool forceSimulation) {}
    virtual void DelayedUpdateDisplay() { UpdateDisplay(false); }  // a little later: a purchase changes many
    virtual void ForcedUpdateDisplay(bool alsoAdjacent) {}         // now instead of in the next step
    virtual void UpdateAllAdjacentTiles() {}
    virtual std::string GetDisplayPrefix(bool forceSimulation) const { return {}; }
    virtual bool IsNationSpecific() const { return false; }  // looks different from nation to nation
    virtual void UpdateSecondaryDisplay() {}                 // the look over the main one: construction, fill, boost
    virtual void StartRoadBuffMode(float time) {}
    virtual void EndRoadBuffMode() {}
    virtual void SetHideGuitarPick(bool hide) {}
    virtual void SetHideDisabledPick(bool hide) {}

    // --- selection and moving
    virtual bool IsSelected() const { return false; }  // the selected-info panel knows
    virtual void Select() {}
    virtual void Unselect() {}
    virtual bool CanBeSelected() const { return true; }
    virtual void DoDoubleTapAction() {}
    virtual void OnMoveStart(bool showRoadCircuit) {}
    virtual void OnMoving(engine::Vector3 endPosition) {}
    virtual void OnMoveComplete(const MoveEnd& end) {}
    virtual void StartPurchaseMode() {}
    virtual void CancelPurchase() {}

    // --- what the action bar and the info windows show
    virtual void FillActionIconDataList(std::vector<ActionIconData>& list) {}
    virtual void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) {}
    virtual void FillNextLevelDataList(std::vector<InfoBarData>& list) {}

    // --- levels and upgrades
    virtual int GetLevel() const { return 0; }  // as the entity shows it: a mercenary has 1
    virtual void SetLevel(int level) {}
    virtual void OnLevelUp(bool instantUpgrade) {}
    virtual void OnStartUpgrade() {}  // for example, production pauses and guards leave
    virtual void OnCancelUpgrade() {}
    virtual bool IsConstructed() const { return false; }
    virtual bool IsUpgrading() const { return false; }
    virtual void ForceReenterCurrentState() {}
    virtual void InvalidateCaches() {}
    virtual void FinalFactory() {}  // last step of creation: recomputes the stats that the level gives
    virtual std::pair<TagEnum, int> GetRefund() const { return {}; }
    virtual int GetOriginalCostAmount() const { return 0; }
    virtual int GetPercentDiscount() const { return 0; }

    // --- timed jobs of citizens; seconds
    virtual std::string GetJobType() const { return {}; }
    virtual bool IsJobComplete() const { return false; }
    virtual engine::Bounds GetJobSite() const { return {}; }
    virtual engine::Bounds GetWorkSite() const { return {}; }
    virtual double GetJobTimeTotal(int rampingOffset) const { return 0; }
    virtual double GetJobTimeLeft() const { return 0; }
    // Time left in the queue of a building that trains or researches. Returns nothing while the building does something
    // else.
    virtual std::optional<double> GetQueueTimeLeft() const { return std::nullopt; }
    virtual bool HasTimeScale() const { return false; }
    virtual void UpdateJobTime(double delta) {}
    virtual int NumCitizensConsumed() const { return 0; }
    virtual int GetNumCitizenUsed() const { return NumCitizensConsumed(); }
    virtual int GetOriginalCitizenAmount() const { return NumCitizensConsumed(); }

    // --- a job that is finished at once
    virtual bool CanBuyThrough() const { return false; }  // it runs, and the player has the crowns
    virtual void DoJobBuyThrough() {}                     // pays and finishes
    virtual void DoFreeBuyThrough(bool doRebate) {}

    // --- harvest and loot
    virtual bool HasResourceType(TagEnum type) const { return false; }  // whether it stores this resource
    virtual bool ShouldHarvestOnTap() const { return false; }
    virtual bool CanHarvest() const { return false; }
    virtual void DoHarvest(HarvestOptions options) {}
    virtual TagEnum GetHarvestResourceType() const { return {}; }
    virtual int GetHarvestAmount() const { return 0; }
    virtual int GetHarvestCapUnBoosted() const { return 0; }
    virtual float GetHarvestTime() const { return 0; }
    virtual float GetHarvestTimeUnBoosted() const { return 0; }
    virtual int GetAvailableBattleResources(TagEnum type) const { return 0; }
    virtual int GetInitialBattleResourcesAvailable(TagEnum type) const { return 0; }
    virtual void StealResource(TagEnum type, int amount) {}

  protected:
    int OwnerTotal(TagEnum stat) const;  // of the entity's player

    EntityController& ec;
};

}  // namespace game
