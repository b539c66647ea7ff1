#pragma once

#include "core/state/RunDatas.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// One server, or a group of them, that the player can choose.
struct LoginSvrData {
  std::string ID{}, Name{};
  std::vector<std::string> Entrance{};  // addresses of its gateways; none: it is closed

  std::string Label() const;  // its name in the player's language, if the texts have one
};

// What the launcher service answered to the login and to later requests for its list of servers.
struct LoginData : RunDatas<LoginData> {
  using Server = std::shared_ptr<const LoginSvrData>;

  std::vector<Server> SvrList;
  Server CurSelectedSvr;     // null: none yet
  std::string Login_data;    // sent to the gateway unchanged
  std::string Refresh_data;  // the same for the next request for the list; empty: there is none
  int ErrorCode = -1;        // 0 after a good answer
  std::string ErrorMsg;

  std::string UID;              // the player's, at our servers
  std::string PLATFORM_USERID;  // and at the platform
  std::string ScanCodeLogin;    // "1": another device has let this one in, whose package and channel then count
  std::string PackageName, CHANNEL;
  std::string EnableScanCode;  // "1": a logged-in player can log another device in by scanning its code
  bool NewPlayer = false;      // the account has no role yet

  // By scanning its code. The account that has let this device in isn't its own to pass on.
  bool CanLetOthersIn() const { return EnableScanCode == "1" && ScanCodeLogin != "1"; }

  bool ReloadDatas(std::string_view json);  // false when it makes no sense
  Server Find(std::string_view id) const;
};

// One address of the lobby.
struct LoginSvrDataDepot {
  int ID = 0, Port = 0;
  std::string Info, Ip, mType;  // mType: ProtocolType, as a number
};

// What the gateway answered: the way into the lobby.
struct LoginDataDepot : RunDatas<LoginDataDepot> {
  std::vector<LoginSvrDataDepot> LoginSvrDataDepots;
  std::string Login_data;  // sent to the lobby unchanged
  int ErrorCode = 0;
  std::string ErrorMsg;
  bool HaveRole = false;
  int HallThemeID = 0;  // how the player's lobby looks

  bool ReloadDatas(std::string_view json);  // false when it doesn't lead into a lobby
};
