/*
 * Fills a side panel with the alliance members who take part in the current war. Init prepares the
 * grid once and then requests the members on each call; OnLoaded keeps those whose ids are among
 * the war's participants, sorts them and hands the count to the grid. The grid's callback reads
 * clanMembers by index, so list and cell count have to change together.
 */
#include "social/war/windows/WorldWarCombatantListController.h"

#include <algorithm>

#include "app/Main.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarCombatantListSlotController> s_combatantSlot(
    "WorldWarCombatantListSlotController");
const engine::TemplateComponent<WorldWarCombatantListController> s_combatantList("WorldWarCombatantListController");

}  // namespace

void WorldWarCombatantListSlotController::Init(const ClanMember& member) {
    playerName->SetText(WarUI::PlayerName(member.id.name, member.id.id));
    nationAndAge->SetText(WarUI::AgeAndNation(member.age, member.nation));
}

void WorldWarCombatantListController::Init() {
    constexpr int BUFFERED_ROWS = 20;
    // Init runs again for each search, so the panel and the grid callback are set up only the
    // first time, while the request below is repeated.
    if (!infiniteGrid.Initialized()) {
        InitPanel();
        infiniteGrid.OnCellActivated = [this](int index, engine::SceneObject& row) {
            if (static_cast<size_t>(index) < clanMembers.size())
                row.GetComponent<WorldWarCombatantListSlotController>()->Init(clanMembers[static_cast<size_t>(index)]);
        };
        infiniteGrid.Init(*grid, *playerSlot, BUFFERED_ROWS, 0, "WorldWarCombatantList");
    }
    PopulateAlliance();
}

void WorldWarCombatantListController::PopulateAlliance() {
    const PlayerModel& player = *Main::pm();
    // Escaped so that characters in the alliance's name are not read as markup.
    goodGuyTabLabel->SetText(UIMarkup::Escape(player.GetAllianceName()));
    Extensions::SetUISpriteNameUsingXmlId(goodGuyTabCrest, player.GetAllianceCrestSprite());
    // Each call takes a new number, and an answer that carries an older one is dropped, as is one
    // that finds the panel gone.
    ServerHVMREST::GetAllianceMembers(player.GetClanId2(),
                                      [self = engine::Ref(this), request = ++m_request](const Alliance* alliance) {
                                          if (self && self->m_request == request) self->OnLoaded(alliance);
                                      });
}

void WorldWarCombatantListController::OnLoaded(const Alliance* alliance) {
    clanMembers.clear();
    // Read when the answer arrives, not when the request is sent, so the filter uses the
    // participants known at that moment.
    const std::vector<int32_t>& participants = WorldWarMgr::GetWarParticipants();
    // A null alliance becomes an empty vector, so the loop adds nothing and the grid ends up
    // empty.
    for (const ClanMember& member : alliance ? alliance->members : std::vector<ClanMember>())
        if (std::ranges::count(participants, member.id.id) > 0) clanMembers.push_back(member);
    // Highest xp first, with the id to settle ties.
    std::ranges::sort(clanMembers, std::greater(),
                      [](const ClanMember& member) { return std::pair(member.xp, member.id.id); });
    infiniteGrid.SetNumTotalCells(static_cast<int>(clanMembers.size()));
    infiniteGrid.Update();
}

void WorldWarCombatantListController::ShowPanel() {
    SlideIn();
    infiniteGrid.Update();
}

}  // namespace game
