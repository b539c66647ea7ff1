/*
 * Fetches a file from the update servers and moves on to the next host whenever a request fails or
 * its content is refused. Each Fetch creates an Attempt that counts the failures over all hosts
 * and ends in done or failed. The host list is shared by all requests and read anew at each try.
 */
#include "resources/cdn/CDNRequest.h"

#include "base/Guard.h"
#include "base/Split.h"
#include "core/setting/GamePrefs.h"
#include "core/state/RunDatas.h"

namespace {

struct Hosts : RunDatas<Hosts> {
  std::vector<std::string> all;
};

struct Attempt : std::enable_shared_from_this<Attempt> {
  explicit Attempt(CDNHelper::CDNRequest request) : request(std::move(request)) {}

  void Start() {
    const auto& hosts = Hosts::Ins().all;
    const std::string host =
        hosts.empty() ? GamePrefs::GetStringValue("PrefsType_CDNHost", "127.0.0.1") : hosts[failures % hosts.size()];
    // With three hosts and 8 tries each, most is 24, and the remainder above picks hosts 0, 1, 2,
    // 0 and so on.
    most = std::size_t(request.triesPerHost) * std::max<std::size_t>(hosts.size(), 1);
    // The callbacks hold the Attempt, since Fetch lets go of it as soon as Start returns.
    const auto self = shared_from_this();
    EngineWebRequestUtil().GetHttpBytes(
        "Http://" + host + "/" + request.path, request.query,
        [self](const WebReuqestEventArgs<Bytes>& answer) { self->Answered(answer); },
        [self](const WebReuqestEventArgs<void>& error) { self->Failed(error); },
        [self](const WebReuqestEventArgs<float>& part) { self->request.progress(part.Value); });
  }

  void Answered(const WebReuqestEventArgs<Bytes>& answer) {
    bool good = false;
    if (!Guard(answer.HttpUrl, [&] { good = request.take(answer.Value); }) || !good)
      return Failed({answer.HttpUrl, "the file is damaged", 200, {}});
    // Runs outside Guard, so an exception in a later step isn't taken for a damaged file.
    request.done();
  }

  void Failed(const WebReuqestEventArgs<void>& error) {
    if (!request.take) return;  // the caller no longer exists
    if (++failures < most) return Start();
    request.failed(error);
  }

  const CDNHelper::CDNRequest request;
  std::size_t failures = 0, most = 0;
};

}  // namespace

void CDNHelper::SetHttpUrl(std::string_view hosts) {
  auto& all = Hosts::Ins().all;
  all.clear();
  ForEachPart(hosts, "|", [&](std::string_view host) {
    if (!host.empty()) all.emplace_back(host);
  });
}

void CDNHelper::Fetch(CDNRequest request) { std::make_shared<Attempt>(std::move(request))->Start(); }
