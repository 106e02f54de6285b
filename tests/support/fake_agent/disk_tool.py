"""Stands in for the platform's virtual-disk tool, as far as the agent runs it for the client."""

import re

GIB = "({:.2f}GB)"


class DiskTool:
    """Knows the server's disks. Its output goes into files below the server's root."""

    def __init__(self, root, step):
        self.root = root
        self.step = step
        self.raw = {"Disk1": ("PhysicalDrive1", 500.0), "Disk2": ("PhysicalDrive2", 9.0),
                    "Disk3": ("PhysicalDrive3", 4.0)}
        self.formatted = {"Disk0": ("PhysicalDrive0", 1000.0)}
        self.formatting = None
        self.percent = 0

    def run(self, line):
        """Runs one command line of the tool; false when the tool does not know it."""
        if match := re.fullmatch(r"list >(\S+)", line):
            self._write(match[1], self._listing())
        elif match := re.fullmatch(r"format (\S+) \1 16 ([fq]) b > (\S+) &", line):
            if (match[2] == "f") != (match[1] in self.formatted):
                return False
            self.formatting, self.percent = match[1], 10
            self.progress_file = match[3]
            self._write_progress()
        elif match := re.fullmatch(r"createDisk (\S+) (\d+)", line):
            self.raw[match[1]] = ("", float(match[2]))
        else:
            return False
        return True

    def served(self, path):
        """Called after a file was sent: a running format gets on by one step for each look."""
        if not self.formatting or path != self.progress_file:
            return
        self.percent = min(100, self.percent + self.step)
        self._write_progress()
        if self.percent == 100:
            disk = self.raw.pop(self.formatting, None)
            if disk:
                self.formatted[self.formatting] = disk
            self.formatting = None

    def _write(self, path, text):
        (self.root / path.lstrip("\\/")).write_bytes(text.encode())

    def _write_progress(self):
        self._write(self.progress_file, "".join(
            f"{phase} ({self.percent}%)\r"
            for phase in ("Writing header", "Writing block description", "Writing block info")))

    def _listing(self):
        lines = ["[[Disk List]]", "[Disk Name]\t[Disk Path] [Size]"]
        lines += [f"{name}\t{path} {GIB.format(size)}" for name, (path, size) in self.raw.items()]
        lines += ["[[TXVD List]]", "[Disk Name]\t[Disk Path] [Size]"]
        lines += [f"{name}\t{path} {GIB.format(size)}"
                  for name, (path, size) in self.formatted.items()]
        return "\n".join(lines) + "\n"
