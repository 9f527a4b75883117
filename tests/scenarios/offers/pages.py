#!/usr/bin/env python3
"""Every page of the window of offers, in each language.

pages.py PLAY [PICTURES]    with a folder for a picture of each
"""
import os
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from offer_times import OFFERS, best_time, go_to
from stored import play

ALL = OFFERS["sales"] + OFFERS["popups"]
START = best_time(ALL)
LINKS = [(offer["id"], go_to(offer["id"], START)) for offer in ALL] + [
    (kind, f"link city://open/type=promo&promoType={kind}\nwait 1") for kind in ("ageup", "merchant")]


for language in ("en_US", "de_DE", "es_ES"):
    def shot(name):
        return f"shot {sys.argv[2]}/{name}_{language}.png" if len(sys.argv) > 2 else ""

    pages = "\n".join(f"{link}\nexpect window PopUpWin open\nexpect texts fit\n{shot(name)}" for name, link in LINKS)
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        (folder / "client").mkdir()
        (folder / "client/clock").write_text(str((START * 3600 + 60) * 1000))
        script = f"start veteran only house=4 barracks=1 GEMS=900 name=Ada\noffers on\nwait 3\n{pages}\nexpect log error none\n"
        play(folder, script.replace("\n\n", "\n"), env=os.environ | {"LANG": language + ".UTF-8"})
