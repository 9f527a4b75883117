"""Wonders that stand, with their powers ready."""
from city import data_of
from stored_player import on_map
from wonders import WONDERS


@on_map
def wonders(city, state, value):
    """wonders=wonder_pyramid,wonder_colosseum"""
    for kind in value.split(","):
        if kind not in WONDERS:
            raise ValueError(f'there is no wonder "{kind}"; known are {", ".join(WONDERS)}')
        record = data_of(city.put_nearest(kind, 1))
        record["wonderHelper"] = {"nextState": "state_finished", "m_resourcesContributed": "2000000000"}
        state["player"]["stats"][f"AGE_{WONDERS[kind].age}_WONDER_BUILT"] = 1
