#!/usr/bin/env python3
"""Reports rows of StdFunctionOpen whose function nothing asks for: a rank would announce and open what doesn't exist.

A function is asked for by its name in the sources (FunctionType::Paint), or by its number in a table of screens, shops or modes.
"""
import pathlib
import re
import sys

import sheets

TABLES = pathlib.Path("data/tables")
COLUMNS = (("StdQuickJump", "id"), ("StdQuickJump", "stdFunctionId"), ("StdShopRank", "FunctionOpen"), ("StdWelfare", "functionopenID"),
           ("StdRoomMatchMode", "functionId"), ("StdAdvertising", "Function"))


def rows(table):
    for path in sorted([*TABLES.glob(f"{table}.tsv"), *TABLES.glob(f"{table}.*.tsv")]):
        yield from sheets.read(path)


def numbers():
    """The values of FunctionType, by name."""
    body = re.search(r"enum class FunctionType[^{]*\{(.*?)\};", pathlib.Path("tables/enums.h").read_text(encoding="utf-8"), re.S)[1]
    value, all = -1, {}
    for name, given in re.findall(r"^\s*(\w+)(?:\s*=\s*(\d+))?", body, re.M):
        value = int(given) if given else value + 1
        all[name] = str(value)
    return all


def asked():
    known = numbers()
    ids = {row.get(column) for table, column in COLUMNS for row in rows(table)}
    for folder in pathlib.Path(".").iterdir():
        if folder.name in ("build", "tests", "tables") or not folder.is_dir():
            continue
        for path in [*folder.rglob("*.cpp"), *folder.rglob("*.h")]:
            ids |= {known.get(name) for name in re.findall(r"FunctionType::(\w+)", path.read_text(encoding="utf-8"))}
    return ids


ids = asked()
faults = [row["ID"] for row in rows("StdFunctionOpen")
          if int(row["level"]) > 1 and row["ID"] not in ids and not row.get("redpoint_contrl")]
for id in faults:
    print(f"data/tables/StdFunctionOpen.tsv: nothing asks for the function {id}")
sys.exit(bool(faults))
