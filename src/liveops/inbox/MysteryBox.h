#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace game {

class JsonValue;
struct LootItem;
struct SupplyDropEventConfig;
struct SupplyDropLoot;

// A text of the server in the player's language, else in English. It is a map by language, or a plain text.
std::string TextInLanguage(const JsonValue& texts);
// A payload is JSON, or Base64 of gzipped JSON. Null, logged, when it can't be read or is too large.
JsonValue ReadPayload(std::string_view payload);

// A box whose contents the server draws, as its window shows it. Pictures are ids of uiimages.
struct MysteryBox {
    struct Art {
        std::string base, topClosed, topOpen;
    };

    std::string id;                        // of an inventory box
    std::string displayName, description;  // plain text
    std::string sprite;
    Art art;
    std::string lootTable;
    int32_t amount = 1;
    bool isLarge = false;

    static std::optional<MysteryBox> GetFromPayload(std::string_view payload);
    static std::optional<MysteryBox> OfItem(const LootItem& item);  // none for an item that is no box
    static MysteryBox GetFromInventory(const JsonValue& value);     // a record, or its text
    static MysteryBox GetFromSupplyDropEvent(const SupplyDropEventConfig& event, const SupplyDropLoot& loot);
    // Also for the chests of wonders, of the museum and of the present workshop.
    static MysteryBox GetSimple(std::string title, std::string sprite, Art art, std::string lootTable);

    JsonValue GetSaveObject() const;  // in the form of a payload
    static MysteryBox LoadObject(const JsonValue& record);
};

// A box of which a player holds at most one.
using GhostMysteryBox = MysteryBox;

}  // namespace game
