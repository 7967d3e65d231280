"""The account service: sign-in by code, profiles, friends, invitations and messages."""

import base64
import hashlib
import secrets
import time
import uuid

from .http_service import Failure, HttpService, Route
from .messages import Messages

CLIENT = "vantrel-mobile"
DEVICE_GRANT = "urn:ietf:params:oauth:grant-type:device_code"
SIGN_IN_ERRORS = ("authorization_pending", "slow_down", "access_denied", "expired_token")
PLAYING = "online playing Vantrel"


def account_id(name):
    return hashlib.md5(name.encode()).hexdigest()


class Accounts(HttpService):
    """A few accounts that know one another from the start, so that every screen has something to show. A
    sign-in gets the first that nobody uses, unless do_signin says otherwise. Nothing outlives the program."""

    ROUTES = (
        Route("POST", "/api/device/code", "start_sign_in", "client_id platform device_name", signed_in=False),
        Route("POST", "/api/device/token", "finish_sign_in", "client_id grant_type device_code",
              signed_in=False),
        Route("POST", "/api/mobile/token", "refresh", "grant_type client_id refresh_token", signed_in=False),
        Route("POST", "/api/mobile/connect", "nothing", "platform installation_id app_version"),
        Route("POST", "/api/mobile/disconnect", "sign_out"),
        Route("GET", "/oauth/userinfo", "show_user"),
        Route("GET", "/api/social/friends", "list_friends"),
        Route("GET", "/api/social/friends/search", "search"),
        Route("POST", "/api/social/friends/request", "ask_friend", "username"),
        Route("POST", "/api/social/friends/([^/]+)/accept", "accept_friend"),
        Route("POST", "/api/social/friends/presence", "appear", "instanceId rpcStatus"),
        Route("DELETE", "/api/social/friends/presence", "disappear", "instanceId"),
        Route("GET", "/api/social/invites", "list_invites"),
        Route("POST", "/api/social/invites", "invite", "userId sessionId"),
        Route("POST", "/api/social/invites/([^/]+)/accept", "accept_invite"),
        Route("GET", "/api/social/messages", "read_messages"),
        Route("POST", "/api/social/messages", "act_on_messages"),
    )

    def __init__(self, name):
        super().__init__(name)
        self.names = {account_id(each): each for each in ("kestrel", "juno", "orbit", "sable")}
        kestrel, juno, orbit, sable = self.names
        self.sign_in = ""  # who signs in next, or the error of all sign-ins
        self.devices = set()
        self.access, self.refreshing = {}, {}  # tokens to accounts
        self.presence = {}  # account to what it does
        self.relations = {}  # pair of accounts to what the second is to the first
        self.invites = {}
        self.messages = Messages(self.names)

        self.befriend(kestrel, juno)
        self.relations |= {(orbit, kestrel): "pending", (kestrel, orbit): "incoming"}
        self.messages.write(juno, kestrel, "I found a ringed world. Come and see.")
        group = self.messages.start("group", "Outer rim", juno, [kestrel, sable])
        self.messages.say(group, juno, "Who brings the probes?")

    # ---- sign-in

    def start_sign_in(self, request):
        self.expect(request, client_id=CLIENT)
        device = secrets.token_urlsafe(32)
        self.devices.add(device)
        page = "https://localhost/link"
        return {"device_code": device, "user_code": "STAR-2468", "verification_uri": page,
                "verification_uri_complete": page + "?code=STAR-2468", "expires_in": 600, "interval": 5}

    def finish_sign_in(self, request):
        self.expect(request, client_id=CLIENT, grant_type=DEVICE_GRANT)
        if request.body["device_code"] not in self.devices:
            raise Failure(400, "invalid_grant")
        if self.sign_in in SIGN_IN_ERRORS:
            raise Failure(400, self.sign_in)
        self.devices.remove(request.body["device_code"])
        unused = [each for each in self.names if each not in self.refreshing.values()]
        account, self.sign_in = self.sign_in or (unused or list(self.names))[0], ""
        return self.new_tokens(account)

    def refresh(self, request):
        """Each refresh token is good for one refresh."""
        self.expect(request, client_id=CLIENT, grant_type="refresh_token")
        account = self.refreshing.pop(request.body["refresh_token"], None)
        if not account:
            raise Failure(400, "invalid_grant")
        return self.new_tokens(account)

    def new_tokens(self, account):
        access, refresh = secrets.token_urlsafe(32), secrets.token_urlsafe(32)
        self.access[access] = self.refreshing[refresh] = account
        return {"access_token": access, "refresh_token": refresh, "token_type": "Bearer", "expires_in": 900,
                "user": self.profile(account)}

    def sign_out(self, request):
        for tokens in (self.access, self.refreshing):
            for token in [each for each, account in tokens.items() if account == request.user]:
                del tokens[token]
        return {}

    def user_of(self, authorization):
        account = self.access.get(authorization.removeprefix("Bearer "))
        if not account:
            raise Failure(401, "invalid_token")
        return account

    @staticmethod
    def expect(request, **values):
        for key, value in values.items():
            if request.body[key] != value:
                raise Failure(400, f"{key} is not {value}")

    def show_user(self, request):
        """Where both are, "sub" is the account."""
        return {"sub": request.user, "id": "1", "username": self.names[request.user]}

    def nothing(self, _request):
        return {}

    # ---- friends

    def profile(self, account):
        return {"id": account, "username": self.names[account], "avatarUrl": ""}

    def list_friends(self, request):
        friends = []
        for (account, other), status in self.relations.items():
            if account == request.user:
                doing = self.presence.get(other)
                presence = {"state": PLAYING, "rpcStatus": doing} if doing else {"state": "offline"}
                friends.append({"status": status, "user": self.profile(other), "presence": presence})
        return {"user": self.profile(request.user), "friends": friends}

    def search(self, request):
        return {"users": [self.profile(other) | {"status": self.relations.get((request.user, other), "none")}
                          for other, name in self.names.items()
                          if request.query.get("q", "").lower() in name and other != request.user]}

    def ask_friend(self, request):
        other = account_id(request.body["username"])
        if other not in self.names or other == request.user or (request.user, other) in self.relations:
            raise Failure(404, "There is nobody to ask")
        self.relations |= {(request.user, other): "pending", (other, request.user): "incoming"}
        return {}

    def accept_friend(self, request):
        if self.relations.get((request.user, request.id)) != "incoming":
            raise Failure(404, "No such request")
        self.befriend(request.user, request.id)
        return {}

    def befriend(self, one, other):
        self.relations |= {(one, other): "accepted", (other, one): "accepted"}

    def appear(self, request):
        self.presence[request.user] = request.body["rpcStatus"]
        return {}

    def disappear(self, request):
        self.presence.pop(request.user, None)
        return {}

    # ---- invitations to games

    def list_invites(self, request):
        return {"invites": [invite for invite in self.invites.values()
                            if request.user in (invite["sender"]["id"], invite["recipient"]["id"])]}

    def invite(self, request):
        if self.relations.get((request.user, request.body["userId"])) != "accepted":
            raise Failure(403, "Only friends can be invited")
        self.add_invite(request.user, request.body["userId"], request.body["sessionId"])
        return {}

    def add_invite(self, sender, recipient, session):
        invite = uuid.uuid4().hex
        self.invites[invite] = {
            "id": invite, "kind": "direct", "status": "pending", "sessionId": session,
            "sender": self.profile(sender), "recipient": self.profile(recipient),
            "expiresAt": int(time.time() + 600) * 1000}

    def accept_invite(self, request):
        invite = self.invites.get(request.id)
        if not invite or invite["recipient"]["id"] != request.user or invite["status"] != "pending":
            raise Failure(404, "No such invitation")
        invite["status"] = "accepted"
        return {"sessionId": invite["sessionId"]}

    # ---- messages

    def read_messages(self, request):
        if "id" in request.query:
            return self.messages.read(request.user, request.query["id"])
        return self.messages.list(request.user)

    def act_on_messages(self, request):
        return self.messages.act(request.user, request.body)

    # ---- commands

    async def do_signin(self, who=""):
        """[NAME|ERROR] who signs in next; or authorization_pending, slow_down, access_denied or
        expired_token, which every sign-in gets until this is told again"""
        self.sign_in = self.known(who) if who and who not in SIGN_IN_ERRORS else who

    async def do_expire(self):
        """takes no access token from before; refreshing gives a new one"""
        self.access.clear()

    async def do_forget(self):
        """signs everybody out: refreshing fails too"""
        self.access.clear()
        self.refreshing.clear()

    async def do_friends(self, name, count):
        """NAME COUNT gives the account so many more friends; a third of them play"""
        for number in range(1, int(count) + 1):
            friend = account_id(f"pilot{number}")
            self.names[friend] = f"pilot{number}"
            self.befriend(self.known(name), friend)
            if number % 3 == 0:
                self.presence[friend] = "In Galaxy"

    async def do_invite(self, sender, recipient, relay, room):
        """FROM TO RELAY ROOM invites an account to the room of a relay"""
        secret = base64.urlsafe_b64encode(f"v1|{relay}|{room}".encode()).decode().rstrip("=")
        self.add_invite(self.known(sender), self.known(recipient), f"s1.{secret}")

    async def do_message(self, sender, recipient, *words):
        """FROM TO WORDS sends a direct message"""
        self.messages.write(self.known(sender), self.known(recipient), " ".join(words))

    def known(self, name):
        if account_id(name) not in self.names:
            raise ValueError(f"nobody is called {name}")
        return account_id(name)
