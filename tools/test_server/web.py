"""The game's web service: the directory of public relays, and the reports of benchmarks."""

import random

from .http_service import HttpService, Route

REPORT_LETTERS = "abcdefghijklmnopqrstuvwxyz23456789"


class Web(HttpService):
    """Lists the given relays, and one that is offline."""

    ROUTES = (
        Route("GET", "/api/relays", "list_relays", signed_in=False),
        Route("POST", "/api/benchmarks", "take_report", "version platform width height specs scenes",
              signed_in=False, status=201),
    )

    def __init__(self, name, relays):
        super().__init__(name)
        self.relays = [self.describe(name, host, port, True) for name, host, port in relays]
        self.relays.append(self.describe("Relay asleep", "127.0.0.99", 47620, False))

    @staticmethod
    def describe(name, host, port, online):
        return {"name": name, "host": host, "port": port, "regionCode": "EU", "online": online}

    def list_relays(self, _request):
        return {"relays": self.relays}

    def take_report(self, _request):
        return {"id": "".join(random.choices(REPORT_LETTERS, k=12))}
