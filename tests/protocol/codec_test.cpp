/*
 * Checks the codec against byte strings written in hex. A record type is looked up by name, a new
 * record of it is filled from the bytes and encoded again, and the outcome is either the new bytes
 * or the reason for a failure. The other tests use typed records to check the limit of the buffer
 * and what a copy keeps.
 */
#include "protocol/codec.h"

#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/tables.h"

#include <gtest/gtest.h>

#include <array>

namespace {

const proto::Record* Find(std::string_view name) {
  for (const proto::Area* area : proto::Areas())
    for (const proto::Record* record : area->records)
      if (record->name == name) return record;
  return nullptr;
}

std::vector<std::uint8_t> FromHex(std::string_view hex) {
  std::vector<std::uint8_t> bytes;
  // An odd last digit is dropped. Adding to i, instead of subtracting from the unsigned size,
  // keeps the condition right for an empty string.
  for (std::size_t i = 0; i + 1 < hex.size(); i += 2)
    bytes.push_back(static_cast<std::uint8_t>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16)));
  return bytes;
}

std::string ToHex(std::span<const std::uint8_t> bytes) {
  std::string hex;
  for (std::uint8_t byte : bytes) {
    hex += "0123456789ABCDEF"[byte >> 4];
    hex += "0123456789ABCDEF"[byte & 15];
  }
  return hex;
}

// Gives the reason in place of the digits on failure, so that callers compare one string in both
// cases.
std::string EncodeToHex(const proto::Record& type, const void* record) {
  std::array<std::uint8_t, 1000> buffer;
  const auto [bytes, error] = proto::Encode(type, record, buffer);
  return error.empty() ? ToHex(bytes) : error;
}

struct Case {
  const char* what;
  const char* record;
  const char* body;
  const char* again;  // the body when the record is encoded again, or the reason why that fails
};

// A key is the field number times 8 plus the wire type: 08 is field 1 as a number, 0A field 1 with
// a length, 10 field 2 as a number. In the merged row, 0A 02 08 05 and 0A 02 10 07 both fill field
// 1, so one entry with the four bytes 08 05 10 07 goes out. The position in an error is the number
// of bytes read until then, so it is 1 after a bad key of one byte.
constexpr Case kCases[]{
    {"required numbers are sent at 0", "PROTO_ROOM_MAIN.TSM_WAIT", "0803", "08031000"},
    {"optional numbers aren't", "PROTO_ROOM_MAIN.TSM_REFUSED_LOGIN", "08001000", "0800"},
    {"required texts are sent when empty", "PROTO_ROOM_MAIN.TCltParam", "120161", "0A00120161"},
    {"an optional text isn't sent when empty", "PROTO_ROLE.TSM_CHANGE_ROLENAME", "08011200", "0801"},
    {"optional bytes are, once there", "PROTO_FRAME_SyncAction.SFrameActionData", "080110021A00", "080110021A00"},
    {"an absent record stays absent", "PROTO_FRAME_SyncAction.CSMoveAndRotAction", "0A0408011002", "0A0408011002"},
    {"an empty one arrives as its initial values", "PROTO_FRAME_SyncAction.CSMoveAndRotAction", "0A00", "0A0408001000"},
    {"of a repeated entry the last value holds", "PROTO_ROOM_MAIN.TSM_WAIT", "080108021000", "08021000"},
    {"entries of one record are merged", "PROTO_FRAME_SyncAction.CSMoveAndRotAction", "0A0208050A021007",
     "0A0408051007"},
    {"a negative number may have five bytes", "PROTO_FRAME_SyncAction.SMoveAndRotData", "08FFFFFFFF0F1000",
     "08FFFFFFFFFFFFFFFFFF011000"},
    {"unknown fields go on behind the others", "PROTO_ROOM_MAIN.TSM_WAIT", "98060708031000", "08031000980607"},
    {"also inside a record", "PROTO_FRAME_SyncAction.CSMoveAndRotAction", "0A059806070801", "0A0708011000980607"},
    {"a list may arrive packed", "PROTO_VEHICLE.TSM_VEHICLE_USEING", "0A0301AC020803", "080108AC020803"},
    {"but not in battle", "PROTO_ARENA_LOGIC.TSM_DEL_TRAP", "0A020102", "trapID: wrong wire type at byte 1"},
    {"broken text is repaired", "PROTO_ROLE.TSM_GET_ROLENAME", "0A0561FFE4BD62", "0A0861EFBFBDEFBFBD62"},
    {"a number that the enumeration lacks", "PROTO_ROOM_MAIN.TSM_LOGIN", "0805",
     "Error: its enumeration doesn't list 5 at byte 2"},
    {"an enumeration without 0 must be set", "PROTO_COMMAND_ROOM.TCommandRoomSlot", "1001",
     "vehicle_type: its enumeration doesn't list 0"},
    {"true is 1 and nothing else", "BATTLE_ROLE_DATA.stPveInfo", "0802", "first_s: neither true nor false at byte 2"},
    {"a known field of another kind", "PROTO_ROOM_MAIN.TSM_WAIT", "0D00000000", "waitcount: wrong wire type at byte 1"},
    {"field number 0", "PROTO_ROOM_MAIN.TSM_WAIT", "0000", "no such field number at byte 1"},
    {"a number without end", "PROTO_ROOM_MAIN.TSM_WAIT", "08FFFFFFFFFFFFFFFFFFFF01",
     "waitcount: a number of more than ten bytes at byte 11"},
    {"a length beyond the record around it", "PROTO_FRAME_SyncAction.CSMoveAndRotAction", "0A021A0508011002",
     "baseinfo: cut short at byte 4"},
    {"an unknown group", "PROTO_ROOM_MAIN.TSM_WAIT", "9B06", "an unknown field of an unknown kind at byte 2"},
};

}  // namespace

TEST(Codec, KeepsTheRulesOfTheFormat) {
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.what);
    const proto::Record* type = Find(c.record);
    ASSERT_TRUE(type);
    auto record = proto::MakeRecord(*type);
    // The input bytes are gone after this statement, so the record must own whatever it needs for
    // the encoding below.
    const std::string error = proto::Decode(*type, record.get(), FromHex(c.body));
    EXPECT_EQ(error.empty() ? EncodeToHex(*type, record.get()) : error, c.again);
  }
}

TEST(Codec, RefusesWhatDoesNotFitTheBuffer) {
  PROTO_ROOM_MAIN::TCM_LOGIN login{.login_data = std::string(100, 'a')};
  // One byte for the key, one for the length and 100 for the text make 102; kHeadroom comes on
  // top. One more letter no longer fits.
  std::array<std::uint8_t, proto::kHeadroom + 102> buffer;
  EXPECT_EQ(proto::Encode(login.kRecord, &login, buffer).bytes.size(), 102u);
  for (std::size_t length : {101, 10000}) {
    login.login_data = std::string(length, 'a');
    EXPECT_EQ(proto::Encode(login.kRecord, &login, buffer).error, "login_data: no room left");
  }
}

TEST(Record, ReadsAbsentMembersAndCopiesAllOfThem) {
  PROTO_FRAME_SyncAction::CSMoveAndRotAction move;
  // Reading through an absent member shows initial values and doesn't create it.
  EXPECT_EQ(move.baseinfo->player_guid, 0);
  EXPECT_FALSE(move.baseinfo);
  move.baseinfo.Make().player_guid = 7;
  move.extra.Append(FromHex("980607"));

  // Changes to the copy mustn't show up in the original, neither in the inner record nor in the
  // unknown fields.
  auto copy = move;
  copy.baseinfo.Make().player_guid = 8;
  copy.extra.Append(FromHex("980608"));
  EXPECT_EQ(EncodeToHex(move.kRecord, &move), "0A0408071000980607");
  EXPECT_EQ(EncodeToHex(copy.kRecord, &copy), "0A0408081000980607980608");
}
