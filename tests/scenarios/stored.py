"""Runs of the game with a look at what the server has stored between them. The first argument is ./play."""
import itertools
import json
import os
import pathlib
import sqlite3
import subprocess
import sys

EXCHANGES, RUNS = os.environ.get("CITYGAME_EXCHANGES"), itertools.count(1)
NOW = 1798372800  # when every scenario begins (src/client/main.cpp)
START = "wait-for window LoadingWin closed 30\nwait 2\n"


def play(folder, script, *arguments, **options):
    """The script is a file or a text. A missing folder is created. The arguments are for ./play."""
    folder.mkdir(parents=True, exist_ok=True)
    if not isinstance(script, pathlib.Path):
        (folder / "script.txt").write_text(script)
        script = folder / "script.txt"
    if EXCHANGES:
        os.environ["CITYGAME_EXCHANGES"] = f"{EXCHANGES}-{next(RUNS)}"
    command = [sys.argv[1], "--headless", "--data", folder, "--script", script, *arguments]
    return subprocess.run(command, **{"check": True} | options)


class Server:
    def __init__(self, folder):
        self.database = sqlite3.connect(folder / "server/players.db", isolation_level=None)
        self.player = self.database.execute("SELECT MIN(player) FROM objects").fetchone()[0]  # before the server's rivals

    def model(self):
        return json.loads(self.database.execute("SELECT data FROM blobs WHERE type = 'model' AND player = ?",
                                                [self.player]).fetchone()[0])

    def store_model(self, model):
        self.database.execute("UPDATE blobs SET data = ? WHERE type = 'model' AND player = ?",
                              [json.dumps(model), self.player])

    def entities(self):
        """By their ids."""
        return {number: json.loads(data) for number, data in self.records().items()}

    def records(self):
        return dict(self.database.execute("SELECT id, data FROM objects WHERE player = ?", [self.player]))

    def store_entity(self, number, entity):
        self.database.execute("UPDATE objects SET data = ? WHERE id = ? AND player = ?",
                              [json.dumps(entity), number, self.player])


def stats_of(entity):
    controller = next(part["data"] for part in entity["components"] if part["componentType"] == "EntityController")
    return controller.get("statsHelper", {})
