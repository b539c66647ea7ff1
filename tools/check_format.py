#!/usr/bin/env python3
"""Checks with clang-format the sources that have changed since the last check that passed."""
import argparse
import concurrent.futures
import pathlib
import shutil
import subprocess
import sys

from project_files import project_files

parser = argparse.ArgumentParser(description=__doc__)
parser.add_argument("--fix", action="store_true", help="format them instead of complaining")
fix = parser.parse_args().fix
TOOL = "clang-format-19"  # other versions format differently
if not shutil.which(TOOL):
    print(f"Not checked: this needs {TOOL}")
    sys.exit(77)  # CTest: skipped
stamp = pathlib.Path("build/format.stamp")
checked = stamp.stat().st_mtime if stamp.exists() else 0
stamp.parent.mkdir(exist_ok=True)
# its time becomes the stamp's, so that files edited during the check are checked again
begun = stamp.with_name("format.begun")
begun.touch()

changed = [n for n in project_files(".cpp", ".h") if pathlib.Path(n).stat().st_mtime > checked]
groups = [changed[i:i + 40] for i in range(0, len(changed), 40)]


def run(group):
    mode = ["-i"] if fix else ["--dry-run", "--Werror", "--ferror-limit=1"]
    return subprocess.run([TOOL, *mode, *group], capture_output=True, text=True)


with concurrent.futures.ThreadPoolExecutor() as pool:
    results = list(pool.map(run, groups))
problems = "".join(r.stderr for r in results if r.returncode)
if problems:
    print(problems, "Format with tools/check_format.py --fix", sep="\n")
    sys.exit(1)
begun.replace(stamp)
print(f"{len(changed)} changed sources are formatted")
