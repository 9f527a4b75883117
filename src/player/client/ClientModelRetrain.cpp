/*
 * Works out what an attack cost the player and remembers it, so that the same army can be trained
 * again. Util::RememberLosses starts this: SetRetrainArmy takes the troops from the spent counts,
 * and SetRetrainSpells takes the tactics from the battle history. CountLostArmy does the counting
 * for SetRetrainArmy and HasRetrainable alike, with RetrainRoom cutting troops down to the free
 * housing. The result stays in the m_retrain members, which GetRetrainSaveData writes and
 * LoadRetrainData reads back under the same keys.
 */
#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/training/Retrain.h"
#include "battle/training/UtilTraining.h"
#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "player/client/ClientModel.h"
#include "world/rules/UtilItemKinds.h"

// The army that was lost in the last attack.
namespace game {

namespace {
// Ties a save key to its member, so that resetting, saving and loading walk one table and can't
// drift apart. Generals are a list without counts and are handled beside it.
struct RetrainCounts {
    const char* key;
    TagCounts ClientModel::*counts;
};
constexpr RetrainCounts RETRAIN_COUNTS[] = {
    {"m_retrainArmy", &ClientModel::m_retrainArmy},
    {"m_retrainSpells", &ClientModel::m_retrainSpells},
    {"m_retrainMercenaries", &ClientModel::m_retrainMercenaries},
};
constexpr const char* RETRAIN_GENERALS = "m_retrainGenerals";

// The room that is left in the camps and on the airfields.
class RetrainRoom {
  public:
    explicit RetrainRoom(const ClientModel& player) : m_player(player) {}

    // The room may drop below zero here, and HouseWhatFits counts on that. Event troops take none.
    void House(TagEnum troop, int64_t count) {
        if (!Util::IsEventTroop(troop)) RoomFor(troop) -= HousingOf(troop) * count;
    }
    // Returns how many fit. The result is negative when the camps are overfull, which frees room for later kinds.
    int64_t HouseWhatFits(TagEnum troop, int64_t count) {
        // The division rounds up, so a troop that fits only in part is dropped. With room 12, 5
        // troops of housing 4 lack 8, (8 + 3) / 4 = 2 go and 3 stay. With room -6, 1 such troop
        // lacks 10, 3 go, and the count of -2 lifts the room to 2. A housing of 0 skips the
        // division.
        const int64_t housing = HousingOf(troop), lack = housing * count - RoomFor(troop);
        if (housing > 0 && lack > 0) count -= (lack + housing - 1) / housing;
        House(troop, count);
        return count;
    }

  private:
    int64_t HousingOf(TagEnum troop) const {
        return TroopConfig::GetQueueCost(troop, m_player.GetNation(), m_player.GetTroopLevel(troop));
    }
    int64_t& RoomFor(TagEnum troop) { return TroopConfig::IsAir(troop) ? m_air : m_ground; }

    const ClientModel& m_player;
    int64_t m_ground = TroopMgr::GetTroopCapacityNoWarning(TagEnum::TROOPS);
    int64_t m_air = TroopMgr::GetTroopCapacityNoWarning(TagEnum::AIR_TROOPS);
};

struct LostArmy {
    TagCounts troops, mercenaries;
    std::vector<TagEnum> generals;
};

// What is still held and what came home take their room first; the losses then share the rest in
// the order of spentTroops, so earlier kinds win when it is short. Generals and mercenaries are
// noted without regard to room.
LostArmy CountLostArmy(const TagCounts& troops, const TagCounts& spentTroops, const ClientModel& player) {
    LostArmy lostArmy;
    const BattleConsumptionHistory& history = player.battleConsumptionHistory;
    const TagCounts survivors = history.GetSurvivors();
    RetrainRoom room(player);
    for (const auto& [troop, count] : troops)
        room.House(troop, TroopConfig::IsAir(troop) ? BattleMgr::GetAirMinTrayCount(troop) : count);
    for (const auto& [troop, count] : survivors) room.House(troop, count);

    for (const auto& [troop, spent] : spentTroops) {
        if (spent < 1 || Util::IsEventTroop(troop)) continue;
        const TagEnum type = TroopConfig::GetType(troop);
        if (type == TagEnum::general) {
            // Full health alone doesn't keep a general off the list; the history must have its
            // defensive bonus as well.
            const bool cameHome = history.GetGeneralHealthPercent(troop) >= 100 && history.defensiveBonus;
            if (!cameHome) lostArmy.generals.push_back(troop);
        } else if (type == TagEnum::mercenary) {
            lostArmy.mercenaries.Set(troop, spent);
        } else {
            const int32_t* survived = survivors.Find(troop);
            // A negative survivor count is taken as none, so the loss can't exceed what was spent:
            // 10 spent and 4 back make 6 lost.
            const int32_t lost = spent - (survived ? std::max(*survived, 0) : 0);
            const int64_t fitting = lost < 1 ? 0 : room.HouseWhatFits(troop, lost);
            // A count below 1 isn't remembered, but the room it gave back still serves the kinds
            // after it.
            if (fitting >= 1) lostArmy.troops.Set(troop, static_cast<int32_t>(fitting));
        }
    }
    return lostArmy;
}

// Only what the tactic factory makes, and what takes room.
bool IsRetrainedTactic(const SpellConfig& tactic) {
    return tactic.name != TagEnum::perpetual_rally && !tactic.capExempt && !Util::IsTroopSpell(tactic.name) &&
           !Util::IsGeneralAbility(tactic.name);
}
}  // namespace

void ClientModel::ResetRetrain() {
    for (const RetrainCounts& part : RETRAIN_COUNTS) (this->*part.counts).Clear();
    m_retrainGenerals.clear();
}

// Replaces all three parts, so the losses of several attacks don't add up.
void ClientModel::SetRetrainArmy(const TagCounts& troops, const TagCounts& spentTroops) {
    LostArmy lost = CountLostArmy(troops, spentTroops, *this);
    m_retrainArmy = std::move(lost.troops);
    m_retrainMercenaries = std::move(lost.mercenaries);
    m_retrainGenerals = std::move(lost.generals);
}

void Util::RememberLosses(ClientModel& player, const TagCounts& spentTroops) {
    const BattleConsumptionHistory& history = player.battleConsumptionHistory;
    // Kinds that stayed in the tray are listed with 0.
    const bool isAnySpent = std::ranges::any_of(spentTroops, [](const auto& entry) { return entry.Value() > 0; });
    // An attack that cost nothing leaves the losses of an earlier one in place.
    if (!isAnySpent && history.spellsConsumed.Count() == 0 && !history.mercsConsumed) return;
    // Has to run while the m_retrain members still hold the earlier losses, because the two calls
    // below replace them.
    Retrain::KeepLossesForFreeRetrain(player);
    player.SetRetrainArmy(TroopMgr::GetCurrentTroops(), spentTroops);
    player.SetRetrainSpells();
}

// Makes the same count as SetRetrainArmy without storing it, so troops for which there is no room
// don't count as retrainable. Tactics aren't looked at.
bool Util::HasRetrainable(const TagCounts& troops, const TagCounts& spentTroops, const ClientModel& player) {
    const LostArmy lost = CountLostArmy(troops, spentTroops, player);
    return lost.troops.Count() > 0 || lost.mercenaries.Count() > 0 || !lost.generals.empty();
}

void ClientModel::SetRetrainSpells() {
    InvalidateRetrainSpells();
    int64_t room = GetSpellCap() - GetTotalSpellCount();
    for (const auto& [tactic, count] : battleConsumptionHistory.GetSpellsConsumed()) {
        // Remembered as one, however many were used, and takes nothing from the room.
        if (tactic == TagEnum::offensive_missile) {
            m_retrainSpells.Set(tactic, 1);
            continue;
        }
        const SpellConfig* config = SpellConfig::Get(tactic);
        // A negative room bars even tactics that need no housing; at exactly 0 those still pass.
        if (!config || !IsRetrainedTactic(*config) || room < 0) continue;
        // With room 5 and a popValue of 2, 5 / 2 lets 2 of 3 tactics through, and 1 is left for
        // later kinds. A popValue of 0 must not reach the division.
        const int64_t fitting = config->popValue > 0 ? std::min<int64_t>(count, room / config->popValue) : count;
        if (fitting < 1) continue;
        m_retrainSpells.Set(tactic, static_cast<int32_t>(fitting));
        room -= fitting * config->popValue;
    }
}

JsonValue ClientModel::GetRetrainSaveData() const {
    JsonValue save = JsonValue::MakeMap();
    for (const RetrainCounts& part : RETRAIN_COUNTS)
        save.Set(part.key, Util::Convert2FastSerializableDictionary(this->*part.counts));
    save.Set(RETRAIN_GENERALS, Util::Convert2FastSerializableList(m_retrainGenerals));
    return save;
}

bool ClientModel::LoadRetrainData(const JsonValue& data) {
    // Cleared before anything is checked, so earlier losses don't outlast a load that fails.
    ResetRetrain();
    if (!data.IsMap()) return false;
    for (const RetrainCounts& part : RETRAIN_COUNTS) {
        const JsonValue& saved = data[part.key];
        // A part that is null passes as empty; one of another type fails the load.
        if (!saved.IsNull() && !saved.IsMap()) return false;
        for (const auto& [name, count] : saved.Entries()) {
            if (!count.IsInteger()) return false;
            (this->*part.counts).Set(Tag::GetTagFromString(name), count.ToInt());
        }
    }
    // More lenient than the counts above: an entry that isn't text is skipped and the load still
    // succeeds.
    for (const JsonValue& general : data[RETRAIN_GENERALS].Items())
        if (const std::string* name = general.AsText()) m_retrainGenerals.push_back(Tag::GetTagFromString(*name));
    return true;
}

}  // namespace game
