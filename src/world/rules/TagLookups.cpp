/*
 * Looks up the text that describes a tag in the game configuration; a tag without one is logged
 * and gives an empty string.
 */
#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocStringConfig.h"
#include "core/log/DBG.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {

std::string Tag::GetTagDescription(TagEnum tag) {
    if (Util::IsEventTroopSpell(tag)) tag = Util::GetTroopSpellName(tag);  // all levels share one description
    const auto* description = Main::gameConfig().tagDescriptions.Find(tag);
    // The entry itself may be empty, which counts as missing too.
    if (description && *description) return (*description)->GetText();
    DBG::Log("Missing tag description for tag: " + ToText(tag), DBG::ERROR);
    return {};
}

}  // namespace game
