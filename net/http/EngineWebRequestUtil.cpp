/*
 * Sends one HTTP request and turns the engine's answer into events. Both public getters go through
 * Start, which completes the address, shows the waiting overlay and hands the engine two
 * callbacks. These hide the overlay again and report progress, then either the failure or the
 * body.
 */
#include "net/http/EngineWebRequestUtil.h"

#include "base/Format.h"
#include "core/Services.h"
#include "net/wait/WaitingManager.h"

#include <algorithm>
#include <cctype>

std::string EngineWebRequestUtil::StandardizationHttpUrl(const std::string& url) const {
  const std::size_t scheme = url.find("://");
  const auto letter = [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; };
  if (url.empty() ||
      (scheme != std::string::npos && scheme > 0 && std::all_of(url.begin(), url.begin() + long(scheme), letter)))
    return url;
  return (urlType == WebRequestURLType::Https ? "Https://" : "Http://") + url;
}

template <class T>
EngineWebRequestUtil::Task EngineWebRequestUtil::Start(const std::string& url, const std::string& args, Event<T> done,
                                                       Event<void> failed, Event<float> progress) const {
  // The start is reported even for an empty address, which then gets neither `done` nor `failed`.
  progress({0, url, RequestContexts});
  if (url.empty()) return nullptr;
  WaitingManager::ShowLoadingUI(ConnectCmdType, ConnectCmd);

  engine::HttpRequest request{.url = StandardizationHttpUrl(url), .timeout = Timeout};
  auto headers = mHeaders;
  if (methodType == WebRequestMethodType::Post) {
    request.post = true;
    request.body = args;
    // `emplace` leaves an existing entry alone.
    headers.emplace("Content-Type", "application/json;charset=utf-8");  // unless the caller has set another
  } else if (!args.empty()) {
    request.url += "?" + args;
  }
  request.headers.assign(headers.begin(), headers.end());

  // Everything is captured by value, since this object and the caller's strings may be gone when
  // the answer comes.
  const auto finished = [=, contexts = RequestContexts, type = ConnectCmdType,
                         stop = DisconnectCmd](const engine::HttpAnswer& answer) {
    // This precedes both outcomes, so the overlay ends after a failure too, and a handler can show
    // a new one.
    WaitingManager::HideLoadingUI(type, stop);
    if (!answer.error.empty()) {
      Services::Ins().PointEvent(
          "WebRequestError", Format("WebRequest Error {0}, url:{1}, ErrorCode:{2}", answer.error, url, answer.status));
      return failed({url, answer.error, answer.status, contexts});
    }
    progress({1, url, contexts});
    // Building the value from a pair of iterators lets the same code give text or bytes.
    done({T(answer.body.begin(), answer.body.end()), url, contexts});
  };
  return engine::SendHttp(std::move(request), finished,
                          [=, contexts = RequestContexts](float part) { progress({part, url, contexts}); });
}

EngineWebRequestUtil::Task EngineWebRequestUtil::GetHttpContent(const std::string& url, const std::string& args,
                                                                Event<std::string> done, Event<void> failed,
                                                                Event<float> progress) const {
  // T follows from the type of `done`, here a string.
  return Start(url, args, std::move(done), std::move(failed), std::move(progress));
}

EngineWebRequestUtil::Task EngineWebRequestUtil::GetHttpBytes(const std::string& url, const std::string& args,
                                                              Event<Bytes> done, Event<void> failed,
                                                              Event<float> progress) const {
  return Start(url, args, std::move(done), std::move(failed), std::move(progress));
}
