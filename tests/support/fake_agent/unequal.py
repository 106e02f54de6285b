"""Gives the settings of an install tree values that differ everywhere, so that none can pass for
another one's."""

import itertools
import re

SETTINGS = {".xml", ".conf", ".ini", ".properties"}
# Addresses, and numbers of several digits that stand alone.
VALUE = re.compile(rb"(?<![\w.])(?:(\d{1,3}(?:\.\d{1,3}){3})|\d{2,5})(?![\w.])")


def make_unequal(root):
    numbers = itertools.count(10001)

    def own(match):
        number = next(numbers)
        return b"10.9.%d.%d" % divmod(number, 256) if match[1] else b"%d" % number

    for file in sorted(root.rglob("*")):
        if file.suffix in SETTINGS and file.is_file():
            lines = file.read_bytes().splitlines(keepends=True)
            file.write_bytes(b"".join(line if line.startswith(b"<?") else VALUE.sub(own, line)
                                      for line in lines))
