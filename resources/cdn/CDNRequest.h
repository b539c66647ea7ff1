#pragma once

#include "net/http/EngineWebRequestUtil.h"

#include <string>
#include <string_view>

// The update servers: several hosts with the same files.
namespace CDNHelper {

void SetHttpUrl(std::string_view hosts);  // "cdn1.example.com|cdn2.example.com/game", from the launcher service

// Asks one host after the other for a file, at once and several times each, until one gives what can be used.
struct CDNRequest {
  std::string path;  // below each host
  std::string query = {};
  int triesPerHost = 8;
  Callback<bool(const Bytes&)> take;  // keeps it; false, or an exception: damaged, ask the next one
  VoidFunctionCallback done;          // then
  Callback<void(const WebReuqestEventArgs<void>& lastError)> failed;
  Callback<void(float)> progress = {};  // of the current try, 0 to 1
};
void Fetch(CDNRequest request);

}  // namespace CDNHelper
