#!/usr/bin/env python3
"""generate.py NAME PROGRAM SOURCES…: generates assets from the files in the folders SOURCES with PROGRAM, whose code is in tools/NAME.

This takes minutes, so results are cached in ~/.cache/tarskwar, and only copied when the same files are built again, in any
checkout or build. Comments and whitespace in the code don't count."""
import fcntl
import filecmp
import hashlib
import os
import re
import shutil
import subprocess
import sys
from pathlib import Path

KEPT = 6  # cached results per program
CACHE = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache") / "tarskwar"


def files_in(folder):
    return sorted(path.relative_to(folder) for path in Path(folder).rglob("*") if path.is_file())


def code_of(folders):
    """The sources of a program, and the engine's sources that it includes, since these write the file formats."""
    own = [Path(folder) / file for folder in folders for file in files_in(folder)]
    included = re.findall(r'^#include "(.+)"', "".join(file.read_text() for file in own), re.MULTILINE)
    engine = [Path(header).with_suffix(end) for header in included for end in (".h", ".cpp")]
    return {file for file in own + engine if file.is_file()}


def without_comments(code):
    """Keeps string literals, which may contain //."""
    code = re.sub(rb"""("(?:\\.|[^"\\\n])*"|'(?:\\.|[^'\\\n])')|//[^\n]*""", lambda match: match[1] or b"", code)
    return b" ".join(code.split())


def sum_of(files):
    sums = hashlib.sha1()
    for file in sorted(files):
        content = file.read_bytes()
        if file.suffix in (".h", ".cpp"):
            content = without_comments(content)
        sums.update(f"{file} {len(content)}\n".encode() + content)
    return sums.hexdigest()


def make(made, program, sources):
    new = made.with_suffix(".new")
    shutil.rmtree(new, ignore_errors=True)
    (new / "assets").mkdir(parents=True)
    if subprocess.run([program, *sources, new / "assets"]).returncode:
        sys.exit(1)  # the program has said why
    new.rename(made)


def drop_oldest(name):
    kept = sorted((path for path in CACHE.glob(f"{name}-*") if path.suffix == ""), key=lambda path: -path.stat().st_mtime)
    for path in kept[KEPT:]:
        shutil.rmtree(path, ignore_errors=True)
        path.with_suffix(".lock").unlink(missing_ok=True)


def install(made, name):
    """A game may be running, so each file is replaced atomically, and deleted files go last."""
    Path("build/data").mkdir(parents=True, exist_ok=True)
    listed = Path("build/data") / f"{name}.files"
    before = listed.read_text().splitlines() if listed.exists() else []
    files = files_in(made)
    for file in files:
        target = "build" / file
        if target.exists() and filecmp.cmp(made / file, target, shallow=False):
            continue
        target.parent.mkdir(parents=True, exist_ok=True)
        beside = target.with_name(target.name + ".new")
        shutil.copyfile(made / file, beside)
        beside.replace(target)
    for file in set(before) - set(map(str, files)):
        ("build" / Path(file)).unlink(missing_ok=True)
    listed.write_text("".join(f"{file}\n" for file in files))


def main(name, program, *sources):
    files = code_of([f"tools/{name}", "tools/modelling"]) | {Path(folder) / file for folder in sources for file in files_in(folder)}
    made = CACHE / f"{name}-{sum_of(files)}"
    CACHE.mkdir(parents=True, exist_ok=True)
    with open(made.with_suffix(".lock"), "w") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)  # waits for other builds that generate the same
        if not made.exists():
            make(made, program, sources)
        os.utime(made)
        install(made, name)
    drop_oldest(name)


main(*sys.argv[1:])
