#!/usr/bin/env python3
"""Checks that this machine has built the same maps and vehicles as all others: friends whose files differ would see different battles.
Their sums are in data/battle_files.tsv.

  tools/check_battle_files.py --accept   after an intended change: writes the new sums, to be committed with it"""
import argparse
import collections
import hashlib
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parents[1]
KNOWN, BUILD = ROOT / "data/battle_files.tsv", ROOT / "build"
parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("--accept", action="store_true")
accept = parser.parse_args().accept

files = [file for name in ("mapgen", "vehiclegen") for file in (BUILD / f"data/{name}.files").read_text().splitlines()]
files += [path.relative_to(BUILD).as_posix() for path in BUILD.glob("assets/Maps/*/Ways.txt")]
sums = collections.defaultdict(hashlib.sha256)  # of each map, and of all vehicles, weapons, plants …
for file in sorted(files):
    # Battles read neither pictures nor what belongs to screens.
    if group := re.fullmatch(r"assets/(?:Maps|Scenes|Vehicles)/(\w+).*(?<!\.png)", file):
        sums[group[1]].update(file.encode() + (BUILD / file).read_bytes())
now = {name: total.hexdigest()[:16] for name, total in sums.items()}
if accept:
    KNOWN.write_text("".join(f"{name}\t{total}\n" for name, total in sorted(now.items())))
known = dict(line.split("\t") for line in KNOWN.read_text().splitlines())
differ = sorted(name for name in {*known, *now} if known.get(name) != now.get(name))
if differ:
    print(f"{', '.join(differ)}: differ from data/battle_files.tsv. If somebody has changed them on purpose, run "
          "'tools/check_battle_files.py --accept'. Else something in tools/ depends on this machine's libraries or compiler")
sys.exit(bool(differ))
