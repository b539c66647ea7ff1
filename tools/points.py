#!/usr/bin/env python3
"""points.py SHEET FILE: packs the analytics points for platform/journal/PointTable.h: their number, then four strings for each."""
import pathlib
import struct
import sys


def packed(text):
    data = text.encode()
    length, head = len(data), bytearray()
    while length > 0x7F:
        head.append(length & 0x7F | 0x80)
        length >>= 7
    return bytes(head) + bytes([length]) + data


source, target = map(pathlib.Path, sys.argv[1:])
lines = [line for line in source.read_text(encoding="utf-8").splitlines() if line.strip() and not line.startswith("#")]
points = [line.split("\t") for line in lines[1:]]
for point in points:
    if len(point) != 4 or not all(cell.isdigit() for cell in point[:3]):
        sys.exit(f"{source}: three numbers and a name are needed: {point}")
target.parent.mkdir(parents=True, exist_ok=True)
target.write_bytes(struct.pack("<i", len(points)) + b"".join(packed(cell) for point in points for cell in point))
