/*
 * Keeps the requests that were sent, each with the balances its answer should lead to. Pays and
 * Comes add them; currency and item pack events run Check, which takes out the first one whose
 * balances all match. If its place is no longer active, its message follows after a short delay,
 * unless Told was called in the meantime.
 */
#include "widgets/toast/Unseen.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "core/state/LoginDatas.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/items/ObtainItemData.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

namespace {

constexpr double kAnswerTimeout = 10;  // s; later changes have other reasons
constexpr double kOthersTell = 0.3;    // s in which the rest of the answer may show it

std::int64_t Balance(const ItemCount& one) { return ItemManager::HowMany(std::uint32_t(one.id)); }

struct Requests : LoginDatas<Requests> {
  struct Request {
    Ref<engine::Node> place;
    Items change, after;  // of the balances, and these then
    double sent;
    std::function<void()> tell;
  };
  std::vector<Request> open;
  double told = -1;  // Clock::Now

  Requests() {
    CurrencyEvents::Ins().OnReceiveCurrencyupdate += {this, &Requests::Check};
    ItemPackEvents::Ins().changed += {this, &Requests::Check};
  }

  void Add(const Ref<engine::Node>& place, Items change, std::function<void()> tell) {
    std::erase_if(open, [](const Request& one) { return one.sent + kAnswerTimeout < Clock::Now(); });
    Items after = change = Summed(change);
    // With 100 owned and a price of 30, the change is -30 and the balance to wait for is 70.
    for (ItemCount& one : after) one.count += Balance(one);
    // An empty list would match at once in Check, so it is not stored.
    if (!after.empty()) open.push_back({place, std::move(change), std::move(after), Clock::Now(), std::move(tell)});
  }

  void Check() {
    const auto granted = std::ranges::find_if(open, [](const Request& one) {
      return std::ranges::all_of(one.after, [](const ItemCount& after) { return Balance(after) == after.count; });
    });
    if (granted == open.end()) return;
    const Request request = std::move(*granted);
    open.erase(granted);
    // With 100 owned, prices of 30 and 20 wait for 70 and 80; once 70 is reached, the second must
    // wait for 50.
    for (Request& later : open)  // was sent before this answer, with the old balances
      for (ItemCount& after : later.after)
        for (const ItemCount& change : request.change)
          if (change.id == after.id) after.count += change.count;
    // This comes after the correction above, which the later requests need even if this one is not
    // told.
    if (request.sent + kAnswerTimeout < Clock::Now() || (request.place && request.place->Active())) return;
    TimerSubsystem::After(kOthersTell, {*this, [this, tell = request.tell, now = Clock::Now()] {
                                          // Anything told since the match makes `told` at least
                                          // `now`, and the message is dropped.
                                          if (told < now) tell();
                                        }});
  }
};

}  // namespace

void Unseen::Pays(const Ref<engine::Node>& place, const Items& price, std::string toast) {
  Items change = price;
  // Prices are positive, but the balance falls by them.
  for (ItemCount& one : change) one.count = -one.count;
  Requests::Ins().Add(place, std::move(change), [toast = std::move(toast)] { UIHelper::ShowToast({toast}); });
}

void Unseen::Comes(const Ref<engine::Node>& place, const Items& rewards) {
  Requests::Ins().Add(place, rewards, [rewards] {
    UIHelper::ShowObtainItem(ObtainItemData::CreatObtainItemData(rewards, &ItemCount::id, &ItemCount::count));
  });
}

std::string Unseen::Done(std::string_view caption) { return Format(L("ID_ActionDone"), caption); }

void Unseen::Told() { Requests::Ins().told = Clock::Now(); }
