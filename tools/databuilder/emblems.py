#!/usr/bin/env python3
"""Keeps data/art/emblems.json, the emblems that our pictures use out of the game-icons set.

usage: tools/databuilder/emblems.py [ICONS.json]
Run it after naming a new emblem in data/art. Without a file it takes the set from the npm registry, so npm is needed
then; building the game needs neither. Names are looked up wherever pictures are described or drawn."""
import json, pathlib, re, subprocess, sys, tarfile, tempfile

root = pathlib.Path(__file__).resolve().parents[2]
PACKAGE = "@iconify-json/game-icons@1.2.4"

if len(sys.argv) > 1:
    icons = json.loads(pathlib.Path(sys.argv[1]).read_text())["icons"]
else:
    with tempfile.TemporaryDirectory() as folder:
        name = subprocess.run(["npm", "pack", "--silent", PACKAGE], cwd=folder, check=True, capture_output=True, text=True).stdout.strip()
        with tarfile.open(f"{folder}/{name}") as archive:
            icons = json.load(archive.extractfile("package/icons.json"))["icons"]

used = set()
for source in [*(root / "data/art").glob("*.xml"), *(root / "tools/databuilder").rglob("*.cpp"), *(root / "tools/databuilder").rglob("*.h")]:
    used.update(re.findall(r'[a-z0-9]+(?:-[a-z0-9]+)*', " ".join(re.findall(r'"([^"\n]*)"', source.read_text()))))
chosen = {name: {"body": icons[name]["body"]} for name in sorted(used & icons.keys())}
(root / "data/art/emblems.json").write_text(json.dumps({"icons": chosen}, indent=1) + "\n")
print(f"{len(chosen)} emblems")
