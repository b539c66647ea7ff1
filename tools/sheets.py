"""Reads sheets of data/tables for the tools that generate other tables from them. A mistake in a line ends the tool with
its file, line and column, as tablepack does for the rest."""
import csv, sys


class Line(dict):
    """The cells of a line by column; absent ones are empty."""

    def __init__(self, place, cells):
        super().__init__(cells)
        self.place = place

    def __missing__(self, column):
        self.fail(column, "the heading has no such column")

    def fail(self, column, reason):
        sys.exit(f"{self.place}: {column}: {reason}")

    def number(self, column, default=None, kind=float):
        """`default` is for an empty cell; without one, the cell must be filled."""
        try:
            return default if default is not None and not self[column] else kind(self[column])
        except ValueError:
            what = "whole number" if kind is int else "number"
            self.fail(column, f'"{self[column]}" is no {what}' if self[column] else "a number is missing")

    def whole(self, column, default=None):
        """For what has no decimals: there, "12.000" is meant as 12000."""
        return self.number(column, default, int)

    def choice(self, column, options, what, cell=None):
        """What `options` has for this cell, or for `cell`, a part of it. `what` says what the options are."""
        cell = self[column] if cell is None else cell
        if cell not in options:
            few = ": " + ", ".join(options) if len(options) < 12 else ""
            self.fail(column, f'"{cell}" is none of {what}{few}')
        return options[cell]

    def groups(self, column, form):
        """The cell "gun:20001 pod:20002:7" as [["gun", "20001"], ["pod", "20002", "7"]]. `form` says what belongs into
        each of them, such as "node:weapon[:skill]"."""
        groups = [group.split(":") for group in self[column].split()]
        for group in groups:
            if not form.partition("[")[0].count(":") < len(group) <= form.count(":") + 1:
                self.fail(column, f'"{":".join(group)}" isn\'t {form}')
        return groups


def read(path):
    with open(path, encoding="utf-8") as file:
        texts = [(number, text) for number, text in enumerate(file, 1) if text[0] != "#" and text.strip()]
    cells = csv.DictReader((text for _, text in texts), delimiter="\t", restval="")
    lines = []
    for (number, _), found in zip(texts[1:], cells):
        line = Line(f"{path}:{number}", found)
        if None in line:
            line.fail(cells.fieldnames[-1], "there are more cells behind this column")
        lines.append(line)
    return lines


def read_by_key(path):
    """The lines by their first cell, which must differ."""
    lines = {}
    for line in read(path):
        column, key = next(iter(line.items()))
        if key in lines:
            line.fail(column, f"{key} is in {lines[key].place} too")
        lines[key] = line
    return lines
