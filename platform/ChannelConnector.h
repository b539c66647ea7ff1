#pragma once

#include "platform/Editions.h"
#include "platform/SDKConnectorBase.h"

#include <map>

// What the platforms of all editions have in common: the edition's row defines which data their logins return and which
// of it the launcher service gets.
class ChannelConnector : public SDKConnectorBase {
public:
  bool IsSupportReturnLogin() const override { return edition_.canReturn; }
  bool IsEnabledResourceUpdate() const override { return edition_.hasUpdates; }
  ESDKType GetChannelName() const override { return edition_.type; }
  int GetSDKChannelID() const override { return edition_.channel; }
  std::string GetAppChannelID() const override { return std::string(edition_.appChannel); }
  std::string GetChannelCode() const override { return std::string(edition_.code); }
  SDKParamters GetLoginParamter() const override;
  bool OnLogin(const Json& event, std::string& error) override;
  bool IsLoginCounted() const override { return edition_.isCounted; }

protected:
  const Edition& edition_ = Editions::Current();

private:
  std::map<std::string, std::string> known_;  // by the last good login
};
