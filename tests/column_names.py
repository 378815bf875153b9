#!/usr/bin/env python3
"""Holds the column names in src/ against schema/: a misspelt one would wait for the user who gets there.

A name that is read or set must be a column of its table where the code says which table that is, and of any table
elsewhere. Work tables declare their columns in the folder that uses them; upgrades know former names.
"""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
USE = re.compile(r'(?:([\w.]+)(?:\.|->))?\b(?:text|rawText|number|integer|date|logical|isEmpty|set|code|yesNo)'
                 r'\(\s*"([A-Z][A-Z0-9_]{3,9})"\s*[,)]')
FLAGS = re.compile(r'columnOfFlags\(\w+\) \{\s*return \{([\w.]+), "(\w+)"')
ALIAS = re.compile(r'(?m)^(?:static )?Table& (\w+) = DM\w+\.(TB\w+);')


def schema():
    tables, twins = {}, {}
    for path in (ROOT / "schema").iterdir():
        lines = [line.split() for line in path.read_text().splitlines()[1:] if line.strip()]
        tables[path.stem] = {words[0] for words in lines if words[0].isupper()}
        twins.update({path.stem: words[2] for words in lines if words[0] == "columns"})
    return tables | {name: tables[twin] for name, twin in twins.items()}


def components(tables):
    header = (ROOT / "src/framework/tables/data_modules.h").read_text()
    files = re.findall(r'ModuleTable (\w+)\{this, "(\w+)\.', header)
    return {name: tables[file] for name, file in files if file in tables}


def declared_in(folder):
    """Names that stand in the folder otherwise than in a use."""
    texts = (USE.sub("", path.read_text()) for path in folder.rglob("*") if path.is_file())
    return {name for text in texts for name in re.findall(r'"([A-Z][A-Z0-9_]{3,9})[" ,]', text)}


def main():
    tables = schema()
    columns_of = components(tables)
    all_columns = set().union(*tables.values())
    faults = 0
    for folder in sorted(path for path in (ROOT / "src").iterdir() if path.is_dir() and path.name != "upgrades"):
        known = all_columns | declared_in(folder)
        for path in sorted(path for path in folder.rglob("*") if path.is_file()):
            source = re.sub(r"(?m)^\s*//.*", "", path.read_text())
            aliases = dict(ALIAS.findall(source))
            for receiver, column in USE.findall(source) + FLAGS.findall(source):
                component = aliases.get(receiver, receiver.split(".")[-1])
                if column not in columns_of.get(component, known):
                    print(f"{path.relative_to(ROOT)}: {receiver or 'no table'}: no column {column}")
                    faults += 1
    return 1 if faults else 0


sys.exit(main())
