/*
 * Runs the VIP window: a row of level cards on one tab and the VIP store on the other. Init builds
 * the cards once from the config, and UpdateUI later changes only their marks, the player's
 * standing and the store. The window is entered through ShowWin, which starts on the levels, or
 * through ShowVipStore, which can refuse. Both end in ShowTab, which keeps one container visible
 * at a time.
 */
#include "liveops/store/windows/VIPWinController.h"

#include <algorithm>
#include <string>
#include <utility>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/VipData.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<VipLevelController> s_vipLevel("VipLevelController");

// Both the rail that ShowWin starts and the one that ShowVipStore checks for, so the two must stay
// the same.
constexpr const char* INTRODUCTION = "vip_intro";

std::string VipText(const char* id, const std::string& value) {
    return MiscMessageMgr::GetWithLoc(id, value);
}

}  // namespace

// --- a level

void VipLevelController::Fill(const VipBonusConfig& config, int32_t level) {
    m_level = level;
    // The level is used as an index without a check, so it must lie within config.levels.
    const VipBonusConfig::Level& content = config.levels[static_cast<size_t>(level)];
    levelLabel->SetText(VipText("vip_level", std::to_string(level)));
    pointsLabel->SetText(VipText("vip_level_points", NumericFormatter::ToDelimitedString(content.points)));
    // The template itself stays hidden; each copy is switched on after it is made. Lines are added
    // and none removed, so a second Fill of the same card would repeat them.
    bonusLine->SetActive(false);
    for (const VipBonusConfig::Bonus& bonus : content.bonuses) {
        const VipBonusConfig::Display* display = config.FindDisplay(bonus.tag);
        // A bonus without display data gets no line.
        if (!display) continue;
        engine::SceneObject* line = engine::AddChild(bonusList->Object(), *bonusLine);
        line->SetActive(true);
        Extensions::SetUISpriteNameUsingXmlId(line->FindDescendant("icon")->GetComponent<engine::Image>(),
                                              display->icon);
        line->FindDescendant("text")->GetComponent<engine::Label>()->SetText(display->GetText(bonus.amount));
        Util::OnTap(line, "vip_bonus_info",
                    [] { WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::VIP, "encyclopedia_entry_vip_bonuses"); });
    }
}

void VipLevelController::ShowProgress(int32_t currentLevel) {
    // With a current level of 3, cards 1 to 3 are marked as reached, card 3 alone has the frame,
    // and card 4 has neither.
    reachedMark->SetActive(m_level <= currentLevel);
    currentFrame->SetActive(m_level == currentLevel);
}

// --- the window

void VIPWinController::Init() {
    WindowController::Init();
    store->Init();
    levelCard->Object().SetActive(false);
    // Level 0 gets no card: a config with 4 levels gives cards for 1, 2 and 3. Without a config
    // the row stays empty, but the buttons below still get their actions.
    if (const auto& config = Main::gameConfig().vipBonusConfig)
        for (int32_t level = 1; level < std::ssize(config->levels); ++level) {
            engine::SceneObject* card = engine::AddChild(levelRow->Object(), levelCard->Object());
            m_levels.push_back(card->GetComponent<VipLevelController>());
            m_levels.back()->Fill(*config, level);
            card->SetActive(true);
        }
    Util::OnTap(&infoButton->Object(), "vip_info", [] { WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::VIP, {}); });
    levelsTab->SetOnClick(engine::Callback<>(this, [this] {
        ShowTab(false);
        Analytics::GetEvent<VipEvent>().ViewTab(VipEvent::TabGroup::MAIN);
    }));
    storeTab->SetOnClick(engine::Callback<>(this, [this] {
        // The view is counted only if the store really came up, not when ShowVipStore refused.
        if (ShowVipStore()) Analytics::GetEvent<VipEvent>().ViewTab(VipEvent::TabGroup::STORE);
    }));
}

void VIPWinController::Close() {
    // The action is taken out of the member before anything else runs. It can therefore run only
    // once, and if it opens this window again, the new action isn't wiped by this call.
    const auto onClose = std::exchange(m_onClose, {});
    WinMgr::HideVipWin();
    if (onClose) onClose();
}

void VIPWinController::ShowWin(const std::function<void()>& onClose) {
    // Replaces an action left from an earlier opening, even with an empty one.
    m_onClose = onClose;
    RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_VIP_INTRO, INTRODUCTION);
    ShowTab(false);
    UpdateUI();
}

bool VIPWinController::ShowVipStore() {
    // The introduction keeps the player on the levels; this refusal shows no message, unlike the
    // next one.
    if (RailsMgr::RailId() == INTRODUCTION) return false;
    if (!Main::pm() || Main::pm()->sm.vipData.IsRefreshing()) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("vip_store_refreshing"));
        return false;
    }
    // WinMgr::ShowVipStore can lead here while the window is closed; a tap on the tab finds it
    // open.
    if (!IsShown()) WinMgr::Show(WindowId::vipWin);
    UpdateUI();
    ShowTab(true);
    return true;
}

void VIPWinController::ShowTab(bool isStore) {
    levelsContainer->SetActive(!isStore);
    // `store` is bound to the same name as this container, so the switch covers the store
    // controller's own object too.
    storeContainer->SetActive(isStore);
    levelsTab->SetNormalSprite(isStore ? "tab" : "tab_active");
    storeTab->SetNormalSprite(isStore ? "tab_active" : "tab");
}

void VIPWinController::UpdateUI() {
    const int32_t level = VipBonusConfig::CurrentLevel();
    // A level below 0 is shown as 0. The cards get the raw number, which makes no difference to
    // them, as their levels start at 1.
    standingLabel->SetText(VipText("vip_level", std::to_string(std::max(level, 0))));
    progressBar->SetValue(VipBonusConfig::Progress());
    pointsLabel->SetText(VipText("vip_progress", VipBonusConfig::ProgressDisplay()));
    for (VipLevelController* card : m_levels) card->ShowProgress(level);
    store->UpdateUI();
}

void WinMgr::ShowVipWin(const Action& onClose) {
    Open(vipWin(), OVER_OTHERS, [&](auto& win) { win.ShowWin(onClose); });
}

bool WinMgr::ShowVipStore() {
    VIPWinController* window = vipWin();
    // Also false if there is no window to ask.
    return window && window->ShowVipStore();
}

REGISTER_WINDOW(VIPWinController);

}  // namespace game
