"""The part of balance.py that says what the levels of the army's buildings give besides room."""
import json
from pathlib import Path

from army import GROWTH, SOLDIER_DAMAGE, SOLDIER_HEALTH
from roster import TAUGHT, TROOPS

# How many units stand beside a building; the others are housed unseen. By the level that adds them.
FIGURES = {"barracks": {1: 15, 4: 3}, "oil_barracks": {1: 4}, "air_barracks": {1: 2}, "mercenary_camp": {1: 10},
           "fort": {1: 3}}
# The troop of the barracks that a level of the castle makes stronger for good, by its age.
EXPERTISE = {8: "soldier", 10: "archer", 12: "soldier", 14: "cavalry", 16: "soldier"}
QUEUE = 100
RULES = json.loads((Path(__file__).resolve().parents[2] / "data/server/rules.json").read_text())
# Limits of the player that a building's levels raise, by level.
PLAYER = {"fort": ("MAX_GENERALS", {1: 1, 3: 1, 5: 1}),
          "stronghold": ("MAX_TROOP_SPELLS", dict.fromkeys(RULES["stronghold"]["placeAtLevels"], 1))}
TRAINING_BUILDINGS = ("barracks", "oil_barracks", "air_barracks", "fort")


def add_training(levels, kinds):
    for kind, gains in FIGURES.items():
        for level, amount in gains.items():
            levels[kind][level].item["MAX_CONTAINED_TROOPS"] = amount
    for kind in TRAINING_BUILDINGS:
        levels[kind][1].item["MAX_QUEUE"] = QUEUE
    for kind, (stat, gains) in PLAYER.items():
        for level, amount in gains.items():
            levels[kind][level].player[stat] = amount
    for age, troop in EXPERTISE.items():
        soldier = GROWTH ** (age - 1)  # compared with one of the first age
        levels["fort"][kinds["fort"].cap(age)].player |= {
            "EXPERTISE_LEVEL": 1, f"EXPERTISE_{troop.upper()}_DAMAGE_BONUS": round(SOLDIER_DAMAGE * soldier * .02) or 1,
            f"EXPERTISE_{troop.upper()}_HP_BONUS": round(SOLDIER_HEALTH * soldier * .02)}
    add_unlocks(levels, kinds)


def is_researched(name, kinds):
    """Whether the armory unlocks the troop. Those that are older than it, and generals, come with their building."""
    troop = TROOPS[name]
    return troop.home in TRAINING_BUILDINGS and troop.home != "fort" and troop.levels[0][0] >= kinds["armory"].age


def add_unlocks(levels, kinds):
    for name, troop in TROOPS.items():
        is_home = troop.home in TRAINING_BUILDINGS
        if is_home and name not in {"soldier", *TAUGHT} and not is_researched(name, kinds):
            levels[troop.home][kinds[troop.home].cap(troop.levels[0][0])].player[f"{name}_unlocked"] = 1
