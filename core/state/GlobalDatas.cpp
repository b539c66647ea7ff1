/*
 * Keeps the player's state in one object that is made on demand and replaced at logout: the old
 * object moves to a list, and the next access builds an empty one. A message about a finished
 * scene empties that list. The methods work on this state: the rank is limited by a table,
 * balances are found by currency through member pointers, and the server's clock runs on from the
 * last time received by adding local running time.
 */
#include "core/state/GlobalDatas.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_MATCH.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>

namespace {

struct Login : RunDatas<Login> {
  Login() {
    EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Finished,
                                      {*this, [this](const MessageObject&) { old.clear(); }});
  }
  std::unique_ptr<GlobalDatas> current;
  std::vector<std::unique_ptr<GlobalDatas>> old;
};

}  // namespace

// Defined here because the header only declares PROTO_MATCH::TArenaAddress, and making or
// destroying a vector of them needs the full type.
GlobalDatas::GlobalDatas() = default;
GlobalDatas::~GlobalDatas() = default;

GlobalDatas& GlobalDatas::Datas() {
  auto& current = Login::Ins().current;
  if (!current) current = std::make_unique<GlobalDatas>();
  return *current;
}

void GlobalDatas::ClearDatas() {
  Login& login = Login::Ins();
  if (!login.current || !GameManager::Manager()) return;
  // Runs while the old state is still current, so handlers that call Datas() get the player who
  // logs out; after the move below they would create an empty state.
  Guard("logout", [] { LoginEvents::Ins().ends(); });
  GameManager::DestroyCleanUpManagerDatas();
  GamePrefs::ClearKey(PrefsTyp_SelectVehicleID);
  login.old.push_back(std::move(login.current));
}

void GlobalDatas::SetMilitaryrank(std::uint32_t rank) {
  std::int32_t highest = 0;
  // With a highest rank of 30 in the table, 35 is stored as 30; without rows, any rank becomes 0.
  for (const StdRoleInfo& row : GetMetaDataMap<StdRoleInfo>()) highest = std::max(highest, row.rank);
  rank_ = std::min(rank, std::uint32_t(highest));
}

bool GlobalDatas::IsRoleLvChange() {
  // 0 means that no rank has been seen, so the first call takes the present one and returns false.
  // A later change from 5 to 6 gives true once, then false again.
  if (seenRank_ == 0) seenRank_ = rank_;
  return std::exchange(seenRank_, rank_) != rank_;
}

std::uint32_t* GlobalDatas::Balance(std::int32_t currency) {
  using namespace PROTO_ITEMPACK;
  struct Entry {
    std::int32_t currency;
    std::uint32_t GlobalDatas::* balance;
  };
  static constexpr Entry kBalances[] = {
      {CurrencyType_Gold, &GlobalDatas::Gold},
      {CurrencyType_Silver, &GlobalDatas::Silver},
      {CurrencyType_Medals, &GlobalDatas::Medals},
      {CurrencyType_MilitaryExploit, &GlobalDatas::Military},
      {CurrencyType_Original, &GlobalDatas::Original},
      {CurrencyType_Honor, &GlobalDatas::Honor},
      {CurrencyType_SkillPoint, &GlobalDatas::SkillPoint},
      {CurrencyType_Exp, &GlobalDatas::Exp},
      {CurrencyType_ArmyMoney, &GlobalDatas::ArmyMoney},
      {CurrencyType_CampManeuver, &GlobalDatas::CampManeuver},
      {CurrencyType_Racing, &GlobalDatas::Racing},
      {CurrencyType_BattlePass, &GlobalDatas::BattlePass},
      {CurrencyType_ArmySkill, &GlobalDatas::ArmySkill},
      {CurrencyType_ClimbTower, &GlobalDatas::ClimbTower},
      {CurrencyType_Credit, &GlobalDatas::Credit},
      {CurrencyType_Richman, &GlobalDatas::Richman},
      {CurrencyType_Gashapon, &GlobalDatas::Gashapon},
      {CurrencyType_BluePrint, &GlobalDatas::BluePrint},
      {CurrencyType_CareerMoney, &GlobalDatas::CareerBp},
      {CurrencyType_Paint, &GlobalDatas::PaintCurrency},
      {CurrencyType_ArmyBattle, &GlobalDatas::ArmyBattle},
      {CurrencyType_CommandRoom, &GlobalDatas::CommandRoom},
      {CurrencyType_BlackGold, &GlobalDatas::BlackGold},
      {CurrencyType_ActivityPoints, &GlobalDatas::ActivityPoints},
      {CurrencyType_Exploit, &GlobalDatas::Exploit},
      {CurrencyType_CommanderPoint, &GlobalDatas::CommandPoint},
  };
  const auto found = std::ranges::find(kBalances, currency, &Entry::currency);
  // Points into this object, so it must not be kept beyond the logout that retires this state.
  return found == std::end(kBalances) ? nullptr : &(this->*found->balance);
}

bool GlobalDatas::JudgeCurrencyenough(std::int64_t needCurrency, std::int32_t currency, bool IshowToast) {
  const bool gold = currency == PROTO_ITEMPACK::CurrencyType_Gold;
  // Any other currency counts as not enough, without a toast, whatever its balance.
  if (!gold && currency != PROTO_ITEMPACK::CurrencyType_Silver) return false;
  // The comparison is in 64 bits, so a need above the 32-bit range is compared correctly, and one
  // of 0 or less is met.
  if ((gold ? Gold : Silver) >= needCurrency) return true;
  const Services& services = Services::Ins();
  if (IshowToast) services.Toast(Format(services.L("ID_enough"), services.L(gold ? "ID_Gold" : "ID_Silver")));
  return false;
}

bool GlobalDatas::CreditEnough() const {
  constexpr int kLadder = 2;  // a FunctionType
  // While the function is locked, credit sets no limit; once it is unlocked, a missing table row
  // means not enough.
  if (!Services::Ins().FunctionUnlocked(kLadder)) return true;
  const StdOther* least = GetMetaData<StdOther>(OtherRow::LadderCredit);
  return least && std::int64_t(Credit) >= least->type_int;
}

void GlobalDatas::SetCurServerTime(std::int64_t time, double sinceThen) {
  const double now = GameManager::RealtimeSinceStartup();
  serverTime_ = time;
  // Moved back by the age of the time: with now at 100 and sinceThen 2 this is 98, so at 105
  // CurServerTime adds 7 seconds.
  serverTimeSet_ = now - sinceThen;
  if (firstTimeSet_ < 0) firstTimeSet_ = now;
}
std::int64_t GlobalDatas::CurServerTime() const {
  return serverTime_ + std::int64_t(GameManager::RealtimeSinceStartup() - serverTimeSet_);
}
// Cooldowns end on this clock, so it must not restart after a reconnect.
double GlobalDatas::CurGameTime() const { return GameManager::RealtimeSinceStartup() - std::max(firstTimeSet_, 0.0); }

std::string GlobalDatas::GetOffTime(std::int64_t time) {
  const auto text = [](std::string_view id) { return Services::Ins().L(id); };
  const std::int64_t away = Datas().CurServerTime() - time;
  // Each remainder drops what the larger unit holds: 130000 seconds are 1 day, 12 hours and 6
  // minutes. From 12 hours on the day count rounds up, so the text says 2 days.
  const std::int64_t days = away / Clock::kDay, hours = away / Clock::kHour % 24, minutes = away / Clock::kMinute % 60;
  // At least 1, so a time equal to now or still ahead reads as one second.
  const std::string seconds = std::to_string(std::max<std::int64_t>(away % 60, 1)) + text("ID_TimeSecond");
  std::string out;
  if (days >= 30)
    out = text("ID_Offline_Long");
  else if (days >= 1)
    out = std::to_string(days + (hours >= 12)) + text("ID_TimeDay");
  else if (hours >= 1)
    out = std::to_string(hours) + text("ID_TimeHour") + std::to_string(minutes) + text("ID_TimeMinute");
  else if (minutes >= 1)
    out = std::to_string(minutes) + text("ID_TimeMinute") + seconds;
  else
    out = seconds;
  return Format(text("ID_OfflineTip"), out);
}
