"""The land around a city: what clearing it costs and gives, and the animals, mines, ruins, crates and camps on it.
balance.py calls it; the files go to data/config/land."""
import re

from army import element
from goods import component, entity, tags_of
from laws import OIL_AGE
from xmlwriting import setting_table

PLOTS = 47
LIMITS = [2 + 3 * age for age in range(16)]  # how many plots each age allows
LAST_TIER = 42
ANIMALS = "rabbit deer fox boar bear".split()

# fmt: off
# kind: (size, seconds, gold, xp, citizens, crowns as (weight, amount), weight of growing again, most of them)
DEBRIS = {
    "tree":       (1, 6, 15, 2, 1, [(24, 0), (1, 1)], 4, 8),
    "tree_birch": (1, 6, 15, 2, 1, [(24, 0), (1, 1)], 3, 6),
    "tree_maple": (1, 8, 20, 2, 1, [(19, 0), (1, 1)], 2, 5),
    "tree_pine":  (1, 8, 20, 2, 1, [(19, 0), (1, 1)], 4, 8),
    "rock":       (1, 12, 30, 3, 1, [(14, 0), (1, 1)], 2, 5),
    "boulder":    (2, 45, 90, 10, 2, [(7, 0), (1, 2)], 1, 2),
}
# kind: (figure's size, speed, citizens, resource, share of an hour of one farm or caravan, seconds of harvest, health in hits,
#        weight, most of them, name, description)
WILD = {
    "rabbit": (1, 1.5, 1, "FOOD", .02, 8, 1.5, 6, 4, "Rabbit|Hase|Conejo", "Small, quick and tasty.|Klein, flink und lecker.|Pequeño, rápido y sabroso."),
    "deer":   (1, 1.3, 2, "FOOD", .05, 15, 2.5, 5, 3, "Deer|Reh|Venado", "Feeds many. Hunters must come close.|Macht viele satt. Jäger müssen nah heran.|Alimenta a muchos. Hay que acercarse."),
    "fox":    (1, 1.5, 1, "GOLD", .03, 12, 1.5, 3, 2, "Fox|Fuchs|Zorro", "Traders pay well for its fur.|Händler zahlen gut für seinen Pelz.|Los mercaderes pagan bien su piel."),
    "boar":   (1, 1.2, 2, "FOOD", .08, 25, 3, 2, 2, "Boar|Wildschwein|Jabalí", "Strong and stubborn, but what a feast!|Stark und stur, aber was für ein Festmahl!|Fuerte y terco, pero ¡qué banquete!"),
    "bear":   (1, 1.1, 3, "GOLD", .12, 40, 4, 1, 1, "Bear|Bär|Oso", "Only for brave hunters.|Nur für mutige Jäger.|Solo para cazadores valientes."),
    "stag":   (1, 1.4, 2, "GEMS", 2, 30, 3, 0, 0, "Golden Stag|Goldener Hirsch|Ciervo dorado", "It is said that it carries crowns. It seldom shows.|Man sagt, er trägt Kronen. Er zeigt sich selten.|Se dice que lleva coronas. Rara vez se deja ver."),
    "FTUE_deer":    (1, 1.3, 1, "FOOD", .05, 5, 1, 0, 0, "Deer|Reh|Venado", "It grazes right beside the village.|Es grast direkt neben dem Dorf.|Pasta justo al lado de la aldea."),
    "event_turkey": (1, 1, 1, "FOOD", .1, 10, 1.5, 0, 0, "Turkey|Truthahn|Pavo", "The feast is near!|Das Fest naht!|¡Se acerca la fiesta!"),
    "event_wolf":   (1, 1.5, 2, "GOLD", .1, 15, 3, 0, 0, "Wolf|Wolf|Lobo", "A blessing has drawn it here.|Ein Segen hat ihn angelockt.|Una bendición lo ha atraído."),
}
SEVERAL = {  # where a text counts them
    "rabbit": "Rabbits|Hasen|Conejos", "deer": "Deer|Rehe|Venados", "fox": "Foxes|Füchse|Zorros", "boar": "Boars|Wildschweine|Jabalíes", "bear": "Bears|Bären|Osos",
    "stag": "Golden Stags|Goldene Hirsche|Ciervos dorados", "FTUE_deer": "Deer|Rehe|Venados", "event_turkey": "Turkeys|Truthähne|Pavos", "event_wolf": "Wolves|Wölfe|Lobos",
}
# kind: (rewards as (resource, amount, seconds), name, description)
MINES = {
    "GoldMine":       ([("GOLD", 150, 20), ("GOLD", 220, 40), ("GOLD", 320, 60)], "Gold Mine|Goldmine|Mina de oro"),
    "GoldMineMedium": ([("GOLD", 2000, 120), ("GOLD", 3000, 240), ("GOLD", 4000, 480), ("GOLD", 6000, 900)], "Rich Gold Mine|Reiche Goldmine|Mina de oro rica"),
    "GoldMineLarge":  ([("GOLD", 30000, 600), ("GOLD", 45000, 1200), ("GOLD", 60000, 2400), ("GOLD", 90000, 3600)], "Great Gold Mine|Große Goldmine|Gran mina de oro"),
}
MINE_TEXT = "Citizens can work it a few times. Each time brings more.|Bürger können sie einige Male ausbeuten, und jedes Mal bringt mehr.|Se puede explotar varias veces, y cada vez rinde más."
BLOCKED_MINE = "blocked_mine"  # becomes a gold mine when it is rebuilt
# kind: (rewards as (resource, amount, seconds), price when sold, name, description)
RUINS = {
    "GoodyRuins":  ([("FOOD", 120, 20), ("GOLD", 180, 40), ("GEMS", 2, 60)], None, "Overgrown Ruins|Überwucherte Ruinen|Ruinas con maleza",
                    "Who lived here? Your citizens can find out.|Wer hat hier gelebt? Deine Bürger können es herausfinden.|¿Quién vivió aquí? Tus ciudadanos pueden averiguarlo."),
    "GoodyRuins2": ([("GOLD", 1500, 120), ("COLLECTIBLE", 1, 240), ("GOLD", 4000, 480)], ("GOLD", 2500), "Forgotten Temple|Vergessener Tempel|Templo olvidado",
                    "Explore it, then keep it as an ornament or sell its stones.|Erforsche ihn; dann behalte ihn als Zierde oder verkaufe seine Steine.|Explóralo; luego consérvalo como adorno o vende sus piedras."),
}
# kind: (resource, amount, seconds, picture, name)
CHESTS = {
    "GoodyChest":  ("GOLD", 400, 15, "land_chest_01", "Lost Chest|Verlorene Truhe|Cofre perdido"),
    "GoodyChest2": ("FOOD", 400, 15, "land_crate_01", "Lost Supplies|Verlorene Vorräte|Víveres perdidos"),
    "GoodyChest3": ("GEMS", 3, 60, "land_chest_01", "Royal Chest|Königliche Truhe|Cofre real"),
    "GoodyChest4": ("COLLECTIBLE", 2, 60, "land_crate_01", "Trader's Crate|Händlerkiste|Caja de mercader"),
}
MYSTERY = [("GOLD", 1000, 5), ("FOOD", 1000, 5), ("GEMS", 4, 1), ("COLLECTIBLE", 2, 2)]
# kind: (troop, how many, seconds, name)
CAMPS = {
    "wild_camp_sellswords": ("merc_bronze_soldier", 3, 30, "Sellswords' Camp|Lager der Mietschwerter|Campamento de espadas"),
    "wild_camp_company": ("merc_bronze_soldier", 6, 120, "Free Company|Freie Kompanie|Compañía libre"),
    "wild_camp_powder": ("merc_gunpowder_soldier", 3, 300, "Powder Runners' Camp|Lager der Pulverläufer|Campamento de polvoreros"),
}
CAMP_TEXT = "Send a citizen to talk. They may join you, if your mercenary camp has room.|Schick einen Bürger zum Reden. Vielleicht treten sie dir bei, wenn dein Söldnerlager Platz hat.|Envía a un ciudadano a hablar. Quizá se unan, si tu campamento de mercenarios tiene sitio."
# On the land of some tiers, beside trees and rocks
FINDS = {0: "GoldMine rabbit", 1: "GoodyChest2 deer", 2: "GoodyRuins", 3: "blocked_mine boar", 4: "wild_camp_sellswords", 5: "GoodyChest", 7: "GoldMineMedium",
         9: "GoodyRuins2", 11: "GoodyChest5", 13: "wild_camp_company", 15: "GoodyChest3", 17: "GoldMineMedium boar", 19: "GoodyRuins2",
         21: "GoodyChest4", 23: "wild_camp_powder", 25: "GoldMineLarge", 27: "GoodyChest5", 30: "GoldMineLarge", 33: "wild_camp_powder",
         36: "GoodyChest3", 39: "GoldMineLarge", 42: "GoodyChest4"}
# fmt: on


def age_of_plot(number):
    return next(age for age, limit in enumerate(LIMITS, 1) if limit >= number)


def costs(economy):
    """Each plot is dearer than the one before."""
    found, price, seconds = [], 0, 0
    for number in range(1, PLOTS + 1):
        age = age_of_plot(number)
        first = {1: (200, 30), 2: (400, 90)}.get(number)
        price = first[0] if first else max(economy.nice(economy.unit_cost(age) * 1.6), economy.nice(price * 1.06))
        seconds = first[1] if first else max(economy.nice_time(economy.unit_seconds(age) * 1.2), seconds)
        found.append(element("cost", {"number": number, "costType": "GOLD", "costAmount": price, "time": round(seconds / 60, 2)}))
    return found


def tiers(economy):
    for tier in range(LAST_TIER + 1):
        trees = [kind for kind in ("tree", "tree_pine", "tree_birch", "rock", "tree_maple")][tier % 3:][:2 + tier % 2]
        if tier % 6 == 5:
            trees.append("boulder")
        finds = FINDS.get(tier, ANIMALS[tier % 4]).split()
        xp = economy.nice(economy.unit_xp(age_of_plot(tier + 1)) * .8)
        objects = [element("object", {"name": kind}) for kind in trees + finds]
        yield element("tier", {"name": tier}, [element("group", {}, [*objects, element("resource", {"name": "XP", "amount": xp})])])


def expansions(economy):
    limits = [element("limit", {"age": age, "amount": min(limit, PLOTS)}) for age, limit in enumerate(LIMITS, 1)]
    return element("expansions", {"citizenCost": 2}, [element("ageLimits", {}, limits), element("rampingCosts", {}, costs(economy)),
                                                      element("spawnGroups", {}, list(tiers(economy)))])


def body(size, picture, **states):
    assets = [element("asset", {"state": state, "layer": "OBJECT", "assetName": name}) for state, name in ({"default": picture} | states).items()]
    return [component("IsoBody", x=size, y=size, z=1), component("Display", [element("assets", {}, assets)])]


def thing(kind, tags, shown, name, text, *helpers):
    parts = [*shown, component("Tag", [element("tags", {}, tags_of(f"{tags} {kind}"))]),
             component("EntityController", [element("descriptionHelper", {}, displayName=name, text=text), *helpers])]
    return element("entity", {"id": kind}, [element("components", {}, parts)], displayName=name, displayNamePlural=SEVERAL.get(kind, name))


def forest():
    pictures = [element("collection", {"name": layer}, [element("asset", {"name": f"forest_{layer.lower()}_{look}_01"}) for look in "abc"])
                for layer in ("Trees", "Grass")]
    return thing("forest_template", "selectable expansion", [component("IsoBody", x=6, y=6, z=1), component("Display")],
                 "Forest|Wald|Bosque", "Clear it to gain land for your city.|Rode ihn, damit deine Stadt Platz bekommt.|Despéjalo para ganar terreno para tu ciudad.",
                 element("expansionHelper", {}), element("expansionDisplayHelper", {}), element("displayCollectionHelper", {}, pictures))


def animals(economy):
    damage = setting_table("huntingDamage")
    for kind, (size, speed, citizens, resource, share, seconds, hits, _, _, name, text) in WILD.items():
        ages = [element("huntable", {"age": age, "numCitizens": citizens, "totalTime": 90, "harvestTime": seconds, "resourceKey": resource,
                                     "amount": share if resource == "GEMS" else economy.nice(economy.GENERATED[age - 1] * share),
                                     "health": round(damage[age - 1] * hits)}) for age in range(1, economy.AGES + 1)]
        shown = [component("IsoBody", x=size, y=size, z=1, speed=speed), component("Display")]
        yield thing(kind, "selectable huntable", shown, name, text, element("faunaHelper", {}), element("healthBarHelper", {}),
                    element("huntableHelper", {}, ages))


def rewards(entries):
    return element("rampingRewards", {}, [element("reward", {"number": number, "type": kind, "amount": amount, "time": seconds})
                                          for number, (kind, amount, seconds) in enumerate(entries, 1)])


def finds():
    standing = "selectable moveable path_blocker hide_overlay_during_map_edit "
    found = "exclude_war_base spawn_goody"
    for kind, (entries, name) in MINES.items():
        shown = body(2, "gold_vein_full_01", level_1="gold_vein_full_01", level_2="gold_vein_half_01", level_3="gold_vein_low_01", harvesting="gold_vein_work_01")
        helper = element("goldMineHelper", {"numCitizens": 2, "uses": len(entries), "level1until": 1, "level2until": len(entries) - 1}, [rewards(entries)])
        yield thing(kind, standing + "mine", shown, name, MINE_TEXT, helper)
    yield thing(BLOCKED_MINE, standing.replace("moveable ", ""), body(2, "gold_vein_low_01", level_1="gold_vein_low_01"),
                "Blocked Mine|Verschüttete Mine|Mina derrumbada",
                "There is gold left below. Open it again!|Darunter ist noch Gold. Öffne sie wieder!|Aún queda oro debajo. ¡Vuelve a abrirla!",
                element("replaceOnBuiltHelper", {"replaceType": "GoldMine"}))
    for number, (kind, (entries, sold, name, text)) in enumerate(RUINS.items()):
        look = ("ruins_01", "temple_ruins_01")[number]
        price = {"cleanUp": "false", "sellResource": sold[0], "sellPrice": sold[1]} if sold else {}
        hut = element("goodyhut", {"numCitizens": 1, "explorations": len(entries)} | price, [rewards(entries)])
        yield thing(kind, standing + "ruins", body(3, look, cooldown=look), name, text, element("goodyHutHelper", {}, [hut]))
    text = "A citizen can open it.|Ein Bürger kann sie öffnen.|Un ciudadano puede abrirlo."
    for kind, (resource, amount, seconds, picture, name) in CHESTS.items():
        hut = element("goodyhut", {"numCitizens": 1, "time": seconds, "resourceKey": resource, "amount": amount})
        yield thing(kind, standing + found, body(1, picture), name, text, element("goodyHutHelper", {}, [hut]))
    mystery = [element("mystery", {"number": number, "type": kind, "amount": amount, "time": 30, "weight": weight})
               for number, (kind, amount, weight) in enumerate(MYSTERY, 1)]
    yield thing("GoodyChest5", standing + found + " event_mystery_present", body(1, "land_mystery_01"), "Mystery Crate|Rätselkiste|Caja misteriosa",
                "Nobody knows what is in it.|Niemand weiß, was darin ist.|Nadie sabe qué contiene.",
                element("goodyHutHelper", {}, [element("goodyhut", {"numCitizens": 1, "mystery": "true", "weights": "true"}, mystery)]))
    hut = element("goodyhut", {"numCitizens": 2, "time": 300, "resourceKey": "OIL", "amount": 300})
    yield thing("OilSpill", standing.replace("moveable ", "") + found, body(2, "oil_spill_01"), "Oil Seep|Ölaustritt|Filtración de petróleo",
                "Oil comes up by itself here.|Hier tritt von selbst Öl aus.|Aquí brota petróleo por sí solo.", element("goodyHutHelper", {}, [hut]))
    for kind, (troop, count, seconds, name) in CAMPS.items():
        offer = element("rewards", {}, [element("reward", {"name": troop, "amount": count})])
        yield thing(kind, standing.replace("moveable ", "") + "merc_camp", body(3, "wild_camp_01"), name, CAMP_TEXT,
                    element("goodyCampHelper", {"numCitizens": 1, "time": seconds}, [offer]))


def by_age(list_name, name, values, **same):
    """One entry for each age."""
    return element(list_name, {}, [element(name, {"age": age} | {key: table[age - 1] for key, table in values.items()} | same)
                                   for age in range(1, 17)])


def spawner(kind, helper):
    return element("entity", {"id": kind}, [element("components", {}, [
        component("IsoBody", x=0, y=0, z=0), component("Tag", [element("tags", {}, tags_of(f"invisible {kind}"))]),
        component("EntityController", [helper])])])


def spawners():
    growing = [element("debris", {"tag": kind, "weight": weight, "max": most}) for kind, (*_, weight, most) in DEBRIS.items()]
    yield spawner("debrisSpawner", element("debrisSpawnerHelper", {}, [
        *growing, by_age("respawnRates", "rate", {"time": [14400] * 16}), by_age("maxDebrisOnMap", "debris", {"max": [20] * 16})]))
    kinds = [element("huntable", {"tag": kind, "weight": WILD[kind][7], "max": WILD[kind][8], "bonusWeight": WILD[kind][7] + 2}) for kind in ANIMALS]
    yield spawner("huntableSpawner", element("huntableSpawnerHelper", {}, [
        *kinds, by_age("respawnRates", "rate", {"time": [300, 600, 900] + [1200] * 13}), by_age("maxAnimalsOnMap", "animals", {"max": [4, 5, 6, 7] + [8] * 12}),
        by_age("maxStagsOnMap", "stags", {"max": [0] + [1] * 15}), element("stagRespawnRate", {"min": 6, "max": 14})]))
    chests = [("GoodyChest", 3, 1), ("GoodyChest2", 3, 1), ("GoodyChest5", 1, 1)]
    finds = {1: []} | {age: chests for age in range(2, OIL_AGE)} | {age: [("OilSpill", 5, 2), *chests] for age in range(OIL_AGE, 17)}
    yield spawner("goodySpawner", element("goodySpawnerHelper", {}, [
        element("config", {"age": age, "respawnTime": 3600, "totalMax": 3 if goodies else 0},
                [element("goody", {"key": kind, "weight": weight, "max": most}) for kind, weight, most in goodies]) for age, goodies in finds.items()]))


ICONS = {"clear": "icon_timber", "huntfood": "icon_food", "huntcoin": "icon_gold", "huntcrown": "icon_crowns", "gathercrowns": "icon_crowns",
         "gathercollectible": "icon_trade_goods"}


def pictures():
    looks = {"forest_template": "forest_trees_a_01", "boulder": "boulder_01", "OilSpill": "oil_spill_01", "GoodyRuins": "ruins_01",
             "GoodyRuins2": "temple_ruins_01", "GoodyChest5": "land_mystery_01",
             BLOCKED_MINE: "gold_vein_low_01"}
    looks |= {kind: "gold_vein_full_01" for kind in MINES} | {kind: entry[3] for kind, entry in CHESTS.items()} | {kind: "wild_camp_01" for kind in CAMPS}
    return [element("image", {"id": kind, "collection": "land", "spriteName": look, "tkSpriteName": look}) for kind, look in looks.items()] + [
        element("image", {"id": action, "spriteName": icon}) for action, icon in ICONS.items()] + [
        element("image", {"id": kind, "collection": "units", "spriteName": figure + "_idle_sw_0", "tkSpriteName": figure + "_idle_sw_0"})
        for kind, figure in {kind: kind.removeprefix("FTUE_").removeprefix("event_") for kind in WILD}.items()]


def debris(economy):
    """The trees and rocks have definitions of their own; this adds what clearing them takes."""
    for kind, (size, seconds, gold, xp, citizens, crowns, *_) in DEBRIS.items():
        chances = [element("crownReward", {"weight": weight, "amount": amount}) for weight, amount in crowns]
        helper = element("debrisHelper", {"time": seconds, "costType": "GOLD", "costAmount": gold, "xp": xp, "numCitizens": citizens}, chances)
        path = economy.ENTITIES / f"{kind}.xml"
        if not path.exists():
            yield thing(kind, "selectable path_blocker debris rock", body(size, "boulder_01"), "Boulder|Felsblock|Peñasco",
                        "It takes two to move it.|Den bewegt man nur zu zweit.|Hacen falta dos para moverlo.", helper)
            continue
        text = re.sub(r" *<debrisHelper\b.*?</debrisHelper>\n", "", path.read_text(), flags=re.S)
        place = text.rindex("    </component>")
        path.write_text(text[:place] + "".join(f"      {line}\n" for line in helper.splitlines()) + text[place:])


def write(economy):
    folder = economy.ENTITIES.parent / "land"
    files = {"kinds": [forest(), *debris(economy), *animals(economy), *finds(), *spawners()], "pictures": pictures()}
    head = "<!-- Written by tools/balance/balance.py: change land.py there. -->\n"
    for name, entries in files.items():
        (folder / f"{name}.xml").write_text(head + element("parentContainer", {}, entries) + "\n")
    (folder / "expansions.xml").write_text(head + expansions(economy) + "\n")
