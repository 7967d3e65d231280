"""What the services that speak HTTP have in common."""

import json
import re
from dataclasses import dataclass
from http import HTTPStatus
from typing import NamedTuple
from urllib.parse import parse_qs, unquote, urlsplit

from .service import Misuse, Service


class Route(NamedTuple):
    method: str
    path: str  # its group becomes the request's id
    answer: str  # the operation that gives it
    keys: str = ""  # of the body, in order
    signed_in: bool = True
    status: int = 200


@dataclass
class Request:
    id: str
    query: dict
    body: dict
    user: str = ""  # account that the access token belongs to


class Failure(Exception):
    """An answer other than success: its status, and the error that the game reads."""

    def __init__(self, status, error):
        super().__init__(error)
        self.status = status


def check_keys(body, keys):
    if list(body) != keys.split():
        raise Misuse(f"body has {list(body)}, not {keys.split()}")


class HttpService(Service):
    """Answers by its table ROUTES, one request a connection. An operation gets the Request and returns the
    object to send, or raises a Failure."""

    ROUTES = ()

    async def serve(self, reader, writer):
        head = (await reader.readuntil(b"\r\n\r\n")).decode("latin-1").split("\r\n")
        pairs = (line.partition(":") for line in head[1:])
        fields = {name.lower(): value.strip() for name, _, value in pairs}
        body = (await reader.readexactly(int(fields.get("content-length", 0)))).decode()
        method, target, _ = head[0].split(" ")
        self.record.append(f"{method} {target} {body}".rstrip())
        try:
            status, answer = self.answer(method, target, fields.get("authorization", ""), body)
        except Failure as failure:
            status, answer = failure.status, {"error": str(failure)}
        except Misuse as misuse:
            self.complain(f"{method} {target}: {misuse}")
            status, answer = 400, {"error": str(misuse)}
        data = json.dumps(answer).encode()
        await self.send(writer, data, (
            f"HTTP/1.1 {status} {HTTPStatus(status).phrase}\r\nContent-Type: application/json\r\n"
            f"Content-Length: {len(data)}\r\nConnection: close\r\n\r\n").encode())

    def answer(self, method, target, authorization, body):
        if self.mood == "refuse":
            raise Failure(int(self.refusal or 503), "refused")
        url = urlsplit(target)
        for route in self.ROUTES:
            path = re.fullmatch(route.path, url.path)
            if path and route.method == method:
                break
        else:
            raise Misuse("nothing is there")
        query = {name: values[0] for name, values in parse_qs(url.query).items()}
        try:
            request = Request(unquote("".join(path.groups())), query, json.loads(body or "{}"))
        except ValueError as e:
            raise Misuse(f"no JSON: {e}") from e
        if route.keys:
            check_keys(request.body, route.keys)
        if route.signed_in:
            request.user = self.user_of(authorization)
        return route.status, getattr(self, route.answer)(request)

    def user_of(self, authorization):
        raise NotImplementedError
