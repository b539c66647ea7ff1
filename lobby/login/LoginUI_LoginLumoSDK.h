#pragma once

#include "lobby/login/LumoServerItem.h"
#include "ui/uibase.h"

enum class CDNUpdateCheckerResult : std::int32_t;

// The list of servers with their speed, and the button that enters the selected one's lobby. By default the last one
// used is selected, else the fastest.
class LoginUI_LoginLumoSDK : public UIBase {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void OnReceiveSvrListRefreshCallback(int count);
  void OnReceiveLoginGatewayError() { lastOnClickTimer_ = kLongAgo; }  // they may try again at once

protected:
  void OnUpdate(float DeltaTime) override;

private:
  static std::vector<LoginData::Server> GetServerList();  // in the order of the table, then as they came
  void OnSelectServer(LoginData::Server server);
  void ChooseFastest();
  void OnClickLogin(Ref<engine::Node>);

  Ref<engine::Node> serverGrid_, serverItemObj_;
  Ref<engine::Label> serverName_;
  std::vector<std::shared_ptr<LumoServerItem>> serverItemList_;  // they are reused
  static constexpr double kLongAgo = -100;                       // s
  double lastOnClickTimer_ = kLongAgo;
};
