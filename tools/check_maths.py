#!/usr/bin/env python3
"""Checks that battles, and the generators of what they read, leave mathematics to engine/math/trig.h. Libraries round differently on
each release of Debian, but all games of a battle must compute the same. Takes no arguments."""
import argparse
import pathlib
import re
import sys

BATTLES = ["base", "core/util", "engine", "rules/battle", "scene", "battle",
           "tools/mapgen", "tools/modelling", "tools/vehiclegen", "tools/waygen"]
DRAWN = ("engine/ui/", "engine/particles/", "scene/camera/", "scene/effects/")  # battles never read what these compute
# Square roots, remainders and what rounds to whole numbers are exact everywhere.
INEXACT = re.compile(r"(?<![\w.>])(a?(sin|cos|tan)h?|atan2|exp2?|expm1|log(2|10|1p)?|pow|hypot|cbrt)f?(?=\()|\w+_distribution\b")

argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter).parse_args()
root = pathlib.Path(__file__).resolve().parent.parent
sources = sorted(path for folder in BATTLES for path in (root / folder).rglob("*") if path.suffix in (".h", ".cpp"))
faults = []
for path in sources:
    name = path.relative_to(root).as_posix()
    if name.startswith(DRAWN):
        continue
    for number, line in enumerate(path.read_text().splitlines(), 1):
        if call := INEXACT.search(line.partition("//")[0]):
            faults.append(f"{name}:{number}: {call[0]} differs between releases of Debian: use engine/math/trig.h")
print("\n".join(faults) if faults else "battles compute the same everywhere")
sys.exit(bool(faults))
