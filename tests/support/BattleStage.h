#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "battle/replay/RecordedBattle.h"
#include "battle/session/BattleMgr.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "engine/Math.h"

namespace tests {

// Stages battles in the whole game with the sample data, without a renderer or a server. The game starts once for each
// process. Places are in cells from the middle of the map.
//
//     BattleStage stage(3);
//     stage.Add(TagEnum::town_hall, {0, 0}, 3);
//     stage.Begin();
//     stage.Drop(TagEnum::soldier, {-8, 0}, 1, 5);
//     stage.RunUntil([] { return BattleMgr::GetVictoryCount() > 0; });
//     EXPECT_EQ(stage.CompareWithReplay(), "");
class BattleStage {
  public:
    using TagEnum = game::TagEnum;
    using Entity = game::EntityController;
    struct Pace {
        double framesPerSecond = 1 / 0.13;
        float speed = 1;
    };

    explicit BattleStage(int age = 3);  // of both players; the map is empty
    ~BattleStage();                     // goes home

    // --- before Begin
    struct CityPlan {
        int age = 1;
        double fullness = 1;
        int lag = 0, seed = 0;
    };
    // The output of a script of tools/cities: a line of JSON for each argument.
    static std::vector<game::JsonValue> Generate(const std::string& script, const std::vector<std::string>& arguments);
    static std::vector<game::JsonValue> GenerateCities(const std::vector<CityPlan>& plans);
    // `saves` is JSON with more entries of the entity's record, such as {"statsHelper": {"GOLD": 500}}.
    void Add(TagEnum kind, engine::Vector3 place, int level = 1, const std::string& saves = "{}");
    void GiveTactic(TagEnum tactic, int count = 1, int level = 1);
    game::JsonValue map;
    game::BattleMgr::Counts tray{
        {TagEnum::soldier, 1}};  // with a unit left in it the battle doesn't end for lack of troops
    game::BattleMgr::Counts trayLevels;

    // --- the battle. Inputs take effect in the next step.
    bool Begin(int32_t seed = 1);  // false: the map was refused
    static void SetPace(Pace pace);
    static void Drop(TagEnum kind, engine::Vector3 place, int level = 1, int count = 1);  // anywhere, not from the tray
    static void Tap(TagEnum troopOrTactic, engine::Vector3 place);                        // as the player does
    static void Step(int steps = 1);
    static void Run(double seconds);
    static bool RunUntil(const std::function<bool()>& isDone, double mostSeconds = 400);
    static Entity* Find(TagEnum kind, int index = 0);  // in the order in which they came; null without
    static int Count(TagEnum tag);

    // --- afterwards
    const game::RecordedBattle& End();  // presses the end button unless the fighting is over
    // Plays the recording. Returns the first difference from the live battle, or an empty text if there is none.
    std::string CompareWithReplay(Pace pace);
    std::string CompareWithReplay() { return CompareWithReplay({}); }
    static bool StartReplay(const game::RecordedBattle& battle);
    static void GoHome();

    // The errors logged since the stage was made.
    static std::vector<std::string>& Errors();

  private:
    std::optional<game::RecordedBattle> m_recorded;
};

}  // namespace tests
