"""Trade goods and what is made of them: drops, blessings, mercenary recipes, shipments and items, with the archive, the
storehouse and the power plant. balance.py calls it; the files go to data/config/goods."""
import re
import textwrap

from army import GROWTH, SOLDIER_HEALTH, element

# id: (picture, crowns for one, name, description). The first five are the original goods, the others national.
# fmt: off
GOODS = {
    "collectible_type1":  ("cider", 3, "Cider|Most|Sidra", "Citizens sometimes find it when they gather fruit.|Bürger finden ihn manchmal beim Obstsammeln.|Los ciudadanos la encuentran a veces al recoger fruta."),
    "collectible_type3":  ("diamond", 8, "Diamonds|Diamanten|Diamantes", "Won in battles of three stars or more.|Der Lohn für Schlachten mit drei Sternen oder mehr.|Se ganan en batallas de tres estrellas o más."),
    "collectible_type4":  ("metal", 4, "Metal|Metall|Metal", "Citizens sometimes find it in gold mines.|Bürger finden es manchmal in Goldminen.|Los ciudadanos lo encuentran a veces en las minas de oro."),
    "collectible_type5":  ("leather", 4, "Leather|Leder|Cuero", "Comes from hunting deer and boars.|Stammt von der Jagd auf Rehe und Wildschweine.|Se obtiene cazando venados y jabalíes."),
    "collectible_type6":  ("fur", 5, "Fur|Pelz|Pieles", "Comes from hunting rabbits, foxes and bears.|Stammt von der Jagd auf Hasen, Füchse und Bären.|Se obtienen cazando conejos, zorros y osos."),
    "collectible_type7":  ("tea", 10, "Tea|Tee|Té", "Won by defeating other nations.|Der Lohn für Siege über andere Nationen.|Se gana derrotando a otras naciones."),
    "collectible_type8":  ("timber", 10, "Timber|Bauholz|Madera", "Won by defeating other nations.|Der Lohn für Siege über andere Nationen.|Se gana derrotando a otras naciones."),
    "collectible_type9":  ("cheese", 10, "Cheese|Käse|Queso", "Won by defeating other nations.|Der Lohn für Siege über andere Nationen.|Se gana derrotando a otras naciones."),
    "collectible_type10": ("salt", 10, "Salt|Salz|Sal", "Won by defeating other nations.|Der Lohn für Siege über andere Nationen.|Se gana derrotando a otras naciones."),
}
GOOD = {picture: tag for tag, (picture, *_) in GOODS.items()}
NATIONAL = {"CHINA": "tea", "JAPAN": "tea", "GERMANY": "timber", "KOREA": "timber", "FRANCE": "cheese", "GREECE": "cheese", "ROME": "salt", "DEFAULT": "salt"}
# source: (good, lucky marbles in a bag of ten)
DROPS = {"fruit_tree": ("cider", 3), "GoldMine": ("metal", 4), "deer": ("leather", 4), "boar": ("leather", 5), "rabbit": ("fur", 3),
         "fox": ("fur", 4), "bear": ("fur", 6), "combat": ("diamond", 3), "combat_4stars": ("diamond", 5), "combat_5stars": ("diamond", 7)}
HALL_ROOM, STOREHOUSE_ROOM = 10, 10  # for each good: from the start, and with each level of the storehouse

ATTACKS, DEFENCES, HOUR = {"maxAttackUses": 3}, {"maxDefenseUses": 3}, {"duration": 60}
# kind: (picture, temple level, price, limit, effect, amount, text of its row, tags, buildings that light up, name, description)
BLESSINGS = {
    "boost_farm_harvest_time": ("farm", 1, {"cider": 2, "fur": 1}, HOUR, "boost_harvest_food", 50, "farms", "", "food_mine",
        "Harvest Blessing|Erntesegen|Bendición de la cosecha", "For an hour, your farms make more food. Full farms can't hold more.|Eine Stunde lang erzeugen deine Höfe mehr Nahrung. Volle Höfe fassen nicht mehr.|Durante una hora, tus granjas producen más comida. En las granjas llenas no cabe más."),
    "boost_attack_damage": ("damage", 1, {"metal": 2, "leather": 2}, ATTACKS, "boost_attack_damage", 15, "damage", "attack_blessing apply_to_barrack_units", "barracks",
        "Weapon Blessing|Waffensegen|Bendición de las armas", "Your barracks troops strike harder.|Deine Kasernentruppen schlagen härter zu.|Tus tropas de cuartel golpean más fuerte."),
    "boost_storage_guard": ("guard", 1, {"metal": 2, "cider": 2}, DEFENCES, "boost_storage_guard", 25, "guard", "defense_blessing", "storage",
        "Guardian Blessing|Wächtersegen|Bendición del guardián", "Attackers find less in your stores.|Angreifer finden weniger in deinen Lagern.|Los atacantes encuentran menos en tus almacenes."),
    "boost_unit_training_time": ("training", 2, {"cider": 3, "leather": 2}, HOUR, "boost_unit_training_time", 50, "training", "", "barracks",
        "Drill Blessing|Drillsegen|Bendición de la instrucción", "Your barracks train faster.|Deine Kasernen bilden schneller aus.|Tus cuarteles entrenan más rápido."),
    "boost_attack_resources": ("loot", 2, {"diamond": 1, "fur": 2}, ATTACKS, "boost_attack_resources", 20, "loot", "attack_blessing", "barracks",
        "Plunder Blessing|Beutesegen|Bendición del saqueo", "Your troops bring home more loot.|Deine Truppen bringen mehr Beute heim.|Tus tropas traen más botín."),
    "boost_attack_healing": ("healing", 3, {"cider": 3, "fur": 2}, ATTACKS, "boost_attack_healing", 8, "healing", "attack_blessing", "barracks",
        "Healer's Blessing|Heilersegen|Bendición del sanador", "Your troops heal during an attack.|Deine Truppen heilen während eines Angriffs.|Tus tropas se curan durante el ataque."),
    "boost_storage_refund": ("refund", 3, {"diamond": 2, "metal": 2}, DEFENCES, "boost_storage_refund", 30, "refund", "defense_blessing", "storage",
        "Merchant's Blessing|Händlersegen|Bendición del mercader", "Part of what attackers take comes back when they destroy more than a tenth of your city.|Ein Teil der Beute kommt zurück, wenn Angreifer mehr als ein Zehntel deiner Stadt zerstören.|Recuperas parte del botín cuando los atacantes destruyen más de una décima parte de tu ciudad."),
    "boost_air_unit_hitpoints": ("wings", 9, {"metal": 3, "fur": 2}, ATTACKS, "boost_air_unit_hitpoints", 15, "health", "attack_blessing apply_to_air_units", "air_barracks",
        "Wing Blessing|Schwingensegen|Bendición de las alas", "Your aircraft withstand more.|Deine Flugzeuge halten mehr aus.|Tus aviones resisten más."),
    "boost_time_limited_air_training_time": ("flight", 9, {"metal": 3, "leather": 2}, HOUR, "boost_time_limited_air_training_time", 50, "training", "", "air_barracks",
        "Pilot's Blessing|Pilotensegen|Bendición del piloto", "Your airstrips train faster.|Deine Flugplätze bilden schneller aus.|Tus pistas de aterrizaje entrenan más rápido."),
    "boost_trap_rearm": ("rearm", 4, {"metal": 3, "leather": 3}, DEFENCES, "boost_trap_rearm", 1, None, "rearm", "trap",
        "Trapper's Blessing|Fallenstellersegen|Bendición del trampero", "Your traps rearm themselves after an attack.|Deine Fallen spannen sich nach einem Angriff von selbst.|Tus trampas se rearman solas tras un ataque."),
}
HEALING_SECONDS = 4
# troop: (camp level, units, price, name). An army fills whole blocks of MercArmyBlockSize.
MERCENARIES = {
    "merc_bronze_soldier": (1, 3, {"cider": 2, "leather": 1}, "Sellswords|Mietschwerter|Espadas a sueldo"),
    "merc_classical_warelephant": (3, 1, {"diamond": 2, "fur": 2}, "War Elephant|Kriegselefant|Elefante de guerra"),
    "merc_gunpowder_soldier": (5, 3, {"metal": 2, "cider": 2}, "Powder Runners|Pulverläufer|Polvoreros"),
    "merc_industrial_heavytank": (8, 1, {"metal": 4, "diamond": 1}, "Flame Tank|Flammpanzer|Tanque lanzallamas"),
}
# storage: (the reward's kind, resource, name, and for each offer its lowest and highest level, price and contents)
SHIPMENTS = {
    "food_storage": ("Shipment_Food", "FOOD", "Food shipment|Nahrungslieferung|Envío de comida", [(3, 5, "cider", 5, 5000), (6, 10, "cider", 40, 60000), (11, 99, "cider", 50, 300000)]),
    "gold_mine": ("Shipment_Gold", "GOLD", "Gold shipment|Goldlieferung|Envío de oro", [(3, 5, "metal", 4, 5000), (6, 10, "metal", 40, 60000), (11, 99, "metal", 40, 300000)]),
    "oil_storage": ("Shipment_Oil", "OIL", "Oil shipment|Öllieferung|Envío de petróleo", [(1, 3, "diamond", 10, 1000), (4, 99, "diamond", 30, 4000)]),
}
# kind: (picture, effects as (tag, subject, amount), name, description)
ITEMS = {
    "item_mercenary_contract": ("troops", [("random_mercenary", None, 1)], "Mercenary contract|Söldnervertrag|Contrato de mercenarios", "A mercenary army joins you for free.|Ein Söldnerheer schließt sich dir kostenlos an.|Un ejército mercenario se une a ti gratis."),
    "item_sellswords": ("troops", [("spawn_mercenary", "merc_bronze_soldier", 1)], "Band of sellswords|Bande von Mietschwertern|Banda de espadas a sueldo", "They wait in your camp for the next battle.|Sie warten im Lager auf die nächste Schlacht.|Esperan en tu campamento la próxima batalla."),
    "item_peace_treaty": ("peace", [("peace_treaty", None, 24)], "Day of peace|Tag des Friedens|Día de paz", "Nobody can attack you for a day.|Einen Tag lang kann dich niemand angreifen.|Nadie puede atacarte durante un día."),
    "item_hunting_horn": ("leather", [("spawn_animal", "deer", 3), ("spawn_animal", "rabbit", 4)], "Hunting horn|Jagdhorn|Cuerno de caza", "Calls animals to your land.|Ruft Tiere in dein Land.|Atrae animales a tus tierras."),
    "item_volunteers": ("infantry", [("spawn_troop", "soldier", 5)], "Volunteers|Freiwillige|Voluntarios", "Trained troops join your army at once.|Ausgebildete Truppen treten sofort deiner Armee bei.|Tropas entrenadas se unen al instante a tu ejército."),
    "item_trap_kit": ("repair", [("rearm_trap", "trap", 2)], "Trapper's kit|Fallenwerkzeug|Herramientas de trampero", "Rearms two traps for free.|Spannt zwei Fallen kostenlos.|Rearma dos trampas gratis."),
    "item_temple_upgrade": ("temple", [("upgrade_building", "temple", 1)], "Temple plans|Tempelpläne|Planos del templo", "Raises your temple at once.|Verbessert deinen Tempel sofort.|Mejora tu templo al instante."),
    "item_artifact": ("artifacts", [("random_artifact", None, 1)], "Sealed find|Versiegelter Fund|Hallazgo sellado", "Your museum turns it into an artifact.|Dein Museum macht daraus ein Artefakt.|Tu museo lo convierte en un artefacto."),
}
# What each level of the archive lets the player use: one more level of these consumables.
SPEED_UPS = ["archive_speedup_building", "archive_speedup_generic"]
ARCHIVE = [SPEED_UPS + ["archive_upgrade_wall", "archive_upgrade_orvane"], SPEED_UPS + ["archive_speedup_library"], SPEED_UPS, SPEED_UPS]
SILO_FILL, MISSILES = 1000, 3  # oil for one launch, and its warheads
# fmt: on
FOLDER_NAME = "goods"


def tags_of(names):
    return [element("tag", {"value": name}) for name in names.split()]


def component(kind, children=(), **attributes):
    return element("component", {"type": kind} | attributes, children)


def entity(kind, name, description, helper, tags="", size=0, picture=None):
    parts = [component("IsoBody", x=size, y=size, z=min(size, 1))]
    if picture:
        asset = element("asset", {"state": "default", "layer": "OBJECT", "assetName": picture})
        parts.append(component("Display", [element("assets", {}, [asset])]))
    parts.append(component("Tag", [element("tags", {}, tags_of(f"{tags} {kind}" if picture else tags))]))
    parts.append(component("EntityController", [element("descriptionHelper", {}, displayName=name, text=description), helper]))
    return element("entity", {"id": kind}, [element("components", {}, parts)], displayName=name)


def recipe(name, title, level, price, output):
    inputs = [element("input", {"name": GOOD[good], "amount": amount}) for good, amount in price.items()]
    children = [element("inputs", {"level": 1}, inputs), element("outputs", {}, [element("output", output)])]
    return element("recipe", {"name": name, "minLevel": level, "maxLevel": 99}, children, displayName=title)


def collectibles(ages):
    entries = [element("collectible", {"id": tag, "crownValue": crowns}, name=name, description=description)
               for tag, (_, crowns, name, description) in GOODS.items()]
    drops = []
    for source, (good, lucky) in DROPS.items():
        bags = [element("age", {"key": age, "luckyMarbles": lucky, "totalMarbles": 10, "minAmount": 1 + age // 6,
                                "maxAmount": 1 + age // 2}) for age in range(1, ages + 1)]
        drops.append(element("config", {"sourceKey": source, "tradeGoodKey": GOOD[good]}, bags))
    drops += [element("config", {"sourceKey": "nation_tradegood", "nationKey": nation, "tradeGoodKey": GOOD[good]})
              for nation, good in NATIONAL.items()]
    return entries + [element("tradeGoodDropTable", {}, drops)]


def effect(kind, amount, row, **more):
    shown = {"effectTitle": "boost_effect_" + row} if row else {"shouldShow": "false"}
    return element("effect", {"type": kind, "amount": amount} | shown | more)


def blessings():
    standing = "selectable moveable path_blocker exclude_war_base boost player_boost "
    for kind, (picture, _, _, limit, stat, amount, row, tags, lights, name, description) in BLESSINGS.items():
        heals = stat == "boost_attack_healing"
        level = element("config", limit, [effect(stat, amount, row, isPercent=str(not heals).lower(), **({"growth": GROWTH} if heals else {}))])
        helper = element("boostHelper", {"rateInSecs": HEALING_SECONDS} if heals else {},
                         [level, element("boostTags", {}, tags_of(lights))])
        yield entity(kind, name, description, helper, standing + "blessing " + tags, 2, f"shrine_{picture}_03")
    effects = [effect("event_boost_mayan_amount", 20, "blessing_amount"), effect("event_boost_mayan_duration", 50, "blessing_duration"),
               effect("event_boost_mayan_multiplier", 2, None)]
    yield entity("event_boost_mayan", "Sun Altar|Sonnenaltar|Altar del sol",
                 "Your blessings are stronger and last longer.|Deine Segen sind stärker und halten länger.|Tus bendiciones son más fuertes y duran más.",
                 element("boostHelper", {}, [element("config", {"duration": 24 * 60}, effects)]),
                 standing + "event_building ignore_blessing_library_tech", 2, "shrine_sun_03")
    yield entity("boost_industrial", "Industrial Blessing|Segen des Fleißes|Bendición de la industria",
                 "For a week, your barracks troops strike harder.|Eine Woche lang schlagen deine Kasernentruppen härter zu.|Durante una semana, tus tropas de cuartel golpean más fuerte.",
                 element("boostHelper", {}, [element("config", {"duration": 7 * 24 * 60}, [effect("boost_attack_damage", 5, "damage", isPercent="true")]),
                                             element("boostTags", {}, tags_of("barracks"))]) + "\n" + element("ftueHelper", {"FTUE": "industrial_blessing"}),
                 standing + "ignore_blessing_library_tech", 2, "shrine_industry_03")


def items():
    for kind, (_, effects, name, description) in ITEMS.items():
        entries = [element("effect", {"tag": tag, "amount": amount} | ({"extra": extra} if extra else {})) for tag, extra, amount in effects]
        yield entity(kind, name, description, element("itemHelper", {}, entries))
    price = element("resource", {"costType": "GEMS", "costAmount": 4})
    yield entity("purchased_trade_good", "Trade good|Handelsware|Mercancía", "One trade good, picked by chance.|Eine zufällige Handelsware.|Una mercancía al azar.",
                 element("purchasedCollectibleHelper", {}, [price]))


def shipment_crates():
    for kind, resource, name, offers in SHIPMENTS.values():
        for number, (*_, amount) in enumerate(offers, 1):
            helper = element("goodyHutHelper", {}, [element("goodyhut", {"numCitizens": 1, "time": 10, "resourceKey": resource, "amount": amount})])
            yield entity(f"{kind}{number:02}", name, "A citizen can unpack it.|Ein Bürger kann sie auspacken.|Un ciudadano puede abrirlo.",
                         helper, "selectable moveable path_blocker hide_overlay_during_map_edit exclude_war_base shipment", 2, f"shipment_{resource.lower()}_03")


def missile(economy):
    """The silo's tactic has a level for each of the silo's."""
    ages = range(economy.KINDS["tower_silo"].age, economy.AGES + 1)
    levels = []
    for number in range(1, economy.KINDS["tower_silo"].cap(economy.AGES) + 1):
        damage = economy.nice(8 * SOLDIER_HEALTH * GROWTH ** (ages[min(number, len(ages)) - 1] - 1))
        blast = {"type": "missile_launch", "amount": damage, "radius": 2, "falloffRadius": 4, "falloffAmount": damage // 3}
        levels.append(element("config", {"level": number, "buildCostKey": "OIL", "buildCostAmount": SILO_FILL}, [element("effect", blast)]))
    display = {"radius": 2, "particle": "missile_reticle", "ammoParticleName": "offensive_missile", "ammoRadius": 3, "effectDelay": .6}
    # No cooldown: it would refuse the later warheads of a launch.
    yield element("spell", {"name": "offensive_missile", "popValue": 0, "cooldown": 0, "capExempt": 1}, [element("display", display), *levels],
                  damageBonusDesc="Buildings|Gebäude|Edificios", weaknessDesc="Can't be aimed|Nicht lenkbar|No se puede apuntar",
                  displayName="Missile Strike|Raketenschlag|Ataque con misiles",
                  description="The silo's missiles fall on the enemy's city.|Die Raketen des Silos schlagen in der gegnerischen Stadt ein.|Los misiles del silo caen sobre la ciudad enemiga.")


def helpers():
    """The elements that this file adds to buildings, by kind."""
    found = {
        "tower_silo": element("activationHelper", {"resourceKey": "OIL", "minLevel": 1, "spell": "offensive_missile", "hasFillDisplay": 0}),
        "temple": element("tradeHelper", {}, [recipe("tb_" + kind.removeprefix("boost_"), name, level, price, {"name": kind, "type": "BOOST", "amount": 1})
                                              for kind, (_, level, price, *_, name, _) in BLESSINGS.items()]),
        "mercenary_camp": element("tradeHelper", {}, [recipe(troop, name, level, price, {"name": troop, "type": "MERCENARY", "amount": units})
                                                      for troop, (level, units, price, name) in MERCENARIES.items()]),
    }
    for storage, (kind, resource, name, offers) in SHIPMENTS.items():
        found[storage] = element("shipmentHelper", {}, [
            element("recipe", {"name": f"{resource.lower()}{number}", "minLevel": lowest, "maxLevel": highest},
                    [element("cost", {"name": GOOD[good], "amount": price}), element("reward", {"name": f"{kind}{number:02}", "amount": 1}),
                     element("contents", {"type": resource, "amount": amount})], displayName=name)
            for number, (lowest, highest, good, price, amount) in enumerate(offers, 1)])
    return found


def pictures():
    icons = {prefix + tag: picture for tag, (picture, *_) in GOODS.items() for prefix in ("", "icon_action_")}
    icons |= {kind: "blessing_" + entry[0] for kind, entry in BLESSINGS.items()} | {kind: entry[0] for kind, entry in ITEMS.items()}
    icons |= {"event_boost_mayan": "blessing_sun", "boost_industrial": "blessing_industry", "purchased_trade_good": "trade_goods"}
    icons |= {f"{kind}{number:02}": resource.lower() for kind, resource, _, offers in SHIPMENTS.values() for number in range(1, len(offers) + 1)}
    return [element("image", {"id": key, "spriteName": "round_" + icon}) for key, icon in icons.items()] + [
        element("image", {"id": "offensive_missile", "collection": "portraits", "spriteName": "portrait_offensive_missile"})]


VAULT_HOURS, VAULT_SECONDS = 15, 24 * 3600  # each level adds what a generator of its age makes in these hours


def add_levels(economy, all_levels):
    """Adds the buildings. They are extras: what they cost doesn't change the prices of other kinds."""
    kinds = {"archive": economy.Kind(2, [1], .8, .6, .6, citizens=2, level_ages=(2, 3, 5, 8)),
             "trade_good_storage": economy.Kind(3, [1], 1, .8, .8, pays="FOOD", citizens=2, levels=12),
             "vault": economy.Kind(5, [1], 1.2, 1, 1, citizens=2, levels=10, helps={"TECH_VAULT_INTEREST": 2}),
             "power_plant": economy.Kind(10, [1], 1.5, 1.2, 1, citizens=3)}
    hall = all_levels["town_hall"]
    for name, kind in kinds.items():
        all_levels[name] = economy.levels_of(name, kind)
        hall[kind.age].player["MAX_" + name] = 1
        for age in range(kind.age, economy.AGES + 1):
            hall[age].player["MAX_LEVEL_" + name.upper()] = kind.cap(age) - kind.cap(age - 1)

    hall[1].player["MAX_COLLECTIBLES"] = HALL_ROOM
    for level in all_levels["trade_good_storage"][1:]:
        level.player["MAX_COLLECTIBLES"] = STOREHOUSE_ROOM
    for kind in ("embassy", "archive", "museum"):
        all_levels[kind][1].player["STAT_HAS_ACTIVE_" + kind.upper()] = 1
    # From then on, a victory that brings a national trade good brings another.
    all_levels["embassy"][economy.KINDS["embassy"].cap(12)].player["TECH_LEADER_COALITION_COLLECTIBLE"] = 1
    all_levels["spell_factory"][1].player["STAT_HAS_ACTIVE_WAR_ACADEMY"] = 1
    for level, unlocks in zip(all_levels["archive"][1:], ARCHIVE):
        level.item |= dict.fromkeys(unlocks, 1)
    for age, level in enumerate(all_levels["vault"][1:], 5):
        level.item["vault_capacity"] = economy.nice(economy.GENERATED[age - 1] * VAULT_HOURS)
    all_levels["vault"][1].item |= {"vault_withdrawal_time": VAULT_SECONDS}
    silo = all_levels["tower_silo"][1]
    silo.item["ACTIVATION_COST"] = SILO_FILL
    silo.player |= {"MAX_offensive_missile": 1, "NUM_MISSILES": MISSILES}
    first, *later = all_levels["power_plant"][1:]
    first.item |= {"RANGE": 7, "oil_boost_cost": 500, "power_plant_damage": 10, "power_plant_damage_boosted": 25,
                   "power_plant_max_defenders": 1, "power_plant_max_defenders_boosted": 2}
    for level in later:
        level.item |= {"oil_boost_cost": 150, "power_plant_damage": 2, "power_plant_damage_boosted": 4}


def write(economy):
    """Writes the files of the goods. Call it after the levels have been written."""
    files = {"collectibles": collectibles(economy.AGES), "kinds": [*blessings(), *items(), *shipment_crates()], "pictures": pictures(),
             "missile": list(missile(economy))}
    for name, entries in files.items():
        text = "<!-- Written by tools/balance/balance.py: change goods.py there. -->\n" + element("parentContainer", {}, entries)
        (economy.ENTITIES.parent / FOLDER_NAME / f"{name}.xml").write_text(text + "\n")
    for kind, helper in helpers().items():
        path, name = economy.ENTITIES / f"{kind}.xml", re.match(r"<(\w+)", helper)[1]
        text = re.sub(rf" *<{name}\b(?:[^>]*/>|.*?</{name}>)\n", "", path.read_text(), flags=re.S)
        place = text.index("      <descriptionHelper")
        path.write_text(text[:place] + textwrap.indent(helper, " " * 6) + "\n" + text[place:])
