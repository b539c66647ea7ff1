#!/usr/bin/env python3
"""Checks that no sheet of data/tables fills a column that nothing reads: whoever edits its cells would change nothing. Takes no
arguments.

A column counts as read if a source or tool mentions its name, in any table, also as a text that is filled, such as "vipBuy{0}{1}"; of
columns with numbers, such as Reward1, one mention is enough for all."""
import argparse
import pathlib
import re
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parent))
import sheets  # noqa: E402
from project_files import project_files  # noqa: E402
from tablegen import member, read_schema  # noqa: E402

argparse.ArgumentParser(description=__doc__).parse_args()
words, patterns = set(), set()
for name in project_files(".cpp", ".h", ".py"):
    if not name.startswith("tests/"):
        text = pathlib.Path(name).read_text(encoding="utf-8")
        words.update(re.findall(r"\w+", text))
        patterns.update(re.findall(r'"([A-Za-z]\w*\{\d\}[\w{}]*)"', text))
filled = re.compile("|".join(re.sub(r"\{\d\}", r"\\w+", pattern) for pattern in sorted(patterns)))


def is_read(column):
    series = re.match(r"(\w*?[A-Za-z_])\d+(\w*)$", column)
    return member(column) in words or filled.fullmatch(column) or series and (series[1] in words or series[1] + "1" + series[2] in words)


faults = []
for _, tables in read_schema(pathlib.Path("tables/tables.schema")):
    for table, columns in tables:
        unread = {column for column, _, _ in columns[1:] if not is_read(column)}
        for sheet in sorted(pathlib.Path("data/tables").glob(f"{table}*.tsv")) if unread else ():
            if sheet.name.split(".")[0] != table:
                continue
            rows = sheets.read(sheet)
            for column in rows[0] if rows else ():
                if column in unread and any(row[column] not in ("", "0") for row in rows):
                    faults.append(f"{sheet}: nothing reads the column {column} of {table}. Delete it here, or read it")
print("\n".join(faults), end="\n" if faults else "")
sys.exit(bool(faults))
