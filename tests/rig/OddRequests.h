#pragma once

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/social/InviteCode.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/access.h"
#include "protocol/tables.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <fstream>
#include <functional>
#include <iterator>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Random requests of modified clients to the lobby. Half of them can be granted: they refer to things that the player
// owns, or that exist. The others contain IDs of other players, duplicates, huge lists, and invalid numbers and texts.
//
//   OddRequests odd(world, 7);
//   odd.Prepare(player);  // gives them some of everything
//   while (!odd.NeverGranted().empty())
//     if (auto request = odd.Next(player.role)) odd.Try(player.role, *request);
//
// A new request: tests/localserver/lobby/OddRequests_test.cpp fails for requests that were never granted. Usually they
// need a line in the file of their protocol area, tests/rig/requests/PROTO_….txt, which says where valid values of a
// field come from:
//
//   vehicle_buy.vehiclestdid Q SELECT key FROM StdVehicle WHERE have_type = 3
//
// The first matching line counts, then those of any.txt. A field is matched by a part of its name in lower case ("=" in
// front: the whole name; "*": any), or by its record's and its own name (in a nested record "rank_up/titem.itemid").
// Sources: T the keys of a table, N these numbers, R players, C their invitation codes, Q a query, in which "?" is the
// player and "{shop_id}" the value of that earlier field. Queries can also read tables such as StdShopCommonItem.
//
// "optional CM_COMMAND: why" is a request that these players can't be granted, or only with luck. "rare CM_COMMAND"
// makes others impossible: it disbands a guild, dismantles a vehicle, or claims all rewards at once. It is sent rarely,
// and needn't be granted. before.txt lists what players have before they send anything.
//
// The game's buttons wait for the answers that protocol/schema/commands.tsv lists, so a granted request must get one of
// them. "silent CM_COMMAND: why" is one that these players get no answer to.
//
// A request that gives goods and takes none is a claim: its line says what happens to players who are too late for it,
// because a day, an event, a membership or another player's account has ended:
//
//   late CM_REWARD: mail                    the goods come by mail
//   late CM_REWARD: stays                   they can be claimed at any time
//   late CM_REWARD: never, since it only …  nobody can lose anything
//
// What costs something has a line as well, and what needs a rank, or a post in the guild. Then
// tests/localserver/lobby/AllRequests_test.cpp fails if the server grants it for nothing, or to a beginner:
//
//   price CM_BUY
//   price CM_DRAW: the first one each day is free
//   both CM_REMOULD                         takes the old thing, such as a weapon, and a price
//   again CM_DRAW                           as often as one has money; all else has a limit, or a highest level
//   rank CM_DRAW CM_BUY
//   post CM_SET_NAME
//
// tests/localserver/activities/Borders_test.cpp tries all claims of the first two kinds. Random prizes have their own
// test, which the line names: "mail, see economy/Draws_test.cpp".
class OddRequests {
public:
  using Outcome = localserver::Lobby::Outcome;
  using Command = localserver::Lobby::Command;
  using Flow = std::map<std::string, std::int64_t>;

  // What has happened to each kind of request. Several worlds can share it: what one request has made impossible can be
  // granted in the next.
  struct Seen {
    struct Refusals {
      std::map<std::uint32_t, int> codes;  // how often, by error number
      std::string last;                    // the last of these requests
    };
    std::set<const proto::Command*> granted, claims, answered;
    std::map<const proto::Command*, std::string> unanswered;  // what came instead
    std::map<const proto::Command*, Refusals> refused;        // requests that weren't granted yet
  };

  OddRequests(localserver::World& world, std::uint32_t seed, std::shared_ptr<Seen> seen = std::make_shared<Seen>())
      : world_(world), random_(seed), seen_(std::move(seen)) {
    using namespace PROTO_CMD_TYPE;
    world.db.Execute("CREATE TEMP TABLE field (name PRIMARY KEY, value)");
    for (const proto::Area* area : proto::Areas()) {
      ReadArea(area->name);
      for (const proto::Command& row : area->commands)
        if (row.sender == proto::Sender::Client && row.type > CMD_TYPE_ROOM_MAIN && row.type < CMD_TYPE_ARENA_MAIN &&
            row.type != CMD_TYPE_GM && world.lobby.Handles({row.type, row.command})) {
          rows_.push_back(&row);
          areas_[&row] = area->name;
        }
    }
    ReadArea(kAnyArea);
    WatchGoods();
  }

  // The claims that players can be late for, by the lines that say "mail" or "stays".
  static std::map<Command, std::string> LateClaims() {
    std::map<Command, std::string> claims;
    for (const proto::Area* area : proto::Areas())
      for (const auto& [name, end] : LateLines(area->name))
        for (const proto::Command& row : area->commands)
          if (row.name == name && row.sender == proto::Sender::Client && end.find(',') == end.npos)
            claims[{row.type, row.command}] = Format("{0}/{1}", area->name, name);
    return claims;
  }

  // The requests with a line of this kind, such as "price", and the reasons after their colons.
  static std::map<std::string, std::string> Lines(std::string_view kind) {
    std::map<std::string, std::string> lines;
    for (const proto::Area* area : proto::Areas())
      for (const std::string& line : LinesOf(area->name))
        if (const std::size_t space = line.find(' '); line.substr(0, space) == kind) {
          const std::size_t colon = std::min(line.find(": "), line.size());
          ForEachPart(std::string_view(line).substr(space + 1, colon - space - 1), " ", [&](std::string_view request) {
            lines[Format("{0}/{1}", area->name, request)] = colon < line.size() ? line.substr(colon + 2) : "";
          });
        }
    return lines;
  }

  // Gives the player the highest rank, money, some of everything, and what before.txt lists.
  void Prepare(const localserver::Player& player) {
    localserver::Lobby& lobby = world_.lobby;
    lobby.Do("a rank", [&] { player.SetLevel(std::max<std::uint32_t>(player.Level(), 60)); });
    for (const StdItem& item : GetMetaDataMap<StdItem>()) {
      const std::uint32_t money = CurrencyOf(&item);
      const bool becomes = lobby.BecomesAtOnce(&item);
      const bool vehicle = becomes && item.item_to_param1 == PROTO_ITEMPACK::ItemType_Vehicle,
                 paint = becomes && item.item_to_param1 == PROTO_ITEMPACK::ItemType_Painting;
      // requests buy some of these
      if (money == PROTO_ITEMPACK::CurrencyType_Exp || vehicle || (paint && item.id % 2)) continue;
      lobby.Do("goods", [&] { player.Give({item.id, money ? 9'000'000 : becomes ? 5 : 400}); });
    }
    for (const std::string& text : before_) {
      std::string_view line = text;
      if (line.starts_with("odd ") && player.role % 2 == 0) continue;
      if (line.starts_with("odd ")) line.remove_prefix(4);
      if (line.starts_with("once ")) {
        if (!once_.insert(line).second) continue;
        line.remove_prefix(5);
      }
      LoadTables(line);  // outside of the transaction, which would undo it on failure
      if (line.starts_with('@'))
        Cheat(player, line.substr(1));
      else
        lobby.Do(line, [&] { world_.db.Run(std::string(line), player.role); });
    }
  }

  // Empty if the request can't be sent. With `fights` false, no battles are requested, which would block other requests
  // until they end.
  std::optional<MessageObject> Next(localserver::RoleId who, bool fights = true) {
    using namespace PROTO_CMD_TYPE;
    const proto::Command& row = *Choose();
    if (!fights && (row.type == CMD_TYPE_MATCH || row.type == CMD_TYPE_SOCIAL_TEAM)) return std::nullopt;
    return Make(row, who, Below(2) != 0);
  }
  // A request with this command, and valid values.
  std::optional<MessageObject> NextOf(Command command, localserver::RoleId who) {
    return Make(RowOf(command), who, true);
  }
  // The same, but with other texts: `change` gets a valid one.
  using Text = std::function<std::string(const std::string& valid)>;
  std::optional<MessageObject> NextOf(Command command, localserver::RoleId who, Text change) {
    return Make(RowOf(command), who, true, std::move(change));
  }
  // Whether it ends what other requests need, such as a guild.
  bool IsRare(Command command) const { return Is(RowOf(command), rare_); }

  // Every request that the server handles.
  std::vector<Command> Commands() const {
    std::vector<Command> all;
    for (const proto::Command* row : rows_) all.emplace_back(row->type, row->command);
    return all;
  }

  // All valid requests with this command: one for each combination of its fields' values, up to `most`.
  std::vector<MessageObject> All(localserver::RoleId who, Command command, std::size_t most = 100'000) {
    const auto row = std::ranges::find_if(
        rows_, [&](const proto::Command* one) { return Command(one->type, one->command) == command; });
    if (row == rows_.end()) return {};
    if (!(*row)->record) return {MessageObject::New((*row)->type, (*row)->command)};
    who_ = who;
    area_ = areas_.at(*row);
    request_ = NameOf(*(*row)->record);
    fields_.clear();
    oddness_ = 0;
    std::vector<MessageObject> all;
    left_ = most;
    Combine(*(*row)->record, 0, "", [&](const std::string& bytes) {
      if (left_) --left_;
      const std::vector<std::uint8_t> body(bytes.begin(), bytes.end());
      if (auto request = NetProtocolManager::DeserializeMessageObject((*row)->type, (*row)->command, body,
                                                                      NetProtocolManager::Sender::Client))
        all.push_back(std::move(*request));
    });
    return all;
  }

  // Lets the server handle the request, as if it had just arrived.
  Outcome Try(localserver::RoleId who, const MessageObject& request) {
    world_.db.Run("DELETE FROM temp.flow");
    const Outcome outcome = world_.lobby.Serve(who, request);
    const proto::Command* row = RowOf(request);
    if (outcome.granted) {
      seen_->granted.insert(row);
      if (OnlyGave(who)) seen_->claims.insert(row);
    } else if (!seen_->granted.contains(row)) {
      Seen::Refusals& refusals = seen_->refused[row];
      ++refusals.codes[outcome.refusal];
      if (row->record)
        refusals.last = proto::Describe({row->record, const_cast<void*>(request.Obj.Record(row->record))});
    }
    return outcome;
  }

  // The same, and then undoes it. `more` can do something with the result before that, and add to the flow. `first` is
  // a statement that changes the player before the request.
  Outcome Probe(localserver::RoleId who, const MessageObject& request, Flow& flow,
                const std::function<void(Flow& flow)>& more = {}, const std::string& first = {}) {
    Outcome outcome;
    world_.lobby.Do("a probe", [&] {
      world_.db.Execute("SAVEPOINT probe");
      if (!first.empty()) world_.db.Run(first, who);
      world_.lobby.Random.seed(1);
      outcome = Try(who, request);
      flow = FlowOf(who);
      if (more && outcome.granted) more(flow);
      world_.db.Execute("ROLLBACK TO probe; RELEASE probe");
    });
    return outcome;
  }
  // Names the price, as the game does: what the request takes in all.
  void NamePrice(MessageObject& request, const Flow& flow) const {
    const proto::Command* row = RowOf(request);
    if (!row->record) return;
    const auto field = std::ranges::find(row->record->fields, std::string_view("price"),
                                         [](const proto::Field& one) { return std::string_view(one.name); });
    if (field == row->record->fields.end()) return;
    std::int64_t price = 0;
    for (const auto& [what, amount] : flow) price -= std::min<std::int64_t>(amount, 0);
    proto::SetValue({row->record, const_cast<void*>(request.Obj.Record(row->record))}, std::uint32_t(price),
                    field->number);
  }
  static std::string Describe(const MessageObject& message, proto::Sender sender) {
    const proto::Command* row = proto::FindCommand(sender, {message.CmdType, message.Cmd});
    if (!row || !row->record) return "";
    return proto::Describe({row->record, const_cast<void*>(message.Obj.Record(row->record))});
  }
  // What the player has gained since the last request began, and lost (negative), by kind: "item 1001", "currency 2".
  Flow FlowOf(localserver::RoleId who) const {
    Flow flow;
    for (const auto& [what, sum] : world_.db.Rows<std::string, std::int64_t>(
             "SELECT what, SUM(amount) FROM temp.flow WHERE role = ? GROUP BY what", who))
      if (sum) flow[what] = sum;
    return flow;
  }

  // Whether all requests have been granted and answered, except for those that can't be.
  bool KnowsAll() const {
    return seen_->granted.size() + optional_.size() + rare_.size() >= rows_.size() && NeverGranted().empty() &&
           NeverAnswered().empty();
  }
  // "17/CM_VEHICLE_BREAK: refused, mostly with 1083 (212 times), at last {VehicleStdID=0}"
  std::vector<std::string> NeverGranted() const {
    std::vector<std::string> never;
    for (const proto::Command* row : rows_) {
      if (seen_->granted.contains(row) || Is(*row, optional_) || Is(*row, rare_)) continue;
      std::string& line = never.emplace_back(NameOf(*row));
      const auto refused = seen_->refused.find(row);
      if (refused == seen_->refused.end()) continue;
      const auto& [codes, last] = refused->second;
      const auto most = std::ranges::max_element(codes, {}, [](const auto& one) { return one.second; });
      line +=
          Format(": refused, mostly with {0} ({1} times), at last {2}", most->first, most->second, last.substr(0, 200));
    }
    return never;
  }
  // Whether a request of this kind has yet to be answered.
  bool AwaitsAnswer(const MessageObject& request) const {
    const proto::Command* row = RowOf(request);
    return !row->answers.empty() && !seen_->answered.contains(row) && !Is(*row, silent_);
  }
  // What the player has received after the request was granted.
  void SeeAnswers(const MessageObject& request, const std::vector<MessageObject>& received) {
    const proto::Command* row = RowOf(request);
    std::string& others = seen_->unanswered[row];
    others.clear();
    for (const MessageObject& one : received) {
      if (std::ranges::count(row->answers, proto::CommandId{one.CmdType, one.Cmd})) seen_->answered.insert(row);
      others += Format(" {0}/{1}", one.CmdType, one.Cmd);
    }
  }
  // "53/CM_TASK_BATTLEPASS_ONEKEY, but there came 53/4 53/2"
  std::vector<std::string> NeverAnswered() const {
    std::vector<std::string> never;
    for (const auto& [row, others] : seen_->unanswered)
      if (!seen_->answered.contains(row)) never.push_back(NameOf(*row) + ", but there came" + others);
    return never;
  }
  // The claims without a line that says what happens to players who are too late: "PROTO_VIP/CM_GET_DAY_AWARD".
  std::vector<std::string> OpenClaims() const {
    std::vector<std::string> open;
    for (const proto::Command* row : seen_->claims)
      if (!LateLines(areas_.at(row)).contains(row->name)) open.push_back(areas_.at(row) + "/" + row->name);
    return open;
  }
  std::string NameOf(const MessageObject& request) const { return NameOf(*RowOf(request)); }  // "17/CM_VEHICLE_BREAK"
  // As the lines of the file name it: "PROTO_SHOP/CM_BUY".
  std::string LineOf(const MessageObject& request) const {
    const proto::Command* row = RowOf(request);
    return areas_.at(row) + "/" + row->name;
  }
  std::size_t Below(std::size_t end) { return random_() % end; }
  void Seed(std::uint32_t seed) { random_.seed(seed); }

private:
  std::optional<MessageObject> Make(const proto::Command& row, localserver::RoleId who, bool sensible,
                                    Text change = {}) {
    who_ = who;
    area_ = areas_.at(&row);
    request_ = row.record ? NameOf(*row.record) : "";
    fields_.clear();
    text_ = std::move(change);
    if (!sensible && Below(4) == 0) text_ = [](const std::string&) { return std::string(5000, 'x'); };
    oddness_ = sensible || text_ ? 0 : 3 + Below(30);
    longest_ = sensible ? 1 : Below(20) ? 3 : 4000;
    std::string bytes;
    if (row.record) Write(*row.record, bytes);
    if (bytes.size() >= 60'000) return std::nullopt;
    const std::vector<std::uint8_t> body(bytes.begin(), bytes.end());
    auto request = !row.record ? std::optional(MessageObject::New(row.type, row.command))
                               : NetProtocolManager::DeserializeMessageObject(row.type, row.command, body,
                                                                              NetProtocolManager::Sender::Client);
    return request && NetProtocolManager::SerializeMessageObject(*request).size() ? request : std::nullopt;
  }

  static constexpr char kAnyArea[] = "any";
  static constexpr std::size_t kSmallNumbers = 12;  // fields without a source get a number below it

  // Lines of tests/rig/requests/NAME.txt without comments; none if there is no such file.
  static std::vector<std::string> LinesOf(const std::string& name) {
    std::ifstream file("tests/rig/requests/" + name + ".txt");
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);)
      if (!line.empty() && line[0] != '#') lines.push_back(line);
    return lines;
  }

  // What the area's file says about its claims, by the names of the requests.
  static std::map<std::string, std::string, std::less<>> LateLines(const std::string& area) {
    constexpr std::string_view kLate = "late ";
    std::map<std::string, std::string, std::less<>> ends;
    for (const std::string& line : LinesOf(area)) {
      const std::size_t colon = line.find(": ");
      if (!line.starts_with(kLate) || colon == line.npos) continue;
      const std::string end = line.substr(colon + 2);
      if (end != "mail" && end != "stays" && !end.starts_with("mail, see ") && !end.starts_with("stays, see ") &&
          !end.starts_with("never, since "))
        throw std::invalid_argument(Format("tests/rig/requests/{0}.txt: {1}", area, line));
      ends[line.substr(kLate.size(), colon - kLate.size())] = end;
    }
    return ends;
  }

  // Triggers that write what players gain and lose into temp.flow.
  void WatchGoods() {
    constexpr struct {
      const char *table, *what, *amount;
    } kGoods[] = {{"money", "currency", "amount"}, {"item", "item", "count"},   {"vehicle", "vehicle", nullptr},
                  {"equip", "kind", nullptr},      {"crew", "member", nullptr}, {"advance_part", "kind", nullptr},
                  {"paint", "paint", nullptr},     {"title", "title", nullptr}, {"command_piece", "kind", nullptr},
                  {"commander", "id", nullptr}};
    world_.db.Execute("PRAGMA recursive_triggers = ON; CREATE TEMP TABLE flow (role, what, amount)");
    for (const auto& [table, what, amount] : kGoods) {
      const auto note = [&](const char* row, const char* sign) {
        return Format("INSERT INTO flow VALUES ({0}.role, '{1} ' || {0}.{2}, {3}{4}); ", row, table, what, sign,
                      amount ? Format("{0}.{1}", row, amount) : "1");
      };
      const std::string gain = note("NEW", ""), loss = note("OLD", "-");
      for (const auto& [event, work] : {std::pair("INSERT", gain), {"DELETE", loss}, {"UPDATE", loss + gain}})
        world_.db.Execute(Format("CREATE TEMP TRIGGER {0}_{1} AFTER {1} ON main.{0} BEGIN {2}END", table, event, work));
    }
  }
  bool OnlyGave(localserver::RoleId who) const {
    const Flow flow = FlowOf(who);
    return !flow.empty() && std::ranges::none_of(flow, [](const auto& one) { return one.second < 0; });
  }

  void ReadArea(const std::string& name) {
    for (const std::string& line : LinesOf(name)) {
      const std::size_t space = line.find(' ');
      const std::string first = line.substr(0, space), rest = space == line.npos ? "" : line.substr(space + 1);
      if (rest.empty()) throw std::invalid_argument(Format("tests/rig/requests/{0}.txt: {1}", name, line));
      static const std::set<std::string> kForOtherTests = {"late", "price", "both", "again", "rank", "post"};
      if (kForOtherTests.contains(first)) continue;
      if (first == "optional" || first == "rare" || first == "silent")
        (first == "rare"     ? rare_
         : first == "silent" ? silent_
                             : optional_)
            .insert(name + "/" + rest.substr(0, rest.find(':')));
      else
        meanings_[name].push_back({first == "*" ? "" : first, rest});
    }
  }

  // Null: any value may be valid.
  const std::string* SourceOf(const std::string& record, const std::string& member) const {
    const std::string whole = (record == request_ ? "" : request_ + "/") + record + "." + member;
    for (const std::string& area : {area_, std::string(kAnyArea)}) {
      const auto all = meanings_.find(area);
      if (all == meanings_.end()) continue;
      for (const auto& [field, source] : all->second)
        if (field.starts_with('=') ? field.substr(1) == member
                                   : (field.find('.') == field.npos ? member : whole).find(field) != std::string::npos)
          return &source;
    }
    return nullptr;
  }

  std::string ValueOf(const std::string& record, const std::string& member) {
    if (!SourceOf(record, member)) return std::to_string(Below(kSmallNumbers));
    const auto roles = world_.db.Rows<localserver::RoleId>("SELECT id FROM role");
    const std::vector<std::string> values =
        ValuesOf(record, member, !oddness_ || Below(4) ? who_ : roles[Below(roles.size())]);
    return values.empty() ? "0" : values[Below(values.size())];
  }

  // All valid values for this player.
  std::vector<std::string> ValuesOf(const std::string& record, const std::string& member, localserver::RoleId who) {
    const std::string* source = SourceOf(record, member);
    std::vector<std::string> values;
    if (!source) {
      for (std::size_t number = 0; number < kSmallNumbers; ++number) values.push_back(std::to_string(number));
      return values;
    }
    const std::string rest = Filled(std::string_view(*source).substr(std::min<std::size_t>(2, source->size())));
    switch (source->front()) {
      case 'R': return world_.db.Rows<std::string>("SELECT id FROM role");
      case 'C':
        for (const auto role : world_.db.Rows<localserver::RoleId>("SELECT id FROM role"))
          values.push_back(localserver::InviteCode::Of(role));
        break;
      case 'N': ForEachPart(rest, " ", [&](std::string_view one) { values.emplace_back(one); }); break;
      case 'T':
        for (const auto& row : TableSet::Game()->GetMetaDataMap(*FindRowClass(rest)))
          values.push_back(std::to_string(row->GetProtoID()));
        break;
      case 'Q':
        LoadTables(rest);
        values =
            rest.find('?') == rest.npos ? world_.db.Rows<std::string>(rest) : world_.db.Rows<std::string>(rest, who);
    }
    return values;
  }

  // Replaces "{member}" in the query by the request's own values. These are in a table, so that the database caches one
  // statement for all requests.
  std::string Filled(std::string_view text) {
    std::string filled(text);
    for (std::size_t at; (at = filled.find('{')) != filled.npos;) {
      const std::size_t end = filled.find('}', at);
      const std::string member = filled.substr(at + 1, end - at - 1);
      world_.db.Run("INSERT OR REPLACE INTO temp.field VALUES (?, ?)", member,
                    ReadNumber<std::int64_t>(fields_[member]).value_or(0));
      filled.replace(at, end - at + 1, "(SELECT value FROM temp.field WHERE name = '" + member + "')");
    }
    return filled;
  }

  // Copies the tables that a query reads into the database: `key`, and the numeric columns by their names.
  void LoadTables(std::string_view query) {
    ForEachPart(query, " (),", [&](std::string_view word) {
      const RowClass* table = word.starts_with("Std") ? FindRowClass(word) : nullptr;
      if (!table || !loaded_.insert(table).second) return;
      std::string names = "key";
      std::set<std::string> known;  // some names differ only in upper and lower case
      std::vector<const Column*> columns;
      for (const Column& column : table->columns)
        if ((column.kind == ColumnKind::Int || column.kind == ColumnKind::Bool) &&
            known.insert(Small(column.name)).second) {
          names += Format(", \"{0}\"", column.name);
          columns.push_back(&column);
        }
      world_.db.Execute(Format("CREATE TEMP TABLE {0} ({1})", table->name, names));
      for (const auto& row : TableSet::Game()->GetMetaDataMap(*table)) {
        std::string values = std::to_string(row->GetProtoID());
        for (const Column* column : columns)
          values += Format(", {0}", column->kind == ColumnKind::Int ? row->Member<std::int32_t>(*column)
                                                                    : int(row->Member<bool>(*column)));
        world_.db.Execute(Format("INSERT INTO temp.{0} VALUES ({1})", table->name, values));
      }
    });
  }

  void Cheat(localserver::Player player, std::string_view line) {
    localserver::Lobby::Words words;
    ForEachPart(line, " ", [&](std::string_view word) { words.emplace_back(word); });
    const auto* cheat = world_.lobby.FindCheat(words.front());
    if (!cheat) throw std::invalid_argument("before.txt has a cheat that isn't there: " + words.front());
    words.erase(words.begin());
    world_.lobby.Do(line, [&] { (*cheat)(player, words); });
  }

  const proto::Command& RowOf(Command command) const {
    return **std::ranges::find(rows_, command,
                               [](const proto::Command* one) { return Command(one->type, one->command); });
  }
  const proto::Command* RowOf(const MessageObject& request) const {
    return *std::ranges::find_if(rows_, [&](const proto::Command* one) { return request.Is(one->type, one->command); });
  }

  static std::string NameOf(const proto::Command& row) { return Format("{0}/{1}", int(row.type), row.name); }
  static std::string NameOf(const proto::Record& record) {  // without the area
    const std::string name = Small(record.name);
    return name.substr(name.find('.') + 1);
  }
  bool Is(const proto::Command& row, const std::set<std::string>& names) const {
    return names.contains(areas_.at(&row) + "/" + row.name);
  }

  // Usually chooses a request that was never granted or answered yet.
  const proto::Command* Choose() {
    for (int tries = Below(3) ? 20 : 1;; --tries) {
      const proto::Command* row = rows_[Below(rows_.size())];
      if (Is(*row, rare_) && Below(30)) continue;
      const bool waits = seen_->unanswered.contains(row) && !seen_->answered.contains(row);
      if (tries <= 1 || waits || !seen_->granted.contains(row)) return row;
    }
  }

  static void Number(std::string& out, std::uint64_t value) {
    for (; value > 127; value >>= 7) out += char(value | 128);
    out += char(value);
  }
  static std::string Small(std::string_view name) {
    std::string small(name);
    std::ranges::transform(small, small.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return small;
  }

  static void Tag(std::string& out, const proto::Field& field, int form) {
    Number(out, std::uint64_t(field.number) << 3 | std::uint64_t(form));
  }

  // Calls `add` with the record's bytes for each combination of valid values, from this field on.
  void Combine(const proto::Record& record, std::size_t from, const std::string& before,
               const std::function<void(const std::string& bytes)>& add) {
    using proto::Kind;
    if (from == record.fields.size()) return add(before);
    const proto::Field& field = record.fields[from];
    const std::string name = Small(field.name);
    std::vector<std::string> values;
    if (field.kind == Kind::Enum && !SourceOf(NameOf(record), name))
      for (const auto& one : static_cast<const proto::Enum*>(field.type)->values)
        values.push_back(std::to_string(one.number));
    else if (field.kind == Kind::Bool)
      values = {"0", "1"};
    else
      values = ValuesOf(NameOf(record), name, who_);
    for (const std::string& value : values) {
      if (!left_) return;
      fields_[name] = value;
      std::string bytes = before;
      if (field.kind == Kind::Record) {
        Combine(*static_cast<const proto::Record*>(field.type), 0, "", [&](const std::string& inner) {
          std::string with = before;
          Tag(with, field, 2);
          Number(with, inner.size());
          Combine(record, from + 1, with + inner, add);
        });
        break;
      }
      if (field.kind >= Kind::Text) {
        Tag(bytes, field, 2);
        Number(bytes, value.size());
        bytes += value;
      } else {
        Tag(bytes, field, 0);
        Number(bytes, std::strtoull(value.c_str(), nullptr, 10));
      }
      Combine(record, from + 1, bytes, add);
    }
  }

  void Write(const proto::Record& record, std::string& out) {
    static constexpr std::uint64_t kNumbers[] = {0,    1, 100, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0xFFFFFFFFFFFFFF85,
                                                 ~0ull};
    static const std::string kTexts[] = {
        "",         "-1",     "99999999999999999999",   "'; DROP TABLE role; --", "%", "[url=x]x[/url]",
        "\xff\xfe", "\u202e", std::string(20'000, '['), std::string("a\0b", 3)};
    using proto::Kind;
    const std::string recordName = NameOf(record);
    for (const proto::Field& field : record.fields) {
      const std::string name = Small(field.name);
      std::size_t count = field.rule != proto::Rule::Repeated ? 1 : longest_ > 3 ? longest_ : 1 + Below(longest_);
      std::string value = ValueOf(recordName, name);
      fields_[name] = value;
      for (; count > 0 && out.size() < 60'000; --count) {
        const bool odd = oddness_ && Below(oddness_) == 0;
        if (count > 1 && count < 10 && Below(2)) value = ValueOf(recordName, name);  // else the value is duplicated
        const int form = field.kind == Kind::Float ? 5 : field.kind >= Kind::Text ? 2 : 0;
        Tag(out, field, form);
        if (form == 5) {
          out += std::string(4, char(Below(256)));
        } else if (field.kind == Kind::Enum) {
          const auto& values = static_cast<const proto::Enum*>(field.type)->values;
          Number(out, std::uint64_t(values[Below(values.size())].number));
        } else if (form == 0) {
          Number(out, field.kind == Kind::Bool ? Below(2)
                      : odd                    ? kNumbers[Below(std::size(kNumbers))]
                                               : std::strtoull(value.c_str(), nullptr, 10));
        } else {
          // Also other texts for the same number, such as "03".
          std::string inner = text_ && field.kind != Kind::Record ? text_(value)
                              : !odd                              ? value
                              : Below(3)                          ? kTexts[Below(std::size(kTexts))]
                                                                  : "0" + value;
          if (field.kind == Kind::Record) {
            inner.clear();
            Write(*static_cast<const proto::Record*>(field.type), inner);
          }
          Number(out, inner.size());
          out += inner;
        }
      }
    }
  }

  localserver::World& world_;
  std::mt19937 random_;
  const std::shared_ptr<Seen> seen_;
  std::vector<const proto::Command*> rows_;
  std::map<const proto::Command*, std::string> areas_;
  std::map<std::string, std::vector<std::pair<std::string, std::string>>> meanings_;  // by area: fields and sources
  std::set<std::string> optional_, rare_, silent_;                                    // "PROTO_VIP/CM_REWARD"
  std::vector<std::string> before_ = LinesOf("before");
  std::set<std::string_view> once_;  // lines of before.txt that one player has already got
  std::set<const RowClass*> loaded_;
  std::map<std::string, std::string> fields_;  // the request's fields so far, by name
  localserver::RoleId who_ = 0;
  std::string area_;                       // of the request
  std::string request_;                    // name of the request's record
  std::size_t left_ = 0;                   // how many requests `All` may still return
  Text text_;                              // changes the texts; otherwise the request is valid
  std::size_t oddness_ = 0, longest_ = 1;  // one in this many values is invalid, 0: none; length of the longest list
};
