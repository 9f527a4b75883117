/*
 * Lets the player answer an ally's troop request with one unit per tap. Open builds a slot for
 * each donatable kind if the window isn't shown yet, takes the request and refreshes at once; from
 * then on FixedUpdate looks the request up in the chat again and redraws counts and colours. The
 * state they share is m_request, which is assigned in SetRequest alone so that the mark on the
 * chat message stays in step. CanDonate decides both how a slot looks and whether a tap on it
 * counts.
 */
#include "social/chat/windows/DonateTroopsWinController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/AllianceSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<DonateTroopsSlotController> s_donateSlot("DonateTroopsSlotController");

// Takes off donations that are still pending, so the same unit isn't offered twice: 5 troops with
// 2 pending leave 3. Without a status or an entry for the kind, nothing counts as pending.
int32_t CountLeft(TagEnum kind) {
    const PlayerStatusModel* status = Main::psm();
    const int32_t* pending = status ? status->pendingTroopDonationsByType.Find(kind) : nullptr;
    return TroopMgr::GetUpdatedTroopCount(kind) - (pending ? *pending : 0);
}

// A member has at most one request at a time.
std::shared_ptr<TroopRequestMessage> FindRequestOf(int32_t userId) {
    // The cast skips the user's ordinary messages; the result is null when no request of theirs is
    // listed.
    for (const ChatMgr::ChatMessagePtr& message : ChatMgr::GetChatMessages())
        if (message->userId == userId)
            if (auto request = std::dynamic_pointer_cast<TroopRequestMessage>(message)) return request;
    return nullptr;
}

}  // namespace

void DonateTroopsSlotController::ShowDonatable(bool canDonate) {
    slotImage->SetTint(canDonate ? engine::Color{1, 1, 1, 1} : engine::Color{0.5f, 0.5f, 0.5f, 0.75f});
    GetComponent<engine::Image>()->SetSpriteName(canDonate ? "card" : "buildingBackgroundDEAD");
}

void DonateTroopsWinController::OnEnable() {
    if (titleLabel) WindowController::OnEnable();
    if (closeButton) Util::OnTap(closeButton, "close donate troops click", [this] { Close(); });
}

void DonateTroopsWinController::OnDisable() {
    WindowController::OnDisable();
    // Takes the active mark off the chat message; without this it would stay marked after the
    // window has gone.
    SetRequest(nullptr);
    if (grid) Util::DestroyChildren(*grid, true);
}

void DonateTroopsWinController::SetRequest(std::shared_ptr<TroopRequestMessage> request) {
    // The old request is unmarked before the new one is marked. If both are the same object it
    // therefore ends up active, and the reverse order would leave it unmarked. Null on either side
    // is skipped, which covers the first opening and the closing.
    for (const auto& [changed, isActive] : {std::pair(m_request, false), {request, true}}) {
        if (!changed) continue;
        changed->IsActiveDonation = isActive;
        changed->UpdateUI();
    }
    m_request = std::move(request);
}

void DonateTroopsWinController::Open(const std::shared_ptr<TroopRequestMessage>& request) {
    // The slots depend on the player's troops and not on who asks, so a window that is already
    // shown keeps them and just changes the request.
    if (!IsShown()) {
        WinMgr::SetActiveAnimated(&Object(), true);
        TroopMgr::GatherTroops();
        Util::DestroyChildren(*grid, true);
        for (const TagEnum kind : GlobalVars::DonatableTroops) InitSlot(kind);
    }
    SetRequest(request);
    requestLabel->SetText(request->text);
    // Fills in the counts without waiting for the next tick, and closes the window again if the
    // chat holds no request of this user.
    FixedUpdate();
}

void DonateTroopsWinController::InitSlot(TagEnum kind) {
    const PlayerModel& player = *Main::pm();
    const int32_t level = player.GetDonateLevel(kind);
    const auto config = TroopConfig::GetLevelConfig(kind, level);
    // A kind without configuration at the player's level gets no slot.
    if (!config) return;
    DonateTroopsSlotController& troop = Util::AddCopy(*slot, *grid);
    troop.Object().SetName(ToText(kind));
    troop.Object().SetActive(true);
    troop.troopType = kind;
    // Worked out once, when the slot is built: a popValue of 4 with a bonus of 1 takes 3 of the
    // ally's room.
    troop.troopPop = config->popValue - player.GetTotalStat(Util::GetTechPopBonusStat(kind));
    troop.slotImage->ShowUnit(kind, level);
    troop.nameLabel->SetText(TroopConfig::GetDisplayName(kind, player.GetNation(), level));
    troop.roomLabel->SetText(MiscMessageMgr::GetWithLoc("donate_troops_room", troop.troopPop));
    Util::OnTap(&troop.Object(), "donate_troop_click", [this, &troop] { OnSlotClick(troop); });
}

bool DonateTroopsWinController::CanDonate(const DonateTroopsSlotController& troop) const {
    // The room left must hold the whole unit: with a capacity of 20 and 17 given, a unit of 3 fits
    // and one of 4 doesn't.
    return m_request && m_request->CanDonateTo() && CountLeft(troop.troopType) >= 1 &&
           m_request->capacity - m_request->GetShownDonations() >= troop.troopPop;
}

void DonateTroopsWinController::OnSlotClick(const DonateTroopsSlotController& troop) {
    // Tested again at the tap, as the slot's colour dates from the last refresh and the request
    // may have filled since.
    if (CanDonate(troop)) Main::pm()->DonateTroop(m_request, troop.troopType);
    FixedUpdate();
}

// The window stays when the request is full, as the server may still refuse a donation, but not when it is gone: the
// ally has left, or somebody else gave the last troops. If the ally asks again, the new request takes its place.
void DonateTroopsWinController::FixedUpdate() {
    if (!m_request) return;
    const std::shared_ptr<TroopRequestMessage> current = FindRequestOf(m_request->userId);
    if (!current) return Close();
    if (current != m_request) {
        SetRequest(current);
        requestLabel->SetText(current->text);
    }
    const int32_t given = m_request->GetShownDonations();
    // Divided as floats, because whole numbers would show an empty bar until the request is full;
    // 15 of 20 gives 0.75.
    requestBar->SetValue(static_cast<float>(given) / static_cast<float>(m_request->capacity));
    requestCountLabel->SetText(std::to_string(given) + '/' + std::to_string(m_request->capacity));
    for (engine::SceneObject* child : grid->Children()) {
        // Dereferenced without a test, so nothing but copies of the slot may be put into the grid.
        auto& troop = *child->GetComponent<DonateTroopsSlotController>();
        troop.countLabel->SetText(std::to_string(CountLeft(troop.troopType)));
        troop.ShowDonatable(CanDonate(troop));
    }
    givenLabel->SetText(MiscMessageMgr::GetWithLoc("donate_troops_given", m_request->GetShownTroopsOfMine(),
                                                   GlobalVars::MAX_TROOP_DONATIONS));
}

REGISTER_WINDOW(DonateTroopsWinController);

}  // namespace game
