/*
 * Finds a prop by name in the seven topic tables, taking the first match in their listed order and
 * null for none. The name list walks the same tables, so a new table belongs in both loops.
 */
#include "art/Props.h"

namespace databuilder {

const PropKind* FindProp(std::string_view name) {
    for (const auto* table :
         {&PLANT_PROPS, &YARD_PROPS, &MACHINE_PROPS, &MONUMENT_PROPS, &WONDER_PROPS, &MARVEL_PROPS, &DEFENCE_PROPS})
        for (const auto& kind : *table)
            if (kind.name == name) return &kind;
    return nullptr;
}

std::vector<std::string_view> PropNames() {
    std::vector<std::string_view> names;
    for (const auto* table :
         {&PLANT_PROPS, &YARD_PROPS, &MACHINE_PROPS, &MONUMENT_PROPS, &WONDER_PROPS, &MARVEL_PROPS, &DEFENCE_PROPS})
        for (const auto& kind : *table) names.push_back(kind.name);
    return names;
}

}  // namespace databuilder
