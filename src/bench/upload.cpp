/*
 * Turns a finished benchmark run into JSON, posts it to the web service and follows the request
 * until an answer comes. The constructor starts the request, poll() moves it on, and the line and
 * link it leaves behind are what the player sees and opens. The request number is the state:
 * negative means that nothing is under way, because nothing was sent, sending failed or the answer
 * has been dealt with.
 */
#include "bench/upload.h"

#include <cmath>

#include "platform/net/http.h"
#include "platform/platform.h"
#include "store/json.h"
#include "store/text.h"
#include "version.h"

namespace {

// The service knows versions without it.
std::string plainVersion() {
  constexpr std::string_view STAGE = "Alpha ";
  std::string version(VERSION_NAME);
  // Searches from the start after each removal until none is left, so "Alpha 3" becomes "3".
  for (size_t at; (at = version.find(STAGE)) != version.npos;) version.erase(at, STAGE.size());
  return version;
}

// "CPU cores: 8" and the like, line by line.
JSONObject specsOf(std::string_view device) {
  JSONObject specs;
  for (const std::string_view line : splitText(device, "\r\n")) {
    // Splits at the first ": " only, so a value may contain another. Lines without one, or with
    // nothing before it, are dropped.
    const size_t colon = line.find(": ");
    if (colon != line.npos && colon > 0)
      specs.put(trimmed(line.substr(0, colon)), trimmed(line.substr(colon + 2)));
  }
  return specs;
}

// To one decimal, halves upward.
JSONArray rounded(std::span<const double> values) {
  JSONArray array;
  for (const double value : values) {
    // 2.25 gives 22.5, floor 22 and a rest of 0.5, hence 2.3; -2.25 gives -2.2, as floor goes down
    // to -23 first.
    const double tenths = std::floor(10 * value);
    array.put(double(truncLong(10 * value - tenths >= 0.5 ? tenths + 1 : tenths)) / 10);
  }
  return array;
}

// The name of the page in the service's answer; empty when it isn't one.
std::string pageId(std::string_view answer) {
  try {
    const std::string id = JSONObject(answer).getString("id");
    // The id becomes part of a link, so only twelve characters of this alphabet pass, which has no
    // 0 or 1.
    const bool valid =
        id.size() == 12 && id.find_first_not_of("abcdefghijklmnopqrstuvwxyz23456789") == id.npos;
    return valid ? id : "";
  } catch (const JSONException&) {
    return {};
  }
}

}  // namespace

std::string serviceHost(const std::string& webService) {
  const size_t scheme = webService.find("://");
  // Skips the three characters of "://"; an address without them is returned whole.
  return scheme == webService.npos ? webService : webService.substr(scheme + 3);
}

std::string uploadJson(const BenchmarkRun& run) {
  JSONArray scenes;
  for (size_t i = 0; i < run.scenes.size(); ++i) {
    // Throws if a scene has no result, hence the need for a complete run.
    const SceneResult& scene = run.scenes[i].value();
    scenes.put(JSONObject()
                   .put("scene", BENCHMARK_SCENES[i].key)
                   .put("frames", scene.frames)
                   .put("avgFps", scene.avgFps)
                   .put("lowFps", scene.lowFps)
                   .put("avgWorkMs", scene.avgWorkMs)
                   .put("p99WorkMs", scene.p99WorkMs)
                   .put("fps", rounded(scene.fps))
                   .put("slowest", rounded(scene.slowest)));
  }
  return JSONObject()
      .put("version", plainVersion())
      .put("platform", "desktop")
      .put("width", run.width)
      .put("height", run.height)
      .put("specs", specsOf(run.device))
      .put("scenes", scenes)
      .toString();
}

BenchmarkUpload::BenchmarkUpload(const std::string& webService, const BenchmarkRun& run)
    : webService(webService), host(serviceHost(webService)) {
  if (webService.empty()) {
    line = "No web service is set, so the results stay on this machine";
    // request stays -1, so poll() keeps returning false and this line remains.
    return;
  }
  request = kx_http_post_json(webService + "/api/benchmarks", uploadJson(run));
  line = request < 0 ? "Could not send the results to " + host : "Sending anonymous results to " + host + "…";
}

BenchmarkUpload::~BenchmarkUpload() { kx_http_release(request); }

bool BenchmarkUpload::poll() {
  const int status = request < 0 ? 0 : kx_http_poll_status(request);
  // Zero stands for no answer yet, and also for no request.
  if (status == 0) return false;
  // The body must be read before the release below. Only status 201 can lead to a page.
  const std::string id = status == 201 ? pageId(kx_http_poll_body(request)) : "";
  kx_http_release(request);
  // Makes later polls return false, so the answer is reported once, and keeps the destructor from
  // releasing the same request again.
  request = -1;
  if (id.empty()) {
    line = "Could not send the results to " + host;
  } else {
    const std::string path = "/benchmark?b=" + id;
    // The link keeps the scheme for the browser, while the line shows the shorter host.
    link = webService + path;
    line = (kx_has_browser() ? "Results: " : "Open on phone: ") + host + path;
  }
  return true;
}
