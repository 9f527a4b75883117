#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "server/PlayerID.h"
#include "social/war/WorldWarDotData.h"

// What several of the war's windows show, and what their buttons do.
namespace game::WarUI {

struct SideLook {
    engine::Color name, pane, rank, badge;  // badge: behind the rank of somebody who is named in passing
    const char* arrow;                      // leads to the next base
};
const SideLook& LookOf(bool isGood);

// --- texts
std::string PlayerName(const std::string& name, int32_t playerId);  // the player's own stands out
std::string NameOf(const WorldWarDotData& dot);
engine::Color NameColor(const WorldWarDotData& dot);
std::string AgeAndNation(int32_t age, const std::string& nation);
std::string LevelOf(const ClanMember& member);
std::string Percent(float value);  // one decimal at most

void ShowCrest(engine::Image* crest, const Alliance* alliance);
template <class Stars>
void ShowStars(const Stars& stars, int32_t won) {
    for (size_t i = 0; i < stars.size(); ++i) stars[i]->Object().SetActive(static_cast<int32_t>(i) < won);
}

// --- the next or previous base of a side, with the pictures of its buttons
void ShowArrows(const SideLook& look, engine::Image& next, engine::Image& back);
void StepToNeighbour(const WorldWarDotData& dot, bool isForward);

// --- actions. Scout and PrepareAttack do nothing while MayAct() is false: in some guided steps and while a replay
// loads.
bool MayAct();
void Scout(const PlayerID& player);
void PrepareAttack(const PlayerID& target);
// With returnsToReport the war's report opens again after it.
void PlayReplay(const std::shared_ptr<AttackHistoryData>& record, bool returnsToReport);

// A tap that works only while MayAct().
void OnGuardedTap(engine::SceneObject* button, const char* historyEvent, std::function<void()> action);

// --- how full a base is on planning day
struct Room {
    int32_t troops = 0, tactics = 0;
};
// How a troop's housing space is counted; the screens differ. ByLevel: the configured space at the troop's level.
// Taken: the space that it takes in the base. WithoutResearch: the same, but with what the donor's research saves.
enum class RoomRule : uint8_t { ByLevel, Taken, WithoutResearch };
Room CountDonated(const WorldWarDotData& dot, RoomRule rule);
Room CountPending(const std::string& territoryName);  // sent, and not yet answered
std::string RoomText(const char* textId, int32_t used, int32_t capacity);

}  // namespace game::WarUI
