#!/usr/bin/env python3
"""Writes what boxes, emissaries, supply drops and expeditions give: the server's data/server/loot.json, and the
client's emissaries and expeditions in data/config. Amounts of resources follow the prices of balance.py.
"""
import json
import sys
from xml.etree import ElementTree

sys.dont_write_bytecode = True
import war
from balance import AGES, income, nice, unit_cost
from event_buildings import PRESENT_SECONDS
from wonders import chest_table, server_powers
from xmlwriting import DATA, attributes, text, write

HOUR = 3600
EMISSARIES = dict(zip([3, *range(5, 16)], "bronze classical medieval gunpowder enlightenment industrial global atomic coldwar space digital information".split()))
# Beside the box: so many of each kind.
GIFTS = {"bronze": {"gift_flowers": 2, "gift_lantern": 3}}
PORT_AGE = 3

# fmt: off
BOXES = {
    "bronze": ("Bronze Chest|Bronzetruhe|Cofre de bronce", "A small gift.|Ein kleines Geschenk.|Un pequeño regalo."),
    "silver": ("Silver Chest|Silbertruhe|Cofre de plata", "It rattles nicely.|Es klappert vielversprechend.|Suena prometedor."),
    "gold": ("Gold Chest|Goldtruhe|Cofre de oro", "Fit for a ruler.|Eines Herrschers würdig.|Digno de un soberano."),
}
# Name, picture, age, hours, citizens, what it brings.
MISSIONS = [
    ("Coastal Trade|Küstenhandel|Comercio costero", "gold", 3, 0.5, 1, "GOLD"),
    ("Fishing Trip|Auf Fischfang|Salida de pesca", "food", 3, 0.5, 1, "FOOD"),
    ("The Spice Islands|Die Gewürzinseln|Las islas de las especias", "gold", 3, 2, 2, "GOLD"),
    ("The Fertile Delta|Das fruchtbare Delta|El delta fértil", "food", 3, 2, 2, "FOOD"),
    ("Foreign Builders|Fremde Baumeister|Maestros extranjeros", "expedition_builders", 3, 4, 2, "archive_speedup_building"),
    ("The Sunken Wreck|Das versunkene Wrack|El pecio hundido", "box_silver", 4, 8, 3, "mystery_box_silver"),
    ("Pearl Divers|Perlentaucher|Buscadores de perlas", "expedition_pearls", 5, 12, 3, "GEMS"),
    ("The Edge of the Map|Der Rand der Karte|El borde del mapa", "box_gold", 6, 20, 4, "mystery_box_gold"),
]
LEGENDS = ["grail", "scarab", "blade", "crown"]  # as data/config/museum/artifacts.xml names them
WELCOME = ("Welcome!|Willkommen!|¡Te damos la bienvenida!",
           "Letters arrive here. Rewards wait in your inventory: have a look, there is a chest for you.|"
           "Hier kommen Briefe an. Belohnungen warten im Inventar: Sieh nach, dort liegt eine Truhe für dich.|"
           "Aquí llegan las cartas. Las recompensas esperan en tu inventario: mira, hay un cofre para ti.")
# fmt: on


def by_language(translations):
    return dict(zip(("en-us", "de-de", "es-latm"), translations.split("|")))


def translated(name, translations):
    return dict(zip((name, name + "-de", name + "-es"), translations.split("|"), strict=True))


def item(name, quantity, chance=1, level=0):
    return dict(tag=name, quantity=quantity, percentChance=chance, level=level)


def resources(chance, quantity, share):
    """Food or gold: this quantity, or this share of the age's prices where that is more."""
    quantities = [max(quantity, nice(unit_cost(age) * share)) for age in range(1, AGES + 1)]
    return [item(name, quantity, chance) | {"quantitiesByAge": quantities} for name in ("FOOD", "GOLD")]


def speed_up(quantity, chance=1, level=1):
    return item("archive_speedup_building", quantity, chance, level)


def table(guaranteed=(), possible=(), rolls=1):
    assert not possible or abs(sum(entry["percentChance"] for entry in possible) - 1) < 1e-9
    return dict(guaranteed=list(guaranteed), possible=list(possible), numRolls=rolls if possible else 0)


def mission_table(brings, hours, age):
    if brings in ("GOLD", "FOOD"):
        # In late ages prices rise faster than incomes. A voyage that is finished for crowns would then be far too cheap.
        prize = item(brings, nice(min(unit_cost(age) * 0.5, income(age, brings) * 2.5) * hours ** 0.8))
    else:
        prize = {"GEMS": item("GEMS", 15), "archive_speedup_building": speed_up(2, level=2)}.get(brings, item(brings, 1))
    return table([prize], [item("FOOD", nice(unit_cost(age) * 0.1), 0.5), item("GOLD", nice(unit_cost(age) * 0.1), 0.4), speed_up(1, 0.1)])


def loot_tables():
    yield "bronze", table([item("GEMS", 5)], [*resources(0.45, 500, 0.02), speed_up(1, 0.1, 2)])
    yield "silver", table([speed_up(2)], [*resources(0.4, 6000, 0.08), item("GEMS", 40, 0.05),
                                          item("archive_upgrade_wall", 3, 0.06, 1), *(item(f"item_{name}", 1, 0.03, 1) for name in ("trap_kit", "volunteers", "sellswords"))], 2)
    yield "gold", table([item("GEMS", 20), speed_up(2, level=2)],
                        [*resources(0.27, 25000, 0.25), item("collectible_type1", 2, 0.15), item("item_peace_treaty", 1, 0.08, 1),
                         *(item(f"item_{name}", 1, 0.03, 1) for name in ("artifact", "hunting_horn", "mercenary_contract")),
                         item("mystery_box_silver", 1, 0.1), item("GEMS", 100, 0.04) | {"showcase": True}], 3)
    yield "supply_drop", table([], [*resources(0.4, 1000, 0.04), speed_up(1, 0.15), item("GEMS", 5, 0.05)], 2)
    yield "museum_chest", table([item("ARTIFACT_SUPPLIES", 30)], [item("MYSTERIOUS_FRAGMENT", 100, 0.35), item("ARTIFACT_LEVELUP1", 5, 0.3),
                                                               item("ARTIFACT_UNLOCK1", 2, 0.25), item("ARTIFACT_UNLOCK2", 1, 0.08),
                                                               *(item(f"artifact_{name}", 1, 0.005) for name in LEGENDS)], 2)
    yield "expedition_general", table([], [speed_up(1, 0.6, 2), item("mystery_box_bronze", 1, 0.3), item("GEMS", 10, 0.1)])
    # Friends: a row for each age of the recruiter from 2 on, in it a reward for each age that the friend reaches.
    yield "recruit_friend", table([reward for age in range(2, AGES + 1) for reward in (
        speed_up(2, level=1 if age < 6 else 2), item("GEMS", 10 + 2 * age), item("GEMS", 25 + 2 * age),
        item("mystery_box_" + ("bronze" if age < 5 else "silver" if age < 10 else "gold"), 1))])
    for age in range(1, AGES + 1):
        yield chest_table(age), table([item("GEMS", 5)], [item("FOOD", nice(unit_cost(age) * 0.3), 0.35), item("GOLD", nice(unit_cost(age) * 0.3), 0.35),
                                                          speed_up(1, 0.2, 2), item("collectible_type1", 2, 0.1)], 2)
    yield from war.tables(table, item, speed_up, lambda age, worth: nice(unit_cost(age) * 0.5 * worth))
    for level, age in enumerate(range(5, AGES + 1), 1):
        yield present_table(level), table([speed_up(1, level=2)], [item("FOOD", nice(unit_cost(age) * 0.2), 0.35), item("GOLD", nice(unit_cost(age) * 0.2), 0.35),
                                                                 item("collectible_type1", 2, 0.2), item("GEMS", 10, 0.1)], 2)
    yield "emissary_ftue1", table([item("FOOD", 500), item("GOLD", 500), speed_up(2)])
    yield "emissary_ftue2", table([item("GEMS", 25), speed_up(1, level=2)])
    for age in EMISSARIES:
        yield f"emissary_{age}", table([item("FOOD", nice(unit_cost(age))), item("GOLD", nice(unit_cost(age))), item("GEMS", 5 * age)],
                                       [speed_up(2, 0.6, 2), item("mystery_box_silver", 1, 0.3), item("mystery_box_gold", 1, 0.1)])
    for number, (_, _, first_age, hours, _, brings) in enumerate(MISSIONS, 1):
        for age in range(first_age, AGES + 1):
            yield f"expedition_{number}_{age}", mission_table(brings, hours, age)


def present_table(level):
    return f"event_present_{level}"


def box_art(metal):
    return dict(spriteTagEnum=f"box_{metal}", spriteBase=f"box_{metal}_base", spriteTopClosed=f"box_{metal}_closed", spriteTopOpen=f"box_{metal}_open")


def slot_levels():
    """The dock's level for each slot."""
    dock = ElementTree.parse(DATA / "config/expeditions/dock.xml")
    return [int(level.get("level")) for level in dock.iter("upgrade")
            for delta in level.iter("delta") if delta.get("name") == "MAX_MISSIONS" for _ in range(int(delta.get("amount")))]


def server_rules():
    return {
        "welcomeMail": dict(type="SYSTEM", title=by_language(WELCOME[0]), message=by_language(WELCOME[1])),
        "boxes": {f"mystery_box_{metal}": dict(id=f"mystery_box_{metal}", boxTitle=by_language(title), boxDesc=by_language(about), **box_art(metal), lootTableId=metal)
                  for metal, (title, about) in BOXES.items()} | dict(war.boxes(by_language, box_art)),
        "chests": {"wonder_stonehenge": dict(lootTablesByAge=[chest_table(age) for age in range(1, AGES + 1)], cooldown=24 * HOUR)},
        "presents": {"event_present_workshop_v2": dict(lootTablesByLevel=[present_table(level) for level in range(1, AGES - 3)], cooldown=PRESENT_SECONDS)},
        "wonderPowers": server_powers(),
        "secondEmissaryDelay": 20 * HOUR,
        "supplyDropEvent": dict(period=7 * 24 * HOUR, minAge=4, spawnFrequency=4 * HOUR, max=3, lootTableId="supply_drop",
                                title=by_language("Supply Drop|Vorratskiste|Suministros"), sprite="default", guitarPick="Loot", hudIcon="chest_expeditions",
                                **translated("popupTitle", "Supplies are coming|Vorräte sind unterwegs|Llegan suministros"),
                                **translated("popupBodyText", "Chests with supplies turn up in your city, a few each day. Open them before the week is over.|In deiner Stadt tauchen jeden Tag ein paar Kisten mit Vorräten auf. Öffne sie, bevor die Woche um ist.|Cada día aparecen en tu ciudad unos cofres con suministros. Ábrelos antes de que acabe la semana."),
                                splashURL="EventSystem/offer_chest.vexa3d", slotSprite="saleslot_chest", priority=20,
                                boxBaseSprite="box_wood_base", boxTopClosed="box_wood_closed", boxTopOpen="box_wood_open"),
        "expeditions": dict(minAge=PORT_AGE, slotAtLevels=slot_levels(), missions={
            number: dict(minAge=age, time=int(hours * HOUR), citizens=citizens, lootTablesByAge=[f"expedition_{number}_{max(age, each)}" for each in range(1, AGES + 1)])
            for number, (_, _, age, hours, citizens, _) in enumerate(MISSIONS, 1)}),
        "lootTables": dict(loot_tables()),
    }


def as_lines(rules):
    """One line for each entry of each section."""
    def section(value):
        if not isinstance(value, dict):
            return json.dumps(value)
        return "{\n" + ",\n".join(f"    {json.dumps(key)}: {json.dumps(entry, ensure_ascii=False)}" for key, entry in value.items()) + "\n  }"
    return "{\n" + ",\n".join(f"  {json.dumps(key)}: {section(value)}" for key, value in rules.items()) + "\n}\n"


def emissary(name, table_name):
    kind = f"emissary_{name}"
    gifts = "".join(f'<reward type="{gift}" amount="{amount}" />' for gift, amount in GIFTS.get(name, {}).items())
    yield f"""<entity id="{kind}"{text("displayName", "Emissary|Gesandter|Emisario")}>
    <components>
      <component type="IsoBody" x="1" y="1" z="1" speed="0.9" />
      <component type="Display" />
      <component type="Tag"><tags><tag value="selectable" /><tag value="emissary" /><tag value="{kind}" /></tags></component>
      <component type="EntityController">
        <emissaryHelper><reward type="supplydrop" amount="1" name="{kind}_box" />{gifts}</emissaryHelper>
      </component>
    </components>
  </entity>"""
    yield f"""<entity id="{kind}_box"{text("displayName", "Emissary's Gift|Gabe des Gesandten|Regalo del emisario")}>
    <components>
      <component type="IsoBody" x="1" y="1" z="1" />
      <component type="Display"><assets><asset state="default" layer="OBJECT" assetName="gift_chest_01" /></assets></component>
      <component type="Tag"><tags><tag value="selectable" /><tag value="moveable" /><tag value="path_blocker" /><tag value="hide_overlay_during_map_edit" /><tag value="exclude_war_base" /><tag value="emissary_supplydrop" /></tags></component>
      <component type="EntityController">
        <supplyDropHelper lootTable="{table_name}" boxTitleId="emissary_box_title" boxBaseSprite="box_gold_base" boxTopClosed="box_gold_closed" boxTopOpen="box_gold_open" />
      </component>
    </components>
  </entity>"""


def main():
    (DATA / "server/loot.json").write_text(as_lines(server_rules()))
    visitors = {name: f"emissary_{age}" for age, name in EMISSARIES.items()} | {name: f"emissary_{name}" for name in ("ftue1", "ftue2")}
    write("config/visitors/emissaries.xml", "parentContainer", [line for row in visitors.items() for line in emissary(*row)], "loot.py")
    (DATA / "tags/emissaries.txt").write_text("# Written by tools/balance/loot.py.\n" + "".join(f"emissary_{name}_box\n" for name in visitors))
    missions = [f"  <mission{attributes(id=number, time=int(hours * HOUR), citizens=citizens, image=picture, lootTable=f'expedition_{number}')}{text('displayName', name)} />"
                for number, (name, picture, _, hours, citizens, _) in enumerate(MISSIONS, 1)]
    write("config/expeditions/missions.xml", "expeditions", ["<missions>", *missions, "</missions>"], "loot.py")


if __name__ == "__main__":
    main()
