"""The army's part of balance.py: writes the troops, tactics and technologies of roster.py to data/config/army, with
numbers that fit their ages, and says what the levels of the buildings unlock."""
import re
import textwrap
from pathlib import Path

import looks
from arsenal import DEFENDER_LORE, DEFENDERS
from roster import (
    BOOKCASES, CAPSTONES, GUESTS, NETWORKED, SKILLS, TACTICS, TAUGHT, TECHS, TROOP_TACTICS, TROOPS, Rank, level_in,
)

FOLDER = Path(__file__).resolve().parents[2] / "data/config/army"
NOTICE = "<!-- Written by tools/balance/balance.py: change roster.py or army.py there. -->\n"
GROWTH = 1.32  # of health and damage from age to age: that of the buildings
SOLDIER_HEALTH, SOLDIER_DAMAGE = 60, 12  # in the first age; damage in a second
SOLDIER_PRICE, PRICE_GROWTH = 30, 1.22  # a full army then costs what the farms make in about a quarter of an hour
CHAPTERS = 5
TROOP_TACTIC_AGES = {1: 4, 2: 6, 4: 8, 6: 10, 8: 12, 10: 14, 12: 16}  # by level, as the info page names them
# The troops' roles and equipment, and the resource that pays for them.
HOMES = {
    "barracks": ("troop", "barracks_troop", "FOOD"),
    "oil_barracks": ("troop", "oil_barracks_troop", "OIL"),
    "air_barracks": ("troop", "air_barracks_troop", "OIL"),
    "mercenary_camp": ("mercenary", "mercenary", "GOLD"),
    "fort": ("general", "general", "FOOD"),
    "event": ("general", "general event_troop", ""),
    "stronghold": ("troop", "air_barracks_troop single_battle_type", ""),
    "summoned": ("troop", "", ""),
    "decoy": ("troop", "decoy_troop", ""),
    "raid": ("mercenary", "mercenary home_attacker", ""),
}
UNITS = TROOPS | GUESTS
FALL_SPEED = 4  # of a paratrooper
# Room for the army: the stat, what a building's first level gives, and what each further one adds.
ROOM = {"barracks": ("TROOPS", 15, 2), "air_barracks": ("AIR_TROOPS", 2, 1), "mercenary_camp": ("MERCENARIES", 6, 3),
        "spell_factory": ("SPELLS", 2, 1)}


def element(name, attributes, children=(), /, **texts):
    """Numbers and tags first, then each text on a line of its own."""
    lines = textwrap.wrap(" ".join(f'{key}="{value}"' for key, value in attributes.items() if value != ""), 105)
    for key, text in texts.items():
        forms = [f'{key}{suffix}="{words}"' for suffix, words in zip(("", "-de", "-es"), text.split("|"), strict=True)]
        lines += [" ".join(forms)] if len(" ".join(forms)) < 110 else forms
    head = (f"<{name} " + ("\n" + " " * (len(name) + 2)).join(lines)).rstrip()
    body = textwrap.indent("\n".join(children), "  ")
    return f"{head}>\n{body}\n</{name}>" if body else head + " />"


def deltas(name, changes):
    return element(name, {}, [element("delta", {"name": stat, "amount": amount}) for stat, amount in changes.items()])


def troops_of(home):
    return [name for name, troop in TROOPS.items() if troop.home == home]


def is_helicopter(troop):
    return "heli" in troop.tags.split()


def is_plane(troop):
    """Planes take room on the airstrips. An event's helicopter has their category, but not their behaviour."""
    return troop.category == "type_air" and not is_helicopter(troop)


def battle_tags(troop):
    """How a unit moves, and which orders it follows."""
    if is_plane(troop):
        return "air_unit plane_ai"
    if is_helicopter(troop):
        return "hover_unit flying can_rally"
    if troop.home == "decoy":
        return "ground_unit"
    return "ground_unit can_rally" + ("" if "healer" in troop.tags else " retarget_to_attacking_defender")


def retinue(age):
    """Guards who come out with a general, once the library teaches it, and whom they give way to later."""
    level_of = lambda kind: age - min(DEFENDERS[kind].looks) + 1
    guards = {"name": "defender_soldier", "level": level_of("defender_soldier"), "amount": 2 + age // 8}
    if level_of("defender_machinegun") > 0:
        guards |= {"upgradedName": "defender_machinegun", "upgradedLevel": level_of("defender_machinegun"), "upgradedAmount": 2}
    return element("defenders", {}, [element("defender", guards)])


def at_rank(value, rank):
    return value(rank) if callable(value) else value


def troop_tactic_id(name, level):
    return f"{name}_level_{level}"


def tech_id(name, chapter):
    return name if chapter == 1 else f"{name}_0{chapter}"


def picture_ids(name, troop):
    """The ids by which windows ask for the picture of the kind and of each level."""
    levels = troop.levels if HOMES[troop.home][0] == "troop" else []
    return {name: troop.levels[0][1]} | {f"level_{number}_m_{name}": level[1] for number, level in enumerate(levels, 1)}


class Army:
    def __init__(self, economy):
        self.economy = economy  # the module balance

    def price(self, age, share, pays):
        """A share of what a plain building of the age costs."""
        return self.economy.nice(self.economy.unit_cost(age) * share / (self.economy.OIL_WORTH if pays == "OIL" else 1))

    def seconds(self, age, share):
        return self.economy.nice_time(self.economy.unit_seconds(age) * share)

    def xp(self, age):
        return self.economy.nice(self.economy.unit_xp(age))

    def upkeep(self, age, places, pays):
        worth = self.economy.OIL_WORTH if pays == "OIL" else 1
        return self.economy.nice(SOLDIER_PRICE * PRICE_GROWTH ** (age - 1) * places / worth)

    def strength(self, age, of_first_age):
        return self.economy.nice(of_first_age * GROWTH ** (age - 1))

    def tactic_ages(self, tactic):
        return range(tactic.age, self.economy.AGES + 1, tactic.ages_per_level)

    def rank(self, level, age):
        return Rank(level, age, self.strength(age, SOLDIER_HEALTH), self.strength(age, SOLDIER_DAMAGE))

    def troop_costs(self, troop, age):
        sort, _, pays = HOMES[troop.home]
        size = max(troop.room, 1)
        places = 12 * size if is_plane(troop) else size  # how many soldiers it is worth
        if not pays:
            return {"popValue": size}
        if sort == "mercenary":
            return {"mercValue": size}  # the camp's recipes name the price
        values = {"popValue": size, "buildCostType": pays, "buildCostAmount": self.upkeep(age, places, pays),
                  "buildTime": self.economy.nice_time(15 * places)}
        if sort == "general":
            values = {"buildCostType": pays, "buildCostAmount": self.upkeep(age, 10, pays), "buildTime": 5}
        if age > 1:
            values |= {"researchCostType": pays, "researchCostAmount": self.price(age, 1, pays),
                       "researchTime": self.seconds(age, 0.7), "xp": self.xp(age)}
        return values

    def troop_level(self, troop, number, age, picture, name):
        size, rank, flies = max(troop.room, 1), self.rank(number, age), is_plane(troop)
        shoots = troop.reach > 1 and not flies and "healer" not in troop.tags and "isConeAttack" not in troop.more
        values = {"level": number, "appropriateAge": age,
                  "maxHealth": self.strength(age, SOLDIER_HEALTH * troop.health * size),
                  "damage": troop.damage and self.strength(age, SOLDIER_DAMAGE * troop.damage * size * troop.interval),
                  "attackSpeed": troop.interval, "attackRadius": troop.reach,
                  "isMeleeUnit": int(troop.reach == 1 and not flies), "isMeleeRangeDescription": int(troop.reach == 1),
                  "flightSpeed" if flies else "moveSpeed": troop.speed, "preferredTarget": troop.role.target,
                  "threatValue": size}
        values |= looks.shot_of(picture) if shoots else {}
        values |= {key: at_rank(value, rank) for key, value in troop.more.items()} | self.troop_costs(troop, age)
        bonuses = [element("damageMultiplier", {"target": tag, "multiplier": by}) for tag, by in troop.role.bonus.items()]
        parts = [element("damageMultipliers", {}, bonuses)] if bonuses else []
        parts += [retinue(age)] if HOMES[troop.home][0] == "general" else []
        return element("config", values, parts + [at_rank(part, rank) for part in troop.parts], displayName=name,
                       preferredTargetDesc=troop.role.favourite, damageBonusDesc=troop.role.strength,
                       weaknessDesc=troop.role.weakness)

    def troop(self, name, troop):
        levels = [self.troop_level(troop, number, *level) for number, level in enumerate(troop.levels, 1)]
        shows_range = is_helicopter(troop) and not {"deployScanRadius", "persistentAttackRadius"}.isdisjoint(troop.more)
        head = {"name": name, "type": HOMES[troop.home][0], "category": troop.category, "maxLevel": len(levels),
                "generalAbility": troop.ability, "strongholdSpell": 1 if troop.home == "stronghold" else "",
                "hasRangeRadiusGraphic": 1 if shows_range else ""}
        return element("troop", head, [element("desc", {"nation": "DEFAULT"}, text=troop.description)] + levels)

    def unit(self, name, troop):
        """The kind of entity, whose tags decide how the troop fights and which bonuses it gets."""
        tags = f"troop player_troop {name} {HOMES[troop.home][1]} {battle_tags(troop)} {troop.tags} static_flavor_text".split()
        tags += ["vehicle"] if looks.is_vehicle(troop) else ["salutes"] if looks.is_on_foot(troop) else []
        body = {"type": "IsoBody", "x": 0.5, "y": 0.5, "z": 1, "speed": troop.speed,
                "fallSpeed": FALL_SPEED if name == "paratrooper" else ""}
        display = {"type": "Display", "northSouthAssets": 1, "generalGlow": 1 if HOMES[troop.home][0] == "general" else ""}
        display |= {"shadow": 1, "shadowAsset": "air_shadow"} if is_plane(troop) or is_helicopter(troop) else {}
        display |= {"tneBuffEffect": "troop_buff_leader"} if name in NETWORKED else {}
        dust = [element("vehicleDustAssets", {}, [element("vehicleDust", {"level": 1, "dustAsset": "vehicle_dust"})])]
        raises_dust = looks.is_vehicle(troop) and not is_plane(troop) and not is_helicopter(troop)
        display |= {"vehicleDust": 1} if raises_dust else {}
        display |= {"spyHighlightType": "aura_red", "spyDisarmHighlightType": "aura_green"} if "spy" in troop.tags.split() else {}
        helpers = ["<troopHelper />", "<healthBarHelper />", "<entityColorHelper />"]
        helpers += ["<decoyTroopHelper />"] if troop.home == "decoy" else []
        if troop.resists:
            percent, *kinds = troop.resists
            helpers.append(element("troopDamageReductionHelper", {"percentReduction": percent},
                                   [element("troop", {"tag": kind}) for kind in kinds]))
        parts = [element("component", body), element("component", display, dust if raises_dust else []),
                 element("component", {"type": "Tag"}, [element("tags", {}, [element("tag", {"value": tag}) for tag in tags])]),
                 element("component", {"type": "EntityController"}, helpers)]
        return element("entity", {"id": name}, [element("components", {}, parts)], displayName=troop.levels[0][2])

    def tactic_costs(self, tactic, number, age):
        if not tactic.room:
            return {}
        values = {"buildCostKey": "GOLD", "buildCostAmount": self.upkeep(age, 10 * tactic.room, "GOLD"),
                  "buildTime": 600 * tactic.room}
        if number > 1:
            values |= {"upgradeCostKey": "FOOD", "upgradeCostAmount": self.price(age, 0.8, "FOOD"),
                       "upgradeTime": self.seconds(age, 0.5), "xp": self.xp(age)}
        return values

    def tactic(self, name, tactic):
        """The particle effect and the sound have the name of the tactic."""
        levels = [element("config", {"level": number} | self.tactic_costs(tactic, number, age),
                          [element("effect", effect) for effect in tactic.effects(self.rank(number, age))])
                  for number, age in enumerate(self.tactic_ages(tactic), 1)]
        display = {"particle": name, "radius": tactic.radius, "canTargetLocation": int(tactic.radius > 1)} | tactic.display
        head = {"name": name, "popValue": tactic.room} | ({"cooldown": 1} if tactic.room else {"capExempt": 1}) | tactic.more
        return element("spell", head, [element("display", display)] + levels, displayName=tactic.name,
                       description=tactic.description, damageBonusDesc=tactic.strength, weaknessDesc=tactic.weakness)

    def troop_tactics(self, name, tactic):
        leader = UNITS[next(iter(tactic.band))]
        listed = lambda values: ",".join(map(str, values))
        for number, age in TROOP_TACTIC_AGES.items():
            effect = {"type": "summon", "troop": "summon_army_marker", "targetType": "spell_marker", "amount": 1,
                      "summonedTroopKeys": listed(tactic.band), "summonedTroopAmounts": listed(tactic.band.values()),
                      "summonedTroopLevels": listed(level_in(kind, age) for kind in tactic.band)}
            head = {"name": troop_tactic_id(name, number), "popValue": 1, "cooldown": 1, "capExempt": 1, "troopTactic": 1,
                    "summonTroops": 1, "strongholdSpell": 1, "wwDonatable": 1, "needsValidTroopLocation": 1}
            parts = [element("display", {"particle": "general_summon", "radius": 2, "canTargetLocation": 1}),
                     element("config", {"level": 1}, [element("effect", effect)])]
            yield element("spell", head, parts, displayName=tactic.name, description=tactic.description,
                          damageBonusDesc=leader.role.strength, weaknessDesc=leader.role.weakness)

    def chapter(self, name, tech, number):
        library = tech.library + number - 1
        age = self.economy.age_of(self.economy.KINDS["library"], library)
        needs = [("LEVEL", library)] + [("TECH", after) for after in ([tech_id(name, number - 1)] if number > 1 else tech.after.split())]
        needs += [("BUILDING", case.building) for case in BOOKCASES if case.building and number == 1 and name in case.columns[0]]
        gives = {"XP": self.xp(age), tech.stat: tech.amount} | dict.fromkeys(tech.also[number - 1:number], 1) | tech.more.get(number, {})
        description = tech.then if tech.then and number > len(tech.also) else tech.description
        return self.tech(tech_id(name, number), tech, needs, self.price(age, 0.6, tech.pays), self.seconds(age, 0.5), gives, description)

    def capstone(self, name, tech):
        age = self.economy.age_of(self.economy.KINDS["library"], tech.library)
        gives = {"XP": 2 * self.xp(age), tech.stat: tech.amount}
        return self.tech(name, tech, [], self.price(age, 1.5, tech.pays), self.seconds(age, 1.5), gives, tech.description, isCapstone=1)

    def tech(self, key, tech, needs, price, seconds, gives, description, **more):
        needs = [element("requirement", {"type": kind, "value": value}) for kind, value in needs]
        parts = [element("requirements", {}, needs)] if needs else []
        parts += [deltas("persistentCostDeltas", {tech.pays: price}), deltas("nonPersistentPlayerDeltas", gives)]
        head = {"id": key, "time": seconds // 60, "troopType": tech.troop} | more
        return element("tech", head, parts, displayName=tech.name, description=description, flavorText=tech.lore)

    def bookcase(self, number, case):
        parts = [element("capstone", {}, [element("tech", {"id": case.capstone})])] if case.capstone else []
        parts += [element("branch", {"id": column, "level": min(TECHS[name].library for name in names)},
                          [element("tech", {"id": name}) for name in names]) for column, names in enumerate(case.columns)]
        head = {"id": number, "bookcaseIcon": case.picture, "comingSoon": "" if case.columns else 1}
        return element("libraryTree", head, parts, displayName=case.name, description=case.description)

    def add_unlocks(self, levels):
        """Adds the unlocks to the levels of the buildings. UNLOCK_ allows the first level, MAX_LEVEL_ one more."""
        def allow(building, name, ages, first_counts=True):
            level_in = lambda age: levels[building][self.economy.KINDS[building].cap(age)]
            if name not in TAUGHT:
                level_in(ages[0]).item["UNLOCK_" + name.upper()] = 1
            for age in ages if first_counts else ages[1:]:
                level_in(age).player["MAX_LEVEL_" + name.upper()] = 1

        for name, troop in TROOPS.items():
            ages = [level[0] for level in troop.levels]
            home = troop.home
            if HOMES[home][0] == "troop":
                # Levels are counted in the armory. The first stands before it is built, or it would be announced twice.
                levels["armory"][0].player["MAX_LEVEL_" + name.upper()] = 1
            if home != "mercenary_camp":
                allow("armory" if home == "barracks" else home, name, ages, first_counts=home != "barracks")
        for name, tactic in TACTICS.items():
            allow("spell_factory", name, self.tactic_ages(tactic))
        for building, (stat, first, further) in ROOM.items():
            for number, level in enumerate(levels[building][1:], 1):
                level.player["MAX_" + stat] = first if number == 1 else further

    def helpers(self):
        """What the buildings train and research: their elements, by kind."""
        listed = lambda entry, names: [element(entry, {"type": name}) for name in names]
        helpers = {home: element("troopFactoryHelper", {"capStat": "AIR_TROOPS" if home == "air_barracks" else "TROOPS"},
                                 listed("troop", troops_of(home))) for home in ("barracks", "oil_barracks", "air_barracks", "fort")}
        helpers["spell_factory"] = element("spellFactoryHelper", {}, listed("spell", TACTICS))
        lists = {"troop": "barracks", "general": "fort", "factory": "oil_barracks", "aircraft": "air_barracks"}
        researched = listed("spell", TACTICS)
        for entry, home in lists.items():
            researched += listed(entry, troops_of(home))
        helpers["library"] = element("libraryHelper", {"secondSlotCost": 1500, "secondSlotCostType": "GEMS"})
        helpers["armory"] = element("armoryHelper", {"secondSlotCost": 1500, "secondSlotCostType": "GEMS"}, researched)
        return helpers

    def write_helpers(self):
        for kind, helper in self.helpers().items():
            path, name = self.economy.ENTITIES / f"{kind}.xml", re.match(r"<(\w+)", helper)[1]
            text = re.sub(rf" *<{name}\b[^>]*(/>|>.*?</{name}>)\n", "", path.read_text(), flags=re.S)
            place = text.index("      <upgradeHelper>")
            path.write_text(text[:place] + textwrap.indent(helper, " " * 6) + "\n" + text[place:])

    def write(self):
        chapters = [(name, tech, number) for name, tech in TECHS.items() for number in range(1, CHAPTERS + 1)]
        pictures = {key: picture for name, troop in UNITS.items() for key, picture in picture_ids(name, troop).items()}
        pictures |= {name: name for name in TACTICS | SKILLS} | {troop_tactic_id(name, 1): name for name in TROOP_TACTICS}
        pictures |= {tech_id(name, number): name for name, _, number in chapters} | {name: name for name in CAPSTONES}
        files = {
            "troops": [self.troop(*entry) for entry in UNITS.items()],
            "units": [self.unit(*entry) for entry in UNITS.items()],
            "lore": [element("text", {"id": name}, value=troop.lore) for name, troop in UNITS.items()]
                    + [element("text", {"id": name}, value=lore) for name, lore in DEFENDER_LORE.items()],
            "tactics": [self.tactic(*entry) for entry in (TACTICS | SKILLS).items()]
                       + [level for entry in TROOP_TACTICS.items() for level in self.troop_tactics(*entry)],
            "figures": [element("image", image) for image in looks.images(UNITS)],
            "sounds": [element("AudioClip", sound) for sound in looks.sounds(UNITS)],
            "techs": [self.chapter(*chapter) for chapter in chapters] + [self.capstone(*entry) for entry in CAPSTONES.items()],
            "bookcases": [self.bookcase(*entry) for entry in enumerate(BOOKCASES)],
            "pictures": [element("image", {"id": key, "collection": "portraits", "spriteName": "portrait_" + picture})
                         for key, picture in pictures.items()],
        }
        for name, entries in files.items():
            (FOLDER / f"{name}.xml").write_text(NOTICE + element("parentContainer", {}, entries) + "\n")
        art = [element("artConfig", {"entityId": name}, levels) for name, levels in looks.art_levels(UNITS)]
        (FOLDER.parent / "artConfigs.xml").write_text(NOTICE + element("artConfigs", {}, art) + "\n")
        self.write_helpers()
