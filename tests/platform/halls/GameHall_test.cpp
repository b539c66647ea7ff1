/*
 * Plays logins and payments through game halls in a test lobby, with shell scripts in place of the
 * halls' programs. A test chooses an edition, prepares scripts or launch values, and then starts
 * the game or buys something. The scripts note their arguments in files, which the tests read back
 * to check what the hall was told and to find the payment page. Requesting that page has to raise
 * the player's gold. The last test puts a table of functions in place of a hall's library and
 * keeps what passes through it in one global object.
 */
#include "platform/halls/GameHall.h"

#include "base/Base64.h"
#include "base/Bytes.h"
#include "base/JsonText.h"
#include "engine/image.h"
#include "engine/qr_code.h"
#include "engine/window_control.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/UrlHelper.h"
#include "platform/Editions.h"
#include "platform/Payment.h"
#include "platform/SDKChannelManager.h"
#include "platform/halls/HallLibrary.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/HelperProgram.h"
#include "platform/journal/Journal.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/login/LoginData.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <utility>

// Declared outside the unnamed namespace below, because in there it would be a different class.
// The test only names it as a template argument.
class SWRechargeUILogic;

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

// A player who logs in through a game hall. The hall's programs are scripts that record their arguments.
class GameHalls : public testing::Test {
protected:
  // The folder comes first in PATH, so a script is found before an installed program of the same
  // name. The members, rig among them, are constructed before PATH changes.
  GameHalls() {
    fs::create_directories(folder_);
    setenv("PATH", (folder_.string() + ":" + path_).c_str(), 1);
  }
  ~GameHalls() override {
    setenv("PATH", path_.c_str(), 1);
    fs::remove_all(folder_);
  }

  // The script runs the extra commands first, then writes its arguments to a .new file and renames
  // that to .txt. Called waits for the .txt file, so it can't read a half-written one. Without
  // arguments printf still prints one empty line.
  fs::path Program(const std::string& name, const std::string& more = "") {
    const fs::path file = folder_ / name;
    GameUtil::SaveStringToFile(
        file, Format("#!/bin/sh\n{0}\nprintf '%s\\n' \"$@\" > {1}.new && mv {1}.new {1}.txt\n", more, file.string()));
    fs::permissions(file, fs::perms::owner_all);
    return file;
  }
  // The script's arguments, one per line, once it has been called.
  std::string Called(const std::string& name) {
    const fs::path file = folder_ / (name + ".txt");
    EXPECT_TRUE(rig.Until([&] { return fs::exists(file); })) << name;
    return fs::exists(file) ? GameUtil::GetStringFromFile(file) : "";
  }
  // The search includes the line break before the name, so the argument must be present and can't
  // be the first one. The added 2 skips that line break and the equals sign. The value is Base64
  // around URL-encoded text.
  static std::string Argument(const std::string& called, const std::string& name) {
    const std::size_t start = called.find("\n" + name + "=") + name.size() + 2;
    return UrlHelper::UrlDecode(FromBase64(called.substr(start, called.find('\n', start) - start)));
  }
  // A message of the hall: its length, then JSON.
  static std::string Says(const std::string& json) {
    // The length takes four bytes, the lowest first, and only that one is filled, so the JSON must
    // be shorter than 256 bytes. It also can't contain a single quote, which would end the shell's
    // string.
    return Format("printf '\\{0}\\000\\000\\000'; printf '%s' '{1}'", Octal(json.size()), json);
  }
  // Three digits for printf's octal escape: the 24 bytes of {"type":1,"uid":"first"} give 0, 3 and
  // 0, so "030".
  static std::string Octal(std::size_t size) {
    return {char('0' + size / 64), char('0' + size / 8 % 8), char('0' + size % 8)};
  }

  // Has to be called before the game starts, since the login takes the player from here.
  void StartedWith(const std::string& player) { LaunchValues::Ins().values["LOGIN_DATA"] = ToBase64(player); }
  // Returns an empty string if the database has no account. A login that doesn't succeed fails the
  // test here, whatever name the caller expects.
  std::string AccountAfterLogin() {
    rig.StartGame();
    EXPECT_TRUE(rig.Until([] { return SDKChannelManager::Channel::Ins().mELoginStage == ELoginState::LoginSuccess; }))
        << LoginData::Ins().ErrorMsg;
    return rig.World().db.First<std::string>("SELECT name FROM account").value_or("");
  }

  void Buy() {
    rig.Login("Ann");
    SDKChannelManager::Pay(ChargeDatas::Ins().GetChargeItemList().front());
  }
  // The request of the payment page after a click on its button.
  void PayAt(const std::string& page) {
    // Read before the request, because the wait compares the player's gold with the amount from
    // before the payment.
    const std::uint32_t gold = GlobalDatas::Datas().Gold;
    EngineWebRequestUtil{.methodType = WebRequestMethodType::Post}.GetHttpContent(page, "", {}, {});
    EXPECT_TRUE(rig.Until([&] { return GlobalDatas::Datas().Gold > gold; })) << page;
  }

  // The process id keeps test programs that run at the same time out of each other's folders.
  const fs::path folder_ = fs::temp_directory_path() / Format("game_hall_test_{0}", getpid());
  const std::string path_ = std::getenv("PATH");
  LobbyRig rig;
};

TEST_F(GameHalls, IdentifyThePlayer) {
  Editions::Choose("PC_360");
  // The spaces around uid and its value must not get into the account's name, and the second
  // equals sign in auth_key must not spoil the login.
  StartedWith(" uid = 360-007 ,auth_key=a=b,extraInfo=x");
  EXPECT_EQ(AccountAfterLogin(), "360-007");
  const std::string journal = GameUtil::GetStringFromFile(Journal::File());
  EXPECT_THAT(journal, HasSubstr(R"("login_state":"登录成功")"));
  EXPECT_THAT(journal, HasSubstr("OnSDKLogin"));
}

TEST_F(GameHalls, NeedAllValuesOfALogin) {
  Editions::Choose("PC_360");
  // Without extraInfo the hall's uid must not be used. The login still has to succeed, but under
  // another name.
  StartedWith("uid=360-007,auth_key=a");
  EXPECT_NE(AccountAfterLogin(), "360-007");
}

TEST_F(GameHalls, AskThroughTheirLoginProgram) {
  Editions::Choose("PC_LumoOAuth2");
  Program("LumoOAuth2", Says(R"({"type":1,"result":1,"uid":"lumo-5","token":"t","expiressIn":60})"));
  EXPECT_EQ(AccountAfterLogin(), "lumo-5");
  EXPECT_EQ(Argument(Called("LumoOAuth2"), "MEDIACODE"), "1001");
}

TEST_F(GameHalls, HaveTheirCodesSentAsTheyAre) {
  Editions::Choose("PC_ShunWang");
  Program("ShunWangLogin", Says(R"({"type":1,"result":1,"code":"cafe-7"})"));
  EXPECT_EQ(AccountAfterLogin(), "cafe-7");
  // The hall gives a code instead of a uid. It must reach the login's parameters unchanged.
  EXPECT_EQ(SDKChannelManager::Channel::Ins().mSdkConnector->GetLoginParamter().ToJson()["code"], "cafe-7");
}

// Players who took their time, and have opened a second window, may log in through the first one.
TEST_F(GameHalls, HearAllOpenWindowsOfTheirPrograms) {
  const std::string go = (folder_ / "go").string();
  // First waits for the file "go" for up to 100 times 0.1 seconds and only then sends its message.
  // Second is started in the meantime, so the message comes from a window that is no longer the
  // latest.
  Program("First", Format("for i in $(seq 100); do [ -e {0} ] && break; sleep 0.1; done\n{1}", go,
                          Says(R"({"type":1,"uid":"first"})")));
  Program("Second");
  // Shared with the callback, so the text lives as long as any copy of the callback does.
  const auto heard = std::make_shared<std::string>();
  const HelperProgram::Message hear = [heard](const nlohmann::ordered_json& message) {
    *heard += JsonText::Text(message, "uid");
  };
  rig.StartGame();
  HelperProgram windows;
  ASSERT_TRUE(windows.Start("First", {}, hear));
  ASSERT_TRUE(windows.Start("Second", {}, hear));
  GameUtil::SaveStringToFile(go, "");
  EXPECT_TRUE(rig.Until([&] { return *heard == "first"; }));
}

TEST_F(GameHalls, ShowThePaymentPageOfAnOrder) {
  Editions::Choose("PC_360");
  StartedWith("uid=Ann,auth_key=secret of Ann,extraInfo=x");
  Program("360Game");
  Buy();
  // The program gets the path of an .ini file within its arguments. The path runs from the first
  // slash to the end of the last ".ini", whose four characters are added.
  const std::string called = Called("360Game"),
                    file = called.substr(called.find('/'), called.rfind(".ini") + 4 - called.find('/'));
  const std::string text = GameUtil::GetStringFromFile(file);
  // The page's address stands between "url=" and the first ampersand of the file.
  const std::size_t start = text.find("url=") + 4;
  PayAt(text.substr(start, text.find('&') - start));
}

TEST_F(GameHalls, AreBackWhenTheGameEnds) {
  Editions::Choose("PC_360");
  Program("360Game");
  // Destroying the hall object is what starts the hall's program again.
  GameHall::OfEdition().reset();
  EXPECT_EQ(Called("360Game"), "\n") << "without arguments";
}

TEST_F(GameHalls, PayThroughTheirLoginProgram) {
  Editions::Choose("PC_Lenovo");
  const fs::path program =
      Program("LumoOAuth2", Says(R"({"type":1,"result":1,"uid":"Ann","token":"secret of Ann","expiressIn":60})"));
  rig.Login("Ann");
  // Waits until the login's call is noted. If its file were removed too early, the script could
  // still write it afterwards, and it would pass for the call of the payment.
  Called("LumoOAuth2");
  fs::remove(folder_ / "LumoOAuth2.txt");
  SDKChannelManager::Pay(ChargeDatas::Ins().GetChargeItemList().front());
  const std::string called = Called("LumoOAuth2");
  // TYPE is passed as plain text, unlike the values that Argument decodes.
  EXPECT_THAT(called, HasSubstr("TYPE=2\n"));
  EXPECT_EQ(Argument(called, "MEDIACODE"), "lenovo");
  EXPECT_EQ(Argument(called, "GOODSPRICE"), "0.99");
  PayAt(Argument(called, "PAYNOTIFYURL"));

  const std::string publisher = "http://192.0.2.1:9188/omvek_game";
  // With this setting the program must get exactly this address instead of the one that PayAt has
  // just used.
  HallPayNotice.Set(publisher);
  fs::remove(folder_ / "LumoOAuth2.txt");
  SDKChannelManager::Pay(ChargeDatas::Ins().GetChargeItemList().front());
  EXPECT_EQ(Argument(Called("LumoOAuth2"), "PAYNOTIFYURL"), publisher);
}

// A phone can't reach a server that only this machine can, so its page opens here.
TEST_F(GameHalls, ShowACodeForThePlayersPhoneIfThatCanPay) {
  Editions::Choose("PC_ShunWang");
  std::string page;
  // The comma operator keeps the address and then reports that it was opened.
  engine::Module<engine::Desktop>().openAddress = [&](const std::string& address) { return page = address, true; };
  Buy();
  EXPECT_TRUE(rig.Until([&] { return !page.empty(); }));
  EXPECT_FALSE(rig.Shown("RechargeButton0"));
  // Empties page as well, so that the check after the click on OpenButton can't be met by this
  // first address.
  PayAt(std::exchange(page, ""));

  const std::string reachable = "http://192.0.2.1:8001/pay/1";
  UISubsystem::PushUIPlugin<SWRechargeUILogic>(nullptr, reachable);
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("RechargeButton0"); }));
  rig.Picture("recharge");
  rig.Step(1);
  rig.Click("SWRechargeFrame/OpenButton");
  EXPECT_EQ(page, reachable);

  rig.Click("SWRechargeFrame/CloseButton");
  EXPECT_TRUE(rig.Until([&] { return !rig.Shown("RechargeButton0"); }));
  // Here orderId holds a finished picture, a PNG in Base64, instead of an address. The frame must
  // show it without OpenButton.
  const auto picture = engine::EncodePng(*engine::MakeQrCode("another server's payment"));
  GameHall::OfEdition()->Pay({.orderId = ToBase64(AsText(picture))});
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("RechargeButton0"); }));
  EXPECT_FALSE(rig.Shown("SWRechargeFrame/OpenButton"));
}

// ---- a hall with a library

struct Library {
  // Null until the game calls SetCallback. Hears calls it unchecked, so the game must have set up
  // the library before.
  void (*message)(std::int32_t size, const std::uint8_t* bytes) = nullptr;
  // The latest data of each command. A repeated command replaces the earlier data.
  std::map<std::uint32_t, std::string> sent;
} library;

// Builds a message as the library delivers it: command, length of the data, data. Hears(11, "p2")
// has length 2. The bytes are gone once the call returns.
void Hears(std::uint32_t command, std::string_view data) {
  const auto head = ByteUtil::Write(command), size = ByteUtil::Write(std::uint32_t(data.size()));
  const std::string bytes = std::string(AsText(head)) + std::string(AsText(size)) + std::string(data);
  library.message(std::int32_t(bytes.size()), AsBytes(bytes).data());
}

void* FindInLibrary(const std::string& name, const char* function) {
  if (name != "QQGameProxy") return nullptr;
  // The plus turns each lambda into a plain function pointer, which is possible only without
  // captures. That is why they share the global library. The signatures must fit the game's calls.
  static const std::map<std::string_view, void*> kFunctions{
      {"SetProxyInfo", reinterpret_cast<void*>(+[](const char*) {})},
      {"SetCallback",
       reinterpret_cast<void*>(+[](void (*)(), void (*)(std::uint32_t), void (*)(),
                                   void (*message)(std::int32_t, const std::uint8_t*)) { library.message = message; })},
      {"InitProxy", reinterpret_cast<void*>(+[] { return true; })},
      {"SendMsg", reinterpret_cast<void*>(+[](std::uint32_t command, const void* bytes, std::int32_t size) {
         library.sent[command] = std::string(static_cast<const char*>(bytes), std::size_t(size));
         return true;
       })},
  };
  const auto found = kFunctions.find(function);
  return found == kFunctions.end() ? nullptr : found->second;
}

TEST_F(GameHalls, TalkThroughTheirLibrary) {
  // Clears what an earlier run in the same process left. It must come before the game registers
  // its callback, or that would be lost.
  library = {};
  HallLibraries::Ins().find = FindInLibrary;
  Editions::Choose("PC_QQ");
  StartedWith("ID=Ann,Key=secret of Ann,PROCPARA=p1,pfkey=k");
  LaunchValues::Ins().values["ENTRANCE"] = Program("Launcher").string();
  bool shown = true;
  Buy();
  // Set after the purchase, so calls during the login don't change shown.
  engine::Module<engine::WindowControl>().show = [&](bool show) { shown = show; };
  ASSERT_TRUE(rig.Until([] { return library.sent.contains(80); }));
  const auto order = JsonText::Object(UrlHelper::UrlDecode(library.sent[80]));
  EXPECT_EQ(JsonText::Text(order, "openid"), "Ann");
  EXPECT_THAT(GameUtil::GetStringFromFile(Journal::File()), HasSubstr(R"("user_id":"Ann")"));
  PayAt(JsonText::Text(order, "goodstokenurl"));

  // OpenVIP returns a function, which is empty if there is nothing to open. The hall gets command
  // 81 when it is called.
  const auto membership = SDKChannelManager::OpenVIP();
  ASSERT_TRUE(membership);
  membership();
  EXPECT_EQ(JsonText::Text(JsonText::Object(UrlHelper::UrlDecode(library.sent[81])), "action"), "openVip");

  // Four zero bytes hide the window, and a one in the first byte shows it. The lengths are
  // explicit because a zero would otherwise end the text.
  Hears(3, std::string(4, '\0'));
  EXPECT_TRUE(rig.Until([&] { return !shown; })) << "the hall's boss key hides the window";
  Hears(3, std::string("\1\0\0\0", 4));
  EXPECT_TRUE(rig.Until([&] { return shown; }));

  SDKChannelManager::SwitchAccount();
  EXPECT_TRUE(library.sent.contains(11)) << "the game asks the hall for a restart";
  // The hall's answer carries a new PROCPARA. The game puts it into the old login data, starts the
  // ENTRANCE program with the result and quits.
  Hears(11, "p2");
  // LOGIN_DATA has to be the last argument, as its value is taken up to the last line break. The
  // 11 is the length of "LOGIN_DATA=".
  const std::string called = Called("Launcher");
  EXPECT_EQ(
      FromBase64(called.substr(called.find("LOGIN_DATA=") + 11, called.rfind('\n') - called.find("LOGIN_DATA=") - 11)),
      "ID=Ann,Key=secret of Ann,PROCPARA=p2,pfkey=k");
  EXPECT_TRUE(engine::Engine::Current().quit);
}

}  // namespace
