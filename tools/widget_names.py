#!/usr/bin/env python3
"""Lists the widgets that a source has asked its layouts for and never found: widget_names.py NOTES

The tests write the notes into the file that the environment's WIDGET_NAMES names (tests/rig/WidgetRig.cpp); ./test asks them to.
It fails if no layout at all has the name. Other names are only listed: the tests may not have opened the layout that has them. Either add the widget, delete the code that fills it, or write WidgetName::Optional there and say why."""
import argparse
import collections
import pathlib
import re


def source(path):
    """The path within the project. The compiler's cache may have kept that of another copy of it."""
    parts = pathlib.Path(path).parts
    return next((str(one) for one in (pathlib.Path(*parts[i:]) for i in range(1, len(parts))) if one.exists()), path)


def names_in_layouts():
    names = set()
    for layout in pathlib.Path("data/ui").rglob("*.ui"):
        for words in map(str.split, layout.read_text(encoding="utf-8").splitlines()):
            if not words or words[0][0] in "#~":
                continue
            names.update(word.removeprefix("name=") for word in words if word.startswith("name="))
            name = words[0].strip('"')
            if series := re.fullmatch(r"(.*)\{(\d+)\.\.(\d+)\}(.*)", name):  # Op{1..6} makes six objects
                names.update(f"{series[1]}{i}{series[4]}" for i in range(int(series[2]), int(series[3]) + 1))
            else:
                names.add(name)
    return names


parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("notes", type=pathlib.Path)
asked = collections.defaultdict(set)
for line in parser.parse_args().notes.read_text(encoding="utf-8").splitlines():
    place, name, result = line.split("\t")
    if not source(place).startswith("tests/"):
        asked[source(place), name].add(result)

known = names_in_layouts()
missing = sorted(one for one, results in asked.items() if "found" not in results)
nowhere = [one for one in missing if one[1] not in known]
for place, name in missing:
    print(f"{place}: {name} {'is in none of its layouts' if name in known else 'is in no layout'}")
print(f"{len(asked)} widgets were looked up; {len(missing)} were never found, {len(nowhere)} exist nowhere")
raise SystemExit(bool(nowhere))
