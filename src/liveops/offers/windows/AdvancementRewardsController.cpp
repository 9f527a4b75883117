/*
 * Fills a panel that lists the crowns the player would get: the payout at once, then one row for
 * each age still ahead, and a closing row. Show rebuilds the rows from AdvancementRewardsConfig
 * and the player's present age, and AddRow makes each one as a copy of a pattern slot, which Init
 * or InitCap then fills.
 */
#include "liveops/offers/windows/AdvancementRewardsController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<AdvancementRewardsController> s_rewards("AdvancementRewardsController");
const engine::TemplateComponent<AdvancementRewardsSlotController> s_slot("AdvancementRewardsSlotController");

std::string CrownsText(int32_t crowns) {
    return NumericFormatter::ToDelimitedString(crowns) + " " + UIMarkup::GetResourceTextIcon(TagEnum::GEMS);
}

}  // namespace

void AdvancementRewardsSlotController::Init(const std::string& age, int32_t value) {
    titleLabel->SetText(MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards_header"));
    ageLabel->SetText(age);
    valueLabel->SetText(CrownsText(value));
}

void AdvancementRewardsSlotController::InitCap() {
    titleLabel->SetText(MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards_header_cap_title"));
    ageLabel->SetText(MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards_header_cap_subtitle"));
    // The closing row names no amount, so the label is emptied instead of keeping the pattern's
    // text.
    valueLabel->SetText("");
}

AdvancementRewardsSlotController& AdvancementRewardsController::AddRow() const {
    engine::SceneObject* row = slot->Clone(table);
    // The copy is switched on explicitly, so the pattern itself can stay hidden.
    row->SetActive(true);
    return *row->GetComponent<AdvancementRewardsSlotController>();
}

void AdvancementRewardsController::Show() {
    // The age is read at each call, so the panel must be shown again after an advancement. A
    // player must be loaded.
    const int32_t age = Main::pm()->GetAge();
    Object().SetActive(true);
    titleLabel->SetText(MiscMessageMgr::GetWithLoc("treasure_pass_instantly_get"));
    initialPayoutLabel->SetText(CrownsText(AdvancementRewardsConfig::GetInitialPurchasePayout(age)));
    plusLabel->SetText(MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards_divider_title"));
    // Rows of an earlier call are removed first; otherwise they would add up.
    Util::DestroyChildren(*table, true);
    // At age 5 with 8 as the last available age, this adds rows for 6, 7 and 8. At the last age
    // only the closing row remains.
    for (int32_t next = age + 1; next <= AdvancementRewardsConfig::GetLastAvailableAge(); ++next)
        AddRow().Init(Age::GetAgeName(next), AdvancementRewardsConfig::GetAgeUpBonus(next));
    AddRow().InitCap();
}

}  // namespace game
