/*
 * Lets the player choose between the own city and another one in two steps: a landing page shows
 * both, and a confirm page repeats the chosen one. WinMgr::ShowAccountSyncWin opens the window and
 * DisplayGameFiles fills it. A tap then goes through DisplayConfirmedGame, which keeps the choice
 * in m_overwrite, and OnConfirm acts on it. The other city stays in m_other throughout, as either
 * outcome needs its user id.
 */
#include "services/platform/windows/AccountSyncWinController.h"

#include <utility>

#include "app/Main.h"
#include "app/lifecycle/MainLogin.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Touches.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/session/Player.h"
#include "services/platform/SocialNetworkMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/buildings/Age.h"

namespace game {

namespace {

const engine::TemplateComponent<AccountSyncSlotController> s_accountSyncSlot("AccountSyncSlotController");

// Needs a loaded player, which ShowAccountSyncWin checks first. The result is a copy, so the slots
// show the city as it was when the window was filled. hasAccount keeps its default, as only the
// other city's flag is read.
AccountSyncCity OwnCity() {
    const PlayerModel& player = *Main::pm();
    return {.userId = player.id(),
            .name = player.GetPlayerName(),
            .nation = ToText(player.GetNation()),
            .age = player.GetAge(),
            .crowns = player.GetTotalStat(TagEnum::GEMS),
            .xp = player.GetTotalStat(TagEnum::XP)};
}

// Young cities have no nation.
std::string NationName(const std::string& nation) {
    const TagEnum tag = Tag::GetTagFromString(nation, true);
    return tag == TagEnum::NULL_TAG || tag == TagEnum::DEFAULT ? "" : NationConfig::GetDisplayName(tag);
}

std::string CityName(const std::string& name) {
    // An empty name and the default one both count as unnamed. Any other is the player's own text,
    // so it is escaped before it goes into a label.
    const bool hasName = !name.empty() && name != Player::DEFAULT_PLAYER_NAME;
    return hasName ? UIMarkup::Escape(name) : MiscMessageMgr::GetWithLoc("player_unnamed");
}

}  // namespace

void AccountSyncSlotController::SetCity(const char* titleId, const AccountSyncCity& city) {
    titleLabel->SetText(MiscMessageMgr::GetWithLoc(titleId));
    nameLabel->SetText(MiscMessageMgr::GetWithLoc("account_sync_slot_name", CityName(city.name)));
    nationLabel->SetText(NationName(city.nation));
    ageLabel->SetText(MiscMessageMgr::GetWithLoc("account_sync_slot_age", Age::GetAgeName(city.age)));
    crownsLabel->SetText(NumericFormatter::ToDelimitedString(city.crowns));
    levelLabel->SetText(std::to_string(PlayerModel::GetLevel(city.xp)));
}

void AccountSyncWinController::Init() {
    WindowController::Init();
    Util::OnTap(landingOverwriteButton, "account_sync_overwrite", [this] { DisplayConfirmedGame(false); });
    Util::OnTap(landingLoadButton, "account_sync_load", [this] { DisplayConfirmedGame(true); });
    Util::OnTap(confirmLoadButton, "account_sync_confirm", [this] { OnConfirm(); });
    Util::OnTap(confirmDenyButton, "account_sync_return", [this] { ShowLanding(true); });
    if (closeButton) closeButton->SetActive(false);
}

void AccountSyncWinController::DisplayGameFiles(SocialNetwork network, AccountSyncCity other) {
    m_network = network;
    // This empties the parameter, so everything below has to read m_other.
    m_other = std::move(other);
    m_own = OwnCity();
    landingDescLabel->SetText(
        MiscMessageMgr::GetWithLoc(m_other.hasAccount ? "account_sync_desc" : "account_sync_code_desc"));
    loadGameSlot->SetCity(m_other.hasAccount ? "account_sync_load_title" : "account_sync_code_title", m_other);
    overwriteGameSlot->SetCity("account_sync_overwrite_title", m_own);
    ShowLanding(true);
}

void AccountSyncWinController::ShowLanding(bool isShown) {
    engine::Touches::ForgetClicks();  // a double tap must not confirm at once
    landingWin->SetActive(isShown);
    confirmWin->SetActive(!isShown);
}

void AccountSyncWinController::DisplayConfirmedGame(bool load) {
    // The flag is the opposite of the argument: load = true stores false and shows m_other, load =
    // false stores true and shows m_own. The wording for keeping the own city depends on
    // hasAccount: overwrite for an outside account, keep for another device's code.
    m_overwrite = !load;
    confDescLabel->SetText(MiscMessageMgr::GetWithLoc(load                 ? "account_sync_confirm_load"
                                                      : m_other.hasAccount ? "account_sync_confirm_overwrite"
                                                                           : "account_sync_confirm_keep"));
    confirmGameSlot->SetCity("account_sync_selected_title", load ? m_other : m_own);
    ShowLanding(false);
}

void AccountSyncWinController::OnConfirm() {
    WinMgr::SetActiveAnimated(&Object(), false);
    // Both ways pass on the other city's id: to overwrite the connection of m_network, or to log
    // in as that user.
    if (m_overwrite) return SocialNetworkMgr::OverwriteConnection(m_network, m_other.userId, {});
    Main::LoginByID(m_other.userId, true);
}

REGISTER_WINDOW(AccountSyncWinController);

void WinMgr::ShowAccountSyncWin(SocialNetwork network, const AccountSyncCity& other) {
    // The player is tested before Show, so without one no window opens and OwnCity isn't reached.
    if (Main::pm() && Show(WindowId::accountSyncWin)) accountSyncWin()->DisplayGameFiles(network, other);
}

}  // namespace game
