/*
 * Fills one leaderboard entry with either a player or an alliance. ShowPlayer and ShowAlliance
 * both set the id and whether the info panel may open, pass the common texts to ShowEntry and bind
 * the buttons through SetVisit. One slot can show both kinds in turn, so each method also sets or
 * hides the parts that belong to the other. OpenInfo depends on m_canOpen and has to come after
 * them.
 */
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
#include "ui/toolkit/UtilTaps.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<LeaderboardSlotController> s_leaderboardSlot("LeaderboardSlotController");

constexpr const char* OWN_COLOR = "[2f7d32]";

// Rows omit the age of players without a nation. The player's own entry above the list always shows it.
std::string NationName(const LeaderboardData& player, bool isInList) {
    // Two tags stand for having no nation, and both have to be tested.
    const bool hasNation = player.nation != TagEnum::DEFAULT && player.nation != TagEnum::NULL_TAG;
    if (!hasNation && isInList) return {};
    // The two spaces at the end set the age apart from the alliance name that ShowPlayer appends.
    return (hasNation ? NationConfig::GetDisplayName(player.nation) + " - " : "") + Age::GetAgeName(player.age) + "  ";
}

std::string AllianceName(const LeaderboardData& player) {
    if (player.allianceName.empty()) return {};
    // A negative crest means none. The crest is markup and must stay unescaped, while the name is
    // escaped so that brackets typed by players aren't read as markup.
    const std::string crest = player.allianceCrest < 0 ? "" : "[" + Clan2::GetCrestSpriteId(player.allianceCrest) + "]";
    return crest + UIMarkup::Escape(player.allianceName);
}

// Closes the leaderboard first, so that the alliance window doesn't open beneath or beside it.
void ViewAlliance(int32_t allianceId) {
    WinMgr::HideLeaderboard();
    WinMgr::ShowAllianceManagerWin(allianceId);
}

}  // namespace

void LeaderboardSlotController::ShowEntry(int place, const std::string& name, const std::string& description,
                                          bool isOwn) {
    // Colours the text of the player's own entry. Others get the plain text, which also removes
    // the colour left by an earlier use of the slot.
    const auto show = [isOwn](engine::Label& label, const std::string& text) {
        label.SetText(isOwn ? Extensions::Colorized(text, OWN_COLOR, true) : text);
    };
    // Place 3 shows as "3.", while place 0 leaves the label blank.
    countLabel->SetText(place > 0 ? std::to_string(place) + "." : std::string());
    show(*nameLabel, name);
    show(*descLabel, description);
    ownMark->SetActive(isOwn);
}

void LeaderboardSlotController::SetVisit(const char* text, std::function<void()> action) {
    visitButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(MiscMessageMgr::GetWithLoc(text));
    Util::OnTap(&visitButton->Object(), "leaderboard_visit_click", std::move(action));
}

void LeaderboardSlotController::ShowPlayer(const LeaderboardData& player, int place) {
    const bool isOwn = player.id == Main::GetUserId();
    m_id = player.id;
    // The city opens only if this game's data version is at least the one it was saved with:
    // version 12 opens cities of 11 and 12, but not of 13.
    m_canOpen = !isOwn && DataVersion::VersionMinor() >= player.playerDataVersion;
    ShowEntry(place,
              UIMarkup::GetLeagueTextIcon(player.league, player.division, player.season) + " " +
                  BattleUI::SafeName(player.name),
              NationName(player, place > 0) + AllianceName(player), isOwn);
    levelLabel->SetText(std::to_string(ClientModel::GetLevel(player.xp)));
    medalsLabel->SetText(NumericFormatter::ToDelimitedString(player.trophies));
    allianceGroup->SetActive(false);
    // The action keeps its own copy of id and name, because the record passed in may be gone by
    // the time of the tap.
    SetVisit("alliance_visit_button", [id = PlayerID{player.id, player.name}] {
        WinMgr::HideLeaderboard();
        Main::StartPlayerVisit(id, false);
    });
    // An allianceId of -1 means no alliance, so there is nothing to visit. The action below is
    // bound regardless, but the button is hidden.
    visitAllianceButton->Object().SetActive(player.allianceId != -1);
    Util::OnTap(&visitAllianceButton->Object(), "leaderboard_visit_alliance_click",
                [id = player.allianceId] { ViewAlliance(id); });
}

void LeaderboardSlotController::ShowAlliance(const Clan2& alliance, int place) {
    m_id = alliance.clanId;
    // Unlike players, alliances have no version to compare, and the player's own can be opened
    // too.
    m_canOpen = true;
    ShowEntry(place, UIMarkup::Escape(alliance.clanName), UIMarkup::Escape(alliance.motto),
              alliance.clanId == Main::pm()->GetClanId2());
    levelLabel->SetText(std::to_string(alliance.level));
    medalsLabel->SetText(NumericFormatter::ToDelimitedString(alliance.rating));
    allianceGroup->SetActive(true);
    membersLabel->SetText(std::to_string(alliance.memberCount));
    gloryLabel->SetText(NumericFormatter::ToDelimitedString(alliance.glory));
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, alliance.GetCrestSpriteId());
    // The main button already leads to the alliance here, so the second one would do the same.
    visitAllianceButton->Object().SetActive(false);
    SetVisit("alliance_view_button", [id = alliance.clanId] { ViewAlliance(id); });
}

}  // namespace game
