/*
 * Checks the two ways a benchmark run leaves the game: as a text report in the home folder and as
 * JSON sent to a web service. Both are built from the same made-up run, so rounding and odd
 * machine descriptions can be compared letter by letter. For the upload, a small HTTP service on
 * this machine answers in the same thread, in turns with the client.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

#include "bench/report.h"
#include "bench/upload.h"
#include "platform/host.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"

namespace {

// Fills the first scenes only. The others stay without a result, so any number below six makes a
// cancelled run.
BenchmarkRun runOf(size_t scenes) {
  SceneResult result{720, 59.96, 48.26, 4.126, 7.5, 242.4, Verdict::FPS_60, {}, {}};
  result.fps.fill(12.25);
  // Just under the tie: 12.25 must be sent as 12.3, but this as 12.2.
  result.slowest.fill(12.24999);
  // The text tries the parser of the specs: a line without a label, one with an empty label, a
  // value with a colon of its own and a label given twice. The report keeps the lines as they are;
  // the upload splits at the first colon, drops the unlabelled ones and takes the last CPU.
  BenchmarkRun run{1280, 720, "CPU: one\n: none\nGPU: a: b\nno value\nCPU: two", 1'700'000'000'000, {}};
  std::fill_n(run.scenes.begin(), scenes, result);
  return run;
}

TEST(Report, IsKeptAsPlainText) {
  // The report and its file name show local time, so the zone must be fixed for the expected text
  // to hold everywhere.
  setenv("TZ", "UTC", 1);
  tzset();
  // The process id keeps test runs at the same time out of each other's folder.
  hostHomeDir(std::filesystem::temp_directory_path() / ("report_test" + std::to_string(getpid())));
  const std::filesystem::path home = kx_fs_home_dir();  // an earlier test may have fixed another

  const std::string report = R"(Vantrel Civ benchmark
Version: Vantrel Civ 0.8.8c8.5
Date: 2023-11-14 22:13
Screen: 1280x720
CPU: one
: none
GPU: a: b
no value
CPU: two
Galaxy: seed 31676, 2000 stars, all revealed, computer civilizations on

Home system, normal speed: 60 FPS
  average 60.0 FPS, 1% low 48.3 FPS, 720 frames
  work per frame 4.13 ms average, 7.50 ms 99th percentile (about 242 FPS uncapped)

Result: cancelled
(cancelled before every scene finished)
)";
  EXPECT_EQ(buildReport(runOf(1)), report);
  EXPECT_TRUE(buildReport(runOf(6)).ends_with("\n\nResult: 60 FPS\n"));

  const auto path = saveReport(runOf(1));
  ASSERT_EQ(path, home / "benchmarks" / "benchmark-20231114-221320.txt");
  std::ifstream file(*path);
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), report);

  // A plain file in place of the folder makes saving fail, which must give an empty result.
  std::filesystem::remove_all(home / "benchmarks");
  std::ofstream(home / "benchmarks") << "not a folder";
  EXPECT_FALSE(saveReport(runOf(1)));
  std::filesystem::remove_all(home);
}

TEST(Upload, SaysWhatTheServiceExpects) {
  std::string twelves, lower;
  // One value for each quarter second of a scene of 12 s.
  for (int i = 0; i < 48; ++i) {
    twelves += i > 0 ? ",12.3" : "12.3";
    lower += i > 0 ? ",12.2" : "12.2";
  }
  const std::string json = uploadJson(runOf(6));
  const std::string expected =
      R"({"version":"Vantrel Civ 0.8.8c8.5","platform":"desktop","width":1280,"height":720,)"
      R"("specs":{"CPU":"two","GPU":"a: b"},"scenes":[{"scene":"home","frames":720,"avgFps":59.96,)"
      R"("lowFps":48.26,"avgWorkMs":4.126,"p99WorkMs":7.5,"fps":[)" +
      twelves + R"(],"slowest":[)" + lower + R"(]},{"scene":"home-fast",)";
  // Compares only the start, up to the name of the second scene.
  EXPECT_EQ(json.substr(0, expected.size()), expected);
}

// What the player reads when the service answers like this.
std::string statusAfter(const std::string& status, const std::string& body) {
  // Port 0 lets the system choose a free one, which is then asked for.
  const int listener = kx_sock_listen(0);
  const std::string host = "127.0.0.1:" + std::to_string(kx_sock_port(listener));
  BenchmarkUpload upload("http://" + host, runOf(6));
  EXPECT_EQ(upload.status(), "Sending anonymous results to " + host + "…");
  int service = -1;
  std::string line;
  // Client and service take turns here, so neither may wait for the other. After 5000 rounds of at
  // least 1 ms the loop gives up, and the checks below see whatever status there is.
  for (int i = 0; i < 5000 && !upload.poll(); ++i) {
    if (service < 0) service = kx_sock_accept(listener);
    // An empty line ends the headers of the request. The answer goes out then, without reading the
    // JSON that follows.
    if (kx_sock_line(service, 1 << 20, line) == SockRead::READY && line.empty()) {
      kx_sock_write(service, "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
                                 "\r\n\r\n" + body);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(upload.page().empty(), upload.status().starts_with("Could"));
  std::string text = upload.status();
  // The port differs from call to call, so the address is replaced to make the texts comparable. A
  // status that doesn't name the host makes replace() throw.
  return text.replace(text.find(host), host.size(), "HOST");
}

TEST(Upload, CountsOnlyWhenThePageIsNamed) {
  // Keeps a proxy set in the environment away from these local requests.
  setenv("no_proxy", "*", 1);
  const std::string failure = "Could not send the results to HOST", named = R"({"id":"abcdefgh2345"})";
  EXPECT_EQ(statusAfter("201 Created", named), "Results: HOST/benchmark?b=abcdefgh2345");
  EXPECT_EQ(statusAfter("200 OK", named), failure);
  // The page needs both status 201 and a well-formed id: the first id here is one character short,
  // and the second has the right length but a 1, which isn't accepted.
  for (const char* body : {"", "[]", "{}", R"({"id":"abcdefgh234"})", R"({"id":"abcdefgh2341"})"})
    EXPECT_EQ(statusAfter("201 Created", body), failure) << body;
  kx_net_close();

  BenchmarkUpload nowhere("", runOf(6));
  EXPECT_FALSE(nowhere.poll());
  EXPECT_EQ(nowhere.status(), "No web service is set, so the results stay on this machine");
}

}  // namespace
