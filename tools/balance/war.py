"""The war between alliances: what its bases hold, its chests, and the room that buildings have for its loot and
donations. balance.py calls it; loot.py adds the chests' contents to the server's tables."""
import json

from xmlwriting import DATA, attributes, write as write_xml

AGES = 16
SHARE_OF_STORES = 0.015  # that one base can lose; the war's result raises it up to sixfold
RULES = json.loads((DATA / "server/war.json").read_text())["war"]
# fmt: off
CHESTS = {
    "cadet": ("bronze", 1, "Cadet's War Chest|Kriegstruhe des Kadetten|Cofre de guerra del cadete",
              "For stars won in one attack.|Für Sterne aus einem Angriff.|Por las estrellas ganadas en un ataque."),
    "combatant": ("silver", 2, "Combatant's War Chest|Kriegstruhe des Kämpfers|Cofre de guerra del combatiente",
                  "For stars won with all your attacks.|Für Sterne aus allen deinen Angriffen.|Por las estrellas ganadas con todos tus ataques."),
    "conqueror": ("gold", 3, "Conqueror's War Chest|Kriegstruhe des Eroberers|Cofre de guerra del conquistador",
                  "For stars won with all your attacks in a war that was won.|Für Sterne aus allen deinen Angriffen in einem gewonnenen Krieg.|Por las estrellas ganadas con todos tus ataques en una guerra victoriosa."),
}
# fmt: on


def chest_id(chest, age):
    """The id of the box in the inventory and of its loot table."""
    return f"mystery_box_war_{chest}_{age}"


def loot_of(economy, age):
    """What attackers can take from a base of that age."""
    amount = economy.nice(economy.storage_room(age) * SHARE_OF_STORES)
    oil = economy.nice(amount / economy.OIL_WORTH) if age >= economy.KINDS["oil_mine"].age else 0
    return {"GOLD": amount, "FOOD": amount, "OIL": oil, "RUBIES": 4 + age // 2 * 2}


def add_levels(economy, all_levels):
    """The command post has room for the loot of two wars, the alliance gate for the rubies that the player keeps."""
    attacks, result, wars = 2, RULES["results"]["win"]["loot"], 2
    kind, given = economy.KINDS["command_post"], {}
    for number, level in enumerate(all_levels["command_post"][1:], 1):
        loot = loot_of(economy, economy.age_of(kind, number))
        if not loot["OIL"]:  # players who haven't upgraded it yet when oil comes have room for one war's
            loot["OIL"] = loot_of(economy, economy.KINDS["oil_mine"].age)["OIL"] / wars
        for resource in ("GOLD", "FOOD", "OIL"):
            total = economy.nice(loot[resource] * attacks * result * wars)
            if total > given.get(resource, 0):
                level.item["MAX_" + resource] = total - given.get(resource, 0)
                given[resource] = total
        level.item["MAX_RUBIES"] = 100 if number == 1 else 20
    for number, level in enumerate(all_levels["alliance_gate"][1:], 1):
        level.item["MAX_RUBIES"] = 200 if number == 1 else 50
    for number, level in enumerate(all_levels["alliance_gate"][1:], 1):
        level.player["DONATE"] = RULES["troopRoom"]["first" if number == 1 else "perLevel"]
    for number in RULES["tacticRoomAtLevels"]:  # of the stronghold, with one more place
        all_levels["stronghold"][number].player["MAX_DONATED_TROOP_SPELLS"] = 1


def write(economy):
    lines = []
    for chest in CHESTS:
        rows = [f"  <config{attributes(level=age, reward=chest_id(chest, age))} />" for age in range(1, AGES + 1)]
        lines += [f"<warChest{attributes(id=chest)}>", *rows, "</warChest>"]
    write_xml("config/war/chests.xml", "worldWarChestLoot", lines, "war.py")
    rows = ",\n".join("    " + json.dumps(loot_of(economy, age)) for age in range(1, AGES + 1))
    (DATA / "server/warLoot.json").write_text(f'{{\n  "warLootOfAge": [\n{rows}\n  ]\n}}\n')


def boxes(by_language, box_art):
    for chest, (metal, _, title, about) in CHESTS.items():
        for age in range(1, AGES + 1):
            name = chest_id(chest, age)
            yield name, dict(id=name, boxTitle=by_language(title), boxDesc=by_language(about), **box_art(metal), lootTableId=name)


def tables(table, item, speed_up, amount_of_age):
    for chest, (_, worth, _, _) in CHESTS.items():
        for age in range(1, AGES + 1):
            amount = amount_of_age(age, worth)
            yield chest_id(chest, age), table([item("GEMS", 10 * worth), speed_up(worth, level=2)],
                                              [item("GOLD", amount, 0.4), item("FOOD", amount, 0.4), item("collectible_type1", worth, 0.15),
                                               item("mystery_box_gold", 1, 0.05)], worth)
