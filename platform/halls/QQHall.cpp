/*
 * Connects the game to the hall that started it and exchanges numbered messages with it through
 * the hall's library. Talk holds the launch values and finds the library's functions. AskLogin
 * connects first and then answers with the login from the command line; Pay, OpenVIP and Restart
 * send messages only after that connection has been made. What the hall sends arrives in OnMessage
 * on a thread of the library and is handed to Receive on the main thread. A new connection needs a
 * new process, so ReceiveConnection relaunches the game with it.
 */
#include "base/Base64.h"
#include "base/Bytes.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "base/Utf16.h"
#include "engine/engine.h"
#include "engine/window_control.h"
#include "net/http/ResolveHost.h"
#include "net/http/UrlHelper.h"
#include "platform/halls/HallLibrary.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/Halls.h"
#include "platform/halls/Relaunch.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

// Message ids. To the hall:
constexpr std::uint32_t kNewConnection = 11, kPay = 80, kOpenVIP = 81;
// From the hall:
enum : std::int32_t { kBossKey = 3, kBringToTop = 4, kConnection = 11, kConnectionRefused = 12 };

// Both halls start the game, pass the player's login on the command line, and then communicate through their library.
struct Talk : RunDatas<Talk> {
  bool mini = LaunchValues::Of("LAUNCHER_TYPE") == "qqminigame";
  HallValues player = LaunchValues::LoginData();

  std::string Of(std::string_view name) const { return ValueOf(player, name); }
  // The mini-game hall uses "pfkey". For the other one "PfKey" comes first, and "pfkey" is taken
  // if that is empty.
  std::string PlatformKey() const { return mini || Of("PfKey").empty() ? Of("pfkey") : Of("PfKey"); }
  template <class F> F* Function(const char* name) const {
    return HallLibraries::Function<F>(mini ? LaunchValues::Of("LAUNCHER_DIR") + "/QQMiniGameProxy" : "QQGameProxy",
                                      name);
  }
  // False if the library has no SendMsg or if that refuses the message. Callers use the result to
  // choose another way, as Restart does.
  bool Send(std::uint32_t command, const std::string& text = {}) const {
    const auto send = Function<bool(std::uint32_t, const void*, std::int32_t)>("SendMsg");
    return send && send(command, text.data(), std::int32_t(text.size()));
  }
  // Opens a window of the hall in which the player pays; in the mini-game hall they are told so.
  bool Sell(std::uint32_t command, const nlohmann::ordered_json& goods) const {
    if (mini) UIHelper::ShowToast({L("ID_Hall_PayBegins")});
    return Send(command, UrlHelper::UrlEncode(JsonText::Dump(goods)));
  }
};

void AskForConnection() { Talk::Ins().Send(kNewConnection); }

// Restarts the game with the connection that the hall has prepared for it.
void ReceiveConnection(const std::string& process) {
  const Talk& talk = Talk::Ins();
  // Repeats the current login but replaces PROCPARA, the value from which Connect sets up the
  // connection.
  std::string login = Format("ID={0},Key={1},PROCPARA={2}", talk.Of("ID"), talk.Of("Key"), process);
  if (talk.mini) login += ",PID=" + talk.Of("PID");
  Relaunch({"LOGIN_DATA=" + ToBase64(login + ",pfkey=" + talk.PlatformKey())});
}

void Receive(std::int32_t command, const std::string& data) {
  const auto& window = engine::Module<engine::WindowControl>();
  switch (command) {
    // Four zero bytes at the start hide the window. Anything else shows it, including data shorter
    // than four bytes.
    case kBossKey: return window.show(data.substr(0, 4) != std::string(4, '\0'));
    case kBringToTop: return window.raise();
    case kConnection: return ReceiveConnection(data);
    case kConnectionRefused:
      // Closing the dialog asks again just like its OK button, so only the cancel button leaves
      // the game.
      return UIHelper::ShowDialog({.Desc = L("ID_Hall_RestartRefused"),
                                   .OKStr = L("ID_BtnTryAgain"),
                                   .OKCallback = AskForConnection,
                                   .CancelStr = L("ID_Quit"),
                                   .CancelCallback = [] { engine::Engine::Current().quit = true; },
                                   .CloseCallback = AskForConnection});
    default: return;
  }
}

// ---- Callbacks of the library, on its own threads

void OnConnected() {}
void OnConnectFailed(std::uint32_t error) {
  engine::MainThread::Post([error] { EndGameAfter(Format(L("ID_Hall_ConnectError"), error)); });
}
void OnDisconnected() {
  engine::MainThread::Post([] { UIHelper::ShowDialog({.Desc = L("ID_Hall_Disconnected"), .OKStr = L("ID_OK")}); });
}
// Command and length of the data, then the data.
void OnMessage(std::int32_t size, const std::uint8_t* bytes) {
  constexpr std::int32_t kHead = 8;
  // Both numbers of the head are read below, so a message shorter than 8 bytes is dropped first.
  if (size < kHead || !bytes) return;
  const ByteView message(bytes, std::size_t(size));
  std::size_t offset = 0;
  const auto command = ByteUtil::Read<std::int32_t>(message, offset),
             length = ByteUtil::Read<std::int32_t>(message, offset);
  // With a size of 20, a length of up to 12 is accepted and 13 is dropped. A negative length must
  // not reach the cast to size_t, which would make it huge.
  if (length < 0 || length > size - kHead) return;
  // The data is copied into a string because Receive runs later, when the library's buffer may no
  // longer be valid.
  engine::MainThread::Post(
      [command, data = std::string(AsText(message.subspan(offset, std::size_t(length))))] { Receive(command, data); });
}

bool Connect(const Talk& talk) {
  const std::string process = talk.Of("PROCPARA");
  const auto listen =
      talk.Function<void(void (*)(), void (*)(std::uint32_t), void (*)(), void (*)(std::int32_t, const std::uint8_t*))>(
          "SetCallback");
  const auto begin = talk.Function<bool()>("InitProxy");
  // Checked before the first call into the library, so that a failed attempt leaves no callbacks
  // registered.
  if (process.empty() || !listen || !begin) return false;
  if (talk.mini) {
    // Named variables keep both texts alive while the library reads their pointers.
    const std::u16string folder = Utf16(LaunchValues::Of("LAUNCHER_DIR")), wide = Utf16(process);
    if (const auto setProxyInfo = talk.Function<void(const char16_t*, const char16_t*)>("SetProxyInfo"))
      setProxyInfo(folder.c_str(), wide.c_str());
  } else if (const auto setProxyInfo = talk.Function<void(const char*)>("SetProxyInfo")) {
    setProxyInfo(process.c_str());
  }
  // The callbacks are set before InitProxy, so that they are in place for whatever it reports.
  listen(OnConnected, OnConnectFailed, OnDisconnected, OnMessage);
  return begin();
}

class QQHall final : public GameHall {
public:
  bool AskLogin(const Answer& done) override {
    const Talk& talk = Talk::Ins();
    // Without these two values there is no login from a hall, and false tells the caller that
    // nothing has been asked.
    if (talk.Of("ID").empty() || talk.Of("Key").empty()) return false;
    // A second login reuses the connection. If connecting fails, the request still counts as
    // handled: the player gets the message, the game ends after it, and done isn't called.
    if (!connected_ && !(connected_ = Connect(talk))) return EndGameAfter(L("ID_Hall_NoConnection")), true;
    done({talk.Of("ID"), talk.Of("Key"), {{"pf", "qqgame"}, {"pfKey", talk.PlatformKey()}, {"PID", talk.Of("PID")}}});
    return true;
  }

  bool Pay(const PaymentOrder& order) override {
    const Talk& talk = Talk::Ins();
    // Our own server names a page of its own. What others send is for the hall.
    const std::string& goods = order.goodsTokenUrl;
    return connected_ &&
           talk.Sell(kPay, {{"action", "buy"},
                            {"appid", HallAppKey()},
                            {"goodstokenurl", goods.starts_with("/pay/") ? ResolveHost::LauncherUrl(goods) : goods},
                            {"openid", talk.Of("ID")},
                            {"openkey", talk.Of("Key")}});
  }

  std::function<void()> OpenVIP() override {
    if (!connected_) return {};
    return [] {
      const Talk& talk = Talk::Ins();
      talk.Sell(
          kOpenVIP,
          {{"action", "openVip"}, {"appid", HallAppKey()}, {"openid", talk.Of("ID")}, {"openkey", talk.Of("Key")}});
    };
  }

  void Restart() override {
    // If the message goes out, the game keeps running until Receive gets the new connection and
    // relaunches with it. Otherwise it relaunches at once, without new login data.
    const bool asked = connected_ && Talk::Ins().Send(kNewConnection);
    if (!asked) Relaunch();  // the hall may have closed its connection
  }

private:
  // Set by AskLogin once Connect succeeds. OnDisconnected doesn't clear it, so the result of Send
  // still matters.
  bool connected_ = false;
};

}  // namespace

std::unique_ptr<GameHall> MakeQQHall() { return std::make_unique<QQHall>(); }
