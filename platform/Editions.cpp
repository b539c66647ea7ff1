/*
 * Describes each edition of the game by one row of a constant table and remembers which of them is
 * running. Choose picks the row by its name, Current returns it, and LoginOf splits its login
 * string into the parameters that ChannelConnector reads from a login and passes on. A
 * ChannelConnector takes its row when it is constructed, so Choose has to come before that: a
 * later choice doesn't reach an existing connector.
 */
#include "platform/Editions.h"

#include "base/Split.h"
#include "core/state/RunDatas.h"
#include "platform/halls/LaunchValues.h"

#include <algorithm>

namespace {

using enum ESDKType;

// Login strings consist of parts separated by blanks. Left of the equals sign stands the
// parameter's name, right of it the member of the login event that supplies its value, or, after a
// single quote, a fixed text. So kFixedProduct takes token from accessToken and uid from suid, but
// product_code is the text 21 whatever the event says. As blanks separate the parts, a fixed text
// can't contain one.
constexpr std::string_view kSimple = "token=Token uid=Uid", kProduct = "token=Token product_code=ProductCode uid=Uid",
                           kApple = "token=accessToken uid=suid",
                           kFixedProduct = "token=accessToken product_code='21 uid=suid";

// Choose finds rows by name alone, so names must be unique. Other fields don't identify an
// edition: IOS_Game and IOS_TARSKU share a package, PC_LumoOAuth2 and PC_Lenovo a channel. Fields
// that a row leaves out keep the defaults of Edition, and those it sets must follow the order of
// their declaration there. The first row has a special role: it is the current edition until
// another is chosen.
constexpr Edition kEditions[] = {
    {.name = "PC",
     .package = "local",
     .os = "PC",
     .appChannel = "default ",  // servers know it with the blank
     .login = "token=Token uid=Uid channel_id=ChannelId username=Uid password=Token"},

    {.name = "Android_Game", .package = "com.games.Zizu.Game", .os = "Android", .type = Morvath, .login = kSimple},
    {.name = "Android_Quick",
     .package = "com.games.Qvx.Quick",
     .os = "Android",
     .type = Quick,
     .login = kProduct,
     .tellsWhy = false,
     .isCounted = false},
    {.name = "Android_Tarsk",
     .package = "com.morvath.kwlb.qj.tarskSDK",
     .os = "Android",
     .type = Tarsk,
     .login = "token=Token product_code=ProductCode vrdk_adsjson=' uid=Uid"},
    {.name = "Android_TarskGlobal",
     .package = "com.tarskgame.gplay.grimvoltaren",
     .os = "Android",
     .type = TarskGlobal,
     .login = kProduct,
     .tellsWhy = false,
     .isCounted = false},
    {.name = "Android_LumoSDK", .package = "com.razi.brisk4joy", .os = "Android", .type = LumoSDK, .login = kSimple},
    {.name = "Android_ZkvGlobalSDK",
     .package = "com.razi.brisk4joy",
     .os = "Android",
     .type = ZkvGlobalSDK,
     .login = kSimple},
    {.name = "Android_ZkvHUAWEIGlobalSDK",
     .package = "com.razi.briskjoy.huawei",
     .os = "Android",
     .type = ZkvHUAWEIGlobalSDK,
     .login = kSimple},
    {.name = "Android_ZkvTARSKUSDK",
     .package = "com.razi.brisk4joy",
     .os = "Android",
     .type = ZkvTARSKUSDK,
     .login = "token=Token uid=Uid channel_id=ChannelId"},
    {.name = "Android_ZkvGuanWangGlobalSDK",
     .package = "com.razi.briskjoy.guanwang",
     .os = "Android",
     .type = ZkvGuanWangGlobalSDK,
     .login = kSimple},

    // The same edition for the store of a phone maker.
    {.name = "Android_Samsung",
     .package = "com.morvath.pvrn.samsung",
     .os = "Android",
     .type = ZkvTARSKUSDK,
     .login = "token=Token uid=Uid channel_id=ChannelId"},

    // Two phone makers give rewards to their customers (rules/activities/PhoneMakers.h).
    {.name = "Android_OPPO",
     .package = "com.morvath.pvrn.nearme.gamecenter",
     .os = "Android",
     .type = Morvath,
     .channel = 3,
     .login = kSimple},
    {.name = "Android_vivo",
     .package = "com.qzmt.pvrn.vivo",
     .os = "Android",
     .type = Morvath,
     .channel = 2,
     .login = kSimple},

    {.name = "IOS_Game",
     .package = "com.tarsk.razi.ios",
     .os = "IOS",
     .type = GameCenter,
     .login = kApple,
     .tellsWhy = false},
    {.name = "IOS_Morvath",
     .package = "com.games.TRGM.AppStore",
     .os = "IOS",
     .type = Morvath,
     .login = kApple,
     .tellsWhy = false},
    {.name = "IOS_TarskGlobal",
     .package = "com.tarskgame.ios.grimvoltaren",
     .os = "IOS",
     .type = TarskGlobal,
     .channel = 1000,
     .appChannel = "iOSGlobal",
     .login = kFixedProduct,
     .tellsWhy = false,
     .isCounted = false},
    {.name = "IOS_TARSKU",
     .package = "com.tarsk.razi.ios",
     .os = "IOS",
     .type = IOSTarskU,
     .channel = 56,
     .appChannel = "999",
     .login = kFixedProduct,
     .tellsWhy = false},
    {.name = "IOS_LumoSDK",
     .package = "com.vavova.vexgames.ios",
     .os = "IOS",
     .type = LumoSDK,
     .channel = 998,
     .appChannel = "999",
     .login = kApple,
     .tellsWhy = false},
    {.name = "IOS_ZkvGlobal",
     .package = "com.vavova.vexgames.ios",
     .os = "IOS",
     .type = ZkvGlobalSDK,
     .channel = 998,
     .appChannel = "999",
     .login = kApple,
     .tellsWhy = false},

    {.name = "PC_LumoOAuth2",
     .package = "com.selbrin.pvrn.pc.guanwang",
     .os = "web",
     .type = LumoOAuth2,
     .channel = 852,
     .appChannel = "0",
     .code = "1001",
     .login = "token=Token uid=UID",
     .tellsWhy = false,
     .hasUpdates = false},
    {.name = "PC_4399",
     .package = "com.selbrin.pvrn.pc.4399",
     .os = "web",
     .type = PC4399,
     .channel = 850,
     .appChannel = "0",
     .login = "uid=UserId username=UserName time=LoginTime fcm=fcm token=Token",
     .hasUpdates = false,
     .canReturn = false},
    {.name = "PC_QQ",
     .package = "com.selbrin.pvrn.pc.qq",
     .os = "web",
     .type = PCQQ,
     .channel = 851,
     .appChannel = "0",
     .login = "openid=Id openkey=Key pf=pf pfkey=pfKey",
     .hasUpdates = false},
    {.name = "PC_QQMiniGame",
     .package = "com.selbrin.pvrn.pc.qqminigame",
     .os = "web",
     .type = PCQQ,
     .channel = 1902,
     .appChannel = "0",
     .login = "openid=Id openkey=Key pf=pf pfkey=pfKey PID=PID",
     .hasUpdates = false},
    {.name = "PC_360",
     .package = "com.selbrin.pvrn.pc.360",
     .os = "web",
     .type = PC360,
     .channel = 1901,
     .appChannel = "0",
     .login = "token=AuthKey uid=UID",
     .isCounted = false,
     .hasUpdates = false},
    {.name = "PC_ShunWang",
     .package = "com.selbrin.pvrn.pc.shunwang",
     .os = "web",
     .type = PCShunWang,
     .channel = 1903,
     .appChannel = "0",
     .login = "code=UserCode",
     .isCounted = false,
     .hasUpdates = false},
    {.name = "PC_Lenovo",
     .package = "com.selbrin.pvrn.pc.lenovo",
     .os = "web",
     .type = PCLenovo,
     .channel = 852,
     .appChannel = "H30000A",
     .code = "1001",
     .login = "token=Token uid=UID",
     .tellsWhy = false,
     .hasUpdates = false},
    {.name = "PC_Steam",
     .package = "com.selbrin.pvrn.pc.steam",
     .os = "web",
     .type = SteamTarskUSDK,
     .channel = 247,
     .appChannel = "247",
     .login = "token=accessToken product_code='21 uid=uid"},
};

struct Chosen : RunDatas<Chosen> {
  // Points at the first row from the start, so Current has a row to return even before Choose is
  // called.
  const Edition* edition = kEditions;
};

}  // namespace

std::span<const Edition> Editions::All() { return kEditions; }
// Refers to the row in the table, not to the choice. Whoever keeps the reference can use it for
// the whole run, but stays with that edition after another call of Choose.
const Edition& Editions::Current() { return *Chosen::Ins().edition; }

// Names are compared exactly, including upper and lower case. An unknown name returns false and
// leaves the current edition as it was.
bool Editions::Choose(std::string_view name) {
  // Both QQ editions have the type PCQQ, and the launch value tells them apart where the name
  // given is PC_QQ. The name has to be replaced before the search: the other row has channel 1902
  // instead of 851, and its login also passes on PID.
  if (name == "PC_QQ" && LaunchValues::Of("LAUNCHER_TYPE") == "qqminigame") name = "PC_QQMiniGame";
  const Edition* found = std::ranges::find(kEditions, name, &Edition::name);
  if (found == std::end(kEditions)) return false;
  Chosen::Ins().edition = found;
  return true;
}

// The parameters keep the order of the string. They own copies of their texts, and each call
// splits the string anew.
std::vector<Editions::Parameter> Editions::LoginOf(const Edition& edition) {
  std::vector<Parameter> all;
  ForEachPart(edition.login, " ", [&all](std::string_view one) {
    // In "product_code='21" the sign is at 12, which leaves "'21" as the source; in "uid=Uid" it
    // is at 3 and leaves "Uid". Without a sign, find returns npos, and npos + 1 wraps round to 0,
    // so the whole part would serve as both name and source.
    const std::size_t sign = one.find('=');
    const std::string_view from = one.substr(sign + 1);
    // Both sources start empty and the next statement fills one of them: text if there is a quote,
    // otherwise member. The result of starts_with also serves as the number of characters to skip,
    // so "'21" becomes 21 and "Uid" stays whole. GetLoginParamter falls back on text when it knows
    // no value for the member, which is how a fixed text gets into the login.
    all.push_back({.name = std::string(one.substr(0, sign)), .member = {}, .text = {}});
    (from.starts_with("'") ? all.back().text : all.back().member) = from.substr(from.starts_with("'"));
  });
  return all;
}
