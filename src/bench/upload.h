// Shares the results of a run that the player started from the options: anonymous figures go to the product's
// web service, which answers with the name of a page that shows them.
#pragma once

#include <string>

#include "bench/results.h"

std::string serviceHost(const std::string& webService);  // its address without "https://"
std::string uploadJson(const BenchmarkRun& run);         // of a complete one

// One upload. A new run drops it, and nobody hears of the answer then.
class BenchmarkUpload {
 public:
  // The web service is its address, as in "https://example.org"; without one nothing is sent.
  BenchmarkUpload(const std::string& webService, const BenchmarkRun& run);
  ~BenchmarkUpload();
  BenchmarkUpload(const BenchmarkUpload&) = delete;
  BenchmarkUpload& operator=(const BenchmarkUpload&) = delete;

  bool poll();                                        // once a frame; true when the answer has just come
  const std::string& status() const { return line; }  // how it stands, for the player
  const std::string& page() const { return link; }    // to open in the browser; empty when there is none

 private:
  const std::string webService, host;
  int request = -1;
  std::string line, link;
};
