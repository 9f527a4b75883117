/*
 * Researches units in the armory, in either of two slots. ResearchHelper, the base class, holds
 * the slots, and the overrides here tell it the time, price, level and names of what a slot
 * contains, computed from a ResearchOffer. StartResearch occupies a slot through Begin, while
 * StartInstantResearch goes straight to Collect. Collect raises the unit through Raise, then shows
 * the window for claiming it. Raise changes the player's levels, grants experience and refreshes
 * the buildings that depend on them.
 */
#include "progression/armory/ArmoryHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/training/TrainingQueue.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/armory/ResearchUtils.h"
#include "progression/armory/windows/ResearchWinController.h"
#include "progression/armory/windows/WinMgrResearch.h"
#include "progression/collections/EmbassyHelper.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "progression/research/ResearchJob.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/speedups/JobIcon.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

namespace {

// A research in one slot as something that can be sped up. Picture and description are made from
// the unit and level at construction.
class UnitResearchJob final : public ResearchJob {
  public:
    UnitResearchJob(ArmoryHelper& armory, bool firstSlot, TagEnum unit, int32_t level)
        : ResearchJob(armory, firstSlot, level, GetResearchedPicture(unit, level),
                      GetResearchedDescription(unit, level)) {}

    static void ListRunning(List& jobs) {
        // Only the first armory found is asked. If there is none, or it has no ArmoryHelper, no
        // job is added.
        const auto building = TagQuery::First(TagEnum::armory);
        auto* armory = building ? building->Get<ArmoryHelper>() : nullptr;
        for (const bool firstSlot : {true, false})
            if (armory && armory->IsResearching(firstSlot)) jobs.push_back(armory->MakeSpeedableTarget(firstSlot));
    }

  private:
    TagEnum GetItemTag() const override { return TagEnum::armory; }
};

}  // namespace

// What distinguishes the armory for the base class. LoadObject uses slotKey too, as the name under
// which it puts the value of an old save.
const ResearchHelper::Traits ArmoryHelper::TRAITS{.serverTarget = "armory",
                                                  .secondSlotName = "blacksmith_second_slot",
                                                  .inSecondSlot = "second_slot",
                                                  .finishName = "troop_upgrade",
                                                  .pick = GuitarPick::Icon::Armory,
                                                  .actionIcon = "anvil",
                                                  .progressIconType = "isSpriteLarge",
                                                  .slotKey = "m_itemBeingResearched",
                                                  .freeSlot = "null",
                                                  .secondSlotStat = TagEnum::NULL_TAG,
                                                  .firstSlotWinsTies = true};

ArmoryHelper::ArmoryHelper(EntityController& entity) : ResearchHelper(entity, TRAITS) {}

ArmoryHelper::~ArmoryHelper() {
    // Repeats what OnRemovedFromSimulation does, for a helper that is destroyed without being
    // removed first; the manager must not keep a reference to it.
    LocalNotifManager::UnregisterNotifSource(*this);
}

const ArmoryHelperConfig& ArmoryHelper::Config() const {
    // The entity's config must have an armoryHelperConfig, as it is dereferenced without a test.
    return *ec.c->armoryHelperConfig;
}

void ArmoryHelper::OnAddedToSimulation() {
    ResearchHelper::OnAddedToSimulation();
    // Only the armory of the player himself sends notifications, not one in a city that belongs to
    // another.
    if (ec.pm == Main::pm()) LocalNotifManager::RegisterNotifSource(*this);
}

void ArmoryHelper::OnRemovedFromSimulation() {
    ResearchHelper::OnRemovedFromSimulation();
    LocalNotifManager::UnregisterNotifSource(*this);
}

// Old saves, in which only troops could be researched, have another name for the first slot.
void ArmoryHelper::LoadObject(const JsonValue& save) {
    // The save is read-only, so the slot's name is added to a copy. It is added only if missing,
    // so a value under the present name is never overwritten.
    JsonValue current = save;
    if (const JsonValue* troop = save.Find("m_troopBeingResearched"); troop && !save.Has(TRAITS.slotKey))
        current.Set(std::string(TRAITS.slotKey), troop->ToText());
    ResearchHelper::LoadObject(current);
}

std::vector<LocalNotif> ArmoryHelper::onRetrieveNotif() const {
    const double left = GetResearchTimeLeft();
    // Written as a negation so that a time that is not a number is refused as well; left < 0 would
    // let it through.
    if (!IsResearching() || !(left >= 0)) return {};
    return {LocalNotifManager::CreateLocalNotif("notification_armory_research", LocalNotif::Category::ArmyLoadout, left,
                                                "armory_generic")};
}

// --- the lists

const std::vector<TagEnum>& ArmoryHelper::GetTroopTypes() const {
    return Config().troopTypes;
}

// The category is a position in ResearchCategory, and its list of kinds comes from this armory's
// config.
bool ArmoryHelper::IsIn(int32_t category, TagEnum type) const {
    return std::ranges::count(ResearchCategory::At(category).KindsOf(Config()), type) > 0;
}

// --- research

bool ArmoryHelper::StartResearch(TagEnum item) {
    const ResearchOffer offer = ResearchOffer::For(item);
    // Level 0 marks an offer that can't be researched.
    if (offer.level == 0 || offer.isAtMaximum) return false;
    // A scale counts only if the citizen config is enabled and it is positive; otherwise 1 leaves
    // the time as it is.
    const double timeScale = GlobalVars::TimeCitizenConfigEnabled && offer.timeScale > 0 ? offer.timeScale : 1;
    // Begin can refuse, and then no window needs an update.
    if (!Begin(ToText(item), item, {offer.resource, offer.amount}, timeScale)) return false;
    WinMgr::UpdateWindowsAfterUpgradeStateChanged(item);
    return true;
}

bool ArmoryHelper::StartInstantResearch(TagEnum item, bool deductResearchCost) {
    const ResearchOffer offer = ResearchOffer::For(item);
    // An item at its maximum is refused only when the resources are to be taken; RaiseTroop has
    // its own test for the maximum. An item that is already in a slot is refused, as it would be
    // raised twice.
    if (offer.level == 0 || (deductResearchCost && offer.isAtMaximum) || !ec.pm || IsItemBeingResearched(item))
        return false;
    if (deductResearchCost) {
        // Checked before anything is changed: with 400 of 500 needed the call fails and nothing is
        // taken. God mode skips this test but not the subtraction.
        if (!Main::GodMode() && ec.pm->GetTotalStat(offer.resource) < offer.amount) return false;
        RecordBeginning({.id = ToText(item), .item = item}, {offer.resource, offer.amount});
        ec.pm->SimSubtract(offer.resource, offer.amount);
    }
    // The item never enters a slot: a temporary one is passed on, so research that is running in
    // the real slots continues. Saving and refreshing are therefore done here.
    Collect({.id = ToText(item), .item = item}, ContinueWith(IsCurrentSlotFirst()));
    Save();
    RefreshWindow();
    return true;
}

bool ArmoryHelper::IsItemBeingResearched(TagEnum item) const {
    // Without the first test, NULL_TAG could match a slot that holds nothing.
    return item != TagEnum::NULL_TAG && (GetSlot(true).item == item || GetSlot(false).item == item);
}

bool ArmoryHelper::HasTimeScale(TagEnum item) const {
    // The item is known to be in one of the slots, so if it isn't in the first it is in the
    // second. The comparison yields a bool and thus selects the overload for slots.
    return IsItemBeingResearched(item) && HasTimeScale(GetSlot(true).item == item);
}

std::vector<TagEnum> ArmoryHelper::GetResearchingArmoryTags() const {
    std::vector<TagEnum> items;
    // Research that is finished but not yet collected has no time left and is omitted.
    for (const bool firstSlot : {true, false})
        if (GetResearchTimeLeft(firstSlot) > 0) items.push_back(GetSlot(firstSlot).item);
    return items;
}

ResearchHelper::Amount ArmoryHelper::GetSecondSlotPrice() const {
    return {Config().secondSlotCostType, Config().secondSlotCost};
}

bool ArmoryHelper::HasMoreToResearch() const {
    // Neither the price nor the building's level matters here: a unit counts even if it can't be
    // afforded yet. HasReasonToRemind is stricter about both.
    const auto isOpen = [this](TagEnum unit) {
        return !IsItemBeingResearched(unit) && !ResearchOffer::For(unit).isAtMaximum &&
               !ResearchUtils::GetSpecialUnlockText(unit);
    };
    return std::ranges::any_of(ResearchCategory::All(), [&](const ResearchCategory& category) {
        return std::ranges::any_of(category.KindsOf(Config()), isOpen);
    });
}

bool ArmoryHelper::IsKnown(const ResearchSlot& slot) const {
    // An item that belongs to no category is unknown; its name and icon are then empty.
    return ResearchCategory::Of(slot.item) != nullptr;
}

// Computed anew each time, so that bonuses gained during the research shorten it.
double ArmoryHelper::TimeOf(const ResearchSlot& slot) const {
    return ResearchOffer::For(slot.item).time;
}

int32_t ArmoryHelper::LevelOf(const ResearchSlot& slot) const {
    return ResearchOffer::For(slot.item).level;
}

std::string ArmoryHelper::NameOf(const ResearchSlot& slot) const {
    return IsKnown(slot) ? GetResearchedName(slot.item, LevelOf(slot)) : std::string();
}

std::string ArmoryHelper::IconOf(const ResearchSlot& slot) const {
    return IsKnown(slot) ? GetResearchedPicture(slot.item, LevelOf(slot)) : std::string();
}

ResearchHelper::Amount ArmoryHelper::CurrentPriceOf(const ResearchSlot& slot) const {
    // The price by the present offer, which can differ from what was paid at the start.
    const ResearchOffer offer = ResearchOffer::For(slot.item);
    return {offer.resource, offer.amount};
}

std::string_view ArmoryHelper::SpendingOf(const ResearchSlot& slot) const {
    // Troop, then spell, and whatever is left is a coalition. Collect and Raise decide in the same
    // order, so a new sort of unit has to be added to all three.
    if (Util::IsTroop(slot.item)) return "troop_upgrade";
    return Util::GetSpellConfig(slot.item) ? "spell_research" : "coalition_research";
}

std::string_view ArmoryHelper::BeginningOf(const ResearchSlot& slot) const {
    return Util::IsTroop(slot.item) ? "upgrade" : "start";
}

SpeedableTarget::Ptr ArmoryHelper::MakeSpeedableTarget(bool firstSlot) {
    const ResearchSlot& slot = GetSlot(firstSlot);
    return SpeedableTarget::Make<UnitResearchJob>(*this, firstSlot, slot.item, LevelOf(slot));
}

void ArmoryHelper::ShowInfo(bool firstSlot) const {
    ResearchUtils::OpenResearchWinForUnit(GetSlot(firstSlot).item);
}

// --- the result

void ArmoryHelper::Collect(const ResearchSlot& done, const Action& next) {
    // Comes first, so that the level read next is the one just reached and the claim window shows
    // it.
    Raise(done.item);
    const int32_t level = GetResearchedLevel(done.item);
    if (Util::IsTroop(done.item))
        WinMgr::ShowResearchClaimTroop(done.item, level, next);
    else if (Util::GetSpellConfig(done.item))
        WinMgr::ShowResearchClaimSpell(done.item, level, next);
    else
        WinMgr::ShowResearchClaimCoalition(done.item, level, next);
    WinMgr::UpdateWindowsAfterUpgradeStateChanged(done.item);
}

void ArmoryHelper::Raise(TagEnum item) {
    if (!ec.pm) return;
    // Read before the unit is raised, because afterwards the offer is for another level.
    const int32_t xp = ResearchOffer::For(item).xp;
    if (Util::IsTroop(item))
        RaiseTroop(item);
    else if (Util::GetSpellConfig(item))
        ec.pm->UpgradeSpell(item);
    else
        RaiseCoalition(item);
    if (xp > 0) ec.pm->SimAdd(TagEnum::XP, xp);
    AddExperience(xp);
    // The queues are refreshed whatever was raised; factories without a queue are skipped.
    for (const TagEnum factory : {TagEnum::troop_factory, TagEnum::spell_factory})
        for (const auto& building : TagQuery::All(factory))
            if (TrainingQueue* queue = TrainingQueue::Of(building.Get())) queue->RefreshPicture();
}

void ArmoryHelper::RaiseTroop(TagEnum troop) {
    // An unlocked troop gains a level unless it is at its maximum. A locked one is only unlocked
    // and gains no level by this.
    if (ec.pm->IsTroopUnlocked(troop)) {
        if (!TroopConfig::UnitAtMaxLevel(troop)) ec.pm->UpgradeTroopLevel(troop);
        Util::UpdateTroopDisplay(troop, true);
    } else {
        ec.pm->UnlockTroop(troop);
    }
    // Generals can also stand in these buildings, which have to take over the new level.
    if (TroopConfig::GetType(troop) == TagEnum::general)
        for (const TagEnum post : {TagEnum::castle, TagEnum::general_defender})
            for (const auto& building : TagQuery::All(post))
                if (building) building->UpdateGeneralLevels();
    // Counts unlocking a troop as well as raising it.
    QuestMgr::AddLifetimeStat(TagEnum::troop_upgrade, 1);
}

void ArmoryHelper::RaiseCoalition(TagEnum coalition) {
    // Remembered because the embassy is told both levels, for example 2 and 3. Without an embassy
    // the level rises all the same and only the flags are left alone.
    const int32_t before = ec.pm->GetCoalitionLevel(coalition);
    ec.pm->UpgradeCoalitionLevel(coalition);
    const auto embassy = TagQuery::First(TagEnum::embassy);
    auto* flags = embassy ? embassy->Get<EmbassyHelper>() : nullptr;
    if (!flags) return;
    flags->UpdateCoalition(coalition, before, ec.pm->GetCoalitionLevel(coalition));
    Main::UpdateEntity(*embassy);
}

bool ArmoryHelper::HasReasonToRemind() const {
    // True for a unit that could be paid for now and whose category's building is high enough: if
    // level 6 is required, a building at level 5 gives no reason.
    const auto canResearch = [this](const ResearchCategory& category, TagEnum unit) {
        const ResearchOffer offer = ResearchOffer::For(unit);
        return !offer.isAtMaximum && category.GetBuildingLevel() >= offer.requiredLevel &&
               OwnerTotal(offer.resource) >= offer.amount;
    };
    return std::ranges::any_of(ResearchCategory::All(), [&](const ResearchCategory& category) {
        // Coalitions researched through the embassy give no reason for a reminder at the armory.
        return category.building != TagEnum::embassy &&
               std::ranges::any_of(category.KindsOf(Config()),
                                   [&](TagEnum unit) { return canResearch(category, unit); });
    });
}

// --- the window

void ArmoryHelper::OpenWindow() {
    WinMgr::ShowResearchTroopsWin(ec);
}

// Other open windows show the levels of units too, and what can be researched.
void ArmoryHelper::RefreshWindow() {
    // The research window is updated only while it is open; the other two calls are made in any
    // case.
    if (WinMgr::IsResearchWinActive()) WinMgr::researchWin()->UpdateUI();
    WinMgr::UpdateTradeWin();
    TroopMgr::SetDirty();  // makes the training windows refresh
}

bool ArmoryHelper::HideWindow() {
    // The result tells whether there was a window to hide.
    if (!WinMgr::IsResearchWinActive()) return false;
    WinMgr::HideResearchTroopsWin();
    return true;
}

REGISTER_HELPER(ArmoryHelper);
REGISTER_SPEEDABLE_JOBS(UnitResearchJob, Armory);

}  // namespace game
