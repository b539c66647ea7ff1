/*
 * Answers a request to quit with status 0, so OnQuitEvent asks the player.
 */
#include "platform/SDKConnectorBase.h"

#include "platform/SDKChannelManager.h"

void SDKConnectorBase::SDKQuit() { SDKChannelManager::ReceiveSDKCallback(R"({"EventType": 5, "QuitStatus": "0"})"); }
