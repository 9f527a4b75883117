#!/usr/bin/env python3
"""Writes what the levels of the sample game cost, take and give: the upgradeHelper of each kind in
data/config/entities, and in the market the prices that rise with each copy. The tables below say how kinds compare; prices and times follow from how long an age is to last.
army.py adds troops, tactics and technologies, defences.py weapons, defenders and traps.

    tools/balance/balance.py          writes the levels
    tools/balance/balance.py --play   plays the first age as a diligent player would, and says when the second begins
"""
import functools
import re
import sys
from dataclasses import dataclass, field
from pathlib import Path

sys.dont_write_bytecode = sys.pycache_prefix is None  # not beside the sources
import defences
import event_buildings
from army import Army
from training import add_training
import goods
import laws
import land
import war
import wonders
from xmlwriting import setting_table

ENTITIES = Path(__file__).resolve().parents[2] / "data/config/entities"
MARKET = ENTITIES.parent / "market.xml"
FRUIT_TREES = [40, 60, 90, 130, 180, 250]  # one more of them each time; a new city has five
TREE_AGES = range(3, 8)  # each allows one more
AGES = 16
HOURS_OF_AGE = [0.25, 3, 14, 36, 60, 90, 130, 170, 220, 270, 330, 390, 460, 530, 610, 700]
PLAYER_LEVEL_OF_AGE = setting_table("ageLevelReqs")
HARVEST_SHARE = 0.6  # of what generators could make, that is really collected
GENERATED = [2400 * 1.25**i for i in range(AGES)]  # by a level, in an hour
HOURS_TO_FILL = [0.15, 0.3, 0.7, 1.5, 2.5, 4, 5.5, 7, 8.5, 10]  # a generator, by its level
TOLL_HOURS = 8  # until the roads hold no more
OIL_WORTH = 50  # gold for one oil


@dataclass
class Kind:
    age: int  # that brings it
    counts: list  # how many, from that age on; the last one holds for the rest
    cost: float = 1  # compared with others
    time: float = 1
    xp: float = 1
    citizens: int = 1
    pays: str = "GOLD"
    early: int = 0  # levels that it is ahead of the ages
    levels: int = AGES
    level_ages: tuple = ()  # where not every age brings a level: those that do
    stores: str = ""
    makes: str = ""
    instant: bool = False
    together: bool = False  # all copies have one level, which is bought once
    first: tuple = ()  # price and seconds of the first level, where a new player needs them
    second: tuple = ()
    helps: dict = field(default_factory=dict)  # percent for the whole city, by each level; its description says so
    extra: bool = False  # comes on top of what the prices and times of an age are worked out from

    def count(self, age):
        return self.counts[min(age - self.age, len(self.counts) - 1)] if age >= self.age else 0

    def cap(self, age):
        if self.level_ages:
            return sum(first <= age for first in self.level_ages)
        return min(age - self.age + 1 + self.early, self.levels) if age >= self.age else 0


# fmt: off
KINDS = {
    "house":          Kind(1, [5, 7, 9, 11, 13, 15, 17, 19, 21, 23, 25, 27, 29, 31, 33, 35], .6, .4, 1.6, citizens=0, levels=1, pays="FOOD", first=(60, 10)),
    "caravan":        Kind(1, [3, 4, 4, 5, 5, 6, 6, 7, 7, 8], .8, .6, 1, pays="FOOD", early=1, makes="GOLD", first=(90, 15), second=(160, 45)),
    "food_mine":      Kind(1, [3, 4, 4, 5, 5, 6, 6, 7, 7, 8], .8, .6, 1, early=1, makes="FOOD", first=(90, 15), second=(160, 45)),
    "gold_mine":      Kind(1, [1, 1, 2, 2, 2, 3, 3, 3, 4], 1, .8, 1.2, pays="FOOD", early=1, stores="GOLD", citizens=2, first=(150, 20), second=(220, 75)),
    "food_storage":   Kind(1, [1, 1, 2, 2, 2, 3, 3, 3, 4], 1, .8, 1.2, early=1, stores="FOOD", citizens=2, first=(150, 20), second=(220, 75)),
    "barracks":       Kind(1, [1, 2, 2, 3, 3, 4, 4, 5], 1.3, 1, 1.5, pays="FOOD", citizens=2, first=(200, 30)),
    "tower_troop":    Kind(1, [1, 2, 3, 3, 4, 4, 5, 5, 6], 1.1, 1, 1.2, citizens=2, first=(180, 30)),
    "wall":           Kind(1, [20, 50, 75, 100, 125, 150, 175, 200, 225, 250], .03, 0, .01, citizens=0, instant=True, first=(8, 0)),
    "gate_base":      Kind(1, [1, 2, 3, 4, 5, 6, 7, 8], .1, 0, .05, citizens=0, instant=True, first=(20, 0)),
    "road":           Kind(1, [60, 90, 120, 150, 180, 210, 240, 270, 300], 2, 1, 0, level_ages=(1, 2, 5, 8, 11, 14), together=True, first=(5, 0)),
    "alliance_gate":  Kind(1, [1], 1, 1, 1, citizens=2),
    "temple":         Kind(2, [1], 1.5, 1.2, 1.5, citizens=2, helps={"HUNTING_AND_GATHERING_BONUS": 3}),
    "stronghold":     Kind(2, [1], 1.4, 1.2, 1.5, pays="FOOD", citizens=2),
    "armory":         Kind(3, [1], 1.6, 1.3, 1.5, pays="FOOD", citizens=2),
    "mercenary_camp": Kind(3, [1], 1.2, 1, 1.2, pays="FOOD", citizens=2),
    "fort":           Kind(4, [1], 2, 1.6, 2, citizens=3),
    "library":        Kind(4, [1], 1.8, 1.4, 2, citizens=3, helps={"TECH_UPGRADE_COST_REDUCTION": 1, "TECH_AGE_COST_REDUCTION": 1}),
    "spell_factory":  Kind(5, [1], 1.5, 1.2, 1.5, citizens=2),
    "embassy":        Kind(5, [1], 1.4, 1.2, 1.5, citizens=2, helps={"HARVEST_FOOD_BONUS": 2}),
    "university":     Kind(6, [1], 1.8, 1.5, 2, citizens=3, helps={"UPGRADE_BONUS": 1}),
    "museum":         Kind(7, [1], 1.6, 1.4, 2, citizens=3, helps={"HARVEST_GOLD_BONUS": 2}),
    "oil_mine":       Kind(9, [2, 3, 3, 4, 4, 5], 1, .8, 1, early=1, makes="OIL"),
    "oil_storage":    Kind(9, [1, 1, 2, 2, 3], 1, .8, 1.2, pays="FOOD", early=1, stores="OIL", citizens=2),
    "oil_barracks":   Kind(9, [1, 2, 2, 3], 1.6, 1.2, 1.5, pays="OIL", citizens=3),
    "command_post":   Kind(8, [1], 1.4, 1.2, 1.5, citizens=2),
    "air_barracks":   Kind(10, [1, 1, 2, 2, 3], 1.7, 1.3, 1.5, pays="OIL", citizens=3),
    "tower_air":      Kind(10, [1, 2, 3, 3, 4], 1.2, 1, 1.2, pays="OIL", citizens=2),
    "tower_silo":     Kind(10, [1], 2, 1.6, 2, pays="OIL", citizens=3),
}
# fmt: on
KINDS |= defences.kinds(Kind)
TOWN_HALL_COST, TOWN_HALL_TIME = 7, 3  # compared with a plain building of the age that it ends
SECOND_AGE = (700, 120)  # food, seconds
DOCK_LEVELS = (3, 5)  # the ages that bring one
HALL_SHARE = 0.4  # of the room for gold and food
NEARBY = 8  # cells from a mill or market in which trees and mines can bring more
REDUCED = ("archive", "library", "temple")  # upgrades cost a fifth less, and show the usual price beside it
START = {"house": 3, "food_mine": 1, "food_storage": 1, "gold_mine": 1, "alliance_gate": 1}  # data/maps/startingmap.txt


def nice(value):
    """Rounds to two significant digits."""
    value = max(1, round(value))
    step = 10 ** max(0, len(str(value)) - 2)
    return round(value / step) * step


def nice_time(seconds):
    """Rounds to two digits in the unit that players read: seconds, minutes from two on, hours from ten on."""
    unit = 3600 if seconds >= 36000 else 60 if seconds >= 120 else 1
    return nice(seconds / unit) * unit


def total_xp(player_level):
    n = player_level - 1
    return 100 * n + 105 * n * (n - 1) // 2


def new_levels(kind, age):
    """How many levels of all its copies an age brings."""
    if kind.together:
        return kind.cap(age) - kind.cap(age - 1)
    return kind.count(age) * kind.cap(age) - kind.count(age - 1) * kind.cap(age - 1)


def share(age, weight):
    return max(sum(new_levels(kind, age) * weight(kind) for kind in KINDS.values() if not kind.extra), 1)


def income(age, resource):
    """Gold or food in an hour."""
    return sum(kind.count(age) * GENERATED[kind.cap(age) - 1] for kind in KINDS.values() if kind.makes == resource)


def steady(growth):
    """Limits the growth from age to age, so that an age with little to build isn't dearer than its neighbors."""
    def wrap(unit):
        @functools.cache
        def limited(age):
            return unit(age) if age < 3 else min(unit(age), limited(age - 1) * growth)
        return limited
    return wrap


@steady(2.6)
def unit_cost(age):
    spent = (income(age, "GOLD") + income(age, "FOOD")) * HOURS_OF_AGE[age - 1] * HARVEST_SHARE
    return spent / (share(age, lambda kind: kind.cost) + TOWN_HALL_COST)


@steady(1.65)
def unit_seconds(age):
    at_once = KINDS["house"].count(age) * 2 / 2.5  # jobs that the citizens can do side by side
    return 3600 * HOURS_OF_AGE[age - 1] * 0.5 * at_once / share(age, lambda kind: kind.time)


def unit_xp(age):
    needed = total_xp(PLAYER_LEVEL_OF_AGE[age]) - total_xp(PLAYER_LEVEL_OF_AGE[age - 1]) if age < AGES else 200000
    return (1.12 if age == 1 else 1.6) * needed / share(age, lambda kind: kind.xp)


def age_of(kind, level):
    return next((age for age in range(1, AGES + 1) if kind.cap(age) >= level), AGES)


@dataclass
class Level:
    price: int = 0
    pays: str = "GOLD"
    seconds: int = 0
    citizens: int = 0
    xp: int = 0
    player: dict = field(default_factory=dict)
    item: dict = field(default_factory=dict)
    usual_price: int = 0  # while the price is reduced


def storage_room(age):
    """The room for one resource in all storages: enough for the town hall's next age, and some more."""
    return max(2000 * 1.5 ** (age - 1), age_up_price(age) * 1.5)


def age_up_price(age):
    return SECOND_AGE[0] if age == 1 else nice(unit_cost(age) * TOWN_HALL_COST)


def levels_of(name, kind):
    levels = [Level()]
    given = {}
    for number in range(1, kind.levels + 1):
        age = age_of(kind, number)
        if number > kind.cap(AGES):
            break
        fixed = (kind.first, kind.second, ())[min(number, 3) - 1]
        price = fixed[0] if fixed else nice(unit_cost(age) * kind.cost / (OIL_WORTH if kind.pays == "OIL" else 1))
        seconds = fixed[1] if fixed else 0 if kind.instant else nice_time(unit_seconds(age) * kind.time)
        if number > 1 and not fixed:
            price = max(price, nice(levels[-1].price * 1.3))
            seconds = 0 if kind.instant else max(seconds, nice_time(levels[-1].seconds * 1.2))
        level = Level(price, kind.pays, seconds, kind.citizens if seconds else 0, nice(unit_xp(age) * kind.xp) if kind.xp else 0, dict(kind.helps))
        worth = OIL_WORTH if "OIL" in (kind.makes, kind.stores) else 1
        totals = {}
        if kind.makes:
            step = min(number + kind.age - 1, AGES)  # the first level of a later age fits into that age
            rate = GENERATED[step - 1] / worth
            hours = HOURS_TO_FILL[min(step, len(HOURS_TO_FILL)) - 1]
            totals = {"MAX_GOLD_RATE": nice(rate), "MAX_" + kind.makes: nice(rate * hours)}
        if kind.stores:
            hall = HALL_SHARE if kind.stores != "OIL" else 0
            part = 1 if number == kind.cap(age) else 0.75  # each level of an age adds some
            totals = {"MAX_" + kind.stores: nice(storage_room(age) * (1 - hall) * part / kind.count(age) / worth)}
        if name == "road":
            toll = 4 * 2 ** (number - 1)
            totals = {"MAX_GOLD_RATE": toll, "MAX_TOLL_GOLD": toll * TOLL_HOURS}
        if name == "museum":
            rate = 8 + 2 * number  # fragments
            totals = {"MAX_GOLD_RATE": rate, "MAX_MUSEUM_FRAGMENT": rate * 20}
        for stat, total in totals.items():
            total = max(total, nice(given.get(stat, 0) * 1.15))  # no level without a gain
            level.item[stat] = total - given.get(stat, 0)
            given[stat] = total
        levels.append(level)
    return levels


def town_hall_levels():
    levels = [Level()]
    room = 0
    for age in range(1, AGES + 1):
        if age == 1:
            level = Level(0, "FOOD", 0, 0, 0)
        else:
            seconds = SECOND_AGE[1] if age == 2 else nice_time(unit_seconds(age - 1) * TOWN_HALL_TIME)
            level = Level(age_up_price(age - 1), "FOOD" if age % 2 == 0 else "GOLD", seconds, min(2 + age, 10),
                          nice(unit_xp(age) * 2))
        for name, kind in KINDS.items():
            more, higher = kind.count(age) - kind.count(age - 1), kind.cap(age) - kind.cap(age - 1)
            if more:
                level.player["MAX_" + name] = more
            if higher:
                level.player["MAX_LEVEL_" + name.upper()] = higher
        if age < AGES:
            level.player["MAX_LEVEL_TOWN_HALL"] = 2 if age == 1 else 1
        if age in DOCK_LEVELS:
            level.player["MAX_LEVEL_LEAGUEDOCK"] = 1
        if age == KINDS["oil_mine"].age:
            level.player["STAT_SHOULD_SHOW_OIL"] = 1
        if age in TREE_AGES:
            level.player["MAX_fruit_tree"] = 1
        if age == 1:
            level.player["MAX_fruit_tree"] = len(FRUIT_TREES)
            level.player["treaty_loot"] = 1800  # seconds of hidden peace after a raid that won no star
        total = max(nice(storage_room(age) * HALL_SHARE), room)
        level.item = {"MAX_GOLD": total - room, "MAX_FOOD": total - room}
        room = total
        levels.append(level)
    return levels


def write_list(name, changes, usual_price=0):
    changes = {stat: amount for stat, amount in changes.items() if amount}
    if not changes:
        return ""
    usual = f' originalAmount="{usual_price}"' if usual_price else ""
    deltas = "".join(f'\n            <delta name="{stat}" amount="{amount}"{usual} />' for stat, amount in changes.items())
    return f"\n          <{name}>{deltas}\n          </{name}>"


def write_levels(levels):
    text = "      <upgradeHelper>\n"
    for number, level in enumerate(levels):
        body = write_list("persistentCostDeltas", {level.pays: level.price}, level.usual_price)
        body += write_list("nonPersistentPlayerDeltas", {"XP": level.xp} | level.player)
        body += write_list("nonPersistentItemDeltas", level.item)
        minutes = f"{-(-level.seconds * 100 // 60) / 100:g}"
        head = f'        <upgrade level="{number}" time="{minutes}" numCitizens="{level.citizens}"'
        text += head + (f">{body}\n        </upgrade>\n" if body else " />\n")
    return text + "      </upgradeHelper>\n"


def write_ramp(name, prices, pays, seconds=()):
    """In the market: what the first, second, third … copy costs; the last entry holds for all that follow."""
    costs = "".join(f'\n      <cost costType="{pays}" costAmount="{price}" />' for price in prices)
    times = "".join(f'\n      <time amount="{time}" />' for time in seconds)
    text = f"\n    <rampingCosts>{costs}\n    </rampingCosts>"
    text += f"\n    <rampingTimes>{times}\n    </rampingTimes>" if times else ""
    market = MARKET.read_text()
    entries = re.compile(rf'(<marketItem name="{name}"[^>]*[^/])>.*?(\n  </marketItem>)', re.S)
    MARKET.write_text(entries.sub(lambda entry: entry[1] + ">" + text + entry[2], market))


def write_market():
    house = KINDS["house"]
    ages = [next(age for age in range(1, AGES + 1) if house.count(age) > copy) for copy in range(house.count(AGES))]
    prices = [house.first[0] if age == 1 else nice(unit_cost(age) * house.cost) for age in ages]
    seconds = [house.first[1] if age == 1 else nice_time(unit_seconds(age) * house.time) for age in ages]
    write_ramp("house", prices, house.pays, seconds)
    write_ramp("road", KINDS["road"].first[:1], KINDS["road"].pays)
    write_ramp("fruit_tree", FRUIT_TREES + [nice(unit_cost(age) * 0.1) for age in TREE_AGES], "GOLD")


def add_health(name, levels, text):
    """Each level makes a building as strong as one of its age."""
    health = [int(amount) for amount in re.findall(r'<maxHealth amount="(\d+)" />', text)]
    if name in ("road", "house"):  # they have their own rules
        return
    for level, amount, before in zip(levels[1:], health, [0] + health):
        level.item["MAX_HEALTH"] = amount - before


def write(name, levels):
    path = ENTITIES / f"{name}.xml"
    text = re.sub(r" *<upgradeHelper>.*?</upgradeHelper>\n", "", path.read_text(), flags=re.S)
    add_health(name, levels, text)
    place = text.rindex("    </component>")
    path.write_text(text[:place] + write_levels(levels) + text[place:])


def play(all_levels):
    """Simulates a player who collects every half minute and always builds what can be paid."""
    stock = {"GOLD": 500.0, "FOOD": 500.0}
    built = {name: [1] * count for name, count in START.items()}
    jobs, citizens, log = [], 2 * START["house"], []
    xp = sum(all_levels[name][1].xp * count for name, count in START.items())
    for second in range(0, 3600):
        for job in [job for job in jobs if job[0] <= second]:
            jobs.remove(job)
            _, name, index, level = job
            citizens += level.citizens + (2 if name == "house" else 0)
            xp += level.xp
            if name == "town_hall":
                return second, xp, log
            built[name][index] += 1
        if second % 30 == 0:
            for name, kind in KINDS.items():
                for number in built.get(name, []) if kind.makes else []:
                    stock[kind.makes] += GENERATED[max(number, 1) - 1] / 120 if number else 0
            stock = {resource: min(amount, 2000) for resource, amount in stock.items()}
        if second % 5:
            continue
        busy = {(job[1], job[2]) for job in jobs}
        hall = all_levels["town_hall"][2]
        choices = []
        if xp >= total_xp(PLAYER_LEVEL_OF_AGE[1]):
            choices = [("town_hall", 0, hall)]
        else:
            for name, kind in KINDS.items():
                if kind.instant or name in ("road", "alliance_gate"):
                    continue
                pieces = built.setdefault(name, [])
                if len(pieces) < kind.count(1):
                    choices.append((name, len(pieces), all_levels[name][1]))
                choices += [(name, i, all_levels[name][number + 1]) for i, number in enumerate(pieces)
                            if number < kind.cap(1) and (name, i) not in busy]
        for name, index, level in sorted(choices, key=lambda choice: choice[2].price):
            if stock[level.pays] >= level.price and citizens >= level.citizens:
                stock[level.pays] -= level.price
                citizens -= level.citizens
                if name != "town_hall" and index == len(built[name]):
                    built[name].append(0)
                jobs.append((second + level.seconds, name, index, level))
                log.append(f"{second // 60}:{second % 60:02} {name} {xp} xp, {stock['GOLD']:.0f} gold, {stock['FOOD']:.0f} food")
                break
    return None, xp, log


def main():
    all_levels = {name: levels_of(name, kind) for name, kind in KINDS.items()} | {"town_hall": town_hall_levels()}
    if "--play" in sys.argv:
        second, xp, log = play(all_levels)
        print("\n".join(log))
        print(f"the second age begins after {second / 60:.1f} minutes, with {xp} xp" if second else "never")
        return
    for store in ("food_storage", "gold_mine"):
        all_levels[store][1].item["RANGE"] = NEARBY
    army = Army(sys.modules[__name__])
    defence = defences.Defences(sys.modules[__name__], army)
    defence.add_stats(all_levels)
    defence.write_kinds()
    defence.write()
    army.add_unlocks(all_levels)
    add_training(all_levels, KINDS)
    goods.add_levels(sys.modules[__name__], all_levels)
    laws.add_levels(sys.modules[__name__], all_levels)
    wonders.add_levels(all_levels)
    war.add_levels(sys.modules[__name__], all_levels)
    for name in REDUCED:
        for level in all_levels[name][2:]:
            level.price, level.usual_price = nice(level.price * 0.8), level.price
    for name, levels in all_levels.items():
        write(name, levels)
    army.write()
    goods.write(sys.modules[__name__])
    laws.write(sys.modules[__name__])
    land.write(sys.modules[__name__])
    war.write(sys.modules[__name__])
    wonders.write(sys.modules[__name__])
    event_buildings.write(sys.modules[__name__])
    write_market()


if __name__ == "__main__":
    main()
