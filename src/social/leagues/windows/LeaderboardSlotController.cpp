#include "social/leagues/windows/LeaderboardSlotController.h"

#include "app/Main.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "content/gameconfig/DataVersion.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "social/alliance/AllianceRecord.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/leagues/LeaderboardData.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<LeaderboardSlotController> s_leaderboardSlot("LeaderboardSlotController");

constexpr const char* OWN_COLOR = "[2f7d32]";

std::string DescribePlayer(const LeaderboardData& player) {
    std::string text;
    if (player.nation != TagEnum::DEFAULT && player.nation != TagEnum::NULL_TAG)
        text = NationConfig::GetDisplayName(player.nation) + " - ";
    text += Age::GetAgeName(player.age);
    if (!player.allianceName.empty()) text += "  ·  " + BattleUI::SafeName(player.allianceName);
    return text;
}

}  // namespace

void LeaderboardSlotController::ShowEntry(int place, const std::string& name, const std::string& description,
                                          bool isOwn) {
    const auto show = [isOwn](engine::Label& label, const std::string& text) {
        label.SetText(isOwn ? Extensions::Colorized(text, OWN_COLOR, true) : text);
    };
    countLabel->SetText(std::to_string(place) + ".");
    show(*nameLabel, name);
    show(*descLabel, description);
    ownMark->SetActive(isOwn);
}

void LeaderboardSlotController::ShowPlayer(const LeaderboardData& player, int place) {
    const bool isOwn = player.id == Main::GetUserId();
    m_id = player.id;
    m_canOpen = !isOwn && DataVersion::VersionMinor() >= player.playerDataVersion;
    ShowEntry(place,
              UIMarkup::GetLeagueTextIcon(player.league, player.division, player.season) + " " +
                  BattleUI::SafeName(player.name),
              DescribePlayer(player), isOwn);
    levelLabel->SetText(std::to_string(ClientModel::GetLevel(player.xp)));
    medalsLabel->SetText(NumericFormatter::ToDelimitedString(player.trophies));
    allianceGroup->SetActive(false);
    visitButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc("alliance_visit_button"));
    visitButton->SetOnClick(engine::Callback<>(this, [id = PlayerID{player.id, player.name}] {
        WinMgr::HideLeaderboard();
        Main::StartPlayerVisit(id, false);
    }));
    visitAllianceButton->Object().SetActive(player.allianceId != -1);
    visitAllianceButton->SetOnClick(engine::Callback<>(this, [id = player.allianceId] {
        WinMgr::HideLeaderboard();
        WinMgr::ShowAllianceManagerWin(id);
    }));
}

void LeaderboardSlotController::ShowAlliance(const Clan2& alliance, int place) {
    m_id = alliance.clanId;
    m_canOpen = true;
    ShowEntry(place, BattleUI::SafeName(alliance.clanName), UIMarkup::Escape(alliance.motto),
              alliance.clanId == Main::pm()->GetClanId2());
    levelLabel->SetText(std::to_string(alliance.level));
    medalsLabel->SetText(NumericFormatter::ToDelimitedString(alliance.rating));
    allianceGroup->SetActive(true);
    membersLabel->SetText(std::to_string(alliance.memberCount));
    gloryLabel->SetText(NumericFormatter::ToDelimitedString(alliance.glory));
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, alliance.GetCrestSpriteId());
    visitAllianceButton->Object().SetActive(false);
    visitButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc("leaderboard_view"));
    visitButton->SetOnClick(engine::Callback<>(this, [id = alliance.clanId] {
        WinMgr::HideLeaderboard();
        WinMgr::ShowAllianceManagerWin(id);
    }));
}

}  // namespace game
