/*
 * Shows the wonders that can take the place of a given one and lets the player pick.
 * ShowWonderReplaceWin opens the window, and OnShow fills in the texts and copies the slot
 * template once for each suitable kind. Each slot remembers the old wonder and its own kind.
 * Whether the old wonder is finished decides the texts as well as the effect of a tap: a finished
 * one leads on to the upgrade window with its price, an unfinished one is replaced at once.
 */
#include "progression/wonders/windows/WonderReplaceWinController.h"

#include <string>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/windows/WinMgrWonders.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

const engine::TemplateComponent<WonderReplaceSlotController> s_wonderReplaceSlot("WonderReplaceSlotController");

std::string DescribeExchange(const WonderHelper::ReplaceTerms& terms) {
    std::string cost = NumericFormatter::ToDelimitedString(terms.amount);
    // The cost turns to the error colour only below the price: at a price of 500, a player with
    // 499 sees it coloured and one with 500 doesn't.
    if (Main::pm()->GetTotalStat(terms.resource) < terms.amount)
        cost = Extensions::Colorized(cost, UIMarkup::errorColor);
    return MiscMessageMgr::GetWithLoc("wonder_replace_body", UIMarkup::GetResourceTextIcon(terms.resource), cost);
}

}  // namespace

void WonderReplaceSlotController::Init(EntityController& wonder, TagEnum type) {
    ec = &wonder;
    m_type = type;
    Object().SetName("replace_" + ToText(type));
    titleLabel->SetText(Util::GetDisplayName(type));
    descriptionLabel->SetText(Util::GetDescription(type));
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, ToText(type));
    if (wonder.IsConstructed()) {
        const WonderHelper::ReplaceTerms terms = wonder.Get<WonderHelper>()->GetReplaceTerms();
        timeLabel->SetText(std::string(UIMarkup::timeIcon) + UIMarkup::GetTimeString(terms.time));
        citizenLabel->SetText(Util::AmountWithIcon(terms.citizens, TagEnum::BUILDERS));
        costLabel->SetText(Util::GetCostButtonText(terms.resource, terms.amount, TagEnum::NULL_TAG, 0, false));
    } else {
        // Without a price there is no time or number of citizens to show, so both labels are
        // emptied and the cost label carries a plain button text.
        timeLabel->SetText({});
        citizenLabel->SetText({});
        costLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_create_crest_button"));
    }
    // The description starts hidden, and the info button switches it on and off.
    descriptionSprite->SetActive(false);
    Util::SetOnClick(&Object(), engine::Callback<>([this] { OnTap(); }));
    Util::SetOnClick(infoButton,
                     engine::Callback<>([this] { descriptionSprite->SetActive(!descriptionSprite->IsActiveSelf()); }));
    // Shown last, when the texts are in place, whatever the state of the template that the slot
    // was copied from.
    Object().SetActive(true);
}

// Before it is finished the exchange is free.
void WonderReplaceSlotController::OnTap() const {
    if (!ec) return;
    if (ec->IsConstructed()) return WinMgr::ShowWonderReplaceUpgradeWin(*ec, m_type);
    // Hiding the window may destroy this slot, so what the exchange needs is copied to locals
    // first and no member is read afterwards.
    const auto wonder = ec;
    const TagEnum type = m_type;
    WinMgr::HideWonderReplaceWin();
    wonder->Get<WonderHelper>()->ReplaceWonder(type, {});
}

void WonderReplaceWinController::Init() {
    WindowController::Init();
    selectLabel->SetText(MiscMessageMgr::GetWithLoc("wonder_select_desc"));
}

void WonderReplaceWinController::OnShow(EntityController& wonder) {
    // The entity must have a WonderHelper; it is used here without a test.
    const auto& helper = *wonder.Get<WonderHelper>();
    const bool isBuilt = wonder.IsConstructed();
    SetTitle(MiscMessageMgr::GetWithLoc(isBuilt ? "wonder_replace_title" : "wonder_change_title"));
    desc->SetText(isBuilt ? DescribeExchange(helper.GetReplaceTerms())
                          : MiscMessageMgr::GetWithLoc("wonder_change_body"));
    // Slots from an earlier opening would otherwise stay beside the new ones and still refer to
    // the earlier wonder.
    wonderSlotContainer->DestroyChildren(true);
    // Offers the kinds of the same age, without the wonder itself. For a wonder of age 5, a kind
    // that requires age 4 or 6 is left out.
    for (const TagEnum kind : Main::gameConfig().wonders)
        if (kind != wonder.entityId && Util::GetAgeRequirement(kind, 0, true) == helper.GetWonderAge())
            Util::AddCopy(*wonderSlot, *wonderSlotContainer).Init(wonder, kind);
    // Comes after the slots are rebuilt, so that the list doesn't open where an earlier one was
    // scrolled to.
    wonderSlotContainer->GetComponentInParent<engine::ScrollView>()->ResetPosition();
}

void WinMgr::ShowWonderReplaceWin(EntityController& ec) {
    Open(WonderReplaceWin(), OVER_OTHERS, [&](auto& win) { win.OnShow(ec); });
}

REGISTER_WINDOW(WonderReplaceWinController);

}  // namespace game
