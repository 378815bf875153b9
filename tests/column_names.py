#!/usr/bin/env python3
"""Holds the column names in src/ against schema/: a misspelt one would wait for the user who gets there.

A name that is read or set must be a column of its table where the code says which table that is, and of any table
elsewhere. Work tables declare their columns in the folder that uses them; upgrades know former names.

Where schema/ says that a column holds a customer's or a product's code, and where a deletion looks for one, the change of
codes must change it too: else records are left with a code that nobody has.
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


def components():
    header = (ROOT / "src/framework/tables/data_modules.h").read_text()
    monthly = {"LIVRON01": "LIVRODOC", "CONTBL01": "CONTBLXX"}
    return {name: monthly.get(file, file) for name, file in re.findall(r'ModuleTable (\w+)\{this, "(\w+)\.', header)}


def codes_left_behind(tables, files):
    changed = set(re.findall(r'\{"(\w+)", "(\w+)"', (ROOT / "src/utilities/cleanup/code_uses.cpp").read_text()))
    held = set()
    for path in (ROOT / "schema").iterdir():
        columns = re.findall(r"(?m)^(\w+) .*-> (?:CONTACLI|ESTOQMAT)\b", path.read_text())
        held |= {(table, column) for table in tables if tables[table] is tables[path.stem] for column in columns}
    for register in ("parties/customers_register.cpp", "products/product_forms/products_register.cpp"):
        uses = re.findall(r'[({]DM\w+\.(TB\w+),\s*\{?"(\w+)"', (ROOT / "src" / register).read_text())
        held |= {(files[component], column) for component, column in uses}
    return sorted(held - changed)


def declared_in(folder):
    """Names that stand in the folder otherwise than in a use."""
    texts = (USE.sub("", path.read_text()) for path in folder.rglob("*") if path.is_file())
    return {name for text in texts for name in re.findall(r'"([A-Z][A-Z0-9_]{3,9})[" ,]', text)}


def main():
    tables = schema()
    files = components()
    columns_of = {name: tables[file] for name, file in files.items() if file in tables}
    all_columns = set().union(*tables.values())
    left = codes_left_behind(tables, files)
    for table, column in left:
        print(f"src/utilities/cleanup/code_uses.cpp: the change of codes leaves {table}.{column} as it is")
    faults = len(left)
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
