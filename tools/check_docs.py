#!/usr/bin/env python3
"""Checks that the files and names in `backticks` in all READMEs and in ARCHITECTURE.md still exist, and the files and tables that the
comments in sheets of data/ name. Takes no arguments."""
import argparse
import pathlib
import re
import sys

from project_files import project_files

argparse.ArgumentParser(description=__doc__).parse_args()
files = [name for name in project_files() if name != "compile_commands.json"]
paths = {"/" + name for name in files} | {"/" + str(parent) for name in files for parent in pathlib.Path(name).parents}
stems = {path.rsplit(".", 1)[0] if "." in path.rsplit("/", 1)[-1] else path for path in paths}
words = set()
for name in files:
    if not name.endswith((".md", ".png", ".jpg", ".ogg")) and pathlib.Path(name).stat().st_size < 4_000_000:
        words.update(re.findall(r"[A-Za-z_]\w+", pathlib.Path(name).read_text(errors="replace")))
words.update(word for path in paths for word in re.findall(r"\w+", path))

# examples of files and names that readers would add
EXAMPLE = re.compile(r"Mine|My[A-Z]|NAME|Salute|salute|SALUTE|MINE")
OPTIONAL = ("build/", "GUI/", "Fonts/", "protocol/PROTO_", "tables/rows_", "data/server/web/poster.jpg",
            "data/assets/Datas/Languages/MultiLanguage/", "languages/texts")  # generated, optional, or a test


def exists(path):
    """Whether a file or folder has this path at its end. The extension may be missing; * and … match anything."""
    path = path.rstrip("/")
    if re.search(r"[*…<]", path):
        pattern = re.compile("(^|/)" + re.sub(r"\\\*|…|<\w+>", ".*", re.escape(path)) + r"(\.\w+)*$")
        return any(pattern.search(known) for known in paths)
    return any(known.endswith("/" + path) for known in paths) or any(known.endswith("/" + path) for known in stems)


def holds(path, word):
    """Whether a file with this path, or in this folder, contains the word."""
    found = [name for name in files if f"/{name}".startswith(f"/{path}") or f"/{path}" in f"/{name}"]
    return any(word in pathlib.Path(name).read_text(errors="replace") for name in found if name.endswith((".h", ".cpp")))


faults = []
for document in [name for name in files if name.endswith(".md")]:
    fenced = False
    for number, line in enumerate(pathlib.Path(document).read_text().split("\n"), 1):
        fenced ^= line.lstrip().startswith("```")
        for mark in [] if fenced else re.findall(r"`([^`]+)`", line):
            if EXAMPLE.search(mark):
                continue
            for path in re.findall(r"(?<!\S)(?:[\w…*<>-]+/)+[\w.…*<>{},-]*", mark):
                choice = re.search(r"{(.*)}", path)  # a/{b,c}.h
                for one in [path.replace(choice[0], name) for name in choice[1].split(",")] if choice else [path]:
                    if not one.startswith(OPTIONAL) and not exists(one):
                        faults.append(f"{document}:{number}: there is no {one}")
            for word in re.findall(r"(?<![\w/.…<-])[A-Z][a-z]\w{3,}(?![\w/.…*-])", mark):
                if word not in words:
                    faults.append(f"{document}:{number}: nothing is called {word}")
    for word, path in re.findall(r"`([A-Z]\w+)` \(`([\w/.]+)`[,)]", pathlib.Path(document).read_text().replace("\n", " ")):
        if not EXAMPLE.search(word + path) and not path.startswith(OPTIONAL) and not path.endswith(".md") and exists(path) and not holds(path, word):
            faults.append(f"{document}: {path} has no {word}")
tables = set(re.findall(r"\bStd\w+", pathlib.Path("tables/tables.schema").read_text()))  # and columns
for sheet in [name for name in files if re.match(r"data/(server|tables)/.*\.tsv$", name)]:
    for number, line in enumerate(pathlib.Path(sheet).read_text().split("\n"), 1):
        if line.startswith("#"):
            named = re.findall(r"[\w./-]+\.(?:tsv|txt|h|cpp|py)\b", line)
            faults += [f"{sheet}:{number}: there is no {path}" for path in named if not exists(path)]
            named = re.findall(r"\bStd[A-Z]\w+(?![\w.])", line)
            faults += [f"{sheet}:{number}: there is no table {name}" for name in named if name not in tables]
print("\n".join(faults) if faults else "all names in the documents exist")
sys.exit(bool(faults))
