#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_EMAIL.h"

#include <cstdint>
#include <string>
#include <vector>

namespace localserver {

// Rows of StdMailTemplate, with the values for the placeholders in their texts.
enum MailTemplate : std::uint32_t {
  kWelcomeMail = 4301,
  kMeleeMail = 4302,       // place
  kGuildWeekMail = 4303,   // the guild's place
  kGuildMonthMail = 4304,  // the guild's place
  kCampWarMail = 4305,     // place
  kForgottenMail = 4306,   // the items as text: Mails::Text
  kRealNameMail = 4307,
  kNewsMail = 4308,      // the text itself, or its id
  kWarWeekMail = 4309,   // the player's own place in the guild war
  kWarMonthMail = 4310,  // the player's own place in the guild war
  kCampVictoryMail = 4311,
  kExpelledMail = 4321,  // the officer, and the guild
  kAcceptedMail = 4324,  // the guild
  kDeclinedMail = 4325,  // the guild
  kReplacedMail = 4326,  // the guild, and its new leader
  kPostMail = 4327,      // the guild, and the text id of the player's new post there
  kNoMentorMail = 4328,  // the mentor who has removed the player
  kStudyMail = 4322,
  kTowerMail = 4340,      // place, and the floor
  kBoardMail = 4341,      // place
  kBoardRestMail = 4342,  // the unclaimed items as text
  kLadderMail = 4350,     // place in the season
  kGradeMail = 4351,
  kPageantMail = 4380,     // place
  kWeekBestMail = 4360,    // place
  kEventMail = 4370,       // text id of the event that has ended
  kContestMail = 4371,     // place
  kCollectionMail = 4372,  // the guild's place
  kUnclaimedMail = 4373,   // where the rewards come from: ids of texts, with "&" between them
  kPassMail = 4352,
  kNoRoomMail = 4323,  // goods for which the player's storage has no room
};

struct Mail {
  std::uint32_t template_ = kNewsMail;
  std::vector<std::string> params = {};
  Items items = {};
  // Earlier ones of this template are deleted, since only the last one is still true. For what others can change again
  // and again: they could fill the mailbox.
  bool replaces = false;
};

// Mail that is stored until players open it, such as prizes won while they are offline:
//
//   lobby.Part<Mails>().Send(role, {.template_ = kMeleeMail, .params = {"3"}, .items = prizes});
//
// A mail is kept for 30 days, which begin at the next login if the player is away. Then the player gets what they
// haven't claimed, except for goods that would be replaced, have no room or begin to run out: these stay in their mail.
class Mails {
public:
  explicit Mails(Lobby& lobby);

  void Send(RoleId to, const Mail& mail);

  using Record = PROTO_EMAIL::TEmail;
  std::vector<Record> Of(RoleId role) const;  // newest first
  void MarkRead(const Player& player, std::uint32_t mail) const;
  void Take(const Player& player, std::uint32_t mail) const { Take(player, Find(player.role, mail)); }
  void TakeAll(const Player& player) const { Take(player, Of(player.role)); }
  void Remove(const Player& player, std::uint32_t mail) const;  // refuses mails with unclaimed items
  void EndOld(const Player& player);

  static std::string Text(const Items& items);  // for placeholders of the type item_name

private:
  std::vector<Record> Find(RoleId role, std::uint32_t mail) const;  // the mail, or nothing
  void Take(const Player& player, const std::vector<Record>& mails) const;

  Lobby& lobby_;
};

}  // namespace localserver
