"""Wonders with their powers, the embassy's coalitions and a treaty. balance.py calls it; the files go to
data/config/wonders, and what the server pays for powers to loot.py."""
import json
import re
import textwrap
from dataclasses import dataclass, field

from army import GROWTH, SOLDIER_HEALTH, element
from goods import GOOD, tags_of
from roster import GROUPS, SPREAD
from xmlwriting import DATA, setting_table

RULES = json.loads((DATA / "server/rules.json").read_text())["coalitions"]
STAGES, FOLDER_NAME, DAY = 3, "wonders", 86400
COST, TIME, XP = 8, 1.5, 3  # of all stages, or the time of one, compared with a plain building of the age
PAYS = {3: "FOOD", 5: "GOLD", 9: "FOOD", 11: "OIL"}  # the ages that have wonders
CITIZENS = setting_table("WONDER_REPLACE_CITIZENS")
ERAS = {3: "wonder_bronze", 5: "wonder_classical", 9: "wonder_industrial", 11: "wonder_atomic"}


@dataclass
class Power:
    kind: str
    key: str = ""
    amount: object = 0  # or a function of the age
    text: str = ""  # beside the amount; without one the window doesn't show it
    icon: str = "icon_action_boost_amount"
    more: dict = field(default_factory=dict)
    chest: tuple = ()  # picture and name


@dataclass
class Wonder:
    age: int
    picture: str
    name: str
    description: str
    powers: list
    tags: str = ""
    helpers: list = field(default_factory=list)
    boosts: str = ""  # tags of those that it reaches, which light up


def health(share):
    """Returns a share of the health of a soldier of the age."""
    return lambda age: round(SOLDIER_HEALTH * GROWTH ** (age - 1) * share)


def storage(share):
    return lambda age, economy=None: economy.nice(economy.storage_room(age) * share)


DEFENDERS = "Defenders healed|Heilt Verteidiger|Cura a tus defensores"
# fmt: off
WONDERS = {
    "wonder_stonehenge": Wonder(3, "stones", "Stonehenge",
        "Once a day the stones give up a chest.|Einmal am Tag geben die Steine eine Truhe frei.|Una vez al día, las piedras entregan un cofre.",
        [Power("wonder_chest", text="chest every {0}|Truhe je {0}|cofre cada {0}", icon="chest", amount=1, chest=("silver", "Chest of the Stones|Truhe der Steine|Cofre de las piedras"))]),
    "wonder_pyramid": Wonder(3, "pyramid", "Great Pyramid|Große Pyramide|Gran Pirámide",
        "Stores gold and food, and its builders send a speed-up every day.|Lagert Gold und Nahrung; ihre Baumeister schicken täglich einen Beschleuniger.|Guarda oro y comida, y sus maestros envían cada día un acelerador.",
        [Power("wonder_storage", "GOLD", storage(.15), "more gold in store|mehr Gold im Lager|más oro almacenado", "gold"),
         Power("wonder_storage", "FOOD", storage(.15), "more food in store|mehr Nahrung im Lager|más comida almacenada", "food"),
         Power("wonder_resource_generation", "archive_speedup_building", 1, "speed-up each day|Beschleuniger pro Tag|acelerador al día", "hourglass", {"level": 2})],
        "storage gold_store food_store", [element("resourceContainerHelper", {}, [element("list", {}, [element("element", {"value": "GOLD"}), element("element", {"value": "FOOD"})])])]),
    "wonder_hanging_gardens": Wonder(3, "gardens", "Hanging Gardens|Hängende Gärten|Jardines Colgantes",
        "Every food harvest brings more, and goods grow here each day.|Jede Ernte bringt mehr Nahrung, und jeden Tag wachsen hier Handelswaren.|Cada cosecha da más comida, y cada día crecen aquí mercancías.",
        [Power("wonder_harvest", "FOOD", 10, "food with each harvest|Nahrung bei jeder Ernte|comida con cada cosecha", "food"),
         Power("wonder_resource_generation", "COLLECTIBLE", 2, "trade goods each day|Handelswaren pro Tag|mercancías al día", "trade_goods")]),
    "wonder_terra_cotta_army": Wonder(5, "clay_army", "Clay Army|Terrakotta-Armee|Ejército de Terracota",
        "Warriors of clay stand guard here. Once a day they can join an attack.|Hier wachen Krieger aus Ton. Einmal am Tag ziehen sie mit in die Schlacht.|Aquí montan guardia guerreros de arcilla. Una vez al día pueden unirse a un ataque.",
        [Power("wonder_spell", "wonder_summon_terracottaarmy", 1, "army for an attack|Armee für einen Angriff|ejército para un ataque", "artifacts"),
         Power("wonder_player_stat", "terra_cotta_soldier", 8, "swordsmen of clay|Schwertkämpfer aus Ton|espadachines de arcilla", "icon_action_troop_type_a", {"isPercent": "false"}),
         Power("wonder_player_stat", "terra_cotta_archer", 8, "archers of clay|Bogenschützen aus Ton|arqueros de arcilla", "icon_action_troop_type_b", {"isPercent": "false"})],
        "wonder_terra_cotta_army", [element("troopCampHelper", {}), element("terraCottaCampHelper", {})]),
    "wonder_colosseum": Wonder(5, "arena", "Colosseum|Kolosseum|Coliseo",
        "Heals your defenders around it and holds attackers up.|Heilt deine Verteidiger in der Nähe und bremst Angreifer.|Cura a tus defensores cercanos y frena a los atacantes.",
        [Power("wonder_stat", "RANGE", 8), Power("wonder_stat", "wonder_heal", health(.12), DEFENDERS, "health"),
         Power("wonder_stat", "wonder_battle_pulse", 4, "between healings|zwischen Heilungen|entre curaciones", "icon_action_time_bonus"),
         Power("wonder_stat", "SLOW", 25, "slows attackers|bremst Angreifer|frena a los atacantes", "speed")],
        "wonder_colosseum trap_slow boost", boosts="defender_tower_soldier defender_tower_cavalry town_hall barracks"),
    "wonder_acropolis": Wonder(5, "temple", "Acropolis|Akropolis|Acrópolis",
        "Mercenaries offer you their service for free every day.|Jeden Tag dienen dir Söldner ohne Sold.|Cada día, unos mercenarios te sirven gratis.",
        [Power("wonder_hire_troop", "mercenary", 1, "mercenary army each day|Söldnerheer pro Tag|ejército mercenario al día", "icon_action_troop_type_b"),
         Power("wonder_player_stat", "HARVEST_GOLD_BONUS", 4, "gold from caravans|Gold von Karawanen|oro de las caravanas", "gold")]),
    "wonder_eiffel_tower": Wonder(9, "iron_tower", "Eiffel Tower|Eiffelturm|Torre Eiffel",
        "Diplomats meet here: sign a peace treaty for free.|Hier treffen sich Diplomaten: Schließe kostenlos Frieden.|Aquí se reúnen los diplomáticos: firma la paz gratis.",
        [Power("wonder_road_bonus", "HARVEST_GOLD_BONUS", 6, "caravan gold, with a road|Karawanengold, mit Straße|oro de caravanas, con camino", "gold")],
        helpers=[element("treatyHelper", {"treaty": "treaty_eiffel_tower", "cooldown": 7})]),
    "wonder_statue_of_liberty": Wonder(9, "torch_bearer", "Statue of Liberty|Freiheitsstatue|Estatua de la Libertad",
        "Newcomers bring rubies every day and make wonders cheaper.|Neuankömmlinge bringen täglich Rubine und machen Wunder günstiger.|Los recién llegados traen rubíes cada día y abaratan las maravillas.",
        [Power("wonder_resource_generation", "RUBIES", 0, "rubies each day|Rubine pro Tag|rubíes al día", "rubies", {"rewardMin": 5, "rewardMax": 16}),
         Power("wonder_player_stat", "WONDER_COST_DISCOUNT", 5, "cheaper wonders|günstigere Wunder|maravillas más baratas", "icon_action_wonder_bonus")]),
    "wonder_brandenberg_gate": Wonder(9, "gate", "Brandenburg Gate|Brandenburger Tor|Puerta de Brandeburgo",
        "Its drummers give you battle tactics every day.|Seine Trommler geben dir täglich Taktiken für die Schlacht.|Sus tamborileros te dan tácticas de batalla cada día.",
        [Power("wonder_spell", "wonder_drummers_aid", 2, "drummers' aid|Hilfe der Trommler|auxilio de tamborileros", "heal"),
         Power("wonder_road_bonus", "HARVEST_FOOD_BONUS", 6, "farm food, with a road|Hofnahrung, mit Straße|comida de granjas, con camino", "food")],
        "wonder_brandenberg_gate"),
    "wonder_hermitage": Wonder(9, "palace", "Hermitage|Eremitage|Ermitage",
        "Its halls hold two more exhibits of your museum, of any kind.|In seinen Sälen stehen zwei weitere Stücke deines Museums, gleich welcher Art.|Sus salas acogen otras dos piezas de tu museo, de cualquier tipo.",
        [Power("wonder_player_stat", "WONDER_HERMITAGE_MUSEUM_EXHIBIT", 2, "more exhibits|weitere Ausstellungsstücke|vitrinas más", "icon_action_wonder_bonus", {"isPercent": "false"}),
         Power("wonder_player_stat", "HARVEST_GOLD_BONUS", 4, "gold from caravans|Gold von Karawanen|oro de las caravanas", "gold")]),
    "wonder_lotus_temple": Wonder(11, "lotus", "Lotus Temple|Lotustempel|Templo del Loto",
        "Your whole city earns more, most of all in peace.|Deine ganze Stadt verdient mehr, am meisten im Frieden.|Toda tu ciudad gana más, sobre todo en tiempos de paz.",
        [Power("wonder_stat", "boost_harvest_gold", 10, "gold from caravans|Gold der Karawanen|oro de las caravanas", "gold"),
         Power("wonder_stat", "boost_harvest_food", 10, "food from farms|Nahrung der Höfe|comida de las granjas", "food"),
         Power("wonder_stat", "boost_oil_harvest_time", 10, "oil from wells|Öl der Ölquellen|petróleo de los pozos", "oil"),
         Power("wonder_stat", "boost_toll_bonus", 10, "tolls|Zölle|peajes", "roads"),
         Power("wonder_temp_bonus", "", 4 * 3600, "festival: {0} times the bonus|Fest: {0}-facher Bonus|fiesta: bonificación ×{0}", "hourglass", {"bonusMultiplier": 2}),
         Power("wonder_treaty_bonus", "", 5, "more when you collect in times of peace|mehr, wenn du im Frieden einsammelst|más al recoger en tiempos de paz", "peace")],
        "wonder_lotus_temple boost", boosts="caravan food_mine oil_mine"),
    "wonder_burj_al_arab": Wonder(11, "sail_tower", "Sail Tower|Segelturm|Torre de la Vela",
        "Everybody wants to live near it: each house around it shortens your upgrades.|Alle wollen in seiner Nähe wohnen: Jedes Haus ringsum verkürzt deine Verbesserungen.|Todos quieren vivir cerca: cada casa de alrededor acorta tus mejoras.",
        [Power("wonder_stat", "RANGE", 9), Power("wonder_stat", "upgrade_time_per_house_bonus", 1, "upgrade time per house|Verbesserungszeit je Haus|tiempo de mejora por casa", "housing"),
         Power("wonder_stat", "burj_total_upgrade_time_bonus", 1, "upgrade time now|Verbesserungszeit jetzt|tiempo de mejora ahora", "icon_action_time_bonus")],
        "wonder_burj_al_arab boost", boosts="burj_boostable"),
    "wonder_atomium": Wonder(11, "atom", "Atom Tower|Atomturm|Torre del Átomo",
        "Readies the powers of your other wonders.|Macht die Kräfte deiner anderen Wunder wieder bereit.|Vuelve a preparar los poderes de tus otras maravillas.",
        [Power("wonder_reset_wonder_powers", "", 3 * DAY, "recharge time|Aufladezeit|tiempo de recarga", "icon_action_time_bonus"),
         Power("wonder_player_stat", "HARVEST_FOOD_BONUS", 5, "food from farms|Nahrung von Höfen|comida de las granjas", "food")]),
}
# coalition: (offensive, name, description, effects as (stat, amounts by level, what, icon), troop with its amounts)
COALITIONS = {
    "coalition_egypt": (True, "Egypt|Ägypten|Egipto", "Its captains make your barracks troops strike harder.|Seine Hauptleute lassen deine Kasernentruppen härter zuschlagen.|Sus capitanes hacen que tus tropas de cuartel golpeen más fuerte.",
        [("boost_coalition_barracks_troop_attack", (6, 9, 12), "attack", "attack")], None),
    "coalition_mongolia": (True, "Mongolia|Mongolei|Mongolia", "Its riders join one of your attacks, and your barracks troops withstand more.|Ihre Reiter schließen sich einem deiner Angriffe an, und deine Kasernentruppen halten mehr aus.|Sus jinetes se unen a uno de tus ataques, y tus tropas de cuartel resisten más.",
        [("boost_coalition_barracks_troop_health", (4, 6, 8), "health", "health")], ("cavalry", (4, 6, 8))),
    "coalition_india": (False, "India|Indien|India", "Its builders make your defenses stronger.|Seine Baumeister machen deine Verteidigung stärker.|Sus constructores refuerzan tus defensas.",
        [("boost_coalition_defensive_building_health", (8, 12, 16), "defences", "shield"), ("boost_coalition_wall_health", (10, 15, 20), "walls", "walls")], None),
    "coalition_maori": (False, "Māori", "Its warriors teach your defenders.|Ihre Krieger unterrichten deine Verteidiger.|Sus guerreros instruyen a tus defensores.",
        [("boost_coalition_defender_attack", (8, 12, 16), "defenders_attack", "attack"), ("boost_coalition_defender_health", (8, 12, 16), "defenders_health", "health")], None),
}
# fmt: on
ICONS = "attack chest health hourglass housing peace roads speed trade_goods walls shield heal artifacts".split()
# id: icon
ACTIONS = {"wonderswap": "refresh", "reset_wonders": "refresh", "enable_wonder_boost": "star", "max_coalitions": "embassy",
           "wonder_colosseum_empower": "attack", "power_rubies": "diamond", "items": "chest"} | {"power_" + icon: icon for icon in ICONS}
COALITION_LEVELS = (1, 3, 6)  # of the embassy, that bring a coalition's next level
FLAG_PLACES = [(-1.62, -0.75), (-0.75, -1.62), (-1.62, 0.35)]


def icon_id(icon):
    return "power_" + icon if "power_" + icon in ACTIONS else icon


def in_all(text):
    return text if "|" in text else "|".join([text] * 3)


def as_row(text):
    return "|".join(form if form.startswith("{") else form[0].upper() + form[1:] for form in in_all(text).split("|"))


def power_element(power, age, economy):
    of_age = lambda each: power.amount(each, economy) if power.kind == "wonder_storage" else power.amount(each)
    amount = of_age(age) if callable(power.amount) else power.amount
    shown = {"infoSprite": icon_id(power.icon)} if power.text else {}
    children = []
    if callable(power.amount):  # grows with the player
        children = [element("amountsByAge", {}, [element("config", {"age": each, "amount": of_age(each)}) for each in range(age, economy.AGES + 1)])]
    if power.chest:
        metal, name = power.chest
        art = {"boxBaseSprite": f"box_{metal}_base", "boxTopOpen": f"box_{metal}_open", "boxTopClosed": f"box_{metal}_closed"}
        tables = [element("config", {"age": each, "lootTable": chest_table(each)}) for each in range(1, economy.AGES + 1)]
        children = [element("wonderChest", art, [element("lootTablesByAge", {}, tables)], boxTitle=name)]
    texts = {"description": as_row(power.text)} if power.text else {}
    return element("bonus", {"bonusType": power.kind, "key": power.key, "amount": amount or ""} | power.more | shown, children, **texts)


def chest_table(age):
    return f"wonder_chest_{age}"


def look(kind, wonder):
    picture = f"monument_{wonder.picture}_{wonder.age:02}"
    states = {"default": picture, "activated": picture} | {f"stage_{stage}": f"{picture}_stage_{stage}" for stage in range(1, STAGES + 1)}
    assets = [element("asset", {"state": state, "layer": "OBJECT", "assetName": name}) for state, name in states.items()]
    above = {"construction": [("dust", .9, -.2), ("dust", -.2, .9)], "boost": [("wonder_glow", 0, 0)]}
    assets += [element("asset", {"state": state, "layer": "ADDON01", "type": "static", "assetName": name, "offsetX": x, "offsetY": y})
               for state, places in above.items() if state != "boost" or kind == "wonder_lotus_temple" for name, x, y in places]
    return assets + [element("asset", {"state": "destroyed", "layer": "OBJECT_SPLAT", "assetName": picture + "_damaged"})]


def component(kind, children=(), **attributes):
    return element("component", {"type": kind} | attributes, children)


def wonder_entity(kind, wonder, economy):
    name, text = in_all(wonder.name), in_all(wonder.description)
    worth = economy.OIL_WORTH if PAYS[wonder.age] == "OIL" else 1
    cost = economy.nice(economy.unit_cost(wonder.age) * COST / worth)
    data = {"numCitizens": CITIZENS[wonder.age - 1], "resourceKey": PAYS[wonder.age], "resourceAmount": cost,
            "time": economy.nice_time(economy.unit_seconds(wonder.age) * TIME) // 60, "xp": economy.nice(economy.unit_xp(wonder.age) * XP), "stages": STAGES}
    helper = [element("constructionData", data), element("bonuses", {}, [power_element(power, wonder.age, economy) for power in wonder.powers])]
    if wonder.boosts:
        helper.append(element("boostTags", {}, tags_of(wonder.boosts)))
    hitpoints = [economy.nice(SOLDIER_HEALTH * GROWTH ** (age - 1) * 60) for age in range(1, economy.AGES + 1)]
    tags = f"selectable building moveable path_blocker attackable wonder {ERAS[wonder.age]} {wonder.tags}".split()
    controller = [element("descriptionHelper", {}, displayName=name, text=text),
                  element("buildingHelper", {}, [element("maxHealth", {"amount": amount}) for amount in hitpoints]),
                  element("healthBarHelper", {}), element("draggablePlacementHelper", {}), *wonder.helpers, element("wonderHelper", {}, helper)]
    parts = [component("IsoBody", x=4, y=4, z=3), component("Display", [element("assets", {}, look(kind, wonder))]),
             component("Tag", [element("tags", {}, tags_of(" ".join(dict.fromkeys([*tags, kind]))))]), component("EntityController", controller)]
    return element("entity", {"id": kind}, [element("components", {}, parts)], displayName=name)


def coalition_entity(kind, coalition):
    offensive, name, text, effects, troop = coalition
    levels = []
    for level in range(1, len(COALITION_LEVELS) + 1):
        parts = [element("effect", {"type": stat, "amount": amounts[level - 1], "effectTitle": "coalition_effect_" + what, "effectSpriteID": icon_id(icon)})
                 for stat, amounts, what, icon in effects]
        if troop:
            parts.append(element("coalitionTroop", {"type": troop[0], "amount": troop[1][level - 1], "level": level + 2}))
        levels.append(element("config", {"level": level, "xp": 400 * (level - 1), "resourceKey": "FOOD", "amount": 60000 * 3 ** (level - 1), "researchTime": 4 * 3600 * level}, parts))
    helper = element("coalitionHelper", {"offensiveSpellKey": "summon_coalition_army"} if troop else {}, levels)
    tags = f"selectable coalition {'coalition_offensive' if offensive else 'coalition_defensive'} {kind}"
    item = "|".join(map("{}: {}".format, ("Coalition", "Koalition", "Coalición"), in_all(name).split("|")))  # as it lies in the inventory
    asset = element("asset", {"state": "default", "layer": "OBJECT", "assetName": kind + "_flag"})
    parts = [component("IsoBody", x=.5, y=.5, z=1), component("Display", [element("assets", {}, [asset])]),
             component("Tag", [element("tags", {}, tags_of(tags))]), component("EntityController", [element("descriptionHelper", {}, displayName=in_all(name), altDisplayName=item, text=text), helper])]
    return element("entity", {"id": kind}, [element("components", {}, parts)], displayName=in_all(name))


def embassy_helpers():
    """Its recipes have the base prices; the server sends those of the day."""
    recipes = []
    for kind, (_, name, *_) in COALITIONS.items():
        inputs = [element("inputs", {"level": level}, [element("input", {"name": GOOD[good], "amount": base}) for good in ("tea", "salt")])
                  for level, base in enumerate(RULES["prices"], 1)]
        output = element("outputs", {}, [element("output", {"name": kind, "type": "COALITION", "amount": 1})])
        recipes.append(element("recipe", {"name": kind, "minLevel": 1, "maxLevel": 99}, [*inputs, output], displayName=in_all(name)))
    places = [element("place", {"xOffset": x, "yOffset": y}) for x, y in FLAG_PLACES]
    return {"embassyHelper": element("embassyHelper", {}, [element("placement", {"level": 1}, places)]), "tradeHelper": element("tradeHelper", {}, recipes)}


def tactics():
    """The clay army and the riders that a coalition sends, each of which enters a battle as one item, and the aid of the gate's drummers."""
    text = {"wonder_summon_terracottaarmy": ("Clay Army|Terrakotta-Armee|Ejército de Terracota", "The warriors of your wonder come to life.|Die Krieger deines Wunders werden lebendig.|Los guerreros de tu maravilla cobran vida.", "terra_cotta_army_marker", "spell_marker"),
            "summon_coalition_army": ("Allied Riders|Verbündete Reiter|Jinetes aliados", "The troops of your coalitions join the attack.|Die Truppen deiner Koalitionen greifen mit an.|Las tropas de tus coaliciones se unen al ataque.", "summon_army_marker", "coalition_army_spell_marker")}
    for name, (title, description, marker, target) in text.items():
        effect = {"type": "summon", "troop": marker, "targetType": target, "amount": 1}
        yield element("spell", {"name": name, "popValue": 0, "cooldown": 1, "capExempt": 1, "summonTroops": 1, "needsValidTroopLocation": 1},
                      [element("display", {"particle": "general_summon", "radius": 2, "canTargetLocation": 1}), element("config", {"level": 1}, [element("effect", effect)])],
                      displayName=title, description=description, damageBonusDesc="Numbers|Überzahl|Superioridad numérica", weaknessDesc="Area damage|Flächenschaden|Daño de área")
    heals = {"type": "spell_marker", "markerType": "heal", "amount": 8, "pulse": 1, "duration": 10}
    yield element("spell", {"name": "wonder_drummers_aid", "popValue": 0, "cooldown": 1, "capExempt": 1},
                  [element("display", {"particle": "trade_heal", "radius": 4, "canTargetLocation": 1}), element("config", {"level": 1}, [element("effect", heals)])],
                  displayName="Drummers' Aid|Hilfe der Trommler|Auxilio de tamborileros", description="The drummers carry your wounded to safety: heals your troops in an area for a while.|Die Trommler bergen deine Verwundeten: Heilt Truppen in einem Gebiet eine Weile lang.|Los tamborileros recogen a tus heridos: cura a tus tropas en una zona durante un rato.",
                  damageBonusDesc=GROUPS, weaknessDesc=SPREAD)


def images():
    rows = []
    for wonder in WONDERS.values():
        picture = f"monument_{wonder.picture}_{wonder.age:02}"
        rows += [picture, picture + "_damaged", *(f"{picture}_stage_{stage}" for stage in range(1, STAGES + 1))]
    found = [element("image", {"id": name, "type": "static_image", "collection": "land", "collectionId": name}) for name in rows]
    found += [element("image", {"id": kind + "_flag", "type": "static_image", "collection": "land", "collectionId": kind + "_flag_01"}) for kind in COALITIONS]
    return found + [element("image", {"id": "wonder_glow", "type": "static_image", "collection": "effects", "collectionId": "mark_selected_4"})]


def pictures():
    shown = [element("image", {"id": kind, "collection": "land", "spriteName": f"monument_{wonder.picture}_{wonder.age:02}", "tkSpriteName": f"monument_{wonder.picture}_{wonder.age:02}"})
             for kind, wonder in WONDERS.items()]
    shown += [element("image", {"id": name, "spriteName": "round_" + icon}) for name, icon in ACTIONS.items()]
    return shown + [element("image", {"id": prefix + kind, "spriteName": "round_" + kind.removeprefix("coalition_")}) for kind in COALITIONS for prefix in ("", "buff_")]


def market():
    return [element("marketItem", {"name": kind, "category": "wonders", "purchaseType": "wonder"}, displayName=in_all(wonder.name)) for kind, wonder in WONDERS.items()]


def add_levels(all_levels):
    hall, embassy = all_levels["town_hall"], all_levels["embassy"]
    for kind, wonder in WONDERS.items():
        hall[wonder.age].player["MAX_" + kind] = 1
    for level in RULES["placeAtLevels"]:
        embassy[level].item["MAX_COALITIONS"] = 1
    for level in COALITION_LEVELS:
        embassy[level].player |= {"MAX_LEVEL_" + kind.upper(): 1 for kind in COALITIONS}


def server_powers():
    """What the server gives when a wonder's power is collected."""
    powers = {}
    for kind, wonder in WONDERS.items():
        for power in wonder.powers:
            if power.kind == "wonder_reset_wonder_powers":
                powers[kind] = dict(resets=True, cooldown=power.amount)
            elif power.kind == "wonder_resource_generation" and power.key == "RUBIES":
                powers[kind] = dict(currency=power.key, least=power.more["rewardMin"], below=power.more["rewardMax"], cooldown=DAY)
            elif power.kind == "wonder_resource_generation" and power.key.startswith("archive_"):
                powers[kind] = dict(item=f"{power.key}!{power.more['level']}", amount=power.amount, cooldown=DAY)
    return powers


def write(economy):
    """Writes the files of the wonders. Call it after the levels have been written."""
    files = {"wonders": [wonder_entity(kind, wonder, economy) for kind, wonder in WONDERS.items()],
             "coalitions": [coalition_entity(*entry) for entry in COALITIONS.items()],
             "tactics": list(tactics()), "images": images(), "pictures": pictures(), "market": market()}
    for name, entries in files.items():
        text = "<!-- Written by tools/balance/balance.py: change wonders.py there. -->\n" + element("parentContainer", {}, entries)
        (DATA / "config" / FOLDER_NAME / f"{name}.xml").write_text(text + "\n")
    path = DATA / "config/entities/embassy.xml"
    for name, helper in embassy_helpers().items():
        text = re.sub(rf" *<{name}\b(?:[^>]*/>|.*?</{name}>)\n", "", path.read_text(), flags=re.S)
        place = text.index("      <buildingHelper")
        path.write_text(text[:place] + textwrap.indent(helper, " " * 6) + "\n" + text[place:])
    path = DATA / "config/entities/armory.xml"
    text = re.sub(r" *<coalition type=.*\n", "", path.read_text())
    researched = "".join(f"        {element('coalition', {'type': kind})}\n" for kind in COALITIONS)
    path.write_text(text.replace("      </armoryHelper>", researched + "      </armoryHelper>"))
