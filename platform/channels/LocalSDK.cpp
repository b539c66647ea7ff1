#include "platform/channels/LocalSDK.h"

#include "base/Format.h"
#include "base/JsonText.h"
#include "base/Password.h"
#include "core/Services.h"
#include "core/util/Retry.h"
#include "core/util/Text.h"
#include "engine/engine.h"
#include "engine/log.h"
#include "engine/platform.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "platform/SDKChannelManager.h"
#include "platform/channels/LoginUI_LoginUserPassword.h"
#include "platform/channels/StoredAccounts.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/login/LoginData.h"
#include "state/lobby/login/LoginErrors.h"
#include "ui/language/IsChinese.h"
#include "widgets/UIHelper.h"

#include <random>

namespace {

using Json = SDKConnectorBase::Json;

constexpr double kLoginScreen = 0.3;  // s until the login screen is there
constexpr int kNoAnswer = 10001;      // the FailCode that platforms use for this

constexpr const char* kNotLoggedIn = R"({"EventType": 1, "Login": "0"})";

constexpr std::string_view kOwnServer = "own";

// Without the port, since the player's own server may have another one after each start.
std::string ServerName() {
  const std::string host = Services::Ins().LauncherHost();
  return host.starts_with("127.0.0.1:") ? std::string(kOwnServer) : host;
}

std::string Draw(int letters) {
  std::random_device random;
  std::string text;
  while (letters-- > 0) text += "abcdefghijkmnpqrstuvwxyz23456789"[random() % 32];
  return text;
}

}  // namespace

void LocalSDK::Notify(std::string event) const {
  engine::MainThread::Post([event = std::move(event)] { SDKChannelManager::ReceiveSDKCallback(event); });
}

// Uses the names that the edition's platform has for the account and its secret. Some platforms send more values, which
// our servers don't need. The journal reads the account as `Uid` in every edition.
std::string LocalSDK::LoggedIn() const {
  const Account sent = Sent("login");
  static constexpr std::string_view kNames[] = {"Uid", "uid", "suid", "UID", "UserId", "UserName", "Id"},
                                    kSecrets[] = {"Token", "accessToken", "AuthKey", "Key"};
  Json event{
      {"EventType", 1}, {"Login", "1"}, {"ChannelId", std::to_string(GetSDKChannelID())}, {"Uid", account_.name}};
  for (const auto& [name, member, text] : Editions::LoginOf(edition_)) {
    if (std::ranges::find(kNames, member) != std::end(kNames)) event[member] = sent.name;
    if (std::ranges::find(kSecrets, member) != std::end(kSecrets)) event[member] = sent.secret;
    if (member == "UserCode") event[member] = sent.name + "." + sent.secret;
    if (const auto message = more_.find(member); message != more_.end()) event[member] = message->second;
  }
  if (fromHall_ && hall_->AsksPlayer()) event["State"] = "1";  // their result, for the journal
  return JsonText::Dump(event);
}

LocalSDK::Account LocalSDK::Sent(std::string_view purpose, const Json& more) const {
  if (!IsSealed()) return account_;
  Json content{{"uid", account_.name}, {"token", account_.secret}};
  content.update(more);
  constexpr std::size_t kLetters = 12;
  return {"player-" + Sha256(account_.secret + server_.Name()).substr(0, kLetters), server_.Seal(content, purpose)};
}

std::string LocalSDK::KeptAs() const {
  if (fromHall_) return Format("{0} {1}", ServerName(), edition_.name);
  return IsSealed() ? server_.Name() : ServerName();
}

LocalSDK::Account LocalSDK::KeptAs(const std::string& name) {
  const Json all = StoredAccounts::Read();
  const auto kept = all.find(name);
  if (kept == all.end()) return {};
  return {JsonText::Text(*kept, "name"), JsonText::Text(*kept, "secret"), JsonText::Text(*kept, "guest") != "false"};
}

LocalSDK::Account LocalSDK::Kept() const {
  const Account kept = KeptAs(KeptAs());
  return kept.name.empty() && IsSealed() && server_.KnowsAccount() ? KeptAs(ServerName()) : kept;
}

bool LocalSDK::Keep() const {
  if (fromHall_ && !hall_->KeepsLogin()) return true;
  Json all = StoredAccounts::Read();
  if (account_.name.empty()) {
    all.erase(KeptAs());
  } else {
    Json& kept = all[KeptAs()];
    kept.update({{"name", account_.name}, {"secret", account_.secret}, {"guest", account_.guest}});
    if (IsSealed() && !IsUsedHere(kept)) kept["addresses"].push_back(ServerName());
  }
  return StoredAccounts::Write(all);
}

bool LocalSDK::IsUsedHere(const Json& kept) {
  const Json used = kept.value("addresses", Json::array());
  return std::ranges::find(used, Json(ServerName())) != used.end();
}

// A stranger's server can forward everything to another one, and so seem to be that one at a new address. It can't read
// the sealed login, but the answer would let it play as this player.
void LocalSDK::AskAboutNewAddress(std::function<void()> goOn) {
  const Json all = StoredAccounts::Read();
  const auto kept = IsSealed() ? all.find(server_.Name()) : all.end();
  // Older games didn't store addresses. Their own server is where it was.
  const bool isOwn = kept != all.end() && !kept->contains("addresses") && ServerName() == kOwnServer;
  if (kept == all.end() || isOwn || IsUsedHere(*kept)) return goOn();
  LoginData::Ins().ErrorCode = -1;
  Later(kLoginScreen, [this, goOn = std::move(goOn)] {
    UIHelper::PushDialog({.Desc = Format(L("ID_NewServerAddress"), ServerName()),
                          .OKStr = L("ID_AccountLogin"),
                          .OKCallback =
                              [this, goOn] {
                                Json known = StoredAccounts::Read();
                                known[server_.Name()]["addresses"].push_back(ServerName());
                                StoredAccounts::Write(known);
                                goOn();
                              },
                          .CancelStr = L("ID_Cancel"),
                          .CancelCallback =
                              [this] {
                                Notify(kNotLoggedIn);
                                UIHelper::ShowToast({L("ID_ClickToContinue")});  // instead of an error
                              }});
  });
}

void LocalSDK::Use(Account account) {
  account_ = std::move(account);
  Keep();
}

void LocalSDK::Login() {
  const int error = LoginData::Ins().ErrorCode;
  // The server reads a sealed login only for some minutes; then it must be sealed again.
  const bool isOld = IsSealed() && error == eHttp_TokenCheckPlatformDataError && !std::exchange(sealedAgain_, true);
  const bool refused = !isOld && error >= eHttp_TokenCheckPlatformDataError && error <= eHttp_TokenCheckDataError;
  const bool another = std::exchange(asks_, false) || refused;
  if (hall_ && AskHall(refused, another)) return;
  fromHall_ = false;
  more_.clear();
  const Account old = KeptAs(ServerName());
  server_.Ask(old.name.empty() ? "" : AccountHash(old.name, old.secret), [this, refused, another] {
    AskAboutNewAddress([this, refused, another] {
      if (another) return AskAccount(refused, std::exchange(taken_, {}));
      LogInAsKept();
    });
  });
}

void LocalSDK::LogInAsKept() {
  account_ = Kept();
  if (account_.name.empty()) {
    account_ = {"guest-" + Draw(12), Draw(32), true};
    if (!Keep())
      Later(kLoginScreen, [] { UIHelper::PushDialog({.Desc = L("ID_GuestNotStored"), .OKStr = L("ID_OK")}); });
  }
  Notify(LoggedIn());
}

// Returns false if the game's own accounts are used instead.
bool LocalSDK::AskHall(bool refused, bool another) {
  if (fromHall_ && refused && !hall_->AsksPlayer()) {
    LoginData::Ins().ErrorCode = -1;
    return Notify(kNotLoggedIn), true;  // the hall would return the same account again
  }
  fromHall_ = true;
  if (!another && hall_->KeepsLogin() && !Kept().name.empty()) {
    account_ = Kept();
    return Notify(LoggedIn()), true;
  }
  return hall_->AskLogin([this](const GameHall::Player& player) {
    // Whoever has logged in through one window may still close another.
    if (player.account.empty() && SDKChannelManager::Channel::Ins().mELoginStage > ELoginState::Logining) return;
    LoginData::Ins().ErrorCode = -1;
    account_ = {player.account, player.secret, false};
    more_ = player.more;
    Notify(player.account.empty() ? kNotLoggedIn : LoggedIn());
  });
}

void LocalSDK::LogInto(const Account& account) {
  account_ = account;
  Notify(LoggedIn());
}

// A name that the server doesn't know can become a new account, if it isn't mistyped. Closing the dialog logs the
// player in as before, unless the server has refused that account.
void LocalSDK::AskAccount(bool refused, const std::string& suggested) {
  LoginData::Ins().ErrorCode = -1;
  Later(kLoginScreen, [this, refused, suggested, lost = refused && account_ == Kept()] {
    LoginUI_LoginUserPassword::Open(
        "ID_AccountLogin", !suggested.empty() || account_.guest ? suggested : account_.name,
        [this, refused](const std::string& name, const std::string& password) {
          const Account entered{name, SecretOf(name, password), false};
          Ask("/platform/known", {{"uid", name}, {"token", ""}}, [=, this](int error, const Json& answer) {
            if (error || JsonText::Text(answer, "known") != "0") return LogInto(entered);
            const auto create = [=, this] { LogInto(entered); };
            const auto back = [=, this] { AskAccount(refused, name); };
            UIHelper::PushDialog(
                {.Desc = Format(L("ID_NoSuchAccount"), name),
                 .OKStr = L("ID_CreateAccount"),
                 .OKCallback = [=] { LoginUI_LoginUserPassword::Repeat(name, password, create, back); },
                 .CancelStr = L("ID_Cancel"),
                 .CancelCallback = back});
          });
        },
        [this, lost] { lost ? Notify(kNotLoggedIn) : Login(); });
  });
}

// Stored only after the login has succeeded, so that a mistyped password doesn't replace the stored account.
void LocalSDK::SetLoginGameInfo(const GameInfo&) {
  sealedAgain_ = false;
  if (!account_.name.empty()) Keep();  // else another device has let them in, after they closed the hall's login
}

// After a login by QR code, the account belongs to another device and can't be bound or deleted here.
bool LocalSDK::CheckIsVisitorLogin() const { return account_.guest && LoginData::Ins().ScanCodeLogin != "1"; }

void LocalSDK::OnRefused() { SDKChannelManager::Login(); }

void LocalSDK::Logout() { Notify(R"({"EventType": 2})"); }
void LocalSDK::SwitchAccount() {
  if (fromHall_ && !hall_->AsksPlayer()) return hall_->Restart();
  asks_ = true;
  Logout();
}
void LocalSDK::Restart() {
  if (hall_) hall_->Restart();
}

// ---- LocalSDK: requests to the server

void LocalSDK::Ask(const std::string& path, const Json& more,
                   std::function<void(int error, const Json& answer)> answered) const {
  const Account sent = Sent(path, more);
  Json body{{"uid", sent.name}, {"token", sent.secret}};
  if (!IsSealed()) body.update(more);
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      ResolveHost::LauncherUrl(path), JsonText::Dump(body),
      [answered](const WebReuqestEventArgs<std::string>& answer) {
        const Json json = JsonText::Object(answer.Value);
        answered(JsonText::Number(json, "error"), json);
      },
      [answered](const WebReuqestEventArgs<void>&) { answered(kNoAnswer, Json::object()); });
}

void LocalSDK::BindingAccount() {
  LoginUI_LoginUserPassword::Open("ID_BindAccount", "", [this](const std::string& name, const std::string& password) {
    LoginUI_LoginUserPassword::Repeat(name, password, [=, this] { Bind({name, SecretOf(name, password), false}); });
  });
}

// The request may have succeeded though its answer was lost. Repeating it doesn't harm.
void LocalSDK::Bind(const Account& wanted, int tries) {
  Ask("/platform/bind", {{"new", {{"uid", wanted.name}, {"token", wanted.secret}}}},
      [this, wanted, tries](int error, const Json& answer) {
        constexpr double kPause = 2;  // s
        if (error == kNoAnswer && tries > 1) return Later(kPause, [=, this] { Bind(wanted, tries - 1); });
        if (error == 0) Use(wanted);
        if (error != 0 && !JsonText::Text(answer, "UserID").empty()) taken_ = wanted.name;
        Notify(JsonText::Dump({{"EventType", 7},
                               {"state", error == 0 ? "1" : "0"},
                               {"FailCode", error},
                               {"UserID", JsonText::Text(answer, "UserID")}}));
      });
}

void LocalSDK::CleanAccount(std::string_view logOffType) {
  Ask("/platform/clean", Json::object(), [this, type = std::string(logOffType)](int error, const Json&) {
    if (error != 0) {  // the account may still exist, so its secret is kept
      SDKChannelManager::Channel::Ins().mLogOffText = L("ID_Logout_Failed");
      return Logout();
    }
    Use({});
    Notify(JsonText::Dump({{"EventType", 8}, {"LogOffType", type}}));
  });
}

// The prices of the local store come from the server.
void LocalSDK::GetSkuDetailsList(const std::vector<std::string>& items) {
  if (!IsChinese()) return;
  Ask("/platform/prices", {{"items", items}, {"currency", "CNY"}}, [this](int, const Json& prices) {
    Notify(JsonText::Dump({{"EventType", 200}, {"DetailsList", JsonText::Dump(prices)}}));
  });
}

std::function<void()> LocalSDK::OpenVIP() { return hall_ ? hall_->OpenVIP() : std::function<void()>(); }

// Pays with play money; the server keeps the balance.
void LocalSDK::Pay(const PaymentOrder& order) {
  if (hall_ && hall_->Pay(order)) return;
  const auto report = [this, order](const char* state) {
    Notify(JsonText::Dump({{"EventType", 3},
                           {"state", state},
                           {"cpOrderID", order.orderId},
                           {"amount", Format("{0}", order.price)},
                           {"priceType", order.priceType}}));
  };
  if (paying_.contains(order.itemId)) return report("-1");  // the player taps again because nothing happens
  const int count = order.count + order.bonus;
  const std::string goods = count > 1 ? Format("{0} × {1}", order.itemName, count) : order.itemName;
  const std::string price = GameUtil::Localized(Format("{0}{1:0.00}", L("ID_" + order.priceType), order.price));
  const std::string wallet = ChargeDatas::Ins().WalletText();
  UIHelper::PushDialog({.Desc = Format(L(wallet.empty() ? "ID_PlayMoney" : "ID_PlayMoneyLeft"), goods, price, wallet),
                        .OKStr = L("ID_OK"),
                        .OKCallback =
                            [=, this, id = order.orderId, item = order.itemId] {
                              paying_.insert(item);
                              Ask("/platform/pay", {{"order", id}}, [this, report, item](int error, const Json&) {
                                paying_.erase(item);
                                if (error == kNoAnswer)
                                  UIHelper::ShowToast({L("ID_PayNoAnswer")});
                                else if (error)
                                  UIHelper::ShowSvrReceiveErrorMsg(std::uint32_t(error));
                                // Cancelled, since the request may still arrive when the player has ordered again.
                                report(error == 0 ? "1" : error == kNoAnswer ? "-1" : "0");
                              });
                            },
                        .CancelStr = L("ID_Cancel"),
                        .CancelCallback = [report] { report("-1"); }});
}
