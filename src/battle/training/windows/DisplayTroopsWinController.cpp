/*
 * Lists the army that the player owns and lets single entries be removed. GetOwnedArmy builds the
 * items afresh for each redraw, and UpdateUI hands them to reused slots. The window's
 * troopToRemove is the only record of the open bubble: a tap changes it and redraws every slot, so
 * at most one kind has its bubble open. Removal goes through UtilTraining.
 */
#include "battle/training/windows/DisplayTroopsWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/UnitCardController.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<DisplayTroopsWinController> s_displayTroopsWin("DisplayTroopsWinController");
const engine::TemplateComponent<DisplayTroopsSlotController> s_displayTroopsSlot("DisplayTroopsSlotController");

OwnedArmyItem OwnedTroop(const TroopModel& entry) {
    const TagEnum kind = entry.troopType;
    // Troops for a single battle can't be removed here, except air mercenaries from the
    // stronghold, which DismissOne can give back.
    const bool isForOneBattle = Util::KindHasTag(kind, TagEnum::single_battle_type) && !Util::IsStrongholdAirMerc(kind);
    return {kind, entry.numTroops, UnitCardController::GetPicture(kind), !isForOneBattle};
}

// A tactic outside the capacity can be removed only if it came from the stronghold. The count is
// hidden for tactics with recursiveCast.
OwnedArmyItem OwnedTactic(const SpellConfig& tactic) {
    return {tactic.name, Main::pm()->GetSpellCount(tactic.name), UnitCardController::GetPicture(tactic.name),
            !tactic.capExempt || tactic.strongholdSpell, !tactic.recursiveCast};
}

}  // namespace

std::vector<OwnedArmyItem> DisplayTroopsWinController::GetOwnedArmy() {
    PlayerModel& player = *Main::pm();
    std::vector<OwnedArmyItem> items;
    bool hasMercenaries = false;
    // Gathers the troops before the loop reads them. Kinds with none left are skipped, whereas
    // tactics with a count of 0 stay in the list and are drawn grey.
    TroopMgr::GatherTroops();
    for (const TroopModel& entry : TroopMgr::GetTroops()) {
        if (entry.numTroops < 1) continue;
        if (TroopConfig::IsMercenary(entry.troopType))
            hasMercenaries = true;
        else
            items.push_back(OwnedTroop(entry));
    }
    // All mercenary kinds share one item, whose count of 1 stands for the group and not for a
    // number of units.
    if (hasMercenaries) items.push_back({TagEnum::mercenary_army, 1, "mercenary_army"});
    if (player.HasDonatedTroops2())
        items.push_back({TagEnum::donated_troops, 1, player.GetAllianceCrestSprite(), false});
    // Tactics without a configuration are passed over, as there is nothing to describe them.
    for (const auto& [kind, count] : player.GetSpellInventory())
        if (const SpellConfig* tactic = SpellConfig::Get(kind)) items.push_back(OwnedTactic(*tactic));
    return items;
}

void DisplayTroopsWinController::UpdateUI() {
    const std::vector<OwnedArmyItem> items = GetOwnedArmy();
    // When the last unit of a kind is gone, its bubble is closed, or it would open again once the
    // player gets that kind back.
    if (std::ranges::count(items, troopToRemove, &OwnedArmyItem::kind) == 0) troopToRemove = TagEnum::NULL_TAG;
    const auto slots = ResizeSlotList<DisplayTroopsSlotController>(*grid, *slot, items.size());
    for (size_t i = 0; i < items.size(); ++i) slots[i]->Set(items[i], *this);
    noArmyLabel->SetActive(items.empty());
}

void DisplayTroopsSlotController::Set(const OwnedArmyItem& item, DisplayTroopsWinController& list) {
    // The list is still empty on the first call only, so reused slots don't attach their handlers
    // twice. The handlers read m_item when they run and so follow whatever the slot shows by then.
    if (!m_list) {
        Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { OnTap(); }));
        Util::SetOnClick(infoButton, engine::Callback<>(this, [this] { UnitCardController::ShowInfo(m_item.kind); }));
        removeButton->SetAction([this] { TryRemove(); });
    }
    m_list = &list;
    m_item = item;
    Object().SetName("owned_" + ToText(item.kind));
    Extensions::SetUISpriteNameUsingXmlId(frontSprite, item.picture);
    frontSprite->SetColor(item.count < 1 ? engine::Color{0.5f, 0.5f, 0.5f, 1} : engine::Color{1, 1, 1, 1});
    countLabel->SetText(item.showsCount ? "x" + std::to_string(item.count) : "");
    infoRemoveBubble->SetActive(item.kind == list.troopToRemove);
}

void DisplayTroopsSlotController::OnTap() {
    // Without a remove option the bubble has no use, so the tap goes straight to the explanation.
    // Otherwise a second tap on the same kind closes its bubble.
    if (!m_item.canRemove) return UnitCardController::ShowInfo(m_item.kind);
    m_list->troopToRemove = m_list->troopToRemove == m_item.kind ? TagEnum::NULL_TAG : m_item.kind;
    m_list->UpdateUI();
}

// The window redraws the strip when the army has changed.
void DisplayTroopsSlotController::TryRemove() {
    if (m_item.kind != TagEnum::mercenary_army) return Util::DismissOne(m_item.kind);
    // The press is ended before the popup opens, because a button that repeats while held could
    // otherwise ask again. Mercenaries need this confirmation since they all leave together; other
    // kinds go one at a time.
    removeButton->Release();
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("remove_mercs_title"),
                              MiscMessageMgr::GetWithLoc("remove_mercs_body"), Util::DismissMercenaries, {});
}

}  // namespace game
