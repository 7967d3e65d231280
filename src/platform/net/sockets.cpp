#include "platform/net/sockets.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <limits>
#include <mutex>
#include <system_error>
#include <thread>

#include "platform/net/sockets_open.h"
#include "platform/platform.h"

namespace {

constexpr size_t SLOTS = 64, MAX_PENDING = 8, MAX_KEEP_ALIVE = 32;
constexpr size_t MAX_WAITING = 32 << 20, READ_AHEAD = 1 << 20, STEP = 16 << 10;
constexpr int64_t GRACE_MS = 5000, NEVER = std::numeric_limits<int64_t>::max();

enum class Kind { CONNECTION, LISTENER, DATAGRAMS };
enum class Closing { NO, AFTER_SENDING, AT_ONCE };

struct Message {
  std::string bytes;
  bool payload;  // still to be made a frame
};

struct Slot {
  Kind kind = Kind::CONNECTION;
  int port = 0;
  SockState state = SockState::OPENING;
  SockError error = SockError::NONE;
  Descriptor socket;
  Closing closing = Closing::NO;
  int64_t closeDeadline = 0;

  std::deque<Message> written;  // by the game
  size_t writtenSize = 0;
  ByteQueue outgoing;
  std::string keepAlive;
  int64_t keepAliveMs = 0, lastSent = 0;

  ByteQueue received;
  size_t frameLimit = READ_AHEAD;
  bool full = false;  // nothing more is received until the game has read
  int64_t lastReceived = 0;

  std::deque<Descriptor> pending;  // accepted, but not yet by the game
};

struct Sockets {
  std::mutex mutex;
  std::array<std::optional<Slot>, SLOTS> slots;  // the thread alone frees them, and none that is opening
  std::condition_variable freed;
  std::thread thread;
  bool stopping = false;
  const Descriptor waker{eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)};
  std::optional<std::vector<NetInterface>> interfaces;  // game thread
};

// Never destroyed: somebody may still be waiting for a name to be resolved when the program ends.
Sockets& net = *new Sockets;

const struct AtExit {
  ~AtExit() { kx_net_close(); }
} atExit;

void wake() { eventfd_write(net.waker.get(), 1); }

// A slot that nobody else touches meanwhile, or none when the number isn't in use.
class LockedSlot {
 public:
  explicit LockedSlot(int index) : lock(net.mutex) {
    if (index >= 0 && index < int(SLOTS) && net.slots[size_t(index)]) slot = &*net.slots[size_t(index)];
  }
  explicit operator bool() const { return slot; }
  Slot& operator*() const { return *slot; }
  Slot* operator->() const { return slot; }

 private:
  std::lock_guard<std::mutex> lock;
  Slot* slot = nullptr;
};

// A little always fits, and one large frame may arrive whole.
bool isFull(const Slot& slot) {
  const size_t next = nextFrameSize(slot.received);
  const size_t ahead = std::min(slot.frameLimit, READ_AHEAD);
  const size_t room = next <= slot.frameLimit ? std::max(next, ahead) : ahead;
  return slot.received.size() >= FRAME_HEADER + room;
}

// ---- the thread

// Compressing takes a while, in which the game goes on writing: each message stays in its place until then.
void frameWritten(Slot& slot, std::unique_lock<std::mutex>& lock) {
  while (!slot.written.empty()) {
    const Message& message = slot.written.front();
    lock.unlock();
    const std::string frame = message.payload ? frameOf(message.bytes) : message.bytes;
    lock.lock();
    slot.outgoing.append(frame);
    slot.writtenSize -= message.bytes.size();
    slot.written.pop_front();
    slot.closeDeadline = kx_time_uptime_ms() + GRACE_MS;  // which is for sending alone
  }
}

bool mayClose(const Slot& slot, int64_t now) {
  if (slot.closing == Closing::NO || slot.state == SockState::OPENING) return false;
  const bool connected = slot.kind == Kind::CONNECTION && slot.state == SockState::OPEN;
  return slot.closing == Closing::AT_ONCE || !connected || now >= slot.closeDeadline;
}

// A socket that is closed while the other side still writes may lose what was sent last. So the other side is
// told the end first, and hangs up.
void sayEnd(const Slot& slot) {
  if (slot.closing == Closing::AFTER_SENDING && slot.outgoing.size() == 0)
    shutdown(slot.socket.get(), SHUT_WR);
}

// Queues the keep-alive when it is due; returns when it will be.
int64_t keepAlive(Slot& slot, int64_t now) {
  if (slot.keepAliveMs == 0 || slot.closing != Closing::NO || slot.outgoing.size() > 0) return NEVER;
  const int64_t due = slot.lastSent + slot.keepAliveMs;
  if (now < due) return due;
  slot.outgoing.append(slot.keepAlive);
  return NEVER;
}

short awaited(Slot& slot) {
  if (slot.kind == Kind::LISTENER) return slot.pending.size() < MAX_PENDING ? POLLIN : 0;
  if (slot.kind == Kind::DATAGRAMS) return 0;  // the game receives them itself
  slot.full = isFull(slot);
  return short((slot.full ? 0 : POLLIN) | (slot.outgoing.size() > 0 ? POLLOUT : 0));
}

// Does what is due in a slot and sets what to wait for; returns when the slot needs another look anyway.
int64_t attend(std::optional<Slot>& slot, pollfd& wait, std::unique_lock<std::mutex>& lock) {
  wait = {-1, 0, 0};
  if (!slot) return NEVER;
  frameWritten(*slot, lock);
  const int64_t now = kx_time_uptime_ms();
  if (mayClose(*slot, now)) {
    slot.reset();
    net.freed.notify_all();
    return NEVER;
  }
  if (slot->state != SockState::OPEN) return NEVER;
  sayEnd(*slot);
  const int64_t due = keepAlive(*slot, now);
  // A hang-up is reported to whoever waits, even for nothing.
  if (const short events = awaited(*slot)) wait = {slot->socket.get(), events, 0};
  return slot->closing == Closing::AFTER_SENDING ? std::min(due, slot->closeDeadline) : due;
}

bool mustWait() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

void send(Slot& slot) {
  const std::string_view bytes = slot.outgoing.view().substr(0, STEP);
  const ssize_t sent = ::send(slot.socket.get(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
  if (sent < 0 && mustWait()) return;
  slot.lastSent = kx_time_uptime_ms();
  if (sent >= 0) {
    slot.outgoing.take(size_t(sent));
  } else {  // the line is broken, but what came before is still received, and then the end
    slot.outgoing = {};
    shutdown(slot.socket.get(), SHUT_RDWR);
  }
}

void receive(Slot& slot) {
  std::array<char, STEP> bytes;
  const ssize_t count = recv(slot.socket.get(), bytes.data(), bytes.size(), 0);
  if (count > 0) {
    if (slot.closing == Closing::NO) slot.received.append({bytes.data(), size_t(count)});  // else unread
    slot.lastReceived = kx_time_uptime_ms();
  } else if (count == 0 || !mustWait()) {
    slot.state = SockState::CLOSED;
  }
}

void transfer(Slot& slot) {
  if (slot.kind == Kind::LISTENER) {
    if (Descriptor socket = acceptFrom(slot.socket.get())) slot.pending.push_back(std::move(socket));
    return;
  }
  if (slot.outgoing.size() > 0) send(slot);
  if (!slot.full) receive(slot);
}

void run() {
  std::array<pollfd, SLOTS + 1> waits;
  std::unique_lock lock(net.mutex);
  while (!net.stopping) {
    int64_t due = NEVER;
    for (size_t i = 0; i < SLOTS; ++i) due = std::min(due, attend(net.slots[i], waits[i], lock));
    waits[SLOTS] = {net.waker.get(), POLLIN, 0};
    lock.unlock();
    const int64_t ms = std::clamp<int64_t>(due - kx_time_uptime_ms(), 0, 60'000);
    poll(waits.data(), waits.size(), int(ms));
    eventfd_t ignored;
    eventfd_read(net.waker.get(), &ignored);
    lock.lock();
    for (size_t i = 0; i < SLOTS; ++i) {
      if (waits[i].revents != 0) transfer(*net.slots[i]);
    }
  }
}

// ---- opening and closing

// Empty when the system has no thread left.
template <class Job>
std::thread started(Job job) {
  try {
    return std::thread(std::move(job));
  } catch (const std::system_error&) {
    return {};
  }
}

// Takes the lowest free slot. The lock is held.
int place(Kind kind, int port) {
  if (!net.thread.joinable()) net.thread = started(run);
  const auto free = std::find(net.slots.begin(), net.slots.end(), std::nullopt);
  if (!net.thread.joinable() || free == net.slots.end()) return -1;
  Slot& slot = free->emplace();
  slot.kind = kind;
  slot.port = port;
  return int(free - net.slots.begin());
}

void finishOpening(Slot& slot, OpenedSocket opened) {
  slot.state = opened.socket ? SockState::OPEN : SockState::FAILED;
  slot.error = opened.error;
  slot.socket = std::move(opened.socket);
  slot.lastReceived = slot.lastSent = kx_time_uptime_ms();
  wake();
}

// The thread may not have let go yet of a port that the game has just closed.
void awaitPort(Kind kind, int port) {
  const auto holdsIt = [=](const std::optional<Slot>& slot) {
    return slot && slot->closing != Closing::NO && slot->kind == kind && slot->port == port;
  };
  std::unique_lock lock(net.mutex);
  net.freed.wait_for(lock, std::chrono::seconds(2), [&] { return std::ranges::none_of(net.slots, holdsIt); });
}

int placeBound(Kind kind, OpenedSocket opened) {
  const int port = opened.socket ? boundPort(opened.socket.get()) : 0;
  std::lock_guard lock(net.mutex);
  const int index = place(kind, port);
  if (index >= 0) finishOpening(*net.slots[size_t(index)], std::move(opened));
  return index;
}

void startClosing(Slot& slot, bool gracefully) {
  slot.received = {};
  if (!gracefully) {
    slot.closing = Closing::AT_ONCE;
  } else if (slot.closing == Closing::NO) {
    slot.closing = Closing::AFTER_SENDING;
    slot.closeDeadline = kx_time_uptime_ms() + GRACE_MS;
  }
}

// Who has been told everything but doesn't hang up must not keep others out. The lock is held.
void cutFarewells() {
  for (auto& slot : net.slots) {
    if (slot && slot->closing == Closing::AFTER_SENDING && slot->written.empty() &&
        slot->outgoing.size() == 0)
      slot->closing = Closing::AT_ONCE;
  }
  wake();
}

bool write(int index, std::string_view bytes, bool payload) {
  const LockedSlot slot(index);
  if (!slot || slot->kind != Kind::CONNECTION || slot->closing != Closing::NO) return false;
  if (slot->state != SockState::OPENING && slot->state != SockState::OPEN) return false;
  const size_t waiting = slot->writtenSize + slot->outgoing.size() + (payload ? FRAME_HEADER : 0);
  if (waiting > MAX_WAITING || bytes.size() > MAX_WAITING - waiting) return false;
  slot->written.push_back({std::string(bytes), payload});
  slot->writtenSize += bytes.size();
  wake();
  return true;
}

// The game has read: there is room again, and the silence of a full slot was ours.
void resume(Slot& slot) {
  if (!slot.full) return;
  slot.full = false;
  slot.lastReceived = kx_time_uptime_ms();
  wake();
}

// The descriptor stays valid without the lock: only a close that the game itself asks for ends it.
int datagramSocket(int index) {
  const LockedSlot slot(index);
  const bool usable = slot && slot->kind == Kind::DATAGRAMS && slot->closing == Closing::NO;
  return usable ? slot->socket.get() : -1;
}

sockaddr_in ipv4(uint32_t address, int port) {
  sockaddr_in result{};
  result.sin_family = AF_INET;
  result.sin_port = htons(uint16_t(port));
  result.sin_addr.s_addr = htonl(address);
  return result;
}

// Broadcasts don't get through everywhere, so each neighbour is then asked by itself.
std::vector<uint32_t> everybody() {
  const std::vector<NetInterface> networks = net.interfaces ? *net.interfaces : systemInterfaces();
  const auto isLoopback = [](const NetInterface& network) { return network.address >> 24 == IN_LOOPBACKNET; };
  std::vector<uint32_t> addresses = {INADDR_LOOPBACK};
  if (!std::all_of(networks.begin(), networks.end(), isLoopback)) addresses.push_back(INADDR_BROADCAST);
  for (const auto& [own, netmask] : networks) addresses.push_back(own | ~netmask);
  for (const auto& [own, netmask] : networks) {
    for (uint32_t last = 1; last < 255; ++last) {
      const uint32_t neighbour = (own & 0xFFFFFF00) | last;
      if (neighbour != own) addresses.push_back(neighbour);
    }
  }
  return addresses;
}

}  // namespace

int kx_sock_connect(std::string_view host, int port) {
  std::unique_lock lock(net.mutex);
  const int index = place(Kind::CONNECTION, port);
  lock.unlock();
  if (index < 0) return -1;
  const auto finish = [index](OpenedSocket opened) { finishOpening(*LockedSlot(index), std::move(opened)); };
  std::thread opener = started([finish, host = std::string(host), port] { finish(connectTo(host, port)); });
  if (opener.joinable()) {
    opener.detach();
  } else {
    finish({Descriptor(), SockError::NO_NETWORK});
  }
  return index;
}

int kx_sock_listen(int port) {
  awaitPort(Kind::LISTENER, port);
  return placeBound(Kind::LISTENER, listenOn(port));
}

int kx_sock_udp(int port) {
  awaitPort(Kind::DATAGRAMS, port);
  return placeBound(Kind::DATAGRAMS, bindDatagrams(port));
}

int kx_sock_accept(int listener) {
  const LockedSlot from(listener);
  if (!from || from->pending.empty()) return -1;
  const int index = place(Kind::CONNECTION, 0);
  if (index < 0) {
    cutFarewells();
    return -1;
  }
  finishOpening(*net.slots[size_t(index)], {std::move(from->pending.front())});
  from->pending.pop_front();
  return index;
}

SockState kx_sock_state(int index) {
  const LockedSlot slot(index);
  return slot ? slot->state : SockState::FAILED;
}

SockError kx_sock_error(int index) {
  const LockedSlot slot(index);
  return slot ? slot->error : SockError::NO_NETWORK;
}

int kx_sock_port(int index) {
  const LockedSlot slot(index);
  return slot ? slot->port : 0;
}

int64_t kx_sock_quiet_ms(int index) {
  const LockedSlot slot(index);
  if (!slot || slot->kind != Kind::CONNECTION || slot->state != SockState::OPEN) return 0;
  const bool frameWaits = slot->received.size() >= FRAME_HEADER + nextFrameSize(slot->received);
  return frameWaits ? 0 : kx_time_uptime_ms() - slot->lastReceived;
}

bool kx_sock_write(int index, std::string_view bytes) { return !bytes.empty() && write(index, bytes, false); }
bool kx_sock_send(int index, std::string_view payload) { return write(index, payload, true); }

size_t kx_sock_waiting(int index) {
  const LockedSlot slot(index);
  return slot ? slot->writtenSize + slot->outgoing.size() : 0;
}

SockRead kx_sock_next(int index, std::string& payload) {
  Frame frame;
  size_t limit;
  {
    const LockedSlot slot(index);
    if (!slot) return SockRead::NOTHING;
    limit = slot->frameLimit;
    const SockRead read = takeFrame(slot->received, limit, frame);
    if (read != SockRead::READY) return read;
    resume(*slot);
  }
  if (!inflate(frame, limit)) return SockRead::BAD;
  payload = std::move(frame.bytes);
  return SockRead::READY;
}

SockRead kx_sock_line(int index, size_t limit, std::string& line) {
  const LockedSlot slot(index);
  if (!slot) return SockRead::NOTHING;
  const SockRead read = takeLine(slot->received, limit, line);
  if (read == SockRead::READY) resume(*slot);
  return read;
}

void kx_sock_idle(int index, std::string_view bytes, int64_t ms) {
  const LockedSlot slot(index);
  if (!slot || bytes.size() > MAX_KEEP_ALIVE) return;
  slot->keepAlive = bytes;
  slot->keepAliveMs = ms;
  wake();
}

void kx_sock_frame_limit(int index, size_t bytes) {
  const LockedSlot slot(index);
  if (!slot) return;
  slot->frameLimit = std::min(bytes, MAX_FRAME);
  wake();
}

uint32_t kx_sock_address(int index) {
  const LockedSlot slot(index);
  return slot ? peerAddress(slot->socket.get()) : 0;
}

void kx_sock_close(int index, bool gracefully) {
  const LockedSlot slot(index);
  if (!slot) return;
  startClosing(*slot, gracefully);
  wake();
}

void kx_net_close() {
  std::unique_lock lock(net.mutex);
  if (!net.thread.joinable()) return;
  for (auto& slot : net.slots) {
    if (slot) startClosing(*slot, true);
  }
  wake();
  const auto allFree = [] {
    return std::count(net.slots.begin(), net.slots.end(), std::nullopt) == int(SLOTS);
  };
  net.freed.wait_for(lock, std::chrono::milliseconds(500), allFree);
  net.stopping = true;
  wake();
  lock.unlock();
  net.thread.join();
  net.stopping = false;
}

// ---- datagrams

void kx_net_interfaces(std::vector<NetInterface> interfaces) { net.interfaces = std::move(interfaces); }

void kx_sock_send_to(int index, uint32_t address, int port, std::string_view bytes) {
  const int socket = datagramSocket(index);
  if (socket < 0) return;
  for (const uint32_t to : address == EVERYBODY ? everybody() : std::vector{address}) {
    const sockaddr_in target = ipv4(to, port);
    sendto(socket, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&target), sizeof target);
  }
}

std::optional<Datagram> kx_sock_recv_from(int index, size_t limit) {
  const int socket = datagramSocket(index);
  if (socket < 0) return {};
  Datagram datagram;
  datagram.bytes.resize(limit);
  sockaddr_in from{};
  socklen_t size = sizeof from;
  const ssize_t count =
      recvfrom(socket, datagram.bytes.data(), limit, 0, reinterpret_cast<sockaddr*>(&from), &size);
  if (count < 0) return {};
  datagram.bytes.resize(size_t(count));
  datagram.address = ntohl(from.sin_addr.s_addr);
  datagram.port = ntohs(from.sin_port);
  return datagram;
}
