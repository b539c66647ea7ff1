#pragma once

#include "base/Callback.h"

#include <atomic>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace engine {

struct HttpRequest {
  std::string url;  // http or https
  bool post = false;
  std::string body{};  // of a POST
  std::vector<std::pair<std::string, std::string>> headers{};
  std::filesystem::path file{};   // takes the answer's body; without it the body stays in memory
  std::size_t limit = 256 << 20;  // bytes of the body; a longer one is a failure
  int timeout = 0;  // seconds for everything; 0: 20 s to connect, then 30 s at less than 100 bytes a second
};

struct HttpAnswer {
  long status = 0;    // the server's answer code; 0 when there was none
  std::string error;  // why it failed, also for codes from 400 on; empty: it didn't
  std::string body;
};

// A running request. Releasing it doesn't cancel it.
struct HttpTask {
  std::atomic<float> progress = 0;    // received part of the body, 0 to 1; 0 while its length is unknown
  std::atomic<bool> aborted = false;  // set it to cancel; there is no callback then
};

// Starts a request; `done` gets its answer at the start of a frame, and `progress` is called in each frame before. A
// failed or aborted download leaves no file.
std::shared_ptr<HttpTask> SendHttp(HttpRequest request, Callback<void(const HttpAnswer&)> done,
                                   Callback<void(float)> progress = {});

// Whether requests of any engine are running: in real time, while the game's clock can be faster.
bool IsHttpBusy();

}  // namespace engine
