/*
 * Gives players a role with a name, a country and starting items, and sends them its record when
 * they enter. RoleFeature prepares the table role_facts and registers the handlers, which the
 * functions before it implement. Names that players type pass through CheckRoleName, both at
 * creation and at renaming. Accepted ones are then put into RoleNames, which IsTaken asks about
 * later names, so the table role and RoleNames have to change together.
 */
#include "base/Guard.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/activities/Activities.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/NameLooks.h"
#include "localserver/lobby/NameWords.h"
#include "localserver/lobby/Names.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/social/Friends.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/lobby/Errors.h"
#include "rules/social/RenameCard.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <algorithm>
#include <cctype>

using namespace localserver;
using namespace PROTO_ROLE;
using namespace PROTO_ITEMPACK;

namespace {

// The members of the role's record that contain balances.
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

// Collects the record from the tables role, role_facts and money at the moment of the call, so a
// later change isn't in a record that was already built.
TcltRoleInfo RoleInfo(const Player& player) {
  TcltRoleInfo info{.Id = player.Uid(),
                    .RoleNumID = std::uint64_t(player.role),
                    .Name = player.Name(),
                    .Level = player.Level(),
                    .VipLevel = VipLevel(player)};
  info.CreateTime = player.db.First<std::uint32_t>("SELECT created FROM role WHERE id = ?", player.role).value_or(0);
  // The order of the columns must match that of the members in std::tie, since all three are plain
  // numbers and a swap would still compile. Without a row the members keep their defaults.
  if (const auto facts = player.db.First<std::uint32_t, std::uint32_t, std::uint32_t>(
          "SELECT country, guide, real_name FROM role_facts WHERE role = ?", player.role))
    std::tie(info.country, info.NoviceGuidanceIndex, info.RealName) = *facts;
  // A currency that has no entry in kBalances is skipped, so a new one reaches the game only after
  // it has been added there.
  for (const auto& [currency, amount] :
       player.db.Rows<std::uint32_t, std::uint32_t>("SELECT currency, amount FROM money WHERE role = ?", player.role))
    for (const auto& [one, member] : kBalances)
      if (one == currency) info.*member = amount;
  return info;
}

// By another player, or so similar to their name that one could pose as the other.
bool IsTaken(Lobby& lobby, const std::string& name, RoleId owner = 0) {
  return !lobby.Part<RoleNames>().Alike(name, owner).empty();
}

// Names in the option `cheats` give the right to cheat, so only players who have it already can choose them.
bool GivesCheats(const Lobby& lobby, std::string_view name) {
  // The parameters are unsigned because std::tolower is undefined for negative values, which bytes
  // of UTF-8 would be as plain char. With "Admin" in the option, "admin" matches, but "Admin1"
  // doesn't, as the lengths must be equal, too.
  const auto alike = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  return std::ranges::any_of(lobby.world.options.cheats,
                             [&](const std::string& one) { return std::ranges::equal(one, name, alike); });
}

// Returns the name in the form that CheckName or CheckPublicName gives it, which can differ from
// the typed one, so callers must store the result. Throws Refused if the name can't be used.
std::string CheckRoleName(const Player& player, std::string_view typed) {
  // The server's operators may be called "Admin".
  const bool own = GivesCheats(player.lobby, Trimmed(typed));
  std::string name = own ? CheckName(typed) : CheckPublicName(typed);
  // Both cases give the same error, so that the answer doesn't tell a name that gives cheats from
  // one that is taken.
  if (IsTaken(player.lobby, name, player.role) || (own && !player.lobby.MayCheat(player)))
    throw Refused(eRoom_NameTaken);
  return name;
}

// Both steps belong together: without the second one, IsTaken would go on comparing new names with
// the old one. It checks nothing itself; callers do that first.
void SetName(Lobby& lobby, RoleId role, const std::string& name) {
  lobby.db.Run("UPDATE role SET name = ? WHERE id = ?", name, role);
  lobby.Part<RoleNames>().Store(role, name);
}

// Tries 0 to 19 combine words only, and later ones use numbered names, so that the search can
// still end when most combinations are taken. The name isn't reserved: another player can take it
// before this one answers, which is why CreateRole checks it again.
std::string FreeName(Lobby& lobby, std::uint32_t language = 10) {
  const NameWords words(lobby.world.options.data, language);
  for (int tries = 0;; ++tries) {
    const std::uint64_t one = lobby.Random(), other = lobby.Random();
    std::string name = tries < 20 ? words.Name(one, other) : words.Numbered(one, other);
    if (!IsTaken(lobby, name)) return name;
  }
}

// Corrects names that were chosen when CheckName was less strict. Similar ones remain.
void CorrectOldNames(Lobby& lobby) {
  for (const auto& [role, name] : lobby.db.Rows<RoleId, std::string>("SELECT id, name FROM role")) {
    // A name that is empty without its codes, or then too similar to another one, is replaced by a
    // generated name. Each correction is stored at once, so the check of a later row takes it into
    // account.
    if (const std::string clean = WithoutCodes(name); clean != name)
      SetName(lobby, role, clean.empty() || IsTaken(lobby, clean, role) ? FreeName(lobby) : clean);
  }
}

void CreateRole(Player& player, const TCM_CREATE_ROLE& request) {
  // A repeated request gets no answer and can't rename the role without a card.
  if (!player.Name().empty()) return;
  std::string name;
  try {
    // Refused is caught here, so that the game gets the error in the result of its own request.
    // Nothing has been written at this point.
    name = CheckRoleName(player, request.RoleName);
  } catch (const Refused& refused) {
    return player.Send(TSM_CREATE_ROLE{.Error = refused.code});
  }
  player.lobby.CreateRole(player, name);
  player.Send(TSM_CREATE_ROLE{});
  player.lobby.Enter(player);
}

void RenameRole(Player& player, const TCM_CHANGE_ROLENAME& request) {
  std::string name(Trimmed(request.RoleName));
  // An exact comparison: sending the current name again succeeds without costing a card, whereas a
  // change of case alone goes through the checks and the payment.
  if (name == player.Name()) return player.Send(TSM_CHANGE_ROLENAME{.name = name});
  try {
    player.lobby.Part<Activities>().NeedOpen("norename");
    name = CheckRoleName(player, name);
    // Paying must remain the last step in this block. The refusal is caught below and therefore
    // undoes nothing; if a later step refused, the card would be gone without a new name. Pay
    // itself takes nothing when it refuses.
    player.Pay({kRenameCard, 1});
  } catch (const Refused& refused) {
    return player.Send(TSM_CHANGE_ROLENAME{.error = refused.code});
  }
  SetName(player.lobby, player.role, name);
  player.Send(TSM_CHANGE_ROLENAME{.name = name});
  player.lobby.Part<Friends>().SendSummary(player);
}

void ChangeCountry(Player& player, const TCM_CHANGE_COUNTRY& request) {
  // The number comes from the game, so it must be an existing row that players may choose;
  // otherwise nothing is stored.
  const auto* country = GetMetaData<StdCountryFlag>(request.country);
  if (!country || !country->can_choose) return player.Send(TSM_CHANGE_COUNTRY{.error = eRoom_NoCountry});
  player.db.Run("UPDATE role_facts SET country = ? WHERE role = ?", request.country, player.role);
  player.Send(TSM_CHANGE_COUNTRY{.country = request.country});
  player.lobby.Part<Friends>().SendSummary(player);
}

// A reward for confirming the real name, once.
void ThankForRealName(Player& player, const PROTO_EMAIL::TCM_REAL_NAME& real) {
  // The condition real_name = 0 makes the reward unique: a second request changes no row and so
  // sends no mail.
  if (real.status && player.db.Run("UPDATE role_facts SET real_name = 1 WHERE role = ? AND real_name = 0", player.role))
    player.lobby.Part<Mails>().Send(player.role,
                                    {.template_ = kRealNameMail, .items = {{MoneyItem(CurrencyType_Silver), 5000}}});
}

}  // namespace

// The player's role. Some members of its record belong to other features: money, and the progress in the guide.
void RoleFeature(Lobby& lobby) {
  // The second statement reads role and writes to item, which must both exist by then.
  lobby.Tables("role_facts", {"CREATE TABLE role_facts (role INTEGER PRIMARY KEY, country INTEGER DEFAULT 15, "
                              "guide INTEGER DEFAULT 0, real_name INTEGER DEFAULT 0, push TEXT DEFAULT '')",
                              // Existing players also get the rename card of data/server/start.tsv.
                              "INSERT INTO item (role, item, count) SELECT id, 1009, 1 FROM role"});
  RoleNames& names = lobby.Part<RoleNames>();
  lobby.Do("names", [&lobby] { CorrectOldNames(lobby); });
  // The handler runs after this function has returned. Capturing `names` is still valid, because
  // it refers to the lobby's part and not to a local object.
  lobby.OnNewRole([&names](Player& player) {
    // The other columns take their defaults, such as country 15. The row must exist from the
    // start, because later changes of country, real name and push token are plain updates, which
    // would change nothing without it.
    player.db.Run("INSERT INTO role_facts (role) VALUES (?)", player.role);
    names.Store(player.role, player.Name());
    for (const auto& row : ServerRows(player.lobby, "start.tsv"))
      Guard(row.place, [&] { player.Give(ItemCount{std::uint32_t(row.Number("item")), row.Number("count")}); });
  });
  lobby.OnEnter([](Player& player) {
    TSM_ROLE_INFO record;
    record.RoleInfo.Make() = RoleInfo(player);
    player.Send(std::move(record));
  });

  // Open to Anybody, like CreateRole below, which acts only for players who have no name yet.
  lobby.On(
      [](Player& player, const TCM_GET_ROLENAME& request) {
        player.Send(TSM_GET_ROLENAME{.name = FreeName(player.lobby, request.lang_id)});
      },
      Lobby::Who::Anybody);
  lobby.On(CreateRole, Lobby::Who::Anybody);
  lobby.On(RenameRole);
  lobby.On(ChangeCountry);
  lobby.On(ThankForRealName);
}
