#!/usr/bin/env python3
"""Puts smoke over each chimney in the displays of data/config/entities, after the buildings were drawn anew.

    tools/databuilder/chimneys.py BUILD/data
"""
import json
import re
import sys
from pathlib import Path

ENTITIES = Path(__file__).resolve().parents[2] / "data/config/entities"
ACROSS, UP = 62.2254, 45.5088  # a cell's step on the screen, as IsoTransform has it

offsets = {}  # in cells, by picture
for index in Path(sys.argv[1], "pictures").glob("buildings_*.json"):
    page = json.loads(index.read_text())
    for frame in page["frames"]:
        if "smoke" in frame.get("anchors", {}):
            right, down = (length / page["pixelsPerUnit"] for length in frame["anchors"]["smoke"])
            offsets[frame["name"]] = (-down / UP + right / ACROSS) / 2, (-down / UP - right / ACROSS) / 2
if not offsets:
    sys.exit(f"{sys.argv[1]} has no pictures of buildings. Build them first: ./test names")


def with_smoke(asset):
    if asset["picture"] not in offsets:
        return asset[0]
    x, y = offsets[asset["picture"]]
    return (f'{asset[0]}{asset["start"]} layer="OBJECT_OFFSET1" type="static" assetName="smoke" '
            f'offsetX="{x:.2f}" offsetY="{y:.2f}" />\n')


for path in ENTITIES.glob("*.xml"):
    text = re.sub(r'.*assetName="smoke".*\n', "", path.read_text())
    path.write_text(re.sub(r'(?P<start> *<asset state="level_\w+") layer="OBJECT" assetName="(?P<picture>\w+)" />\n',
                           with_smoke, text))
