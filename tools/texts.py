#!/usr/bin/env python3
"""The game's texts.

texts.py pack ASSETS      creates the language files from all sheets, and leaves faulty translations out
texts.py check FOLDER     reports faults in the folder's own sheets, text IDs without a text in its sources, layout files or
                          tables, and sources that concatenate texts
texts.py check languages  reports faults in all translations, and counts the texts that wait for one: until then players read
                          English. With --release these are faults too, in the languages that players can choose
texts.py open LANGUAGE    updates the sheets of data/texts/<language>/ for translators, and lists what is missing; a ? marks
                          translations whose English has changed. `all` stands for all languages
texts.py keep ID…         removes the ? in all languages, for corrections of the English that change no meaning
texts.py list LANGUAGE    prints all texts as the game shows them: ID, tab, text

Each feature has its own sheet, data/texts/<folder>_<feature>.tsv, to avoid merge conflicts. It has a heading and one line for
each text: id, English, Simplified Chinese. "\\n" is a line break. start.tsv contains the texts that are shown before the
language file is loaded. Traditional Chinese is generated from Simplified. All other languages are translated from English:
data/texts/README.md.
"""
import collections
import csv
import hashlib
import pathlib
import re
import struct
import subprocess
import sys

SOURCES = pathlib.Path("data/texts")
NEEDED = ("English", "ChineseSimplified")  # each text must have these
TRANSLATED = ("Indonesian", "Russian", "Spanish", "Thai", "Vietnamese")
LANGUAGES = NEEDED + ("ChineseTraditional",) + TRANSLATED

CHOICE_ID = "ID_Languages"  # a generated text, from which the options know the languages that players can choose

Text = collections.namedtuple("Text", "place cells")


def holes(text):
    """The {0} that the game fills, and the hours of the server, such as <17:00>."""
    return sorted(set(re.findall(r"\{\d+|<(?:\d )?\d\d:\d\d", text)))


def choice():
    lines = (SOURCES / "languages.txt").read_text(encoding="utf-8").splitlines()
    return [line.strip() for line in lines if line.strip() and not line.startswith("#")]


def read_rows(path):
    """Yields the rows of a sheet with file and line, first the heading."""
    with path.open(encoding="utf-8", newline="") as file:
        rows = csv.reader(file, delimiter="\t")
        for row in rows:
            if row and not row[0].startswith("#"):
                yield f"{path}:{rows.line_num}", [cell.replace("\r", "").replace("\n", "\\n") for cell in row]


def read_sheet(path, faults):
    """The texts of one sheet by ID."""
    texts = {}
    rows = read_rows(path)
    heading = [name.replace("Simplified Chinese", "ChineseSimplified") for name in next(rows, ("", []))[1]]
    if heading != ["id", *NEEDED]:
        return texts  # another kind of file
    for place, row in rows:
        cells = {name: cell for name, cell in zip(heading[1:], row[1:]) if cell}
        if len(row) != len(heading) or len(cells) != len(NEEDED):
            faults.append(f"{place}: {row[0]} needs one cell for each of {', '.join(heading[1:])}")
        elif len({tuple(holes(cell)) for cell in cells.values()}) > 1:
            faults.append(f"{place}: {row[0]} has different {{…}} in its languages")
        elif row[0] in texts:
            faults.append(f"{place}: {row[0]} is also defined in {texts[row[0]].place}")
        elif path.name == "start.tsv" and "|" in "".join(row):
            faults.append(f"{place}: {row[0]} must not contain |")
        if cells.get("ChineseSimplified", "").startswith(UNSURE):
            del cells["ChineseSimplified"]
        texts.setdefault(row[0], Text(place, cells))
    return texts


def read_all():
    """All texts, those of start.tsv, and the faults of all sheets."""
    texts, start, faults = {}, {}, []
    for path in sorted(SOURCES.glob("*.tsv")):
        sheet = read_sheet(path, faults)
        for id in sheet.keys() & texts.keys():
            places = sheet[id].place, texts[id].place
            faults += [f"{one}: {id} is also defined in {other}" for one, other in (places, places[::-1])]
        texts = sheet | texts
        if path.name == "start.tsv":
            start = sheet
    return texts, start, faults


# ---- translations

Translation = collections.namedtuple("Translation", "place english text")
# marks translations that must be checked: their English has changed, or they were copied from another text
UNSURE = "?"
COMPARED = ("ChineseSimplified",) + TRANSLATED


def read_translations(language):
    """All translations by ID, from all sheets, since texts may move between them."""
    folder = SOURCES if language in NEEDED else SOURCES / language
    sheets = (list(read_rows(path)) for path in sorted(folder.glob("*.tsv")))
    rows = (row for sheet in sheets if sheet and sheet[0][1][:2] == ["id", "English"] for row in sheet[1:])
    return {row[0]: Translation(place, *(row + ["", ""])[1:3]) for place, row in rows}


class Memory:
    """Knows for which English each translation was written, even if somebody replaces the English in all sheets at once."""
    FILE = SOURCES / "translated.txt"

    def __init__(self):
        self.known = collections.defaultdict(set)  # (mark of the English, mark of the translation) by language and ID
        lines = self.FILE.read_text(encoding="utf-8").splitlines() if self.FILE.exists() else []
        rows = [line.rsplit(maxsplit=len(LANGUAGES) - 1) for line in lines if not line.startswith("#")]
        for id, english, *marks in rows[1:]:  # an id can contain spaces
            for language, mark in zip(rows[0][2:], marks):
                self.known[language, id].add((english, mark))

    @staticmethod
    def marks(one):
        return tuple(hashlib.sha1(text.encode()).hexdigest()[:5] for text in (one.english, one.text))

    def knows(self, language, id, one):
        return self.marks(one) in self.known[language, id]

    def outdated(self, language, id, one):
        """Whether the English has changed, and its translation hasn't."""
        return not self.knows(language, id, one) and self.marks(one)[1] in {mark for _, mark in self.known[language, id]}

    def save(self, kept=()):
        """Remembers new translations. Outdated ones remain outdated, except the kept IDs."""
        rows = collections.defaultdict(dict)
        for language in COMPARED:
            for id, one in read_translations(language).items():
                if not one.text or one.text.startswith(UNSURE):
                    continue
                marks = self.marks(one)
                outdated = id not in kept and self.outdated(language, id, one)
                for english in [old for old, mark in self.known[language, id] if mark == marks[1]] if outdated else marks[:1]:
                    rows[id, english][language] = marks[1]
        lines = ["# `tools/texts.py open all` writes this file: the English for which each translation was written, as hashes.",
                 " ".join(("id", "English") + COMPARED)]
        lines += [" ".join((*key, *(row.get(language, "-") for language in COMPARED))) for key, row in sorted(rows.items())]
        self.FILE.write_text("\n".join(lines) + "\n", encoding="utf-8")


def add_translations(texts, faults=None):
    for language in TRANSLATED:
        for id, one in read_translations(language).items():
            if id not in texts or not one.text or one.text.startswith(UNSURE) or one.english != texts[id].cells.get("English"):
                continue
            if holes(one.text) != holes(one.english):
                if faults is not None:
                    faults.append(f"{one.place}: {id} has other {{…}} or <…> than its English")
                continue
            texts[id].cells[language] = one.text


# what opencc translates otherwise
TAIWANESE = {"繫結": "綁定", "賬": "帳", "導彈": "飛彈", "錯誤程式碼": "錯誤代碼", "“": "「", "”": "」", "充值": "儲值",
             "首充": "首儲", "重新整理": "刷新", "二維碼": "QR碼", "攝像頭": "相機", "全屏": "全螢幕", "瞭如何": "了如何",
             "補籤": "補簽", "上次線上": "上次上線", "不線上": "不在線上", "長線上": "長在線上", "語音訊道": "語音頻道",
             "許可權": "權限", "角里": "角裡", "檢視": "查看", "點選": "點擊", "炮": "砲", "迴歸": "回歸",
             "高階軍士": "高級軍士", "高階准尉": "高級准尉", "更高階": "更高級", "機密檔案": "機密文件", "查詢": "尋找",
             "遠端教學": "遠距教學", "几率": "機率", "遊擊": "游擊", "盡快": "儘快", "硬拼": "硬拚", "布在": "佈在", "綵帶": "彩帶",
             "擋位": "檔位", "一擋": "一檔", "速擋": "速檔", "開啟看看": "打開看看", "透過你的申請": "通過你的申請",
             # words that players in Taiwan use
             "當前": "目前", "匹配": "配對", "自定義": "自訂", "響應": "回應", "審批": "審核", "列表": "清單", "滾動清單": "捲動清單",
             "舉報": "檢舉", "拉黑": "封鎖", "封禁": "停權", "遊客": "訪客", "郵箱": "信箱", "引導": "教學", "問題反饋": "問題回報",
             "網頁地址": "網址", "中訪問": "中開啟", "區域網": "區域網路", "觸屏": "觸控", "數碼": "數位", "鉑金": "白金",
             "發動機": "引擎", "剎車": "煞車", "公交車": "公車", "制導": "導引", "平局": "平手",
             # a week
             "周榜": "週榜", "周獎勵": "週獎勵", "周任務": "週任務", "周包": "週包", "}周": "}週", "對應周": "對應週", "特訓周": "特訓週",
             "演習周": "演習週"}


def add_traditional(texts):
    lacking = [text for text in texts.values() if "ChineseSimplified" in text.cells]
    for text, line in zip(lacking, filtered(["opencc", "-c", "s2twp.json"], lacking, "ChineseSimplified"), strict=True):
        for simplified, taiwanese in TAIWANESE.items():
            line = line.replace(simplified, taiwanese)
        text.cells["ChineseTraditional"] = line


NAME = re.compile(r"ID_(Vehicle|Map|Member|Commander|Country)_\d+$")  # of vehicles, places and people


# Thai lines don't end after the first words ("each", "not", "two" and prefixes), nor before the others ("this", "more", "only").
THAI_BEFORE = "การ|ความ|ผู้|นัก|ทุก|แต่ละ|ละ|ไม่|หนึ่ง|สอง|สาม|สี่|ห้า|หก|เจ็ด|แปด|เก้า|สิบ"
THAI_AFTER = "นี้|นั้น|ละ|ไหม|ขึ้น|ขึ้นไป|กว่า|เดียว|เอง|ไว้"


def add_thai_breaks(texts):
    """Thai has no spaces between words, so U+200B marks where lines may break. The dictionary splits loanwords into
    syllables; a lone consonant then stays with its neighbours, and names and the words of the glossary and of
    thai_words.txt stay whole."""
    letter = "[\u0e00-\u0e7f]"
    lone = f"\u200b?(?<!{letter})([\u0e01-\u0e2e][\u0e48-\u0e4c]?)(?!{letter})\u200b?"
    joined = f"(?<!{letter})({THAI_BEFORE})\u200b|\u200b(?=(?:{THAI_AFTER})(?!{letter}))"
    thai = [text for text in texts.values() if "Thai" in text.cells]
    names = [text.cells["Thai"] for id, text in texts.items() if NAME.match(id) and "Thai" in text.cells]
    terms, words = any_thai(glossary_words() + names), any_thai(thai_words())
    for text, line in zip(thai, filtered(["swath", "-u", "u,u", "-b", "\u200b"], thai, "Thai"), strict=True):
        line = words.sub(lambda match: "\u200b" + match[0].replace("\u200b", "") + "\u200b", line)
        line = re.sub("\u200b+", "\u200b", line)
        line = terms.sub(lambda match: match[0].replace("\u200b", ""), line)
        line = re.sub(f"(?<!{letter})\u200b|\u200b(?!{letter})", "", line)
        line = re.sub(lone, r"\1", line)
        line = re.sub(joined, lambda match: match[1] or "", line)
        # Without any mark the game would break the text like one that a player has typed: anywhere.
        text.cells["Thai"] = line if "\u200b" in line or not re.search(letter, line) else line + "\u200b"


def any_thai(words):
    """Matches each of the words, the longest first, wherever the dictionary has split it."""
    words = sorted(set(re.findall("[\u0e00-\u0e7f]+", " ".join(words))), key=lambda word: (-len(word), word))
    return re.compile("|".join("\u200b?".join(word) for word in words) or "(?!)")


def glossary_words():
    path = SOURCES / "glossary.tsv"
    rows = [row for _, row in read_rows(path)] if path.exists() else [[]]
    return [row[rows[0].index("Thai")] for row in rows[1:]]


def thai_words():
    path = SOURCES / "thai_words.txt"
    lines = path.read_text(encoding="utf-8").splitlines() if path.exists() else []
    return [line for line in lines if not line.startswith("#")]


def filtered(command, texts, language):
    if not texts:
        return []
    lines = "".join(text.cells[language] + "\n" for text in texts)
    return subprocess.run(command, input=lines, capture_output=True, text=True, check=True).stdout.removesuffix("\n").split("\n")


def open_sheets(language):
    """Keeps existing translations. Other texts get an empty cell, or "?" and the translation of a text with the same English."""
    if language == "all":
        return [fault for one in COMPARED for fault in open_sheets(one)]
    if language not in COMPARED:
        return [f"{language} is none of {', '.join(COMPARED)}"]
    memory = Memory()
    if language in NEEDED:
        outdated = [id for id, one in read_translations(language).items() if memory.outdated(language, id, one)]
        edit_cells(SOURCES.glob("*.tsv"), outdated, "", UNSURE)
        memory.save()
        missing = [one.place for one in read_translations(language).values() if one.text.startswith(UNSURE)]
        print(*missing, f"{len(missing):5} texts are missing in {language}", sep="\n")
        return []
    folder = SOURCES / language
    folder.mkdir(exist_ok=True)
    own = read_translations(language)
    alike = {one.english: one.text.lstrip(UNSURE) for one in own.values() if one.text}
    missing = 0
    for old in folder.glob("*.tsv"):
        if not (SOURCES / old.name).exists():
            old.unlink()
    for path in sorted(SOURCES.glob("*.tsv")):
        sheet = read_sheet(path, [])
        if not sheet:
            continue
        lines, left = [f"id\tEnglish\t{language}"], 0
        for id, text in sheet.items():
            english = text.cells.get("English", "")
            before = own.get(id, Translation("", english, ""))
            translated = before.text
            changed = before.english != english or memory.outdated(language, id, before)
            if not translated and english in alike or translated and changed:
                translated = UNSURE + (translated or alike[english]).lstrip(UNSURE)
            left += not translated or translated.startswith(UNSURE)
            lines.append("\t".join((id, quoted(english), quoted(translated))))
        (folder / path.name).write_text("\n".join(lines) + "\n", encoding="utf-8")
        if left:
            print(f"{left:5} in {folder / path.name}")
        missing += left
    memory.save()
    print(f"{missing:5} texts are missing in {language}")
    return []


def edit_cells(sheets, ids, old, new):
    """Replaces the beginning of translations."""
    if not ids:
        return
    cell = re.compile(rf"^((?:{'|'.join(map(re.escape, ids))})\t[^\t\n]*\t){re.escape(old)}", re.MULTILINE)
    for path in sheets:
        before = path.read_text(encoding="utf-8")
        after = cell.sub(rf"\g<1>{new}", before)
        if after != before:
            path.write_text(after, encoding="utf-8")


def keep(*ids):
    texts, _, _ = read_all()
    unknown = [f"{id} is no text" for id in ids if id not in texts]
    if unknown:
        return unknown
    open_sheets("all")
    edit_cells(SOURCES.rglob("*.tsv"), ids, UNSURE, "")
    Memory().save(ids)
    return []


def quoted(cell):
    return '"' + cell.replace('"', '""') + '"' if cell.startswith('"') else cell


# ---- language files

def packed(text):
    data, length, head = text.encode(), len(text.encode()), bytearray()
    while length > 0x7F:
        head.append(length & 0x7F | 0x80)
        length >>= 7
    head.append(length)
    return bytes(head) + data


def complete(texts):
    """Adds all other languages. Missing translations are replaced by English in of()."""
    add_translations(texts)
    add_traditional(texts)
    add_thai_breaks(texts)
    texts[CHOICE_ID] = Text("", {"English": " ".join(choice())})


def of(language, text):
    return text.cells.get(language) or text.cells.get("English", "")


def pack(assets):
    texts, start, _ = read_all()
    complete(texts)
    folder = pathlib.Path(assets) / "Datas/Languages"
    (folder / "CDNLanguage").mkdir(parents=True, exist_ok=True)
    for language in LANGUAGES:
        content = b"".join(packed(id) + packed(of(language, text)) for id, text in texts.items())
        (folder / f"Language_{language}.bytes").write_bytes(struct.pack("<i", len(texts)) + content)
        lines = "".join(f"{id}|{of(language, text)}\n" for id, text in start.items())
        (folder / "CDNLanguage" / f"Language_{language}.txt").write_text(lines, encoding="utf-8")
    return []


def list_texts(language):
    if language not in LANGUAGES:
        return [f"{language} is none of {', '.join(LANGUAGES)}"]
    texts, _, _ = read_all()
    complete(texts)
    for id, text in texts.items():
        print(f"{id}\t{of(language, text)}")
    return []


# ---- faults

LITERAL = r'"(?:\\n|\[\w+\]|\[-\])+"'  # line breaks and colours: these may be added before and after a text
JOINED = re.compile(rf'\bL\([^()]*\)\s*\+(?!\s*{LITERAL})|(?<!\\n")(?<!\]")\s\+\s*L\('
                    r'|Format\("\{0\} *\{1\}", L\(.*\bL\(')


def used(folder):
    """Yields all uses of text IDs. IDs that sources compose at run time aren't found."""
    patterns = {
        ".cpp": r'"(ID_\w*[^\W_])"(?!\s*\+)|\bL\("([^"{}]*[^"{}_])"\)',
        ".ui": r'\S\s+"([^"=][^"]*)"\s*$',
        ".tsv": r"(?:^|(?<=\t))(ID_\w+)(?=\t|$)",
    }
    patterns[".h"] = patterns[".cpp"]
    for path, number, line in lines_of(folder, patterns):
        for match in re.finditer(patterns[path.suffix], line):
            yield f"{path}:{number}", next(filter(None, match.groups()))


def lines_of(folder, endings):
    roots = {"tables": ["data/tables"], "ui": ["ui", "data/ui/ui", "data/ui/common"], "localserver": ["localserver", "data/server"]}
    for root in roots.get(folder, [folder, f"data/ui/{folder}"]):
        for path in sorted(pathlib.Path(root).rglob("*")):
            if path.suffix not in endings:
                continue
            for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
                yield path, number, re.sub(r"(^|\s)//.*", "", line) if path.suffix in (".h", ".cpp") else line


def owner(fault):
    """The folder that the fault's sheet belongs to, by the sheet's name; other sheets belong to `ui`."""
    sheet = pathlib.Path(fault.split(":")[0]).stem
    folders = [one.name for one in pathlib.Path().iterdir() if one.is_dir() and sheet.startswith(one.name)]
    return max(folders, key=len, default="ui")


def check(folder):
    if folder == "languages":
        return check_languages()
    texts, _, faults = read_all()
    own = [fault for fault in faults if owner(fault) == folder]
    missing = {}
    for place, id in used(folder):
        if id not in texts and id != CHOICE_ID:
            missing.setdefault(id, place)
    return (own + [f"{place}: {id} has no text in {SOURCES}" for id, place in missing.items()] +
            [f"{path}:{number} concatenates texts: languages differ in their word order, so use one text with {{0}}"
             for path, number, line in lines_of(folder, (".h", ".cpp")) if JOINED.search(line)])


def check_languages(release=False):
    texts, _, _ = read_all()
    faults, new, memory = [], [], Memory()
    waiting = faults.append if release else print
    add_translations(texts, faults)
    for language in COMPARED:
        for id, one in read_translations(language).items():
            if one.text and not one.text.startswith(UNSURE) and not memory.knows(language, id, one):
                if memory.outdated(language, id, one):
                    faults.append(f"{one.place}: the English of {id} has changed, but not its {language}. `tools/texts.py open all` "
                                  "marks it for translators")
                else:
                    new.append(id)
    if new:
        waiting(f"{len(new)} translations are new ({few(new)}). `tools/texts.py open all` remembers their English")
    for language in choice():
        if language not in LANGUAGES:
            faults.append(f"{SOURCES}/languages.txt: {language} is none of {', '.join(LANGUAGES)}")
        if language not in COMPARED:
            continue  # English, or generated
        missing = [id for id, text in texts.items() if language not in text.cells]
        gone = [id for id in read_translations(language) if id not in texts]
        if missing or gone:
            waiting(f"{language}: {len(missing)} texts are missing, {len(gone)} too many ({few(missing + gone)}). "
                    f"`tools/texts.py open {language}` shows them")
    return faults


def few(ids):
    return ", ".join(ids[:5]) + (", …" if len(ids) > 5 else "")


COMMANDS = {"pack": pack, "check": check, "open": open_sheets, "list": list_texts, "keep": keep}
if __name__ == "__main__":
    if sys.argv[1:] == ["check", "languages", "--release"]:
        faults = check_languages(release=True)
    elif len(sys.argv) == 3 and sys.argv[1] in COMMANDS or len(sys.argv) > 3 and sys.argv[1] == "keep":
        faults = COMMANDS[sys.argv[1]](*sys.argv[2:])
    else:
        sys.exit(__doc__)
    print("\n".join(faults), end="\n" if faults else "")
    sys.exit(bool(faults))
