#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_EMAIL.h"

#include <cstdint>
#include <string>
#include <vector>

namespace localserver {

// Rows of StdMailTemplate, with what the gaps of their texts ask for.
enum MailTemplate : std::uint32_t {
  kWelcomeMail = 4301,
  kMeleeMail = 4302,       // their place
  kGuildWeekMail = 4303,   // their guild's place
  kGuildMonthMail = 4304,  // the same
  kCampWarMail = 4305,     // their place
  kForgottenMail = 4306,   // what they have been given: Mails::Text
  kRealNameMail = 4307,
  kNewsMail = 4308,      // the text itself, or its id
  kWarWeekMail = 4309,   // their own place in the guild war
  kWarMonthMail = 4310,  // the same
  kCampVictoryMail = 4311,
  kExpelledMail = 4321,  // who has expelled them from which guild
  kStudyMail = 4322,
  kTowerMail = 4340,      // the player's place, and the floor
  kBoardMail = 4341,      // the player's place in the board game
  kBoardRestMail = 4342,  // what the player hasn't claimed there
  kLadderMail = 4350,     // the player's place in a season
  kGradeMail = 4351,
  kPageantMail = 4380,     // the player's place in the contest
  kWeekBestMail = 4360,    // the player's place in the week
  kEventMail = 4370,       // the event that has ended: a text id
  kContestMail = 4371,     // the player's place
  kCollectionMail = 4372,  // their guild's place
  kPassMail = 4352,
};

struct Mail {
  std::uint32_t template_ = kNewsMail;
  std::vector<std::string> params = {};
  Items items = {};
};

// Mail that waits until players take it, such as prizes that are won while they are away:
//
//   lobby.Part<Mails>().Send(role, {.template_ = kMeleeMail, .params = {"3"}, .items = prizes});
//
// A mail lasts 30 days. What is still in it then they are given when they next logs in.
class Mails {
public:
  explicit Mails(Lobby& lobby);

  void Send(RoleId to, const Mail& mail);

  using Record = PROTO_EMAIL::TEmail;
  std::vector<Record> Of(RoleId role) const;  // the newest first
  void MarkRead(const Player& player, std::uint32_t mail) const;
  void Take(const Player& player, std::uint32_t mail) const { Take(player, Find(player.role, mail)); }
  void TakeAll(const Player& player) const { Take(player, Of(player.role)); }
  void Remove(const Player& player, std::uint32_t mail) const;  // not while something is in it
  void EndOld(const Player& player);

  static std::string Text(const Items& items);  // for gaps of the type item_name

private:
  std::vector<Record> Find(RoleId role, std::uint32_t mail) const;  // one, or none
  void Take(const Player& player, const std::vector<Record>& mails) const;

  Lobby& lobby_;
};

}  // namespace localserver
