#!/usr/bin/env python3
"""Plays every online service of the game over loopback: relay, private server, web service, accounts.

    tools/test_server.py                        starts it, on ports from 47620 on
    tools/test_server.py relay refuse FULL      tells the running one how to behave
    tools/test_server.py help                   what it can be told

It prints the address of each service as the game's settings take it, then "ready", and ends with the program
that started it. A trial runs it beside the game, in a network of their own:

    unshare -rn sh -c 'ip link set lo up; tools/test_server.py & sleep 1; build/release/drive trial.drive'

The game trusts the https addresses where their certificate stands in for the system's: with unshare -rnm,
mount --bind CERTIFICATE /etc/ssl/certs/ca-certificates.crt

Tests that share a network start it with --ports 0 for free ports, and read them from what it prints. What it
is told goes to the one called control, a command a line; each answer ends with "ok" or "error: WHY".
"""

import argparse
import asyncio
import os
import signal
import socket
import ssl
import subprocess
import sys
import tempfile
import time

from test_server.accounts import Accounts
from test_server.relay import Relay
from test_server.service import Service
from test_server.web import Web

HERE = "127.0.0.1"
QUIET = [f"127.0.0.{n}" for n in range(2, 7)]
PORTS = ["relay", "private", "control", "web", "web-https", "accounts", "accounts-https"]
FIRST_PORT = 47620
LONGEST_RUN = 4 * 3600  # seconds; one whose parent was gone before it could look would stay for ever


class Control(Service):
    """Takes commands: the name of a service, what it is to do, and how."""

    def __init__(self, *services):
        super().__init__("control")
        self.services = {service.name: service for service in services}

    async def serve(self, reader, writer):
        while line := (await reader.readline()).decode().strip():
            try:
                answer = self.help() if line == "help" else await self.obey(*line.split(" "))
                writer.write(f"{answer}\nok\n".encode() if answer else b"ok\n")
            except Exception as e:  # whatever it is, who told us wants to know
                writer.write(f"error: {line}: {e!r}\n".encode())
            await writer.drain()

    async def obey(self, name, command, *arguments):
        return await getattr(self.services[name], f"do_{command}")(*arguments)

    def help(self):
        kinds = {Service: "SERVICE"}
        for name, service in self.services.items():
            kinds[type(service)] = f"{kinds[type(service)]}|{name}" if type(service) in kinds else name
        lines = [f"SERVICE is {'|'.join(self.services)}"]
        for kind, names in kinds.items():
            for command, operation in vars(kind).items():
                if command.startswith("do_"):
                    lines.append(f"{names} {command[3:]} {' '.join(operation.__doc__.split())}")
        return "\n".join(lines)


def make_certificate(folder):
    """Makes a key and a certificate for this machine, and returns their files."""
    key, certificate = f"{folder}/key.pem", f"{folder}/certificate.pem"
    subprocess.run(
        ["openssl", "req", "-x509", "-newkey", "rsa:2048", "-nodes", "-days", "2", "-subj", "/CN=localhost",
         "-addext", f"subjectAltName=DNS:localhost,IP:{HERE}", "-keyout", key, "-out", certificate],
        check=True, capture_output=True)
    return key, certificate


async def run(first, folder):
    parent = os.getppid()
    key, certificate = make_certificate(folder)
    tls = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    tls.load_cert_chain(certificate, key)

    async def open_port(service, name, tls=None):
        return await service.listen(HERE, first and first + PORTS.index(name), tls)

    relay, quiet, private = Relay("relay"), Relay("quiet"), Relay("private", private=True)
    relay_port = await open_port(relay, "relay")
    await quiet.listen(QUIET, relay_port)
    await quiet.do_stall()
    web = Web("web", [(f"Relay {host}", host, relay_port) for host in (HERE, *QUIET)])
    accounts = Accounts("accounts")
    control = Control(relay, quiet, private, web, accounts)

    print(f"relay {HERE}:{relay_port}")
    print("quiet", *(f"{host}:{relay_port}" for host in QUIET))
    print(f"private {HERE}:{await open_port(private, 'private')}")
    print(f"control {HERE}:{await open_port(control, 'control')}")
    for service in (web, accounts):
        print(f"{service.name} http://{HERE}:{await open_port(service, service.name)}")
        name = f"{service.name}-https"
        print(f"{name} https://localhost:{await open_port(service, name, tls)}")
    print(f"certificate {certificate}\nready", flush=True)

    stop = asyncio.Event()
    for number in (signal.SIGINT, signal.SIGTERM):
        asyncio.get_running_loop().add_signal_handler(number, stop.set)
    end = time.monotonic() + LONGEST_RUN
    while os.getppid() == parent and not stop.is_set() and time.monotonic() < end:
        await asyncio.sleep(0.2)


def tell(port, command):
    try:
        connection = socket.create_connection((HERE, port))
    except ConnectionRefusedError:
        sys.exit("No test server runs here")
    with connection, connection.makefile("rw") as lines:
        print(command, file=lines, flush=True)
        for line in lines:
            if line == "ok\n":
                return
            if line.startswith("error: "):
                sys.exit(line.strip())
            print(line, end="")


if __name__ == "__main__":
    parser = argparse.ArgumentParser(
        description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--ports", type=int, default=FIRST_PORT, metavar="FIRST", help="the first of seven")
    parser.add_argument("command", nargs="*")
    arguments = parser.parse_args()
    if arguments.command:
        tell(arguments.ports + PORTS.index("control"), " ".join(arguments.command))
    else:
        with tempfile.TemporaryDirectory(prefix="test-server-") as folder:
            asyncio.run(run(arguments.ports, folder))
