/*
 * Runs the vault window, where a player locks up a fixed amount of one resource and takes it out
 * later with interest, or sooner for crowns. Show stores the entity and UpdateUI redraws
 * everything from its VaultHelper, while Update refreshes just the countdown between redraws.
 * Deposit and OnWithdrawClick check the state again before they change anything, because the
 * resource popup and the yes/no popup answer later, when the vault, the storages or the window may
 * have changed. Successful changes end in UpdateUI, which also starts the countdown again.
 */
#include "world/upgrades/windows/VaultWinController.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/VaultHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

namespace {

// Colors the amount as an error if the player owns less than it or if the caller says the deposit
// can't be made anyway. With 500 owned, a price of 500 is plain and 501 is colored. The icon stays
// outside the color markup.
std::string PriceText(int amount, TagEnum resource, bool isPossible = true) {
    const std::string text = NumericFormatter::ToDelimitedString(amount);
    const bool isMissing = !isPossible || Main::pm()->GetTotalStat(resource) < amount;
    return (isMissing ? std::string(UIMarkup::errorColor) + text + std::string(UIMarkup::endMarkup) : text) +
           UIMarkup::GetResourceTextIcon(resource);
}

// Zero means that withdrawing is free, either because the time is up or because so little is left
// that it converts to no crowns. Callers that need to tell the two apart must look at GetTimeLeft
// as well.
int GetCrownPrice(const VaultHelper& vault) {
    const double left = vault.GetTimeLeft();
    return left > 0 ? BuyoutCalculator::ConvertTimeToGems(left, true) : 0;
}

}  // namespace

void VaultWinController::Init() {
    WindowController::Init();
    // The inner lambda copies the resource, so it stays valid after Init returns; capturing it by
    // reference would leave it dangling.
    const auto onTap = [this](engine::Button& button, const char* event, TagEnum resource) {
        Util::OnTap(&button.Object(), event, [this, resource] { Deposit(resource); });
    };
    onTap(*depositFoodButton, "vault_deposit_food", TagEnum::FOOD);
    onTap(*depositGoldButton, "vault_deposit_gold", TagEnum::GOLD);
    onTap(*depositOilButton, "vault_deposit_oil", TagEnum::OIL);
    Util::OnTap(&withdrawButton->Object(), "vault_withdraw", [this] { OnWithdrawClick(); });
}

// Null before Show has been called, once the entity is gone, or if it has no VaultHelper. The
// methods below test for this first.
VaultHelper* VaultWinController::Vault() const {
    return ec ? ec->Get<VaultHelper>() : nullptr;
}

void VaultWinController::Show(EntityController& vault) {
    ec = &vault;
    UpdateUI();
}

void VaultWinController::UpdateUI() {
    const VaultHelper* vault = Vault();
    if (!vault) return;
    const bool isEmpty = vault->IsEmpty();
    // The time in the text is the vault's full waiting time from its stats, not what is left of
    // it.
    vaultBodyLabel->SetText(MiscMessageMgr::GetWithLoc(
        "vault_body", UIMarkup::GetTimeString(ec->GetStats().Get(TagEnum::vault_withdrawal_time))));
    depositPanel->SetActive(isEmpty);
    vaultFullLabel->SetActive(!isEmpty);
    foodDepositValueLabel->SetText(PriceText(vault->GetFoodGoldCapacity(), TagEnum::FOOD));
    goldDepositValueLabel->SetText(PriceText(vault->GetFoodGoldCapacity(), TagEnum::GOLD));
    // Oil needs two things: a vault that can take it and a finished oil storage. With one of them
    // the button is visible but disabled, and the price is colored even if the player has enough
    // oil; with neither it is hidden.
    const bool hasOilStorage = Util::PlayerHasConstructedBuilding(TagEnum::oil_storage);
    depositOilButton->Object().SetActive(vault->CanDepositOil() || hasOilStorage);
    Util::EnableButton(depositOilButton, vault->CanDepositOil() && hasOilStorage);
    // A vault that can't take oil yet shows the capacity it could have instead of its current one.
    oilDepositValueLabel->SetText(
        PriceText(vault->CanDepositOil() ? vault->GetOilCapacity() : vault->GetPotentialOilCapacity(), TagEnum::OIL,
                  vault->CanDepositOil() && hasOilStorage));
    // The amount already includes the interest, so it matches what OnWithdrawClick checks against
    // the storages.
    contentsLabel->SetText(isEmpty ? MiscMessageMgr::GetWithLoc("vault_empty")
                                   : (vault->IsBoosted() ? std::string(UIMarkup::bonusColor) : std::string()) +
                                         NumericFormatter::ToDelimitedString(vault->GetAmountAfterInterest()) +
                                         UIMarkup::GetResourceTextIcon(vault->GetStoredKey()));
    Util::EnableButton(withdrawButton, !isEmpty);
    UpdateTimer();
}

void VaultWinController::UpdateTimer() {
    const VaultHelper* vault = Vault();
    // Three cases follow. With a price, the title names it and the label counts down to the free
    // withdrawal. With time left but no price, the label counts down to the interest, if there is
    // any. Otherwise the label is hidden and the title is the plain one.
    const bool isWaiting = vault && !vault->IsEmpty() && vault->GetTimeLeft() > 0;
    const int price = isWaiting ? GetCrownPrice(*vault) : 0;
    // The last minutes cost nothing, but the interest comes after them.
    withdrawAvailableLabel->Object().SetActive(price > 0 || (isWaiting && vault->GetInterestPercent() > 0));
    withdrawTitleLabel->SetText(price > 0 ? MiscMessageMgr::GetWithLoc("vault_withdraw_now_button",
                                                                       NumericFormatter::ToDelimitedString(price),
                                                                       UIMarkup::gemsIcon)
                                          : MiscMessageMgr::GetWithLoc("vault_withdraw_button"));
    if (isWaiting)
        withdrawAvailableLabel->SetText(MiscMessageMgr::GetWithLoc(price > 0 ? "vault_withdraw" : "vault_interest",
                                                                   UIMarkup::GetTimeString(vault->GetTimeLeft())));
}

void VaultWinController::Update(float) {
    // The label doubles as the sign that a countdown is running. Once it is hidden, nothing is
    // refreshed here until UpdateUI shows it again.
    if (!withdrawAvailableLabel->Object().IsActive()) return;
    UpdateTimer();
    // The label was active above, so being hidden now means that the countdown has just ended. The
    // full redraw thus happens once and not at each update.
    if (!withdrawAvailableLabel->Object().IsActive()) UpdateUI();  // with interest from now on
}

void VaultWinController::Deposit(TagEnum resource) {
    VaultHelper* vault = Vault();
    const bool isOil = resource == TagEnum::OIL;
    // A filled vault takes nothing more. The test also covers the retry after the purchase popup,
    // when the vault may have been filled in the meantime.
    if (!vault || !vault->IsEmpty()) return;
    if (isOil && !vault->CanDepositOil()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("oil_storage_required"));
    if (isOil && !Util::PlayerHasConstructedBuilding(TagEnum::oil_storage))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
            "global_market_requirement", EntityConfig::Get(TagEnum::oil_storage)->GetDisplayName()));
    // The deposit is all or nothing: it is the whole capacity, whatever the player owns. With a
    // capacity of 1000 and 700 owned, 300 are missing and the popup offers those.
    const int amount = isOil ? vault->GetOilCapacity() : vault->GetFoodGoldCapacity();
    const int missing = amount - Main::pm()->GetTotalStat(resource);
    if (missing > 0) {
        // Runs after the popup, when the window may be gone, hence the weak check on self. It goes
        // through Deposit from the top, so everything is tested again.
        const auto retry = [self = engine::Ref(this), resource] {
            if (self) self->Deposit(resource);
        };
        return WinMgr::ShowResourceBuyPopup(missing, resource, retry, {"vault", ec->Name(), ec->GetLevel() + 1});
    }
    vault->Deposit(resource, amount);
    UpdateUI();
}

// Has side effects when it fails: it logs an event and shows a message. Call it in answer to a
// tap, not to decide how something is drawn.
bool VaultWinController::StorageCheck(int amount, TagEnum resource) const {
    const PlayerModel& player = *Main::pm();
    // The full amount must fit. With a maximum of 1000 and 900 in store, 100 passes and 101 is
    // refused; there is no partial withdrawal.
    if (player.GetMaxResourceQuantity(resource) >= amount + player.GetTotalStat(resource)) return true;
    Analytics::GetEvent<DialogEvent>().GlobalMessage("resource_cant_hold", ec->Name(), ec->GetLevel() + 1);
    Util::ShowCantHoldResourceMessage(resource);
    return false;
}

void VaultWinController::OnWithdrawClick() {
    VaultHelper* vault = Vault();
    if (!vault) return;
    const int amount = vault->GetAmountAfterInterest();
    // Also covers an empty vault, as long as that reports an amount below 1.
    if (amount < 1) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("vault_empty_message"));
    // Checked before the question about crowns, so the player isn't asked to pay for something
    // that won't fit.
    if (!StorageCheck(amount, vault->GetStoredKey())) return;
    // Without a price the vault is emptied at once, with no question.
    if (const int price = GetCrownPrice(*vault); price > 0) {
        const auto onYes = [self = engine::Ref(this)] {
            if (self) self->EarlyWithdrawal();
        };
        return WinMgr::ShowYesNoPopup(
            MiscMessageMgr::GetWithLoc("popup_withdraw_now"),
            MiscMessageMgr::GetWithLoc("popup_withdraw_task", NumericFormatter::ToDelimitedString(price),
                                       UIMarkup::gemsIcon),
            onYes);
    }
    vault->Withdraw();
    UpdateUI();
}

// While the player was asked, the storages may have filled up: then it costs nothing either.
void VaultWinController::EarlyWithdrawal() {
    VaultHelper* vault = Vault();
    if (!vault || vault->IsEmpty() || !StorageCheck(vault->GetAmountAfterInterest(), vault->GetStoredKey())) return;
    PlayerModel& player = *Main::pm();
    // The price is worked out anew, since time went on while the popup was open. It can be lower
    // than the one the player agreed to.
    const int price = GetCrownPrice(*vault), wallet = player.GetTotalStat(TagEnum::GEMS);
    if (price > wallet) return WinMgr::NotEnoughCrowns();
    // Sent before the crowns are taken and the vault is emptied: the wallet size is the one before
    // paying, and the stored resource and amount are read from the vault while it still holds
    // them.
    Analytics::SpendEvent({.action = "withdraw",
                           .category = "vault",
                           .classification = ToText(vault->GetStoredKey()),
                           .currency = TagEnum::GEMS,
                           .cost = price,
                           .objectName = ec->Name(),
                           .objectLevel = ec->GetLevel(),
                           .quantity = vault->GetAmountAfterInterest(),
                           .wallet_size = wallet});
    player.SimSubtract(TagEnum::GEMS, price);
    vault->Withdraw();
    UpdateUI();
}

void WinMgr::ShowVaultWin(EntityController& ec) {
    Open(vaultWin(), CLOSE_OTHERS | ASK_FIRST, [&](auto& win) { win.Show(ec); });
}

REGISTER_WINDOW(VaultWinController);

}  // namespace game
