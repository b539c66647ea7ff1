#!/usr/bin/env python3
"""boards.py: generates the five boards of the board game, data/boards/Mapdata1.txt to Mapdata5.txt: 50 cells along a line, as far
apart as it allows. Format, separated by "|": 2 (the view scrolls in both directions), the board's size, then x,y,depth of each cell,
relative to the board's middle."""
import math, pathlib

WIDE, HIGH, CELLS, LEAST = 1290, 516, 50, 70  # units; LEAST: minimum distance of two cells, whose images are 66 wide
L, R, T, B = 60, WIDE - 60, 66, HIGH - 66     # limits of the line


def rows(n):                                   # back and forth
    step, line = (B - T) / (n - 1), []
    for i in range(n):
        y = T + i * step
        line += [(L, y), (R, y)] if i % 2 == 0 else [(R, y), (L, y)]
    return line


def columns(n):
    step, line = (R - L) / (n - 1), []
    for i in range(n):
        x = L + i * step
        line += [(x, B), (x, T)] if i % 2 == 0 else [(x, T), (x, B)]
    return line


def inwards():                                 # a spiral to the middle
    gap, line, left, right, top, bottom = (B - T) / 3.1, [(L, T)], L, R, T, B
    while bottom - top > 60:
        line += [(right, top), (right, bottom), (left, bottom)]
        top += gap
        line.append((left, top))
        left, right, bottom = left + gap, right - gap, bottom - gap
    return line


def waves():                                   # three wavy rows
    def river(y, to, high=52): return [(L + (R - L) * (i / 60 if to else 1 - i / 60), y + high * math.sin(i / 60 * 4 * math.pi)) for i in range(61)]
    return river(T + 46, True) + river((T + B) / 2 + 2, False, -52) + river(B - 46, True)


LINES = (rows(4), columns(11), inwards(), waves(), list(reversed(rows(4))))


def places(line):
    lengths = [math.dist(a, b) for a, b in zip(line, line[1:])]
    whole, out = sum(lengths), []
    for i in range(CELLS):
        at, left = 0, whole * i / (CELLS - 1)
        while at < len(lengths) - 1 and left > lengths[at]: left -= lengths[at]; at += 1
        (x, y), (u, v), share = line[at], line[at + 1], min(1, left / max(lengths[at], 1e-9))
        out.append((round(x + (u - x) * share), round(y + (v - y) * share)))
    return out


def main():
    for number, line in enumerate(LINES, 1):
        all_ = places(line)
        nearest = min(math.dist(a, b) for i, a in enumerate(all_) for b in all_[:i])
        print(f"Mapdata{number}: nearest places {nearest:.0f} apart" + ("" if nearest >= LEAST else "  TOO NEAR"))
        text = "|\n".join(["2", f"{WIDE},{HIGH}"] + [f"{x - WIDE // 2},{y - HIGH // 2},{i + 1}" for i, (x, y) in enumerate(all_)])
        pathlib.Path("data/boards", f"Mapdata{number}.txt").write_text(text + "\n")


main()
