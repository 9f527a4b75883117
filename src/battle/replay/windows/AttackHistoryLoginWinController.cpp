/*
 * Fills a window with one row for each attack record. The records come either from the server,
 * through UpdateUI and _UpdateByAHDS, or from a caller of ShowOnLoad. Both ways filter and sort
 * them and then have Fill rebuild the rows, but only ShowOnLoad leaves a count of attacks behind;
 * the other resets it to 0.
 */
#include "battle/replay/windows/AttackHistoryLoginWinController.h"

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/windows/BattleUI.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAttacks.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void AttackHistoryLoginWinController::UpdateUI() {
    // The window may be gone when the answer comes, so the callback holds a Ref and tests it
    // before use. A null answer leaves the present rows alone.
    ServerHVMREST::LoadFullAttackHistory(Main::pm()->id(), [self = engine::Ref(this)](const JsonValue& list) {
        if (!self || list.IsNull()) return;
        Records records;
        for (const JsonValue& item : list.Items())
            if (auto record = AttackHistoryData::FromServer(item)) records.push_back(std::move(record));
        self->_UpdateByAHDS(std::move(records));
    });
}

void AttackHistoryLoginWinController::_UpdateByAHDS(Records records) {
    // Keeps only the records in which the player is the one attacked.
    std::erase_if(records, [](const auto& record) { return record->attackee.id != Main::pm()->id(); });
    std::ranges::stable_sort(records, std::greater(), &AttackHistoryData::attackTime);
    Fill(records);
    attackCount = 0;
}

void AttackHistoryLoginWinController::ShowOnLoad(Records records) {
    std::erase_if(records, [](const auto& record) { return record->seen; });
    std::ranges::stable_sort(records, std::less(), &AttackHistoryData::attackTime);
    Fill(records);
    // Taken after the filter, so records already seen don't count.
    attackCount = static_cast<int32_t>(records.size());
    for (const auto& record : records) {
        Main::pm()->UpdateDefenseCount();
        DBG::Log(Util::CreateReplayLog(*record), DBG::WARN);
    }
    // With nothing unseen the window isn't opened, though Fill has already emptied its rows.
    if (!records.empty()) WinMgr::SetActiveAnimated(&Object(), true);
}

void AttackHistoryLoginWinController::Fill(const Records& records) {
    // Removes the rows of the previous fill, which would otherwise pile up.
    Util::DestroyChildren(*attackHistoryLoginSlotContainer, true);
    for (const auto& record : records) {
        engine::SceneObject& row = *engine::AddChild(*attackHistoryLoginSlotContainer, *attackHistoryLoginSlot);
        const auto write = [&row](const char* label, const std::string& text) {
            row.FindDescendant(label)->GetComponent<engine::Label>()->SetText(text);
        };
        row.SetName("Slot " + std::to_string(record->uniqueId));
        // Switched on explicitly, so the row shows even if the slot it is copied from is inactive.
        row.SetActive(true);
        write("attackerNameLabel", BattleUI::SafeName(record->attacker.name));
        write("attackerLevelLabel", std::to_string(record->attackerLevel));
        // Only a loss gets the error colour: -12 does, while 0 and 12 get the success colour.
        write("trophyLabel",
              Extensions::Colorized(std::to_string(record->ratingDelta),
                                    record->ratingDelta < 0 ? UIMarkup::errorColor : UIMarkup::successColor) +
                  "[trophy]");
        write("timeLabel", BattleUI::TimeAgo(record->attackTime));
    }
}

REGISTER_WINDOW(AttackHistoryLoginWinController);

}  // namespace game
