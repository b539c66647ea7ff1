#!/usr/bin/env python3
"""Lists the objects of screens that no test has shown: seen_objects.py NOTES

The tests write the notes into the file that the environment's SEEN_OBJECTS names (tests/rig/SeenObjects.h); ./test asks them to.
Either the game never shows the object, or it needs a test that does, such as one of its folder. The word `unseen` in its layout
accepts it; where that isn't needed any more, this is listed, too. It is only a list: what is seen for a moment can differ from run
to run."""
import argparse
import collections
import pathlib

parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("notes", type=pathlib.Path)
objects = collections.defaultdict(set)  # by what the note says; paths in the layouts, without digits
for line in parser.parse_args().notes.read_text(encoding="utf-8").splitlines():
    what, path = line.split("\t")
    objects[what].add(path)
shown = objects["shown"]

# Of what is never shown as a whole, only the outermost object.
missing = {path for path in objects["has"] - shown if "/" not in path or path.rpartition("/")[0] in shown}
for path in sorted(missing):
    print(f"{path} is never shown")
accepted = collections.defaultdict(set)  # by name: several screens may have the same part
for path in objects["unseen"]:
    accepted[path.rpartition("/")[2]].add(path)
for paths in accepted.values():
    if paths <= shown:
        print(f"{min(paths)} is shown, and needn't be `unseen`")
print(f"{len(objects['has'])} objects of screens; {len(missing)} were never shown")
