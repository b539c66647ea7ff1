/*
 * Gives the lobby's server a message filter that swaps the record of a sent message for a longer
 * copy. The record is copied by encoding and decoding it, then each list of records directly in it
 * grows, with changed ids in the added elements. Lists inside those elements keep their length.
 * The protocol's tables describe the types, so nothing here names a single message.
 */
#pragma once

#include "core/event/MessageObject.h"
#include "localserver/Server.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/access.h"
#include "protocol/codec.h"
#include "protocol/tables.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string>
#include <utility>
#include <vector>

// Makes each list that the lobby's server sends five times as long, as that of a larger server may be:
//
//   rig.filter = LongLists::New;  // from the next login on
class LongLists {
public:
  static localserver::MessageFilter New() {
    return [](MessageObject message, bool sent) -> std::vector<MessageObject> {
      constexpr auto kTargets = PROTO_CMD_TYPE::CMD_TYPE_SHOOTING;  // each has its place on the board
      const proto::Command* row = sent && message.CmdType != kTargets
                                      ? proto::FindCommand(proto::Sender::Server, {message.CmdType, message.Cmd})
                                      : nullptr;
      // Messages that came in, and those without a known record, pass unchanged.
      if (const void* record = row && row->record ? message.Obj.Record(row->record) : nullptr)
        message.Obj = Param(Lengthened(*row->record, record), row->record);
      return {std::move(message)};
    };
  }

private:
  static constexpr int kTimes = 5;

  static std::shared_ptr<void> Lengthened(const proto::Record& type, const void* record) {
    const auto copy = Copy(type, record);
    for (const proto::Field& field : type.fields)
      if (field.rule == proto::Rule::Repeated && field.kind == proto::Kind::Record)
        Lengthen(field, static_cast<std::byte*>(copy.get()) + field.offset);
    return copy;
  }
  static std::shared_ptr<void> Copy(const proto::Record& type, const void* record) {
    const auto copy = proto::MakeRecord(type);
    CopyTo(type, record, copy.get());
    return copy;
  }
  static void CopyTo(const proto::Record& type, const void* record, void* to) {
    // Shared by all calls, so two copies must not be made at the same time.
    static std::vector<std::uint8_t> buffer(4 << 20);
    proto::Decode(type, to, proto::Encode(type, record, buffer).bytes);
  }

  // The new elements have other ids, which stand in the first field.
  static void Lengthen(const proto::Field& field, void* list) {
    const auto& type = *static_cast<const proto::Record*>(field.type);
    std::size_t count = 0;
    field.nested->first(list, count);
    // Copied before the list grows, because adding may move its elements and leave pointers into
    // it dangling.
    std::vector<std::shared_ptr<void>> elements;
    for (std::size_t i = 0; i < count; ++i)
      elements.push_back(
          Copy(type, static_cast<const std::byte*>(field.nested->first(list, count)) + i * field.nested->size));
    // Starts at 1 because the original elements are the first of the five rounds. With ids 1, 2, 3
    // the added ones get 4, 5, 6 in the first round and 13, 14, 15 in the last.
    for (int time = 1; time < kTimes; ++time)
      for (const auto& element : elements) {
        void* added = field.nested->add(list);
        CopyTo(type, element.get(), added);
        SetId({&type, added}, int(elements.size()) * time);
      }
  }
  // The record needs at least one field. An id of another kind than these three stays as it is.
  // Text gets the number appended: "ab" and 3 give "ab3".
  static void SetId(proto::AnyRecord record, int more) {
    const int number = record.type->fields[0].number;
    const proto::Value id = proto::GetValue(record, number);
    if (const auto* plain = std::get_if<std::uint32_t>(&id))
      proto::SetValue(record, *plain + std::uint32_t(more), number);
    if (const auto* large = std::get_if<std::uint64_t>(&id))
      proto::SetValue(record, *large + std::uint64_t(more), number);
    if (const auto* text = std::get_if<std::string_view>(&id))
      proto::SetValue(record, std::string(*text) + std::to_string(more), number);
  }
};
