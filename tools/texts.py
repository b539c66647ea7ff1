#!/usr/bin/env python3
"""The game's texts.

texts.py pack ASSETS    makes the language files of data/texts/*.tsv, as far as the sheets are sound
texts.py check FOLDER   names the faults of the folder's own sheet, and every text id that its sources, layout files or
                        tables use without a text

A feature has a sheet of its own, data/texts/<folder>_<feature>.tsv, so that few meet in one file.
Each sheet has a heading and a line for each text: id, English, Simplified Chinese, and further languages as they come.
Traditional Chinese is made from Simplified where nobody wrote it; what another language lacks is English. The options
offer a language once nine of ten texts have it. "\\n" is a line end. start.tsv holds what is shown before the language file is read.
"""
import collections
import csv
import pathlib
import re
import struct
import subprocess
import sys

SOURCES = pathlib.Path("data/texts")
LANGUAGES = ("English", "Indonesian", "Russian", "Spanish", "Thai", "Vietnamese", "ChineseSimplified", "ChineseTraditional")
NEEDED = ("English", "ChineseSimplified")

OFFERED = "ID_Languages"  # made by pack

Text = collections.namedtuple("Text", "place cells")


def read_sheet(path, faults):
    """The texts of one sheet by id."""
    texts = {}
    with path.open(encoding="utf-8", newline="") as file:
        rows = csv.reader(file, delimiter="\t")
        heading = [{"Simplified Chinese": "ChineseSimplified", "Traditional Chinese": "ChineseTraditional"}.get(c, c)
                   for c in next(rows, [])]
        if heading[:1] != ["id"] or any(name not in LANGUAGES for name in heading[1:]):
            return texts  # another kind of file
        for row in rows:
            place = f"{path}:{rows.line_num}"
            if not row or row[0].startswith("#"):
                continue
            cells = {name: cell.replace("\r", "").replace("\n", "\\n") for name, cell in zip(heading[1:], row[1:]) if cell}
            missing = [name for name in NEEDED if name not in cells]
            holes = {tuple(sorted(set(re.findall(r"\{(\d+)", cell)))) for cell in cells.values()}
            if len(row) > len(heading) or missing:
                faults.append(f"{place}: {row[0]} needs one cell for each of {', '.join(heading[1:])}")
            elif len(holes) > 1:
                faults.append(f"{place}: {row[0]} has other {{…}} in one language than in another")
            elif row[0] in texts:
                faults.append(f"{place}: {row[0]} stands in {texts[row[0]].place} too")
            elif path.name == "start.tsv" and "|" in "".join(row):
                faults.append(f"{place}: {row[0]} must do without |")
            texts.setdefault(row[0], Text(place, cells))
    return texts


def read_all():
    """All texts, those of start.tsv, and what is wrong with the sheets."""
    texts, start, faults = {}, {}, []
    for path in sorted(SOURCES.glob("*.tsv")):
        sheet = read_sheet(path, faults)
        for id in sheet.keys() & texts.keys():
            places = sheet[id].place, texts[id].place
            faults += [f"{one}: {id} stands in {other} too" for one, other in (places, places[::-1])]
        texts = sheet | texts
        if path.name == "start.tsv":
            start = sheet
    return texts, start, faults


def packed(text):
    data, length, head = text.encode(), len(text.encode()), bytearray()
    while length > 0x7F:
        head.append(length & 0x7F | 0x80)
        length >>= 7
    head.append(length)
    return bytes(head) + data


def add_traditional(texts):
    lacking = [text for text in texts.values() if "ChineseTraditional" not in text.cells and "ChineseSimplified" in text.cells]
    lines = "\n".join(text.cells["ChineseSimplified"] for text in lacking)
    made = subprocess.run(["opencc", "-c", "s2twp.json"], input=lines, capture_output=True, text=True, check=True).stdout
    for text, line in zip(lacking, made.split("\n"), strict=True):
        text.cells["ChineseTraditional"] = line


def offered(texts):
    """The languages that a player may choose, as LanguageAlterLogic reads them."""
    filled = {language: sum(language in text.cells for text in texts.values()) for language in LANGUAGES}
    return " ".join(language for language in LANGUAGES if filled[language] >= 0.9 * len(texts))


def pack(assets):
    texts, start, _ = read_all()
    add_traditional(texts)
    texts[OFFERED] = Text("", {"English": offered(texts)})
    folder = pathlib.Path(assets) / "Datas/Languages"
    (folder / "CDNLanguage").mkdir(parents=True, exist_ok=True)
    for language in LANGUAGES:
        def of(text):
            return text.cells.get(language) or text.cells.get("English", "")
        content = b"".join(packed(id) + packed(of(text)) for id, text in texts.items())
        (folder / f"Language_{language}.bytes").write_bytes(struct.pack("<i", len(texts)) + content)
        lines = "".join(f"{id}|{of(text)}\n" for id, text in start.items())
        (folder / "CDNLanguage" / f"Language_{language}.txt").write_text(lines, encoding="utf-8")
    return []


def used(folder):
    """Where each text id is used, as far as sources name it whole."""
    patterns = {
        ".cpp": r'"(ID_\w*[^\W_])"(?!\s*\+)|\bL\("([^"{}]*[^"{}_])"\)',
        ".ui": r'\S\s+"([^"=][^"]*)"\s*$',
        ".tsv": r"(?:^|(?<=\t))(ID_\w+)(?=\t|$)",
    }
    patterns[".h"] = patterns[".cpp"]
    roots = {"tables": ["data/tables"], "ui": ["ui", "data/ui/ui", "data/ui/common"]}
    for root in roots.get(folder, [folder, f"data/ui/{folder}"]):
        for path in sorted(pathlib.Path(root).rglob("*")):
            if path.suffix not in patterns:
                continue
            for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
                if path.suffix in (".h", ".cpp"):
                    line = re.sub(r"(^|\s)//.*", "", line)
                for match in re.finditer(patterns[path.suffix], line):
                    yield f"{path}:{number}", next(filter(None, match.groups()))


def owner(fault):
    """The folder whose name the sheet's begins with; those of no folder belong to the screens."""
    sheet = pathlib.Path(fault.split(":")[0]).stem
    folders = [one.name for one in pathlib.Path().iterdir() if one.is_dir() and sheet.startswith(one.name)]
    return max(folders, key=len, default="ui")


def check(folder):
    texts, _, faults = read_all()
    own = [fault for fault in faults if owner(fault) == folder]
    missing = {}
    for place, id in used(folder):
        if id not in texts and id != OFFERED:
            missing.setdefault(id, place)
    return own + [f"{place}: {id} has no text in {SOURCES}" for id, place in missing.items()]


if len(sys.argv) != 3 or sys.argv[1] not in ("pack", "check"):
    sys.exit(__doc__)
faults = {"pack": pack, "check": check}[sys.argv[1]](sys.argv[2])
print("\n".join(faults), end="\n" if faults else "")
sys.exit(bool(faults))
