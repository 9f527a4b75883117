/*
 * Turns the counts of a finished battle into pictures with numbers below a parent object. Units
 * and tactics both go through AddResultSlot for the copy and its number, and through
 * SetResultPicture for the image. Tactics first pass ShowTacticPicture, which chooses between the
 * tactic's own picture and that of a unit it summons. Nothing here clears the parent or resets the
 * counter, so a second call adds to what the first one left.
 */
#include "battle/session/windows/UtilResultSlots.h"

#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellLevelConfig.h"
#include "config/tags/Tag.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {
namespace {

using engine::SceneObject;

SceneObject& AddResultSlot(SceneObject& parent, const SceneObject& slotTemplate, std::string count) {
    SceneObject& slot = *engine::AddChild(parent, slotTemplate);
    // Switched on explicitly, so the copy shows even when the template itself is kept inactive.
    slot.SetActive(true);
    SceneObject* amount = slot.FindChild("LostAmount");
    // The number is optional: a template without the child, or without a label on it, still gives
    // a slot.
    if (auto* label = amount ? amount->GetComponent<engine::Label>() : nullptr) label->SetText(std::move(count));
    return slot;
}

// Accepts null, so callers can pass the result of FindChild directly.
void SetResultPicture(SceneObject* holder, const std::string& imageId) {
    if (holder) Extensions::SetUISpriteNameUsingXmlId(holder->GetComponent<engine::Image>(), imageId);
}

// Empty when the tactic summons nobody.
std::string PictureOfSummoned(TagEnum tactic) {
    const SpellEffectConfig* summon = SpellConfig::GetSummonTroopEffect(tactic);
    if (!summon || summon->summonedTroopKeys.empty()) return {};
    const auto& nations = summon->summonedTroopNations;
    // The first unit stands for the whole summon. With no levels listed it is drawn at level 1,
    // and with no nations under an empty nation name.
    return Util::GetUnitSpriteName(summon->summonedTroopKeys.front(),
                                   summon->summonedTroopLevels.empty() ? 1 : summon->summonedTroopLevels.front(),
                                   nations.empty() ? "" : Tag::GetStringFromTag(nations.front()));
}

void ShowTacticPicture(SceneObject& slot, TagEnum tactic, const PlayerModel& player) {
    SceneObject *front = slot.FindChild("FrontSprite"), *troop = slot.FindChild("TroopFlagContainer/TroopSprite");
    // Without both children the slot keeps the look of the template.
    if (!front || !troop) return;
    const std::string summoned = Util::ShouldShowTroopFlagContainer(tactic) ? PictureOfSummoned(tactic) : "";
    // The parent of the troop picture is its flag container. Exactly one of the container and the
    // front picture is active afterwards.
    troop->Parent()->SetActive(!summoned.empty());
    front->SetActive(summoned.empty());
    if (summoned.empty())
        SetResultPicture(front, Util::GetSpellSpriteName(tactic, player.GetSpellLevel(tactic)));
    else
        SetResultPicture(troop, summoned);
}

}  // namespace

void Util::DisplayTroopsOnResultWin(const BattleMgr::Counts& troops, const BattleMgr::Counts& mercenaries,
                                    const BattleMgr::DonatedCounts& donatedTroops, SceneObject& parent,
                                    SceneObject& slotTemplate, const PlayerModel& player, int32_t& counter) {
    const auto show = [&](TagEnum kind, int32_t level, TagEnum nation, int32_t count) {
        // Returns before the copy is made, so a kind with a count of zero leaves no empty slot.
        if (count == 0) return;
        SceneObject& slot = AddResultSlot(parent, slotTemplate, NumericFormatter::ToDelimitedString(count));
        SetResultPicture(slot.FindChild("FrontSprite"), GetUnitSpriteName(kind, level, Tag::GetStringFromTag(nation)));
        counter += count;
    };
    // Mercenary kinds are skipped in this map and shown from their own, so one that is in both
    // gets a single slot.
    for (const auto& [kind, count] : troops)
        if (!TroopConfig::IsMercenary(kind)) show(kind, player.GetTroopLevel(kind), player.GetNation(), count);
    for (const auto& [kind, count] : mercenaries) show(kind, player.GetTroopLevel(kind), player.GetNation(), count);
    // Donated units bring their own level and nation; the player's research doesn't change their
    // picture.
    for (const auto& [troop, count] : donatedTroops) show(troop.troopType, troop.level, troop.nation, count);
}

void Util::DisplaySpellsOnResultWin(const BattleMgr::Counts& tactics, SceneObject& parent, SceneObject& slotTemplate,
                                    const PlayerModel& player, int32_t& counter) {
    for (const auto& [tactic, count] : tactics) {
        // These tactics are left out of the counter as well as the list.
        if (count == 0 || tactic == TagEnum::perpetual_rally || IsGeneralAbility(tactic)) continue;
        SceneObject& slot = AddResultSlot(parent, slotTemplate, std::to_string(count));
        counter += count;
        ShowTacticPicture(slot, tactic, player);
        const SpellConfig* config = SpellConfig::Get(tactic);
        // A recursively cast tactic shows no number, though its count is already in the counter.
        // Without a configuration both parts stay as the template has them.
        for (const char* name : {"LostAmount", "TextBackingSprite"})
            if (SceneObject* part = slot.FindChild(name); part && config) part->SetActive(!config->recursiveCast);
    }
}

void Util::DisplaySpellsOnResultWin(const BattleMgr::Counts& tactics, SceneObject& parent, SceneObject& slotTemplate,
                                    const PlayerModel& player) {
    // For callers that don't need the total: it is counted and dropped.
    int32_t counter = 0;
    DisplaySpellsOnResultWin(tactics, parent, slotTemplate, player, counter);
}

}  // namespace game
