#!/usr/bin/env python3
"""Fails when a file includes a folder that stands above its own."""
import pathlib
import re
import sys

# What each folder may include besides itself. Folders that aren't named are the game's: they may include each other
# and everything here, except engine_gl, app and localserver.
LOWER = {
    "base": set(),
    "protocol": {"base"},
    "tables": {"base"},
    "engine": {"base"},
    "engine_gl": {"base", "engine"},
    "core": {"base", "protocol", "tables", "engine", "net"},
    "net": {"base", "protocol", "tables", "engine", "core"},
    "localserver": {"localserver", "base", "protocol", "tables", "net", "core", "battle"},
}
# The part of core and net that localserver shares; it knows neither the engine nor the rest of the game.
WIRE = ("net/codec/", "net/socket/", "core/event/Message", "core/event/MsgCommand")
# The part of the battle that localserver shares.
RULES = "battle/rules/"
TOP = {"engine_gl", "app", "localserver"}

root = pathlib.Path(__file__).resolve().parent.parent
faults = []
folders = [p for p in root.iterdir() if p.is_dir() and not p.name.startswith(".") and p.name not in ("build", "tests", "tools", "data", "app")]
known = {p.name for p in folders}
for folder in folders:
    for path in sorted(folder.rglob("*")):
        if path.suffix not in (".h", ".cpp"):
            continue
        name = path.relative_to(root).as_posix()
        for number, line in enumerate(path.read_text().splitlines(), 1):
            match = re.match(r'\s*#include "(([^/"]+)/[^"]+)"', line)
            if not match or match[2] not in known:
                continue
            target, top = match[1], match[2]
            if name.startswith(WIRE):
                good = top in ("base", "protocol", "tables") or target.startswith(WIRE)
            elif name.startswith(RULES):
                good = top in ("base", "protocol", "tables") or target.startswith(RULES)
            elif folder.name == "localserver":
                good = top in LOWER["localserver"] and (
                    top not in ("net", "core", "battle") or target.startswith((*WIRE, RULES)))
            elif folder.name in LOWER:
                good = top == folder.name or top in LOWER[folder.name]
            else:
                good = top not in TOP
            if not good:
                faults.append(f'{name}:{number}: must not include "{target}"')
print("\n".join(faults) if faults else "every include points downwards")
sys.exit(bool(faults))
