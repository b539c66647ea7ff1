#pragma once

#include <string>
#include <string_view>

// The push service through which servers could reach players who aren't in the game: it gives this device a token,
// which the lobby server stores. Our launcher service replaces it.
namespace JPushSDKManager {

// Once per run, if the server allows it, and never again if it has crashed the game at a start.
void InitJPushSDK();
void OnReceive(const std::string& strMsg);  // a JSON message of the service

void UpDatePushToken(std::string_view sdkType, const std::string& token);  // to the lobby server

}  // namespace JPushSDKManager
