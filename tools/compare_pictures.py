#!/usr/bin/env python3
"""Shows what players see otherwise than in another revision, pixel by pixel.

    tools/compare_pictures.py REVISION [--only WORD] [--build play]

Builds that revision in build/pictures. Then both games take the same pictures (tests/pictures/pictures.cpp): of all screens, as a
rich player and as a newcomer, and of battles, at 4:3, 16:9 and 21:9. Open build/pictures/index.html: it shows those that differ
before, after, and where, beginning with the largest difference. --only takes only those with this word in their name, such as
Shop. --build quick uses that build of this folder: the pictures are the same. JOBS=3 in the environment runs three programs at once.

QR codes always differ, since they hold the server's port, and leaves and smoke behind a convoy sometimes.
"""
import argparse
import concurrent.futures
import filecmp
import os
import pathlib
import shutil
import subprocess

ROOT = pathlib.Path(__file__).resolve().parent.parent
OUT = ROOT / "build/pictures"
JOBS = int(os.environ.get("JOBS", os.cpu_count()))
ALIKE = "5%"  # compilers round colours and places of 3D models differently
MARGIN = 40  # pixels shown around what differs
ONLY_ONE = 10**9  # instead of a number of pixels: only one revision has this picture
PROGRAM, LIST = "tests/pictures", "tests/CMakeLists.txt"


def run(*command, folder=ROOT, **more):
    return subprocess.run(command, cwd=folder, check=True, text=True, stdout=subprocess.PIPE, **more).stdout


def check_out(revision):
    """A folder with this revision and the program that takes pictures."""
    name = run("git", "rev-parse", "--short", f"{revision}^{{commit}}").strip()
    folder = OUT / name
    if not folder.exists():
        run("git", "worktree", "prune")
        run("git", "worktree", "add", "--detach", folder, name)
    if not run("git", "ls-files", PROGRAM, folder=folder):  # older than the program
        shutil.copytree(ROOT / PROGRAM, folder / PROGRAM, dirs_exist_ok=True)
        line = next(line for line in open(ROOT / LIST) if line.startswith("tw_program(pictures "))
        run("git", "checkout", LIST, folder=folder)
        with open(folder / LIST, "a") as lines:
            lines.write(line)
    return folder


def take(folder, preset, pictures, only):
    """Lets the game in this folder take its pictures."""
    subprocess.run(["tools/build", preset, "pictures", "game_data"], cwd=folder, check=True)
    shutil.rmtree(pictures, ignore_errors=True)
    pictures.mkdir(parents=True)

    def part(number):
        with open(OUT / f"{pictures.name}{number}.log", "w") as log:
            subprocess.run([f"build/{preset}/tests/pictures", pictures, str(number), str(JOBS), only], cwd=folder, check=True,
                           stdout=log, stderr=log)

    with concurrent.futures.ThreadPoolExecutor(JOBS) as pool:
        list(pool.map(part, range(JOBS)))


def difference(name):
    """How many pixels differ. Saves the part of the picture in which they are: before, after, and which they are."""
    before, after, saved = (OUT / folder / name for folder in ("before", "after", "differences"))
    if not before.exists() or not after.exists():
        shutil.copy(before if before.exists() else after, saved)
        return ONLY_ONE
    if filecmp.cmp(before, after, shallow=False):
        return 0
    marks = saved.with_suffix(".marks.png")
    compared = subprocess.run(["compare", "-metric", "AE", "-fuzz", ALIKE, "-compose", "src", "-lowlight-color", "white", before,
                               after, marks], stderr=subprocess.PIPE, text=True)
    pixels = int(float(compared.stderr.split()[0]))
    if pixels:
        area = run("convert", marks, "-bordercolor", "white", "-border", "1", "-trim", "-format", "%w %h %X %Y", "info:")
        width, height, x, y = (int(number) for number in area.split())
        part = f"{width + 2 * MARGIN}x{height + 2 * MARGIN}+{max(x - MARGIN, 0)}+{max(y - MARGIN, 0)}"
        run("convert", before, after, marks, "-crop", part, "+repage", "-bordercolor", "white", "-border", "3", "+append", saved)
    marks.unlink()
    return pixels


def compare():
    shutil.rmtree(OUT / "differences", ignore_errors=True)
    (OUT / "differences").mkdir()
    names = sorted({file.name for side in ("before", "after") for file in (OUT / side).iterdir()})
    with concurrent.futures.ThreadPoolExecutor(JOBS) as pool:
        pixels = dict(zip(names, pool.map(difference, names)))
    differing = sorted((name for name in names if pixels[name]), key=lambda name: -pixels[name])
    with open(OUT / "index.html", "w") as page:
        for name in differing:
            line = f"{name}: " + ("only in one" if pixels[name] == ONLY_ONE else f"{pixels[name]} pixels")
            print(line)
            page.write(f"<p>{line}<br><img loading=lazy style='max-width: 100%' src='differences/{name}'>\n")
    print(f"{len(differing)} of {len(names)} pictures differ: {OUT}/index.html")


def main():
    arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    arguments.add_argument("revision")
    arguments.add_argument("--only", default="")
    arguments.add_argument("--build", default="play")
    options = arguments.parse_args()
    run(ROOT / "setup", "imagemagick")
    take(check_out(options.revision), "play", OUT / "before", options.only)
    take(ROOT, options.build, OUT / "after", options.only)
    compare()


if __name__ == "__main__":
    main()
