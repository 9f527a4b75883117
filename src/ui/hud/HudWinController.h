#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/hud/HudCounter.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/hud/SaleFaceController.h"
#include "ui/info/DetailsWinController.h"
#include "ui/info/InventoryWinController.h"
#include "ui/overlays/ActionWinController.h"

namespace game {

class ButtonRepeater;
class PlayerModel;

// The HUD: the counters, the buttons that open the windows, and the bar of the selected entity.
// The window manager switches it from one play mode to another; the application tells it the player's figures.
class HudWinController : public engine::Controller {
  public:
    template <class T>
    using Bound = engine::Bound<T>;
    using Part = engine::Bound<engine::SceneObject>;

    Bound<ActionWinController> actionWin{this, "actionWin"};
    Bound<DetailsWinController> builderDetails{this, "builderDetails"}, playerDetails{this, "playerDetails"};
    Bound<DetailsWinController> resourceDetails{this, "resourceDetails"};  // what a resource is for
    Bound<LAYPWinController> laypWin{this, "laypWin"};                     // the side panel
    Bound<InventoryWinController> inventoryWin{this, "inventoryWin"};

    // --- buttons, by the window that each opens
    Part marketButton{this, "marketButton"}, attackButton{this, "attackButton"};
    Part allianceButton{this, "allianceButton"}, settingsButton{this, "settingsButton"};
    Part belowCounters{this, "belowCounters"};
    Part combatLogButton{this, "combatLogButton"}, leaderboardButton{this, "leaderboardButton"};
    Part editorButton{this, "editorButton"}, inventoryButton{this, "inventoryButton"};
    Part shieldButton{this, "shieldButton"}, playerButton{this, "playerButton"};
    Part addCrownsButton{this, "addCrownsButton"}, addCitizensButton{this, "addCitizensButton"};
    Part vipButton{this, "vipButton"}, worldWarButton{this, "worldWarButton"};
    Part googlePlayButton{this, "googlePlayButton"};  // the account at the publisher
    Part messagesButton{this, "messagesButton"};      // the visible part of combatLogButton, after the tutorial
    Part clanButton{this, "clanButton"}, replayButton{this, "replayButton"}, warSeasonButton{this, "warSeasonButton"};
    Part specialDealButton{this, "specialDealButton"}, saleButton{this, "saleButton"};
    Part buildingRecButton{this, "buildingRecButton"};  // the advisor

    // --- groups that come and go
    Part shieldWin{this, "shieldWin"}, trophiesWin{this, "trophiesWin"}, buildersWin{this, "buildersWin"};
    Part xpWin{this, "xpWin"}, crownsWin{this, "crownsWin"}, victoryStarContainer{this, "victoryStarContainer"};
    Part anchorBottomLeft{this, "anchorBottomLeft"}, anchorBottomRight{this, "anchorBottomRight"};
    Part anchorBottom{this, "anchorBottom"};

    // --- figures
    Bound<HudCounter> gold{this, "goldContainer"}, food{this, "foodContainer"}, oil{this, "oilContainer"};
    Bound<engine::Label> curGemAmount{this, "curGemAmount"}, curTrophiesAmount{this, "curTrophiesAmount"};
    Bound<engine::Label> buildersAmount{this, "buildersAmount"}, shieldLabel{this, "shieldLabel"};
    Bound<engine::Label> xpAmount{this, "xpAmount"}, levelAmount{this, "levelAmount"};
    Bound<engine::Label> usernameLabel{this, "usernameLabel"}, nationLabel{this, "nationLabel"};
    Bound<engine::ProgressBar> xpProgressBar{this, "xpProgressBar"};
    Bound<engine::Image> leagueSprite{this, "leagueSprite"};
    Bound<engine::Label> victoryStarsLabel{this, "victoryStarsLabel"}, specialDealTimer{this, "specialDealTimer"};
    Bound<engine::Image> specialDealIcon{this, "specialDealIcon"};
    Bound<SaleFaceController> saleFace{this, "saleButton"};
    Bound<engine::Label> ageUpDealTimerLabel{this, "ageUpDealTimerLabel"};
    Bound<engine::Image> worldWarSprite{this, "worldWarSprite"};  // the alliance's crest
    Bound<engine::Image> victoryStarSprite{this, "victoryStarSprite"};
    Bound<engine::Image> inboxSprite{this, "inboxSprite"}, giftSprite{this, "giftSprite"};

    // --- marks on buttons: there is something new
    Part marketNotifPanel{this, "marketNotifPanel"}, attackNotifPanel{this, "attackNotifPanel"};
    Part inventoryNotifPanel{this, "inventoryNotifPanel"};
    Part leaderboardNotifPanel{this, "leaderboardNotifPanel"}, worldWarNotifPanel{this, "worldWarNotifPanel"};
    Part dailyVideoNotifPanel{this, "dailyVideoNotifPanel"}, RecruitNotifPanel{this, "RecruitNotifPanel"};
    Bound<engine::Label> marketNotifLabel{this, "marketNotifLabel"}, inventoryNotifLabel{this, "inventoryNotifLabel"};
    Bound<engine::Label> dailyVideoNotifLabel{this, "dailyVideoNotifLabel"};
    Bound<engine::Label> worldWarNotifLabel{this, "worldWarNotifLabel"};
    Part crownSaleGlow{this, "crownSaleGlow"}, crownSalePlus{this, "crownSalePlus"};
    Part specialDealGleam{this, "specialDealGleam"};

    void Init();

    // --- play modes
    void Reset();
    void PrepareUIForDefaultPlay();
    void PrepareUIForVisit() { ShowSettingsOnly(); }
    void PrepareUIForPVPAttack() { ShowSettingsOnly(); }
    void PrepareUIForCTWAttack() { ShowSettingsOnly(); }
    void PrepareUIForReplay() { ShowSettingsOnly(); }
    void PrepareUIForMapEditor();
    void UpdateButtons();  // the player's age has changed
    void ShowButtonsAfterFirstSteps();
    void ActivateOilHUD();
    void ActivateNonOilHUD();
    void UpdateInboxIcon();
    void SetLowerHUDActive(bool active);
    bool ClearDetailWins();  // false if none was open

    // --- buttons that do more than open a window (HudWinSideButtons.cpp)
    void CheckEnableAdvisor(int32_t townHallLevel);
    void UpdateWorldWarNotifPanel();
    void UpdateInventoryWin();
    void CloseInventoryWin();
    void OnHomeTap();  // the HUD's panels close

    // --- offers (HudWinSales.cpp)
    void ActivateSale();  // shows the button of sales, if there is anything to see
    void DeactivateSale();
    void UpdateSaleButton() { saleFace->Refresh(); }
    void StartSpecialDeal(int32_t id);
    void StopSpecialDeal();
    void ShowSpecialDealButton();
    void HideSpecialDealButton();
    void ShowTravelingMerchantButton();  // during a visit the button of the deals is the merchant's
    int32_t GetSpecialDeal() const { return m_specialDealID; }
    void SetParticlesActive(bool active);  // off while the window of offers is open

    // --- figures; only what has changed is written
    void SetTargetGold(int32_t value) { gold->SetTarget(value); }
    void SetTargetFood(int32_t value) { food->SetTarget(value); }
    void SetTargetOil(int32_t value) { oil->SetTarget(value); }
    void SetMaxGold(int32_t value) { gold->SetMax(value); }
    void SetMaxFood(int32_t value) { food->SetMax(value); }
    void SetMaxOil(int32_t value) { oil->SetMax(value); }
    void SetName(std::string_view crestIcon, std::string_view name);
    void SetNation(std::string_view nationAndAge);
    void SetLeagueSprite(const std::string& imageId);
    void SetTrophies(int32_t trophies);
    void SetGems(int32_t gems);
    void SetBuilders(int32_t availableBuilders, int32_t totalBuilders);
    void SetXp(int32_t xp, int32_t xpForNextLevel);
    void SetLevel(int32_t level);
    void SetShieldEndTime(double unwarpedTime) { m_shieldEndTime = unwarpedTime; }

    // --- what comes and goes (HudWinOffers.cpp)
    void SetAllianceDirty() { m_cachedAlliance = NO_CREST; }  // its crest is shown anew
    void UpdateVictoryStarDisplay();
    void UpdateVipDisplay();
    void CheckForCrownSale();

    void ShowBarracks();  // opens the training of the first barracks
    void Update(float seconds) override;
    void FixedUpdate() override;

  private:
    void ShowSettingsOnly();
    void UpdateShieldTimer();
    void UpdateNotifications(const PlayerModel& player);
    void UpdateDealTimer();
    void UpdateAgeUpDealTimer();
    void UpdateCrest();
    void UpdateClaimSigns();
    void UpdateWarSeasonButton();

    void ToggleDetails(DetailsWinController& panel, TagEnum content);
    void OnResource(TagEnum resource);
    static bool CanConnectAccount();
    void ShowAccountButton(bool show);
    void OnAccount();
    void BindTaps();
    void OnVip();
    void OnSale();
    void OnSpecialDeal();
    void OnAdvisor();
    void FollowAdvisorHold();
    void OnWorldWar();
    void OnInventory();

    struct Shown {  // -1: nothing yet
        int32_t trophies = -1, gems = -1, buildersAvailable = -1, buildersTotal = -1;
        int32_t xp = -1, xpForNextLevel = -1, level = -1;
    };
    Shown m_shown;
    engine::Ref<ButtonRepeater> m_advisorHold;
    double m_shieldEndTime = 0, m_lastRemainingShield = -1;
    TagEnum m_explainedResource{};
    static constexpr int32_t NO_CREST = -2;
    int32_t m_cachedAlliance = NO_CREST;  // whose crest is shown
    int32_t m_specialDealID = 0;          // 0: none
    bool m_hadCrownSaleGlow = false;      // when the particles were switched off
    int64_t m_lastRewardTimerSeconds = -1, m_lastAgeUpDealSeconds = -1;
    bool isVictoryStarClaimable = false, isVipClaimable = false;
    double previousVictoryStarPingFireTime = 0, previousVipPingFireTime = 0;
    bool m_showPlanningNotif = true;  // until the player has looked at the war that is being planned
    bool m_initialized = false;
};

}  // namespace game
