#!/usr/bin/env python3
"""mint.py CHANGES…: searches the output of `mint` for combinations of requests that return to the initial state, but with more goods.
Needs glpsol (apt install glpk-utils).

Each kind of request is a variable: how often it is sent. For each thing, all changes must add up to zero or more, and the sum of
all surpluses is maximised. A gain of 0 means that no combination creates something from nothing."""
import collections
import json
import pathlib
import subprocess
import sys
import tempfile

# number of samples that is needed to use the average of a random change; with fewer, the worst result counts
ENOUGH = 40
STATES = ("row ", "tally ", "bought ")  # must return to their initial values
GOODS = ("money ", "item ")


def read(names):
    """(key, count, change) of each kind."""
    for name in names:
        for text in open(name, encoding="utf8", errors="replace"):
            line = json.loads(text)
            worst = line["least"]
            change = {thing: amount if line["count"] >= ENOUGH or amount < 0 or thing.startswith(STATES) else worst.get(thing, 0)
                      for thing, amount in line["change"].items()}
            change = {thing: amount for thing, amount in change.items() if abs(amount) > 1e-9}
            if change: yield line["key"], line["count"], change


def in_cycles(kinds):
    """Removes requests that can't be part of a cycle: they need something that no request gives, or change a state permanently."""
    while True:
        signs = collections.defaultdict(set)
        for _, _, change in kinds:
            for thing, amount in change.items(): signs[thing].add(amount > 0)
        kept = [kind for kind in kinds if all(len(signs[thing]) == 2 or (amount > 0 and not thing.startswith(STATES))
                                              for thing, amount in kind[2].items())]
        if len(kept) == len(kinds): return kept
        kinds = kept


def solve(kinds, things):
    """The values of all variables: x… for kinds, g… for goods that are left over."""
    terms = collections.defaultdict(list)
    for number, (_, _, change) in enumerate(kinds):
        for thing, amount in change.items(): terms[thing].append(f"{amount:+.6f} x{number}")
    goods = [at for at, thing in enumerate(things) if thing.startswith(GOODS)]
    if not goods: return {}  # nothing that is worth something can be gained in a cycle
    with tempfile.TemporaryDirectory() as folder:
        problem, answer = pathlib.Path(folder, "problem.lp"), pathlib.Path(folder, "answer")
        with open(problem, "w") as out:
            out.write("Maximize\n gain: " + "\n ".join(f"+ g{at}" for at in goods) + "\nSubject To\n")
            for at, thing in enumerate(things):
                left = f" - g{at}" if at in goods else ""
                out.write(f" r{at}: " + "\n  ".join(terms[thing]) + left + (" = 0\n" if thing.startswith(STATES) else " >= 0\n"))
            out.write("Bounds\n" + "".join(f" 0 <= g{at} <= 1\n" for at in goods) + "End\n")
        subprocess.run(["glpsol", "--lp", problem, "--tmlim", "60", "-o", answer], stdout=subprocess.DEVNULL, check=True)
        values = {}
        for line in answer.read_text().splitlines():
            words = line.split()  # "  12 x7  B  0.25 …"
            if len(words) > 3 and words[0].isdigit() and words[1][:1] in "xg" and words[1][1:].isdigit():
                values[words[1]] = float(words[3])
        return values


kinds = in_cycles(list(read(sys.argv[1:])))
things = sorted({thing for _, _, change in kinds for thing in change})
print(len(kinds), "kinds of changes,", len(things), "things")
values = solve(kinds, things) if kinds else {}
gains = [things[int(name[1:])] for name, value in values.items() if name[0] == "g" and value > 1e-7]
print("gains:", ", ".join(gains) or "none: nothing comes from nothing")
for name, value in values.items():
    if name[0] != "x" or value <= 1e-7: continue
    key, count, change = kinds[int(name[1:])]
    print(f"  {value:.6f} times ({count} seen) {key[:160]}")
    print("     brings", {thing: round(amount, 3) for thing, amount in change.items() if amount > 0})
sys.exit(bool(gains))
