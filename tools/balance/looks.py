"""How the troops of roster.py look and sound in a battle: their figures, and what each figure fights with."""
import xml.etree.ElementTree as ElementTree
from collections import defaultdict
from pathlib import Path

FIGURES = {figure.get("id"): figure
           for figure in ElementTree.parse(Path(__file__).resolve().parents[2] / "data/art/units.xml").getroot()}

# fmt: off
# Its sound, its projectile (data/config/combat/projectiles.xml), the effect where that lands, and the figures that have it.
WEAPONS = [
    ("arrow", "Ammo_Arrow", "", "archer longbow horse_archer camel_rider archer_brown maelis bellora"),
    ("gun", "Ammo_Bullet", "", "musketeer musketeer_green rifleman rifleman_green rifleman_steel commando commando_green commando_steel "
                               "dragoon dragoon_green truck_green scout_car scout_car_steel carrier carrier_white paratrooper "
                               "paratrooper_steel helicopter_black biplane jet jet_black petra kavrel dorrin"),
    ("laser", "Ammo_Beam", "", "trooper trooper_green trooper_steel hover_tank hover_tank_green hover_tank_brown hover_tank_steel "
                               "bazooka_white fighting_car_white"),
    ("arrow_hit", "Ammo_Stone", "stone_impact", "catapult"),
    ("cannon", "Ammo_Cannon", "shell_hit", "cannon early_tank early_tank_brown early_tank_steel tank tank_brown tank_steel fighting_car"),
    ("cannon", "Ammo_Mortar", "shell_hit", "mortar mortar_steel mortar_white"),
    ("missile", "Ammo_Rocket", "shell_hit", "bazooka bazooka_steel rocket_truck rocket_truck_white helicopter helicopter_green helicopter_steel"),
    ("missile", "", "", "early_tank_red bomber bomber_black bomber_white biplane_black"),
    ("hammer", "", "", "ram sapper engineer trooper_brown elephant commando_black trooper_black"),
    ("heal", "", "", "wagon truck ambulance helicopter_white healer"),
]
BLADE = ("sword", "", "")
SOUND_OF_TAG = {"Attack2": "dual_attack", "Plant": "uses_commando_AI"}  # other troops never do that

# The game looks the figures of these kinds up under fixed paths; of a general under g_NAME, and of all others in artConfigs.xml.
PATHS = {
    "merc_bronze_soldier": "merc_2_soldier/animation", "merc_classical_warelephant": "merc_elephant/animation",
    "merc_gunpowder_soldier": "merc_6_soldier/animation", "merc_industrial_heavytank": "Merc_8_flammpanzer/animation",
    "barbarian_melee_attacker": "1b_clubber/animation", "barbarian_ranged_attacker": "1b_rockchucker/animation",
    "event_combat_medic": "event_combatmedicaltroops/animation", "event_apache": "event_apache_helicopter/animation",
    "event_night_witch_merc": "10m_plane/animation2",
    "event_general_arvik": "g_arvik/animation", "event_general_bellora": "g_bellora/animation",
    "decoy_tank": "decoy_tactic/animation", "decoy_soldier": "decoy_tactic/animation2",
}
# fmt: on


def weapon_of(figure):
    return next((weapon[:3] for weapon in WEAPONS if figure in weapon[3].split()), BLADE)


def body_of(figure):
    return FIGURES[figure].tag


def is_vehicle(troop):
    return all(body_of(figure) == "vehicle" for _, figure, _ in troop.levels)


def is_on_foot(troop):
    return all(body_of(figure) == "human" for _, figure, _ in troop.levels)


def shot_of(figure):
    _, projectile, impact = weapon_of(figure)
    return {"projectileAnimation": projectile, "projectileAnimationHeightOffset": 0.4, "projectileHitAnimation": impact,
            "projectileHitAnimSize": 1 if impact else ""}


def fixed_path(name):
    return name.replace("general_", "g_") + "/animation" if name.startswith("general_") else PATHS.get(name)


def art_levels(units):
    """A soldier takes the figure of the level below its own."""
    for name, troop in units.items():
        if not fixed_path(name):
            yield name, [f'<level level="{number}"><nation tag="MED" path="Units/{figure}/animation" /></level>'
                         for number, (_, figure, _) in enumerate(troop.levels, 0 if name == "soldier" else 1)]


def images(units):
    figures = {fixed_path(name) or f"{figure}/animation": figure
               for name, troop in units.items() for _, figure, _ in troop.levels}
    return [{"id": f"Units/{path}", "type": "animation", "collection": "units", "collectionId": figure}
            for path, figure in figures.items()]


def sounds_of(figure):
    """File and volume, by action."""
    weapon, body = weapon_of(figure)[0], body_of(figure)
    return {"Attack": (weapon, 0.15 if weapon == "heal" else 0.35), "Attack2": (weapon, 0.35),
            "Plant": ("countdown", 0.35), "Place": ("place", 0.4), "Hurt": ("arrow_hit", 0.15),
            "Die": ("explosion", 0.4) if body == "vehicle" else ("unit_dies", 0.35)}


def sounds(units):
    for name, troop in units.items():
        levels = defaultdict(list)
        for number, (_, figure, _) in enumerate(troop.levels, 0 if troop.home == "decoy" else 1):
            for action, sound in sounds_of(figure).items():
                if SOUND_OF_TAG.get(action, "") in troop.tags:
                    levels[action, *sound].append(str(number))
        for (action, file, volume), numbers in levels.items():
            yield {"tag": name, "action": action, "files": f"{file}.wav", "volume": volume, "randomPitch": 0.08,
                   "interval": 0.12, "levels": ",".join(numbers)}
