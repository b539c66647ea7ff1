/*
 * Lets guild members donate to shared skills, which gain experience, fill up and then need time to
 * complete a level. No timer runs here: SkillsOf combines the skill table, the stored rows and the
 * clock whenever skills are read. Donations and speed-ups load one skill that way, check the
 * request, take the payment, store the changed skill and then send fresh lists to the members who
 * are online. Sending a list can itself begin a level and write it, so it is more than a read.
 * Daily limits are counted by player, while experience and levels belong to the guild.
 */
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/social/guild/GuildLogs.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "rules/social/GuildSkills.h"
#include "tables/helpers.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

// The client asks when its clock says that a level is complete, which may be a second early.
std::int64_t DueBy() { return Clock::UnixTime() + 1; }

Counter GivenToSkills(const Player& player, const char* what, std::uint32_t kind) {
  // The name joins purpose and kind, so "donation" with kind 2 counts under "guild skill
  // donation2". The guild isn't part of it, so changing guilds doesn't bring fresh donations on
  // the same day.
  return player.Tally("guild skill " + std::string(what) + std::to_string(kind), Period::Day);
}

// All skills, in their current state.
std::vector<TArmySkill> SkillsOf(const Guild& guild, Database& db) {
  std::vector<TArmySkill> skills;
  // Goes by the table and not by the stored rows. A skill nobody has donated to still appears,
  // with the defaults of TArmySkill, and a stored skill that has left the table is passed over.
  for (const StdBianconeriskills* row : GuildSkills::All()) {
    TArmySkill skill{.stdID = std::uint32_t(row->Skillid)};
    // The selected columns must keep the order of the std::tie below, as all three have the same
    // type and a swap would still compile.
    if (const auto stored = db.First<std::uint32_t, std::uint32_t, std::uint32_t>(
            "SELECT exp, level, complete FROM guild_skill WHERE guild = ? AND skill = ?", guild.id, row->Skillid))
      std::tie(skill.exp, skill.level, skill.complete) = *stored;
    // The result isn't written back, so the row in guild_skill may lag behind what callers get
    // until one of them calls StoreSkill.
    skills.push_back(GuildSkills::At(skill, DueBy()));
  }
  return skills;
}

void StoreSkill(const Guild& guild, const TArmySkill& skill, Database& db) {
  // Replaces the whole row by its key of guild and skill. The values have no column names, so they
  // must follow the column order of CREATE TABLE in GuildSkillFeature.
  db.Run("INSERT OR REPLACE INTO guild_skill VALUES (?, ?, ?, ?, ?)", guild.id, skill.stdID, skill.exp, skill.level,
         skill.complete);
}

// A full skill begins its next level as soon as the guild's own level allows it.
bool BeginLevel(const Guild& guild, TArmySkill& skill) {
  const std::uint32_t needed = GuildSkills::MaxExp(skill);
  const std::uint32_t end = std::uint32_t(Clock::UnixTime()) + GuildSkills::CompleteTime(skill);
  // A level that began at an earlier or equal time can't end later than one beginning now. With
  // 3600 seconds to complete and a clock at 10000, `end` is 13600; a stored 20000 can only come
  // from a clock that was ahead, and is cut back to 13600.
  const bool clockWasAhead = skill.complete > end;  // when the level began
  // Otherwise nothing begins while a level is running, when the skill has no further maximum,
  // before it is full, or when it has reached the guild's level: a skill at level 5 waits until
  // the guild is at 6.
  if (!clockWasAhead && (skill.complete || needed == 0 || skill.exp < needed || skill.level >= guild.level))
    return false;
  skill.complete = end;
  return true;
}

void SendSkills(const Player& player, const Guild& guild) {
  TSM_SKILL_LIST list;
  for (TArmySkill skill : SkillsOf(guild, player.db)) {
    // This is where a full skill that was held back moves on after the guild's level has risen. It
    // is stored only if something began.
    if (BeginLevel(guild, skill)) StoreSkill(guild, skill, player.db);
    list.skill_list.push_back(skill);
  }
  for (std::uint32_t kind = 1; kind <= GuildSkills::kDonations; ++kind)
    list.con_list.push_back({.id = kind, .count = std::uint32_t(GivenToSkills(player, "donation", kind))});
  for (std::uint32_t kind = 1; kind <= GuildSkills::kSpeedUps; ++kind)
    list.skillcd_list.push_back({.id = kind, .count = std::uint32_t(GivenToSkills(player, "speed", kind))});
  player.Send(std::move(list));
}

void SendSkillsToAll(Lobby& lobby, const Guild& guild) {
  // The list includes the receiver's own daily counts, so it is built anew for each member and
  // can't be shared.
  for (const Guilds::Member& one : lobby.Part<Guilds>().Members(guild))
    if (const auto here = lobby.Online(one.role)) SendSkills(*here, guild);
}

TArmySkill SkillOf(const Guild& guild, std::uint32_t id, Database& db) {
  const auto skills = SkillsOf(guild, db);
  const auto skill = std::ranges::find(skills, id, &TArmySkill::stdID);
  // Only ids from the skill table are found, so an invented id is refused before anything is paid
  // or stored.
  if (skill == skills.end()) throw Refused(eRoom_NotForSale);
  return *skill;
}

void GiveToSkill(Lobby& lobby, Player& player, const TCM_SKILL_DONATE& request) {
  Guilds& guilds = lobby.Part<Guilds>();
  const Guild guild = guilds.Need(player);
  TArmySkill skill = SkillOf(guild, request.skill_id, player.db);
  const auto state = GuildSkills::StateOf(skill, guild.level);
  if (state == GuildSkills::SkillDonateState::Completing) throw Refused(eRoom_NotForSale);  // another member was faster
  if (state != GuildSkills::SkillDonateState::CanDonate) throw Refused(eGarage_Highest);
  // The thousands of the button's id are the kind: 2003 gives kind 2. The row for the player's
  // next donation of that kind must then have exactly the id 2003, so a button that is out of date
  // is refused. Only one can be bought at a time, because the row depends on how many were given
  // before.
  const std::uint32_t kind = request.buy_id / 1000;
  Counter given = GivenToSkills(player, "donation", kind);
  const auto* row = GuildSkills::GetDonateData(kind, std::uint32_t(given));
  if (!row || row->ID != std::int64_t(request.buy_id) || request.buy_count != 1) throw Refused(eRoom_NotForSale);
  if (GuildSkills::DonationsLeft(*row, std::uint32_t(given)) == 0) throw Refused(eRoom_TooMuch);
  player.Pay(GuildSkills::CostOf(row->Type, row->Parameter1, row->Parameter2));
  ++given;
  // Experience stops at the maximum: 950 plus 100 with a maximum of 1000 gives 1000. The player is
  // still credited with the whole donation below.
  skill.exp = std::min(skill.exp + std::uint32_t(row->Donation), GuildSkills::MaxExp(skill));
  guilds.Contribute(player, std::uint32_t(row->Donation));
  // Adds up what the player has given to skills in this guild. The member rows show it as
  // skill_contribution.
  player.db.Run(
      "INSERT INTO guild_skill_given VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET given = given + excluded.given",
      guild.id, player.role, row->Donation);
  Did(player, PROTO_TASKCOND::ETaskCondType_ArmySkillDonate);
  if (const auto gifts = ReadPairs(*row, "Thegifts{}", "ThegiftsNum{}", PairRule::SkipEmptyIds); !gifts.empty())
    player.Give(gifts, {.show = PROTO_ITEMPACK::emItemShowType_None});  // the button has shown them
  // Logged only by the donation that starts the level. skill.level is still the old one then, so
  // the log names the level being learned with + 1.
  if (BeginLevel(guild, skill))
    lobby.Part<GuildLogs>().Note(guild, kGuildSkill,
                                 {player.Uid(), std::to_string(skill.stdID), std::to_string(skill.level + 1)});
  // Must follow BeginLevel, so that the completion time is saved too, and precede the sending,
  // which reads the skills from the database again.
  StoreSkill(guild, skill, player.db);
  SendSkillsToAll(lobby, guild);
}

void ShortenSkill(Lobby& lobby, Player& player, const TCM_SKILL_COMPLETE_DEC& request) {
  const Guild guild = lobby.Part<Guilds>().Need(player);
  TArmySkill skill = SkillOf(guild, request.skill_id, player.db);
  const auto* row = GetMetaData<StdBianconeriskillsCD>(request.std_id);
  // A `complete` of zero means that no level is running, so there is nothing to shorten. Refusing
  // units of zero or less also protects the division below.
  if (!row || !skill.complete || request.count == 0 || row->Speeduptime1 <= 0) throw Refused(eRoom_NotForSale);
  // Players never pay for more time than is left.
  const std::int64_t left = skill.complete - Clock::UnixTime(), unit = row->Speeduptime1;
  // Rounds up to whole units: with 100 seconds left and units of 60, (100 + 59) / 60 is 2, so a
  // request for 5 is paid and counted as 2.
  const std::int64_t count = std::min<std::int64_t>(request.count, (left + unit - 1) / unit);
  Counter used = GivenToSkills(player, "speed", request.std_id);
  const int most = GuildSkills::SpeedUpsLeft(*row, std::uint32_t(used));
  // Compares the reduced count, so asking for too many is fine if those really needed are within
  // the limit. A negative `most` sets no limit.
  if (most >= 0 && count > most) throw Refused(eRoom_TooMuch);
  player.Pay(GuildSkills::CostOf(row->Type, row->Currencyspeedup, row->Quantityofmoney * count));
  used += count;
  // The last unit may overshoot: two units of 60 with 100 seconds left would end 20 seconds in the
  // past, so the time is held at now.
  skill.complete = std::uint32_t(std::max<std::int64_t>(skill.complete - count * unit, Clock::UnixTime()));
  StoreSkill(guild, GuildSkills::At(skill, DueBy()), player.db);
  lobby.Part<GuildLogs>().Note(guild, kGuildSkillSpedUp, {player.Uid(), std::to_string(skill.stdID)});
  SendSkillsToAll(lobby, guild);
}

}  // namespace

// Skills that guilds learn for all their members (rules/social/GuildSkills.h).
void GuildSkillFeature(Lobby& lobby) {
  Guilds& guilds = lobby.Part<Guilds>();
  // The last statement removes contributions to guilds the player is no longer in. It needs IS
  // NOT: for a player without a guild the subquery yields NULL, and <> would then match nothing
  // and keep the row.
  lobby.Tables(
      "guild skills",
      {"CREATE TABLE guild_skill (guild INTEGER, skill INTEGER, exp INTEGER NOT NULL, level INTEGER NOT NULL, "
       "complete INTEGER NOT NULL, PRIMARY KEY (guild, skill)) WITHOUT ROWID",
       "CREATE TABLE guild_skill_given (guild INTEGER, role INTEGER, given INTEGER NOT NULL, "
       "PRIMARY KEY (guild, role)) WITHOUT ROWID",
       "DELETE FROM guild_skill_given WHERE guild IS NOT (SELECT guild FROM guild_member AS one WHERE one.role "
       "= guild_skill_given.role)"});
  guilds.rows.push_back([&guilds, &lobby](RoleId role, Guilds::Row& row) {
    if (const auto guild = guilds.Of(role))
      row.skill_contribution =
          lobby.db
              .First<std::uint32_t>("SELECT given FROM guild_skill_given WHERE guild = ? AND role = ?", guild->id, role)
              .value_or(0);
  });
  // Without this, a player who comes back to the same guild would find their old contribution
  // again.
  guilds.OnLeft([&lobby](const Player& player, const Guild& guild, bool) {
    lobby.db.Run("DELETE FROM guild_skill_given WHERE guild = ? AND role = ?", guild.id, player.role);
  });
  guilds.OnEnded([&lobby](const Guild& guild) {
    lobby.db.Run("DELETE FROM guild_skill WHERE guild = ?", guild.id);
    lobby.db.Run("DELETE FROM guild_skill_given WHERE guild = ?", guild.id);
  });
  guilds.OnWelcomeAndNewDay(SendSkills);  // donations and speed-ups are limited by day
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, CM_ARMY_SKILL,
           [&guilds](Player& player) { SendSkills(player, guilds.Need(player)); });
  lobby.On([&lobby](Player& player, const TCM_SKILL_DONATE& request) { GiveToSkill(lobby, player, request); });
  lobby.On([&lobby](Player& player, const TCM_SKILL_COMPLETE_DEC& request) { ShortenSkill(lobby, player, request); });
  lobby.On([&guilds](Player& player, const TCM_SKILL_REFRESH&) { SendSkills(player, guilds.Need(player)); });
  lobby.AddFitting([&guilds](const Player& player, VehicleSetup& setup) {
    // A player without a guild keeps the setup as it was; otherwise its skills are replaced as a
    // whole.
    if (const auto guild = guilds.Of(player.role)) setup.All<TArmySkill>() = SkillsOf(*guild, player.db);
  });
}
