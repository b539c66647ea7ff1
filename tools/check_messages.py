#!/usr/bin/env python3
"""Checks that every message that the game or the server's lobby sends is handled by the other one, and that the game asks for
what it gets only when it asks (`comes` in protocol/schema/commands.tsv). Names commands that have no row there. Takes no arguments.

A message counts as handled if a source mentions its command, or on the server its record, and the protocol's area. Battles ignore
some messages on purpose, so they aren't checked."""
import argparse
import csv
import pathlib
import re
import sys

from project_files import project_files

BATTLES = 150  # their areas begin with this number
IGNORED = {
    "SM_PONG": "TestPing reads its record",
    "SM_ITEMPACK_END": "the lobby opens after SM_DATA_END",
    "CM_ARENA_COUNTRY_CITY": "only sent to servers that list several areas",
}

argparse.ArgumentParser(description=__doc__).parse_args()
mentioned = {"client": set(), "server": set()}  # (area, command or record) in the sources of each side
sources = []  # the areas, and the commands and records, that each source mentions
for name in project_files(".cpp", ".h"):
    if not name.startswith(("tests/", "tools/")):
        text = pathlib.Path(name).read_text()
        side = "server" if name.startswith("localserver/") else "client"
        words = set(re.findall(r"\bT?[CS]M_\w+", text))
        if side == "server" and words:
            words.add("SM_ERROR")  # the answer to any request that is refused
        areas = set(re.findall(r"\bPROTO_\w+", text)) if words else set()
        sources.append((areas, words))
        for area in areas:
            mentioned[side].update((area, word) for word in words)

with open("protocol/schema/commands.tsv", encoding="utf-8") as table:
    rows = list(csv.DictReader(table, delimiter="\t"))
listed = {(row["area"], row["name"]) for row in rows}
rows = [row for row in rows if int(row["type"]) < BATTLES]


def lacks_row(area, name):
    """Areas share some names, such as SM_ERROR: a source that mentions several areas may mean another one's."""
    return (area, name) not in listed and any(
        area in areas and words & {name, "T" + name} and not listed & {(other, name) for other in areas}
        for areas, words in sources)


is_sent = lambda row: {(row["area"], row["name"]), (row["area"], row["record"])} & mentioned[row["direction"]]

faults = []
for schema in sorted(pathlib.Path("protocol/schema").glob("*.proto")):
    for name in re.findall(r"^ *([CS]M_\w+) *=", schema.read_text(), re.M):
        if lacks_row(schema.stem, name):
            faults.append(f"{schema.stem}::{name} has no row in protocol/schema/commands.tsv")
for row in rows:
    area, name = row["area"], row["name"]
    receiver = "server" if row["direction"] == "client" else "client"
    handled = {(area, name), (area, row["record"] if receiver == "server" else "")} & mentioned[receiver]
    if is_sent(row) and not handled and name not in IGNORED:
        place = "a …Feature.cpp in localserver" if receiver == "server" else "a …Messages.cpp of the game"
        faults.append(f"{area}::{name} is sent, but never handled: {place} needs it")
    if row["comes"].startswith("asked") and (handled or is_sent(row)):
        requests = [one for one in rows if name in one["answers"].split() and area == one["area"]
                    or f"{area}.{name}" in one["answers"].split()]
        if not any(is_sent(one) for one in requests):
            wanted = " or ".join(one["name"] for one in requests) or "a request that it answers"
            faults.append(f"{area}::{name} comes only when asked, but the game never sends {wanted}")
print("\n".join(faults) if faults else "every message has a handler")
sys.exit(bool(faults))
