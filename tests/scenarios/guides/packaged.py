#!/usr/bin/env python3
"""The tutorial's bundles and the translations come with the game: a first start without a server has them."""
import pathlib
import subprocess
import sys
import tempfile

with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    (folder / "script.txt").write_text("wait-for window LoadingWin closed 30\nexpect log error none\n")
    subprocess.run([sys.argv[1], "--headless", "--alone", "--data", folder, "--script", folder / "script.txt"], check=True)
    for packaged in ("AssetBundles/ftue_content_version.txt", "AssetBundles/Game/*", "Loc/de-de.csv", "Loc/es-latm.csv"):
        assert any(file.stat().st_size > 0 for file in (folder / "client").glob(packaged)), packaged
