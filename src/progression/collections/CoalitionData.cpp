#include "progression/collections/CoalitionData.h"

#include "app/Main.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerCoalitions.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/WorldWarMgr.h"

namespace game {

void CoalitionData::SendChange(const char* action, const PlayerModel& player, TagEnum coalition, int32_t coalitionLevel,
                               int32_t embassyLevel) {
    deviceOwnerRequestInFlight = true;
    const JsonValue change = JsonValue::MakeMap({{"action", action},
                                                 {"coalitionName", ToText(coalition)},
                                                 {"coalitionLevel", coalitionLevel},
                                                 {"level", embassyLevel}});
    ServerHVMREST::SendCoalitionChange(player.id(), change, [](const JsonValue& data) {
        deviceOwnerRequestInFlight = false;
        PlayerModel* home = Main::pm();
        if (!home) return;
        home->sm.LoadCoalitionData(data);
        // The war's copy is as old as its last load, and an attack may begin before the next one. On battle day those
        // that it had before stay.
        if (WorldWarDotData* base = WorldWarMgr::GetMyDotData())
            for (const auto& [active, level] : home->sm.GetActiveCoalitionsAndLevels())
                base->activeCoalitions.Set(active, level);
        // Also after a failure: the flags show what the server knows.
        if (Main::IsAtPeacefulHome()) Util::SyncEmbassy(*home, home->sm.GetActiveCoalitionsAndLevels());
    });
}

void CoalitionData::LoadData(const JsonValue& data) {
    m_maxActiveCoalitions = data["maxActiveCoalitions"].ToInt(m_maxActiveCoalitions);
    m_activeCoalitions.Clear();
    for (const auto& [key, coalition] : data["activeCoalitions"].Entries()) {
        const TagEnum kind = Tag::GetTagFromString(coalition["coalitionName"].ToText());
        if (kind != TagEnum::NULL_TAG) m_activeCoalitions.Set(kind, coalition["coalitionLevel"].ToInt());
    }
    const PlayerModel* home = Main::pm();
    if (home && Main::IsAtPeacefulHome()) Util::SyncEmbassy(*home, home->sm.GetActiveCoalitionsAndLevels());
}

}  // namespace game
