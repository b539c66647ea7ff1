#!/usr/bin/env python3
"""Checks that no file includes a header from a higher layer, and no feature the screens of another one; and that the game loads
its files through AssetLoads or ResourceSubsystem, which also find downloaded updates. Takes no arguments.

LOWER below lists what each folder may include, tools/shared_headers.txt what features may include from each other. To pass the
check, move the code down, or call upwards through core/Services.h. ARCHITECTURE.md, "Layers", explains the order.
"""
import argparse
import pathlib
import re
import sys

# The part of core and net that localserver shares. It depends neither on the engine nor on the rest of the game.
WIRE = "net/codec/ net/socket/ core/event/Message core/event/MsgCommand"
CORE = "base/ protocol/ tables/ engine/ core/ net/"
SCREENS = f"{CORE} rules/ resources/ state/ scene/ ui/ io/"
# The floors of battle/, lower ones first: battle/README.md explains them. A folder may include those of its own floor and lower ones.
FLOORS = ("lockstep nodegraph sound", "vehicle movement weapons visual scenery actions", "arena stage race",
          "driving hud results replay offline ai")
FLOORS = [" ".join(f"battle/{folder}/" for folder in floor.split()) for floor in FLOORS]
# What each folder may include besides itself, as path prefixes. All other folders are features: they may include all of FEATURE and
# the shared headers.
LOWER = {
    "base/": "",
    "protocol/": "base/",
    "tables/": "base/",
    "rules/": "base/ protocol/ tables/",
    **dict.fromkeys(WIRE.split(), f"base/ protocol/ tables/ {WIRE}"),
    "engine/": "base/",
    "engine_gl/": "base/ engine/",
    "core/": "base/ protocol/ tables/ rules/ engine/ net/",
    "net/": "base/ protocol/ tables/ engine/ core/",
    "resources/": f"{CORE} rules/ ui/language/",
    "state/": f"{CORE} rules/ resources/ ui/language/",
    "scene/": f"{CORE} resources/ ui/ io/",
    "ui/": f"{CORE} resources/ scene/",
    "io/": f"{CORE} resources/ scene/ ui/",
    "widgets/": SCREENS,
    "platform/": f"{SCREENS} widgets/",
    "battle/": f"{SCREENS} widgets/ platform/",
    **{folder: " ".join([SCREENS, "widgets/ platform/", *FLOORS[:number]])
       for number, floor in enumerate(FLOORS, 1) for folder in floor.split()},
    "lobby/": f"{SCREENS} widgets/ platform/ battle/",
    "localserver/": f"base/ protocol/ tables/ rules/ {WIRE}",
}
# These read the installed files themselves: the package's version, films, which aren't published, and texts that an update lacks.
INSTALLED = ("resources/ResourcesPathHelper.cpp", "io/video/MediaPlayerController.cpp", "ui/language/StringMessageLoc.cpp")
FEATURE = f"{SCREENS} widgets/ platform/ battle/ lobby/"

argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter).parse_args()
root = pathlib.Path(__file__).resolve().parent.parent
known = {p.name for p in root.iterdir() if p.is_dir() and not p.name.startswith(".")} - {"build", "tests", "tools", "data"}
shared = [line for line in (root / "tools/shared_headers.txt").read_text().splitlines() if line and not line.startswith("#")]
faults, used = [], set()
for path in sorted(p for folder in known - {"app"} for p in (root / folder).rglob("*") if p.suffix in (".h", ".cpp")):
    name = path.relative_to(root).as_posix()
    feature = name.split("/")[0]
    own = max((layer for layer in LOWER if name.startswith(layer)), key=len, default=None)
    allowed = (own, *LOWER[own].split()) if own else (f"{feature}/", *FEATURE.split())
    for number, line in enumerate(path.read_text().splitlines(), 1):
        if re.search(r"engine::assets::(Load|Exists)", line) and not name.startswith(("engine", *INSTALLED)):
            faults.append(f"{name}:{number}: misses downloaded updates: use core/util/AssetLoads.h")
        match = re.match(r'\s*#include "(([^/"]+)/[^"]+)"', line)
        if not match or match[2] not in known or match[1].startswith(allowed):
            continue
        if not own and match[1] in shared:
            used.add(match[1])
        else:
            faults.append(f'{name}:{number}: must not include "{match[1]}"')
if faults:
    faults.append('Lower folders reach higher ones through core/Services.h; see "Layers" in ARCHITECTURE.md')
faults += [f"tools/shared_headers.txt: no other feature includes {header}: remove it there" for header in shared if header not in used]
print("\n".join(faults) if faults else "every include points downwards")
sys.exit(bool(faults))
