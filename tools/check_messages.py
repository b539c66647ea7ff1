#!/usr/bin/env python3
"""Checks that every message that the game or the server's lobby sends is handled by the other one. Takes no arguments.

A message counts as handled if a source mentions its command, or on the server its record, and the protocol's area. Battles ignore
some messages on purpose, so they aren't checked."""
import argparse
import csv
import pathlib
import re
import subprocess
import sys

BATTLES = 150  # their areas begin with this number
IGNORED = {
    "SM_PONG": "TestPing reads its record",
    "SM_ITEMPACK_END": "the lobby opens after SM_DATA_END",
    "SM_LOTTERY_OPEN_STATUS": "the calendar of events already says it",
    "CM_ARENA_COUNTRY_CITY": "only sent to servers that list several areas",
}

argparse.ArgumentParser(description=__doc__).parse_args()
files = subprocess.run(["git", "ls-files", "-co", "--exclude-standard", "*.cpp", "*.h"], capture_output=True, text=True, check=True)
mentioned = {"client": set(), "server": set()}  # (area, command or record) in the sources of each side
for name in files.stdout.split("\n"):
    if name and not name.startswith(("tests/", "tools/")) and pathlib.Path(name).exists():
        text = pathlib.Path(name).read_text()
        side = "server" if name.startswith("localserver/") else "client"
        words = set(re.findall(r"\bT?[CS]M_\w+", text))
        if side == "server" and words:
            words.add("SM_ERROR")  # the answer to any request that is refused
        for area in set(re.findall(r"\bPROTO_\w+", text)) if words else ():
            mentioned[side].update((area, word) for word in words)

faults = []
with open("protocol/schema/commands.tsv", encoding="utf-8") as rows:
    for row in csv.DictReader(rows, delimiter="\t"):
        sender, area, name, record = (row[column] for column in ("direction", "area", "name", "record"))
        receiver = "server" if sender == "client" else "client"
        sent = {(area, name), (area, record)} & mentioned[sender]
        handled = {(area, name), (area, record if receiver == "server" else "")} & mentioned[receiver]
        if int(row["type"]) < BATTLES and sent and not handled and name not in IGNORED:
            place = "a …Feature.cpp in localserver" if receiver == "server" else "a …Messages.cpp of the game"
            faults.append(f"{area}::{name} is sent, but never handled: {place} needs it")
print("\n".join(faults) if faults else "every message has a handler")
sys.exit(bool(faults))
