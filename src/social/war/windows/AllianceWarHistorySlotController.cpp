/*
 * Shows the past wars of the player's alliance as a list of rows. Open shows the panel at once
 * with a waiting text and asks the server; the answer then adds one copy of the slot for each war.
 * A row hands its two sides to PastWarSide::Show and adds the glory afterwards, because that needs
 * both sides to pick a colour.
 */
#include "social/war/windows/AllianceWarHistorySlotController.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "server/requests/ServerWar.h"
#include "social/leagues/windows/LeaderboardWinController.h"
#include "social/war/WorldWarHistoryData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<PastWarSide> s_side("PastWarSide");
const engine::TemplateComponent<AllianceWarHistorySlotController> s_slot("AllianceWarHistorySlotController");
const engine::TemplateComponent<PastWarsPanel> s_panel("PastWarsPanel");

constexpr engine::Color DRAW{1, 0.92f, 0.016f}, LOST{1, 0.34f, 0.23f}, WON{0.38f, 1, 0.23f}, EVEN{0.93f, 0.93f, 0.93f};

// A negative amount hides the label and leaves its old text; 0 is a real amount and is shown.
void ShowOrHide(engine::Label& label, int32_t amount) {
    Util::SetActive(&label, amount >= 0);
    if (amount >= 0) label.SetText(NumericFormatter::ToDelimitedString(amount));
}

}  // namespace

void PastWarSide::Show(const std::string& name, int32_t crestId, int32_t allianceLevel, int32_t starsWon,
                       int32_t members) {
    // The name is escaped so that markup characters in it show as plain text.
    title->SetText(UIMarkup::Escape(name));
    Extensions::SetUISpriteNameUsingXmlId(crest, "alliance_crest_" + std::to_string(crestId));
    ShowOrHide(*level, allianceLevel);
    stars->SetText(std::to_string(starsWon));
    memberCount->SetText(std::to_string(members) + " " + MiscMessageMgr::GetWithLoc("leaderboard_member_label"));
}

void AllianceWarHistorySlotController::Init(const WorldWarHistoryData& war) {
    timeSinceBattle->SetText(
        MiscMessageMgr::GetWithLoc("attack_history_time", UIMarkup::GetTimeString(war.TimeSinceBattle)));
    goodAlliance->Show(war.GoodAllianceTitle, war.GoodAllianceCrest, war.GoodAllianceLevel, war.GoodAllianceStars,
                       war.GoodAllianceMemberCount);
    badAlliance->Show(war.BadAllianceTitle, war.BadAllianceCrest, war.BadAllianceLevel, war.BadAllianceStars,
                      war.BadAllianceMemberCount);
    ShowOrHide(*allianceXPLabel, war.GoodAllianceXP);
    ShowGlory(war);
}

// Wars of earlier days have no glory.
void AllianceWarHistorySlotController::ShowGlory(const WorldWarHistoryData& war) {
    // A known delta can be negative, so the test is for the marker NO_GLORY and not for the sign
    // as in ShowOrHide.
    const auto show = [](engine::Label& label, int32_t delta) {
        const bool isKnown = delta != WorldWarHistoryData::NO_GLORY;
        Util::SetActive(&label, isKnown);
        if (isKnown) label.SetText(NumericFormatter::ToDelimitedString(delta));
    };
    show(*goodAlliance->gloryDelta, war.GoodGloryDelta);
    show(*badAlliance->gloryDelta, war.BadGloryDelta);
    // The first match decides: draw, lost, won, even. A delta of 12 with 40 stars to 35 is WON; a
    // delta of 0 with the same stars is EVEN, but with 35 stars to 40 it is LOST. With NO_GLORY
    // the label is hidden, so its colour doesn't matter.
    const bool isLost = war.GoodGloryDelta < 0 || war.GoodAllianceStars < war.BadAllianceStars;
    goodAlliance->gloryDelta->SetColor(war.IsDraw ? DRAW : isLost ? LOST : war.GoodGloryDelta != 0 ? WON : EVEN);
}

void PastWarsPanel::Open() {
    Object().SetActive(true);
    Util::OnTap(backButton, "alliance_war_history_back_click", [this] { Close(); });
    Util::OnTap(leaderboardsButton, "alliance_war_leaderboards_click",
                [] { WinMgr::ShowLeaderboard(LeaderboardWinController::Tab::Alliances); });
    // Rows of an earlier opening go first, so that the answer fills an empty list.
    Util::DestroyChildren(*list, true);
    noWarsLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_searching"));
    // The counter goes up as the callback is made, which then keeps its own number. After two
    // quick openings the answer to request 1 finds m_request at 2 and leaves, so no war is listed
    // twice. Close doesn't change the counter, so an answer that comes after it still fills the
    // hidden list.
    ServerHVMREST::GetWorldWarHistory([self = engine::Ref(this), request = ++m_request](const auto& wars) {
        if (!self || request != self->m_request) return;
        for (size_t i = 0; i < wars.size(); ++i) {
            AllianceWarHistorySlotController& row = Util::AddCopy(*self->slot, *self->list);
            row.Object().SetName(std::to_string(i + 1));
            row.Object().SetActive(true);
            row.Init(wars[i]);
        }
        // This replaces the waiting text in both cases, with nothing if there are rows.
        self->noWarsLabel->SetText(wars.empty() ? MiscMessageMgr::GetWithLoc("world_war_no_history") : "");
        self->list->GetComponentInParent<engine::ScrollView>()->ResetPosition();
    });
}

}  // namespace game
