#include "net/http/ResolveHost.h"
#include "platform/halls/Halls.h"
#include "ui/UISubsystem.h"

#include <unistd.h>

class SWRechargeUILogic;

namespace {

// The platform of internet cafes. A program asks for the login; players pay with their phone, by scanning a QR code.
class ShunWangHall final : public GameHall {
public:
  bool AskLogin(const Answer& done) override {
    return AskProgram(program_, "ShunWangLogin", {"TYPE=1", "PROCESS=" + std::to_string(getpid()), "PARENT=0"}, "code",
                      "code", done);
  }
  bool AsksPlayer() const override { return true; }

  bool Pay(const PaymentOrder& order) override {
    UISubsystem::PushUIPlugin<SWRechargeUILogic>(nullptr, ResolveHost::LauncherUrl(order.goodsTokenUrl));
    return true;
  }

private:
  HelperProgram program_;
};

}  // namespace

std::unique_ptr<GameHall> MakeShunWangHall() { return std::make_unique<ShunWangHall>(); }
