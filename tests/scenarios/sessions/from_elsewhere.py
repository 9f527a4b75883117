#!/usr/bin/env python3
"""Called from another folder, the game finds the script there, and keeps the city there.

from_elsewhere.py PLAY
"""
import pathlib
import subprocess
import sys
import tempfile

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "short.txt").write_text("start villager\n")
    subprocess.run([sys.argv[1], "--headless", "--script", "short.txt", "--data", "city"], cwd=folder, check=True, timeout=300)
    if not any((folder / "city" / "client").iterdir()):
        sys.exit("the city isn't in the folder that was named")
