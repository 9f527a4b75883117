/*
 * Fits the general training queue to tactics: it supplies the kinds on offer, their price, size
 * and build time, and the place where finished ones go. The base class keeps the entries and the
 * clock, asks CanDeliver before it hands over a due item, and then calls Deliver, which adds to
 * the player's inventory. Room belongs to the player and not to the building, so a full inventory
 * holds this queue up.
 */
#include "battle/training/SpellFactoryHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/ArmyRows.h"
#include "battle/army/TroopMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/training/TrainingIcons.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/overlays/ActionIconData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/production/ResourceRows.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

SpellFactoryHelperConfig::SpellFactoryHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& spell : node.FindChildren("spell"))
        spellTypes.push_back(Util::BXmlTagEnumNoEdit(spell, "type"));
}

void SpellFactoryHelper::SimTick() {
    TrainingQueue::SimTick();
    // The base class has ticked by now, so what was due is already in the inventory. Postpone
    // follows whether or not there was something to remind of.
    if (!Main::IsAtPeacefulHome() || ec.GetLevel() < 1 || ec.IsUpgrading() || !m_reminder.IsDue()) return;
    if (CanCreateAnySpell()) m_reminder.Remind(ec, "reminder_tactics", TrainingReminder::CYAN);
    m_reminder.Postpone();
}

// The building is saved with the player's next save, because the world isn't ready to be saved yet.
void SpellFactoryHelper::ApplyLibraryDependentStats() {
    if (!Main::IsAtPeacefulHome() || !FinishAllDue()) return;
    Main::OnHarvestSave(ec);
    Main::SavePlayerModel();
}

void SpellFactoryHelper::UpdateProgressBar() {
    // An empty queue has to leave here, because ShowProgressBar reads the front entry. Below, -1
    // stands for a stopped queue, and the lower bound of 0 keeps an item that is merely overdue
    // from being shown as stopped.
    if (m_entries.empty() || ec.IsUpgrading()) return HideProgressBar();
    const double secondsLeft = IsStopped() ? -1 : std::max(RemainingTimeInQueue(), 0.0);
    ShowProgressBar(TagEnum::progress_bar_research, secondsLeft);
}

// --- the kinds that it offers

const std::vector<TagEnum>& SpellFactoryHelper::GetKinds() const {
    return ec.c->spellFactoryHelperConfig->spellTypes;
}

bool SpellFactoryHelper::IsSpellUnlocked(TagEnum type) const {
    return ec.GetStats().Get(Util::GetUnlockKey(ToText(type))) > 0;
}

Cost<TagEnum> SpellFactoryHelper::PriceOf(TagEnum kind) const {
    return {SpellMgr::GetBuildCostKey(kind), SpellMgr::GetBuildCostAmount(kind)};
}

int32_t SpellFactoryHelper::HousingOf(TagEnum kind) const {
    const SpellConfig* spell = SpellConfig::Get(kind);
    return spell ? spell->popValue : 0;
}

double SpellFactoryHelper::BuildTimeOf(TagEnum kind) const {
    return SpellMgr::GetBuildTime(kind);
}

std::string SpellFactoryHelper::PictureOf(TagEnum kind) const {
    return Util::GetSpellSpriteName(kind, ec.pm->GetSpellLevel(kind));
}

bool SpellFactoryHelper::CanCreateAnySpell() const {
    return GetEnqueuedHousing() < GetFreeRoom() && std::ranges::any_of(GetKinds(), [this](TagEnum kind) {
               return IsSpellUnlocked(kind) && PriceOf(kind).Amount < OwnerTotal(PriceOf(kind).ResourceType);
           });
}

// --- the queue

int32_t SpellFactoryHelper::GetQueueCapacity() const {
    return OwnerTotal(TagEnum::SPELLS) + OwnerTotal(TagEnum::BONUS_SPELLS);
}

int64_t SpellFactoryHelper::GetHoused() const {
    return ec.pm->GetTotalSpellCount();
}

void SpellFactoryHelper::EnqueueSpell(TagEnum spellType) {
    Enqueue(spellType);
    Main::UpdateEntity(ec);
}

void SpellFactoryHelper::DequeueSpell(TagEnum spellType) {
    Dequeue(spellType);
    Main::UpdateEntity(ec);
}

void SpellFactoryHelper::OnBought(TagEnum kind) {
    // Buy calls this after queuing, so a tactic bought by hand also leaves the player's retrain
    // list.
    ec.pm->TryToRemoveFromRetrainSpells(kind);
}

bool SpellFactoryHelper::CanDeliver(TagEnum) const {
    // While this is false a due item stays at the front and IsStopped reports true. The kind
    // doesn't matter: one free place is enough, whatever the item's size.
    return !IsAtSpellCapacity() && !ec.IsUpgrading();
}

void SpellFactoryHelper::Deliver(TagEnum kind) {
    ec.pm->AddToSpellInventory(kind);
    TroopMgr::SetDirty();
    // Overrides the clock that FinishFrontIfDue has just set. With items of 60 seconds and a clock
    // 300 seconds back, the next item would otherwise inherit 240 seconds from the time when there
    // was no room; now it needs its full 60.
    if (IsAtSpellCapacity()) SetClock(Main::getTime());
}

std::vector<SpellBucket> SpellFactoryHelper::GetSpellBuckets() const {
    std::vector<SpellBucket> buckets;
    for (const auto& [kind, count] : m_entries) buckets.push_back({kind, count});
    return buckets;
}

JsonValue SpellFactoryHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap({{"m_spellBuckets", SpellBucket::GetSaveObject(GetSpellBuckets())},
                                         {"m_lastProcessedTimestamp", JsonValue(Clock()).ToText()}});
    SavePaid(save);
    return save;
}

void SpellFactoryHelper::LoadObject(const JsonValue& save) {
    if (!save.IsMap()) return;
    std::vector<SpellBucket> buckets;
    SpellBucket::LoadObject(buckets, save["m_spellBuckets"]);
    // The entries go first, because LoadPaid drops the amounts of kinds that aren't queued. Kinds
    // without a config are left out, and Append merges repeated kinds and ignores counts below 1.
    m_entries.clear();
    for (const SpellBucket& bucket : buckets)
        if (SpellConfig::Get(bucket.spellType)) Append(bucket.spellType, bucket.count);
    LoadPaid(save);
    LoadClock(save);
}

// --- the action bar and the info windows

void SpellFactoryHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading()) return;
    ActionIconData tactics = ActionIconData::Make("spell_factory_powers_button", "tactics");
    // The icon can outlive the building, so the action holds a Ref and looks the helper up again
    // at the tap.
    tactics.action = [self = engine::Ref(&ec)] {
        auto* factory = self ? self->Get<SpellFactoryHelper>() : nullptr;
        if (!factory) return;
        factory->DoDoubleTapAction();
        if (self->HasTag(TagEnum::war_academy)) factory->TryTacticSpaceFtue();
    };
    list.push_back(std::move(tactics));
    TrainingIcons::AddFinishAll(list, "tactics_finish_army");
    TrainingIcons::AddRetrain(list);
}

void SpellFactoryHelper::DoDoubleTapAction() {
    if (ec.IsUpgrading()) return;
    WinMgr::ShowTrainSpells(ec, false);
    m_reminder.Restart();
}

void SpellFactoryHelper::TryTacticSpaceFtue() {
    // While rails are enabled the stat stays as it is, so a later tap can still start this guide.
    // Once started it is noted and saved, and doesn't come again.
    if (OwnerTotal(TagEnum::STAT_FTUE_TACTIC_SPACE) >= 1 || RailsMgr::IsEnabled()) return;
    RailsMgr::Go("tactic_space");
    ec.pm->SimAdd(TagEnum::STAT_FTUE_TACTIC_SPACE, 1);
    Main::SavePlayerModel();
}

void SpellFactoryHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    // Counts housing and not pieces: two queued tactics of size 3 add 6. Only this building's
    // queue is included, while GetHousing also adds those of the other factories.
    const int32_t used = GetEnqueuedSpellCount() + ec.pm->GetTotalSpellCount();
    list.push_back(ArmyRows::Capacity("action_sub_spell_capacity", used, GetQueueCapacity(), ArmyRows::TACTICS_ICON));
    if (const int32_t bonus = OwnerTotal(TagEnum::BONUS_SPELLS); bonus > 0)
        list.push_back(ArmyRows::Text("nation_bonus_title",
                                      MiscMessageMgr::GetWithLoc("nation_bonus_korea_spells", bonus),
                                      ArmyRows::TACTICS_ICON));
    ArmyRows::AddVipTrainingTime(list, TagEnum::TACTIC_TIME_REDUCTION);
}

void SpellFactoryHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    // The bonus is added to the highest level's amount because GetQueueCapacity contains it too;
    // without it the two figures wouldn't compare.
    list.push_back(ResourceRows::NextLevel("action_sub_spell_capacity", GetQueueCapacity(),
                                           ec.GetMaxLevelAmount(TagEnum::SPELLS) + OwnerTotal(TagEnum::BONUS_SPELLS),
                                           ec.GetNextLevelAmount(TagEnum::SPELLS)));
    list.back().spriteId = ArmyRows::TACTICS_ICON;
}

template <>
inline constexpr bool TICKS_AT_HOME_ONLY<SpellFactoryHelper> = true;
REGISTER_HELPER(SpellFactoryHelper, SpellFactoryHelperConfig);

}  // namespace game
