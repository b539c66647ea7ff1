#include "base/Archive.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "net/http/UrlHelper.h"
#include "net/wait/WaitingManager.h"
#include "platform/halls/HallLibrary.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/Halls.h"
#include "platform/halls/HelperProgram.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <random>

namespace {

constexpr const char* kProgram = "360Game";

void ShowError(std::string text) { UIHelper::ShowToast({.mDesc = std::move(text), .mColor = {1, 0, 0, 1}}); }

// Asks the hall whether the player may play now, since it can limit the playing time. Without its library everyone may
// play.
bool MayPlay() {
  const auto check = HallLibraries::Function<std::int32_t(void* window)>("360GameLauncher", "UserAuthentic");
  const std::int32_t answer = check ? check(nullptr) : 1;
  return answer != 0 && answer != 3;
}

// Lets the hall open a payment page; the address is passed in a file.
void OpenPage(const std::string& page) {
  const auto file = engine::Module<engine::Folders>().Temporary() / Format("pvrn-pay-{0}.ini", std::random_device()());
  if (!GameUtil::SaveStringToFile(file, Format("[main]\r\nurl={0}&src=360game-default", page)))
    return ShowError(L("ID_Hall_PayNoPage"));
  if (!StartProgram(kProgram, {"-gtype:3", "-urlmode:1", "-apppath:" + file.string()})) ShowError(L("ID_Hall_Missing"));
}

void ReceivePage(const std::string& answer) {
  const auto json = JsonText::Object(answer);
  int status = 0;
  if (!JsonText::Read(JsonText::Text(json, "statusCode"), status)) return ShowError(L("ID_Hall_PayAnswer"));
  if (status != 1) return ShowError(Format(L("ID_Hall_PayRefused"), status));
  const std::string page = JsonText::Text(json, "data");
  page.empty() ? ShowError(L("ID_Hall_PayAnswer")) : OpenPage(page);
}

// This hall starts the game and passes the player's login on the command line.
class Hall360 final : public GameHall {
public:
  ~Hall360() override { StartProgram(kProgram, {}); }  // returns to the hall when the game ends

  bool AskLogin(const Answer& done) override {
    const HallValues received = LaunchValues::LoginData();
    for (const char* name : {"uid", "auth_key", "extraInfo"})
      if (ValueOf(received, name).empty()) return false;
    player_ = {
        ValueOf(received, "uid"), ValueOf(received, "auth_key"), {{"ExtraInfo", ValueOf(received, "extraInfo")}}};
    MayPlay() ? done(player_) : void(engine::Engine::Current().quit = true);
    return true;
  }

  bool Pay(const PaymentOrder& order) override {
    if (player_.account.empty()) return false;
    const std::string gateway = HallPayGateway();
    const EngineWebRequestUtil request{.ConnectCmdType = WaitingManager::PC360_REQUEST_PAY_URL_CMD_TYPE,
                                       .ConnectCmd = WaitingManager::START,
                                       .DisconnectCmd = WaitingManager::STOP};
    request.GetHttpContent(
        gateway.empty() ? ResolveHost::LauncherUrl("/api/360/doPay") : gateway, Signed(order),
        [](const auto& answer) { ReceivePage(answer.Value); }, [](const auto&) { ShowError(L("ID_Hall_PayNoPage")); });
    return true;
  }

private:
  // The gateway signs the parameters as plain text, in the order of their names. In the address they are encoded, since
  // names of goods contain spaces. Only payNotifyUrl isn't, because our server reads it without decoding.
  std::string Signed(const PaymentOrder& order) const {
    std::string text, sent;
    for (const auto& [name, value] :
         std::map<std::string_view, std::string>{{"appkey", HallAppKey()},
                                                 {"extra", player_.more.at("ExtraInfo")},
                                                 {"goodsId", order.itemId},
                                                 {"goodsName", order.itemName},
                                                 {"goodsPrice", std::to_string(int(order.price))},
                                                 {"payNotifyUrl", PayNoticeUrl(order)},
                                                 {"transactionId", order.orderId},
                                                 {"userId", player_.account}}) {
      text += Format("{0}={1}&", name, value);
      sent += Format("{0}={1}&", name, name == "payNotifyUrl" ? value : UrlHelper::UrlEncode(value));
    }
    std::string sign = GameUtil::GetStringMd5Hash(text + HallAppSecret());
    std::ranges::transform(sign, sign.begin(), [](unsigned char c) { return std::toupper(c); });
    return sent + "sign=" + sign;
  }

  Player player_;
};

}  // namespace

std::unique_ptr<GameHall> Make360Hall() { return std::make_unique<Hall360>(); }
