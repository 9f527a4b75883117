/*
 * Fills the results screen of a war, including the chest the player has earned in it. The screen's
 * UpdateUI reads the result from WorldWarMgr and hands stars, attacks and victory to the chest
 * part, then fills the other sections one by one. The chest part turns those three values into a
 * chest id, the id into a loot table, and asks for the box's name and picture, which arrive later
 * through a callback. Init must run first, as it connects the buttons of both.
 */
#include "social/war/windows/WorldWarPostScreenController.h"

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerItems.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarReportController.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarPostScreenWarChest> s_postScreenChest("WorldWarPostScreenWarChest");

// The winner is either a clan's id or one of two special values, and both of these count as a tie.
// Callers test this before HasWon, which alone would make a tie look like a defeat.
bool IsTie() {
    return WorldWarMgr::GetWinner() == WorldWarMgr::TIE || WorldWarMgr::GetWinner() == WorldWarMgr::WALKOVER;
}
bool HasWon() {
    return WorldWarMgr::GetWinner() == Main::pm()->GetClanId2();
}

struct EarnedChest {
    const char *id, *improvementText;  // no id: none
};

// The tests run from the worst case up. No stars or no attacks give no chest, and unused attacks
// give the cadet chest even after a victory. With 2 attacks for each player, 3 stars from 1 attack
// earn the cadet chest, while 3 stars from 2 attacks earn the conqueror chest if the war was won
// and the combatant chest if not. The text belongs to the same case as the id.
EarnedChest FindEarnedChest(int32_t stars, int32_t attacks, bool wonWar) {
    using Config = WorldWarChestLootConfig;
    if (stars < 1 || attacks < 1) return {nullptr, "worldwar_war_chest_improve_no_chest"};
    if (attacks < WorldWarMgr::GetAttacksOfEach())
        return {Config::WAR_CHEST_ID_CADET, "worldwar_war_chest_improve_cadet"};
    return wonWar ? EarnedChest{Config::WAR_CHEST_ID_CONQUEROR, "worldwar_war_chest_improve_conqueror"}
                  : EarnedChest{Config::WAR_CHEST_ID_COMBATANT, "worldwar_war_chest_improve_combatant"};
}

}  // namespace

// --- the chest

void WorldWarPostScreenWarChest::Init() {
    Util::OnTap(chestButton, "world_war_results_chest_click", [] {
        // If the introduction takes over, the tap ends here and the results stay open. Otherwise
        // they are closed before the encyclopedia opens at its entry on war chests.
        if (RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_CHEST_INTRO, "world_war_chest_intro")) return;
        WinMgr::worldWarPostScreen()->Close();
        WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::WORLD_WAR, "encyclopedia_entry_worldwar_war_chests");
    });
}

void WorldWarPostScreenWarChest::UpdateUI(int32_t totalStarsEarned, int32_t attackCount, bool wonWar) {
    chestContainer->SetActive(GlobalVars::worldWarChestEnabled);
    featureDisabledText->SetActive(!GlobalVars::worldWarChestEnabled);
    // With chests switched off, the remembered reward stays as it is and nothing is asked of the
    // server.
    if (!GlobalVars::worldWarChestEnabled) return improvementText->SetText({});
    const EarnedChest chest = FindEarnedChest(totalStarsEarned, attackCount, wonWar);
    improvementText->SetText(MiscMessageMgr::GetWithLoc(chest.improvementText));
    const std::string reward =
        chest.id ? WorldWarChestLootConfig::Current().GetWarChestLootTable(chest.id, Main::pm()->GetAge()) : "";
    // The picture and the empty chest exclude each other. The reward decides, not the id, so a
    // chest whose loot table comes back empty is shown as empty too.
    Util::SetActive(chestSprite, !reward.empty());
    emptyChest->SetActive(reward.empty());
    // The exchange stores the new reward and returns the old one. If "a" follows "a", the method
    // stops, which keeps a name that has already arrived and avoids a second request. If "b"
    // follows "a", the general title returns and a request goes out. An empty reward resets the
    // title each time without asking.
    if (std::exchange(m_currentRewardChestId, reward) == reward && !reward.empty()) return;
    chestTitle->SetText(MiscMessageMgr::GetWithLoc("worldwar_war_chest_title"));
    // A reward that is not empty implies an id, which matters because a null pointer cannot be
    // turned into a std::string.
    if (!reward.empty()) AskForChest(chest.id);
}

// The server knows the box's name and picture. Until it answers, the title is the general one.
void WorldWarPostScreenWarChest::AskForChest(const std::string& chest) {
    WorldWarMgr::DescribeWarChest(chest,
                                  [self = engine::Ref(this), reward = m_currentRewardChestId](const MysteryBox& box) {
                                      // The answer may come after the screen is gone or after
                                      // another reward has replaced this one. Either way it is
                                      // dropped, so a late name cannot cover a newer one.
                                      if (!self || self->m_currentRewardChestId != reward) return;
                                      self->chestTitle->SetText(UIMarkup::Escape(box.displayName));
                                      // A box without a picture of its own leaves the sprite as it
                                      // was.
                                      if (!box.sprite.empty())
                                          Extensions::SetUISpriteNameUsingXmlId(self->chestSprite, box.sprite);
                                  });
}

// --- the screen

void WorldWarPostScreenController::Init() {
    WinMgr::BlockInput(Object());
    warChest->Init();
    Util::OnTap(closeButton, "world_war_results_home_click", [] {
        WinMgr::HideWorldWar();
        WinMgr::HideChatWin();
    });
    Util::OnTap(viewMapButton, "world_war_results_map_click", [this] { Close(); });
    Util::OnTap(reportsButton, "world_war_results_report_click", [] { WorldWarReportController::OpenOverResults(); });
    Util::OnTap(&startWarButton->Object(), "world_war_results_start_click", [] {
        // UpdateUI only grays the button out during a search, and a search may also begin after
        // the last update, so the state is tested again at the tap.
        if (!WorldWarMgr::IsSearchInFlight()) WinMgr::ShowWorldWarChooseParticipants();
    });
}

void WorldWarPostScreenController::Close() {
    WinMgr::HideWorldWarPostScreen();
    WinMgr::HandleReturnToWorldWarMapView();
}

void WorldWarPostScreenController::UpdateUI() {
    // The chest part reads no results itself. It depends on these three values, so a changed
    // result reaches it only through another UpdateUI.
    warChest->UpdateUI(WorldWarMgr::GetTotalStarsEarned(), WorldWarMgr::GetAttackCount(),
                       WorldWarMgr::HasPlayersSideWon());
    ShowAlliances();
    ShowOutcome();
    ShowScores();
    ShowBonus();
    ShowGlory();
    xpRows->Show(WorldWarMgr::GetEarnedXP());
    Util::SetActive(startWarButton, Main::pm()->AllianceRankAtLeast(AllianceRank::COLEADER));
    WorldWarMgr::IsSearchInFlight() ? Util::GrayOutButton(startWarButton) : Util::GreenOutButton(startWarButton);
}

void WorldWarPostScreenController::ShowAlliances() {
    const auto show = [](const Alliance* alliance, engine::Label& name, engine::Image& crest, engine::Label& level,
                         const char* missing) {
        // A missing alliance is logged and its labels keep their former content, while the other
        // side is still filled in.
        if (!alliance) return DBG::Log(missing, DBG::WARN);
        // Clan names are escaped so that characters in them are not read as markup by the label.
        name.SetText(UIMarkup::Escape(alliance->info.clanName));
        level.SetText(std::to_string(alliance->info.level));
        WarUI::ShowCrest(&crest, alliance);
    };
    show(WorldWarMgr::GetGoodAlliance(), *goodGuyName, *goodGuyCrest, *goodGuyLevelLabel,
         "World War Post Screen Update UI: good alliance is null");
    show(WorldWarMgr::GetBadAlliance(), *badGuyName, *badGuyCrest, *badGuyLevelLabel,
         "World War Post Screen Update UI: bad alliance is null");
}

void WorldWarPostScreenController::ShowOutcome() {
    resultLabel->SetText(MiscMessageMgr::GetWithLoc(IsTie()    ? "worldwar_post_screen_stalemate"
                                                    : HasWon() ? "worldwar_post_screen_victory"
                                                               : "worldwar_post_screen_defeat"));
    resultLabel->SetColor(IsTie()    ? engine::Color{0.5f, 0.5f, 0.5f}
                          : HasWon() ? engine::Color{0.45f, 0.95f, 0.35f}
                                     : engine::Color{1, 0.4f, 0.32f});
    // One of the two sprites is on after a decided war and neither after a tie.
    goodVictorySprite->SetActive(!IsTie() && HasWon());
    badVictorySprite->SetActive(!IsTie() && !HasWon());
}

void WorldWarPostScreenController::ShowScores() {
    goodStarsLabel->SetText(std::to_string(WorldWarMgr::GetGoodStars()));
    badStarsLabel->SetText(std::to_string(WorldWarMgr::GetBadStars()));
    goodDestructionLabel->SetText(WarUI::Percent(WorldWarMgr::GetAverageDestruction(true)));
    badDestructionLabel->SetText(WarUI::Percent(WorldWarMgr::GetAverageDestruction(false)));
    goodBattleTimerLabel->SetText(UIMarkup::GetTimeString(WorldWarMgr::GetTotalAttackTime(true)));
    badBattleTimerLabel->SetText(UIMarkup::GetTimeString(WorldWarMgr::GetTotalAttackTime(false)));
}

void WorldWarPostScreenController::ShowBonus() {
    const std::pair<TagEnum, engine::Label*> labels[] = {{TagEnum::FOOD, warBonusFoodLabel},
                                                         {TagEnum::GOLD, warBonusGoldLabel},
                                                         {TagEnum::OIL, warBonusOilLabel},
                                                         {TagEnum::RUBIES, warBonusRubyLabel}};
    for (const auto& [resource, label] : labels) {
        const int32_t* loot = WorldWarMgr::GetLoot().Find(resource);
        // A resource absent from the loot counts as 0, so its label is still written and no older
        // number remains.
        const int32_t amount = loot ? *loot : 0;
        label->SetText(NumericFormatter::ToDelimitedString(resource == TagEnum::RUBIES
                                                               ? WorldWarMgr::GetResultWarLootRubies(amount)
                                                               : WorldWarMgr::GetResultWarLoot(amount)));
    }
    // The label's parent is switched, which hides whatever stands beside the number as well.
    warBonusOilLabel->Object().Parent()->SetActive(Util::ShouldShowOil(true));
    warBonusRubyLabel->Object().Parent()->SetActive(GlobalVars::EnableAllianceCurrency);
}

void WorldWarPostScreenController::ShowGlory() {
    const auto colored = [](std::string_view color, int32_t amount) {
        return Extensions::Colorized(NumericFormatter::ToDelimitedString(amount), color);
    };
    // Under the legacy rules a tie changes no glory and shows a text instead of a number.
    if (IsTie())
        return gloryDelta->SetText(WorldWarMgr::IsLegacyGlory()
                                       ? MiscMessageMgr::GetWithLoc("battle_results_none")
                                       : colored(UIMarkup::yellowColor, WorldWarMgr::GetGloryDeltaDraw()));
    if (HasWon()) return gloryDelta->SetText(colored(UIMarkup::greenColor, WorldWarMgr::GetGloryDeltaWin()));
    int32_t loss = WorldWarMgr::GetGloryDeltaLose();
    // Only the legacy rules limit the loss to what the alliance has above the minimum. A loss of
    // 30 with 120 glory and a minimum of 100 is shown as min(30, 20), so 20. Under the other
    // rules, or without an alliance, the pointer is null and the full loss is shown.
    if (const Alliance* own = WorldWarMgr::IsLegacyGlory() ? WorldWarMgr::GetGoodAlliance() : nullptr)
        loss = std::min(loss, own->info.glory - GlobalVars::MinGlory);
    gloryDelta->SetText(colored(UIMarkup::errorColor, loss));
}

REGISTER_WINDOW(WorldWarPostScreenController);

}  // namespace game
