#pragma once

#include <string>
#include <string_view>

// The push service through which servers could reach a player who isn't in the game: it gives this device a token,
// which the lobby server keeps. Our launcher service takes its place.
namespace JPushSDKManager {

// Once a run, if the server allows it, and never again after a start that has brought the game down.
void InitJPushSDK();
void OnReceive(const std::string& strMsg);  // what the service says, as JSON

void UpDatePushToken(std::string_view sdkType, const std::string& token);  // to the lobby server

}  // namespace JPushSDKManager
