#!/usr/bin/env python3
"""A folder of src/ includes what docs/design.md has in its own line or above it: see "Who may include whom"."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
LINE = re.compile(r"(?m)^    ((?:\w+/(?: +|$))+)")
INCLUDE = re.compile(r'(?m)^#include "((\w+)/[^"]+)"')

lines = LINE.findall((ROOT / "docs/design.md").read_text())
place = {folder: number for number, line in enumerate(lines) for folder in line.replace("/", "").split()}
faults = []
for path in sorted((ROOT / "src").glob("*/**/*")):
    if path.suffix in (".h", ".cpp"):
        name = path.relative_to(ROOT / "src")
        own = place.get(name.parts[0], -1)
        faults += [f"{name} includes {header}" for header, folder in INCLUDE.findall(path.read_text())
                   if place.get(folder, len(lines)) > own]
for fault in faults:
    print(fault)
sys.exit(bool(faults))
