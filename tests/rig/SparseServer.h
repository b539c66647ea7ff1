#pragma once

#include "base/Bytes.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "localserver/Server.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/access.h"
#include "protocol/codec.h"
#include "protocol/meanings.h"
#include "protocol/refusals.h"
#include "protocol/tables.h"
#include "rules/lobby/Errors.h"
#include "tables/constants.h"
#include "tables/rows_activity.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <functional>
#include <iterator>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Stands between the server and one player, and makes it look like another server that keeps to the protocol: it has
// none of our extensions, sends nothing unasked that should be asked for, sends lists in two parts and backwards and
// the data of a login in another order, leaves out in changes what has stayed the same, and has other events, and other
// numbers for refusals. What that means for a message or field stands in protocol/schema (protocol/README.md).
//
//   LobbyRig rig;
//   rig.filter = SparseServer::New;  // from the next login on
class SparseServer {
public:
  static localserver::MessageFilter New() {
    return [player = std::make_shared<SparseServer>()](MessageObject message, bool sent) {
      return sent ? player->Says(std::move(message)) : player->Hears(std::move(message));
    };
  }

private:
  using Messages = std::vector<MessageObject>;
  Messages Hears(MessageObject request);  // an unknown one is a fault: a strict server would close the connection
  Messages Says(MessageObject message);   // none: another server doesn't send it, or not yet
  Messages Ordered();

  enum class Way { In, Out, Change };
  static Bytes Encoded(const proto::Record& type, const void* record);
  static Param Decoded(const proto::Record& type, ByteView bytes);
  Bytes Filter(const proto::Record& type, ByteView bytes, Way way);
  bool IsNews(const proto::Field& field, ByteView element, Way way);
  template <class F> static void ForEachField(ByteView bytes, F take);  // take(key, whole field)
  static bool HasOrder(std::string_view record);
  static Bytes Backwards(const proto::Record& type, ByteView bytes);
  static std::array<Bytes, 2> Halves(const proto::Record& type, ByteView bytes);

  std::set<proto::CommandId> asked_;  // answers to the player's requests since their login
  // The elements of lists that changes can shorten, by the list's name, as they were sent last.
  std::map<std::string, std::map<Bytes, Bytes>> known_;
  std::set<std::string> renewed_;  // lists that the current message contains completely
  std::uint32_t area_ = 0;         // of the current message
  std::optional<Messages> login_;  // the player's data, until it is complete

  static constexpr std::uint32_t kOtherEvents = 500'000;  // their ids are as much higher

  // Events that rows of the tables name have the same id on every server.
  static bool IsInTables(std::uint32_t event) {
    const auto named = [event](const auto& rows, auto column) {
      return std::ranges::any_of(rows, [&](const auto& row) { return std::uint32_t(row.*column) == event; });
    };
    return named(GetMetaDataMap<StdTaskNewYear>(), &StdTaskNewYear::ActivityID) ||
           named(GetMetaDataMap<StdSelectGift>(), &StdSelectGift::ActivityID) ||
           named(GetMetaDataMap<StdFirstrecharge>(), &StdFirstrecharge::Activity) ||
           named(GetMetaDataMap<StdRichmanMap>(), &StdRichmanMap::ActivityID) ||
           named(GetMetaDataMap<StdRankRewardActivity>(), &StdRankRewardActivity::activityID) ||
           event == std::uint32_t(Constant(OtherRow::MedalEvent));
  }

  // ---- the bytes of records: a key, then a number, four bytes, or a length and as many bytes

  static std::uint64_t TakeNumber(ByteView& bytes) {
    std::uint64_t number = 0;
    for (int shift = 0; !bytes.empty(); shift += 7) {
      const std::uint8_t byte = bytes.front();
      bytes = bytes.subspan(1);
      number |= std::uint64_t(byte & 0x7F) << shift;
      if (byte < 0x80) break;
    }
    return number;
  }
  static void PutNumber(Bytes& bytes, std::uint64_t number) {
    for (; number >= 0x80; number >>= 7) bytes.push_back(std::uint8_t(number | 0x80));
    bytes.push_back(std::uint8_t(number));
  }
  static void Put(Bytes& bytes, ByteView more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
  static ByteView Take(ByteView& bytes, std::size_t count) {
    const ByteView taken = bytes.first(count);
    bytes = bytes.subspan(count);
    return taken;
  }

  // Some are answers rather than refusals, or change what every client shows.
  static bool IsOwnCode(std::uint32_t code) {
    constexpr std::uint32_t kComplaintTaken = 789;
    constexpr std::uint32_t kOfAll[] = {0,
                                        eRoom_GoldNotEnough,  // opens the purchase of more
                                        eTeam_Gone,
                                        localserver::eGuild_Applied,
                                        kComplaintTaken,
                                        PROTO_ERROR::eRoom_Army_Activity_Donate_OK};
    return !std::ranges::count(kOfAll, code);
  }
};

inline SparseServer::Messages SparseServer::Hears(MessageObject request) {
  const proto::Command* row = proto::FindCommand(proto::Sender::Client, {request.CmdType, request.Cmd});
  if (!row || row->own) {
    ReportException("SparseServer", Format("the game requests {0}/{1}", request.CmdType, request.Cmd));
    return {};
  }
  if (request.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_LOGIN)) asked_.clear();
  asked_.insert(row->answers.begin(), row->answers.end());
  if (const void* record = row->record ? request.Obj.Record(row->record) : nullptr)
    request.Obj = Decoded(*row->record, Filter(*row->record, Encoded(*row->record, record), Way::In));
  return {std::move(request)};
}

inline SparseServer::Messages SparseServer::Says(MessageObject message) {
  constexpr auto kMain = PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN;
  const proto::CommandId id{message.CmdType, message.Cmd};
  const proto::Command* row = proto::FindCommand(proto::Sender::Server, id);
  if (!row || row->own || (row->comes == proto::Comes::Asked && !asked_.contains(id))) return {};
  Messages said;
  if (const void* record = row->record ? message.Obj.Record(row->record) : nullptr) {
    area_ = id.type;
    renewed_.clear();
    Bytes bytes = Filter(*row->record, Encoded(*row->record, record),
                         row->comes == proto::Comes::Change ? Way::Change : Way::Out);
    if ((login_ || row->parts) && !HasOrder(row->record->name)) bytes = Backwards(*row->record, bytes);
    if (row->parts)
      for (const Bytes& half : Halves(*row->record, bytes))
        said.push_back(MessageObject::New(id.type, id.command, Decoded(*row->record, half)));
    else
      said = {MessageObject::New(id.type, id.command, Decoded(*row->record, bytes))};
    if (const proto::Command& refusal = proto::RefusalOf(id.type);
        refusal.type == id.type && refusal.command == id.command) {
      const int number = row->record->fields[0].number;
      const proto::AnyRecord error(row->record, const_cast<void*>(said.front().Obj.Record(row->record)));
      if (IsOwnCode(std::get<std::uint32_t>(proto::GetValue(error, number))))
        proto::SetValue(error, std::uint32_t(PROTO_ERROR::eRoom_SnatchTreasure_BuyCount_ERR), number);
    }
  } else {
    said = {message};
  }
  if (login_ && message.Is(kMain, PROTO_ROOM_MAIN::SM_DATA_END)) {
    Messages all = Ordered();
    all.push_back(std::move(message));
    return all;
  }
  if (message.Is(PROTO_CMD_TYPE::CMD_TYPE_ROLE, PROTO_ROLE::SM_NO_ROLE)) {
    login_.reset();  // there is no data, but servers may end it
    said.push_back(MessageObject::New(kMain, PROTO_ROOM_MAIN::SM_DATA_END));
  }
  if (login_) {
    std::ranges::move(said, std::back_inserter(*login_));
    return {};
  }
  if (message.Is(kMain, PROTO_ROOM_MAIN::SM_DATA_BEGIN)) login_.emplace();
  return said;
}

// The areas in reverse, apart from what others are about, and from messages that need others before them.
inline SparseServer::Messages SparseServer::Ordered() {
  Messages all = std::move(*login_);
  login_.reset();
  std::ranges::stable_sort(all, std::greater(), [](const MessageObject& one) {
    return std::pair(one.CmdType == PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, one.CmdType);
  });
  for (const auto& [later, earlier] : proto::Orders()) {
    const auto is = [](const proto::CommandId& id, const MessageObject& one) { return one.Is(id.type, id.command); };
    const auto end = std::find_if(all.rbegin(), all.rend(), std::bind_front(is, earlier)).base();
    std::stable_partition(all.begin(), end, std::not_fn(std::bind_front(is, later)));
  }
  return all;
}

inline Bytes SparseServer::Encoded(const proto::Record& type, const void* record) {
  static std::vector<std::uint8_t> buffer(4 << 20);
  const proto::Encoded whole = proto::Encode(type, record, buffer);
  if (!whole.error.empty()) ReportException("SparseServer", Format("{0}: {1}", type.name, whole.error));
  return {whole.bytes.begin(), whole.bytes.end()};
}
inline Param SparseServer::Decoded(const proto::Record& type, ByteView bytes) {
  const auto record = proto::MakeRecord(type);
  proto::Decode(type, record.get(), bytes);
  return Param(record, &type);
}

template <class F> void SparseServer::ForEachField(ByteView bytes, F take) {
  while (!bytes.empty()) {
    const ByteView from = bytes;
    const std::uint64_t key = TakeNumber(bytes);
    switch (key & 7) {
      case 0: TakeNumber(bytes); break;
      case 5: Take(bytes, 4); break;
      default: Take(bytes, TakeNumber(bytes));
    }
    take(key, from.first(from.size() - bytes.size()));
  }
}

// Lists have no order that means anything, apart from those that players see as the server sends them.
inline bool SparseServer::HasOrder(std::string_view record) {
  return record.starts_with("PROTO_ACTIVITY.") || record.starts_with("PROTO_VIP.");
}

inline Bytes SparseServer::Backwards(const proto::Record& type, ByteView bytes) {
  std::map<std::uint64_t, std::vector<ByteView>> elements;  // by key
  ForEachField(bytes, [&](std::uint64_t key, ByteView whole) { elements[key].push_back(whole); });
  Bytes turned;
  ForEachField(bytes, [&](std::uint64_t key, ByteView whole) {
    const proto::Field* field = proto::FindField(type, std::uint32_t(key >> 3));
    const bool list = field && field->kind == proto::Kind::Record;
    Put(turned, list ? elements[key].back() : whole);
    elements[key].pop_back();
  });
  return turned;
}

// Lists with at least two elements are divided. Everything else stands in both, but what later parts may leave out.
inline std::array<Bytes, 2> SparseServer::Halves(const proto::Record& type, ByteView bytes) {
  std::map<std::uint64_t, int> counts, seen;  // by key
  ForEachField(bytes, [&](std::uint64_t key, ByteView) { ++counts[key]; });
  std::array<Bytes, 2> halves;
  ForEachField(bytes, [&](std::uint64_t key, ByteView whole) {
    const proto::Field* field = proto::FindField(type, std::uint32_t(key >> 3));
    const int count = counts[key];
    const bool second = count > 1 && seen[key]++ >= (count + 1) / 2;
    if (!second) Put(halves[0], whole);
    if (second || (count == 1 && !(field && field->marks & proto::kKept))) Put(halves[1], whole);
  });
  return halves;
}

inline Bytes SparseServer::Filter(const proto::Record& type, ByteView bytes, Way way) {
  Bytes filtered;
  while (!bytes.empty()) {
    const std::uint64_t key = TakeNumber(bytes);
    const proto::Field* field = proto::FindField(type, std::uint32_t(key >> 3));
    Bytes value;
    switch (key & 7) {
      case 0: {
        std::uint64_t number = TakeNumber(bytes);
        if (field && field->marks & proto::kEvent && number && !IsInTables(std::uint32_t(number)))
          number = way == Way::In ? number - kOtherEvents : number + kOtherEvents;
        PutNumber(value, number);
        break;
      }
      case 5: Put(value, Take(bytes, 4)); break;
      default: {
        ByteView block = Take(bytes, TakeNumber(bytes));
        Bytes inner;
        if (field && field->kind == proto::Kind::Record) {
          inner = Filter(*static_cast<const proto::Record*>(field->type), block, way);
          block = inner;
        }
        PutNumber(value, block.size());
        Put(value, block);
      }
    }
    if (field && field->marks & proto::kOwn) continue;
    if (field && field->marks & proto::kKept && !IsNews(*field, value, way)) continue;
    PutNumber(filtered, key);
    Put(filtered, value);
  }
  return filtered;
}

// Whether a field that stays the same in changes, or an element of such a list, has to be sent.
inline bool SparseServer::IsNews(const proto::Field& field, ByteView element, Way way) {
  if (way == Way::In || field.rule != proto::Rule::Repeated) return way != Way::Change;
  const std::string name = Format("{0} {1}", area_, field.name);
  if (way == Way::Out && renewed_.insert(name).second) known_[name].clear();
  // Records begin with their id, so the first field tells which one it is.
  Bytes id(element.begin(), element.end());
  if (field.kind == proto::Kind::Record) {
    ByteView rest = element;
    TakeNumber(rest);  // the length
    const ByteView from = rest;
    TakeNumber(rest);
    TakeNumber(rest);
    id.assign(from.begin(), from.begin() + std::ptrdiff_t(from.size() - rest.size()));
  }
  Bytes& last = known_[name][id];
  const Bytes now(element.begin(), element.end());
  return std::exchange(last, now) != now || way == Way::Out;
}
