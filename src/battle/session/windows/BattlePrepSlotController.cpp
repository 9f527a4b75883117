/*
 * Fills one cell of the preparation window in either of two roles: an entry with its picture,
 * count and info button, or the button that leads to more entries. Each role turns on its own
 * button and turns off the other's, so a cell that is kept between refreshes can change roles.
 * Both click actions ask RailsMgr at the moment of the click, so a cell filled earlier still obeys
 * the current guidance.
 */
#include "battle/session/windows/BattlePrepSlotController.h"

#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

using PrepKind = BattlePrep::Item::Kind;

const engine::TemplateComponent<BattlePrepSlotController> s_battlePrepSlot("BattlePrepSlotController");

// Decides only whether the count gets its backing; Show writes the count text either way. A type
// other than a unit needs a SpellConfig entry, so one without an entry gets no backing.
bool HasCountInPreparation(const BattlePrep::Item& item) {
    if (item.kind == PrepKind::Unit) return TroopConfig::GetType(item.type) != TagEnum::general;
    const SpellConfig* tactic = SpellConfig::Get(item.type);
    return tactic && !tactic->recursiveCast;
}

}  // namespace

void BattlePrepSlotController::Show(const BattlePrep::Item& item) {
    constexpr engine::Color DEFENDING{0.5f, 0.5f, 0.5f, 0.75f};
    Object().SetName(ToText(item.type));
    infoButton->SetActive(true);
    addButton->SetActive(false);
    if (item.kind == PrepKind::Unit)
        picture->ShowUnit(item.type, item.level, item.nation);
    else if (item.kind == PrepKind::Tactic || item.kind == PrepKind::TroopTactic)
        picture->ShowTactic(item.type, item.level);
    else
        picture->Show(ToText(item.type));
    const bool isDefending = item.kind == PrepKind::Coalition && Util::IsDefensiveCoalition(item.type);
    picture->SetTint(isDefending ? DEFENDING : engine::Color{});
    defensiveLabel->SetActive(isDefending);
    textBacking->SetActive(HasCountInPreparation(item));
    countLabel->SetText("[x]" + std::to_string(item.count));
    // The item is captured by value because the Contents it comes from is a local of the group
    // view's Show and is gone by the time of a click.
    Util::SetOnClick(infoButton, engine::Callback<>([item] {
                         if (RailsMgr::ShouldAllowBattlePrepWinAction()) Explain(item);
                     }));
}

void BattlePrepSlotController::SetIsAddButton(void (*add)(), bool ftueRename) {
    Object().SetName(ftueRename ? "ftueSlotController" : "addSlot");
    addButton->SetName(ftueRename ? "ftueAddButton" : "addButton");
    infoButton->SetActive(false);
    addButton->SetActive(true);
    Util::SetOnClick(addButton, engine::Callback<>([add] {
                         if (RailsMgr::ShouldAllowBattlePrepWinAction()) add();
                     }));
}

void BattlePrepSlotController::Explain(const BattlePrep::Item& item) {
    switch (item.kind) {
        case PrepKind::Unit:
            if (const auto troop = TroopConfig::Get(item.type))
                WinMgr::ShowTroopInfoWin(*troop, item.level, item.nation, TagEnum::NULL_TAG);
            return;
        case PrepKind::Tactic:
            // A tactic whose tag text contains "summon" is explained by the army marker window,
            // like a troop tactic.
            if (ToText(item.type).find("summon") == std::string::npos)
                return WinMgr::ShowSpellInfoWin(item.type, item.level);
            [[fallthrough]];
        case PrepKind::TroopTactic:
            return WinMgr::ShowArmyMarkerInfoWin(item.type);
        case PrepKind::Blessing:
            return WinMgr::ShowBlessingInfoWin(item.type, 1, false);
        case PrepKind::Coalition:
            return WinMgr::ShowInfoWinSimple(item.type, item.level, nullptr, true, false);
    }
}

}  // namespace game
