#!/usr/bin/env python3
"""Checks that new commands and fields of the protocol are marked `[own]`: other servers, with which players also use the game,
don't know them. What these have is known by its digests in protocol/shared.txt, one for each area.

  tools/check_extensions.py          names what is new; the test `extensions` does this
  tools/check_extensions.py correct  after a type, number or mark turned out to be wrong: writes the digests"""
import argparse
import hashlib
import pathlib
import sys

sys.path.insert(0, "protocol")
import generate

SHARED = pathlib.Path("protocol/shared.txt")


def is_own(item):
    return bool(item.marks & generate.MARKS["own"])


def records_of(items):
    """The ids of the records that these commands or fields bring, with the records in them."""
    found, rest = set(), [item.record for item in items]
    while rest:
        record = rest.pop()
        if record and id(record) not in found:
            found.add(id(record))
            rest += [field.record for field in record.fields if not is_own(field)]
    return found


def digest(*words):
    return int(hashlib.sha256(" ".join(map(str, words)).encode()).hexdigest()[:12], 16)


parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("decision", nargs="?", choices=["correct"])
corrects = parser.parse_args().decision
areas = generate.read_schema(pathlib.Path("protocol/schema"))
commands = [command for area in areas.values() for command in area.commands]
fields = [field for area in areas.values() for record in generate.all_records(area.records) for field in record.fields]
ours = records_of(filter(is_own, commands + fields)) - records_of(one for one in commands if not is_own(one))

known = dict(line.split() for line in SHARED.read_text().splitlines())
now, faults = {}, []
for name, area in areas.items():
    shared = {digest(one.sender, one.type, one.command): one.name for one in area.commands if not is_own(one)}
    for record in generate.all_records(area.records):
        if id(record) not in ours:
            shared |= {digest(record.name, one.number, one.rule, one.type): f"{record.name}.{one.name}"
                       for one in record.fields if not is_own(one)}
    now[name] = f"{sum(shared):x}"
    if now[name] != known.get(name, "0"):
        new = shared.get(sum(shared) - int(known.get(name, "0"), 16), "something")  # a single one can be named
        faults.append(f"{area.path}: {new} is new or has changed. Other servers don't know it: begin the comment behind a new "
                      "field or command with [own], and leave the others as they are (protocol/README.md)")
if corrects:
    SHARED.write_text("".join(f"{name} {total}\n" for name, total in now.items() if total != "0"))
    sys.exit()
print("\n".join(faults) if faults else "nothing is new for other servers")
sys.exit(bool(faults))
