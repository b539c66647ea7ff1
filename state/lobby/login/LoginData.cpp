/*
 * Parses the two answers of a login and keeps what the next step needs. LoginData takes the
 * launcher service's answer: the account, the server list and the data to pass on. LoginDataDepot
 * takes the gateway's: the addresses of the lobby. In both, ReloadDatas returns true for an error
 * that it understood, so callers must also look at ErrorCode.
 */
#include "state/lobby/login/LoginData.h"

#include "base/Clock.h"
#include "base/JsonText.h"
#include "base/Number.h"
#include "state/lobby/login/LoginErrors.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

namespace {

using JsonText::Number;
using JsonText::Text;
using Json = nlohmann::ordered_json;

void ReadError(const Json& json, int& code, std::string& message) {
  code = Number(json, "error");
  if (json.contains("message")) message = Text(json, "message");
}

// A field that the answer leaves out keeps its value, since later answers may carry only a part of
// the data.
void Copy(const Json& json, std::string_view name, std::string& value) {
  if (json.contains(name)) value = Text(json, name);
}

// Entrances that aren't texts are skipped. A server left with none counts as closed.
LoginData::Server ReadServer(const Json& json) {
  LoginSvrData server{.ID = Text(json, "ID"), .Name = Text(json, "Name")};
  if (const auto entrances = json.find("Entrance"); entrances != json.end() && entrances->is_array())
    for (const Json& one : *entrances)
      if (one.is_string()) server.Entrance.push_back(one.get<std::string>());
  return std::make_shared<const LoginSvrData>(std::move(server));
}

}  // namespace

// Falls back from the localised text to the name that the service sent, and then to the bare id.
std::string LoginSvrData::Label() const {
  const std::string text = "ServerID_" + ID;
  if (HasText(text)) return L(text);
  return Name.empty() ? ID : Name;
}

bool LoginData::ReloadDatas(std::string_view text) {
  const Json json = JsonText::Object(text);
  if (json.empty()) return false;
  // An error leaves the account and the server list as they were.
  if (json.contains("error")) {
    ReadError(json, ErrorCode, ErrorMsg);
    return true;
  }
  ErrorCode = 0;
  ErrorMsg.clear();
  if (const auto login = json.find("login_data"); login != json.end() && login->is_object()) {
    Copy(*login, "UserID", UID);
    Copy(*login, "_PLATFORM_USERID_", PLATFORM_USERID);
    // Unlike its neighbours, this is set even when the answer lacks it, so that a "1" from an
    // earlier login doesn't linger.
    ScanCodeLogin = Text(*login, "ScanCodeLogin");
    Copy(*login, "packagename", PackageName);
    Copy(*login, "_CHANNEL_", CHANNEL);
    Login_data = JsonText::Dump(*login);
  }
  if (const auto refresh = json.find("refresh_data"); refresh != json.end()) Refresh_data = JsonText::Dump(*refresh);
  if (const auto servers = json.find("ServerGroup"); servers != json.end()) {
    SvrList.clear();
    if (!servers->is_array() || servers->empty()) return true;
    for (const Json& one : *servers)
      if (one.is_object()) SvrList.push_back(ReadServer(one));
    // The list now holds new objects, so the selection is moved to the one with the same id. If
    // that server is gone, the shared pointer keeps the old one alive.
    if (CurSelectedSvr)  // its entrances may have changed
      if (const Server now = Find(CurSelectedSvr->ID)) CurSelectedSvr = now;
  }
  Copy(json, "EnableScanCode", EnableScanCode);
  // The field says whether there is a role, so 0 means a new player.
  if (json.contains("HAVE_ROLE")) NewPlayer = Number(json, "HAVE_ROLE") == 0;
  return true;
}

LoginData::Server LoginData::Find(std::string_view id) const {
  const auto found = std::ranges::find_if(SvrList, [id](const Server& server) { return server->ID == id; });
  return found == SvrList.end() ? nullptr : *found;
}

bool LoginDataDepot::ReloadDatas(std::string_view text) {
  // Reset before parsing, so that an error or a useless answer can't leave the value of an earlier
  // login.
  HaveRole = false;
  const Json json = JsonText::Object(text);
  if (json.contains("error")) {
    ReadError(json, ErrorCode, ErrorMsg);
    if (ErrorCode == eHttp_LoginMaintain && json.contains("message")) ErrorMsg = L("ID_UnderMaintenance");
    // The end of a ban: this computer's clock may be wrong by hours.
    const auto until = ReadNumber<std::int64_t>(ErrorMsg), now = ReadNumber<std::int64_t>(Text(json, "time"));
    // Keeps the remaining time and moves it to the local clock: an end of 5000 at server time 2000
    // leaves 3000 seconds, so with a local clock at 9000 the message becomes 12000.
    if (ErrorCode == eHttp_BannedLogin && until && now) ErrorMsg = std::to_string(*until - *now + Clock::UnixTime());
    return true;
  }
  const auto login = json.find("login_data"), gates = json.find("gates");
  // Without an address there is no way into the lobby. This comes before any assignment below, so
  // the earlier addresses survive such an answer.
  if (login == json.end() || gates == json.end() || !gates->is_array() || gates->empty()) return false;
  ErrorCode = 0;
  ErrorMsg.clear();
  HaveRole = !Text(*login, "RoleID").empty();
  if (login->contains("HallThemeID")) HallThemeID = Number(*login, "HallThemeID");
  Login_data = JsonText::Dump(*login);
  LoginSvrDataDepots.clear();
  for (const Json& gate : *gates)
    if (gate.is_object())
      LoginSvrDataDepots.push_back({.ID = Number(gate, "id"),
                                    .Port = Number(gate, "port"),
                                    .Info = Text(gate, "info"),
                                    .Ip = Text(gate, "ip"),
                                    .mType = Text(gate, "type")});
  return true;
}
