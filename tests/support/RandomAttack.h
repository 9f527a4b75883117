#pragma once

#include <algorithm>
#include <random>
#include <vector>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "support/BattleStage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace tests {

// An attacker who taps troops onto the edges of the map and tactics onto the fighting, by a seed. It uses the
// generator's raw numbers, which are the same in every standard library.
class RandomAttack {
  public:
    using TagEnum = game::TagEnum;
    using Kinds = std::vector<TagEnum>;

    static Kinds AllTroops() {
        Kinds kinds;
        for (const TagEnum kind : game::Main::gameConfig().troops->Keys_UNKNOWN_MEMORY_RESIDENCY())
            if (game::Util::KindHasTag(kind, TagEnum::player_troop) &&
                !game::Util::KindHasTag(kind, TagEnum::decoy_troop))
                kinds.push_back(kind);
        std::ranges::sort(kinds);  // so that a seed means the same battle, whatever was fought before
        return kinds;
    }
    static Kinds AllTactics() {
        Kinds kinds;
        for (const auto& tactic : game::Main::gameConfig().spells)
            if (!tactic->generalAbility && !tactic->recursiveCast) kinds.push_back(tactic->name);
        return kinds;
    }

    RandomAttack(BattleStage& stage, int age, uint32_t seed) : m_stage(stage), m_age(age), m_random(seed) {
        stage.tray.Clear();
    }

    int Below(size_t limit) { return static_cast<int>(m_random() % limit); }
    Kinds SomeOf(Kinds kinds, size_t count) {
        while (kinds.size() > count) kinds.erase(kinds.begin() + Below(kinds.size()));
        return kinds;
    }

    // Before the battle begins. The levels are those of the age, or near them.
    void Bring(const Kinds& troops, int mostOfEach, const Kinds& tactics) {
        for (const TagEnum kind : troops) {
            const int count = game::Util::IsGeneral(kind) ? 1 : 1 + Below(static_cast<size_t>(mostOfEach));
            m_stage.tray.Set(kind, count);
            m_stage.trayLevels.Set(kind, LevelOfAge(game::TroopConfig::GetMaxLevel(kind)));
            m_taps.insert(m_taps.end(), static_cast<size_t>(count), kind);
        }
        for (const TagEnum tactic : tactics) {
            m_stage.GiveTactic(tactic, 1, LevelOfAge(game::SpellConfig::Get(tactic)->GetMaxLevel()));
            m_tactics.push_back(tactic);
        }
    }

    // The player's actions between two steps.
    void Act() {
        if (Below(40) == 0) m_front = PlaceOnEdge();
        for (int taps = Below(3); taps > 0 && !m_taps.empty(); --taps) BattleStage::Tap(TakeAny(m_taps), m_front);
        if (!game::BattleMgr::IsBattleRaging() || Below(4) != 0) return;
        if (!m_tactics.empty()) Cast(TakeAny(m_tactics));
        // Aircraft that have come back fly again.
        for (const auto& [kind, count] : game::TroopMgr::GetCurrentTroops())
            if (count > 0 && m_taps.empty()) m_taps.push_back(kind);
    }

  private:
    int LevelOfAge(int highest) { return std::clamp(highest * m_age / 16 + Below(3), 1, highest); }

    TagEnum TakeAny(Kinds& kinds) {
        const auto taken = kinds.begin() + Below(kinds.size());
        const TagEnum kind = *taken;
        kinds.erase(taken);
        return kind;
    }

    engine::Vector3 PlaceOnEdge() {
        const float along = static_cast<float>(Below(4700)) / 100 - 23.5f;
        const float across = Below(2) ? 23.5f : -23.5f;
        return Below(2) ? engine::Vector3(along, across) : engine::Vector3(across, along);
    }

    void Cast(TagEnum tactic) {
        if (tactic == TagEnum::offensive_missile) {
            return game::Main::CastMissileSpell(tactic);
        }
        if (game::Main::pm()->GetSpellCount(tactic) < 1) return;  // it has been cast
        // Each tactic needs its own kind of target, so it is tried again until it has found one.
        const TagEnum sides[] = {TagEnum::player_troop, TagEnum::defender, TagEnum::defensive, TagEnum::building};
        const auto near = game::TagQuery::AllAlive(sides[Below(std::size(sides))]);
        const bool isAtFront = near.empty() || game::SpellConfig::Get(tactic)->needsValidTroopLocation;
        BattleStage::Tap(tactic,
                         isAtFront ? m_front : near[static_cast<size_t>(Below(near.size()))]->isobody->position());
        m_tactics.push_back(tactic);
    }

    BattleStage& m_stage;
    int m_age;
    std::mt19937 m_random;
    Kinds m_taps, m_tactics;
    engine::Vector3 m_front = PlaceOnEdge();
};

}  // namespace tests
