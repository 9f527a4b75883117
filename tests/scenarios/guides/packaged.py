#!/usr/bin/env python3
"""The tutorial's bundles and the translations are unpacked from the game at the first start, not downloaded."""
import os
import pathlib
import sys
import tempfile

sys.dont_write_bytecode = True
from stored import START, play

packaged = pathlib.Path(os.environ["CITYGAME_BUILD"]) / "data"
bundles = (packaged / "ftue_bundles_hd.txt").read_text().split()
assert bundles

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    play(folder, START + "expect log error none\n")
    # The version file ends the unpacking, so a download would be newer.
    unpacked_at = (folder / "client/AssetBundles/ftue_content_version.txt").stat().st_mtime_ns
    for bundle in bundles:
        file = folder / "client/AssetBundles/Game" / bundle
        assert file.read_bytes() == (packaged / f"{bundle}.bytes").read_bytes(), bundle
        assert file.stat().st_mtime_ns <= unpacked_at, bundle
    for file in ("loc_content_version.txt", "de-de.csv", "es-latm.csv"):
        assert (folder / "client/Loc" / file).stat().st_size > 0, file
