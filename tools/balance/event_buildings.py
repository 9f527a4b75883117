"""Buildings that events lend to the player, and the tactics that some of them give. balance.py calls it; the files go to
data/config/eventBuildings. A building has the level of its player: 1 in the fifth age, 12 in the last."""
from dataclasses import dataclass
from pathlib import Path

from army import GROWTH, SOLDIER_HEALTH, element
from goods import component, tags_of
from roster import level_in

FOLDER = Path(__file__).resolve().parents[2] / "data/config/eventBuildings"
FIRST_AGE = 5
HARDINESS = 12  # health, compared with a soldier of its age
WEEK, DAY = 7 * 24 * 60, 24 * 60  # minutes
HARVEST_HOURS = 10  # of one generator
PRESENT_SECONDS = 12 * 3600  # until the toymaker has the next one


@dataclass
class Lent:
    cells: int
    picture: str  # of data/art/buildings.xml
    category: str
    name: str
    description: str
    helpers: object = lambda economy: []
    tags: str = ""
    full: str = ""  # what lies beside it while there is something to collect
    days: int = 7


def ages(economy):
    return range(FIRST_AGE, economy.AGES + 1)


# --- what they do

def villa(economy):
    amounts = [element("config", {"level": level, "amount": economy.nice(economy.GENERATED[age - 1] * HARVEST_HOURS)})
               for level, age in enumerate(ages(economy), 1)]
    text = "Gold each day|Gold am Tag|Oro al día"
    return [element("eventHarvestHelper", {"refreshTime": 86400, "bonusType": "GOLD"}, [
        element("bonuses", {}, [element("bonus", {"key": "GOLD", "useLevel": 1}, amounts, description=text)])], description=text)]


def diamond_mine(economy):
    def bonus(key, least, text):
        amounts = [element("config", {"age": age, "amount": least + age // 4}) for age in range(1, economy.AGES + 1)]
        return element("bonus", {"key": key}, amounts, description=text)
    own, foreign = "Trade goods each day|Handelswaren am Tag|Mercancías al día", "Foreign goods each day|Fremde Waren am Tag|Mercancías extranjeras al día"
    return [element("eventHarvestHelper", {"refreshTime": 86400, "bonusType": "COALITION"}, [
        element("bonuses", {}, [bonus("COLLECTIBLE", 2, own), bonus("COALITION", 1, foreign)])], description=own)]


def presents(price, name, **settings):
    """One is free once a day; others cost crowns."""
    recipe = element("recipe", {"name": "present", "minLevel": 1, "maxLevel": 99},
                     [element("cost", {"name": "GEMS", "amount": price}), element("reward", {"name": "event_mystery_present", "amount": 1}),
                      element("contents", {"type": "event_mystery_present", "amount": 1})], displayName=name)
    return [element("eventFillableBuildingHelper", {}), element("eventPresentWorkshopHelper", settings, [recipe])]


def toy_maker(economy):
    offers = [element("config", {"level": level}, [element("cost", {"name": "GEMS", "amount": 20 + 5 * level}), element("reward", {"name": f"event_present_{level}"})])
              for level in range(1, len(ages(economy)) + 1)]
    box = {"boxBaseSprite": "box_silver_base", "boxTopClosed": "box_silver_closed", "boxTopOpen": "box_silver_open"}
    return [element("eventFillableBuildingHelper", {}),
            element("eventPresentWorkshopV2Helper", {"respawnTime": PRESENT_SECONDS, "boxTitleId": "event_present_box_title", "guitarPickId": "Event_Present_Workshop"} | box, offers)]


def hall(general, tactic=""):
    power = [element("bonuses", {}, [element("bonus", {"bonusType": "event_summon_general_spell", "key": tactic, "amount": 1})])] if tactic else []
    place = element("placements", {"level": 1}, [element("place", {"defenderType": general, "xOffset": -1.15, "yOffset": -1.15, "zOffset": -0.05})])
    return [element("eventGeneralBuildingHelper", {"initialDelay": 2, "aggroRange": 6, "generalType": general}, power + [place])]


LENT = {
    "event_villa": Lent(3, "event_villa_05", "SPECIAL", "Golden Villa|Goldene Villa|Villa dorada",
        "Its guests leave gold behind, every day.|Ihre Gäste lassen jeden Tag Gold da.|Sus huéspedes dejan oro cada día.", villa, "event_econ_building"),
    "event_diamond_mine": Lent(3, "event_diamond_mine_08", "SPECIAL", "Diamond Mine|Diamantmine|Mina de diamantes",
        "Brings goods that traders dream of, every day.|Bringt jeden Tag Waren, von denen Händler träumen.|Da cada día mercancías con las que sueñan los comerciantes.", diamond_mine, "event_econ_building"),
    "event_french_consulate": Lent(3, "event_consulate_08", "SPECIAL", "Consulate|Konsulat|Consulado",
        "Lets your allies send you more troops.|Verbündete können dir mehr Truppen schicken.|Tus aliados pueden enviarte más tropas.",
        lambda _: [element("eventDonateBuildingHelper", {"amount": 10})]),
    "event_present_workshop": Lent(3, "event_workshop_08", "SPECIAL", "Present Workshop|Geschenkewerkstatt|Taller de regalos",
        "Sets a present in your city every day. Citizens unpack it.|Stellt dir jeden Tag ein Geschenk in die Stadt. Bürger packen es aus.|Cada día pone un regalo en tu ciudad. Los ciudadanos lo abren.",
        lambda _: presents(20, "Present|Geschenk|Regalo"), "event_econ_building", "event_workshop_full_08"),
    "event_present_workshop_v2": Lent(3, "event_toy_maker_07", "SPECIAL", "Toymaker's House|Haus des Spielzeugmachers|Casa del juguetero",
        "Every twelve hours there is a box to open here.|Alle zwölf Stunden gibt es hier eine Truhe zu öffnen.|Cada doce horas hay aquí un cofre por abrir.",
        toy_maker, "event_econ_building event_can_open_presents", "event_workshop_full_08"),
    "event_airlift_hangar": Lent(3, "event_airlift_hangar_11", "SPECIAL", "Airlift Hangar|Hangar der Luftbrücke|Hangar de suministros",
        "Flies in a crate every day. You get at once what is in it.|Fliegt jeden Tag eine Kiste ein. Du bekommst sofort, was darin ist.|Cada día trae una caja por avión. Recibes al instante su contenido.",
        lambda _: presents(20, "Crate|Kiste|Caja", textSet="crate_airlift", guitarPickIcon="loot", spawnPresent="false"), "event_econ_building", "event_airlift_crates_11"),
    "event_sovrin_hall": Lent(3, "event_arvik_hall_04", "OFFENSIVE", "Arvik's Hall|Arviks Halle|Salón de Arvik",
        "General Arvik guards your city, and joins one attack a day.|General Arvik bewacht deine Stadt und zieht einmal am Tag mit in die Schlacht.|El general Arvik guarda tu ciudad y se une a un ataque al día.",
        lambda _: hall("event_general_arvik", "event_summon_general_arvik_army")),
    "event_bellora_hall": Lent(3, "event_bellora_hall_05", "DEFENSIVE", "Bellora's Range|Belloras Schießplatz|Campo de tiro de Bellora",
        "General Bellora comes out when your city is attacked.|Wird deine Stadt angegriffen, rückt Generalin Bellora aus.|La general Bellora sale cuando atacan tu ciudad.",
        lambda _: hall("event_general_bellora")),
    "event_zulu_camp": Lent(3, "event_spear_camp_04", "OFFENSIVE", "Spearmen's Camp|Lager der Speerträger|Campamento de lanceros",
        "Two bands of spearmen are ready to join your attacks, and new ones come every day.|Zwei Scharen Speerträger warten auf deine Angriffe, und täglich kommen neue.|Dos bandas de lanceros se unen a tus ataques, y cada día llegan otras.",
        lambda _: [element("eventSpellFactoryHelper", {"spell": "event_summon_impi_army_level", "amount": 2, "time": 86400})]),
    "event_safe_house": Lent(2, "event_safe_house_09", "OFFENSIVE", "Safe House|Unterschlupf|Casa segura",
        "As long as it stands, agents come along on each attack.|Solange er steht, begleiten Agenten jeden Angriff.|Mientras esté en pie, unos agentes acompañan cada ataque.",
        lambda _: [element("eventSpellFactoryHelper", {"spell": "event_spellfactory_agents", "amount": 1, "ignoreLevel": 1, "isPersistent": 1})]),
    "event_night_witch_hangar": Lent(3, "event_night_hangar_10", "OFFENSIVE", "Night Airfield|Nachtflugplatz|Pista nocturna",
        "Lends you a bomber for one attack a day.|Leiht dir täglich einen Bomber für einen Angriff.|Te presta cada día un bombardero para un ataque.",
        lambda _: [element("eventSpellFactoryHelper", {"airTroop": "event_night_witch_merc", "amount": 1, "time": 86400})]),
}


def entity(kind, lent, economy):
    hitpoints = [economy.nice(SOLDIER_HEALTH * GROWTH ** (age - 1) * HARDINESS) for age in ages(economy)]
    levels = [economy.Level()] + [economy.Level(item={"MAX_HEALTH": now - before}) for before, now in zip([0] + hitpoints, hitpoints)]
    site = lambda state, stage: element("asset", {"state": state, "layer": "ADDON01", "assetName": f"construction_{lent.cells}x{lent.cells}_{stage}"})
    states = ["default", "harvest"] + [f"level_{level}" for level in range(len(levels))]
    assets = [element("asset", {"state": state, "layer": "OBJECT", "assetName": lent.picture}) for state in states]
    if lent.full:
        assets.append(element("asset", {"state": "harvest", "layer": "OBJECT_OFFSET3", "assetName": lent.full}))
    assets += [site("construction", 1), site("upgrade", 2), element("asset", {"state": "destroyed", "layer": "OBJECT_SPLAT", "assetName": lent.picture + "_damaged"})]
    tags = f"selectable building moveable path_blocker attackable event_building non_store_building {lent.tags} {kind}"
    helpers = [element("descriptionHelper", {}, displayName=lent.name, text=lent.description),
               element("buildingHelper", {}, [element("maxHealth", {"amount": amount}) for amount in hitpoints]),
               element("healthBarHelper", {}), element("draggablePlacementHelper", {}),
               element("eventBuildingHelper", {"category": lent.category, "defaultDuration": lent.days * DAY}), *lent.helpers(economy),
               economy.write_levels(levels).replace("\n      ", "\n").strip()]
    parts = [component("IsoBody", x=lent.cells, y=lent.cells, z=2), component("Display", [element("assets", {}, assets)]),
             component("Tag", [element("tags", {}, tags_of(tags))]), component("EntityController", helpers)]
    return element("entity", {"id": kind}, [element("components", {}, parts)], displayName=lent.name)


# --- what else stands in the city

def present():
    """Citizens unpack it. The airlift hangar gives the same things at once."""
    things = [("GOLD", 20000, 4), ("FOOD", 20000, 4), ("GEMS", 5, 1), ("COLLECTIBLE", 3, 3)]
    mystery = [element("mystery", {"number": number, "type": kind, "amount": amount, "time": 30, "weight": weight})
               for number, (kind, amount, weight) in enumerate(things, 1)]
    name = "Present|Geschenk|Regalo"
    helpers = [element("descriptionHelper", {}, displayName=name, text="A citizen can unpack it.|Ein Bürger kann es auspacken.|Un ciudadano puede abrirlo."),
               element("goodyHutHelper", {}, [element("goodyhut", {"numCitizens": 1, "mystery": "true", "weights": "true"}, mystery)])]
    return thing("event_mystery_present", 1, "event_present_08", "selectable moveable path_blocker hide_overlay_during_map_edit exclude_war_base", name, helpers)


def barge():
    """On the river, for those who have bought the event's pass."""
    name = "Festival Barge|Festbarke|Barcaza de fiesta"
    boosts = {"boost_harvest_gold": ("gold", 10), "boost_harvest_food": ("farms", 10), "boost_unit_training_time": ("training", 10)}
    effects = [element("effect", {"type": stat, "amount": amount, "effectTitle": "boost_effect_" + text}) for stat, (text, amount) in boosts.items()]
    helpers = [element("descriptionHelper", {}, displayName=name, text="Comes with the event's pass: to its music, farms and caravans bring more, and you train faster.|Kommt mit dem Event-Pass: Zu ihrer Musik bringen Höfe und Karawanen mehr, und du bildest schneller aus.|Viene con el pase del evento: a su ritmo, granjas y caravanas dan más y entrenas más rápido."),
               element("boostHelper", {}, [element("config", {"duration": WEEK}, effects)])]
    return thing("event_boost_funky", 3, "event_barge_08", "selectable boost player_boost", name, helpers)


def thing(kind, cells, picture, tags, name, helpers):
    parts = [component("IsoBody", x=cells, y=cells, z=1), component("Display", [element("assets", {}, [element("asset", {"state": "default", "layer": "OBJECT", "assetName": picture})])]),
             component("Tag", [element("tags", {}, tags_of(f"{tags} {kind}"))]), component("EntityController", helpers)]
    return element("entity", {"id": kind}, [element("components", {}, parts)], displayName=name)


# --- tactics

BANDS = {
    "event_summon_impi_army": (lambda age: {"soldier": 8}, "Spearmen|Speerträger|Lanceros", "A band of spearmen joins the attack.|Eine Schar Speerträger greift mit an.|Una banda de lanceros se une al ataque."),
    "event_summon_general_arvik_army": (lambda age: {"event_general_arvik": 1}, "Call Arvik|Arvik rufen|Llamar a Arvik", "General Arvik joins the attack.|General Arvik greift mit an.|El general Arvik se une al ataque."),
}


def tactics(economy):
    target = element("display", {"particle": "general_summon", "radius": 2, "canTargetLocation": 1})
    against = {"damageBonusDesc": "Numbers|Überzahl|Superioridad numérica", "weaknessDesc": "Area damage|Flächenschaden|Daño de área"}
    for kind, (band, name, description) in BANDS.items():
        for level, age in enumerate(ages(economy), 1):
            troops = band(age)
            listed = lambda values: ",".join(map(str, values))
            effect = {"type": "summon", "troop": "summon_army_marker", "targetType": "spell_marker", "amount": 1, "summonedTroopKeys": listed(troops),
                      "summonedTroopAmounts": listed(troops.values()), "summonedTroopLevels": listed(level_in(troop, age) for troop in troops)}
            yield element("spell", {"name": f"{kind}_level_{level}", "popValue": 0, "cooldown": 1, "capExempt": 1, "summonTroops": 1, "needsValidTroopLocation": 1},
                          [target, element("config", {"level": 1}, [element("effect", effect)])], displayName=name, description=description, **against)
    levels = [element("config", {"level": level}, [element("effect", {"type": "lockdown", "amount": 9 + level})]) for level in range(1, len(ages(economy)) + 1)]
    yield element("spell", {"name": "event_spellfactory_agents", "popValue": 0, "cooldown": 1, "capExempt": 1, "targetType": "defensive"},
                  [element("display", {"particle": "trade_lockdown", "radius": 1, "canTargetLocation": 0}), *levels],
                  displayName="Sleeper Agents|Schläfer|Agentes durmientes", description="Silence one tower for a while.|Legen einen Turm für eine Weile lahm.|Inutilizan una torre durante un rato.",
                  damageBonusDesc="Towers|Türme|Torres", weaknessDesc="Defenders|Verteidiger|Defensores")


# --- pictures

ACTIONS = {"trash": "delete", "event_building_type": "star", "event_giving_shipment": "gift", "event_warshipment_action_icon": "chest",
           "Event_warrelief_guitarpick": "chest"}


def pictures(economy):
    looks = {kind: lent.picture for kind, lent in LENT.items()} | {"event_mystery_present": "event_present_08", "event_boost_funky": "event_barge_08"}
    yield from (element("image", {"id": kind, "collection": "land", "spriteName": look, "tkSpriteName": look}) for kind, look in looks.items())
    yield from (element("image", {"id": action, "spriteName": "round_" + icon}) for action, icon in ACTIONS.items())
    spells = {f"{kind}_level_{level}": kind for kind in BANDS for level in range(1, len(ages(economy)) + 1)} | {"event_spellfactory_agents": "event_spellfactory_agents"}
    yield from (element("image", {"id": spell, "collection": "portraits", "spriteName": "portrait_" + picture}) for spell, picture in spells.items())


def images():
    looks = dict.fromkeys(look for lent in LENT.values() for look in (lent.picture, lent.picture + "_damaged", lent.full) if look)
    for look in [*looks, "event_present_08", "event_barge_08"]:
        yield element("image", {"id": look, "type": "static_image", "collection": "land", "collectionId": look})


def write(economy):
    files = {"kinds": [*(entity(kind, lent, economy) for kind, lent in LENT.items()), present(), barge()], "tactics": tactics(economy),
             "images": images(), "pictures": pictures(economy)}
    FOLDER.mkdir(exist_ok=True)
    for name, entries in files.items():
        text = "<!-- Written by tools/balance/balance.py: change event_buildings.py there. -->\n" + element("parentContainer", {}, list(entries))
        (FOLDER / f"{name}.xml").write_text(text + "\n")
