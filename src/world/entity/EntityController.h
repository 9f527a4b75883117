#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/SceneObject.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityOrders.h"
#include "world/entity/GroupChild.h"
#include "world/entity/HelperKind.h"
#include "world/walls/WallType.h"

namespace game {

struct ActionIconData;
struct InfoBarData;
class ConfirmationOverlay;
class Display;
class EntityConfig;
class EntityHelper;
class HelperPlan;
class IsoBody;
class JsonValue;
class Overlay;
class PlayerModel;
class SceneObjectGroup;
class SelectedInfoWinController;
struct SpellConfig;
struct SpellEffectConfig;
class StatsHelper2;
class Tag;
class TroopModel;
struct Consumable;
struct DisplayAssetConfig;
struct IdEqualityComparer;
struct LootItem;
struct MasterySkillConfig;
struct RecipeConfig;
struct SpriteConfig;
struct SupplyDropEventConfig;
struct SupplyDropLoot;
struct TechConfig;

// helpers
class ActivationHelper;
class BastionHelper;
class BoostHelper;
class BuildingHelper;
class CannonHelper;
class CitizenHomeHelper;
class DefenderFactoryHelper;
class DoDamageAoEHelper;
class DraggablePlacementHelper;
class EventBuildingHelper;
class GateHelper;
class HarvestHelper;
class HuntableHelper;
class HuntableSpawnerHelper;
class ResourceContainerHelper;
class RotatableHelper;
class SpellMarkerHelper;
class TravelingMerchantHelper;
class TroopDamageReductionHelper;
class TroopHelper;
class UpgradeHelper;
class WallHelper;
class WonderHelper;
namespace HelperOrder {
enum class Turn : uint8_t;
}

// Every thing in a city or a battle: building, road, citizen, troop, trap. Its kind's definition decides which helpers
// it has, and the helpers hold what it does; whoever wants something of an entity asks it here, or asks the one helper
// that knows: if (auto* vault = entity->Get<VaultHelper>()) vault->Deposit(...).
//
// Entities are pooled by kind. Hold one as Ref across calls: it compares as missing once the entity is back in its
// pool.
class EntityController final : public engine::Component {
  public:
    using Ref = engine::Ref<EntityController>;
    using Entities = std::vector<Ref>;

    EntityController();
    EntityController(const EntityController&);  // a fresh entity: the factory copies a template
    ~EntityController() override;

    // --- life cycle, in this order; the factory calls the first five
    // Called once per scene object. Logs and returns false for a kind without a definition.
    [[nodiscard]] bool InitOnceOnCreateNew(TagEnum kind);
    void Reset(bool resetDisplay = true);
    bool LoadPersistenceData(const JsonValue& record);  // logs and returns false if the position can't be read
    void FinalFactoryCall();
    void OnPreAddedToSimulation();
    void OnAddedToSimulation();
    void OnPostAddedToSimulation();
    void OnNewWorldWakeup();
    void ApplyLibraryDependentStats();   // once a world is complete
    void SimTick(bool forceSimulation);  // once per fixed step
    void FetchHelpers() const;           // into the processor's cache, for a SimTick away from home
    void RenderTick();                   // once per frame
    void RemoveFromSimulation();         // called by the entity itself, for example when a unit dies
    void OnRemovedFromSimulation();
    void OnRemoveFromSimulation();  // returns its range circles to the pool
    void OnSoftReset();
    void GarrisonDefenderInit();
    void Pause(bool onOff) { InSimulation = !onOff; }
    bool IsSafeToDismiss() const { return m_isSafeToDismiss; }
    void AddListenerOnRemoveFromSimulation(std::function<void(EntityController&)> listener);  // one; runs at most once

    // Entities in the simulation by kind.
    static void AddCountByType(TagEnum kind);
    static void RemoveCountByType(TagEnum kind);
    static int GetCountByType(TagEnum kind);
    static void ResetCountByType();
    static void ResetBattleIds();            // when a battle starts
    static void ResetCount();                // when the world is reloaded
    static IdEqualityComparer IdComparer();  // compares kind and unique id

    // --- helpers
    // Null without one. The helper's header must be included.
    template <class T>
    T* Get() const {
        return static_cast<T*>(Find(HELPER_KIND_OF<T>));
    }
    // The helper's header isn't needed.
    template <class T>
    bool Has() const {
        return HasHelper(HELPER_KIND_OF<T>);
    }
    bool HasHelper(HelperKind kind) const;
    EntityHelper* Find(HelperKind kind) const;
    EntityHelper* FirstOf(std::span<const HelperKind> kinds) const;
    template <class Call>
    void EachOf(std::span<const HelperKind> kinds, const Call& call) const {
        for (HelperKind kind : kinds)
            if (EntityHelper* helper = Find(kind)) call(*helper);
    }

    // --- saving
    JsonValue GetSaveObject();    // also sets initialOwnerId
    JsonValue GetEntityRecord();  // kind, position and data; logs and returns null for an invalid position
    void LoadObject(const JsonValue& data);
    void LoadStatsHelper(const JsonValue& stats);
    void LoadUpgradeHelper(const JsonValue& save);
    JsonValue GetUpgradeHelperData();
    void SetUpgradeHelperData(const JsonValue& save);
    static JsonValue GetSaveObjectList(std::span<const Ref> entities);
    void ForcePersistIfDirty();               // saves changes that waited for the training window to close
    void DoTroopDonation(TagEnum troopType);  // one leaves the camp
    void RemoveTroop(TagEnum type);           // one unit of the type, in every helper that counts it
    bool IsBusy() const;                      // it has troops or tactics queued

    // --- stats
    StatsHelper2& GetStats() const { return *m_stats; }
    StatsHelper2& GetMaxStats() const { return *m_maxStats; }
    bool IsPlayerStatContainer(TagEnum statName) const;  // whether it stores this resource
    bool HasResourceType(TagEnum type) const;
    int PSCGet(TagEnum statName) const;
    int PSCAdd(TagEnum statName, int amount);     // answers what didn't fit
    int PSCRemove(TagEnum statName, int amount);  // answers what was missing

    // --- what it is
    int uniqueId() const { return m_uniqueId; }
    void SetUniqueId(int id) { m_uniqueId = id; }
    bool HasTag(TagEnum tag) const;
    const Tag* GetTagComponent() const { return m_tag.get(); }
    Tag* GetTagComponent() { return m_tag.get(); }
    GroupChild& GetGroupChild() { return m_groupChild; }
    const GroupChild& GetGroupChild() const { return m_groupChild; }
    Overlay* GetOverlayComponent() const { return m_overlay; }
    bool Moves() const;
    int GetLevel() const;
    void SetLevel(int level);
    int GetAge() const;                  // of its player
    int OwnerTotal(TagEnum stat) const;  // what that player has of a stat; 0 without one
    TagEnum GetNation() const;
    void OverrideNation(TagEnum nation);
    bool IsNationSpecific() const;
    TagEnum GetArtset() const;
    void InvalidateCachedArtset() { m_cachedArtset = TagEnum::NULL_TAG; }
    TagEnum GetGender() const;
    std::string GetDisplayName() const;
    std::string GetDisplayNamePlural() const;
    std::string GetDescription() const;

    bool IsTroop() const { return Has<TroopHelper>(); }
    bool IsBuilding() const { return Has<BuildingHelper>(); }
    bool IsWonder() const { return Has<WonderHelper>(); }
    bool IsHuntableSpawner() const { return Has<HuntableSpawnerHelper>(); }
    bool IsHuntable() const { return Has<HuntableHelper>(); }
    bool IsEventBuilding() const { return Has<EventBuildingHelper>(); }
    bool IsABoost() const { return Has<BoostHelper>(); }
    bool IsResourceGenerator() const { return Has<HarvestHelper>(); }
    bool IsResourceContainer() const { return Has<ResourceContainerHelper>(); }
    bool IsTravelingMerchant() const { return Has<TravelingMerchantHelper>(); }
    bool IsTower() const { return Has<CannonHelper>() || Has<DoDamageAoEHelper>(); }
    bool IsCitizenHome() const { return Has<CitizenHomeHelper>(); }
    bool IsMarket() const { return entityId == TagEnum::gold_mine; }
    bool IsMill() const { return entityId == TagEnum::food_storage; }
    bool IsFruitTree() const { return entityId == TagEnum::fruit_tree; }
    bool IsGoldMine() const { return entityId == TagEnum::GoldMine || entityId == TagEnum::GoldMine2; }
    bool UsesPlaneAI() const { return HasTag(TagEnum::plane_ai); }
    bool IsEventTroop() const { return HasTag(TagEnum::event_troop); }
    bool IsTowerTroop() const { return HasTag(TagEnum::tower_troop) && !IsBuilding(); }  // a figure on a tower
    bool IsMilitaryBuilding() const;
    bool IsDefensiveBuilding() const { return HasTag(TagEnum::defensive); }
    bool UsesBlessingBonus() const { return !HasTag(TagEnum::ignore_blessing_bonus); }
    bool UsesWonderBonus() const { return !HasTag(TagEnum::ignore_wonder_bonus); }
    bool IsNonCritical() const;
    bool ShouldWarpIn() const;
    bool IsFallingParatrooper() const;
    bool IsAirUnit() const { return m_isAirUnit; }
    bool IsSingleBattleTypeUnit() const { return m_isSingleBattleUnit; }
    bool IsFighterTypeUnit() const { return m_isAirFighterUnit; }
    bool IsBomberTypeUnit() const { return m_isBomberUnit; }
    bool IsTransportTypeUnit() const { return m_isTransportUnit; }
    bool IsScoutTypeUnit() const { return m_isScoutUnit; }
    bool IsParatrooper() const { return m_isParatrooperUnit; }
    bool IsHiddenInAttackHistory() const { return m_isHiddenInAttackHistory; }

    // --- footprint, place and layouts; cells are whole numbers
    using Cells = std::vector<engine::Vector2>;
    bool HasGridCodeExclusions() const;
    std::optional<Cells> GetGridCodeExclusions(bool addEntityOffset) const;
    Cells GetCoordinates(const Cells& coordinates, bool addEntityOffset) const;
    Cells GetBlockedCoordinates() const;  // the cells that it really occupies
    Cells RotateCoordinates(const Cells& coordinates) const;
    bool IsRotatable() const { return Has<RotatableHelper>(); }
    TagEnum GetOrientation() const;
    void SetOrientation(TagEnum orientation);
    int GetFootprintSize() const;
    bool IsMovable() const { return HasTag(TagEnum::moveable); }
    engine::Bounds GetBounds() const;
    engine::Bounds GetAttackBounds() const;
    void UpdatePositionAndWorldGrid(engine::Vector3 position);
    void ForcePosition(engine::Vector3 position);  // at once, without interpolation
    void ForceDirection(engine::Vector3 direction);
    void ResetPosition();
    bool IsPositionValid() const;
    bool UpdateActiveLayout();
    bool IsValidMultiLayout() const;
    void SyncLayouts();
    void CopyLayout(int fromIndex, int toIndex, bool fromIsWorldWar, bool toIsWorldWar);
    void InvalidateLayout(int layout, bool isToWorldWar);
    void SetInvalidLayouts();
    bool IsLayoutValid(int layout) const;
    bool IsWarLayoutValid(int layout) const;
    bool IsWall() const { return Has<WallHelper>() || Has<GateHelper>() || Has<BastionHelper>(); }
    bool IsBastion() const { return Has<BastionHelper>(); }
    bool IsGate() const { return Has<GateHelper>(); }
    void UpdateAllAdjacentTiles();
    void ForceUpdateAdjacentTiles();
    void UpdateGroupPositions();

    // --- display
    void UpdateDisplay(bool forceSimulation = false);
    bool ShowDisplayState(std::string_view state);  // false, and nothing changes, when the display has no such state
    void ForcedUpdateDisplay();
    void UpdateSecondaryDisplay();
    bool UseSixteenDirections() const;
    std::string GetDisplayPrefix(bool forceSimulation) const;
    std::string GetUIDisplayState(bool forceSimulation) const;
    std::string GetDestroyedState() const;
    void ChangeDisplayState(TagEnum action, TagEnum rotation = TagEnum::NULL_TAG);
    void UpdateDisplayState();
    void DoInteruptingAnimation(TagEnum action, float time);
    void DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time);
    void CancelInterruptingAnimation_EndWithCurrentAction();
    TagEnum GetLastDisplayStateAction() const;
    // The pictures of an entity of several parts, by their offsets from it.
    using DisplayAssets = std::vector<std::shared_ptr<DisplayAssetConfig>>;
    using PartDisplays = std::vector<std::pair<engine::Vector3, DisplayAssets>>;
    PartDisplays GetGroupUIDisplays(bool forceSimulation);
    using SoldierDisplays = std::vector<std::pair<engine::Vector3, std::shared_ptr<const SpriteConfig>>>;
    SoldierDisplays GetGarrisonedSoldierUIDisplays() const;
    const DisplayAssets* GetExpansionAssetConfigs(const std::string& collectionName) const;  // null without any
    void DestroySimpleConfirmationOverlay();

    // --- selection and moving
    void Select(bool reselect);
    void Unselect(bool reselect);
    bool IsSelected() const;
    bool CanBeSelected() const;
    void DoDoubleTapAction();
    void OnObjectTap(EntityController&) {}
    void OnMoveStart(bool showRoadCircuit);
    void OnMoving(engine::Vector3 endPosition);
    void OnMoveComplete(const MoveEnd& end);
    void StartPurchaseMode();
    void CancelPurchase();
    void StartRoadBuffMode(float time);
    void EndRoadBuffMode();
    // Called when a road connects the entity to the town hall, or no longer does.
    void OnRoadConnectionBuffAdd(bool showMessage);
    void OnRoadConnectionBuffRemove(bool showMessage);
    int GetWonderRoadBonus(bool withTechModifier) const;  // of a wonder; a town hall adds up those that it reaches
    bool CanBeInExpandedSelection() const { return HasTag(TagEnum::can_be_expanded); }
    bool IsParentInExpandSelection() const { return !GetExpandedSelection().empty(); }
    bool IsChildInExpandSelection() const;
    bool IsInLowestEntitiesSelection() const;  // or selected by itself

    // --- effects
    void TrackParticleEffect(TagEnum particleName);
    void UntrackParticleEffect(TagEnum particleName);
    int NumParticlesTracked(TagEnum particleName) const;
    int TotalParticlesTracked() const { return static_cast<int>(m_particleEffectsTracking.size()); }
    void FireParticleInForward(TagEnum particleName, float heightOffset, float offsetX = 0, float offsetY = 0);
    void TargetWithParticle(TagEnum particleName, EntityController& target, float heightOffset);
    void TargetWithParticle(TagEnum particleName, engine::Vector3 targetPosition, float heightOffset);
    void StopTargetedParticle();
    void PlayParticle(TagEnum particleName, bool isPersistentBattleFx = false);
    void StopParticle(TagEnum particleType);  // NULL_TAG: the one that PlayParticle started last
    bool HasParticle() const { return static_cast<bool>(m_particle); }
    void UpdatePersistentBattleFxParticle(TagEnum direction);
    void FireDestroyParticles(engine::Vector3 location, int radius);
    void InitRangeRadiusGraphic();
    void ShowRangeRadiusGraphic();
    void HideRangeRadiusGraphic();
    void AddBubbleText(const std::string& message);  // shown at the end of the next tick

    // --- the action bar and the info windows
    void FillActionIconDataList(std::vector<ActionIconData>& list);
    std::vector<ActionIconData> GetActionIconDataList();
    void FillMapEditorActionIconDataList(std::vector<ActionIconData>& list);
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple);
    void FillNextLevelDataList(std::vector<InfoBarData>& list);
    std::vector<InfoBarData> GetInfoBarDataList(bool includeBonuses, bool simple);
    std::vector<InfoBarData> GetNextLevelDataList();
    std::string GetDebugTooltip() const;  // for developers

    // --- health and defence
    float GetHealth() const;
    float GetMaxHealth() const;
    int GetUnboostedMaxHealth() const;
    float GetClampedHealth() const;
    bool IsDamaged() const;
    bool IsDead() const;
    void SetMaxHealth(int amount);
    void UpdateHealth(float delta, bool fireEffects = true, bool hideHealthBar = false);
    void FillHealth();
    void RegenerateHealth();  // after a battle
    bool IsRegenerating() const { return m_buildingRegenerating; }
    // Loot, damage, sounds. Answers the health really lost.
    float ApplyAttackDamage(float delta, PlayerModel* playerDoingDamage);
    void OnDeath();
    void OnWallDeath();
    void FireProjectile();
    void InitLoot(EntityController* caravan);  // fills a pile of loot with what the caravan left
    void PlayResourceStolen(TagEnum type, float delta);
    bool CanBeAttacked(const EntityController* attacker = nullptr) const;
    bool CanBeNuked() const;
    bool IsVulnerable() const;
    bool IsAoeSource() const { return Has<DefenderFactoryHelper>() || Has<CannonHelper>(); }
    bool AttackLimiterShouldAttack(const EntityController& target) const;
    void OnAttackModeInit() { attackMode = true; }
    bool IsInAttackMode() const { return attackMode; }
    bool HasTroopDamageReduction() const { return Has<TroopDamageReductionHelper>(); }
    int wallAttackerCount() const { return m_wallAttackerCount; }
    void SetWallAttackerCount(int count) { m_wallAttackerCount = count < 1 ? 0 : count; }
    int64_t GetOwnerPlayerId() const;
    float GetRange() const;
    float GetMinRange() const;
    float GetBuildingDamageDealt() const;
    bool IsConnectedToTownHall() const;
    int GetSlow() const;
    bool ShouldSlow() const;
    bool IsLockdown() const;
    bool CanBeLockDowned() const;
    void SetLockdown(bool onOff, bool isBlitzkrieg, double duration);
    void SetSuppressed(double duration, int amount);
    bool CanBeTaunted() const;
    void Taunt(EntityController& taunter);

    // --- units in battle; most of their operations are in EntityForwards.inc
    TroopHelper* GetTroopHelper() const;
    void SetAttackMode(bool onOff);
    bool KillTroop();  // returns true if the entity was already gone
    void SetWeakened(double duration, float weakAmount);
    bool IsBeingAttackedByTheirTarget() const;
    float GetTotalDamageDealt() const;
    float GetDefenderDamageDealt() const;  // by the entity as a unit, and by the defenders that it sent
    // The attack limiter sums up the damage aimed at a target, so that units don't all shoot at the same one.
    void AttackLimiterStartAttack(EntityController& target);
    void AttackLimiterEndAttack();
    void AttackLimiterReset();

    // --- resources, storage and harvest
    int GetResourceAvailable(TagEnum type) const;
    void AddResource(TagEnum type, int amount);
    void SetResource(TagEnum type, int amount);
    void RemoveResource(TagEnum type, int amount);
    int GetMaxResource(TagEnum type) const;
    int GetPercentFull(TagEnum type) const;
    int GetGoldAvailable() const { return GetResourceAvailable(TagEnum::GOLD); }
    int GetFoodAvailable() const { return GetResourceAvailable(TagEnum::FOOD); }
    int GetOilAvailable() const { return GetResourceAvailable(TagEnum::OIL); }
    int GetGoldAvailableInContainer() const { return GetGoldAvailable(); }
    int GetFoodAvailableInContainer() const { return GetFoodAvailable(); }
    int GetOilAvailableInContainer() const { return GetOilAvailable(); }
    // These return 0 if the generator makes another resource.
    int GetGoldAvailableInGenerator() const;
    int GetFoodAvailableInGenerator() const;
    int GetOilAvailableInGenerator() const;
    int GetGeneratorGoldCap() const;
    int GetGeneratorFoodCap() const;
    int GetGeneratorOilCap() const;
    int GetFragmentAvailable() const;
    int GetFragmentCap() const;
    double GetTimeUntilCap() const;  // seconds; -1 without a generator
    bool HasActivation() const { return Has<ActivationHelper>(); }
    bool IsFull() const;  // a building that can't take more troops, tactics or generals
    TagEnum GetHarvestResourceType() const;
    bool ShouldHarvestOnTap() const;
    bool CanHarvest() const;
    void DoHarvest(HarvestOptions options);
    int GetHarvestAmount() const;
    int GetHarvestCapUnBoosted() const;
    float GetHarvestTime() const;
    float GetHarvestTimeUnBoosted() const;
    void SetHideGuitarPick(bool hide);
    void SetHideDisabledPick(bool hide);
    int GetAvailableBattleResources(TagEnum type) const;
    int GetInitialBattleResourcesAvailable(TagEnum type) const;
    void StealResource(TagEnum type, float delta, PlayerModel* thief);
    void StealRoadResource(TagEnum type, float delta, PlayerModel* thief);
    void StealTradeGood(TagEnum type, PlayerModel* thief);

    // --- upgrades
    bool IsUpgradable() const { return Has<UpgradeHelper>() && !Has<EventBuildingHelper>(); }
    bool IsConstructed() const;
    void ForceReenterCurrentState();
    void InvalidateCaches();
    std::pair<TagEnum, int> GetRefund() const;
    int GetOriginalCostAmount() const;
    int GetPercentDiscount() const;
    void StartInstantUpgrade(bool useAlternateResource);
    void StartUpgrade(bool useAlternateResource);
    void StartUpgrade_WithPay(bool useAlternateResource);
    void StartUpgrade_WithoutPay(bool useAlternateResource);
    void UpgradeWithManuals();
    void CancelUpgrade();
    void Upgrade_ExpandedSelection(bool useAlternateResource);
    void LevelUp(const LevelUpOptions& options);
    void DoTownHallLevelUp();
    void CompleteResearch(bool isTech);
    // A share of a price that comes back to the player.
    using Rebate = std::pair<TagEnum, int>;
    bool IsRebateAvailable() const;
    void GiveRebate_Upgrade_SingleAndExpandedSelection(const RebateOptions& options);
    void DoRebate(EntityController& entity, Rebate& sum, const RebateOptions& options);
    void DoRebateMessage(const Rebate& rebate, bool isUpgrade) const;

    // --- buying
    TagEnum GetCostType() const;
    int GetCostAmount() const;  // of one more of its kind
    float GetBuildTime() const;
    int GetStoreId() const;
    int GetNumRequiredCitizens() const;
    TagEnum GetResourceKey() const;  // of a package
    int GetResourceAmount() const;
    void OnCompletePurchase(const PurchaseEnd& end);
    void ReplaceWith(TagEnum replacementName);
    void TransferCitizens(EntityController& newHome) const;

    // --- finishing a timed job at once
    bool FreeUnderFive() const;
    int GetJobBuyThroughCost(int numCitizens = 0) const;  // in crowns; only universities use numCitizens
    bool CanBuyThrough() const;                           // ask this first
    void DoBuyThrough();
    void _DoBuyThrough();  // without a question
    void DoFreeBuyThrough(bool doRebate);

    // --- timed jobs; seconds
    bool IsUpgrading() const;
    std::string GetJobType() const;
    bool IsJobComplete() const;
    engine::Bounds GetJobSite() const;
    engine::Bounds GetWorkSite() const;
    double GetJobTimeTotal(int rampingOffset = 0) const;
    double GetJobTimeLeft() const;
    double GetJobTimeLeftArmory(bool firstSlot) const;  // of its research; 0 without one
    double GetJobTimeLeftLibrary(bool firstSlot) const;
    bool HasTimeScale() const;
    void UpdateJobTime(double delta);
    int NumCitizensConsumed() const;
    int GetNumCitizenUsed() const;
    int GetOriginalNumCitizens() const;

    // --- other queries about its helpers
    std::vector<TagEnum> GetTroopTypes() const;  // that it researches or trains
    int GetMercenaryCap() const;                 // of its player
    bool ShouldGetDurationFromEventBuilding() const;
    double GetDuration() const;  // seconds that an event building or the merchant stays
    using Amounts = std::vector<std::pair<TagEnum, int>>;
    using GroupPositions = std::vector<std::pair<Ref, engine::Vector3>>;  // offsets from the entity, by part
    using TroopModels = std::vector<TroopModel>;
    using LootItems = std::vector<LootItem>;
    using CoalitionLevels = SmallerDictionary<TagEnum, int32_t>;
    using ManualCost = std::optional<std::pair<Consumable, int>>;
    using DraggableCallback = std::function<void(DraggablePlacementHelper&)>;
#define ENTITY_ASK(Answer, Operation, Parameters, ...) Answer Operation Parameters const;
#define ENTITY_TELL(Operation, Parameters, ...) void Operation Parameters;
#include "world/entity/EntityForwards.inc"
#undef ENTITY_ASK
#undef ENTITY_TELL

    // --- state that other subsystems read and write
    int initialOwnerId = 0;  // 0: not saved yet
    TagEnum entityId{};
    int battleId = 0;
    PlayerModel* pm = nullptr;
    bool isInAnimationInterrupt = false;
    bool InSimulation = false;
    bool attackMode = false;
    bool m_killedAudioFlag = false;
    IsoBody* isobody = nullptr;
    Display* display = nullptr;
    const EntityConfig* c = nullptr;
    TagEnum currentDisplayAction{};
    Ref m_creatingFactory;
    int m_towerTroopLevel = 1;
    float m_tradeGoodThreshold = 0;
    float troopDamageBeingDoneToMe = 0;
    Ref myCurrentTroopTarget;
    int debugC = 0;
    bool m_buildingRegenerating = false;
    static bool m_scheduleMapEditorFTUE;
    static bool m_scheduleRevolutionFTUE;

  private:
    struct StolenParticleCounter {
        float amountStolenCounter = 0;
        float lastStolenTime = 0;
    };

    void Call(HelperOrder::Turn turn);
    void FireBubbleText();
    void TeachAfterMove();
    void RemoveInMapEditor();
    void TeachAfterLevelUp();
    void JoinWorldWars() const;
    void StartAsPartOfRun(const EntityController& payer, bool useAlternateResource);
    void CompletePlacement(const PurchaseEnd& end);
    void TeachAfterPurchase();
    void LoseTradeGoods(PlayerModel* thief);
    int GiveToThief(TagEnum type, float delta, PlayerModel* thief, bool isStorage);
    engine::SceneObject* PlayTargetedParticle(TagEnum particleName, float degrees, engine::Vector3 holderPlace,
                                              bool force);
    engine::Vector3 PlaceOfParticle(TagEnum particleName, engine::Vector3 ownPlace) const;
    void SizeRangeCircle();
    void GrowRangeCircles();
    void HideRangeCircles();
    engine::Task Regenerate();

    int m_uniqueId = -1;
    std::shared_ptr<const EntityConfig> m_config;  // keeps the definition while the entity lives
    const HelperPlan* m_plan = nullptr;
    std::vector<std::unique_ptr<EntityHelper>> m_helpers;  // in the plan's order
    std::unique_ptr<StatsHelper2> m_stats;
    std::unique_ptr<StatsHelper2> m_maxStats;
    std::unique_ptr<Tag> m_tag;
    GroupChild m_groupChild;
    Overlay* m_overlay = nullptr;
    std::unique_ptr<JsonValue> m_unreadEntries;  // of the record: written back as they came

    bool m_isAirUnit = false;
    bool m_isAirFighterUnit = false;
    bool m_isBomberUnit = false;
    bool m_isTransportUnit = false;
    bool m_isScoutUnit = false;
    bool m_isParatrooperUnit = false;
    bool m_isSingleBattleUnit = false;
    bool m_isHiddenInAttackHistory = false;
    bool m_isNationOverriden = false;
    bool m_isSafeToDismiss = true;
    bool m_fireBubbleText = false;
    bool m_multiLines = false;
    bool m_reenableOverlay = false;
    mutable bool m_errorSent = false;
    int m_wallAttackerCount = 0;
    TagEnum m_nationOverride = TagEnum::DEFAULT;
    mutable TagEnum m_cachedArtset{};
    std::string m_bubbleTextMessage;
    std::vector<TagEnum> m_particleEffectsTracking;
    engine::Ref<engine::SceneObject> m_targetedParticle;
    engine::Ref<engine::SceneObject> m_targetedParticleContainer;
    engine::Ref<engine::SceneObject> m_particle;
    engine::Ref<engine::SceneObject> m_particlePersistentBattleFx;
    engine::Ref<engine::SceneObject> m_rangeRadiusGraphic;
    engine::Ref<engine::SceneObject> m_minRangeRadiusGraphic;
    engine::Ref<engine::SceneObject> m_damageRangeRadiusGraphic;
    engine::Ref<engine::SceneObject> m_burjHouseRangeRadiusGraphic;
    StolenParticleCounter stolenGoldParticleCounter;
    StolenParticleCounter stolenFoodParticleCounter;
    StolenParticleCounter stolenOilParticleCounter;
    std::function<void(EntityController&)> _onRemoveFromSimulationListener;
};

}  // namespace game
