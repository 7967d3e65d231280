"""What every service has: its mood, its connections, and a record of what came in."""

import asyncio
import random
import sys


class Misuse(Exception):
    """The game broke the protocol. The connection ends, and the reason is printed."""


class Service:
    """A service on loopback. Subclasses say what a healthy one answers; the mood decides how the answer
    leaves, so that every service can fail in the same ways. Each do_ method is a command of the control."""

    def __init__(self, name):
        self.name = name
        self.mood = "fine"
        self.refusal = ""
        self.delay = 0.0
        self.record = []
        self.places = []  # (hosts, port, TLS context) of each listener
        self.listeners = []
        self.connections = set()

    async def listen(self, hosts, port, tls=None):
        """Opens a listener, which comes back at the same place after do_down; returns its port."""
        listener = await asyncio.start_server(self.accept, hosts, port, ssl=tls)
        port = listener.sockets[0].getsockname()[1]
        self.places.append((hosts, port, tls))
        self.listeners.append(listener)
        return port

    async def accept(self, reader, writer):
        self.connections.add(writer)
        try:
            await self.serve(reader, writer)
        except Misuse as e:
            self.complain(e)
        except (ConnectionError, EOFError, asyncio.CancelledError):
            pass  # the game hung up, or this program ends
        finally:
            self.connections.discard(writer)
            writer.close()

    async def serve(self, reader, writer):
        raise NotImplementedError

    def complain(self, misuse):
        self.record.append(f"MISUSE {misuse}")
        print(f"{self.name}: {misuse}", file=sys.stderr, flush=True)

    async def send(self, writer, data, head=b""):
        """Sends the data as the mood has it; nonsense keeps the head and the length."""
        if self.mood == "slow":
            await asyncio.sleep(self.delay)
        while self.mood == "stall":
            await asyncio.sleep(0.02)
        if self.mood == "nonsense":
            data = random.randbytes(max(0, len(data) - 1)) + b"\n"
        if self.mood == "cut":
            data = data[: len(data) // 2]
        writer.write(head + data)
        await writer.drain()
        if self.mood == "cut":
            writer.close()
            raise ConnectionAbortedError

    async def do_fine(self):
        """answers as it should again, after any of the following"""
        self.mood = "fine"
        if not self.listeners:
            places, self.places = self.places, []
            for place in places:
                await self.listen(*place)

    async def do_refuse(self, answer=""):
        """[ANSWER] refuses what is asked: a relay with this line (BUSY), the others with this status (503)"""
        self.mood, self.refusal = "refuse", answer

    async def do_stall(self):
        """accepts and reads, but answers and passes on nothing until the next change"""
        self.mood = "stall"

    async def do_slow(self, seconds="3"):
        """[SECONDS] waits so long before each answer"""
        self.mood, self.delay = "slow", float(seconds)

    async def do_cut(self):
        """hangs up in the middle of each answer, and of what a relay passes on"""
        self.mood = "cut"

    async def do_nonsense(self):
        """answers and passes on random bytes"""
        self.mood = "nonsense"

    async def do_down(self):
        """is gone: every connection ends, and new ones are refused"""
        for listener in self.listeners:
            listener.close()
        self.listeners = []
        for connection in self.connections:
            connection.transport.abort()

    async def do_received(self):
        """prints each line or request that came in since the last time"""
        record, self.record = self.record, []
        return "\n".join(record)
