/*
 * Keeps a table of numbered settings for each role and sends it back whole whenever the player
 * enters, together with a list of parameters that switch client features on or off. These
 * parameters are put together anew at each entry, from what the server has at that moment: local
 * prices, a poster, a service page. Requests from the client go the other way, into the table,
 * within limits on the number of settings and the length of their texts.
 */
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CUSTOM_PARAM.h"
#include "protocol/PROTO_SETTING.h"
#include "rules/lobby/Errors.h"

using namespace localserver;
using namespace PROTO_SETTING;

namespace {
// Charge items may have prices in the player's own currency (economy/ChargeFeature.cpp).
bool HasLocalPrices(const Lobby& lobby) {
  // The first row decides for the whole table. The check for an empty table has to come before
  // items[0] is read.
  const auto items = ServerRows(lobby, "charge.tsv");
  return !items.empty() && items[0].contains("CNY");
}
}  // namespace

// Settings that the client stores here, to find them on every machine, and features of the client that the server
// switches on and off.
void SettingsFeature(Lobby& lobby) {
  lobby.Tables("settings", {"CREATE TABLE setting (role INTEGER, id INTEGER, number INTEGER, text TEXT, "
                            "PRIMARY KEY (role, id)) WITHOUT ROWID"});
  lobby.OnEnter([](Player& player) {
    constexpr std::uint32_t kPoster = 1, kService = 2, kHelperPages = 6, kClub = 8, kMicroblog = 9, kPushService = 13,
                            kVehicleEvents = 25, kLocalPrices = 28;  // "0" disables the feature
    PROTO_CUSTOM_PARAM::TSM_CUSTOM_PARAM params{
        .param_list = {{.param_id = kHelperPages, .param_list = {"1"}},
                       {.param_id = kClub, .param_list = {"1"}},
                       {.param_id = kMicroblog, .param_list = {"0"}},  // this server has none
                       {.param_id = kPushService, .param_list = {"1"}},
                       {.param_id = kVehicleEvents, .param_list = {"1"}},
                       {.param_id = kLocalPrices, .param_list = {HasLocalPrices(player.lobby) ? "1" : "0"}}}};
    // Without its page, a parameter is left out rather than sent as "0". The two lists differ in
    // order: the poster has its address first and "1" after it, the service page "1" first.
    if (ChangeOfPage(player.lobby, "poster.jpg"))
      params.param_list.push_back({.param_id = kPoster, .param_list = {PictureAddress(player, "poster.jpg"), "1"}});
    if (ChangeOfPage(player.lobby, "service.html"))
      params.param_list.push_back(
          {.param_id = kService, .param_list = {"1", player.lobby.WebAddress(player.role) + "/service.html"}});
    player.Send(std::move(params));
    TSM_SETTING all;
    for (const auto& [id, number, text] : player.db.Rows<std::uint32_t, std::int32_t, std::string>(
             "SELECT id, number, text FROM setting WHERE role = ?", player.role))
      all.Settings.push_back({.Id = id, .nValue = number, .sValue = text});
    player.Send(std::move(all));
  });
  lobby.On([](Player& player, const TCM_SETTING& request) {
    constexpr std::size_t kLongestText = 200;  // bytes
    if (request.Settings.size() > _SETTING_COUNT_) throw Refused(eRoom_TooMuch);
    for (const TCltSetting& one : request.Settings) {
      if (one.sValue.size() > kLongestText) throw Refused(eRoom_TooMuch);
      // The primary key (role, id) makes this overwrite the old value, so sending an id again adds
      // no row.
      player.db.Run("INSERT OR REPLACE INTO setting VALUES (?, ?, ?, ?)", player.role, one.Id, one.nValue, one.sValue);
    }
    // The limit on one request isn't enough, since several requests with different ids could add
    // up to more rows. Counting after the inserts lets a role at the limit still change the
    // settings that it has.
    const auto count = player.db.First<int>("SELECT COUNT(*) FROM setting WHERE role = ?", player.role).value_or(0);
    if (count > _SETTING_COUNT_) throw Refused(eRoom_TooMuch);
  });
}
