"""Makes the stored player of a scenario's line "start" (docs/scenarios.md). The game calls it twice:

    stored_player.py map FOLDER WORD...       writes the starting map into the client's folder
    stored_player.py server FOLDER WORD...    adds what the server holds, once the city has been founded

A feature adds words by a module in traits/, with the decorators below.
"""
import base64
import gc
import importlib
import json
import pathlib
import sqlite3
import sys

gc.disable()  # it only runs for a moment, before most scenarios

from city import RESOURCES, ROOT, City, definitions

MAP_TRAITS, SERVER_TRAITS = {}, {}
CITY_WORDS = {"age": int, "fullness": float, "lag": int, "seed": int, "stock": float, "only": lambda _: True}


def on_map(function):
    """The word NAME or NAME=VALUE calls NAME(city, state, value) before the map is written."""
    MAP_TRAITS[function.__name__] = function
    return function


def on_server(function):
    """The word NAME or NAME=VALUE calls NAME(player, value) with the Stored player."""
    SERVER_TRAITS[function.__name__] = function
    return function


class Stored:
    """A player in the server's database. `model` is written back afterwards."""

    def __init__(self, folder):
        self.id = int((folder / "player-id").read_text())
        self.now = int((folder / "clock").read_text())  # milliseconds
        self.database = sqlite3.connect(folder.parent / "server/players.db", timeout=30)
        row = self.run("SELECT data FROM blobs WHERE player = ? AND type = 'model'", self.id).fetchone()
        self.model = json.loads(row[0])

    def run(self, sql, *values):
        return self.database.execute(sql, values)

    def record(self, kind, data):
        """Replaces the player's one record of that kind."""
        self.run("DELETE FROM records WHERE player = ? AND kind = ?", self.id, kind)
        self.run("INSERT INTO records (player, kind, key, data) VALUES (?, ?, '', ?)", self.id, kind, json.dumps(data))

    def save(self):
        self.run("UPDATE blobs SET data = ? WHERE player = ? AND type = 'model'", json.dumps(self.model), self.id)
        self.database.commit()


def expand(words):
    """Returns the words as a map, with the named players of players.txt replaced by their words. The last one holds."""
    lines = (line.split("#")[0].split() for line in (ROOT / "tests/scenarios/players.txt").read_text().splitlines())
    named = {line[0].rstrip(":"): line[1:] for line in lines if line}
    result = {}
    for word in words:
        key, _, value = word.partition("=")
        result |= expand(named[word]) if word in named else {key: value}
    return result


def write_map(folder, words):
    options = {key: read(words[key]) for key, read in CITY_WORDS.items() if key in words}
    if amounts := {resource: int(words[resource]) for resource in RESOURCES if resource in words}:
        options["stock"] = amounts
    kinds = {key: value.partition("@") for key, value in words.items() if key in definitions() and key not in MAP_TRAITS}
    city = City(**{"age": 1} | options, counts={kind: int(count) for kind, (count, _, _) in kinds.items() if count},
                levels={kind: int(level) for kind, (_, _, level) in kinds.items() if level})
    state = city.state()
    name = words["name"][:1].upper() + words["name"][1:]
    state["player"]["name64"] = base64.b64encode(name.encode()).decode().replace("+", "-")
    state["player"]["stats"].setdefault("STAT_INDUSTRIAL_BLESSING", 1)  # its shrine has come and gone
    for key, value in words.items():
        group, _, name = key.partition(":")
        if key in MAP_TRAITS:
            MAP_TRAITS[key](city, state, value)
        elif group == "stat":
            state["player"]["stats"][name] = int(value)
        elif group == "attrib":
            state["player"]["attribs"][name] = value
        elif group not in (*CITY_WORDS, *RESOURCES, *kinds, *SERVER_TRAITS, "name", "item", "amount"):
            raise ValueError(f'"{key}" is no named player, no kind of entity and no trait')
    city.grow_wild()
    if int(state["player"]["attribs"]["AGE"]) >= 4:  # otherwise the game begins by asking for a nation
        state["player"]["attribs"].setdefault("nation", "GERMANY")
    maps = folder / "Assets/Resources"  # a map in this folder goes before the built-in one
    maps.mkdir(parents=True, exist_ok=True)
    (maps / "startingmap.txt").write_text(json.dumps(state))


def place_for_wars(player, folder):
    """The game places a new city only at home. Where its command post has stood for long, it stands in wars too."""
    city = json.loads((folder / "Assets/Resources/startingmap.txt").read_text())["entities"]
    if any(record["entityId"] == "command_post" for record in city):
        for record in city:  # the game numbers them anew, from 0; roads are kept by their manager
            place, data = (part["data"] for part in record["components"])
            player.run("UPDATE objects SET data = json_set(data, '$.components[0].data', json(?)) "
                       "WHERE player = ? AND id = ? AND data ->> '$.entityId' = ?",
                       json.dumps(place), player.id, data["uniqueId"] - 1, record["entityId"])


def write_server(folder, words):
    player = Stored(folder)
    player.run("DELETE FROM newcomers WHERE player = ?", player.id)  # such a city takes long
    place_for_wars(player, folder)
    player.record("allianceInvitation", 1 << 30)  # no invitation opens over the city before that day
    for key, value in words.items():
        group, _, name = key.partition(":")
        if key in SERVER_TRAITS:
            SERVER_TRAITS[key](player, value)
        elif group == "item":
            player.run("INSERT OR REPLACE INTO inventory VALUES (?, ?, ?, ?)", player.id, name, int(value), player.now // 1000)
        elif group == "amount":
            player.run("INSERT OR REPLACE INTO amounts VALUES (?, ?, ?)", player.id, name, int(value))
    player.save()


def main(step, folder, *words):
    for module in sorted((pathlib.Path(__file__).parent / "traits").glob("*.py")):
        importlib.import_module(f"traits.{module.stem}")
    try:
        {"map": write_map, "server": write_server}[step](pathlib.Path(folder), expand(("name=Ada", *words)))
    except ValueError as problem:
        sys.exit(f"start: {problem}")


if __name__ == "__main__":
    import stored_player  # the traits register with this module, not with __main__
    stored_player.main(*sys.argv[1:])
