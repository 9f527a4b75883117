/*
 * Fills the upgrade window for one mastery skill and starts the research of its next level, either
 * over time or at once for crowns. SetSubject comes first, since the other methods read the
 * building and the skill that it stores. UpdateUI and both callbacks take price, citizens and time
 * from MakeOffer, computed anew on each call. Popups are answered later, so the callbacks that act
 * on the research remember what they were opened for and check it again. If the skill's master
 * already has research running, both callbacks turn to the popup that can end it.
 */
#include "progression/university/windows/UpgradeWinHelperMastery.h"

#include <algorithm>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/UtilMastery.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/info/InfoBarData.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

// Gives the buy-through price, coloured by whether the owner's GEMS cover it. A price under 1
// returns the free text without an icon, so 0 never shows as a number. A price of 30 is in
// errorColor with 29 owned and in baseColor with 30.
std::string CrownText(const UniversityHelper& university, const MasterySkillConfig& skill) {
    const int price = university.GetBuyThroughCost(skill);
    if (price < 1) return MiscMessageMgr::GetWithLoc("action_free");
    const bool isEnough = university.Entity().OwnerTotal(TagEnum::GEMS) >= price;
    return Extensions::Colorized(NumericFormatter::ToDelimitedString(price),
                                 isEnough ? UIMarkup::baseColor : UIMarkup::errorColor) +
           std::string(UIMarkup::gemsIcon);
}

std::string CitizenText(const MasterySkillConfig& skill, int citizens) {
    // The shortage test comes first and so hides a discount. With a civilianCost of 4 and a need
    // of 3 after bonuses, 2 available citizens give errorColor and 3 give discountColor; a need of
    // 4 that can be met gives baseColor.
    const auto color = CitizenManager::GetNumCitizensAvailable() < citizens ? UIMarkup::errorColor
                       : citizens == skill.civilianCost                     ? UIMarkup::baseColor
                                                                            : UIMarkup::discountColor;
    return Extensions::Colorized(Util::AmountWithIcon(citizens, TagEnum::BUILDERS), color);
}

}  // namespace

void UpgradeWinHelperMastery::SetSubject(const Subject& subject) {
    ec = subject.entity;
    m_masterySkill = subject.skill;
}

UniversityHelper* UpgradeWinHelperMastery::University() const {
    return ec ? ec->Get<UniversityHelper>() : nullptr;
}

// Describes the level after the researched one: with level 2 done, price and time are those of
// level 3. University() is used without a null test, so callers must have checked it. The same
// time goes into the price and into the offer, which keeps the two consistent.
UpgradeWinHelperMastery::Offer UpgradeWinHelperMastery::MakeOffer() const {
    const int level = University()->GetResearchedMasterySkillLevel(*m_masterySkill) + 1;
    const double time = m_masterySkill->GetLevelResearchTimeWithBonus(*ec->pm, level);
    return {
        CrownPrice::For(*ec->pm, m_masterySkill->GetCostType(), m_masterySkill->GetLevelCostAmount(level), time, false),
        m_masterySkill->GetCitizenCostWithBonus(*ec->pm), time};
}

// --- what it shows

void UpgradeWinHelperMastery::ShowDescription() {
    upgradeWin.SetTitle(MiscMessageMgr::GetWithLoc("university_research_win_title", m_masterySkill->GetDisplayName()));
    upgradeWin.nameLabel->SetText(m_masterySkill->GetDisplayName());
    upgradeWin.descriptionLabel->SetText(m_masterySkill->GetDescription());
    upgradeWin.iconSprite->Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(upgradeWin.iconSprite, m_masterySkill->spriteA);
    // Both grids are emptied before the callers add their rows; otherwise the rows of an earlier
    // call would stay beside the new ones.
    Util::DestroyChildren(*upgradeWin.duoInfoBarGrid, true);
    Util::DestroyChildren(*upgradeWin.largeInfoBarGrid, true);
    upgradeWin.upgradesWin->SetActive(false);
    upgradeWin.statTopPanel->SetActive(false);
    upgradeWin.statTopLargePanel->SetActive(true);
}

void UpgradeWinHelperMastery::ShowRows(std::vector<InfoBarData> rows) const {
    UpgradeWinController::AddInfoDataList(*upgradeWin.largeInfoBarGrid, *upgradeWin.largeInfoBar, rows);
}

void UpgradeWinHelperMastery::UpdateUI(bool displayOnly) {
    const UniversityHelper* university = University();
    if (!university) return;
    ShowDescription();
    upgradeWin.AddXPDataList(*upgradeWin.duoInfoBarGrid, *upgradeWin.duoInfoBar);
    const MasterySkills& skills = ec->pm->sm.Masteries().GetSkillData();
    std::vector<InfoBarData> rows;
    if (!m_masterySkill->hideInfoBar) rows.push_back(Util::GetMasterySkillBonusInfoBar(*m_masterySkill, skills, true));
    rows.push_back(Util::GetMasterySkillResearchedLevelInfoBar(*m_masterySkill, skills));
    upgradeWin.claimButton->SetActive(false);
    upgradeWin.UpdateButtonLabels(false, false, true);
    // With unmet requirements, their rows join the ones collected so far and the method ends
    // before an offer is made, so the cost and time labels below are not written.
    if (!university->CheckMasterySkillRequirement(*m_masterySkill)) {
        university->GetMasterySkillRequirementDataList(*m_masterySkill, rows);
        upgradeWin.ShowRequirementLabelWithText(MiscMessageMgr::GetWithLoc("requirements_not_met"));
        return ShowRows(std::move(rows));
    }
    ShowRows(std::move(rows));
    const Offer offer = MakeOffer();
    upgradeWin.reqLabel->Object().SetActive(false);
    upgradeWin.upgradeButton->SetActive(true);
    upgradeWin.upgradeLabel->SetText(
        Extensions::Colorized(Util::AmountWithIcon(offer.price.amount, offer.price.resource),
                              offer.price.missing > 0 ? UIMarkup::errorColor : UIMarkup::baseColor) +
        "  " + CitizenText(*m_masterySkill, offer.citizens));
    upgradeWin.upgradeTimeLabel->SetText(std::string(UIMarkup::timeIcon) + UIMarkup::GetTimeString(offer.time));
    upgradeWin.instantLabel->SetText(offer.price.GetButtonText());
    upgradeWin.instantTimeLabel->SetText(std::string(UIMarkup::timeIcon) +
                                         MiscMessageMgr::GetWithLoc("upgrade_instant_label"));
    // Research whose time is worth less than 1 crown has nothing to skip, so it shows the ordinary
    // upgrade button alone.
    upgradeWin.instantButton->SetActive(offer.price.timeCrowns >= 1 && ec->GetAge() > 1 && !displayOnly);
}

// Takes the levels from the map passed in and touches neither ec nor University(), so it works
// without a building.
void UpgradeWinHelperMastery::UpdateReadOnlyUI(const MasterySkills& masterySkills) {
    ShowDescription();
    std::vector<InfoBarData> rows;
    if (!m_masterySkill->hideInfoBar)
        rows.push_back(Util::GetMasterySkillBonusInfoBar(*m_masterySkill, masterySkills, false));
    rows.push_back(Util::GetMasterySkillResearchedLevelInfoBar(*m_masterySkill, masterySkills));
    ShowRows(std::move(rows));
    upgradeWin.reqLabel->Object().SetActive(false);
    upgradeWin.DisableAllUpgradeButtons(true);
}

// --- research in its time

void UpgradeWinHelperMastery::UpgradeMasterySkillCallBack() {
    // The first test that fails decides the answer. Suppose 5 citizens are needed. With 4 in
    // total, there is only a message. With 10 in total, 3 available and 200 of the resource
    // missing, one popup covers both shortages; with nothing missing, the worker popup opens. With
    // 5 available and 200 missing, the resource popup opens.
    UniversityHelper* university = University();
    if (!university) return;
    if (university->IsResearchingUniversityMaster(m_masterySkill->masterId)) return ShowMasterySkillFinishNowPopup();
    if (ec->IsUpgrading())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("research_finish_upgrading", ec->GetDisplayName(),
                                                             m_masterySkill->GetDisplayName()));
    if (UniversityHelper::RefuseBusy() || !university->CanResearchWithoutCheckingResource(*m_masterySkill)) return;
    const Offer offer = MakeOffer();
    const TagEnum resource = offer.price.resource;
    const int missing = offer.price.missing;
    const int available = CitizenManager::GetNumCitizensAvailable();
    const WinMgr::PurchaseSubject subject{"mastery_research", std::to_string(m_masterySkill->id),
                                          university->GetResearchedMasterySkillLevel(*m_masterySkill)};
    if (CitizenManager::GetTotalCitizens() < offer.citizens)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("citizens_not_enough", UIMarkup::buildersIcon));
    if (missing > 0 && available < offer.citizens)
        return WinMgr::ShowResourceBuyAndWorkerFinishPopup(offer.citizens, missing, resource, &WinMgr::RefreshUpgradeUI,
                                                           subject);
    // Meant for this skill, whatever the window shows by then.
    const auto start = [this, building = ec, skill = m_masterySkill] {
        // Runs the whole callback again instead of starting directly, because citizens, price and
        // the state of the building may have changed while the popup was open.
        if (building && ec == building && m_masterySkill == skill) UpgradeMasterySkillCallBack();
    };
    if (missing > 0) return WinMgr::ShowResourceBuyPopup(missing, resource, start, subject);
    // Nothing is missing from here on, so the available citizens alone decide between starting and
    // the worker popup.
    if (available >= offer.citizens) return StartMasterySkillResearch();
    Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", subject.objectName, subject.objectLevel);
    WinMgr::ShowWorkerFinishPopup(available, offer.citizens, &WinMgr::RefreshUpgradeUI);
}

void UpgradeWinHelperMastery::StartMasterySkillResearch() {
    // The window closes only when the research has really started; after a refusal it stays open.
    if (UniversityHelper* university = University();
        university && university->StartMasterySkillResearch(*m_masterySkill))
        WinMgr::HideUpgradeWin();
}

// Its master is busy with another skill: the player may end that first.
void UpgradeWinHelperMastery::ShowMasterySkillFinishNowPopup() {
    // Both results are dereferenced untested: callers must first make sure that the university
    // exists and that this master is researching something.
    const UniversityHelper& university = *University();
    const MasterySkillConfig& running = *university.GetCurrentResearchByMaster(m_masterySkill->masterId);
    if (university.IsSpeedUpInFlight(running))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    // Looks the helper up anew whenever the popup updates or is answered. Null means that the
    // building is gone or that this research has ended. The lambdas refer to the skill's
    // configuration object itself, not to a local variable, so that object has to outlive the
    // popup.
    const auto find = [building = ec, &running]() -> UniversityHelper* {
        auto* helper = building ? building->Get<UniversityHelper>() : nullptr;
        return helper && helper->IsResearchingSkill(running) ? helper : nullptr;
    };
    // If the research ends while the popup is open, the body changes to the finished text and the
    // button from a price to a plain OK.
    const auto update = [find, &running](PopupWinController& popup) {
        const UniversityHelper* helper = find();
        popup.bodyLabel->SetText(
            MiscMessageMgr::GetWithLoc(helper ? "upgrade_one_upgrade_body" : "upgrade_one_upgrade_body_finished"));
        popup.doButtonLabel->SetText(helper ? CrownText(*helper, running) : MiscMessageMgr::GetWithLoc("popup_ok"));
    };
    const auto finish = [find, &running] {
        UniversityHelper* helper = find();
        if (!helper || UniversityHelper::RefuseBusy()) return;
        // The time may have run out since the popup last updated. Then the purchase is skipped and
        // the finished research is shown.
        if (helper->GetResearchTimeLeft(running) <= 0)
            helper->ShowFinishResearch();
        else
            helper->CanBuyThrough(running) ? helper->DoBuyThrough(running) : WinMgr::NotEnoughCrowns();
        WinMgr::RefreshUpgradeUI();
    };
    WinMgr::ShowOkClosePopupWithUpdate(MiscMessageMgr::GetWithLoc("upgrade_one_upgrade_title"), update, finish,
                                       CrownText(university, running));
}

// --- at once, for crowns

void UpgradeWinHelperMastery::InstantMasterySkillCallBack() {
    UniversityHelper* university = University();
    if (!university) return;
    if (university->IsResearchingUniversityMaster(m_masterySkill->masterId)) return ShowMasterySkillFinishNowPopup();
    const Offer offer = MakeOffer();
    // The total is compared here, not the number available, so this test lets citizens who are
    // busy elsewhere count.
    if (CitizenManager::GetTotalCitizens() < offer.citizens)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("citizens_not_enough", UIMarkup::buildersIcon));
    // StorageCheck stands last in the condition, so it runs only once the first two tests have let
    // the research through.
    if (ec->IsUpgrading() || !university->CanResearchWithoutCheckingResource(*m_masterySkill) ||
        !upgradeWin.StorageCheck(offer.price.missing, offer.price.resource))
        return;
    // The price is copied into the callback because offer ends with this method, and because it is
    // the figure that the player agrees to.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), offer.price.GetQuestion(),
                           [this, price = offer.price, building = ec, skill = m_masterySkill] {
                               if (building && ec == building && m_masterySkill == skill)
                                   StartInstantMasterySkillResearch(price);
                           });
}

// Repeats the tests, since the question may have been open for a while. If the present price no
// longer matches the agreed one, nothing is paid and the question is asked again with the new
// price.
void UpgradeWinHelperMastery::StartInstantMasterySkillResearch(const CrownPrice& agreed) {
    UniversityHelper* university = University();
    if (!university || UniversityHelper::RefuseBusy() || ec->IsUpgrading() ||
        !university->CanResearchWithoutCheckingResource(*m_masterySkill))
        return;
    if (!agreed.StillHolds(MakeOffer().price)) return InstantMasterySkillCallBack();
    // Read before InstantResearch, while the researched level is still the old one: from level 2
    // this gives 3.
    const int level = university->GetResearchedMasterySkillLevel(*m_masterySkill) + 1;
    // Payment comes before the research, so a failed payment leaves the skill as it was.
    if (!agreed.PayCrowns(*ec->pm, {"mastery_research", m_masterySkill->GetObjectName(), level})) return;
    // The lower bound keeps a surplus from being passed on as a negative amount: a missing of -50
    // becomes 0, while 120 stays 120.
    university->InstantResearch(*m_masterySkill, {.crowns = agreed.Crowns(), .resources = std::max(agreed.missing, 0)});
    WinMgr::HideUpgradeWin();
}

}  // namespace game
