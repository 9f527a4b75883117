/*
 * Builds the description of a mystery box from the forms it comes in: a payload text, a loot item,
 * an inventory value, or a supply-drop event. Text goes through ReadPayload, which unpacks it if
 * needed and yields a map or null, and LoadObject then maps the record's keys to fields.
 * GetSaveObject writes those same keys, so the two must change together.
 */
#include "liveops/inbox/MysteryBox.h"

#include <algorithm>

#include "content/texts/LocMgr.h"
#include "core/io/UtilCompression.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/visitors/SupplyDropEventConfig.h"
#include "world/visitors/SupplyDropLoot.h"

namespace game {

std::string TextInLanguage(const JsonValue& texts) {
    if (!texts.IsMap()) return texts.ToText();
    return texts[LocMgr::GetCurrentLanguage()].ToText(texts["en-us"].ToText());
}

JsonValue ReadPayload(std::string_view payload) {
    constexpr size_t MOST_BYTES = 64 * 1024, MOST_LOGGED = 200;
    // Cut to 64 * 1024 = 65,536 characters before any work is done on it. The same number limits
    // the unpacked text below.
    std::string text(payload.substr(0, MOST_BYTES));
    // Gzip data begins with the bytes 1F 8B, which Base64 turns into "H4". A JSON map begins with
    // a brace, so the two forms can't be confused.
    if (text.starts_with("H4")) {
        std::ranges::replace(text, '+', '-');  // the decoder's alphabet
        text = Util::DecompressGZIP(Util::Base64Decode(text), MOST_BYTES).value_or("");
    }
    // A failed unpacking leaves an empty text, which becomes null without being parsed. Valid JSON
    // that is no map, such as a list, is refused below as well.
    JsonValue record = text.empty() ? JsonValue() : Util::JsonDeserialize(text);
    if (record.IsMap()) return record;
    DBG::Log("A payload can't be read: {0}", DBG::ERROR, DBG::Main, payload.substr(0, MOST_LOGGED));
    return {};
}

MysteryBox MysteryBox::LoadObject(const JsonValue& record) {
    return {
        .id = record["id"].ToText(),
        .displayName = TextInLanguage(record["boxTitle"]),
        .description = TextInLanguage(record["boxDesc"]),
        .sprite = record["spriteTagEnum"].ToText(),
        .art = {record["spriteBase"].ToText(), record["spriteTopClosed"].ToText(), record["spriteTopOpen"].ToText()},
        .lootTable = record["lootTableId"].ToText(),
        .amount = record["amount"].ToInt(1),
        .isLarge = record["isLarge"].ToBool()};
}

JsonValue MysteryBox::GetSaveObject() const {
    // The title and description are saved as plain text in the language they were loaded in.
    // TextInLanguage returns such a text as it is, so LoadObject can read the result back.
    return JsonValue::MakeMap({{"id", id},
                               {"boxTitle", displayName},
                               {"boxDesc", description},
                               {"spriteTagEnum", sprite},
                               {"spriteBase", art.base},
                               {"spriteTopClosed", art.topClosed},
                               {"spriteTopOpen", art.topOpen},
                               {"lootTableId", lootTable},
                               {"amount", amount},
                               {"isLarge", isLarge}});
}

std::optional<MysteryBox> MysteryBox::GetFromPayload(std::string_view payload) {
    const JsonValue record = ReadPayload(payload);
    return record.IsMap() ? std::optional(LoadObject(record)) : std::nullopt;
}

std::optional<MysteryBox> MysteryBox::OfItem(const LootItem& item) {
    // An item of the right kind but without extra data gives none, and nothing is logged for it.
    const bool isBox = Util::IsMysteryBox(item.key) || Util::IsGhostMysteryBox(item.key);
    return isBox && !item.extraData.empty() ? GetFromPayload(item.extraData) : std::nullopt;
}

MysteryBox MysteryBox::GetFromInventory(const JsonValue& value) {
    // Unlike GetFromPayload, this returns a box even when the text can't be read, loaded from a
    // null record.
    return LoadObject(value.AsText() ? ReadPayload(*value.AsText()) : value);
}

MysteryBox MysteryBox::GetFromSupplyDropEvent(const SupplyDropEventConfig& event, const SupplyDropLoot& loot) {
    Art art{event.boxBaseSprite, event.boxTopClosed, event.boxTopOpen};
    // One missing part replaces all three, so that the base and lids of different boxes are never
    // mixed.
    if (art.base.empty() || art.topClosed.empty() || art.topOpen.empty()) {
        DBG::Log("The supply-drop event {0} has no box art", DBG::WARN, DBG::Main, event.dataHash);
        art = {"box_wood_base", "box_wood_closed", "box_wood_open"};
    }
    return GetSimple(event.title, event.sprite, std::move(art), loot.lootTableName);
}

MysteryBox MysteryBox::GetSimple(std::string title, std::string sprite, Art art, std::string lootTable) {
    // The fields not set here keep their defaults: no id or description, an amount of 1, not
    // large.
    MysteryBox box;
    box.displayName = std::move(title);
    box.sprite = std::move(sprite);
    box.art = std::move(art);
    box.lootTable = std::move(lootTable);
    return box;
}

}  // namespace game
