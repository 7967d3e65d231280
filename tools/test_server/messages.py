"""Messages between accounts, direct and in groups."""

import uuid
from dataclasses import dataclass, field

from .http_service import Failure, check_keys

# What a request may do, with the keys of its body.
ACTIONS = {
    "accept": "action id",
    "decline": "action id",
    "leave": "action id",
    "send": "action id text",
    "create": "action members title",
    "invite": "action id member",
}


@dataclass
class Conversation:
    kind: str  # direct or group
    title: str
    owner: str
    members: dict  # account to "in", "invited" or, for a direct one that was left, "hidden"
    messages: list = field(default_factory=list)  # sender and text
    id: str = field(default_factory=lambda: str(uuid.uuid4()))


class Messages:
    """All conversations. Accounts are told by their ids, and have their names from the account service."""

    def __init__(self, names):
        self.names = names
        self.conversations = {}

    def start(self, kind, title, owner, others):
        """Others are invited to a group, and in a direct conversation at once."""
        state = "invited" if kind == "group" else "in"
        conversation = Conversation(kind, title, owner, {owner: "in"} | dict.fromkeys(others, state))
        self.conversations[conversation.id] = conversation
        return conversation

    def write(self, sender, recipient, text):
        """Into the direct conversation of the two, which is started if need be."""
        for conversation in self.conversations.values():
            if conversation.kind == "direct" and conversation.members.keys() == {sender, recipient}:
                break
        else:
            conversation = self.start("direct", "Direct messages", sender, [recipient])
        self.say(conversation, sender, text)

    def say(self, conversation, sender, text):
        conversation.messages.append((sender, text))
        if conversation.kind == "direct":
            conversation.members = dict.fromkeys(conversation.members, "in")

    # ---- answers to the game

    def list(self, account):
        shown = [each for each in self.conversations.values()
                 if each.members.get(account, "hidden") != "hidden"]
        return {"conversations": [self.describe(each, account) for each in shown], "self": account}

    def read(self, account, key):
        conversation = self.find(account, key)
        answer = self.describe(conversation, account)
        answer["canManage"] = conversation.kind == "group" and conversation.owner == account
        answer["messages"] = [{"name": self.names[sender], "text": text}
                              for sender, text in conversation.messages if not answer["pending"]]
        return answer

    def describe(self, conversation, account):
        return {"id": conversation.id, "title": conversation.title, "type": conversation.kind,
                "members": [{"id": each, "name": self.names[each]} for each in conversation.members],
                "pending": conversation.members[account] == "invited"}

    def find(self, account, key):
        conversation = self.conversations.get(key)
        if not conversation or account not in conversation.members:
            raise Failure(404, "No such conversation")
        return conversation

    def act(self, account, body):
        action = body.get("action")
        if action not in ACTIONS:
            raise Failure(400, "No such action")
        check_keys(body, ACTIONS[action])
        if action == "create":
            kind = "direct" if len(body["members"]) == 1 else "group"
            return {"ok": True, "id": self.start(kind, body["title"], account, body["members"]).id}

        conversation = self.find(account, body["id"])
        if action == "accept":
            conversation.members[account] = "in"
        elif action == "send":
            if not 1 <= len(body["text"]) <= 512:
                raise Failure(400, "Message must be 1-512 characters")
            self.say(conversation, account, body["text"])
        elif action == "invite":
            if conversation.owner != account or body["member"] not in self.names:
                raise Failure(403, "You can't invite that player")
            conversation.members.setdefault(body["member"], "invited")
        elif conversation.kind == "direct":
            conversation.members[account] = "hidden"
        else:
            del conversation.members[account]
        return {"ok": True}
