"""The wire format between the configuration client and the configuration agent.

A message is a 48-byte header, a fixed body and, for file transfers, the file. It crosses in
frames: a 32-byte header, whose last four words are masked with its first four, and one piece of
the message as a zlib stream, padded with 1 to 64 zero bytes to a multiple of 64.
"""

import random
import struct
import zlib

HEARTBEAT, SEND_FILE, GET_FILE, EXEC = 2, 7, 8, 11
REQUEST, REPLY = 1, 0
VERSION = 515
PIECE = 32768

FIRST, LAST, ZLIB = 0x01, 0x02, 0x10

REQUEST_LENGTH = {1: 560, 2: 1072, 3: 48, 4: 1072, 5: 1072, 6: 1072, 7: 1080, 8: 1072,
                  9: 1072, 10: 48, 11: 2096, 12: 56, 13: 120, 14: 2096, 15: 112}

_HEADER = struct.Struct("<II4sIIIQIIII")
_WORDS = struct.Struct("<8I")


class ProtocolError(Exception):
    """The peer sent something that the protocol does not allow."""


def check(condition, what):
    if not condition:
        raise ProtocolError(what)


class Header:
    """The header of a received message."""

    def __init__(self, data):
        _, _, magic, version, self.command, self.kind, self.total, self.sequence, *reserved = (
            _HEADER.unpack_from(data))
        check(magic == b"ZUNP", f"magic {magic}")
        check(version == VERSION, f"version {version}")
        check(not any(reserved), "reserved words are not zero")


def reply(request, body, payload_size=0, kind=REPLY, magic=b"ZUNP"):
    """The fixed part of the message that answers a request."""
    total = _HEADER.size + len(body) + payload_size
    return _HEADER.pack(random.getrandbits(32), random.getrandbits(32), magic, VERSION,
                        request.command, kind, total, request.sequence, 0, 0, 0) + body


def frame(piece, first, last, *, flags=ZLIB, stream=None, raw=None, padded=None):
    """One frame; the named arguments replace what a correct frame would carry."""
    stream = zlib.compress(piece) if stream is None else stream
    padding = 64 - len(stream) % 64
    flags |= (FIRST if first else 0) | (LAST if last else 0)
    plain = (len(stream) + padding if padded is None else padded, len(stream),
             len(piece) if raw is None else raw, flags)
    r = [random.getrandbits(32) for _ in range(4)]
    masked = [((word ^ r[(i + 1) % 4]) + r[(i + 2) % 4]) & 0xFFFFFFFF
              for i, word in enumerate(plain)]
    return _WORDS.pack(*r, *masked) + stream + bytes(padding)


def read_exactly(stream, count):
    data = stream.read(count)
    if len(data) < count:
        raise EOFError("the connection ended")
    return data


def read_frame(stream):
    """The piece that the next frame carries, whether it begins and whether it ends a message."""
    words = _WORDS.unpack(read_exactly(stream, _WORDS.size))
    r, masked = words[:4], words[4:]
    padded, compressed, raw, flags = (
        ((word - r[(i + 2) % 4]) & 0xFFFFFFFF) ^ r[(i + 1) % 4] for i, word in enumerate(masked))
    check(flags & ~(FIRST | LAST) == ZLIB, f"frame flags {flags:#x}")
    check(padded == (compressed + 64) // 64 * 64, f"{compressed} bytes padded to {padded}")
    payload = read_exactly(stream, padded)
    check(not any(payload[compressed:]), "padding is not zero")
    piece = zlib.decompress(payload[:compressed])
    check(len(piece) == raw, f"{len(piece)} bytes announced as {raw}")
    return piece, bool(flags & FIRST), bool(flags & LAST)


def read_message(stream):
    """The header of the next message and all its bytes."""
    piece, first, last = read_frame(stream)
    check(first, "a message begins without the first-frame flag")
    check(len(piece) >= _HEADER.size, f"a first piece of {len(piece)} bytes")
    header = Header(piece)
    pieces, size = [piece], len(piece)
    while size < header.total:
        check(not last, "the last-frame flag before the end of the message")
        piece, first, last = read_frame(stream)
        check(not first, "a message begins inside another one")
        pieces.append(piece)
        size += len(piece)
    check(last and size == header.total, f"{size} bytes of a message of {header.total}")
    return header, b"".join(pieces)
