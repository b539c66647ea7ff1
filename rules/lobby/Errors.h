#pragma once

#include <cstdint>

// The server's reasons for refusing a request. The players' texts have the same numbers, in their features' files in
// data/texts; numbers that the protocol defines are in PROTO_ERROR.
enum ServerError : std::uint32_t {
  eTeam_Gone = 300,  // the client then forgets its team: only for players without one
  eTeam_Full = 301,
  eTeam_Busy = 302,  // the team is in a battle, or waits for one
  eTeam_Late = 303,  // the invitation has expired
  eTeam_NotCaptain = 304,
  eTeam_NoMember = 305,
  eTeam_IsReady = 306,    // players who are ready can't change their vehicle
  eTeam_NoMode = 307,     // there is no such mode, or the team is too large for it
  eTeam_Limits = 308,     // the mode requires other vehicles
  eTeam_NoVehicle = 309,  // a member has no vehicle, or isn't ready
  eTeam_Credit = 310,     // a member has left too many ranked battles
  eTeam_Closed = 311,     // the mode isn't open now
  eTeam_Fuel = 312,       // a member doesn't have the fuel for this mode
  eRoom_Unknown = 313,    // there is no room with this number
  eRoom_Password = 314,
  eRoom_NoneOpen = 315,  // for searches: all rooms are full, locked or fighting
  eTeam_InTeam = 316,
  eRoom_NoSeat = 317,        // the seat is taken or closed
  eRoom_NobodyFights = 318,  // all members are spectators
  eTower_Floor = 319,        // not open yet, or already won
  eTower_Today = 320,        // today's victories, or sweeps of this floor, are used up
  eBoard_Waits = 321,        // the effect of the token's place is pending
  ePageant_Bought = 322,     // no more items for points are sold today
  eTeam_NoRuns = 329,        // a member has used up today's battles of this mode
  eTeam_NoOwnVehicle = 330,
  eTeam_Removed = 331,     // by its captain
  eTeam_MemberBusy = 332,  // a member is in another battle, such as a test drive
  eRoom_TooFast = 333,     // more often than anybody needs to: passwords, requests that other players see
  eRoom_NameInvalid = 1002,
  eRoom_NameLength = 1003,
  eRoom_NameTaken = 1004,
  eRoom_NoCountry = 1005,
  eRoom_TooMuch = 1006,  // more than the server stores
  eRoom_PasswordLength = 1007,
  eRoom_NameForbidden = 1008,  // it has a forbidden word, or seems to be the game's own
  eRoom_Failed = 1009,         // an internal error, which is in the server's log
  eRoom_GoldNotEnough = 1081,  // the client also opens the recharge screen
  eRoom_ItemNotEnough = 1082,
  eRoom_NotForSale = 1083,
  eRoom_NotYourVehicle = 1084,
  eSign_NotNow = 1085,          // the reward isn't available now, or already claimed
  eGarage_PartsFirst = 1086,    // the vehicle's four parts must have a higher rank first
  eGarage_VehicleFirst = 1087,  // a part can be at most one rank ahead of the vehicle
  eGarage_Highest = 1088,
  eGarage_LastVehicle = 1089,  // it is the player's only vehicle for battles
  eGarage_HigherRank = 1090,   // the player's rank is too low
  eGarage_HasIt = 1092,
  eGarage_InBattle = 1093,
  eGarage_Lowest = 1094,
  eFactory_NoOrder = 1095,
  eGarage_LockedSince = 1096,  // an attribute was locked after the results had been rolled
  eCrew_Full = 1097,
  eRoom_StorageFull = 1098,  // for weapons, advance parts, pieces of the command room or crew members
  eRoom_Closed = 1099,       // disabled by the server's operators
  eScience_Closed = 1110,    // the skill's tier, or research, isn't open yet
  eShare_NoVehicle = 1111,   // the other player doesn't have the vehicle any more
  eSign_Limit = 1112,        // StdSignPrice has no row for another missed day
  eArena_Idle = 10002,       // from a battle: the player was dismissed because they did nothing
};
