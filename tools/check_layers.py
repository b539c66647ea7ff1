#!/usr/bin/env python3
"""Checks that no file includes a header from a higher layer. Takes no arguments.

LOWER below lists what each folder may include. To pass the check, move the code down, or call upwards through
core/Services.h. ARCHITECTURE.md, "Layers", explains the order.
"""
import argparse
import pathlib
import re
import sys

# The part of core and net that localserver shares. It depends neither on the engine nor on the rest of the game.
WIRE = "net/codec/ net/socket/ core/event/Message core/event/MsgCommand"
# What each folder may include besides itself, as path prefixes. All other folders are the game's features: they may
# include each other and everything here, except TOP.
LOWER = {
    "base/": "",
    "protocol/": "base/",
    "tables/": "base/",
    "rules/": "base/ protocol/ tables/",
    **dict.fromkeys(WIRE.split(), f"base/ protocol/ tables/ {WIRE}"),
    "engine/": "base/",
    "engine_gl/": "base/ engine/",
    "core/": "base/ protocol/ tables/ engine/ net/",
    "net/": "base/ protocol/ tables/ engine/ core/",
    "resources/": "base/ protocol/ tables/ engine/ core/ net/ ui/language/",
    "scene/": "base/ protocol/ tables/ engine/ core/ net/ resources/ ui/ io/",
    "ui/": "base/ protocol/ tables/ engine/ core/ net/ resources/ scene/",
    "io/": "base/ protocol/ tables/ engine/ core/ net/ resources/ scene/ ui/",
    "localserver/": f"base/ protocol/ tables/ rules/ {WIRE}",
}
TOP = ("engine_gl/", "app/", "localserver/")

argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter).parse_args()
root = pathlib.Path(__file__).resolve().parent.parent
known = {p.name for p in root.iterdir() if p.is_dir() and not p.name.startswith(".")} - {"build", "tests", "tools", "data"}
faults = []
for path in sorted(p for folder in known - {"app"} for p in (root / folder).rglob("*") if p.suffix in (".h", ".cpp")):
    name = path.relative_to(root).as_posix()
    own = max((layer for layer in LOWER if name.startswith(layer)), key=len, default=None)
    for number, line in enumerate(path.read_text().splitlines(), 1):
        match = re.match(r'\s*#include "(([^/"]+)/[^"]+)"', line)
        if not match or match[2] not in known:
            continue
        if own and not match[1].startswith((own, *LOWER[own].split())) or not own and match[1].startswith(TOP):
            faults.append(f'{name}:{number}: must not include "{match[1]}"')
if faults:
    faults.append('Lower folders reach higher ones through core/Services.h; see "Layers" in ARCHITECTURE.md')
print("\n".join(faults) if faults else "every include points downwards")
sys.exit(bool(faults))
