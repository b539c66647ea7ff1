// The membership of a game hall. Where our server replaces the hall, it sells the membership for play money: for a
// month, for a year, or the luxury kind. Each paid month raises the member's level.
#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/economy/BlueVip.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;

namespace {

namespace blue = PROTO_TENCENTBLUEVIP;

// An end of 0 lies in the past, so a player without a stored row isn't a member of any kind.
struct Membership {
  std::int64_t due = 0, year = 0, luxury = 0;  // Unix times of their ends
  std::int64_t months = 0;                     // paid in total
};

Membership MembershipOf(const Player& player) {
  const auto row = player.db.First<std::int64_t, std::int64_t, std::int64_t, std::int64_t>(
      "SELECT due, year, luxury, months FROM blue_vip WHERE role = ?", player.role);
  if (!row) return {};
  const auto& [due, year, luxury, months] = *row;
  return {due, year, luxury, months};
}

bool IsDaily(const StdBlueDiamond& row) { return BlueVip::Package(row.Package) == BlueVip::Package::EveryDay; }

// The period decides how long a package counts as taken: the counter of a daily one starts again
// each day, that of the others is kept for good.
Counter TakenPackage(const Player& player, const StdBlueDiamond& row) {
  return player.Tally(Format("bluevip.{0}", row.indexid), IsDaily(row) ? Period::Day : Period::Ever);
}

BlueVip::State BlueState(const Player& player) {
  constexpr std::int64_t kHighest = 5;
  const Membership own = MembershipOf(player);
  const std::int64_t now = player.lobby.Time();
  // The level is the number of paid months, at most 5, and 0 once the membership has ended: 3
  // months give 3, and 8 give 5. The months stay stored, so a returning member goes on from the
  // old count.
  BlueVip::State state{.is_blue_vip = own.due > now,
                       .is_blue_year_vip = own.year > now,
                       .is_super_blue_vip = own.luxury > now,
                       .blue_vip_level = own.due > now ? std::uint32_t(std::min(own.months, kHighest)) : 0};
  for (const StdBlueDiamond& row : GetMetaDataMap<StdBlueDiamond>())
    if (TakenPackage(player, row) > 0) state.record.push_back(std::uint32_t(row.indexid));
  return state;
}

void SendBlueState(Player& player) { player.Send(BlueState(player)); }

void SendRenewals(Player& player) {
  const Membership own = MembershipOf(player);
  // True only in the last three days before an end: an end in two days counts, one in exactly
  // three days or in the past doesn't.
  const auto ends = [](std::int64_t due) {
    constexpr std::int64_t kThreeDays = 3 * Clock::kDay;
    return due > Clock::UnixTime() && due < Clock::UnixTime() + kThreeDays;
  };
  player.Send(blue::TSM_TENCENTBLUEVIP_RENEWALSREMIND{.vip_ExpirationTips = ends(own.due),
                                                      .year_vip_ExpirationTips = ends(own.year),
                                                      .super_vip_ExpirationTips = ends(own.luxury)});
}

// Checks and counts the packages one by one, but gives their items together, summed, after the
// last one has passed.
void TakePackages(Player& player, const blue::TCM_TENCENTBLUEVIP_GETAWARD& request) {
  BlueVip::State state = BlueState(player);
  Items all;
  for (const std::uint32_t id : request.id) {
    const auto* row = GetMetaData<StdBlueDiamond>(id);
    if (!row || !BlueVip::CanGet(state, *row, player.Level())) throw Refused(eSign_NotNow);
    Counter taken = TakenPackage(player, *row);
    ++taken;
    // Added at once, so that CanGet sees the packages taken earlier in the same request. The same
    // state then serves as the answer.
    state.record.push_back(id);
    std::ranges::copy(BlueVip::ItemsOf(*row), std::back_inserter(all));
  }
  // A request without ids ends here, as do packages that hold no items.
  if (all.empty()) throw Refused(eSign_NotNow);
  player.Give(Summed(all));
  player.Send(std::move(state));
}

// The packages that a member hasn't taken: those of the days that have ended, and on the last day of the membership
// all.
Items TakeRestOfPackages(const Player& player) {
  Items rest;
  const Membership own = MembershipOf(player);
  // This compares with the clock, while BlueState uses the lobby's time. With the same moment for
  // both, the state could never show a member when last is true.
  const bool last = own.due <= Clock::UnixTime();
  const BlueVip::State state = BlueState(player);
  for (const StdBlueDiamond& row : GetMetaDataMap<StdBlueDiamond>()) {
    if (!BlueVip::IsFor(state, row, player.Level())) continue;
    const auto kind = BlueVip::Kind(row.BlueDiamondtypid);
    // Each package follows the end of its own kind of membership; those that are neither yearly
    // nor luxury follow the general one.
    const std::int64_t due = kind == BlueVip::Kind::Year     ? own.year
                             : kind == BlueVip::Kind::Luxury ? own.luxury
                                                             : own.due;
    Counter taken = TakenPackage(player, row);
    // Counts the sets still owed. A daily package with 3 from PaidDays and 1 taken leaves 2; any
    // other package leaves 1 on the last day if it is untaken, and otherwise nothing.
    const std::int64_t waits = (IsDaily(row) ? player.lobby.PaidDays(due) : std::int64_t(last)) - taken;
    if (waits <= 0) continue;
    // For a package that isn't daily, this mark brings waits to 0 if the function runs again.
    if (!taken) ++taken;
    std::ranges::copy(Times(BlueVip::ItemsOf(row), waits), std::back_inserter(rest));
  }
  return rest;
}

// Tells the kinds apart by the tag of the sale: whatever is neither the yearly nor the luxury one
// counts as a plain month.
void BecomeMember(Player& player, const Sale& sale) {
  const std::string tag = sale.item.activity_tag;
  const bool year = tag == "bluevip.year";
  const int days = year ? 365 : 30;
  Membership own = MembershipOf(player);
  // Counts from the present end if that is still ahead, so renewing early loses no days: with 10
  // days left, a month is added after those 10. A lapsed membership starts from now.
  const auto extend = [days](std::int64_t due) { return Midnight(days, std::max(due, Clock::UnixTime())); };
  // The general end moves with each purchase, so yearly and luxury members are ordinary members
  // too.
  own.due = extend(own.due);
  if (year) own.year = extend(own.year);
  if (tag == "bluevip.luxury") own.luxury = extend(own.luxury);
  // A year counts as 5 months, which is enough for the highest level at once.
  own.months += year ? 5 : 1;
  player.db.Run("INSERT OR REPLACE INTO blue_vip VALUES (?, ?, ?, ?, ?)", player.role, own.due, own.year, own.luxury,
                own.months);
  // Both functions read the membership from the database again, so they have to come after the
  // write.
  SendBlueState(player);
  SendRenewals(player);
}

}  // namespace

void BlueVipFeature(Lobby& lobby) {
  using PROTO_CMD_TYPE::CMD_TYPE_TENCENTBLUEVIP;
  lobby.Tables("blue vip", {"CREATE TABLE blue_vip (role INTEGER PRIMARY KEY, due INTEGER, year INTEGER, luxury "
                            "INTEGER, months INTEGER)"});
  lobby.On(CMD_TYPE_TENCENTBLUEVIP, blue::CM_TENCENTBLUEVIP_OPEN, SendBlueState);
  lobby.On(CMD_TYPE_TENCENTBLUEVIP, blue::CM_TENCENTBLUEVIP_RENEWALS, SendRenewals);
  lobby.On(TakePackages);
  lobby.Part<UnclaimedRewards>().Add("ID_Oppo_Title", TakeRestOfPackages);
  lobby.OnNewDay([](Player& player) {  // only members have packages and renewals
    // due keeps its old value after the end, so lapsed members still get the update in which their
    // level is 0.
    if (!MembershipOf(player).due) return;
    SendBlueState(player);
    SendRenewals(player);
  });
  lobby.Part<Charges>().AddSeller({.tag = "bluevip.*", .give = BecomeMember});
}
