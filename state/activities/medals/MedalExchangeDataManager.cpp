/*
 * Keeps the medal gifts between friends in step with the server, and decides what the player can
 * give, accept or exchange at the moment. News from the server is merged into given and waiting,
 * the day's counts are taken over, and then the callback runs. GiveMedal and ReceiveMedal only
 * send requests: the lists stay as they are until the server's messages come in. The red points
 * combine the waiting gifts with the trades and tasks of the activity centre.
 */
#include "state/activities/medals/MedalExchangeDataManager.h"

#include "net/session/NetSubsystem.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/centre/ActivityLines.h"
#include "state/garage/items/ItemManager.h"
#include "state/social/people/FriendDataManager.h"
#include "tables/constants.h"

#include <algorithm>
#include <numeric>

using namespace PROTO_FRIEND;

MedalExchangeDataManager::Medals MedalExchangeDataManager::Own() {
  Medals own{};
  for (std::uint32_t i = 0; i < kMedalKinds; ++i) own[i] = std::uint32_t(ItemManager::HowMany(kFirstMedal + i));
  return own;
}

MedalExchangeDataManager::Medals MedalExchangeDataManager::WaitingFrom(const std::string& role) const {
  Medals sum{};
  // Several gifts of one kind add up. The difference to kFirstMedal is the index into the array,
  // so ids that aren't medals have to be skipped before it is used.
  for (const Honor& one : waiting)
    if (one.RoleId == role && one.HonorId - kFirstMedal < kMedalKinds) sum[one.HonorId - kFirstMedal] += one.HonorValue;
  return sum;
}

// Each publisher numbers it differently.
const PROTO_ACTIVITY::TACTIVITY* MedalExchangeDataManager::GiftEvent() {
  return ActivityDatas::Ins().Find(std::uint32_t(Constant(OtherRow::MedalEvent)));
}
std::int64_t MedalExchangeDataManager::GiftsEnd() const {
  const auto* event = GiftEvent();
  // Without an event the end is 0, which makes Runs false at any server time. Otherwise a set
  // until takes precedence over the end of the event.
  return !event ? 0 : until ? until : std::int64_t(event->show_end_time);
}
bool MedalExchangeDataManager::Runs() const { return IsOpen() && GlobalDatas::Datas().CurServerTime() < GiftsEnd(); }
bool MedalExchangeDataManager::IsOpen() {
  return ActivityDatas::Ins().IsAnnounced(std::uint32_t(Constant(OtherRow::MedalEvent)));
}

constexpr std::uint32_t kExchange = 15, kTasks = 16;  // TACTIVITY::activity_type
MedalExchangeDataManager::Events MedalExchangeDataManager::ExchangeEvents() {
  return ActivityDatas::Ins().GetShieldActivityListData(kExchange);
}
MedalExchangeDataManager::Events MedalExchangeDataManager::TaskEvents() {
  return ActivityDatas::Ins().GetShieldActivityListData(kTasks);
}

bool MedalExchangeDataManager::CanGive() const {
  const Medals own = Own();
  // Without a limit, GiveSurplusCount is kNoLimit and passes this test too. One medal of any kind
  // is enough.
  return Runs() && GiveSurplusCount() > 0 && std::accumulate(own.begin(), own.end(), 0u) > 0;
}
bool MedalExchangeDataManager::CanReceive(const std::string& role) const {
  return Runs() && ReceiveSurplusCount() > 0 && std::ranges::count(waiting, role, &Honor::RoleId) > 0;
}

static bool IsSame(const HonorList& one, const HonorList& other) {
  return one.RoleId == other.RoleId && one.SendTime == other.SendTime && one.HonorId == other.HonorId;
}

// A gift that is known already has been accepted by the friend.
void MedalExchangeDataManager::ReceiveGiveInfo(const TSM_FRIEND_SEND_HONOR& news) {
  for (const Honor& one : news.honors)
    if (std::ranges::none_of(given, [&one](const Honor& other) { return IsSame(one, other); })) given.push_back(one);
  // The count is the server's total and not an increment, so receiving the same news twice doesn't
  // count a gift twice.
  GiveCount = news.SendCount;
  OnReceiveGiveCallBack();
}

// Each entry is a new gift, or the accepted amount of a waiting one.
void MedalExchangeDataManager::ReceiveReceInfo(const TSM_FRIEND_RECE_HONOR& news) {
  for (const Honor& one : news.honors) {
    const auto same = std::ranges::find_if(waiting, [&one](const Honor& other) { return IsSame(one, other); });
    if (same == waiting.end()) {
      // An unknown gift that is flagged as accepted has nothing left to claim, so it isn't added.
      if (one.ReceFlag == 0) waiting.push_back(one);
    } else if (one.ReceFlag == 1 || one.HonorValue >= same->HonorValue) {
      // The flag ends a gift whatever the amount. Without it amounts are subtracted: of a waiting
      // gift of 5, an entry of 2 leaves 3, and another of 3 removes it. Testing for >= first also
      // keeps the unsigned subtraction from wrapping.
      waiting.erase(same);
    } else {
      same->HonorValue -= one.HonorValue;
    }
  }
  ReceiveCount = news.ReceCount;
  OnReceiveGiveCallBack();
}

void MedalExchangeDataManager::GiveMedal(const std::string& role, const Medals& chosen) {
  TCM_FRIEND_SEND_HONOR request;
  // Kinds with an amount of 0 are left out, and if nothing was chosen, no request is sent.
  for (std::uint32_t i = 0; i < kMedalKinds; ++i)
    if (chosen[i]) request.honors.push_back({.RoleId = role, .HonorId = kFirstMedal + i, .HonorValue = chosen[i]});
  if (!request.honors.empty()) NetSubsystem::Send(std::move(request));
}

void MedalExchangeDataManager::ReceiveMedal(const std::string& role, const Medals& chosen) const {
  // Sorting and cutting amounts happen on a copy, because waiting may only change when the server
  // confirms.
  std::vector<Honor> gifts = waiting;
  std::ranges::stable_sort(gifts, {}, &Honor::SendTime);
  TCM_FRIEND_RECE_HONOR request;
  Medals left = chosen;
  for (Honor& one : gifts) {
    if (one.RoleId != role || one.HonorId - kFirstMedal >= kMedalKinds) continue;
    std::uint32_t& wanted = left[one.HonorId - kFirstMedal];
    // Each gift gives at most what is still wanted of its kind. With 4 wanted and gifts of 3 and
    // 5, the older gives 3 and the next 1; later ones are cut to 0 and not requested.
    one.HonorValue = std::min(one.HonorValue, wanted);
    wanted -= one.HonorValue;
    if (one.HonorValue) request.honors.push_back(one);
  }
  if (!request.honors.empty()) NetSubsystem::Send(std::move(request));
}

// Gifts of somebody who isn't a friend any more can't be seen: they go back at the end.
bool MedalExchangeDataManager::ShowGiveRed() const {
  return Runs() && ReceiveSurplusCount() > 0 &&
         std::ranges::any_of(waiting, [](const Honor& one) { return FriendDataManager::Ins().IsFriend(one.RoleId); });
}
bool MedalExchangeDataManager::ShowTaskRed() {
  return std::ranges::any_of(TaskEvents(),
                             [](const auto* event) { return ActivityLines::Ins().TaskWaits(event->activity_id); });
}
bool MedalExchangeDataManager::ShowExchangeRed() {
  return std::ranges::any_of(ExchangeEvents(), [](const auto* event) {
    const auto trades = ActivityLines::Ins().TradesOf(event->activity_id);
    // std::ranges::min must not get an empty range, hence the test before it. Only the trade with
    // the lowest id counts for the red point.
    return !trades.empty() && std::ranges::min(trades, {}, &ActivityLines::Trade::id).Possible() > 0;
  });
}
