/*
 * Shows the credits of one year at a time, as a list that climbs through the panel in an endless
 * loop. Whenever the window is enabled it starts at the latest year. The two buttons step a year
 * back or forth through UpdateYear, which refills the list and sends the climb back to its start.
 * Update then moves the list by m_risen, the distance climbed so far.
 */
#include "services/settings/windows/CreditsWinController.h"

#include <algorithm>
#include <string>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "services/settings/CreditConfig.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void CreditsWinController::Init() {
    WindowController::Init();
    Util::OnTap(&leftButton->Object(), "credits_earlier", [this] { UpdateYear(m_yearIndex - 1); });
    Util::OnTap(&rightButton->Object(), "credits_later", [this] { UpdateYear(m_yearIndex + 1); });
}

void CreditsWinController::OnEnable() {
    WindowController::OnEnable();
    UpdateYear(LATEST_YEAR);
}

void CreditsWinController::UpdateYear(int32_t year) {
    // The buttons ask for the neighbouring year without checking it, so the range is kept here.
    if (year < EARLIEST_YEAR || year > LATEST_YEAR) return;
    m_yearIndex = year;
    m_risen = 0;
    yearLabel->SetText(year == EARLIEST_YEAR ? MiscMessageMgr::GetWithLoc("credits_launch") : std::to_string(year));
    Util::EnableButton(leftButton.Get(), year > EARLIEST_YEAR);
    Util::EnableButton(rightButton.Get(), year < LATEST_YEAR);
    creditsList->DestroyChildren(true);
    for (const auto& entry : Main::gameConfig().credits) {
        if (entry->year != year) continue;
        for (const CreditConfig& credit : entry->configs) {
            // A credit with a name is a person's line; without one, titleID gives the text of a
            // heading.
            const bool isName = !credit.name.empty();
            engine::Label* pattern = isName ? nameSlot.Get() : headingSlot.Get();
            auto* line = pattern->Object().Clone(creditsList.Get())->GetComponent<engine::Label>();
            const std::string text = isName ? credit.name : LocMgr::Get(credit.titleID);
            // The text "space" stands for an empty line that sets groups apart.
            line->SetText(text == "space" ? "" : text);
            line->Object().SetActive(true);
        }
    }
}

// From below the visible part until all has passed.
void CreditsWinController::Update(float seconds) {
    constexpr float UNITS_PER_SECOND = 60;
    auto* list = creditsList->GetComponent<engine::Widget>();
    const float room = creditsPanel->GetComponent<engine::Widget>()->Height();
    m_risen += seconds * UNITS_PER_SECOND;
    if (m_risen > list->Height() + room) m_risen = 0;
    engine::Anchors anchors = list->GetAnchors();
    // The first names are there at once.
    anchors.top.absolute = m_risen - room * 0.125f;
    // With a list of 1000 and a room of 800, the top climbs from -100 to 1000, drops to -800 and
    // is back at -100 when m_risen passes 1800 and restarts at 0. The two wraps meet, so the
    // restart of m_risen can't be seen.
    if (anchors.top.absolute > list->Height()) anchors.top.absolute -= list->Height() + room;
    list->SetAnchors(anchors);
}

[[maybe_unused]] static const bool s_isCreditsWinRegistered =
    (WindowTypes::AddAs<CreditsWinController>(WindowId::creditsWin), true);

}  // namespace game
