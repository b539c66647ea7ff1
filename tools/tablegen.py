#!/usr/bin/env python3
"""tablegen.py SCHEMA OUT: generates the row classes and column tables of each group, and rows.cpp, the list of all tables.

Unchanged files aren't rewritten, so that a new column only rebuilds what uses its group."""
import pathlib
import re
import sys

# Kinds of columns: mark in the schema, ColumnKind, C++ member.
KINDS = {
    "": ("Int", "std::int32_t {name} = 0;"),
    "f": ("Float", "float {name} = 0;"),
    "s": ("Text", "std::string {name};"),
    "t": ("Text", "std::string {name};"),
    "i": ("Int", "std::int32_t {name} = 0;"),
    "m": ("Int", "std::int32_t {name} = 0;"),
    "l": ("Text", "std::string {name};"),
    "b": ("Bool", "bool {name} = false;"),
    "[]": ("IntArray", "std::array<std::int32_t, {count}> {name}{{}};"),
    "p[]": ("PairArray", "std::array<float, {count}> {name}{{}};"),
}
NAMES = {"t": "Text", "i": "Item", "m": "Currency", "l": "Items"}  # marks of columns whose cells name something else
KEYWORDS = {"default", "delete", "template", "switch", "case", "class", "new", "operator", "private", "public"}


def read_schema(path):
    """[(group, [(class, [(column, kind mark, count)])])]"""
    groups = []
    for number, line in enumerate(path.read_text().splitlines(), 1):
        fault = lambda text: sys.exit(f"{path}:{number}: {text}")
        if not line.strip() or line.startswith("#"):
            continue
        if heading := re.fullmatch(r"\[(\w+)\]", line):
            groups.append((heading[1], []))
            continue
        words = line.split()
        if not line[0].isspace():
            if not groups:
                fault("a table without a group")
            groups[-1][1].append((words.pop(0), []))
        if not groups or not groups[-1][1]:
            fault("columns without a table")
        columns = groups[-1][1][-1][1]
        for word in words:
            column = re.fullmatch(r"(\w+)(?::([fstbpiml]))?(?:\[(\d+)\])?", word)
            kind = column and (column[2] or "") + ("[]" if column[3] else "")
            if kind not in KINDS:
                fault(f"unknown kind of column: {word}")
            if any(column[1] == name for name, _, _ in columns):
                fault(f"{column[1]} is defined twice")
            if columns and columns[-1][1].endswith("[]"):
                fault("only the last column may be an array")
            columns.append((column[1], kind, int(column[3] or 1)))
    return groups


def member(column):
    return column + "_" if column in KEYWORDS else column


def header(group, classes):
    text = "// Generated from tables/tables.schema: edit that file instead.\n#pragma once\n\n#include \"tables/row_class.h\"\n"
    if any(kind.endswith("[]") for _, columns in classes for _, kind, _ in columns):
        text += "\n#include <array>\n"
    for name, columns in classes:
        text += f"\nstruct {name} final : MetaDataBase {{\n  static const RowClass kClass;\n"
        text += "  const RowClass& Class() const override;\n\n"
        for column, kind, count in columns:
            text += "  " + KINDS[kind][1].format(name=member(column), count=count) + "\n"
        text += "};\n"
    return text


def source(group, classes, first):
    # Rows have virtual functions, so offsetof is only conditionally supported; our compilers support it.
    text = f"""// Generated from tables/tables.schema: edit that file instead.
#include "tables/rows_{group}.h"

#include <cstddef>

#pragma GCC diagnostic ignored "-Winvalid-offsetof"
"""
    for number, (name, columns) in enumerate(classes, first):
        text += f"\nstatic constexpr Column k{name}[] = {{\n"
        for column, kind, count in columns:
            text += f'    {{"{column}", ColumnKind::{KINDS[kind][0]}, {count}, offsetof({name}, {member(column)})}},\n'
        order = sorted(range(len(columns)), key=lambda i: columns[i][0])
        text += f"}};\nstatic constexpr std::uint16_t k{name}Names[] = {{{', '.join(map(str, order))}}};\n"
        text += f'constinit const RowClass {name}::kClass{{"{name}", {number}, k{name}, k{name}Names, []() -> MetaDataBase* {{ return new {name}; }}}};\n'
        text += f"const RowClass& {name}::Class() const {{ return kClass; }}\n"
    return text


def index(groups):
    text = "// Generated from tables/tables.schema: edit that file instead.\n#include \"tables/sheet.h\"\n"
    text += "".join(f'#include "tables/rows_{group}.h"\n' for group, _ in groups)
    text += "\nstatic constexpr const RowClass* kAll[] = {\n"
    text += "".join(f"    &{name}::kClass,\n" for _, classes in groups for name, _ in classes)
    text += "};\nconstinit const std::span<const RowClass* const> kRowClasses = kAll;\n"
    naming = sorted((f"{name}.{column}", NAMES[kind]) for _, classes in groups for name, columns in classes for column, kind, _ in columns if kind in NAMES)
    text += "\nstatic constexpr NamingColumn kNaming[] = {\n" + "".join(f'    {{"{name}", NamedThing::{what}}},\n' for name, what in naming)
    return text + "};\nconstinit const std::span<const NamingColumn> kNamingColumns = kNaming;\n"


def main(schema, out):
    groups = read_schema(pathlib.Path(schema))
    files = {"rows.cpp": index(groups)}
    first = 0
    for group, classes in groups:
        files[f"rows_{group}.h"] = header(group, classes)
        files[f"rows_{group}.cpp"] = source(group, classes, first)
        first += len(classes)
    folder = pathlib.Path(out)
    folder.mkdir(parents=True, exist_ok=True)
    for name, text in files.items():
        path = folder / name
        if not path.exists() or path.read_text() != text:
            path.write_text(text)


if __name__ == "__main__":
    main(*sys.argv[1:])
