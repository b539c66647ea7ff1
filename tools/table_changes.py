#!/usr/bin/env python3
"""Names what may not suit both a release and the present state, since players use either one's games with the other's server.

  tools/table_changes.py                     since the last release, the latest tag release-*
  tools/table_changes.py release-2026-12-31  since this tag, or any other commit

Servers send their tables to games that came with others. Both must still do what they did, which no test notices. It is in
danger where
  - a column was empty, is empty now, or has other values in all lines
  - tables or servers name a text, a picture or something else that the other games don't have."""
import argparse
import csv
import pathlib
import re
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parents[1]
FOLDER = "data/tables"


def git(*words):
    result = subprocess.run(["git", *words], cwd=ROOT, stdout=subprocess.PIPE, text=True)
    return sys.exit(1) if result.returncode else result.stdout  # git has said why


def columns(text):
    """The filled cells of each column, by the first cell of their lines."""
    lines = csv.DictReader((line for line in text.splitlines() if line.strip() and line[0] != "#"), delimiter="\t")
    filled = {}
    for line in lines:
        key = next(iter(line.values()))
        for column, cell in line.items():
            if column and cell and cell != "0":
                filled.setdefault(column, {})[key] = cell
    return filled


def words(pattern, commit, *files):
    """Those that match, outside of comments; without a commit, as they are now."""
    return set(re.findall(pattern, git("grep", "-hI", r"^[^#]", *commit, "--", *files)))


def unknown(server, game):
    """What the server of one state names, and the games of the other one don't."""
    named = words(r"[A-Za-z_]\w+", server, FOLDER, ":(glob)data/server/*.tsv") | words(r"\bID_\w+\b", server, "localserver")
    return sorted(named - words(r"[A-Za-z_]\w+", game, "data", "*.cpp", "*.h"))


parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("since", nargs="?")
since = parser.parse_args().since or git("tag", "--list", "release-*").strip().split("\n")[-1]
if not since:
    parser.error("no release has a tag yet: name a commit")
for path in git("diff", "--name-only", "--diff-filter=M", since, "--", FOLDER).split():
    before, now = columns(git("show", f"{since}:{path}")), columns((ROOT / path).read_text(encoding="utf-8"))
    for column in sorted(before.keys() | now):
        old, new = before.get(column, {}), now.get(column, {})
        both = old.keys() & new
        if not old or not new:
            print(f"{path}: {column} {'is' if old else 'was'} empty")
        elif len(both) > 1 and all(old[key] != new[key] for key in both):
            print(f"{path}: {column} has other values in all lines")
for name in unknown([], [since]):
    print(f"{name} is missing in the games of {since}")
for name in unknown([since], []):
    print(f"{name} is missing in today's games")
