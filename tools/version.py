#!/usr/bin/env python3
"""Reports when messages, tables, maps or the way in which battles run have changed since the game's version was considered.

  tools/version.py          reports it; ./test does this at its end
  tools/version.py raise    games of the last release can't play with the new server: it refuses them from now on
  tools/version.py keep     they still can

The version is in rules/lobby/GameVersion.h. Once for each release is enough. Its tag, such as release-2026-12-31, shows which
commit was released: `git tag --list 'release-*'`."""
import argparse
import datetime
import hashlib
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parents[1]
HEADER = ROOT / "rules/lobby/GameVersion.h"
# data/battle_files.tsv: the sums of all maps and vehicles. Recorded battles change when vehicles or weapons behave differently.
SHARED = ["protocol/schema", "tables/tables.schema", "data/tables", "data/battle_files.tsv", "data/replays"]


def content():
    """A hash of what both sides must know, without comments and white space."""
    total = hashlib.sha256()
    for place in SHARED:
        for path in sorted([ROOT / place, *(ROOT / place).rglob("*")]):
            if path.is_file():
                comment = r"//.*" if path.suffix == ".proto" else r"^\s*#.*"
                total.update(re.sub(r"\s", "", re.sub(comment, "", path.read_text(), flags=re.M)).encode())
    return total.hexdigest()[:16]


parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("decision", nargs="?", choices=["raise", "keep"])
decision = parser.parse_args().decision
header = HEADER.read_text()
version, known = re.search(r'"([\d.]+)"', header)[1], re.search(r"content (\w+)", header)[1]
if not decision:
    if known != content():
        print(f"Messages, tables, maps or battles have changed since version {version}. Before the next release: "
              f"'tools/version.py raise' if older games can't play with the new server, else 'tools/version.py keep'")
    sys.exit()
if decision == "raise":
    series, last = version.rsplit(".", 1)
    header = header.replace(f'"{version}"', f'"{series}.{int(last) + 1}"')
HEADER.write_text(header.replace(f"content {known}", f"content {content()}"))
print(f"Commit this, and mark the commit that you release: git tag release-{datetime.date.today()}")
