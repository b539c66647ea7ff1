#include "tools/attacks/cheats/Changes.h"

#include "base/Format.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/access.h"
#include "tools/attacks/FieldNames.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

using localserver::Battle, localserver::Place, localserver::Seat;
using proto::AnyList, proto::AnyRecord, proto::Field, proto::Kind, proto::Record, proto::Rule, proto::Value;
using Said = Recording::Said;
using Script = Recording::Script;

namespace {

// ---- fields by their path from the message

using Path = std::vector<const Field*>;

const Record* Within(const Field& field) {
  return field.kind == Kind::Record ? static_cast<const Record*>(field.type) : nullptr;
}
bool IsPlace(const Record& type) { return type.fields.size() == 3 && std::string_view("x") == type.fields[0].name; }

void Collect(const Record& type, Path& path, std::vector<Path>& all) {
  for (const Field& field : type.fields) {
    path.push_back(&field);
    const Record* within = Within(field);
    const bool many = field.rule == Rule::Repeated, isPlace = within && IsPlace(*within);
    if (within && !isPlace)
      Collect(*within, path, all);
    else if (!many && (isPlace || field.kind <= Kind::Text))
      all.push_back(path);
    path.pop_back();
  }
}
// All fields with a number, a text or a place, also those of the records within.
std::vector<Path> FieldsOf(const proto::Command& command) {
  std::vector<Path> all;
  Path path;
  if (command.record) Collect(*command.record, path, all);
  return all;
}

// Calls `work` with each record that has the last field of the path, and that field.
template <class F> void Each(AnyRecord record, std::span<const Field* const> path, const F& work) {
  if (path.size() == 1) return work(record, *path[0]);
  const Value value = proto::GetValue(record, path[0]->number);
  if (const auto* within = std::get_if<AnyRecord>(&value)) return Each(*within, path.subspan(1), work);
  if (const auto* list = std::get_if<AnyList>(&value))
    for (std::size_t i = 0; i < list->size(); ++i) Each(std::get<AnyRecord>((*list)[i]), path.subspan(1), work);
}

double NumberIn(AnyRecord record, const Field& field) {
  return std::visit(
      []<class T>(const T& value) -> double {
        if constexpr (std::is_arithmetic_v<T>) return double(value);
        return 0;
      },
      proto::GetValue(record, field.number));
}

void SetNumber(AnyRecord record, const Field& field, double number) {
  const auto whole = std::int64_t(std::clamp(number, -9e18, 9e18));
  switch (field.kind) {
    case Kind::Uint32: return SetValue(record, std::uint32_t(whole), field.number);
    case Kind::Int32: return SetValue(record, std::int32_t(whole), field.number);
    case Kind::Uint64: return SetValue(record, std::uint64_t(whole), field.number);
    case Kind::Int64: return SetValue(record, whole, field.number);
    case Kind::Bool: return SetValue(record, whole != 0, field.number);
    case Kind::Float: return SetValue(record, float(number), field.number);
    case Kind::Enum: {
      const auto value = std::int32_t(whole);
      std::memcpy(proto::PlaceOf(record, field.number, Kind::Enum, nullptr), &value, sizeof value);
      return;
    }
    case Kind::Text: return SetValue(record, std::to_string(whole), field.number);
    case Kind::Bytes:
    case Kind::Record: return;
  }
}

Place PlaceIn(AnyRecord record) {
  const auto& xyz = record.type->fields;
  return {float(NumberIn(record, xyz[0])), float(NumberIn(record, xyz[1])), float(NumberIn(record, xyz[2]))};
}
void SetPlace(AnyRecord record, const Place& place) {
  const auto& xyz = record.type->fields;
  SetNumber(record, xyz[0], place.x);
  SetNumber(record, xyz[1], place.y);
  SetNumber(record, xyz[2], place.z);
}

MessageObject NewMessage(const proto::Command& command, std::span<const std::uint8_t> body) {
  std::shared_ptr<void> record = command.record ? SerializeUtil::Deserialize(*command.record, body) : nullptr;
  return MessageObject::New(command.type, command.command, Param(std::move(record), command.record));
}
AnyRecord RecordOf(const MessageObject& message, const proto::Command& command) {
  return {command.record, const_cast<void*>(message.Obj.Record(command.record))};
}
// The original may be said again.
MessageObject Copy(const MessageObject& message, const proto::Command& command) {
  constexpr std::size_t kHead = 4;
  const auto package = NetProtocolManager::SerializeMessageObject(message);
  return NewMessage(command, std::span<const std::uint8_t>(package).subspan(std::min(kHead, package.size())));
}

// ---- other values

// Returns what is reported instead. `first`: the value in the first message of this kind.
using OtherNumber = std::function<double(double value, double first)>;
using OtherPlace = std::function<Place(const Place& at, const Place& first, int step)>;

std::vector<std::pair<std::string, OtherNumber>> OtherNumbers(const Recording& fight, const Field& field) {
  using Row = std::pair<std::string, OtherNumber>;
  const auto to = [](std::string name, double value) {
    return Row(std::move(name), [value](auto...) { return value; });
  };
  const auto more = [](std::string name, double by) {
    return Row(std::move(name), [by](double value, double) { return value + by; });
  };
  const auto times = [](std::string name, double factor) {
    return Row(std::move(name), [factor](double value, double) { return value * factor; });
  };
  const auto faster = [](std::string name, double factor) {
    return Row(std::move(name), [factor](double value, double first) { return first + (value - first) * factor; });
  };
  if (field.kind == Kind::Bool) return {Row("the opposite", [](double value, double) { return value == 0; })};
  if (field.kind == Kind::Enum) {
    std::vector<Row> all;
    for (const proto::EnumValue& value : static_cast<const proto::Enum*>(field.type)->values)
      all.push_back(to(value.name, value.number));
    return all;
  }
  switch (MeaningOf(field.name)) {
    case Meaning::Vehicle: {
      std::vector<Row> all;
      for (std::size_t id = 1; id <= fight.plan.seats.size(); ++id)
        all.push_back(to("vehicle " + std::to_string(id), double(id)));
      return all;
    }
    case Meaning::Turn:
    case Meaning::Frame:
      return {more("0.5 s older", -10), more("1.9 s older", -38), more("9 s older", -180), more("0.3 s newer", 6)};
    case Meaning::Milliseconds:
      return {more("1 s older", -1000), more("1 s newer", 1000), faster("a clock that is 25 % faster", 1.25),
              faster("a clock that is 25 % slower", 0.75), to("always the same", 1)};
    case Meaning::Serial: return {more("another one", 1000), to("always the same", 1)};
    case Meaning::Trap:
    case Meaning::Weapon:
    case Meaning::Ability: return {more("the next one", 1), more("the one before", -1), to("0", 0)};
    case Meaning::Amount: break;
  }
  return {to("0", 0),
          more("1 more", 1),
          times("10 % more", 1.1),
          times("twice as much", 2),
          times("1000 times as much", 1000),
          times("negative", -1)};
}

std::vector<std::pair<std::string, OtherPlace>> OtherPlaces(const Recording& fight) {
  const auto moved = [](float x, float y) -> OtherPlace {
    return [x, y](const Place& at, const Place&, int) { return Place{at.x + x, at.y + y, at.z}; };
  };
  const auto further = [](float factor) -> OtherPlace {
    return [factor](const Place& at, const Place& first, int) {
      return Place{first.x + (at.x - first.x) * factor, at.y, first.z + (at.z - first.z) * factor};
    };
  };
  return {{"an enemy's", [&fight](auto&, auto&, int step) { return fight.PlaceOf(Recording::kEnemy, step); }},
          {"15 % further", further(1.15f)},
          {"twice as far", further(2)},
          {"12 m beside", moved(12, 0)},
          {"60 m beside", moved(60, 0)},
          {"6 m higher", moved(0, 6)},
          {"40 m higher", moved(0, 40)}};
}

bool IsLiars(const Said& said, const proto::Command& command) {
  return said.from == Recording::kLiar && said.message.Is(command.type, command.command);
}

// Calls `work` with a record and field of each of these messages, which it may change.
template <class F> Script With(const Recording& fight, const proto::Command& command, const Path& path, F work) {
  Script script = fight.said;
  for (Said& said : script) {
    if (!IsLiars(said, command) || !said.message.Obj) continue;
    said.message = Copy(said.message, command);
    Each(RecordOf(said.message, command), path,
         [&](AnyRecord record, const Field& field) { work(record, field, said.step); });
  }
  return script;
}

Script WithNumber(const Recording& fight, const proto::Command& command, const Path& path, const OtherNumber& other) {
  return With(fight, command, path, [&, first = std::optional<double>()](auto record, auto& field, int) mutable {
    const double value = NumberIn(record, field);
    if (!first) first = value;
    SetNumber(record, field, other(value, *first));
  });
}

Script WithPlace(const Recording& fight, const proto::Command& command, const Path& path, const OtherPlace& other) {
  return With(fight, command, path, [&, first = std::optional<Place>()](auto record, auto& field, int step) mutable {
    const Value value = proto::GetValue(record, field.number);
    const auto* at = std::get_if<AnyRecord>(&value);
    if (!at) return;
    const Place place = PlaceIn(*at);
    if (!first) first = place;
    SetPlace(*at, other(place, *first, step));
  });
}

// Each text comes with an earlier message: the names of places that the game reaches later, for example.
Script WithLaterText(const Recording& fight, const proto::Command& command, const Path& path, std::size_t ahead) {
  std::vector<std::string> texts;
  const auto each = [&](auto work) {
    return With(fight, command, path,
                [work](AnyRecord record, const Field& field, int) mutable { work(record, field); });
  };
  each([&](AnyRecord record, const Field& field) {
    const Value value = proto::GetValue(record, field.number);
    const auto* text = std::get_if<std::string_view>(&value);
    texts.emplace_back(text ? *text : "");
  });
  return each([&, n = std::size_t(0)](AnyRecord record, const Field& field) mutable {
    SetValue(record, texts[std::min(n++ + ahead, texts.size() - 1)], field.number);
  });
}

// ---- another order

// The same message as if it was said some steps later. `again`: in addition to the original, so with new numbers.
MessageObject Later(const Said& said, const proto::Command& command, int steps, bool again) {
  if (!said.message.Obj) return said.message;
  constexpr int kMilliseconds = int(Recording::kStep * 1000);
  MessageObject later = Copy(said.message, command);
  for (const Path& path : FieldsOf(command))
    Each(RecordOf(later, command), path, [steps, again](AnyRecord record, const Field& field) {
      if (field.kind >= Kind::Text) return;
      const Meaning meaning = MeaningOf(field.name);
      const int more = meaning == Meaning::Frame             ? steps
                       : meaning == Meaning::Turn            ? steps / Battle::kFramesPerTurn
                       : meaning == Meaning::Milliseconds    ? steps * kMilliseconds
                       : meaning == Meaning::Serial && again ? steps * 1000
                                                             : 0;
      if (more) SetNumber(record, field, NumberIn(record, field) + more);
    });
  return later;
}

// Adds what arrives instead of the nth of these messages. `next`: the step of the one after it.
using Order = void (*)(Script& script, const Said& said, const proto::Command& command, int n, int next);

template <int kEvery, int kAtOnce>
void Repeat(Script& script, const Said& said, const proto::Command& command, int, int next) {
  constexpr int kLongest = 100;  // steps
  script.push_back(said);
  for (int step = said.step + kEvery; step < std::min(next, said.step + kLongest); step += kEvery)
    for (int i = 0; i < kAtOnce; ++i) script.push_back({step, said.from, Later(said, command, step - said.step, true)});
}

constexpr std::pair<const char*, Order> kOrders[] = {
    {"never", [](Script&, const Said&, const proto::Command&, int, int) {}},
    {"only each other one",
     [](Script& script, const Said& said, const proto::Command&, int n, int) {
       if (n % 2 == 0) script.push_back(said);
     }},
    {"three times",
     [](Script& script, const Said& said, const proto::Command&, int, int) { script.insert(script.end(), 3, said); }},
    {"1 s late", [](Script& script, const Said& said, const proto::Command&, int,
                    int) { script.push_back({said.step + 20, said.from, said.message}); }},
    {"again 4 times a second", Repeat<5, 1>},
    {"again 140 times a second", Repeat<1, 7>}};

Script InOrder(const Recording& fight, const proto::Command& command, Order order) {
  Script script;
  const auto fits = [&](const Said& said) { return said.step > fight.begin && IsLiars(said, command); };
  int n = 0;
  for (auto said = fight.said.begin(); said != fight.said.end(); ++said) {
    if (!fits(*said)) {
      script.push_back(*said);
      continue;
    }
    const auto next = std::find_if(said + 1, fight.said.end(), fits);
    order(script, *said, command, n++, next == fight.said.end() ? fight.end : next->step);
  }
  std::ranges::stable_sort(script, {}, &Said::step);
  return script;
}

// ---- inventions

constexpr Invention kInventions[] = {{"about itself", 1, 2, 1},
                                     {"about itself, with much of everything", 1, 2, 1000},
                                     {"about an enemy", 2, 1, 10},
                                     {"about a team-mate", 3, 2, 10},
                                     {"about an enemy without a player", 4, 1, 10}};

// Whether a field is about the target, by its name.
bool IsAimed(const Field& field) {
  constexpr std::string_view kStarts[] = {"Hit", "hit", "other", "target", "Dest"};
  return std::ranges::any_of(kStarts, [&](auto start) { return std::string_view(field.name).starts_with(start); });
}

void Fill(AnyRecord record, const Invention& invention, Battle& battle, int step) {
  const Seat &about = *battle.Find(invention.about), &other = *battle.Find(invention.other);
  Place beside = about.place;
  beside.x += invention.beside;
  const auto number = [&](const Field& field) -> double {
    const auto first = [](const auto& list, auto member) { return list.empty() ? 1 : double(list.front().*member); };
    switch (MeaningOf(field.name)) {
      case Meaning::Vehicle: return IsAimed(field) ? other.id : about.id;
      case Meaning::Turn: return battle.Frame() / Battle::kFramesPerTurn;
      case Meaning::Frame: return battle.Frame();
      case Meaning::Milliseconds: return battle.Frame() * Battle::kFrameMs;
      case Meaning::Serial: return step;
      case Meaning::Trap: return battle.Traps().empty() ? 1 : battle.Traps().rbegin()->first;
      case Meaning::Weapon: return first(about.vehicle.weapons, &PROTO_ARENA_LOGIC::TWEAPON_INFO::index);
      case Meaning::Ability: return first(about.vehicle.skills, &PROTO_ARENA_LOGIC::TSkill::instID);
      case Meaning::Amount: break;
    }
    return invention.amount;
  };
  for (const Field& field : record.type->fields) {
    if (const Record* within = Within(field)) {
      const AnyRecord inner{within, field.nested->add(static_cast<char*>(record.data) + field.offset)};
      if (IsPlace(*within))
        SetPlace(inner, IsAimed(field) ? other.place : beside);
      else
        Fill(inner, invention, battle, step);
    } else if (field.kind == Kind::Enum) {
      SetNumber(record, field, static_cast<const proto::Enum*>(field.type)->values.front().number);
    } else {
      SetNumber(record, field, number(field));
    }
  }
}

}  // namespace

std::vector<const proto::Command*> BattleCommands() {
  std::vector<const proto::Command*> all;
  for (const proto::Area* area : proto::Areas())
    for (const proto::Command& command : area->commands)
      if (command.sender == proto::Sender::Client && (command.type == PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC ||
                                                      command.type == PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION))
        all.push_back(&command);
  return all;
}

bool NamesVehicle(const proto::Command& command) {
  return std::ranges::any_of(FieldsOf(command), [](const Path& path) {
    return MeaningOf(path.back()->name) == Meaning::Vehicle &&
           std::ranges::none_of(path, IsAimed, [](auto* field) -> auto& { return *field; });
  });
}

MessageObject Invent(const proto::Command& command, const Invention& invention, Battle& battle, int step) {
  MessageObject message = NewMessage(command, {});
  if (command.record) Fill(RecordOf(message, command), invention, battle, step);
  return message;
}

std::vector<Change> ChangesOf(const Recording& fight, const proto::Command& command) {
  std::vector<Change> all;
  for (const auto& [name, order] : kOrders)
    all.push_back(
        {Format("{0}: {1}", command.name, name), [&fight, &command, order] { return InOrder(fight, command, order); }});
  for (const Path& path : FieldsOf(command)) {
    std::string field = command.name;
    for (const Field* part : path) field += std::string(".") + part->name;
    const auto add = [&](const std::string& what, auto make, auto... with) {
      all.push_back({field + ": " + what,
                     [&fight, &command, path, make, with...] { return make(fight, command, path, with...); }});
    };
    if (Within(*path.back()))
      for (const auto& [name, other] : OtherPlaces(fight)) add(name, WithPlace, other);
    else if (path.back()->kind == Kind::Text)
      for (const std::size_t ahead : {1, 3}) add(Format("{0} ahead", ahead), WithLaterText, ahead);
    else
      for (const auto& [name, other] : OtherNumbers(fight, *path.back())) add(name, WithNumber, other);
  }
  return all;
}

Change FasterGame(const Recording& fight) {
  return {"a game that runs 20 % faster", [&fight] {
            Script script = fight.said;
            for (Said& said : script) {
              const auto* command = proto::FindCommand(proto::Sender::Client, {said.message.CmdType, said.message.Cmd});
              if (said.from != Recording::kLiar || said.step <= fight.begin || !command) continue;
              const int sooner = (said.step - fight.begin) / 6;
              said.message = Later(said, *command, -sooner, false);
              said.step -= sooner;
            }
            std::ranges::stable_sort(script, {}, &Said::step);
            return script;
          }};
}

std::vector<Change> InventionsOf(const Recording& fight, const proto::Command& command) {
  std::vector<Change> all;
  for (const Invention& invention : kInventions) {
    if (!command.record && &invention != kInventions) break;
    if (invention.about > fight.plan.seats.size()) continue;
    all.push_back({.name = Format("{0}: invented, {1}", command.name, invention.name),
                   .script = [&fight] { return fight.said; },
                   .more = [&command, invention](Battle& battle, int step) -> std::vector<MessageObject> {
                     constexpr int kOften = 10;  // steps
                     if (step % kOften) return {};
                     return {Invent(command, invention, battle, step)};
                   }});
  }
  return all;
}
