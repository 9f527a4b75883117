/*
 * Fills the training window with one card for each bucket of the stronghold's store, and lets a
 * tap on a card activate one kind. The store holds the data and its order: a sort button has the
 * store reorder its buckets, and Refresh then lays the cards out in the order it finds. The window
 * itself remembers just the chosen sort and its direction, which drive the arrows and are
 * forgotten when the building changes.
 */
#include "battle/training/windows/TrainArmySpellsWinController.h"

#include "app/Main.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

using Store = TroopSpellContainerHelper;
const engine::TemplateComponent<StrongholdSlotController> s_strongholdSlot("StrongholdSlotController");

// Ties a button, through a pointer to member, to its sort type and its history event, so Init and
// ShowSortArrows can walk the same table; a new sort needs one more row here and no new branch.
struct StrongholdSortButton {
    TrainArmySpellsWinController::Part TrainArmySpellsWinController::*button;
    Store::SortType sortType;
    const char* event;
};
// The click callbacks keep references to these rows, so the table must outlive the window. As a
// namespace constant it does; a local array in Init would leave them dangling.
constexpr StrongholdSortButton STRONGHOLD_SORTS[] = {
    {&TrainArmySpellsWinController::sortAZ, Store::SORT_ALPHA, "train_army_spells_win_sort_alpha"},
    {&TrainArmySpellsWinController::sortRecent, Store::SORT_RECENT, "train_army_spells_win_sort_recent"},
    {&TrainArmySpellsWinController::sortTroopAmount, Store::SORT_AMOUNT, "train_army_spells_win_sort_amount"},
    {&TrainArmySpellsWinController::sortTroopLevel, Store::SORT_LEVEL, "train_army_spells_win_sort_level"},
};

}  // namespace

// A slot can be given a different bucket on a later refresh, so everything that depends on the
// kind is set again here. SetKind has to come first, because the names and the processing state
// are read back through GetKind. Greying the button out changes its look, while the click handler
// is attached either way.
void StrongholdSlotController::SetTroopSpell(const SpellBucket& bucket, EntityController& stronghold) {
    const Store& store = *stronghold.Get<Store>();
    m_stronghold = &stronghold;
    SetKind(bucket.spellType);
    ShowUnit(true);
    upgradeAvailableButton->SetActive(false);
    Object().SetName(ToText(GetKind()) + "_slot");
    amountLabel->SetText("x" + std::to_string(bucket.count));
    loadingSnake->SetActive(store.IsProcessing(GetKind()));
    buyButton->Object().SetName(ToText(GetKind()));
    (store.CanActivateTroopSpells() ? Util::GreenOutButton : Util::GrayOutButton)(buyButton);
    buyButton->SetOnClick(engine::Callback<>(this, [this] { ActivateSpell(); }));
}

// A near server answers between the two taps of a double tap, when the card may already show another kind.
void StrongholdSlotController::ActivateSpell() {
    constexpr double DOUBLE_TAP_SECONDS = 0.4;
    DBG::AddEventHistory("train_spells_buy");
    // A tap that is turned down doesn't move m_lastAddedTime, so the wait runs from the last
    // accepted tap. With one accepted at 10.0 s, a tap at 10.3 s is dropped and one at 10.5 s goes
    // through.
    if (!m_stronghold || Main::getUnwarpedTime() - m_lastAddedTime < DOUBLE_TAP_SECONDS) return;
    m_lastAddedTime = Main::getUnwarpedTime();
    m_stronghold->Get<Store>()->ActivateTroopSpell(GetKind());
}

void TrainArmySpellsWinController::Init() {
    for (const StrongholdSortButton& sort : STRONGHOLD_SORTS)
        Util::SetOnClick(this->*sort.button, engine::Callback<>(this, [this, &sort] {
                             DBG::AddEventHistory(sort.event);
                             OnSortButtonClick(sort.sortType);
                         }));
}

void TrainArmySpellsWinController::OnBuildingChanged() {
    // With no sort remembered, both arrows of each button go dark, and the first tap in the new
    // building starts as descending whatever m_ascending still holds.
    m_sortType.reset();
    ShowSortArrows();
    ShowCounter(TagEnum::NULL_TAG);
    cardWin->ResetPosition();
}

void TrainArmySpellsWinController::Refresh() {
    const Store& store = *GetBuilding()->Get<Store>();
    const std::vector<SpellBucket>& buckets = store.GetStrongholdBuckets();
    const auto slots = ResizeSlotList<StrongholdSlotController>(*cardGrid, *cardSlot, buckets.size());
    for (size_t i = 0; i < buckets.size(); ++i) slots[i]->SetTroopSpell(buckets[i], *GetBuilding());
    noTroopsLabel->SetActive(buckets.empty());
    UpdateCapacityLabel(store);
}

void TrainArmySpellsWinController::UpdateCapacityLabel(const Store& store) {
    bool hasBonus = false;
    // The call also reports through hasBonus, so it stands in a statement of its own. Inside the
    // argument list below, the flag could be read before it was set.
    const std::string capacity = std::to_string(store.GetTroopSpellCapacity(true, hasBonus));
    ShowCapacity("action_sub_troop_spell_capacity", std::to_string(store.GetActiveTroopSpellCount()),
                 hasBonus ? Extensions::Colorized(capacity, UIMarkup::bonusAgainstDarkBrownColor) : capacity);
}

void TrainArmySpellsWinController::OnSortButtonClick(SortType sortType) {
    if (!GetBuilding()) return;
    // Must run before m_sortType is overwritten, or the comparison would always hold. The first
    // tap on a button gives descending, the second ascending, the third descending again; moving
    // to another button starts at descending.
    m_ascending = m_sortType == sortType && !m_ascending;
    m_sortType = sortType;
    GetBuilding()->Get<Store>()->SortSpellBuckets(sortType, m_ascending);
    ShowSortArrows();
    UpdateUI();
    cardWin->ResetPosition();
}

void TrainArmySpellsWinController::ShowSortArrows() {
    for (const StrongholdSortButton& sort : STRONGHOLD_SORTS) {
        const engine::SceneObject& button = *(this->*sort.button);
        // An empty m_sortType equals no sort type, so neither arrow shows until a button is
        // tapped.
        button.FindChild("up")->SetActive(m_sortType == sort.sortType && m_ascending);
        button.FindChild("down")->SetActive(m_sortType == sort.sortType && !m_ascending);
    }
}

REGISTER_WINDOW(TrainArmySpellsWinController);

}  // namespace game
