#!/usr/bin/env python3
"""Turns protocol/schema into C++: generate.py SCHEMA OUT writes a header and a source for each .proto file, and a
list of them all. Files whose text stays the same aren't touched, so that nothing rebuilds for them."""
import pathlib
import re
import sys
from dataclasses import dataclass, field

ROOT = pathlib.Path(__file__).resolve().parent.parent
sys.path.insert(0, str(ROOT / "tools"))
import tablegen

# Number lists may arrive packed, except in the areas of logins, matches and battles.
UNPACKED = set("""PROTO_ROOM_MAIN PROTO_ROLE PROTO_PING_PONG PROTO_CUSTOM_PARAM PROTO_MATCH PROTO_ENDLESS_FIGHT
    PROTO_ARENA_MAIN PROTO_ARENA_LOADING PROTO_ARENA_LOGIC PROTO_FRAME_SyncAction PROTO_LOGIN PROTO_BATTLE_MATCH
    BATTLE_ROLE_DATA TOKEN_CHECK USER_REGISTER""".split())

# Type in the schema: kind in the field table, C++ type.
SCALARS = {
    "uint32": ("Uint32", "std::uint32_t"), "int32": ("Int32", "std::int32_t"), "uint64": ("Uint64", "std::uint64_t"),
    "int64": ("Int64", "std::int64_t"), "bool": ("Bool", "bool"), "float": ("Float", "float"),
    "string": ("Text", "std::string"), "bytes": ("Bytes", "proto::Bytes"),
}
NUMBERS = {"uint32", "int32", "uint64", "int64", "float", "string"}  # in texts, such as ids, if they are marked so
KEYWORDS = set("""and auto bool break case catch char class const continue default delete do double else enum explicit
    export extern false float for friend if inline int long namespace new not operator or private protected public
    register return short signed sizeof static struct switch template this throw true try typedef union unsigned using
    virtual void volatile while xor""".split())


class SchemaError(Exception):
    pass


# What a comment can begin with, in brackets, for a server that speaks only the protocol's core (README.md).
MARKS = {"own": 1, "event": 2, "kept": 4}
TABLES = {name: [column for column, _, _ in columns]
          for _, tables in tablegen.read_schema(ROOT / "tables/tables.schema") for name, columns in tables}
FIRST_DATE = 10**9  # in 2001; numbers of seconds are lower


@dataclass
class Meaning:
    """What a mark such as [StdItem or 0] says of a field's values: each is in one of these tables or ranges."""
    mark: str
    table: str = ""
    column: str = ""  # none: the rows' id
    lowest: int = 0
    highest: int = 0


def read_meaning(mark):
    meanings = []
    for text in mark.split(" or "):
        place = re.fullmatch(r"(Std\w+)(?:\.(\w+))?", text)
        numbers = re.fullmatch(r"(-?\d+)(?: to (\d+))?", text)
        least = re.fullmatch(r"from (\d+)", text)
        if place and place[1] not in TABLES:
            raise ValueError(f"there is no table {place[1]}")
        if place and place[2] and place[2] not in TABLES[place[1]]:
            raise ValueError(f"{place[1]} has no column {place[2]}")
        if text == "date":
            meanings += [Meaning(mark), Meaning(mark, lowest=FIRST_DATE, highest=2**32 - 1)]
        elif text == "seconds":
            meanings.append(Meaning(mark, highest=FIRST_DATE - 1))
        elif place:
            meanings.append(Meaning(mark, place[1], place[2] or ""))
        elif numbers:
            meanings.append(Meaning(mark, lowest=int(numbers[1]), highest=int(numbers[2] or numbers[1])))
        elif least:
            meanings.append(Meaning(mark, lowest=int(least[1]), highest=2**63 - 1))
        else:
            raise ValueError(f"[{text}] is none of {', '.join(MARKS)}, date, seconds, 1 to 5, from 1, StdItem, StdItem.type")
    return meanings


@dataclass
class Member:  # of an enumeration
    name: str
    number: int
    comment: str
    marks: int = 0


@dataclass
class Enum:
    name: str
    comment: str
    members: list = field(default_factory=list)
    area: str = ""


@dataclass
class Field:
    rule: str
    type: str
    name: str
    number: int
    comment: str
    marks: int = 0
    meanings: list = field(default_factory=list)
    record: object = None  # the type, when it is a record
    enum: object = None  # the type, when it is an enumeration


@dataclass
class Record:
    name: str  # within its area, with the records around it: Log.Content
    comment: str
    fields: list = field(default_factory=list)
    records: list = field(default_factory=list)
    area: str = ""
    commands: list = field(default_factory=list)


class Parser:
    """Reads one .proto file: package, imports, enumerations and records, with the comments that end their lines."""

    def __init__(self, path):
        self.path, self.tokens, self.comments, self.at = path, [], {}, 0
        for number, line in enumerate(path.read_text().splitlines(), 1):
            code, _, comment = line.partition("//")
            self.comments[number] = comment.strip()
            self.tokens += [(token, number) for token in re.findall(r'"[^"]*"|[\w.]+|\S', code)]
        self.area, self.imports, self.enums, self.records, self.commands = "", [], [], [], []
        while self.at < len(self.tokens):
            self.statement()

    def next(self, pattern=r"[\w.]+"):
        token, self.line = self.tokens[self.at] if self.at < len(self.tokens) else ("the end", self.line)
        if not re.fullmatch(pattern, token):
            raise SchemaError(f"{self.path}:{self.line}: {token} isn't expected here")
        self.at += 1
        return token

    def number_and_end(self):
        self.next("=")
        number = int(self.next(r"-?\d+"))
        self.next(";")
        marks, comment = re.fullmatch(r"(?:\[([^\]]*)\])? *(.*)", self.comments[self.line]).groups()
        marks = marks.split(", ") if marks else []
        try:
            meanings = [meaning for mark in marks if mark not in MARKS for meaning in read_meaning(mark)]
        except ValueError as error:
            raise SchemaError(f"{self.path}:{self.line}: {error}")
        return number, comment, sum(MARKS.get(mark, 0) for mark in marks), meanings

    def statement(self):
        word = self.next("syntax|package|import|enum|message")
        if word == "enum":
            self.enums.append(self.enum())
        elif word == "message":
            self.records.append(self.record(""))
        else:
            if word == "syntax":
                self.next("=")
            value = self.next(r'"[^"]*"|\w+').strip('"')
            self.next(";")
            if word == "package":
                self.area = value
            elif word == "import":
                self.imports.append(value.removesuffix(".proto"))

    def enum(self):
        enum = Enum(self.next(), "", area=self.area)
        self.next("{")
        enum.comment = self.comments[self.line]
        taken = {}
        while (name := self.next(r"\w+|\}")) != "}":
            if name == "option":  # allow_alias, for two names of one number
                while self.next(r"\S+") != ";":
                    pass
                taken = None
            else:
                enum.members.append(Member(name, *self.number_and_end()[:3]))
                self.check_number(taken, enum.members[-1])
        return enum

    def check_number(self, taken, member):
        """`taken` maps the numbers that the enumeration or record has used so far to their names."""
        if taken is not None and taken.setdefault(member.number, member.name) != member.name:
            raise SchemaError(f"{self.path}:{self.line}: {member.name} and {taken[member.number]} both have the "
                              f"number {member.number}")

    def record(self, outer):
        record = Record(outer + self.next(), "", area=self.area)
        self.next("{")
        record.comment = self.comments[self.line]
        taken = {}
        while (rule := self.next(r"required|optional|repeated|message|\}")) != "}":
            if rule == "message":
                record.records.append(self.record(record.name + "."))
            else:
                record.fields.append(Field(rule, self.next(), self.next(), *self.number_and_end()))
                self.check_number(taken, record.fields[-1])
        return record


def all_records(records):
    """Records with those nested in them, inner ones first."""
    return [r for record in records for r in [*all_records(record.records), record]]


def resolve(areas):
    """Finds the type of every field, and puts records behind those that they hold by value."""
    for area in areas.values():
        known = {}
        for other in [areas[name] for name in area.imports] + [area]:
            for type in other.enums + all_records(other.records):
                known[f"{other.area}.{type.name}"] = type
                if other is area:
                    known[type.name] = type
        for record in all_records(area.records):
            for f in record.fields:
                if f.meanings and f.type not in NUMBERS:
                    raise SchemaError(f"{area.path}: {record.name}.{f.name} can't be [{f.meanings[0].mark}]: it is no number")
                if f.type in SCALARS:
                    continue
                type = known.get(f.type)
                if type is None:
                    raise SchemaError(f"{area.path}: {record.name}.{f.name} has the unknown type {f.type}")
                f.record, f.enum = (type, None) if isinstance(type, Record) else (None, type)
        area.records = sort_records(area)


def sort_records(area):
    top = {record.name: record for record in area.records}
    done, sorted_records = {}, []

    def visit(record):
        if done.get(record.name) is False:
            raise SchemaError(f"{area.path}: {record.name} contains itself")
        if record.name in done:
            return
        done[record.name] = False
        for inner in all_records([record]):
            for f in inner.fields:
                outer = f.record and f.record.area == area.area and top[f.record.name.split(".")[0]]
                if outer and outer is not record:
                    visit(outer)
                elif outer and f.record is record:
                    raise SchemaError(f"{area.path}: {record.name} contains itself")
        done[record.name] = True
        sorted_records.append(record)

    for record in area.records:
        visit(record)
    return sorted_records


def command_types(areas):
    """The numbers of all areas with their names. Newer areas define their number themselves."""
    types = {}
    for area in areas.values():
        for member in (m for e in area.enums if e.name == "CMD_TYPE" for m in e.members):
            if member.number in types:
                raise SchemaError(f"{area.path}: {member.name} has the number {member.number}, which "
                                  f"{types[member.number]} has already; free ones for the lobby: "
                                  + ", ".join(map(str, sorted(set(range(10, 150)) - set(types))[:8])))
            types[member.number] = member.name
    return types


@dataclass
class Command:  # a row of commands.tsv
    sender: str
    type: int
    command: int
    name: str
    record: object  # None: it has no body
    comes: str  # of a message: alone, asked, change, part or "asked part"
    marks: int
    answers: list = field(default_factory=list)  # of a request: the messages that end its wait, as (type, command)
    after: object = None  # of a message: the one that clears what this one brings, or that it is about


def read_commands(path, areas):
    """Checks the rows of commands.tsv and gives them to their areas."""
    rows, types = {}, command_types(areas)  # by sender, type and command
    fault = lambda number, what: SchemaError(f"{path}:{number}: {what}")
    for number, line in enumerate(path.read_text().splitlines()[1:], 2):
        if not re.fullmatch(r"(client|server)\t\d+\t\d+\t\w+\t\w+\t(\w+|-)\t(\w[\w. ]*|-)\t(alone|asked|change|part|asked part|-)( after [\w.]+)?", line):
            raise fault(number, "needs sender, type, command, name, area, record, answers and comes, with tabs between them")
        sender, type, command, name, area, record, answers, comes = line.split("\t")
        comes, _, after = comes.partition(" after ")
        if area not in areas:
            raise fault(number, f"there is no area {area}")
        members = {(m.name, m.number): m for e in areas[area].enums for m in e.members}
        if (name, int(command)) not in members:
            raise fault(number, f"{area} has no command {name} = {command}")
        if int(type) not in types:
            raise fault(number, f"no CMD_TYPE has the number {type}")
        if name[0] != sender[0].upper():
            raise fault(number, f"{name} isn't sent by the {sender}")
        if (sender, type, command) in rows:
            raise fault(number, f"{sender} {type}/{command} stands here twice")
        if (sender == "client") != (comes == "-") or (sender == "server" and answers != "-"):
            raise fault(number, "a request has answers, and a message says how it comes")
        found = next((r for r in areas[area].records if r.name == record), None)
        if record != "-" and not found:
            raise fault(number, f"{area} has no record {record}")
        if sender == "client" and found and not found.fields:
            raise fault(number, f"a request without fields would never be sent: write - instead of {record}, delete the "
                                f"record, and send and handle {name} by type and command")
        row = Command(sender, int(type), int(command), name, found, comes, members[name, int(command)].marks)
        rows[sender, type, command] = (number, row, area, [] if answers == "-" else answers.split(), after)
        if found:
            found.commands.append(row)
        areas[area].commands.append(row)
    messages = {(area, row.name): row for _, row, area, *_ in rows.values() if row.sender == "server"}
    for number, row, area, answers, after in rows.values():
        def message(name):  # SM_MINE, or PROTO_ITEMPACK.SM_ITEMPACK_ADD from another area
            other, _, name = name.rpartition(".")
            if (other or area, name) not in messages:
                raise fault(number, f"no server sends {name}")
            return messages[other or area, name]
        row.answers += [(one.type, one.command) for one in map(message, answers)]
        row.after = message(after) if after else None


def cpp_type(area, f):
    if f.type in SCALARS:
        type = SCALARS[f.type][1]
    else:
        found = f.record or f.enum
        type = ("" if found.area == area.area else found.area + "::") + found.name.replace(".", "::")
    if f.rule == "repeated":
        if f.type in ("bool", "bytes"):
            raise SchemaError(f"{area.path}: no list of {f.type}, please: {f.name}")
        return f"std::vector<{type}>"
    if f.record:
        return f"proto::One<{type}>"
    return "proto::Text" if f.type == "string" and f.rule == "required" else type


def member_name(f):
    return f.name + "_" if f.name in KEYWORDS else f.name


def comment(text):
    return f"  // {text}" if text else ""


def struct(area, record, indent=""):
    commands = ", ".join(f"{row.sender} {row.type}/{row.command} {row.name}" for row in record.commands)
    notes = "; ".join(note for note in (commands, record.comment) if note)
    yield f"{indent}struct {record.name.split('.')[-1]} {{{comment(notes)}"
    for inner in record.records:
        yield from struct(area, inner, indent + "  ")
    for f in record.fields:
        yield f"{indent}  {cpp_type(area, f)} {member_name(f)}{{}};{comment(f.comment)}"
    yield f"{indent}  proto::Extra extra{{}};"
    yield f"{indent}  static const proto::Record kRecord;"
    yield f"{indent}}};"


def header(area):
    yield "#pragma once"
    yield ""
    yield '#include "protocol/record.h"'
    for name in area.imports:
        yield f'#include "protocol/{name}.h"'
    yield ""
    yield f"namespace {area.area} {{"
    for enum in area.enums:
        yield ""
        yield f"enum {enum.name} : std::int32_t {{{comment(enum.comment)}"
        for member in enum.members:
            yield f"  {member.name} = {member.number},{comment(member.comment)}"
        yield "};"
    for record in area.records:
        yield ""
        yield from struct(area, record)
    yield ""
    yield f"}}  // namespace {area.area}"


def field_row(area, record, f):
    kind = "Record" if f.record else "Enum" if f.enum else SCALARS[f.type][0]
    type = nested = "nullptr"
    if f.record:
        name = cpp_type(area, f).partition("<")[2][:-1]
        type = f"&{name}::kRecord"
    elif f.enum:
        type = f"&e{f.enum.area}_{f.enum.name}"
    if f.rule == "repeated":
        nested = f"&kMany<{cpp_type(area, f).partition('<')[2][:-1]}>"
    elif f.record:
        nested = f"&kOne<{name}>"
    place = f"offsetof({record.name.replace('.', '::')}, {member_name(f)})"
    return f'  {{"{f.name}", {place}, {f.number}, Kind::{kind}, Rule::{f.rule.title()}, {f.marks}, {type}, {nested}}},'


def source(area):
    records = all_records(area.records)
    enums = {(f.enum.area, f.enum.name): f.enum for r in records for f in r.fields if f.enum}
    yield f'#include "protocol/{area.area}.h"'
    yield ""
    yield '#include "protocol/tables.h"'
    yield ""
    yield "using namespace proto;"
    yield f"namespace {area.area} {{"
    for (owner, name), enum in sorted(enums.items()):
        yield ""
        yield f"static constexpr EnumValue v{owner}_{name}[]{{"
        for member in sorted(enum.members, key=lambda m: m.number):
            yield f'  {{{member.number}, "{member.name}"}},'
        yield "};"
        yield f'static constexpr Enum e{owner}_{name}{{"{owner}.{name}", v{owner}_{name}}};'
    for record in records:
        name = record.name.replace(".", "::")
        fields = "f" + record.name.replace(".", "_") if record.fields else "{}"
        yield ""
        if record.fields:
            yield f"static constexpr Field {fields}[]{{"
            for f in sorted(record.fields, key=lambda f: f.number):
                yield field_row(area, record, f)
            yield "};"
        type, command = (record.commands[0].type, record.commands[0].command) if record.commands else (0, 0)
        packed = "false" if area.area in UNPACKED else "true"
        yield (f'constinit const Record {name}::kRecord{{"{area.area}.{record.name}", {fields}, sizeof({name}), '
               f"offsetof({name}, extra), {type}, {command}, {packed}, &Construct<{name}>, &Destroy<{name}>}};")
    yield ""
    yield from table("const Record*", "kRecords", [f"&{r.name.replace('.', '::')}::kRecord" for r in records])
    for row in area.commands:
        if row.answers:
            answers = ", ".join(f"{{{type}, {command}}}" for type, command in row.answers)
            yield f"static constexpr CommandId kAnswersTo{row.type}_{row.command}[]{{{answers}}};"
    yield from table("Command", "kCommands", [command_row(row) for row in area.commands])
    yield "extern const Area kArea;"
    yield f'constinit const Area kArea{{"{area.area}", kRecords, kCommands}};'
    yield ""
    yield f"}}  // namespace {area.area}"


def command_row(row):
    record = f"&{row.record.name}::kRecord" if row.record else "nullptr"
    answers = f"kAnswersTo{row.type}_{row.command}" if row.answers else "{}"
    comes = {"-": "Alone", "part": "Alone", "asked part": "Asked"}.get(row.comes, row.comes.title())
    parts = "true" if row.comes.endswith("part") else "false"
    own = "true" if row.marks & MARKS["own"] else "false"
    return f'{{Sender::{row.sender.title()}, {row.type}, {row.command}, "{row.name}", {record}, {answers}, Comes::{comes}, {parts}, {own}}}'


def table(type, name, rows):
    if rows:
        yield from [f"static constexpr {type} {name}[]{{", *(f"  {row}," for row in rows), "};"]
    else:
        yield f"static constexpr std::span<{type} const> {name}{{}};"


def meanings_source(areas):
    yield '#include "protocol/meanings.h"'
    yield ""
    yield "namespace proto {"
    rows = [f'{{"{record.area}.{record.name}", {f.number}, "{m.mark}", "{m.table}", "{m.column}", {m.lowest}, {m.highest}}}'
            for area in areas.values() for record in all_records(area.records) for f in record.fields for m in f.meanings]
    yield from table("Meaning", "kMeanings", rows)
    rows = [f"{{{{{row.type}, {row.command}}}, {{{row.after.type}, {row.after.command}}}}}"
            for area in areas.values() for row in area.commands if row.after]
    yield from table("Order", "kOrders", rows)
    yield "std::span<const Meaning> Meanings() { return kMeanings; }"
    yield "std::span<const Order> Orders() { return kOrders; }"
    yield "}  // namespace proto"


def areas_source(areas):
    """The list of all areas. It needs none of their headers, so it changes only when an area comes or goes."""
    yield '#include "protocol/tables.h"'
    yield ""
    yield from (f"namespace {area} {{ extern const proto::Area kArea; }}" for area in areas)
    yield ""
    yield "namespace proto {"
    yield "static constexpr const Area* kAreas[]{"
    yield from (f"  &{area}::kArea," for area in areas)
    yield "};"
    yield "std::span<const Area* const> Areas() { return kAreas; }"
    yield "}  // namespace proto"


def write(path, lines):
    text = "\n".join(lines) + "\n"
    if not path.exists() or path.read_text() != text:
        path.write_text(text)


def read_schema(schema):
    """All areas by their names."""
    areas = {path.stem: Parser(path) for path in sorted(schema.glob("*.proto"))}
    for name, area in areas.items():
        if area.area != name:
            raise SchemaError(f"{area.path}: the package must be named like the file")
        for other in area.imports:
            if other not in areas:
                raise SchemaError(f"{area.path}: there is no {other}.proto")
    resolve(areas)
    read_commands(schema / "commands.tsv", areas)
    return areas


def main(schema, out):
    areas = read_schema(schema)
    out.mkdir(parents=True, exist_ok=True)
    for name, area in areas.items():
        write(out / f"{name}.h", header(area))
        write(out / f"{name}.cpp", source(area))
    write(out / "areas.cpp", areas_source(areas))
    write(out / "meanings.cpp", meanings_source(areas))


if __name__ == "__main__":
    try:
        main(pathlib.Path(sys.argv[1]), pathlib.Path(sys.argv[2]))
    except SchemaError as error:
        sys.exit(str(error))
