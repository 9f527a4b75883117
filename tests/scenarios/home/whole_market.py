#!/usr/bin/env python3
"""A player buys one of everything that the market sells, half of it in a second layout. Each has its price, all of it is
there after a restart, and another player can attack that city."""
import pathlib
import sys
import tempfile
import xml.etree.ElementTree as xml

sys.dont_write_bytecode = True
sys.path.insert(0, str(pathlib.Path(__file__).parents[1]))
from stored import play

ROOT = pathlib.Path(__file__).resolve().parents[3]
TABS = {"economy": "economyButton", "defenses": "defensesButton", "army": "armyButton"}
ITEMS = [(item.get("category"), item.get("name")) for name in ("market.xml", "defences/market.xml")
         for item in xml.parse(ROOT / "data/config" / name).iter("marketItem")]


def buy(category):
    for tab, kind in ITEMS:
        if tab == category:
            yield f"tap marketButton\ntap {TABS[tab]}\nwait 1\nscroll-to MarketWin/{kind}\ntap MarketWin/{kind}\nwait 1\n"
            yield "tap m_confirmationButton\n"
            yield f"try tap m_cancelButton\nwait 1\nexpect entities {kind} >= 1\n"  # a road or wall would go on


SCRIPT = f"""players ada bob
ada: start age=12 only road=6 house=25 food_storage=3 gold_mine=3 oil_mine=1 oil_storage=1 stock=1 GEMS=500 rating=250 name=Ada
& bob: start age=12 only house=4 barracks=1@3 rating=250 name=Bob troops=soldier:15 seed=3
bob: kill
as ada
books
{"".join(buy("economy"))}
restart 172800
go-home
tap editorButton
tap copyButton
tap city_2
tap doButton
tap city_2
tap activateButton
tap MapEditorWin/closeButton
wait 2
{"".join(buy("army"))}
restart 172800
{"".join(buy("defenses"))}
remember
restart
expect remembered
expect log error none
kill
as bob
wait 310
tap attackButton
tap findOpponentButton
tap BattlePrepWin/attackButton
wait-for widget nextMatchButton shown 30
wait-for widget loading_globe_win hidden 10
skip-to Ada
wait-for widget loading_globe_win hidden 30
expect entities command_post = 1
expect log error none
"""

with tempfile.TemporaryDirectory() as name:
    play(pathlib.Path(name), SCRIPT)
