#include "platform/SDKConnectorBase.h"

#include "platform/JsonText.h"
#include "platform/SDKChannelManager.h"

void SDKConnectorBase::SDKQuit() { SDKChannelManager::ReceiveSDKCallback(R"({"EventType": 5, "QuitStatus": "0"})"); }

bool SDKConnectorBase::OnLogin(const Json& event, std::string& error) {
  const std::string state = JsonText::Text(event, "Login");
  error = JsonText::Text(event, "msg");
  return !state.empty() && state != "0";
}
