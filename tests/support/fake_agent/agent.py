#!/usr/bin/env python3
"""Stands in for the configuration agent of a server.

Serves the configuration files below a folder, stores those that the client sends, and answers
logins and program starts. A folder that doesn't exist is made from the sample install tree.
Prints "port N" when it is ready. Serves one client at a time, like the real agent.
"""

import argparse
import contextlib
import os
import pathlib
import queue
import shutil
import socket
import sys
import threading
import time
import zlib

import zunp
from disk_tool import DiskTool
from unequal import make_unequal

SAMPLE = pathlib.Path(__file__).resolve().parent.parent / "install"


def text(field):
    """The text of a fixed field, which must be zero behind it."""
    value, _, rest = field.partition(b"\0")
    zunp.check(len(value) < len(field) and not any(rest), "a text field is not zero to its end")
    return value.decode()


def status(word):
    return word.encode().ljust(64, b"\0")


class DistantPeer:
    """A connection on which everything that is sent arrives some time later."""

    def __init__(self, connection, seconds):
        self.connection, self.seconds = connection, seconds
        self.sent = queue.SimpleQueue()
        threading.Thread(target=self.deliver, daemon=True).start()

    def sendall(self, data):
        self.sent.put((time.monotonic() + self.seconds, data))

    def deliver(self):
        with contextlib.suppress(OSError):  # the client has gone
            while True:
                arrival, data = self.sent.get()
                time.sleep(max(0, arrival - time.monotonic()))
                self.connection.sendall(data)


class Agent:
    def __init__(self, options):
        self.options = options
        self.root = options.root.resolve()
        self.slow = {name: float(time) for name, _, time in (s.partition("=") for s in options.slow)}
        self.disks = DiskTool(self.root, options.format_step)
        self.files_sent = self.files_skipped = self.files_stored = self.logins = 0
        self.handlers = {zunp.HEARTBEAT: self.login, zunp.GET_FILE: self.get_file,
                         zunp.SEND_FILE: self.store_file, zunp.EXEC: self.execute}

    def log(self, line):
        print(line, file=self.options.log, flush=True)

    def local(self, path):
        """The file that a path of the protocol names; "*" is the install root."""
        plain = path.replace("\\", "/")
        file = (self.root / plain.removeprefix("*").lstrip("/")).resolve()
        zunp.check(file.is_relative_to(self.root), f"path outside the root: {path}")
        return file

    def serve(self, connection):
        link = self.options.link
        self.connection = DistantPeer(connection, link) if link else connection
        stream = connection.makefile("rb")
        requests = queue.SimpleQueue()
        if self.options.logins_at_once:
            threading.Thread(target=self.work, args=[requests], daemon=True).start()
        expected = 0
        try:
            while True:
                header, message = zunp.read_message(stream)
                zunp.check(header.kind == zunp.REQUEST, f"kind {header.kind}")
                zunp.check(header.sequence == expected, f"request {header.sequence}, not {expected}")
                zunp.check(header.command in self.handlers, f"command {header.command}")
                fixed = zunp.REQUEST_LENGTH[header.command]
                zunp.check(header.command == zunp.SEND_FILE or header.total == fixed,
                           f"command {header.command} with {header.total} bytes")
                expected += 1
                if self.options.no_numbers:
                    header.sequence = 0
                if self.options.logins_at_once and header.command != zunp.HEARTBEAT:
                    requests.put((header, message[48:]))
                    continue
                time.sleep(self.options.delay)
                if self.handlers[header.command](header, message[48:]) is False:
                    break
        except (EOFError, ConnectionError) as end:
            self.log(f"closed: {end}")
        except (zunp.ProtocolError, zlib.error) as error:
            self.log(f"error: {error}")
        requests.put(None)

    def work(self, requests):
        """Handles what is no login, while others go on."""
        with contextlib.suppress(OSError):  # the client has gone
            while request := requests.get():
                time.sleep(self.options.delay)
                self.handlers[request[0].command](*request)

    def turn_away(self, connection):
        with connection, contextlib.suppress(EOFError, ConnectionError):
            header, _ = zunp.read_message(connection.makefile("rb"))
            self.log("login refused: another client")
            connection.sendall(zunp.frame(zunp.reply(header, status("456@busy")), True, True))

    def send(self, message):
        self.connection.sendall(zunp.frame(message, True, True))

    def login(self, request, body):
        known = (text(body[:256]), text(body[256:512])) == ("MasdiYchs", self.options.password)
        accepted = known and not self.options.refuse
        self.log("login accepted" if accepted else "login refused")
        self.logins += 1
        if self.logins == self.options.leave_at:
            return False
        self.send(zunp.reply(request, status("200@accepted" if accepted else "456@refused")))
        return accepted or not self.options.hang_up

    def get_file(self, request, body):
        path = text(body)
        file = self.local(path)
        found = file.is_file()
        content = file.read_bytes() or b" " if found else b""
        time.sleep(self.slow.get(path.rpartition("\\")[2], 0))
        self.log(f"get {path}" if found else f"missing {path}")
        if self.options.silent and not found:
            self.files_skipped += 1
            return None
        if self.options.count_answers:
            request.sequence -= self.files_skipped
        self.files_sent += 1
        if self.options.fault and self.files_sent == self.options.fault_at:
            return FAULTS[self.options.fault](self, request, content)
        record = status("ok" if found else "no such file") + len(content).to_bytes(8, "little")
        pieces = [zunp.reply(request, record, len(content))]
        pieces += [content[i:i + zunp.PIECE] for i in range(0, len(content), zunp.PIECE)]
        for i, piece in enumerate(pieces):
            self.connection.sendall(zunp.frame(piece, i == 0, i == len(pieces) - 1))
        self.disks.served(path)

    def store_file(self, request, body):
        path, size, content = text(body[:1024]), int.from_bytes(body[1024:1032], "little"), body[1032:]
        zunp.check(size == len(content) > 0, f"{len(content)} bytes of a file of {size}")
        file = self.local(path)
        if accepted := file.parent.is_dir() and not self.options.reject:
            file.write_bytes(content)
        self.log(f"put {path}" if accepted else f"refused {path}")
        self.files_stored += 1
        if self.files_stored == self.options.freeze_after:
            time.sleep(1e6)
        if not self.options.no_confirmation and self.files_stored != self.options.lose_confirmation:
            answer = "ok" if accepted else self.options.reject or "failed: no such folder"
            self.send(zunp.reply(request, status(answer)))

    def execute(self, request, body):
        program, arguments = text(body[:1024]), text(body[1024:])
        self.log(f"run {program} {arguments}")
        known = not program.endswith("TXVDTools.exe") or self.disks.run(arguments)
        self.send(zunp.reply(request, status("ok" if known else "failed") + bytes(8)))


def broken_frame(**wrong):
    """A file's first frame, wrong in one place, and nothing after it."""
    def send(agent, request, content):
        record = zunp.reply(request, status("ok") + len(content).to_bytes(8, "little"), len(content))
        agent.connection.sendall(zunp.frame(record + content, True, True, **wrong))
    return send


def broken_message(**wrong):
    """A file in correct frames whose message header is wrong in one place."""
    def send(agent, request, content):
        record = status("ok") + len(content).to_bytes(8, "little")
        agent.send(zunp.reply(request, record, len(content), **wrong) + content)
    return send


def short(agent, request, content):
    """A status without a file, as other commands are answered."""
    agent.send(zunp.reply(request, status("no such file")))


def cut(agent, request, content):
    """Half a file, then the end of the connection. What was sent before still arrives."""
    record = zunp.reply(request, status("ok") + len(content).to_bytes(8, "little"), len(content))
    agent.connection.sendall(zunp.frame(record, True, False) +
                             zunp.frame(content[:len(content) // 2], False, False))
    agent.connection.shutdown(socket.SHUT_WR)
    while agent.connection.recv(65536):
        pass
    return False


FAULTS = {
    "cut": cut,
    "short": short,
    "not-compressed": broken_frame(flags=0),
    "padding": broken_frame(padded=1),
    "stream": broken_frame(stream=b"this is no zlib stream"),
    "raw-short": broken_frame(raw=100),
    "raw-long": broken_frame(raw=5000),
    "raw-huge": broken_frame(raw=0xFFFFFFFF),
    "magic": broken_message(magic=b"ZUMP"),
    "kind": broken_message(kind=2),
}


def main():
    parser = argparse.ArgumentParser(description=__doc__)
    parser.add_argument("root", type=pathlib.Path, help="folder that is served as the install root")
    parser.add_argument("--port", type=int, default=0, help="0 takes a free one")
    parser.add_argument("--all-addresses", action="store_true",
                        help="listen at all of this machine's addresses, for its own clients only")
    parser.add_argument("--unequal", action="store_true",
                        help="give each number and address of the new tree a value of its own")
    parser.add_argument("--password", default="VexaTorn", help="of the login")
    parser.add_argument("--refuse", action="store_true", help="refuse every login")
    parser.add_argument("--hang-up", action="store_true", help="close behind a refused login")
    parser.add_argument("--freeze-after", type=int, metavar="N",
                        help="do nothing any more after the Nth file was stored, not even answer")
    parser.add_argument("--leave-at", type=int, metavar="N", help="end the connection at the Nth login")
    parser.add_argument("--silent", action="store_true", help="send nothing for a missing file")
    parser.add_argument("--no-numbers", action="store_true",
                        help="don't repeat the requests' numbers in the answers")
    parser.add_argument("--count-answers", action="store_true",
                        help="number the answers by themselves")
    parser.add_argument("--no-confirmation", action="store_true", help="answer no file that comes")
    parser.add_argument("--lose-confirmation", type=int, metavar="N", help="answer all but the Nth file")
    parser.add_argument("--reject", metavar="TEXT", help="store no file that comes, and answer this")
    parser.add_argument("--delay", type=float, default=0, help="seconds before each answer")
    parser.add_argument("--link", type=float, default=0, metavar="SECONDS",
                        help="time that all answers are on their way")
    parser.add_argument("--slow", action="append", default=[], metavar="FILE=SECONDS",
                        help="seconds more before the answer with that file")
    parser.add_argument("--logins-at-once", action="store_true",
                        help="answer logins while files are still being worked on")
    parser.add_argument("--leave-time", type=float, metavar="SECONDS",
                        help="time to part from a client; others are refused until then")
    parser.add_argument("--format-step", type=int, default=45,
                        help="percent that a format gets on between two looks at its progress")
    parser.add_argument("--fault", choices=sorted(FAULTS), help="how one file is sent wrongly")
    parser.add_argument("--fault-at", type=int, default=1, help="which file, counted from 1")
    parser.add_argument("--until-eof", action="store_true", help="end when standard input ends")
    parser.add_argument("--log", type=argparse.FileType("w"), default=sys.stderr)
    options = parser.parse_args()

    if options.until_eof:
        threading.Thread(target=lambda: (sys.stdin.read(), os._exit(0)), daemon=True).start()
    if not options.root.exists():
        shutil.copytree(SAMPLE, options.root)
        if options.unequal:
            make_unequal(options.root)
    agent = Agent(options)
    busy = threading.Lock()

    def serve_alone(connection):
        with connection:
            agent.serve(connection)
            time.sleep(options.leave_time)
            busy.release()

    address = "0.0.0.0" if options.all_addresses else "127.0.0.1"
    with socket.create_server((address, options.port)) as server:
        print("port", server.getsockname()[1], flush=True)
        while True:
            connection, peer = server.accept()
            if peer[0] != connection.getsockname()[0]:
                connection.close()
            elif options.leave_time is None:
                with connection:
                    agent.serve(connection)
            elif busy.acquire(blocking=False):
                threading.Thread(target=serve_alone, args=[connection], daemon=True).start()
            else:
                agent.turn_away(connection)


if __name__ == "__main__":
    try:
        main()
    except KeyboardInterrupt:
        pass
