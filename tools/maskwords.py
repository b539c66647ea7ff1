#!/usr/bin/env python3
"""maskwords.py WORDS TREE: converts a list of words, one per line, to the tree that core/util/BadWords.h reads."""
import pathlib
import struct
import sys


def variants(word):
    return {word, word[:1].upper() + word[1:], word.upper()}


def flatten(node, shape, characters):
    """Appends a node's number of children, with the highest bit set if a word ends there; then all children in the same way."""
    children = [(key, child) for key, child in sorted(node.items()) if key]
    shape.append(len(children) | (1 << 31 if "" in node else 0))
    for character, child in children:
        characters.append(character)
        flatten(child, shape, characters)


source, target = map(pathlib.Path, sys.argv[1:])
root = {}
for number, line in enumerate(source.read_text(encoding="utf-8").splitlines(), 1):
    if not line.strip() or line.startswith("#"):
        continue
    if line != line.strip() or any(ord(c) > 0xFFFF for c in line):
        sys.exit(f"{source}:{number}: blanks at the ends and characters above U+FFFF can't be matched")
    for word in variants(line):
        node = root
        for character in word:
            node = node.setdefault(character, {})
        node[""] = None  # a word ends here

shape, characters = [], []
flatten(root, shape, characters)
text = "".join(characters).encode("utf-8")
target.parent.mkdir(parents=True, exist_ok=True)
target.write_bytes(struct.pack(f"<I{len(shape)}I", 4 * len(shape), *shape) + struct.pack("<I", len(text)) + text)
