#pragma once

#include "base/Format.h"
#include "base/Number.h"
#include "core/event/MessageObject.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/access.h"
#include "protocol/meanings.h"
#include "protocol/tables.h"
#include "tables/store.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

// Compares messages with what protocol/schema says of their fields: a date isn't a number of seconds, and the id of a
// row names one. Otherwise our game and our server could agree with each other, and differ from all others. The rigs
// check what the server sends and what the game requests; the marks are explained in protocol/README.md.
class Meanings {
public:
  // Each wrong field fails the test once.
  void Check(proto::Sender sender, const MessageObject& message) {
    if (sender == proto::Sender::Server) CheckOrder(message);
    const proto::Command* row = proto::FindCommand(sender, {message.CmdType, message.Cmd});
    void* record = row && row->record ? const_cast<void*>(message.Obj.Record(row->record)) : nullptr;
    if (record) Check({row->record, record}, row->name);
  }

  // All messages of the current game.
  static void CheckGame() {
    const auto meanings = std::make_shared<Meanings>();
    NetTap::Ins().sent += [=](SocketType, const MessageObject& one) { meanings->Check(proto::Sender::Client, one); };
    NetTap::Ins().received +=
        [=](SocketType, const MessageObject& one) { meanings->Check(proto::Sender::Server, one); };
  }

private:
  // Of the data that arrive after a login: a list that comes before the one that clears it is lost.
  void CheckOrder(const MessageObject& message) {
    using namespace PROTO_ROOM_MAIN;
    const proto::CommandId id{message.CmdType, message.Cmd};
    if (message.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SM_DATA_BEGIN)) came_.emplace();
    if (message.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SM_DATA_END)) came_.reset();
    if (!came_) return;
    came_->insert(id);
    for (const auto& [later, earlier] : proto::Orders())
      if (earlier == id && came_->contains(later))
        ADD_FAILURE() << Format("{0}/{1} came after {2}/{3}, which needs it (protocol/schema/commands.tsv)", id.type,
                                id.command, later.type, later.command);
  }

  struct Marked {  // fields of a record
    std::map<const proto::Field*, std::vector<const proto::Meaning*>> fields;
    std::vector<const proto::Field*> records;  // which contain some
  };

  static const Marked& MarkedIn(const proto::Record& type) {
    static std::map<const proto::Record*, Marked> known;
    const auto found = known.find(&type);
    if (found != known.end()) return found->second;
    Marked marked;
    for (const proto::Meaning& meaning : proto::Meanings())
      if (std::string_view(meaning.record) == type.name)
        marked.fields[proto::FindField(type, meaning.field)].push_back(&meaning);
    for (const proto::Field& field : type.fields) {
      if (field.kind != proto::Kind::Record) continue;
      const Marked& inner = MarkedIn(*static_cast<const proto::Record*>(field.type));
      if (!inner.fields.empty() || !inner.records.empty()) marked.records.push_back(&field);
    }
    return known[&type] = std::move(marked);
  }

  template <class F> static void ForEach(const proto::Value& value, F call) {
    if (const auto* list = std::get_if<proto::AnyList>(&value)) {
      for (std::size_t i = 0; i < list->size(); ++i) call((*list)[i]);
    } else if (value.index()) {
      call(value);
    }
  }

  static void Check(proto::AnyRecord record, const char* message) {
    const auto& [fields, records] = MarkedIn(*record.type);
    for (const auto& [field, meanings] : fields)
      ForEach(proto::GetValue(record, field->number), [&](const proto::Value& value) {
        const std::optional<double> number = NumberOf(value);
        // What is absent reads as 0.
        if (number == 0 && (field->rule == proto::Rule::Optional || field->marks & proto::kKept)) return;
        if (number && std::ranges::any_of(meanings, [&](const proto::Meaning* one) { return Holds(*one, *number); }))
          return;
        static std::set<const proto::Field*> reported;
        if (reported.insert(field).second)
          ADD_FAILURE() << Format("{0}: {1}.{2} is {3}, which isn't [{4}]: {5}", message, record.type->name,
                                  field->name, number ? WriteNumber(*number) : "no number", meanings[0]->mark,
                                  proto::Describe(record).substr(0, 500));
      });
    for (const proto::Field* field : records)
      ForEach(proto::GetValue(record, field->number),
              [&](const proto::Value& value) { Check(std::get<proto::AnyRecord>(value), message); });
  }

  static std::optional<double> NumberOf(const proto::Value& value) {
    return std::visit(
        [](const auto& one) -> std::optional<double> {
          using T = std::decay_t<decltype(one)>;
          if constexpr (std::is_arithmetic_v<T>) return double(one);
          if constexpr (std::is_same_v<T, std::string_view>) return one.empty() ? 0 : ReadNumber<double>(one);
          return {};
        },
        value);
  }

  static bool Holds(const proto::Meaning& meaning, double number) {
    if (!*meaning.table) return number >= double(meaning.lowest) && number <= double(meaning.highest);
    const RowClass* table = FindRowClass(meaning.table);
    TableSet* tables = TableSet::Game();
    if (!table || !tables) return true;
    if (!*meaning.column && tables->GetMetaData(*table, std::int64_t(number))) return true;
    const auto rows = tables->GetMetaDataMap(*table);
    if (rows.empty() || !*meaning.column) return rows.empty();  // a test can have just some of the tables
    static std::map<std::pair<TableSet*, const proto::Meaning*>, std::set<std::int32_t>> columns;
    auto& column = columns[{tables, &meaning}];
    if (column.empty())
      for (const RowPointer& row : rows) column.insert(row->GetIntProperty(meaning.column));
    return column.contains(std::int32_t(std::int64_t(number)));
  }

  std::optional<std::set<proto::CommandId>> came_;  // since the data of the login began, until they are complete
};
