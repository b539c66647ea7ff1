#include "base/Clock.h"
#include "base/Guard.h"
#include "base/Split.h"
#include "battle/rules/RenameCard.h"
#include "localserver/World.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Equips.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Guide.h"
#include "localserver/lobby/Names.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/people/Friends.h"
#include "localserver/people/Mails.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/PROTO_ROLE.h"
#include "tables/rows_guide.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <algorithm>
#include <cctype>

using namespace localserver;
using namespace PROTO_ROLE;
using namespace PROTO_ITEMPACK;

namespace {

// ---- the lobby's guide

constexpr std::uint32_t kGuideEnd = 201502;  // its last step
constexpr std::uint32_t kFought[] = {209000, 209100, 209300};  // those after its battles

// After each of these battles the player is at least one rank higher, for the lessons that follow are about what that opens.
// The battles are those that he has really fought: one may end after he has gone on with the guide.
void RiseByGuide(const Player& player) {
  const std::int64_t battles = std::min<std::int64_t>(player.Tally("guide.battles", Period::Ever),
                                                      player.Tally("career.battles", Period::Ever));
  if (const auto rank = std::uint32_t(battles + 1); player.Level() < rank) player.SetLevel(rank);
  // The lesson after the first one mounts a better gun on Kestrel and raises it three times.
  constexpr std::uint32_t kSteel = 1001, kKestrelGun = 20001;
  if (Counter given = player.Tally("guide.steel", Period::Ever); battles > 0 && given == 0) {
    given = 1;
    player.Give({kSteel, 9}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    PROTO_VEHICLE::stEquip gun;
    gun.EquipStdID = kKestrelGun, gun.Rank = 2, gun.Level = 1;
    Equips::Add(player, gun);
  }
}

// Where the record of the role has its balances.
constexpr std::pair<std::uint32_t, std::uint32_t TcltRoleInfo::*> kBalances[] = {
    {CurrencyType_Gold, &TcltRoleInfo::Gold},
    {CurrencyType_Silver, &TcltRoleInfo::Silver},
    {CurrencyType_Medals, &TcltRoleInfo::Medals},
    {CurrencyType_MilitaryExploit, &TcltRoleInfo::MilitaryExploit},
    {CurrencyType_Original, &TcltRoleInfo::Original},
    {CurrencyType_Honor, &TcltRoleInfo::Honor},
    {CurrencyType_SkillPoint, &TcltRoleInfo::SkillPoint},
    {CurrencyType_Exp, &TcltRoleInfo::Exp},
    {CurrencyType_ArmyMoney, &TcltRoleInfo::ArmyMoney},
    {CurrencyType_CampManeuver, &TcltRoleInfo::CampManeuver},
    {CurrencyType_Racing, &TcltRoleInfo::Racing},
    {CurrencyType_BattlePass, &TcltRoleInfo::BattlePass},
    {CurrencyType_ArmySkill, &TcltRoleInfo::ArmySkill},
    {CurrencyType_ClimbTower, &TcltRoleInfo::ClimbTower},
    {CurrencyType_Credit, &TcltRoleInfo::Credit},
    {CurrencyType_Richman, &TcltRoleInfo::Richman},
    {CurrencyType_Gashapon, &TcltRoleInfo::GashaponReward},
    {CurrencyType_BluePrint, &TcltRoleInfo::BluePrint},
    {CurrencyType_CareerMoney, &TcltRoleInfo::CareerMoney},
    {CurrencyType_ArmyBattle, &TcltRoleInfo::ArmyBattleMoney},
    {CurrencyType_Paint, &TcltRoleInfo::PaintMoney},
    {CurrencyType_CommandRoom, &TcltRoleInfo::CommandRoomMoney},
    {CurrencyType_CommanderPoint, &TcltRoleInfo::CommanderPoint},
    {CurrencyType_ArmyHonour, &TcltRoleInfo::ArmyHonourMoney},
    {CurrencyType_BlackGold, &TcltRoleInfo::BlackGold},
    {CurrencyType_ActivityPoints, &TcltRoleInfo::ActivityPoints},
    {CurrencyType_Exploit, &TcltRoleInfo::Exploit},
    {CurrencyType_Electronic, &TcltRoleInfo::Electronic},
    {CurrencyType_RuneFragment, &TcltRoleInfo::RuneFragment},
};

std::map<std::uint32_t, std::uint32_t> Balances(const Player& player) {
  std::map<std::uint32_t, std::uint32_t> all;
  for (const auto& [currency, amount] :
       player.db.Rows<std::uint32_t, std::uint32_t>("SELECT currency, amount FROM money WHERE role = ?", player.role))
    all[currency] = amount;
  return all;
}

TcltRoleInfo RoleInfo(const Player& player) {
  TcltRoleInfo info{.Id = player.Uid(), .RoleNumID = std::uint64_t(player.role), .Name = player.Name(), .Level = player.Level()};
  info.CreateTime = player.db.First<std::uint32_t>("SELECT created FROM role WHERE id = ?", player.role).value_or(0);
  if (const auto facts = player.db.First<std::uint32_t, std::uint32_t, std::uint32_t>(
          "SELECT country, guide, real_name FROM role_facts WHERE role = ?", player.role))
    std::tie(info.country, info.NoviceGuidanceIndex, info.RealName) = *facts;
  for (const auto& [currency, amount] : Balances(player))
    for (const auto& [one, member] : kBalances)
      if (one == currency) info.*member = amount;
  return info;
}

// By anybody but him.
bool IsTaken(Lobby& lobby, std::string_view name, RoleId him = 0) {
  return lobby.db.First<int>("SELECT 1 FROM role WHERE name = ? AND id <> ?", name, him).has_value();
}

// Names that may cheat belong to who has them: nobody from elsewhere can take one.
bool MayCheat(const Lobby& lobby, std::string_view name) {
  const auto alike = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  return std::ranges::any_of(lobby.world.options.cheats, [&](const std::string& one) { return std::ranges::equal(one, name, alike); });
}

void CheckRoleName(const Player& player, std::string_view name) {
  CheckName(name);
  if (IsTaken(player.lobby, name, player.role) || (MayCheat(player.lobby, name) && !player.lobby.AtServersMachine(player.role)))
    throw Refused(eRoom_NameTaken);
}

std::string FreeName(Lobby& lobby) {
  const std::vector<std::string> words = ServerLines(lobby, "names.txt");
  const auto word = [&] { return words.empty() ? std::string("Player") : words[lobby.Random() % words.size()]; };
  for (int tries = 0;; ++tries) {
    std::string name = word() + (tries < 20 ? word() : std::to_string(lobby.Random() % 10000));
    if (name.size() <= 14 && !IsTaken(lobby, name)) return name;
  }
}

// Names from before they were checked so well.
void MendNames(Lobby& lobby) {
  for (const auto& [role, name] : lobby.db.Rows<RoleId, std::string>("SELECT id, name FROM role")) {
    if (const std::string clean = WithoutCodes(name); clean != name)
      lobby.db.Run("UPDATE role SET name = ? WHERE id = ?", clean.empty() || IsTaken(lobby, clean) ? FreeName(lobby) : clean, role);
  }
}

void SetFact(const Player& player, std::string_view statement, std::uint32_t value) {
  player.db.Run(statement, value, player.role);
}

}  // namespace

bool localserver::IsLed(const Player& player) {
  return player.db.First<std::uint32_t>("SELECT guide FROM role_facts WHERE role = ?", player.role).value_or(kGuideEnd) != kGuideEnd;
}

// Who the player is: name, flag, rank, money, and how far the guide has led him.
void RoleFeature(Lobby& lobby) {
  lobby.Tables("role_facts", {"CREATE TABLE role_facts (role INTEGER PRIMARY KEY, country INTEGER DEFAULT 15, "
                              "guide INTEGER DEFAULT 0, real_name INTEGER DEFAULT 0, push TEXT DEFAULT '')",
                              // who is here already has a rename card, too: data/server/start.tsv
                              "INSERT INTO item (role, item, count) SELECT id, 1009, 1 FROM role"});
  lobby.Do("names", [&lobby] { MendNames(lobby); });
  lobby.OnNewRole([](Player& player) {
    player.db.Run("INSERT INTO role_facts (role) VALUES (?)", player.role);
    for (const auto& row : ServerRows(player.lobby, "start.tsv"))
      Guard("start.tsv", [&] { player.Give({std::uint32_t(row.Number("item")), row.Number("count")}); });
  });
  lobby.OnEnter([](Player& player) {
    TSM_ROLE_INFO record;
    record.RoleInfo.Make() = RoleInfo(player);
    player.Send(std::move(record));
  });

  lobby.On([](Player& player, const TCM_GET_ROLENAME&) { player.Send(TSM_GET_ROLENAME{.name = FreeName(player.lobby)}); },
           Lobby::Who::Anybody);
  lobby.On([](Player& player, const TCM_CREATE_ROLE& wish) {
    if (!player.Name().empty()) return;
    const std::string name(Trimmed(wish.RoleName));
    try {
      CheckRoleName(player, name);
    } catch (const Refused& refused) {
      return player.Send(TSM_CREATE_ROLE{.Error = refused.code});
    }
    player.lobby.CreateRole(player, name);
    player.Send(TSM_CREATE_ROLE{});
    player.lobby.Enter(player);
  }, Lobby::Who::Anybody);
  lobby.On([](Player& player, const TCM_CHANGE_ROLENAME& wish) {
    const std::string name(Trimmed(wish.RoleName));
    if (name == player.Name()) return player.Send(TSM_CHANGE_ROLENAME{.name = name});
    try {
      CheckRoleName(player, name);
      player.Pay({kRenameCard, 1});
    } catch (const Refused& refused) {
      return player.Send(TSM_CHANGE_ROLENAME{.error = refused.code});
    }
    player.db.Run("UPDATE role SET name = ? WHERE id = ?", name, player.role);
    player.Send(TSM_CHANGE_ROLENAME{.name = name});
    player.lobby.Part<Friends>().TellAbout(player);
  });
  lobby.On([](Player& player, const TCM_CHANGE_COUNTRY& wish) {
    if (!GetMetaData<StdCountryFlag>(wish.country)) return player.Send(TSM_CHANGE_COUNTRY{.error = eRoom_NoCountry});
    SetFact(player, "UPDATE role_facts SET country = ? WHERE role = ?", wish.country);
    player.Send(TSM_CHANGE_COUNTRY{.country = wish.country});
    player.lobby.Part<Friends>().TellAbout(player);
  });
  lobby.On([](Player& player, const TCM_UPDATE_NOVICE_GUIDANCE& step) {
    if (!GetMetaData<StdFunctionGuideStep>(step.index_n)) return;
    // Its end is for good.
    if (!player.db.Run("UPDATE role_facts SET guide = ? WHERE role = ? AND guide <> ?", step.index_n, player.role, kGuideEnd)) return;
    const auto battle = std::ranges::find(kFought, step.index_n) - std::begin(kFought) + 1;
    if (Counter led = player.Tally("guide.battles", Period::Ever); battle <= std::ssize(kFought) && led < battle) led = battle;
    RiseByGuide(player);
  });
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role)) RiseByGuide(lobby.Of(role));
  });
  lobby.On([](Player& player, const TCM_UPDATE_PUSH_TOKEN& push) {
    if (push.token.size() + push.SDKType.size() > 1000) throw Refused(eRoom_NameLength);
    player.db.Run("UPDATE role_facts SET push = ? WHERE role = ?", push.SDKType + " " + push.token, player.role);
  });
  lobby.On([&lobby](Player& player, const PROTO_EMAIL::TCM_REAL_NAME& real) {
    if (real.status && player.db.Run("UPDATE role_facts SET real_name = 1 WHERE role = ? AND real_name = 0", player.role))
      lobby.Part<Mails>().Send(player.role, {.template_ = kRealNameMail, .items = {{MoneyItem(CurrencyType_Silver), 5000}}});
  });
  // What the client shows may be late; what it says is never taken over.
  lobby.On([](Player& player, const TCM_SYNC_CURRENCY_CHECK& shown) {
    const auto balances = Balances(player);
    for (const TCurrencyCheck& one : shown.check_list) {
      const auto balance = balances.find(one.cur_type);
      const std::uint32_t amount = balance == balances.end() ? 0 : balance->second;
      if (amount != one.cur_value) player.Send(TSM_CURRENCY_UPDATE{.type = one.cur_type, .value = amount});
    }
  });
}
