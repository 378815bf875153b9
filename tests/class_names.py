#!/usr/bin/env python3
"""No two classes of the program have one name. No compiler or linker tells: one gets the other's destructor."""
import collections
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
IN_NAMESPACE = re.compile(r"(?ms)^namespace ([\w:]* )?\{$.*?^\}  // namespace")
DEFINITION = re.compile(r"(?m)^(?:class|struct) (\w+)(?: final)?(?: :[^;{]*)? \{")

places = collections.defaultdict(list)
for path in sorted((ROOT / "src").rglob("*")):
    if path.suffix in (".h", ".cpp"):
        for name in DEFINITION.findall(IN_NAMESPACE.sub("", path.read_text())):
            places[name].append(str(path.relative_to(ROOT)))
twice = {name: files for name, files in places.items() if len(files) > 1}
for name, files in twice.items():
    print(f"{name} is defined in {' and '.join(files)}")
sys.exit(bool(twice))
