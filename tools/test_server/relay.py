"""The relay: rooms of hosts that can't be reached directly, and the list of public games."""

import asyncio
import random
import re
from dataclasses import dataclass, field

from .service import Misuse, Service

CODE_LETTERS = "23456789ABCDEFGHJKMNPQRSTUVWXYZ"
INFO_KEYS = ["name", "host", "players", "max", "proto", "mode", "dedicated", "locked", "auth", "map"]
ACCEPT_SECONDS = 25  # a joiner waits 28

# The first line of a connection says what it is for.
REQUESTS = {
    re.compile(rf"VNTRLR1 HOST(?: ([{CODE_LETTERS}]{{6}}))?( PUBLIC)?"): "host",
    re.compile(r"VNTRLR1 ACCEPT (\S+)"): "accept_joiner",
    re.compile(r"VNTRLR1 JOIN (\S+)"): "join",
    re.compile(r"VNTRLR1 LIST"): "list_games",
}


@dataclass
class Room:
    control: asyncio.StreamWriter
    public: bool
    info: dict = field(default_factory=dict)


def room_code(number):
    """A code for each number; neighbours look alike."""
    code = ""
    for _ in range(6):
        number, letter = divmod(number, len(CODE_LETTERS))
        code = CODE_LETTERS[letter] + code
    return code


class Relay(Service):
    """Joins guests to hosts. As a private server it lists only the first game, as its own dedicated one: a
    copy of the game that hosts through it plays that server."""

    def __init__(self, name, private=False):
        super().__init__(name)
        self.private = private
        self.rooms = {}
        self.waiting = {}  # joiners, by the id that the host was told: writer, and future of the host's
        self.invented = 0

    async def serve(self, reader, writer):
        line = await self.read_line(reader)
        for pattern, answer in REQUESTS.items():
            if request := pattern.fullmatch(line):
                break
        else:
            raise Misuse(f"no request: {line!r}")
        if self.mood == "refuse":
            await self.say(writer, self.refusal or "BUSY")
        else:
            await getattr(self, answer)(reader, writer, *request.groups())

    async def host(self, reader, writer, code, public):
        code = code or room_code(random.randrange(len(CODE_LETTERS) ** 6))
        if code in self.rooms:  # the host comes back before its old connection is seen to be dead
            self.rooms[code].control.close()
        room = self.rooms[code] = Room(writer, bool(public))
        try:
            await self.say(writer, f"ROOM {code}")
            while True:
                line = await self.read_line(reader)
                if line == "PING":
                    await self.say(writer, "PONG")
                elif line.startswith("INFO "):
                    room.info = dict(pair.partition("=")[::2] for pair in line[5:].split("\t"))
                    if list(room.info) != INFO_KEYS:
                        raise Misuse(f"fields of {line!r}")
                else:
                    raise Misuse(f"no line of a host: {line!r}")
        finally:
            if self.rooms.get(code) is room:
                del self.rooms[code]

    async def join(self, reader, writer, code):
        room = self.rooms.get(code)
        if not room:
            return await self.say(writer, "NOROOM")
        joiner = f"{random.getrandbits(64):016x}"
        accepted = asyncio.get_running_loop().create_future()
        self.waiting[joiner] = writer, accepted
        try:
            await self.say(room.control, f"CONN {joiner}")
            host = await asyncio.wait_for(accepted, ACCEPT_SECONDS)
        except (TimeoutError, ConnectionError):
            return await self.say(writer, "TIMEOUT")
        finally:
            self.waiting.pop(joiner, None)
        await self.say(writer, "OK")
        await self.pass_on(reader, host)

    async def accept_joiner(self, reader, writer, joiner):
        if joiner not in self.waiting:
            return await self.say(writer, "NOROOM")
        guest, accepted = self.waiting.pop(joiner)
        await self.say(writer, "OK")  # the host's comes first: the guest speaks as soon as it has its own
        accepted.set_result(writer)
        await self.pass_on(reader, guest)

    async def list_games(self, _reader, writer):
        games = [self.describe(code, room.info) for code, room in self.rooms.items()
                 if room.info and (room.public or self.private)]
        games += [self.invent(number) for number in range(self.invented)]
        for game in games[:1] if self.private else games:
            await self.say(writer, game)
        await self.say(writer, "END")

    def describe(self, code, info):
        flags = "D" * (self.private or info["dedicated"] == "1")
        flags += "L" * (info["locked"] == "1") + "O" * (info["auth"] == "online")
        shown = [info[key] for key in ("name", "host", "players", "max", "proto", "mode")]
        return "GAME " + "|".join([code, *shown, flags, "EU"])

    def invent(self, number):
        """Every kind of game comes up among the first dozen: full, locked, online, versus, other versions."""
        info = {"name": f"Galaxy {number + 1}", "host": f"Pilot {number + 1}", "players": str(number % 4 + 1),
                "max": "4", "proto": str((77, 77, 77, 77, 77, 76, 78)[number % 7]),
                "mode": ("coop", "vs")[number % 2], "dedicated": str(int(number % 5 == 4)),
                "locked": str(int(number % 3 == 1)), "auth": ("offline", "offline", "online")[number % 3]}
        return self.describe(room_code(number), info)

    async def do_games(self, count):
        """COUNT lists so many invented games beside the hosted ones"""
        self.invented = int(count)

    async def read_line(self, reader):
        try:
            line = (await reader.readuntil(b"\n"))[:-1].decode()
        except (asyncio.LimitOverrunError, UnicodeDecodeError) as e:
            raise Misuse(f"no line: {e}") from e
        self.record.append(line)
        return line

    async def say(self, writer, line):
        await self.send(writer, line.encode() + b"\n")

    async def pass_on(self, reader, writer):
        try:
            while data := await reader.read(1 << 16):
                await self.send(writer, data)
        finally:
            writer.close()
