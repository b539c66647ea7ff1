/*
 * Lets players show pictures and vehicles to others. Pictures arrive over HTTP with the sender's
 * login data, go into the picture table and are served from there as a list or one by one;
 * publishing earns a daily reward, which Claim releases once. Vehicles are read from the owner's
 * garage at the time of the request: Describe fills the common part of both answers, and
 * SendRanked adds crew and commanders.
 */
#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Enum.h"
#include "base/Number.h"
#include "localserver/NetworkLimits.h"
#include "localserver/World.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/garage/Garage.h"
#include "localserver/garage/Paints.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/social/Sharing.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_SHARE.h"
#include "rules/crew/CommanderRules.h"
#include "rules/garage/PaintRules.h"
#include "rules/lobby/Errors.h"
#include "tables/enums.h"
#include "tables/rows_paint.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_SHARE;

// Ids grow with AUTOINCREMENT, and PostPicture deletes only from the old end, so the result
// doesn't fall and a larger one means a new picture.
std::int64_t localserver::NewestPicture(const Lobby& lobby) {
  return lobby.db.First<std::int64_t>("SELECT MAX(id) FROM picture").value_or(0);
}

namespace {

constexpr const char* kPosted = "pictures";  // tally

// ---- pictures, on the club's page

bool IsJpeg(std::string_view bytes) { return bytes.starts_with("\xff\xd8\xff") && bytes.ends_with("\xff\xd9"); }

// {"login_data": as the gateway sent it, "picture": Base64 of a JPEG}
HttpAnswer PostPicture(Lobby& lobby, const HttpRequest& request) {
  constexpr std::size_t kLargest = 300 * 1024;
  constexpr int kADay = 10, kKept = 60;
  const Json body = ReadJson(request.body);
  const auto login = lobby.Part<Accounts>().OfLoginData(TextOf(body, "login_data"));
  // Without a valid login this is role 0, which the check for an empty name turns away like a
  // player who has no name yet.
  Player player = lobby.Of(login ? login->account : 0);
  if (player.Name().empty() || lobby.Part<Accounts>().BannedUntil(player.role))
    throw Refused(eRoom_NotForSale, "Log in first");
  const std::string picture = FromBase64(TextOf(body, "picture"));
  if (picture.size() > kLargest || !IsJpeg(picture)) throw Refused(eRoom_NotForSale, "This is no such picture");
  lobby.EndDays(player);  // yesterday's reward may be unclaimed
  Counter today = player.Tally(kPosted, Period::Day);
  // The network's allowance is asked last, so a player who has reached their own limit doesn't use
  // it up for others.
  if (today >= kADay || !lobby.Part<NetworkLimits>().pictures.Take(request.network))
    throw Refused(eRoom_TooMuch, "Enough for today");
  ++today;
  Did(player, PROTO_TASKCOND::ETaskCondType_Share);
  lobby.db.Run("INSERT INTO picture (role, time, jpeg) VALUES (?, ?, ?)", player.role, Clock::UnixTime(), picture);
  // LastId must still be the new picture's, so no other insert may come in between. After number
  // 100, those up to 40 go, and 41 to 100 stay.
  lobby.db.Run("DELETE FROM picture WHERE id <= ?", lobby.db.LastId() - kKept);
  return JsonAnswer(Json::object());
}

// "/club/list", and "/club/12.jpg" for each of them.
HttpAnswer Show(const Lobby& lobby, const HttpRequest& request) {
  const std::string_view name = std::string_view(request.path).substr(std::string_view("/club/").size());
  if (name == "list") {
    Json all = Json::array();
    for (const auto& [id, time, who] : lobby.db.Rows<std::int64_t, std::int64_t, std::string>(
             "SELECT picture.id, time, name FROM picture JOIN role ON role.id = picture.role ORDER BY picture.id DESC"))
      all.push_back({{"id", id}, {"time", time}, {"name", who}});
    return JsonAnswer({{"pictures", all}});
  }
  // "12.jpg" gives 12, and a name without a dot is read whole. What isn't a number becomes 0 in
  // the query, an id that AUTOINCREMENT doesn't assign, so it ends as 404 before *id is used.
  const auto id = ReadNumber<std::int64_t>(name.substr(0, name.find('.')));
  // The cast makes SQLite count bytes. For a value stored as text, LENGTH would count characters
  // and stop at the first zero byte.
  const auto size =
      lobby.db.First<std::size_t>("SELECT LENGTH(CAST(jpeg AS BLOB)) FROM picture WHERE id = ?", id.value_or(0));
  // Zero bytes are what OnDelete leaves of the pictures of a deleted account.
  if (!size || *size == 0) return {.body = "", .status = 404};
  // Handed over with the answer and used after this function has returned, so it holds its own
  // copy of the number; the lobby's database, held by reference, must outlive it.
  const auto read = [&db = lobby.db, id = *id](std::size_t from, std::size_t count) {
    constexpr const char* kPiece = "SELECT SUBSTR(CAST(jpeg AS BLOB), ?, ?) FROM picture WHERE id = ?";
    // SUBSTR counts from 1, so offset 0 becomes 1. If the picture has been deleted meanwhile, the
    // piece is empty.
    return db.First<std::string>(kPiece, from + 1, count, id).value_or("");
  };
  return {.body = "", .type = "image/jpeg", .content = {.size = *size, .read = read}};
}

// The day's reward for publishing. Nothing if there is none, or it was claimed before.
Items Claim(const Player& player) {
  constexpr std::int64_t kSilver = 2000;
  // The day is marked as rewarded at once, so a caller must hand out what this returns. One
  // picture or ten earn the same 2000.
  Counter given = player.Tally("pictures rewarded", Period::Day);
  if (given || player.Tally(kPosted, Period::Day) == 0) return {};
  ++given;
  return {{MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), kSilver}};
}

// ---- vehicles, in their current state

Garage::Owned Need(const Player& owner, std::uint32_t vehicle, ServerError otherwise = eShare_NoVehicle) {
  const auto owned = Garage::Find(owner, vehicle);
  if (!owned) throw Refused(otherwise);
  return *owned;
}

// A template because the two messages have different types with fields of the same names. The
// setup is returned so that SendRanked can take crew and commanders from the same state without
// building it again.
template <class T> VehicleSetup Describe(const Player& owner, const Garage::Owned& vehicle, T& message) {
  VehicleSetup setup = Garage::SetupOf(owner, vehicle);
  message.Vehicle.Make() = {.VehicleStdID = vehicle.vehicle, .Rank = vehicle.rank};
  for (const auto& equip : setup.All<PROTO_VEHICLE::stEquip>()) {
    auto& shown = message.Equip.emplace_back();
    shown = {.EquipStdID = equip.EquipStdID,
             .Rank = equip.Rank,
             .Level = equip.Level,
             .EquipSlotStdID = equip.EquipSlotStdID};
    for (const auto& skill : equip.Equipskill)
      shown.Skill.push_back({.EquipSkillSlot = skill.EquipSkillSlot,
                             .EquipSkillStdID = skill.EquipSkillStdID,
                             .EquipSkillLevel = skill.EquipSkillLevel});
  }
  for (const auto& part : setup.All<PROTO_VEHICLE::stBasePart>())
    message.Part.push_back({.PartStdID = part.PartStdID, .Rank = part.Rank});
  for (const auto& part : setup.All<PROTO_VEHICLE::stAdvencePart>()) {
    auto& shown = message.AdvencePart.emplace_back();
    shown = {.AdvencePartID = part.AdvencePartID,
             .AdvencePartStdID = part.AdvencePartStdID,
             .Rank = part.Rank,
             .AdvencePartSlotStdID = part.AdvencePartSlotStdID};
    for (const auto& attribute : part.BaseAttribute)
      shown.BaseAttribute.push_back({.indexID = attribute.indexID,
                                     .AttributeNum = attribute.AttributeNum,
                                     .AttributeValue = attribute.AttributeValue,
                                     .Color = attribute.Color});
  }
  for (const std::uint32_t paint : LooksOf(owner, vehicle.vehicle)) {
    const std::int64_t kind = GetMetaData<StdPaint>(paint)->type;
    // A theme depends on vehicle.theme alone, whatever ownPaints says. Of the other kinds, those
    // below kPaintsOfParts are shown in any case, and the rest need ownPaints.
    const bool visible = kind == Num(EPaintType::Theme) ? vehicle.theme : kind < kPaintsOfParts || vehicle.ownPaints;
    if (visible) message.Paint.push_back({.stdID = paint, .paintType = std::uint32_t(kind)});
  }
  return setup;
}

void SendVehicle(Player& player, const TCM_VEHICLE_INFO& request) {
  const Player owner = player.lobby.Of(RoleOf(request.RoleID));
  TSM_VEHICLE_INFO message{.RoleID = owner.Uid()};
  Describe(owner, Need(owner, request.VehicleStdID), message);
  player.Send(std::move(message));
}

// The vehicle in which the owner fought last. Without one, or without that vehicle, the one that would fight now.
Garage::Owned RankedVehicle(const Player& owner) {
  const auto last = Garage::Find(owner, std::uint32_t(std::int64_t(owner.Tally(kLastVehicle, Period::Ever))));
  return last ? *last : Garage::Chosen(owner, 0);
}

// With its crew and commanders.
void SendRanked(Player& player, const TCM_RANK_VEHICLE_INFO& request) {
  const Player owner = player.lobby.Of(RoleOf(request.RoleID));
  TSM_VEHICLE_RANK_SHARE message{.RoleID = owner.Uid()};
  // Refers into message, so everything must be filled in before message is moved at the end.
  auto& info = message.vehicle_info.Make();
  const VehicleSetup setup = Describe(owner, RankedVehicle(owner), info);
  for (const auto& member : setup.All<PROTO_MEMBER::TMember>())
    info.Member.push_back({.MemberID = member.MemberStdID, .MemberLevel = member.Level, .MemberRank = member.Stage});
  for (const auto& commander : setup.All<PROTO_COMMANDER::TCommander>())
    info.Commander.push_back({.CommanderID = commander.stdID,
                              .CommanderLevel = commander.level,
                              .CommanderRank = commander.rank,
                              .CommanderType = commander.status == CommanderRules::kChief ? 1u : 2u});
  player.Send(std::move(message));
}

}  // namespace

// What players show to others: pictures on the club's page, and their vehicles.
void SharingFeature(Lobby& lobby) {
  lobby.Tables("pictures",
               {"CREATE TABLE picture (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, time INTEGER, jpeg BLOB)"});
  // The rows stay: a smaller newest id would look like a new picture.
  lobby.OnDelete([](Player& player) { player.db.Run("UPDATE picture SET jpeg = '' WHERE role = ?", player.role); });
  // Bytes of the whole request. Base64 turns 3 bytes into 4, so the largest picture, 300 KiB,
  // takes 400 KiB and leaves 112 KiB for the login data and the JSON around them.
  constexpr std::size_t kWithPicture = 512 * 1024;
  lobby.OnHttp("/share", [&lobby](const HttpRequest& request) { return PostPicture(lobby, request); }, kWithPicture);
  lobby.OnHttp("/club/", [&lobby](const HttpRequest& request) { return Show(lobby, request); });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SHARE, CM_MOMENT_REWARD, [](Player& player) {
    if (const Items reward = Claim(player); !reward.empty()) player.Give(reward);
  });
  // The same Claim as for the command above: its tally keeps the day's reward from being paid both
  // ways.
  lobby.Part<UnclaimedRewards>().Add("ID_Do_Share", Claim);
  // Only a check: the chat line links to the vehicle.
  lobby.On([](Player& player, const TCM_SHARE_VEHICLE& request) {
    Need(player, request.VehicleStdID, eRoom_NotYourVehicle);
  });
  lobby.On(SendVehicle);
  lobby.On(SendRanked);
}
