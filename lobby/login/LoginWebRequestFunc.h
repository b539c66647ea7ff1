#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

#include <string>

// The login's conversation with the launcher service: the account, the list of servers, and the gateway of one of them,
// which names the lobby's addresses.
namespace LoginWebRequestFunc {

// Events for the login's screens.
struct Events : RunDatas<Events> {
  VoidFunctionCallback OnReceiveLoginSuccessCallback;      // the account was answered, perhaps with an error
  VoidFunctionCallback OnReceiveLoginGatewayError;         // the way into the lobby has ended before it
  TFunctionCallback<int> OnReceiveSvrListRefreshCallback;  // with the number of servers
};

void SetLoginJsonData(std::string json);  // the content of the account's request
void GetLoginAccout();                    // one at a time; a failed one is sent again
void RequestSuccess(const std::string& answer);
void SendToRefreshSvrList();
void SendScanQRCodeData(int failures, const std::string& json);  // of a code that the player has scanned
void GetLoginGateway();                                          // of the chosen server, whose lobby is then connected
void EndEntering();  // it can't be reached: the player may try again at once

}  // namespace LoginWebRequestFunc
