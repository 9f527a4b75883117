/*
 * Runs the strip that advertises the event's pass. UpdateUI picks the text and the glow by whether
 * the player has bought the pass, and refreshes the purchase part along with them. The info button
 * opens the pass's own window and hands it a callback, so the banner updates when that window
 * closes.
 */
#include "liveops/events/windows/EventPassBannerController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

const engine::TemplateComponent<EventPassBannerController> s_eventPassBanner("EventPassBannerController");

}  // namespace

void EventPassBannerController::Init() {
    EventTaps::OnTap(m_infoButton, "event_pass_banner_info_click", [this] {
        WinMgr::ShowEventPassInfoWin([self = engine::Ref(this)] {
            if (self) self->UpdateUI();
        });
    });
}

void EventPassBannerController::UpdateUI() {
    const bool isPurchased = Main::pm()->HasPurchasedEventPass();
    m_descriptionLabel->SetText(
        MiscMessageMgr::GetWithLoc(isPurchased ? "event_pass_description_purchased" : "event_pass_description"));
    m_glow->SetActive(!isPurchased);
    m_purchase->UpdateUI();
}

// Scraps of paper burst out and fall.
void EventPassBannerController::PlayConfetti() {
    constexpr float SECONDS = 1.4f, SPREAD = 46, RISE = 130;
    for (int i = 0; i < m_confetti->ChildCount(); ++i) {
        engine::SceneObject* scrap = m_confetti->Child(i);
        const auto number = static_cast<float>(i);
        // Spreads the scraps evenly about the middle. Five of them get -92, -46, 0, 46 and 92; the
        // outermost rise to about 99, the middle one to 130.
        const float side = (number - static_cast<float>(m_confetti->ChildCount() - 1) / 2) * SPREAD;
        scrap->SetActive(true);
        // Each burst starts from the middle again, wherever the last one ended.
        scrap->SetLocalPosition({});
        engine::Tween::Move(scrap, {side, RISE - std::abs(side) / 3, 0}, SECONDS);
        engine::Tween::Fade(scrap, 0, SECONDS).OnComplete([scrap] { scrap->SetActive(false); });
    }
}

}  // namespace game
