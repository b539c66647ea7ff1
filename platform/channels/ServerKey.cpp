#include "platform/channels/ServerKey.h"

#include "base/Clock.h"
#include "base/JsonText.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void ServerKey::Ask(const std::string& account, std::function<void()> answered) {
  const Sealed::Keys own = Sealed::NewKeys();
  Try({++asks_, own, JsonText::Dump({{"key", own.open}, {"account", account}}), std::move(answered)});
}

void ServerKey::Try(Request request) {
  const std::string url = ResolveHost::LauncherUrl("/platform/server");
  if (url.empty()) return request.answered();
  if (request.number != asks_) return;  // the player has chosen another account meanwhile
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      url, request.body,
      [this, request](const WebReuqestEventArgs<std::string>& answer) {
        if (request.number != asks_) return;
        Read(answer.Value, request.own);
        request.answered();
      },
      [this, request](const WebReuqestEventArgs<void>& failure) {
        if (request.number != asks_) return;
        if (failure.ErrorCode != 0) {  // an older server, which doesn't know this request
          key_.clear();
          return request.answered();
        }
        constexpr double kLong = 2;  // s; until then, the player hardly notices
        Request next = request;
        const double wait = next.pause.Next();
        if (wait >= kLong) UIHelper::ShowToast({L("ID_Connect_ServerError")});
        Later(wait, [this, next] { Try(next); });
      });
}

void ServerKey::Read(const std::string& answer, const Sealed::Keys& own) {
  const Json json = JsonText::Object(answer);
  const std::string key = JsonText::Text(json, "key");
  const auto shared = Sealed::SharedKey(own, key);
  const auto letter = shared ? Sealed::Unseal(JsonText::Text(json, "letter"), *shared) : std::nullopt;
  key_ = letter ? key : "";  // another server can know its key, but not write this letter
  if (!letter) return;
  const Json content = JsonText::Object(*letter);
  open_ = own.open;
  shared_ = *shared;
  ahead_ = content.value("time", std::int64_t()) - Clock::UnixTime();
  knowsAccount_ = JsonText::Number(content, "known") != 0;
}

std::string ServerKey::Seal(Json content, std::string_view purpose) const {
  content["time"] = Clock::UnixTime() + ahead_;
  content["for"] = purpose;
  return "sealed-" + open_ + Sealed::Seal(JsonText::Dump(content), shared_);
}
