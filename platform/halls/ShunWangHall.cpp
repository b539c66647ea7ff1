#include "base/JsonText.h"
#include "net/http/ResolveHost.h"
#include "platform/WebPage.h"
#include "platform/halls/Halls.h"
#include "platform/updates/LauncherManager.h"
#include "ui/UISubsystem.h"

#include <unistd.h>

class SWRechargeUILogic;

namespace {

// The platform of internet cafes. A program asks for the login; players pay with their phone, by scanning a QR code.
class ShunWangHall final : public GameHall {
public:
  bool AskLogin(const Answer& done) override {
    return AskProgram(program_, "ShunWangLogin", {"TYPE=1", "PROCESS=" + std::to_string(getpid()), "PARENT=0"},
                      ReadLogin, done);
  }
  bool AsksPlayer() const override { return true; }

  bool Pay(const PaymentOrder& order) override {
    // Our own server names a page of its own. Others send the picture of the code instead of the order's number.
    if (!order.goodsTokenUrl.starts_with("/pay/")) {
      UISubsystem::PushUIPlugin<SWRechargeUILogic>(nullptr, order.orderId);
      return true;
    }
    // A phone can't open the address by which a game reaches the server of its own machine.
    const std::string& link = LauncherManager::DownloadLink();
    const std::string server = link.substr(0, link.find('/', std::string_view("http://").size()));
    if (server.empty() || server.starts_with("http://127."))
      OpenWebPage(ResolveHost::LauncherUrl(order.goodsTokenUrl));
    else
      UISubsystem::PushUIPlugin<SWRechargeUILogic>(nullptr, server + order.goodsTokenUrl);
    return true;
  }

private:
  // This program's results don't matter: whoever gets a code may log in with it.
  static Player ReadLogin(const nlohmann::ordered_json& answer) {
    const std::string code = JsonText::Text(answer, "code");
    return {code, code, {{"UserCode", code}}};
  }

  HelperProgram program_;
};

}  // namespace

std::unique_ptr<GameHall> MakeShunWangHall() { return std::make_unique<ShunWangHall>(); }
