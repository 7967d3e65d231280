// The ports of shared games are fixed, and copies of these tests that run side by side would find one
// another's games. So each has a network of its own, where the system allows it. This happens before main,
// because only a program with a single thread may ask for one.
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <string>

static void write(const char* path, const std::string& text) { std::ofstream(path) << text; }

static bool enterOwnNetwork() {
  const std::string user = std::to_string(getuid()), group = std::to_string(getgid());
  if (unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0) return false;
  write("/proc/self/setgroups", "deny");
  write("/proc/self/uid_map", user + " " + user + " 1");
  write("/proc/self/gid_map", group + " " + group + " 1");

  const int any = socket(AF_INET, SOCK_DGRAM, 0);
  ifreq loopback{};
  loopback.ifr_name[0] = 'l';
  loopback.ifr_name[1] = 'o';
  loopback.ifr_flags = IFF_UP;
  const bool up = ioctl(any, SIOCSIFFLAGS, &loopback) == 0;
  close(any);
  return up;
}

[[maybe_unused]] static const bool ownNetwork = enterOwnNetwork();
