#include "platform/halls/GameHall.h"

#include "base/JsonText.h"
#include "net/http/ResolveHost.h"
#include "platform/Editions.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/Halls.h"
#include "platform/halls/Relaunch.h"

#include <algorithm>

namespace {

constexpr struct {
  std::string_view edition;
  std::unique_ptr<GameHall> (*make)();
} kHalls[] = {
    {"PC_360", Make360Hall},           {"PC_4399", Make4399Hall},   {"PC_QQ", MakeQQHall},
    {"PC_QQMiniGame", MakeQQHall},     {"PC_Lenovo", MakeLumoHall}, {"PC_LumoOAuth2", MakeLumoHall},
    {"PC_ShunWang", MakeShunWangHall},
};

}  // namespace

std::unique_ptr<GameHall> GameHall::OfEdition() {
  const auto* hall = std::ranges::find(kHalls, Editions::Current().name, [](const auto& row) { return row.edition; });
  return hall == std::end(kHalls) ? nullptr : hall->make();
}

void GameHall::Restart() { Relaunch(); }

std::string PayNoticeUrl(const PaymentOrder& order) {
  const std::string own = HallPayNotice();
  return own.empty() ? ResolveHost::LauncherUrl(order.goodsTokenUrl) : own;
}

// The program's last message is empty and says that it has ended. If there was no login before, the player has closed
// its window.
bool AskProgram(HelperProgram& program, const std::string& name, const std::vector<std::string>& arguments,
                GameHall::Player (*read)(const nlohmann::ordered_json& answer), const GameHall::Answer& done) {
  constexpr int kLogin = 1;
  return program.Start(name, arguments,
                       [=, answered = std::make_shared<bool>(false)](const nlohmann::ordered_json& message) {
                         if (!message.empty() && JsonText::Number(message, "type") != kLogin) return;
                         if (std::exchange(*answered, true)) return;
                         done(read(message));
                       });
}
