#pragma once

// What the launcher service and the gateways refuse a login with. The texts have the same numbers.
enum LoginError : int {
  eHttp_TokenCheckPlatformDataError = 1000020,  // from here …
  eHttp_TokenCheckID_PWD_WRONG = 1000024,
  eHttp_TokenCheckDataError = 1000027,  // … to here the account itself is refused
  eHttp_LoginNotAllowed = 1000050,
  eHttp_LoginError = 1000051,
  eHttp_LoginMaintain = 1000052,
  eHttp_BannedLogin = 1000053,  // the message is its end, Unix time
};
