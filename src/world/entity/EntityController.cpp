/*
 * Builds an entity from the definition of its kind, runs its helpers and returns it to a blank
 * state for reuse. InitOnceOnCreateNew comes first: it sets the components, the tags and a plan,
 * then creates the helpers in the plan's order. That order is the shared key: Call and Find both
 * turn a place from the plan into an index of m_helpers. Reset clears what one use left behind but
 * keeps kind, plan and helpers.
 */
#include "world/entity/EntityController.h"

#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/MovableArrows.h"
#include "ui/overlays/Overlay.h"
#include "world/buildings/Delete.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperPlan.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

namespace game {

bool EntityController::m_scheduleMapEditorFTUE = false;
bool EntityController::m_scheduleRevolutionFTUE = false;

EntityController::EntityController()
    : m_stats(std::make_unique<StatsHelper2>()), m_maxStats(std::make_unique<StatsHelper2>()) {}

// Takes nothing from its source: the copy has its own stats but no plan or helpers until
// InitOnceOnCreateNew runs on it.
EntityController::EntityController(const EntityController&) : EntityController() {}

// Defined here because the header only forward-declares the types that its unique_ptr members must
// delete.
EntityController::~EntityController() = default;

bool EntityController::InitOnceOnCreateNew(TagEnum kind) {
    m_config = EntityConfig::Share(kind);
    if (!m_config) {
        DBG::Log("No definition for an entity of the kind {0}", DBG::ERROR, DBG::World, kind);
        return false;
    }
    entityId = kind;
    c = m_config.get();
    Object().SetName(Tag::GetStringFromTag(kind));
    m_overlay = GetComponent<Overlay>();
    if (m_overlay) m_overlay->InitOnceOnCreateNew(*this);
    // Every scene object of an entity carries these, but not every kind uses them.
    if (c->displayConfig && (display = GetComponent<Display>())) display->InitOnceOnCreateNew(*this);
    if (c->isoBodyConfig && (isobody = GetComponent<IsoBody>())) isobody->InitOnceOnCreateNew(*this);

    m_tag = std::make_unique<Tag>(*this, c->tagConfig);
    // Needs m_tag from the line above, or HasTag would answer false. These flags are read once;
    // Reset doesn't refresh them.
    m_isAirUnit = HasTag(TagEnum::air_unit);
    m_isAirFighterUnit = c->HasTag(TagEnum::fighter_type);
    m_isBomberUnit = c->HasTag(TagEnum::bomber_type);
    m_isTransportUnit = c->HasTag(TagEnum::transport);
    m_isScoutUnit = c->HasTag(TagEnum::scout);
    m_isParatrooperUnit = c->HasTag(TagEnum::paratrooper);
    m_isSingleBattleUnit = c->HasTag(TagEnum::single_battle_type);
    m_isHiddenInAttackHistory = c->HasTag(TagEnum::hidden_in_attack_history);

    m_plan = &c->GetHelperPlan(Moves());
    m_helpers.reserve(m_plan->Made().size());
    for (HelperKind helper : m_plan->Made()) m_helpers.push_back(HelperTypes::Get(helper).create(*this));

    if (GlobalVars::isToggleDeleteOn && c->HasTag(TagEnum::selectable) && !GetComponent<Delete>())
        Object().AddComponent<Delete>();

    // All helpers exist by now, so one can find another while initializing.
    Call(HelperOrder::Turn::INIT);
    if (display) display->SetSelectMode(false);
    Call(HelperOrder::Turn::INIT_LATE);
    return true;
}

void EntityController::Call(HelperOrder::Turn turn) {
    if (!m_plan) return;
    using Hook = void (EntityHelper::*)();
    // By turn.
    static constexpr Hook HOOKS[HelperOrder::TURN_COUNT] = {
        &EntityHelper::InitOnceOnCreateNew,
        &EntityHelper::InitOnceOnCreateNew,
        &EntityHelper::Reset,
        &EntityHelper::OnPreAddedToSimulation,
        &EntityHelper::OnAddedToSimulation,
        &EntityHelper::OnPostAddedToSimulation,
        &EntityHelper::OnRemovedFromSimulation,
        &EntityHelper::OnRemovedFromSimulation,
        &EntityHelper::OnNewWorldWakeup,
        &EntityHelper::OnSoftReset,
        &EntityHelper::SimTick,
        &EntityHelper::RenderTick,
    };
    // The turn's number is the index, so the rows must keep the order of the enum.
    const Hook hook = HOOKS[static_cast<size_t>(turn)];
    // Places aren't checked against the size here, so every helper must have been created before
    // the first call.
    for (uint8_t place : m_plan->Places(turn)) (m_helpers[place].get()->*hook)();
}

EntityHelper* EntityController::Find(HelperKind kind) const {
    const int place = m_plan && kind != HelperKind::NONE ? m_plan->PlaceOf(kind) : -1;
    // The size check matters while helpers are still being created: with two made, place 3 gives
    // null, though HasHelper already says true.
    return place < 0 || place >= static_cast<int>(m_helpers.size()) ? nullptr : m_helpers[place].get();
}

bool EntityController::HasHelper(HelperKind kind) const {
    return m_plan && kind != HelperKind::NONE && m_plan->PlaceOf(kind) >= 0;
}

EntityHelper* EntityController::FirstOf(std::span<const HelperKind> kinds) const {
    // The order of kinds is the order of preference; an empty list gives null.
    for (HelperKind kind : kinds)
        if (EntityHelper* helper = Find(kind)) return helper;
    return nullptr;
}

bool EntityController::HasTag(TagEnum tag) const {
    return m_tag && m_tag->HasTag(tag);
}

void EntityController::Reset(bool resetDisplay) {
    m_cachedArtset = TagEnum::NULL_TAG;
    troopDamageBeingDoneToMe = 0;
    myCurrentTroopTarget = nullptr;
    m_isSafeToDismiss = true;
    initialOwnerId = 0;
    battleId = 0;
    m_wallAttackerCount = 0;
    m_fireBubbleText = false;
    m_unreadEntries.reset();
    if (EntityHelper* upgrade = Find(HelperKind::UpgradeHelper)) upgrade->InvalidateCaches();
    // A task left running would carry on into the entity's next use.
    StopAllTasks();
    m_isNationOverriden = false;
    m_killedAudioFlag = false;
    m_buildingRegenerating = false;
    m_creatingFactory = nullptr;
    if (m_overlay) m_overlay->Reset();
    m_particleEffectsTracking.clear();
    currentDisplayAction = TagEnum::NULL_TAG;
    attackMode = isInAnimationInterrupt = false;
    if (auto* arrows = GetComponent<MovableArrows>()) arrows->Reset();
    if (m_tag) m_tag->Reset();
    // With resetDisplay false only this step is skipped; the overlay and isobody are still reset.
    if (display && resetDisplay) display->Reset();
    if (isobody) isobody->Reset();
    m_uniqueId = -1;
    InSimulation = false;
    m_stats->Reset();
    m_maxStats->Reset();
    if (EntityHelper* selectedInfo = Find(HelperKind::SelectedInfoHelper)) selectedInfo->Reset();
    StopParticle(TagEnum::NULL_TAG);
    m_bubbleTextMessage.clear();
    // Last, so that helpers reset against an entity already out of the simulation, with empty
    // stats and no unique id.
    Call(HelperOrder::Turn::RESET);
}

}  // namespace game
