#pragma once

#include "base/Bytes.h"
#include "base/Param.h"
#include "engine/http.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

enum class WebRequestMethodType : std::int32_t { Get, Post };
enum class WebRequestURLType : std::int32_t { Http, Https };

// What a request gave, or how far it is (0 to 1); without a type, why it failed.
template <class T = void> struct WebReuqestEventArgs {
  T Value;
  std::string HttpUrl;
  std::vector<Param> RequestContexts;
};
template <> struct WebReuqestEventArgs<void> {
  std::string HttpUrl, ErrorMsg;
  std::int64_t ErrorCode = 0;  // the server's answer code; 0 when there was none
  std::vector<Param> RequestContexts;
};

// One request to a web service. Set what differs from the default, then start it; the callbacks run on the main thread.
//
//   EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 10}
//       .GetHttpContent(url, json, {this, &Login::OnAnswer}, {this, &Login::OnError});
struct EngineWebRequestUtil {
  template <class T> using Event = Callback<void(const WebReuqestEventArgs<T>&)>;
  using Task = std::shared_ptr<engine::HttpTask>;  // to abort it; none when there was no address

  WebRequestMethodType methodType = WebRequestMethodType::Get;
  WebRequestURLType urlType = WebRequestURLType::Http;  // of addresses that name no scheme
  std::map<std::string, std::string> mHeaders{};
  int Timeout = 0;                       // seconds; 0: the engine's own
  std::vector<Param> RequestContexts{};  // comes back with every event

  // The waiting overlay that the player sees, see WaitingManager.
  std::uint32_t ConnectCmdType = 0, ConnectCmd = 0, DisconnectCmd = 0;

  // `args` is the query of a GET and the JSON body of a POST.
  Task GetHttpContent(const std::string& url, const std::string& args, Event<std::string> done, Event<void> failed,
                      Event<float> progress = {}) const;
  Task GetHttpBytes(const std::string& url, const std::string& args, Event<Bytes> done, Event<void> failed,
                    Event<float> progress = {}) const;

  std::string StandardizationHttpUrl(const std::string& url) const;

private:
  template <class T> Task Start(const std::string& url, const std::string& args, Event<T> done, Event<void> failed,
                                Event<float> progress) const;
};
