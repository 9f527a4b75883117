"""The army's part of balance.py: writes the troops, tactics and technologies of roster.py to data/config/army, with
numbers that fit their ages, and says what the levels of the buildings unlock."""
import re
import textwrap
from pathlib import Path

from roster import TACTICS, TECHS, TROOPS

FOLDER = Path(__file__).resolve().parents[2] / "data/config/army"
GROWTH = 1.32  # of health and damage from age to age: that of the buildings
SOLDIER_HEALTH, SOLDIER_DAMAGE = 60, 12  # in the first age; damage in a second
SOLDIER_PRICE, PRICE_GROWTH = 30, 1.22  # a full army then costs what the farms make in about a quarter of an hour
CHAPTERS = 5
AGES_PER_TACTIC_LEVEL = 2
# What its troops are and carry, and what pays for them.
HOMES = {
    "barracks": ("troop", "barracks_troop", "FOOD"),
    "oil_barracks": ("troop", "oil_barracks_troop", "OIL"),
    "air_barracks": ("troop", "air_barracks_troop air_unit", "OIL"),
    "mercenary_camp": ("mercenary", "mercenary", "GOLD"),
    "fort": ("general", "general", "FOOD"),
}
# Room for the army: the stat, what a building's first level gives, and what each further one adds.
ROOM = {"barracks": ("TROOPS", 15, 2), "air_barracks": ("AIR_TROOPS", 2, 1), "mercenary_camp": ("MERCENARIES", 6, 2),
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


def tech_id(name, chapter):
    return name if chapter == 1 else f"{name}_0{chapter}"


def picture_ids(name, troop):
    """By which windows ask for the kind's picture, and for each level's."""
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
        return range(tactic.age, self.economy.AGES + 1, AGES_PER_TACTIC_LEVEL)

    def troop_level(self, troop, number, age, name):
        sort, _, pays = HOMES[troop.home]
        size, flies = max(troop.room, 1), troop.category == "type_air"
        places = 12 * size if flies else size  # of a soldier, that it is worth
        values = {"level": number, "appropriateAge": age,
                  "maxHealth": self.strength(age, SOLDIER_HEALTH * troop.health * size),
                  "damage": self.strength(age, SOLDIER_DAMAGE * troop.damage * size * troop.interval),
                  "attackSpeed": troop.interval, "attackRadius": troop.reach,
                  "isMeleeUnit": int(troop.reach == 1 and not flies), "isMeleeRangeDescription": int(troop.reach == 1),
                  "flightSpeed" if flies else "moveSpeed": troop.speed, "preferredTarget": troop.role.target} | troop.more
        if sort == "mercenary":
            values |= {"mercValue": size, "buildCostType": pays, "buildCostAmount": self.upkeep(age, 3 * size, pays)}
        if sort == "troop":
            values |= {"popValue": size, "buildCostType": pays, "buildCostAmount": self.upkeep(age, places, pays),
                       "buildTime": self.economy.nice_time(15 * places)}
        if sort != "mercenary" and age > 1:
            values |= {"researchCostType": pays, "researchCostAmount": self.price(age, 1, pays),
                       "researchTime": self.seconds(age, 0.7), "xp": self.xp(age)}
        bonuses = [element("damageMultiplier", {"target": tag, "multiplier": by}) for tag, by in troop.role.bonus.items()]
        return element("config", values, [element("damageMultipliers", {}, bonuses)] if bonuses else [], displayName=name,
                       preferredTargetDesc=troop.role.favourite, damageBonusDesc=troop.role.strength,
                       weaknessDesc=troop.role.weakness)

    def troop(self, name, troop):
        levels = [self.troop_level(troop, number, age, title) for number, (age, _, title) in enumerate(troop.levels, 1)]
        head = {"name": name, "type": HOMES[troop.home][0], "category": troop.category, "maxLevel": len(levels)}
        return element("troop", head, [element("desc", {"nation": "DEFAULT"}, text=troop.description)] + levels)

    def unit(self, name, troop):
        """The kind of entity, whose tags decide which bonuses the troop gets."""
        tags = f"troop {name} {HOMES[troop.home][1]} {troop.tags} static_flavor_text".split()
        parts = [element("component", {"type": "IsoBody", "x": 0.5, "y": 0.5, "z": 1, "speed": troop.speed}),
                 element("component", {"type": "Tag"}, [element("tags", {}, [element("tag", {"value": tag}) for tag in tags])])]
        return element("entity", {"id": name}, [element("components", {}, parts)], displayName=troop.levels[0][2])

    def tactic(self, name, tactic):
        levels = []
        for number, age in enumerate(self.tactic_ages(tactic), 1):
            values = {"level": number, "buildCostKey": "GOLD", "buildCostAmount": self.upkeep(age, 10 * tactic.room, "GOLD"),
                      "buildTime": 600 * tactic.room}
            if number > 1:
                values |= {"upgradeCostKey": "FOOD", "upgradeCostAmount": self.price(age, 0.8, "FOOD"),
                           "upgradeTime": self.seconds(age, 0.5), "xp": self.xp(age)}
            effect = element("effect", tactic.effect(number, self.strength(age, SOLDIER_HEALTH)))
            levels.append(element("config", values, [effect]))
        display = element("display", {"radius": tactic.radius, "canTargetLocation": int(tactic.radius > 1)})
        return element("spell", {"name": name, "popValue": tactic.room, "cooldown": 1} | tactic.more, [display] + levels,
                       displayName=tactic.name, description=tactic.description, damageBonusDesc=tactic.strength,
                       weaknessDesc=tactic.weakness)

    def chapter(self, name, tech, number):
        library = tech.library + number - 1
        age = self.economy.age_of(self.economy.KINDS["library"], library)
        needs = {"LEVEL": library, "TECH": tech_id(name, number - 1) if number > 1 else tech.after}
        needs = [element("requirement", {"type": kind, "value": value}) for kind, value in needs.items() if value]
        parts = [element("requirements", {}, needs), deltas("persistentCostDeltas", {tech.pays: self.price(age, 0.6, tech.pays)}),
                 deltas("nonPersistentPlayerDeltas", {"XP": self.xp(age), tech.stat: tech.amount})]
        head = {"id": tech_id(name, number), "time": self.seconds(age, 0.5) // 60, "troopType": tech.troop}
        return element("tech", head, parts, displayName=tech.name, description=tech.description, flavorText=tech.lore)

    def add_unlocks(self, levels):
        """To the levels of the buildings, by kind. MAX_LEVEL_ allows one more level, UNLOCK_ the first."""
        def allow(building, name, ages, first_counts=True):
            level_in = lambda age: levels[building][self.economy.KINDS[building].cap(age)]
            level_in(ages[0]).item["UNLOCK_" + name.upper()] = 1
            for age in ages if first_counts else ages[1:]:
                level_in(age).player["MAX_LEVEL_" + name.upper()] = 1

        for name, troop in TROOPS.items():
            ages = [level[0] for level in troop.levels]
            if HOMES[troop.home][0] == "troop":
                # Levels are counted in the armory. The first stands before it is built, or it would be announced twice.
                levels["armory"][0].player["MAX_LEVEL_" + name.upper()] = 1
            if troop.home == "barracks":
                allow("armory", name, ages, first_counts=False)
            elif troop.home != "mercenary_camp":
                allow(troop.home, name, ages)
        for name, tactic in TACTICS.items():
            allow("spell_factory", name, self.tactic_ages(tactic))
        for building, (stat, first, further) in ROOM.items():
            for number, level in enumerate(levels[building][1:], 1):
                level.player["MAX_" + stat] = first if number == 1 else further

    def helpers(self):
        """What the buildings train and research: their elements, by kind."""
        listed = lambda entry, names: [element(entry, {"type": name}) for name in names]
        helpers = {home: element("troopFactoryHelper", {"capStat": "AIR_TROOPS" if home == "air_barracks" else "TROOPS"},
                                 listed("troop", troops_of(home))) for home in HOMES if home != "mercenary_camp"}
        helpers["spell_factory"] = element("spellFactoryHelper", {}, listed("spell", TACTICS))
        researched = (listed("troop", troops_of("barracks")) + listed("spell", TACTICS) + listed("general", troops_of("fort"))
                      + listed("factory", troops_of("oil_barracks")) + listed("aircraft", troops_of("air_barracks")))
        helpers["armory"] = element("armoryHelper", {"secondSlotCost": 1500, "secondSlotCostType": "GEMS"}, researched)
        return helpers

    def write_helpers(self):
        for kind, helper in self.helpers().items():
            path, name = self.economy.ENTITIES / f"{kind}.xml", re.match(r"<(\w+)", helper)[1]
            text = re.sub(rf" *<{name}\b.*?</{name}>\n", "", path.read_text(), flags=re.S)
            place = text.index("      <upgradeHelper>")
            path.write_text(text[:place] + textwrap.indent(helper, " " * 6) + "\n" + text[place:])

    def write(self):
        chapters = [(name, tech, number) for name, tech in TECHS.items() for number in range(1, CHAPTERS + 1)]
        pictures = {key: picture for name, troop in TROOPS.items() for key, picture in picture_ids(name, troop).items()}
        pictures |= {name: name for name in TACTICS} | {tech_id(name, number): name for name, _, number in chapters}
        files = {
            "troops": [self.troop(*entry) for entry in TROOPS.items()],
            "units": [self.unit(*entry) for entry in TROOPS.items()],
            "lore": [element("text", {"id": name}, value=troop.lore) for name, troop in TROOPS.items()],
            "tactics": [self.tactic(*entry) for entry in TACTICS.items()],
            "techs": [self.chapter(*chapter) for chapter in chapters],
            "pictures": [element("image", {"id": key, "collection": "portraits", "spriteName": "portrait_" + picture})
                         for key, picture in pictures.items()],
        }
        for name, entries in files.items():
            text = "<!-- Written by tools/balance/balance.py: change roster.py or army.py there. -->\n"
            (FOLDER / f"{name}.xml").write_text(text + element("parentContainer", {}, entries) + "\n")
        self.write_helpers()
