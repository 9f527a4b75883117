#!/usr/bin/env python3
"""Keeps data/fonts, the two fonts of the interface, which come from the Signika family.

usage: PYTHONPATH=... tools/databuilder/fonts.py
It takes them from the npm registry and needs the package python3-fonttools; building the game needs neither. Of their
letters the European ones stay: the system's fonts have the others. Sizes and line heights become those for which our
windows are laid out, and the distances of letter pairs go into the one table that the engine reads."""
import itertools, pathlib, subprocess, tarfile, tempfile

from fontTools.subset import Options, Subsetter
from fontTools.ttLib import TTFont, newTable
from fontTools.ttLib.tables._k_e_r_n import KernTable_format_0

PACKAGE = "@expo-google-fonts/signika@0.4.2"
LETTERS = [*range(0x20, 0x7F), *range(0xA0, 0x180), *range(0x2010, 0x2027), 0x2030, 0x2039, 0x203A, 0x20AC, 0x2122, 0x2212, 0xD7]
LARGER = 1.06              # compared with their size in the family
ASCENT, DESCENT = 0.928, 0.236
LEAST_DISTANCE = 8         # of a pair, in the font's units

target = pathlib.Path(__file__).resolve().parents[2] / "data/fonts"


def pair_distances(font):
    """Returns the distance of each pair of glyph names. If several tables list a pair, the first one counts."""
    names = font.getBestCmap().values()
    found = {}
    for lookup in font["GPOS"].table.LookupList.Lookup:
        for table in lookup.SubTable:
            table = getattr(table, "ExtSubTable", table)
            if table.LookupType != 2: continue
            known = dict(found)
            covered = table.Coverage.glyphs
            for left in set(names) & set(covered):
                if table.Format == 1:
                    for pair in table.PairSet[covered.index(left)].PairValueRecord:
                        if (left, pair.SecondGlyph) not in known and pair.Value1:
                            found[left, pair.SecondGlyph] = getattr(pair.Value1, "XAdvance", 0)
                    continue
                row = table.Class1Record[table.ClassDef1.classDefs.get(left, 0)].Class2Record
                for right in set(names):
                    value = row[table.ClassDef2.classDefs.get(right, 0)].Value1
                    if (left, right) not in known and value: found[left, right] = getattr(value, "XAdvance", 0)
    return {pair: value for pair, value in found.items() if abs(value) >= LEAST_DISTANCE}


def adapt(font):
    common = {font.getBestCmap()[code] for code in [*range(0x20, 0x7F), *map(ord, "ÄÖÜäöüßÁÉÍÓÚÑáéíóúñ¿¡“”„’–")]}
    pairs = {pair: value for pair, value in pair_distances(font).items() if common.issuperset(pair)}
    options = Options(layout_features=[], hinting=False, name_IDs=["*"], notdef_outline=True)
    subsetter = Subsetter(options)
    subsetter.populate(unicodes=LETTERS)
    subsetter.subset(font)
    table = KernTable_format_0()
    table.version, table.coverage, table.tupleIndex, table.apple = 0, 1, None, False
    table.kernTable = dict(itertools.islice(sorted(pairs.items(), key=lambda pair: -abs(pair[1])), 10000))
    font["kern"] = newTable("kern")
    font["kern"].version, font["kern"].kernTables = 0, [table]
    font["head"].unitsPerEm = size = round(font["head"].unitsPerEm / LARGER)
    font["hhea"].ascent, font["hhea"].descent, font["hhea"].lineGap = round(ASCENT * size), -round(DESCENT * size), 0


with tempfile.TemporaryDirectory() as folder:
    name = subprocess.run(["npm", "pack", "--silent", PACKAGE], cwd=folder, check=True, capture_output=True, text=True).stdout.strip()
    with tarfile.open(f"{folder}/{name}") as archive:
        target.mkdir(exist_ok=True)
        (target / "OFL.txt").write_bytes(archive.extractfile("package/LICENSE_FONT").read())
        for ours, theirs in {"regular": "400Regular", "bold": "700Bold"}.items():
            font = TTFont(archive.extractfile(f"package/{theirs}/Signika_{theirs}.ttf"))
            adapt(font)
            font.save(target / f"{ours}.ttf")
            print(f"{ours}: {(target / f'{ours}.ttf').stat().st_size} bytes, {len(font['kern'].kernTables[0].kernTable)} pairs")
