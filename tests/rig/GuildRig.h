/*
 * Puts guild data into the client by passing protocol messages to Receive. The constructor sets
 * who the player is, CopperFoxes builds a guild that fits this identity, and Join delivers it.
 * Meet supplies the roles' names separately, as a guild's message carries only the number of its
 * members.
 */
#pragma once

#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "tests/rig/PlayerRig.h"

// A PlayerRig for the screens of guilds. The player has role 1.
//
//   GuildRig ui;
//   ui.Join(GuildRig::CopperFoxes(3, PROTO_ARMY_FRAME::eArmyJob_Normal));  // three members
struct GuildRig : PlayerRig {
  GuildRig() {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().SetMilitaryrank(6);
  }

  // `post`: the player's. Without them, role 2 is the leader.
  static PROTO_ARMY_FRAME::TSM_ARMY_INFO CopperFoxes(
      std::uint32_t members = 1, PROTO_ARMY_FRAME::EArmyJob post = PROTO_ARMY_FRAME::eArmyJob_Master) {
    // MasterID has to agree with Job: the player is role "1", so a master's guild names "1", while
    // eArmyJob_Normal gives "2".
    return {.ID = "1007",
            .Name = "Copper Foxes",
            .Level = 3,
            .Exp = 380,
            .Rank = 12,
            .MasterID = post == PROTO_ARMY_FRAME::eArmyJob_Master ? "1" : "2",
            .Member = members,
            .MemberMax = 30,
            .JoinSet = PROTO_ARMY_FRAME::eJoinSet_Immediate,
            .JoinLevel = 1,
            .CreateTime = 1'935'000'000,
            .Job = post,
            .NameID = 1007};
  }
  void Join(PROTO_ARMY_FRAME::TSM_ARMY_INFO guild) {
    // Reads guild.ID before the next line moves from guild.
    Receive(PROTO_ARMY_FRAME::TSM_ARMY_ID{.ID = guild.ID, .WelfareCountSurplus = 0, .ApproveCount = 0});
    Receive(std::move(guild));
  }
  void Leave() { Receive(PROTO_ARMY_FRAME::TSM_ARMY_ID{.ID = "", .WelfareCountSurplus = 0, .ApproveCount = 0}); }

  // The names and ranks of roles 1 to `count`.
  void Meet(int count) {
    constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    for (int i = 1; i <= count; ++i) {
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i), .Time = 0};
      // Role 1 gets GreyFinch, country 2 and level 6; role 7 has the first name again, and role 20
      // wraps to country 1 and level 5.
      who.Abstract.Make() = {
          .RoleName = kNames[(i - 1) % 6], .country = std::uint32_t(1 + i % 20), .Level = std::uint32_t(5 + i % 20)};
      Receive(std::move(who));
    }
  }
};
