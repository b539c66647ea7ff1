#pragma once

#include <nlohmann/json_fwd.hpp>

#include <cstdint>
#include <string>

// Events that several services get.
namespace PlayerReports {

void Register();     // fills Services::PointEvent and MarketEvent
void GameStarted();  // once all its systems are there: one of them knows the version of the downloaded resources

void SDKLogin(const nlohmann::ordered_json& event);  // the platform has answered to a login
void LoggedIn();                                     // it has named an account; in every edition
void ServerList();                                   // the launcher service has
void LobbyLogin();                                   // the lobby's server is asked
void RoleArrived(bool created);                      // the server has sent the player's role
void RoleCreated();
void GuideFinished();
void Paid(const nlohmann::ordered_json& event);  // the platform has answered to a payment
void FirstPaid();  // the player's first payment has arrived, and its first reward is still to be claimed
enum TaskKind { DailyTask = 0, Achievement = 1, MainLineTask = 3 };  // tasks of a pass: their EBattlePassTaskType
void TaskClaimed(int kind, std::uint32_t task);                      // before the request for its reward
void Logout();

// Events for the game hall that has brought a new player: their first steps.
enum Step { LoginResult = 4, RoleNamed = 7, GuideBattleOver = 18 };
void Milestone(Step step);

}  // namespace PlayerReports
