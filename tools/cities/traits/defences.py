"""Traps that an attacker has set off."""
from city import data_of
from stored_player import on_map


@on_map
def sprung(city, state, value):
    """All traps wait to be rearmed."""
    for record in city.records():
        if record["entityId"].startswith("trap_"):
            data_of(record)["trapHelper"] = {"nextState": "spent"}
