#!/usr/bin/env python3
"""Without a display the game says so and ends. Headless it plays.

no_display.py PLAY
"""
import os
import pathlib
import subprocess
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import play

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    environment = {key: value for key, value in os.environ.items() if key != "DISPLAY"} | {"SDL_VIDEODRIVER": "x11"}
    game = subprocess.run([sys.argv[1], "--data", folder], env=environment, stderr=subprocess.PIPE, text=True, timeout=60)
    if game.returncode != 1 or "Nothing can be drawn" not in game.stderr:
        sys.exit(f"ended with {game.returncode}: {game.stderr}")
    play(folder, "start villager\nwait 1\n")
