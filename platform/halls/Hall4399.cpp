#include "base/Format.h"
#include "base/Utf16.h"
#include "engine/engine.h"
#include "platform/halls/HallLibrary.h"
#include "platform/halls/HallSettings.h"
#include "platform/halls/Halls.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

// As the hall's library expects it.
struct MGPayInfo {
  const char16_t* goodsName;
  std::int32_t money;  // whole units of its currency
  const char16_t *server, *mark;
};

void OnPaid(std::int32_t code) {
  constexpr std::int32_t kDone = 90001, kClosed = 90002;
  if (code == kDone || code == kClosed) return;
  engine::MainThread::Post(
      [code] { UIHelper::ShowDialog({.Desc = Format(L("ID_Hall_PayFailed"), code), .OKStr = L("ID_OK")}); });
}

struct Asked : RunDatas<Asked> {
  GameHall::Answer done;  // the library's callback can't pass it on
};

// Reads "uid=7&username=…". Incomplete data isn't a login.
void ReceiveLogin(const std::string& user) {
  const HallValues received = ReadHallValues(user, "&", true);
  for (const char* name : {"username", "time", "fcm", "uid", "token"})
    if (!received.contains(name)) return;
  Asked::Ins().done({ValueOf(received, "uid"),
                     ValueOf(received, "token"),
                     {{"UserName", ValueOf(received, "username")},
                      {"LoginTime", ValueOf(received, "time")},
                      {"fcm", ValueOf(received, "fcm")}}});
}

// The hall's library shows the windows for login and payment. It calls back from its own threads.
class Hall4399 final : public GameHall {
public:
  bool AskLogin(const Answer& done) override {
    const auto begin = HallLibraries::Function<std::int32_t(const char*)>(kLibrary, "InitZzMGSDK");
    const auto login = HallLibraries::Function<void(void (*)(const char*))>(kLibrary, "DoMGLogin");
    if (!begin || !login) return false;
    if (!std::exchange(begun_, true)) begin(HallAppKey().c_str());
    Asked::Ins().done = done;
    login([](const char* user) {
      engine::MainThread::Post([user = std::string(user ? user : "")] { ReceiveLogin(user); });
    });
    return true;
  }
  bool AsksPlayer() const override { return true; }

  bool Pay(const PaymentOrder& order) override {
    const auto pay = HallLibraries::Function<void(MGPayInfo*, void (*)(std::int32_t))>(kLibrary, "DoMGPay");
    if (!begun_ || !pay) return false;
    const std::u16string goods = Utf16(order.itemName), at = Utf16(order.buyer.serverID), mark = Utf16(order.orderId);
    MGPayInfo info{goods.c_str(), std::int32_t(order.price), at.c_str(), mark.c_str()};
    pay(&info, OnPaid);
    return true;
  }

private:
  static constexpr const char* kLibrary = "PC4399SDK";
  bool begun_ = false;
};

}  // namespace

std::unique_ptr<GameHall> Make4399Hall() { return std::make_unique<Hall4399>(); }
