/*
 * Logs the player in and starts payments through a separate program, which gets its whole request
 * on the command line. Call builds these words for both purposes: a fixed head, the app key, then
 * the values of the caller. For a login, AskProgram is given ReadLogin to turn the JSON answer
 * into a player; a payment is started without such a reader. Each purpose has a HelperProgram of
 * its own.
 */
#include "base/Base64.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "net/http/UrlHelper.h"
#include "platform/Editions.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/Halls.h"
#include "platform/halls/HelperProgram.h"

#include <unistd.h>

namespace {

constexpr const char* kProgram = "LumoOAuth2";
constexpr int kLogin = 1, kPayment = 2;  // purpose of its window

// The publisher's own login platform: a program that shows its window over the game.
class LumoHall final : public GameHall {
public:
  bool AskLogin(const Answer& done) override {
    return AskProgram(login_, kProgram, Call(kLogin, {{"STATE", ""}, {"MEDIACODE", media_}, {"CHANNELCODE", kCode}}),
                      ReadLogin, done);
  }
  bool AsksPlayer() const override { return true; }
  bool KeepsLogin() const override { return true; }

  // The platform reports payments to our server.
  bool Pay(const PaymentOrder& order) override {
    // The order is sent as a single good, with the count as part of its name: 10 pieces of "Gem"
    // become GOODSNAME "Gem * 10" with GOODSNUMBER 1.
    return payment_.Start(kProgram,
                          Call(kPayment, {{"GOODSID", order.itemId},
                                          {"GOODSNAME", Format("{0} * {1}", order.itemName, order.count)},
                                          {"GOODSNUMBER", "1"},
                                          {"GOODSPRICE", Format("{0}", order.price)},
                                          {"TRANSACTIONID", order.orderId},
                                          {"PAYNOTIFYURL", PayNoticeUrl(order)},
                                          {"USERID", order.buyer.roleID},
                                          {"EXTRA", order.orderId},
                                          {"CHANNELCODE", kCode},
                                          {"MEDIACODE", media_},
                                          {"APPSECRET", HallAppSecret()}}),
                          {});
  }

private:
  // A login is complete with the time for which it is valid.
  static Player ReadLogin(const nlohmann::ordered_json& answer) {
    constexpr int kSuccess = 1;
    const std::string account = JsonText::Text(answer, "uid"), secret = JsonText::Text(answer, "token");
    // Only the presence of expiressIn counts; its value isn't read. If a part is missing or the
    // result is another, the returned player is empty.
    const bool complete = !account.empty() && !secret.empty() && answer.contains("expiressIn");
    if (!complete || JsonText::Number(answer, "result") != kSuccess) return {};
    return {account, secret};
  }

  // Arguments have the form "NAME=value", with encoded values, since these may contain spaces.
  static std::vector<std::string> Call(int type, const std::vector<std::pair<std::string_view, std::string>>& values) {
    const auto word = [](std::string_view name, const std::string& value) {
      // An empty value is replaced by "0", whose Base64 form is "MA==", so the empty STATE of a
      // login is passed as "STATE=MA==".
      return Format("{0}={1}", name, ToBase64(UrlHelper::UrlEncode(value.empty() ? "0" : value)));
    };
    // These first three words are plain numbers and go without the encoding that word() applies.
    std::vector<std::string> words{Format("TYPE={0}", type), Format("PROCESS={0}", getpid()), "PARENT=0",
                                   word("APPKEY", HallAppKey())};
    for (const auto& [name, value] : values) words.push_back(word(name, value));
    return words;
  }

  static constexpr const char* kCode = "1001";
  const std::string media_ = Editions::Current().name == "PC_Lenovo" ? "lenovo" : kCode;
  HelperProgram login_, payment_;
};

}  // namespace

std::unique_ptr<GameHall> MakeLumoHall() { return std::make_unique<LumoHall>(); }
