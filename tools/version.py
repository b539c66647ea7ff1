#!/usr/bin/env python3
"""Writes the game's version as a C++ source: tools/version.py OUTPUT

Its last number counts the commits that changed messages, tables or battles, so it increases with each of them: games and
servers whose numbers differ see different prices and battles. Without the project's whole history there is no number,
and such a game is never refused as too old."""
import pathlib
import subprocess
import sys

SERIES = "3.0"
SHARED = ["protocol/schema", "tables/tables.schema", "data/tables", "data/maps", "rules", "battle", "localserver/battle"]


def git(*arguments):
    done = subprocess.run(["git", *arguments], capture_output=True, text=True, cwd=pathlib.Path(__file__).parents[1])
    return done.stdout.strip() if done.returncode == 0 else ""


whole = git("rev-parse", "--is-shallow-repository") == "false"
number = git("rev-list", "--count", "HEAD", "--", *SHARED) if whole else ""
version = f"{SERIES}.{number}" if number else SERIES
pathlib.Path(sys.argv[1]).write_text(f"""#include "rules/lobby/GameVersion.h"

std::string_view GameVersion() {{ return "{version}"; }}
""")
