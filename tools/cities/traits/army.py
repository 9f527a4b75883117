"""Troops in their camps, and tactics."""
import itertools

from city import KINDS, data_of, definitions, stats_of
from roster import TROOPS
from stored_player import on_map

ROOM_STATS = {"barracks": "MAX_TROOPS", "air_barracks": "MAX_AIR_TROOPS"}


def pairs(text):
    return [(kind, int(count)) for kind, count in (entry.split(":") for entry in text.split(",") if entry)]


def house(city, kind):
    """Adds one unit to the building of its kind that has the fewest."""
    if kind not in TROOPS or not city.all(TROOPS[kind].home):
        raise ValueError(f'the city has no building that houses "{kind}"')
    camps = [data_of(record).setdefault("troopContainerHelper", []) for record in city.all(TROOPS[kind].home)]
    camp = min(camps, key=lambda entries: sum(int(entry["count"]) for entry in entries))
    if all(entry["type"] != kind for entry in camp):
        camp.append({"type": kind, "count": "0"})
    entry = next(entry for entry in camp if entry["type"] == kind)
    entry["count"] = str(int(entry["count"]) + 1)
    if TROOPS[kind].home == "fort":
        data_of(city.all("fort")[0]).setdefault("generalHelper", {}).setdefault("m_activeGeneral", []).append(kind)


def player_deltas(city, building):
    """What the levels of all buildings of the kind give to the player."""
    for record in city.all(building):
        for level in definitions()[building].findall(".//upgradeHelper//upgrade")[:stats_of(record)["level"] + 1]:
            yield from level.findall("nonPersistentPlayerDeltas/*")


@on_map
def troops(city, state, value):
    """troops=soldier:10,archer:5; also generals and mercenaries. A bare "troops=" leaves the camps empty."""
    for record in city.records():
        data_of(record).pop("troopContainerHelper", None)
    for kind, count in pairs(value):
        for _ in range(count):
            house(city, kind)


@on_map
def tactics(city, state, value):
    """tactics=trade_heal:2"""
    state["player"]["m_spellInventory"] = {kind: count for kind, count in pairs(value)}


@on_map
def lost(city, state, value):
    """lost=soldier:10,general_petra:1,trade_heal:2: what the last attack has cost, ready to be retrained."""
    lists = {"m_retrainArmy": {}, "m_retrainSpells": {}, "m_retrainMercenaries": {}, "m_retrainGenerals": []}
    for kind, count in pairs(value):
        home = TROOPS[kind].home if kind in TROOPS else None
        if home == "fort":
            lists["m_retrainGenerals"].append(kind)
        else:
            lists[{None: "m_retrainSpells", "mercenary_camp": "m_retrainMercenaries"}.get(home, "m_retrainArmy")][kind] = count
    state["player"]["retrainData"] = lists


@on_map
def army(city, state, value):
    """Gives the troops the levels of the age, and fills the camps with all unlocked kinds in turn, unless the word
    `troops` says what they hold."""
    for kind, troop in TROOPS.items():
        if (level := sum(age <= city.age - city.lag for age, *_ in troop.levels)) > 1 and troop.home != "mercenary_camp":
            state["player"]["stats"].setdefault(f"{kind}_level", level)
    if any("troopContainerHelper" in data_of(record) for record in city.records()):
        return
    given = {delta.get("name") for building in KINDS for delta in player_deltas(city, building)}
    given |= {f"{kind}_unlocked" for kind in city.researched()}
    for building, homes in (("barracks", ("barracks", "oil_barracks")), ("air_barracks", ("air_barracks",))):
        room = sum(int(delta.get("amount")) for delta in player_deltas(city, building)
                   if delta.get("name") == ROOM_STATS[building])
        kinds = [kind for kind, troop in TROOPS.items() if troop.home in homes and city.all(troop.home)
                 and (kind == "soldier" or f"{kind}_unlocked" in given)]
        light = [kind for kind in kinds if TROOPS[kind].room == 1]
        for kind in itertools.islice(itertools.cycle(light * 4 + kinds), 10 * room if kinds else 0):
            if TROOPS[kind].room <= room:
                room -= TROOPS[kind].room
                house(city, kind)
