#pragma once

#include <cstdint>

// Reasons for refusing a request. The players' texts have the same numbers in data/texts/lobby_server.tsv; numbers that
// the protocol defines are in PROTO_ERROR.
namespace localserver {

enum ServerError : std::uint32_t {
  eTeam_Gone = 300,  // the client then forgets its team: only for players who are in none
  eTeam_Full = 301,
  eTeam_Busy = 302,  // it waits for a battle or fights
  eTeam_Late = 303,  // the invitation has ended
  eTeam_NotCaptain = 304,
  eTeam_NoMember = 305,
  eTeam_IsReady = 306,    // players who are ready can't change their vehicle
  eTeam_NoMode = 307,     // there is no such mode, or the team is too large for it
  eTeam_Limits = 308,     // the mode wants other vehicles
  eTeam_NoVehicle = 309,  // somebody has none, or isn't ready
  eTeam_Credit = 310,     // somebody has left too many battles of the ladder
  eTeam_Closed = 311,     // the mode isn't open now
  eTeam_Fuel = 312,       // somebody doesn't have the fuel, which this mode needs
  eTeam_InTeam = 316,
  eTower_Floor = 319,  // it isn't open yet, or won already
  eTower_Today = 320,  // no victories, or no sweeps of this floor, are left today
  eTeam_NoRuns = 329,  // somebody has fought all of today's battles there
  eRoom_NameInvalid = 1002,
  eRoom_NameLength = 1003,
  eRoom_NameTaken = 1004,
  eRoom_NoCountry = 1005,
  eRoom_TooMuch = 1006,  // more than the server keeps
  eRoom_PasswordLength = 1007,
  eRoom_Failed = 1009,         // a fault of the server, which is in its log
  eRoom_GoldNotEnough = 1081,  // the client also opens the recharge screen
  eRoom_ItemNotEnough = 1082,
  eRoom_NotForSale = 1083,
  eRoom_NotYourVehicle = 1084,
  eBoard_Waits = 321,           // the token's field is still active
  eRoom_Closed = 1099,          // disabled by the server's operators
  eSign_NotNow = 1085,          // the day or reward can't be had, or they have it
  eGarage_PartsFirst = 1086,    // a vehicle's four parts go ahead of it
  eGarage_VehicleFirst = 1087,  // but not by more than one rank
  eGarage_Highest = 1088,
  eGarage_LastVehicle = 1089,  // they would have none for battles
  eGarage_HigherRank = 1090,   // their own, for research
  eGarage_HasIt = 1092,
  eScience_Closed = 1110,  // the skill's tier, or research, opens later
  eGarage_InBattle = 1093,
  eGarage_Lowest = 1094,
  eGarage_LockedSince = 1096,  // an attribute that was rolled without its lock's price
  eFactory_NoOrder = 1095,
};

}  // namespace localserver
