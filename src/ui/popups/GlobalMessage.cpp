#include "ui/popups/GlobalMessage.h"

#include <deque>
#include <utility>

#include "app/Main.h"
#include "engine/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/MessageSounds.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

constexpr float SHOW_TIME = 2.5f, AGE_SHOW_TIME = 6, TRANSITION_TIME = 0.33f;  // seconds
constexpr engine::Vector2 BACKING_MARGIN{56, 20};

struct BannerState {
    std::deque<std::string> lines;  // the oldest first
    bool isPlaying = false, aging = false;
    engine::Tween sequence;
};

BannerState& Banner() {
    static BannerState state;
    return state;
}

std::string BannerText() {
    std::string text;
    for (const std::string& line : Banner().lines) text += line;
    return text;
}

engine::Label* ShowBannerText(engine::SceneObject* window, const std::string& text) {
    auto* label = window ? window->GetComponentInChildren<engine::Label>(true) : nullptr;
    if (!label) return nullptr;
    window->SetActive(true);
    label->SetText(text);
    auto* whole = window->GetComponent<engine::Widget>();
    whole->SetColor(whole->GetColor().WithAlpha(1));
    if (auto* backing = window->GetComponentInChildren<engine::Image>()) {
        const std::string lines = text.substr(0, text.find_last_not_of('\n') + 1);
        label->SetText(lines);
        whole->UpdateAnchors();  // the first time, its place isn't laid out yet
        label->UpdateAnchors();
        backing->SetSize(label->PrintedSize() + BACKING_MARGIN);
        label->SetText(text);
    }
    return label;
}

// Time goes on while the application pauses its tasks, so that no banner stays for ever.
void FadeBannerLater(engine::SceneObject* window, float showTime, void (*onEnd)()) {
    engine::Tween& sequence = Banner().sequence;
    sequence.Stop();
    sequence = engine::Tween::Fade(window, 0, TRANSITION_TIME).Delay(showTime).OnComplete(onEnd);
}

// The lines and the name of an age share one sequence: only the one that shows may stop it.
void HideBanner(engine::SceneObject* window, bool& isShown) {
    if (std::exchange(isShown, false)) Banner().sequence.Stop();
    if (window) window->SetActive(false);
}

}  // namespace

void GlobalMessage::Add(std::string_view message, bool allowDuplicates) {
    PlayMessageSound(message);
    BannerState& banner = Banner();
    std::string line = std::string(message) + "[-]\n";
    const bool isNew = std::find(banner.lines.begin(), banner.lines.end(), line) == banner.lines.end();
    if (allowDuplicates || isNew) banner.lines.push_back(std::move(line));
    if (banner.lines.size() > MAX_MESSAGES) banner.lines.pop_front();
    if (banner.aging) return;
    banner.isPlaying = false;  // restarts the display time
    Play();
}

void GlobalMessage::Play() {
    BannerState& banner = Banner();
    if (banner.isPlaying) return;
    engine::Label* label = ShowBannerText(WinMgr::globalMessageWin(), BannerText());
    if (!label) return banner.lines.clear();
    banner.isPlaying = true;
    FadeBannerLater(WinMgr::globalMessageWin(), SHOW_TIME, ClearAll);
}

void GlobalMessage::ClearAll() {
    HideBanner(WinMgr::globalMessageWin(Load::Never), Banner().isPlaying);
    Banner().lines.clear();
}

void GlobalMessage::AgeUp(int32_t age) {
    // The offer for the new age, which the player is looking at, says it too. The choice of a nation needs the room.
    if (age < 2 || WinMgr::IsActive(WindowId::promoWin) || WinMgr::IsActive(WindowId::nationSelectWin)) return;
    ClearAll();
    const PlayerModel* model = Main::pm();
    engine::Label* label = ShowBannerText(WinMgr::ageUpWin(), Age::GetAgeName(model ? model->GetAge() : age));
    if (!label) return;
    Banner().aging = true;
    FadeBannerLater(WinMgr::ageUpWin(), AGE_SHOW_TIME, ClearAging);
}

void GlobalMessage::ClearAging() {
    HideBanner(WinMgr::ageUpWin(Load::Never), Banner().aging);
    if (!Banner().lines.empty()) Play();
}

void GlobalMessage::Reset() {
    Banner() = {};
}

}  // namespace game
