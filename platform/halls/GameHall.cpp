#include "platform/halls/GameHall.h"

#include "core/state/RunDatas.h"
#include "platform/Editions.h"
#include "platform/JsonText.h"
#include "platform/halls/HelperProgram.h"
#include "platform/halls/LaunchValues.h"

#include <unistd.h>

#include <algorithm>

namespace {

// Either the hall starts the game and says who plays, or a program of the platform asks him.
constexpr struct Hall {
  std::string_view edition, account, secret;  // what it calls them
  const char* program = nullptr;
} kHalls[] = {
    {"PC_360", "uid", "auth_key"},
    {"PC_QQ", "ID", "Key"},
    {"PC_LumoOAuth2", "uid", "token", "LumoOAuth2"},
    {"PC_Lenovo", "uid", "token", "LumoOAuth2"},
    {"PC_ShunWang", "code", "code", "ShunWangLogin"},
};

struct Helper : RunDatas<Helper> {
  HelperProgram program;
};

}  // namespace

bool GameHall::AskLogin(const TFunctionCallback<const Player&>& done) {
  const auto* hall = std::ranges::find(kHalls, Editions::Current().name, &Hall::edition);
  if (hall == std::end(kHalls)) return false;
  if (!hall->program) {
    const HallValues told = LaunchValues::LoginData();
    const Player player{ValueOf(told, hall->account), ValueOf(told, hall->secret)};
    if (player.account.empty() || player.secret.empty()) return false;
    done(player);
    return true;
  }
  // Its last word is that it has ended: by then it has told who the player is, or he has closed its window.
  constexpr int kLogin = 1;
  return Helper::Ins().program.Start(
      hall->program, {"TYPE=1", "PROCESS=" + std::to_string(getpid()), "PARENT=0"},
      [hall, done, answered = std::make_shared<bool>(false)](const nlohmann::ordered_json& message) {
        if (!message.empty() && JsonText::Number(message, "type") != kLogin) return;
        if (std::exchange(*answered, true)) return;
        done({JsonText::Text(message, hall->account), JsonText::Text(message, hall->secret)});
      });
}
