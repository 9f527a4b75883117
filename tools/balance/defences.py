"""The defending side's part of balance.py: writes the buildings, traps and defenders of arsenal.py, with numbers that
fit their ages. Kinds that have a file of their own only get their weapons and defenders from here."""
import re
import textwrap
import xml.etree.ElementTree as xml
from pathlib import Path

import arsenal
import looks
from army import GROWTH, SOLDIER_DAMAGE, SOLDIER_HEALTH, element
from arsenal import BASTION, BUILDINGS, DEFENDERS, GENERALS, GUARDS, GUNS, SPAWNERS, TRAPS
from roster import TROOPS

DATA = Path(__file__).resolve().parents[2] / "data"
FOLDER = DATA / "config/defences"
NOTICE = "<!-- Written by tools/balance/balance.py: change arsenal.py or defences.py there. -->\n"
AGES_PER_TRAP_LEVEL = 2
REARM_PLACES = 2  # rearming a trap costs as much as training so many soldiers
LAST_STAND_DAMAGE = 25  # percent of their health that defenders from a destroyed building have lost
HEIGHT_OF_ART = 1.135  # in the game's cells, of one cell of data/art
BUILT = BUILDINGS | {"bastion": BASTION} | {name: trap.built for name, trap in TRAPS.items()}
OWN_HELPERS = ("cannonHelper doDamageAoEHelper rotatingShooterHelper garrisonedHelper threatHelper coordinateDamageHelper "
               "defenderFactoryHelper partisanHelper donatedDefendersHelper reinforcementHelper").split()


def kinds(Kind):
    """Makes the entries for the table of balance.py. They are extras: they don't change the prices of other kinds."""
    def kind(name, built):
        if name in TRAPS:
            return Kind(built.age, built.counts, built.cost, .1, .2, level_ages=tuple(range(built.age, 17, AGES_PER_TRAP_LEVEL)), extra=True)
        return Kind(built.age, built.counts, built.cost, min(built.cost, 1), built.cost, citizens=2, pays=built.pays, extra=True)
    return {name: kind(name, built) for name, built in BUILT.items()}


def in_age(table, age, before=0):
    """Returns the entry for an age from a table whose keys are the first ages of the entries."""
    return next((table[first] for first in sorted(table, reverse=True) if first <= age), before)


def component(kind, attributes={}, children=()):
    return element("component", {"type": kind} | attributes, children)


def tag_component(tags):
    return component("Tag", {}, [element("tags", {}, [element("tag", {"value": tag}) for tag in dict.fromkeys(tags.split())])])


def troop_level_in(troop, age):
    """The level that a troop of the roster has in an age."""
    return max(1, sum(level[0] <= age for level in TROOPS[troop].levels))


def figure_path(defender, level):
    """The path by which the game asks for a defender's figure: src/presentation/sprites/ConfigMgrDefenders.cpp"""
    tanks = "9m_cavalry_2 10m_cavalry 11m_cavalry 12m_cavalry 13m_cavalry 14m_calvary"
    guns = ("7m_machinegun 7m_machinegun/animation2 8m_machinegun 9m_machinegun 9m_machinegun/animation2 10m_machinegun_2 "
            "12m_machinegun 12m_machinegun_2 13m_machinegunner")
    by_level = {"defender_soldier": [f"{n}m_soldier" for n in range(1, 17)], "defender_machinegun": guns.split(),
                "defender_cavalry": [f"{n}m_cavalry" for n in range(3, 10)] + tanks.split()}
    one_look = {"defender_archer": "3m_ranged", "defender_md_500_defender": "event_m500", "defender_interceptor": "gci_interceptor"}
    folder = one_look.get(defender) or by_level[defender][level - 1]
    return f"Units/{folder}" if "/" in folder else f"Units/{folder}/animation"


class Defences:
    def __init__(self, economy, army):
        self.economy, self.army = economy, army  # the module balance, and its Army
        self.art = {building.get("id"): building for building in xml.parse(DATA / "art/buildings.xml").getroot()}
        self.rise = [float(age.get("rise")) for age in xml.parse(DATA / "art/ages.xml").getroot()]
        self.images = {}  # those that the displays name: atlas by picture

    def ages(self, name):
        """The age of each level of a kind, from the first."""
        if name == "town_hall":
            return list(range(1, self.economy.AGES + 1))
        kind = self.economy.KINDS[name]
        return [self.economy.age_of(kind, level) for level in range(1, kind.cap(self.economy.AGES) + 1)]

    def soldier_health(self, age):
        return SOLDIER_HEALTH * GROWTH ** (age - 1)

    # --- what the levels give

    def stats(self, name, level, age):
        """All that a kind has at a level."""
        stats = {}
        if gun := GUNS.get(name):
            stats |= {"DAMAGE": self.army.strength(age, SOLDIER_DAMAGE * gun.dps * gun.period),
                      "ATTACK_SPEED": round(gun.period * 10), "RANGE": gun.range} | gun.stats
        if name == "fort":  # while a general is posted there
            stats["GENERAL_DAMAGE_BONUS"] = self.economy.nice(stats["DAMAGE"] / 4)
        if name in GUARDS | GENERALS:
            figures = sum(first <= age for *_, first in GUARDS.get(name, [])) + len(GENERALS.get(name, []))
            stats |= {"garrisoned_number": figures, "garrisoned_level": troop_level_in("archer", age)}
        if spawner := SPAWNERS.get(name):
            stats |= {"NUM_DEFENDERS": in_age(spawner.wave, age), "MAX_DEFENDERS": in_age(spawner.most, age),
                      spawner.defender + "_level": age - min(DEFENDERS[spawner.defender].looks) + 1}
        by_level = TRAPS[name].stats if name in TRAPS else arsenal.BASTION_STATS if name == "bastion" else {}
        stats |= {stat: amount(level, self.soldier_health(age)) for stat, amount in by_level.items()}
        if name in TRAPS:
            stats["REARM_AMOUNT"] = self.army.upkeep(age, REARM_PLACES, "FOOD")
        return stats

    def add_stats(self, levels):
        for name in dict.fromkeys([*GUNS, *SPAWNERS, *BUILT]):
            before = {}
            for number, age in enumerate(self.ages(name), 1):
                stats = self.stats(name, number, age)
                levels[name][number].item |= {stat: amount - before.get(stat, 0) for stat, amount in stats.items()}
                before = stats
        for name, gifts in arsenal.CITY_DEFENDERS.items():
            for number, age in enumerate(self.ages(name), 1):
                levels[name][number].player |= {stat: amounts[age] for stat, amounts in gifts.items() if age in amounts}
        levels["town_hall"][arsenal.TOWN_HALL_ARMED_AGE].player["STAT_TOWN_HALL_ARMED"] = 1

    # --- helpers

    def z_on(self, height, age):
        """The game's z of what stands on a part of a building's picture: up is negative."""
        return round(-height * self.rise[age - 1] * HEIGHT_OF_ART, 2)

    def picture_of(self, name):
        return BUILT[name].picture if name in BUILT else name

    def gun_helpers(self, name, gun):
        ages = self.ages(name)
        first_levels = {in_age(gun.shots, age, ""): level for level, age in reversed(list(enumerate(ages, 1)))}
        shots = [element("projectile", {"level": level, "name": shot}) for shot, level in reversed(first_levels.items()) if shot]
        values = {"targetType": gun.targets} | gun.more
        if gun.helper == "cannonHelper":
            values |= {"matchRotatingShooterOffset": 1} if gun.turrets else {"sourceOffsetZ": -gun.height or ""}
        if name == "tower_silo":
            shots.append(element("projectile2", {"level": 1, "name": "silo_missile_drop"}))
        yield element(gun.helper, values, shots)
        if gun.turrets:
            height = float(self.art[self.picture_of(name)][0].get("height"))
            yield element("rotatingShooterHelper", {}, [
                element("display", {"path": "turrets", "animation": in_age(gun.turrets, age) + "_{0}", "sourceOffsetZ": self.z_on(height, age)})
                for age in ages])

    def garrison_levels(self, name, generals):
        def places(age):
            figures = [("garrisoned_archer", *place) for *place, first in GUARDS.get(name, []) if first <= age]
            figures += [("general", *place) for place in GENERALS.get(name, [])[:generals]]
            return [element("placement", {"defenderType": kind, "xOffset": x, "yOffset": y, "zOffset": self.z_on(height, age)})
                    for kind, x, y, height in figures]
        lists = {"\n".join(places(age)): level for level, age in reversed(list(enumerate(self.ages(name), 1)))}
        return [element("level", {"level": level, "numGenerals": generals if generals > 1 else ""}, [text])
                for text, level in reversed(lists.items())]

    def garrison_helper(self, name):
        most = max(1, len(GENERALS.get(name, [])))
        return element("garrisonedHelper", {}, [level for generals in range(1, most + 1) for level in self.garrison_levels(name, generals)])

    def helpers(self, name):
        """The elements by which a kind defends itself."""
        last_stand = element("partisanHelper", {"useUnspawnedDefenders": 1, "startingDamagePercent": LAST_STAND_DAMAGE})
        if name in GUNS:
            yield from self.gun_helpers(name, GUNS[name])
        if name in GUARDS | GENERALS:
            yield self.garrison_helper(name)
        if spawner := SPAWNERS.get(name):
            yield element("defenderFactoryHelper", {
                "defenderType": spawner.defender, "continuous": int(bool(spawner.most)), "initialDelay": spawner.delay,
                "spawnInterval": spawner.interval if spawner.most else "", "aggroRange": spawner.range, "targetType": "ground_and_hover_units"})
            if name in BUILDINGS:
                yield last_stand
        if name == "tower_silo":
            yield element("threatHelper", arsenal.SILO_THRESHOLDS, [
                element("threatType", {"type": tag, "source": source, "multiplier": times, "flat": 10 if source == "max" else ""},
                        [element("exclude", {"type": other}) for other in others.split()]) for tag, source, times, others in arsenal.THREATS])
            yield element("coordinateDamageHelper", {"gridSize": 4})
        if name == "town_hall":
            yield element("defenderFactoryHelper", {"defenderType": "defender_soldier", "initialDelay": 5, "aggroRange": 5})
            yield element("reinforcementHelper", {})
            yield last_stand
        if name in ("town_hall", "stronghold"):
            yield element("donatedDefendersHelper", {"initialDelay": 2, "aggroRange": 5})
        if name == "food_mine":
            yield element("partisanHelper", {"defenderSource": "PARTISAN_DEFENDERS", "startingDamagePercent": LAST_STAND_DAMAGE},
                          [element("defender", {"type": "defender_soldier"})])

    def own_helpers(self, name):
        """The further elements of kinds whose whole files are written here."""
        if trap := TRAPS.get(name):
            effects = [element("particle", {"level": level, "name": trap.effect}) for level in range(1, len(self.ages(name)) + 1)]
            alerts = [element("building", {"tag": kind, "amount": amount}) for kind, amount in trap.alerts.items()]
            yield element("tkUIScaleHelper", {"info": 2.5})  # so that windows show it large enough
            yield element("trapHelper", trap.more, [element("particles", {}, effects)] * bool(trap.effect)
                          + [element("defenderSpawners", {}, alerts)] * bool(alerts))
        else:
            yield element("healthBarHelper", {})
        if name == "bastion":
            yield from (element("bastionHelper", {}), element("rotatableHelper", {}), element("groupHelper", {}, [
                element("entity", {"id": "bastion_wall", "positionX": x, "positionY": y, "groupId": f"level_{level}_{facing}"})
                for level in range(1, len(self.ages(name)) + 1) for facing, cells in arsenal.BASTION_WALLS.items() for x, y in cells]))
        if name == "general_defender":
            yield element("generalDefenderHelper", {"aggroRange": 6, "initialDelay": 3, "maxGenerals": 1})
            yield element("partisanHelper", {"useUnspawnedDefenders": 1, "useGeneralDefenderTitle": 1, "startingDamagePercent": LAST_STAND_DAMAGE})

    # --- displays

    def asset(self, state, picture, age, layer="OBJECT", suffix="", flip=False):
        first, last = map(int, self.art[picture].get("ages", "1 16").split())
        age = min(max(age, first), last)
        image = f"{picture}_{age:02}{suffix}"
        self.images[image] = "land" if first == last else f"buildings_{age:02}"
        return element("asset", {"state": state, "layer": layer, "assetName": image, "flipH": int(flip) or ""})

    def display(self, name, cells):
        picture, ages = self.picture_of(name), self.ages(name)
        site = lambda state, layer, stage: element("asset", {"state": state, "layer": layer, "assetName": f"construction_{cells}x{cells}_{stage}"})
        if cells == 1:  # the larger building sites are the city's
            self.images.update({f"construction_1x1_{stage}": "land" for stage in range(3)})
        layer = "OBJECT_SUB1" if name in TRAPS else "OBJECT"  # troops walk over traps
        assets = [self.asset("default", picture, ages[0], layer), site("level_0", "OBJECT", 0)]
        for number, age in enumerate(ages, 1):
            level = f"level_{number}"
            assets.append(self.asset(level, picture, age, layer))
            if name in TRAPS:
                assets += [self.asset(level + state, picture + state, age, layer) for state in ("_fire", "_sprung")]
            if name in GUNS and GUNS[name].turrets:
                assets += [self.asset(f"upgrade_{number}", picture, age), site(f"upgrade_{number}", "ADDON01", 2)]
            for facing in "nesw" if name == "bastion" else "":
                assets += [self.asset(f"{level}_{facing}", picture, age, flip=facing in "ns"),
                           self.asset(f"{level}_destroyed_{facing}", picture, 6, "OBJECT_SPLAT", "_damaged")]
            if name == "tower_silo":
                looks = {"idle": "closed", "hatch_closed": "closed", "warning": "warning", "active": "active"}
                assets += [self.asset(f"{level}_{state}", "silo_" + look, age, "OBJECT_OFFSET3") for state, look in looks.items()]
        assets += [site("construction", "ADDON01", 1), site("upgrade", "ADDON01", 2)]
        if name not in TRAPS:
            assets.append(self.asset("destroyed", picture, 6, "OBJECT_SPLAT", "_damaged"))
        return component("Display", {}, [element("assets", {}, assets)])

    # --- files

    def entity(self, name, built):
        role = "trap can_be_spy_highlighted" if name in TRAPS else "" if name == "bastion" else "building attackable"
        health = [element("maxHealth", {"amount": self.economy.nice(self.soldier_health(age) * built.health)}) for age in self.ages(name)]
        helpers = [element("descriptionHelper", {}, displayName=built.name, text=built.description), element("buildingHelper", {}, health),
                   *self.own_helpers(name), *self.helpers(name), element("draggablePlacementHelper", {})]
        parts = [component("IsoBody", {"x": built.cells, "y": built.cells, "z": 1 if name in TRAPS else 2}), self.display(name, built.cells),
                 tag_component(f"selectable moveable path_blocker {role} {name} {built.tags}"), component("EntityController", {}, helpers)]
        return element("entity", {"id": name}, [element("components", {}, parts)], displayName=built.name, displayNamePlural=built.plural)

    def write_kinds(self):
        """Writes the files of the kinds. balance.py adds their levels afterwards."""
        for name, built in BUILT.items():
            (self.economy.ENTITIES / f"{name}.xml").write_text(NOTICE + self.entity(name, built) + "\n")
        for name in dict.fromkeys([*GUNS, *SPAWNERS, "food_mine"]):
            if name not in BUILT:
                self.arm(name)

    def arm(self, name):
        path = self.economy.ENTITIES / f"{name}.xml"
        text = path.read_text()
        for helper in OWN_HELPERS:
            text = re.sub(rf" *<{helper}\b([^>]*/>|.*?</{helper}>)\n", "", text, flags=re.S)
        if name in ("tower_air", "tower_silo"):
            text = re.sub(r' *<component type="Display">.*?</component>', lambda _: textwrap.indent(self.display(name, 2), " " * 4), text, flags=re.S)
        place = text.index("      <healthBarHelper")
        path.write_text(text[:place] + textwrap.indent("\n".join(self.helpers(name)), " " * 6) + "\n" + text[place:])

    def defender_ages(self, defender):
        return list(enumerate(range(min(defender.looks), self.economy.AGES + 1), 1))

    def defender_troop(self, name, defender):
        def level(number, age):
            # The game asks for a guard's picture with the level after its own.
            shown = troop_level_in(defender.troop, age - (name == "defender_soldier")) if defender.troop else 1
            values = {"level": number, "displayLevel": shown, "appropriateAge": age,
                      "maxHealth": self.army.strength(age, SOLDIER_HEALTH * defender.health),
                      "damage": self.army.strength(age, SOLDIER_DAMAGE * defender.dps * defender.interval),
                      "attackSpeed": defender.interval, "attackRadius": defender.reach, "isMeleeUnit": int(defender.reach == 1),
                      "moveSpeed": defender.speed}
            return element("config", values | defender.more, displayName=in_age(defender.looks, age)[1])
        levels = [level(*entry) for entry in self.defender_ages(defender)]
        head = {"name": name, "type": "defender", "category": defender.category, "maxLevel": len(levels)}
        return element("troop", head, [element("desc", {"nation": "DEFAULT"}, text=defender.description)] + levels)

    def unit(self, name, tags, body, helpers=(), assets=(), **texts):
        display = {"northSouthAssets": 1} | ({"shadow": 1, "shadowAsset": "air_shadow"} if "flying" in tags.split() else {})
        parts = [component("IsoBody", body), component("Display", display, [element("assets", {}, assets)] * bool(assets)),
                 tag_component(f"{name} {tags}"), component("EntityController", {}, helpers)]
        return element("entity", {"id": name}, [element("components", {}, parts)], **texts)

    def bastion_wall(self):
        """It looks like the walls that it joins, and lies beneath the tower."""
        assets = re.findall(r"<asset .*?/>", (self.economy.ENTITIES / "wall.xml").read_text().replace('"OBJECT"', '"OBJECT_SPLAT"'))
        return self.unit("bastion_wall", "", {"x": 1, "y": 1, "z": 1}, [element("wallHelper", {})], assets)

    def decoy(self):
        """It has the levels of its trap."""
        levels, before = [self.economy.Level()], {}
        for number, age in enumerate(self.ages("trap_decoy"), 1):
            of_trap = self.stats("trap_decoy", number, age)
            stats = {"RANGE": arsenal.DECOY_RANGE, "DURATION": of_trap["DURATION"], "PULSE_RATE": of_trap["PULSE_RATE"],
                     "MAX_HEALTH": self.economy.nice(self.soldier_health(age) * BUILT["trap_decoy"].health)}
            levels.append(self.economy.Level(item={stat: amount - before.get(stat, 0) for stat, amount in stats.items()}))
            before = stats
        assets = [self.asset(state, "decoy", 1) for state in ["default"] + [f"level_{n}" for n in range(1, len(levels))]]
        helpers = [element(helper, {}) for helper in ("buildingHelper", "healthBarHelper", "decoyTrapHelper")]
        return self.unit("defender_decoy", "attackable", {"x": 1, "y": 1, "z": 1}, helpers + [textwrap.dedent(self.economy.write_levels(levels)).strip()],
                         assets + [self.asset("destroyed", "wall_rubble", 1, "OBJECT_SPLAT")], displayName=BUILT["trap_decoy"].name)

    def units(self):
        for name, defender in DEFENDERS.items():
            tags = f"defender {defender.tags} static_flavor_text" + " attackable" * (name != "defender_interceptor")
            helpers = [element(helper, {}) for helper in ("troopHelper", "healthBarHelper", "entityColorHelper")]
            yield self.unit(name, tags, {"x": .5, "y": .5, "z": 1, "speed": defender.speed}, helpers, displayName=in_age(defender.looks, min(defender.looks))[1])
        yield self.decoy()
        yield self.bastion_wall()
        yield self.unit("garrisoned_archer", "tower_troop", {"x": .5, "y": .5, "z": 1}, [element("entityColorHelper", {})])
        yield self.unit("trap_claymore_explosion", "", {"x": 1, "y": 1, "z": 1})

    def image_entries(self):
        known = (DATA / "config/images.xml").read_text()
        images = {image: ("static_image", atlas, image) for image, atlas in sorted(self.images.items())}
        images |= {shot: ("static_image", "effects", picture) for shot, (picture, _, _) in arsenal.SHOTS.items()}
        for name, defender in DEFENDERS.items():
            images |= {figure_path(name, level): ("animation", "units", in_age(defender.looks, age)[0]) for level, age in self.defender_ages(defender)}
        return [element("image", {"id": key, "type": kind, "collection": atlas, "collectionId": picture})
                for key, (kind, atlas, picture) in images.items() if f'id="{key}"' not in known]

    def window_pictures(self):
        for name, built in BUILT.items():
            first, last = map(int, self.art[built.picture].get("ages", "1 16").split())
            picture = f"{built.picture}_{first:02}"
            yield element("image", {"id": name, "collection": "land" if first == last else "kinds", "spriteName": picture, "tkSpriteName": picture})
        portraits = {"soldier": "warrior", "cavalry": "horseman", "archer": "archer", "machinegun": "rifleman_steel",
                     "md_500_defender": "helicopter_green", "interceptor": "jet", "decoy": "trade_decoy"}
        ids = {"defender_" + name: name for name in portraits} | {"level_1_m_" + name: name for name in ("md_500_defender", "interceptor")}
        for key, name in ids.items():
            yield element("image", {"id": key, "collection": "portraits", "spriteName": "portrait_" + portraits[name]})

    def sounds(self):
        levels = lambda name: ",".join(str(level) for level in range(len(self.ages(name)) + 1))
        clip = lambda name, action, file, volume, of_levels: element("AudioClip", {
            "tag": name, "action": action, "files": file, "volume": volume, "randomPitch": .06, "levels": of_levels})
        for name, gun in GUNS.items():
            is_bow = lambda age: gun.sound == "arrow.wav" and in_age(gun.shots, age) == "Ammo_TowerArrow"
            by_file = {}
            for level, age in enumerate(self.ages(name), 1):
                by_file.setdefault(gun.sound if gun.sound != "arrow.wav" or is_bow(age) else "gun.wav", []).append(str(level))
            yield from (clip(name, "Attack", file, .4, ",".join(numbers)) for file, numbers in by_file.items())
        for name, defender in DEFENDERS.items():
            by_sound = {}
            for level, age in self.defender_ages(defender):
                sounds = looks.sounds_of(in_age(defender.looks, age)[0])
                if defender.more.get("projectileAnimation") == "Ammo_TowerRocket":
                    sounds = sounds | {"Attack": ("missile", *sounds["Attack"][1:])}
                for action in ("Attack", "Hurt", "Die"):
                    by_sound.setdefault((action, *sounds[action]), []).append(str(level))
            yield from (clip(name, action, f"{file}.wav", volume, ",".join(numbers)) for (action, file, volume), numbers in by_sound.items())
        yield from (clip(name, "Activate", trap.sound, .6, "") for name, trap in TRAPS.items())
        yield from (clip(name, "Tap", "select.wav", .8, "") for name in BUILT)
        yield clip("tower_silo", "Activate", "horn.wav", .6, levels("tower_silo"))
        for tag, file in (("cannon_impact", "explosion.wav"), ("launchSound", "missile.wav"), ("defender_troop_deployed", "horn.wav")):
            yield clip(tag, "", file, .35, "")

    def write(self):
        files = {
            "defenders": [self.defender_troop(*entry) for entry in DEFENDERS.items()],
            "units": list(self.units()),
            "market": [element("marketItem", {"name": name, "category": "defenses", "purchaseType": "upgradeable_building"}, displayName=built.name)
                       for name, built in sorted(BUILT.items(), key=lambda entry: entry[1].age)],
            "projectiles": [element("projectile", {"name": shot, "imageId": shot, "speed": speed, "archHeight": arc, "arcPath": int(arc > 0),
                                                   "pointsAtTarget": 1, "heatSeeking": int(arc == 0)}) for shot, (_, speed, arc) in arsenal.SHOTS.items()],
            "pictures": list(self.window_pictures()),
            "sounds": list(self.sounds()),
        }
        files["images"] = self.image_entries()
        FOLDER.mkdir(exist_ok=True)
        for name, entries in files.items():
            (FOLDER / f"{name}.xml").write_text(NOTICE + element("parentContainer", {}, entries) + "\n")
