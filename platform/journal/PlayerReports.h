#pragma once

#include <nlohmann/json_fwd.hpp>

#include <string>

// What several services are told of the same moments of a player's way.
namespace PlayerReports {

void Register();  // fills Services::PointEvent and MarketEvent

void SDKLogin(const nlohmann::ordered_json& event);  // the platform has answered to a login
void ServerList();                                   // the launcher service has
void LobbyLogin();                                   // the lobby's server is asked
void RoleArrived(bool created);                      // it has told who the player is
void RoleCreated();
void GuideFinished();
void Paid(const nlohmann::ordered_json& event);  // the platform has answered to a payment
void Logout();

// What the game hall that has brought a new player hears of their first steps.
enum Step { LoginResult = 4, RoleNamed = 7, GuideBattleOver = 18 };
void Milestone(Step step);

}  // namespace PlayerReports
