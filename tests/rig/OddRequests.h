#pragma once

#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/social/InviteCode.h"
#include "protocol/tables.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <random>
#include <string>
#include <string_view>
#include <vector>

// What changed games may ask of the lobby: requests of every kind, with ids that the player has or others have, in
// lists that are doubled or endless, and now and then with numbers and texts that can't be.
//
//   OddRequests odd(world, 7);
//   if (auto request = odd.Next(eve.role)) client.Send(*request);
class OddRequests {
public:
  OddRequests(localserver::World& world, std::uint32_t seed) : world_(world), random_(seed) {
    for (const proto::Area* area : proto::Areas())
      for (const proto::Command& row : area->commands)
        if (row.sender == proto::Sender::Client && row.type > kLogin && row.type < kBattles && row.type != kCheats)
          rows_.push_back(&row);
  }

  std::optional<MessageObject> Next(localserver::RoleId who) {  // nothing for what can't be sent, or nobody handles
    const proto::Command& row = *rows_[Below(rows_.size())];
    if (world_.lobby.Unhandled().contains({row.type, row.command})) return std::nullopt;
    who_ = who, type_ = row.type, oddness_ = 3 + Below(30), longest_ = Below(20) ? 3 : 4000;
    std::string bytes;
    if (row.record) Write(*row.record, bytes);
    if (bytes.size() >= 60'000) return std::nullopt;
    const std::vector<std::uint8_t> body(bytes.begin(), bytes.end());
    auto request = body.empty() ? std::optional(MessageObject::New(row.type, row.command))
                                : NetProtocolManager::DeserializeMessageObject(row.type, row.command, body,
                                                                               NetProtocolManager::Sender::Client);
    return request && NetProtocolManager::SerializeMessageObject(*request).size() ? request : std::nullopt;
  }
  std::size_t Below(std::size_t end) { return random_() % end; }

private:
  static constexpr int kLogin = 10, kCheats = 14, kBattles = 150;  // types of commands

  // What the members of records are about, by a part of their names in small letters ("=" in front: all of it); type 0:
  // in any area. The first line that fits counts. Behind the letter: T a table's keys, Q a query about a player, N some
  // values, R players, C their codes.
  struct Meaning {
    int type;
    std::string_view member, from;
  };
  static constexpr Meaning kMeanings[] = {
      {13, "emailid", "Q SELECT id FROM mail WHERE role = ?"},
      {15, "itemstdid", "T StdItem"},
      {15, "itemid", "Q SELECT id FROM item WHERE role = ?"},
      {15, "num", "N 1 1 2 10 9999"},
      {17, "partstdid", "Q SELECT part FROM part WHERE role = ?"},
      {17, "partid", "Q SELECT id FROM advance_part WHERE role = ?"},
      {17, "partslotstdid", "T StdEquipSlot"},
      {17, "equipslotstdid", "Q SELECT slot FROM equip WHERE role = ?"},
      {17, "=count", "N 1 10"},
      {19, "taskstdid", "T StdTaskDaily"},
      {19, "reward_id", "T StdTaskRate"},
      {20, "ach_id", "T StdTaskAch"},
      {21, "shop_id", "N 1004 2003 2005 2008"},
      {21, "item_id", "T StdShopLotteryDrop"},
      {23, "painting_id", "T StdPaint"},
      {23, "=id", "T StdPaint"},
      {24, "reward_id", "T StdSignTotle"},
      {33, "science_id", "T StdScience"},
      {33, "page_idx", "T StdSciencePage"},
      {33, "item_id", "T StdItem"},
      {22, "level", "N 0 1 2"},
      {22, "=id", "N 1 2 5"},
      {37, "itemid", "N gold30 gold1800 black30"},
      {38, "factory_id", "T StdFactory"},
      {39, "memberid", "Q SELECT id FROM crew WHERE role = ?"},
      {40, "=grade", "N 0 50 100 200 300 2200"},
      {43, "synthesis_id", "T StdSynthesis"},
      {50, "card_list", "T Stdmobilization"},
      {56, "commanderid", "T StdCommander"},
      {56, "stdid", "T StdCommander"},
      {56, "=id", "T StdCommanderSkill"},
      {57, "taskstdid", "T StdVechilePromotieTask"},
      {61, "", "T StdTitle"},
      {67, "blueprintid", "T StdBluePrint"},
      {67, "skill", "T StdBluePrintSkill"},
      {73, "inst_id", "Q SELECT id FROM command_piece WHERE role = ?"},
      {74, "=std_id", "T StdVehicleStudyNode"},
      {75, "task_id", "Q SELECT task FROM study_task WHERE role = ?"},
      {76, "equip", "Q SELECT id FROM equip WHERE role = ?"},
      {82, "member", "T StdMember"},
      {102, "stdmodeid", "T StdTeamMode"},
      {102, "matchmodeid", "T StdCustomMatchConfig"},
      {104, "itemid", "T StdLegionContribution"},
      {104, "armyid", "N 1001 1002 1003"},
      {104, "skill_id", "T StdBianconeriskills"},
      {106, "invitation_code", "C"},
      {0, "itemid", "T StdItem"},
      {0, "equipid", "Q SELECT id FROM equip WHERE role = ?"},
      {0, "vehicle_type", "N 1 2 3 8"},
      {0, "vehicle", "Q SELECT vehicle FROM vehicle WHERE role = ?"},
      {0, "role", "R"},
      {0, "friendid", "R"},
      {0, "applyid", "R"},
      {0, "blackid", "R"},
      {0, "memberid", "R"},
  };

  std::string ValueOf(const std::string& member) {
    const auto about = std::ranges::find_if(kMeanings, [&](const Meaning& one) {
      const bool whole = one.member.starts_with('=');
      return (!one.type || one.type == type_) &&
             (whole ? one.member.substr(1) == member : member.find(one.member) != member.npos);
    });
    if (about == std::end(kMeanings)) return std::to_string(Below(12));
    const auto roles = world_.db.Rows<localserver::RoleId>("SELECT id FROM role");
    const localserver::RoleId any = roles[Below(roles.size())];
    const std::string rest(about->from.substr(std::min<std::size_t>(2, about->from.size())));
    std::vector<std::string> values;
    if (about->from[0] == 'R') return std::to_string(any);
    if (about->from[0] == 'C') return localserver::InviteCode::Of(any);
    if (about->from[0] == 'Q') values = world_.db.Rows<std::string>(rest, Below(4) ? who_ : any);
    if (about->from[0] == 'N') ForEachPart(rest, " ", [&](std::string_view one) { values.emplace_back(one); });
    if (about->from[0] == 'T') {
      const auto rows = TableSet::Game()->GetMetaDataMap(*FindRowClass(rest));
      return std::to_string(rows[Below(rows.size())]->GetProtoID());
    }
    return values.empty() ? "0" : values[Below(values.size())];
  }

  static void Number(std::string& out, std::uint64_t value) {
    for (; value > 127; value >>= 7) out += char(value | 128);
    out += char(value);
  }

  void Write(const proto::Record& record, std::string& out) {
    static constexpr std::uint64_t kNumbers[] = {0,    1, 100, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0xFFFFFFFFFFFFFF85,
                                                 ~0ull};
    static const std::string kTexts[] = {
        "",         "-1",     "99999999999999999999",   "'; DROP TABLE role; --", "%", "[url=x]x[/url]",
        "\xff\xfe", "\u202e", std::string(20'000, '['), std::string("a\0b", 3)};
    using proto::Kind;
    for (const proto::Field& field : record.fields) {
      std::string name = field.name;
      std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
      std::size_t count = field.rule != proto::Rule::Repeated ? 1 : longest_ > 3 ? longest_ : 1 + Below(longest_);
      std::string value = ValueOf(name);
      for (; count > 0 && out.size() < 60'000; --count) {
        const bool odd = Below(oddness_) == 0;
        if (count < 10 && Below(2)) value = ValueOf(name);  // else it is there twice
        const int form = field.kind == Kind::Float ? 5 : field.kind >= Kind::Text ? 2 : 0;
        Number(out, std::uint64_t(field.number) << 3 | std::uint64_t(form));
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
          std::string inner = odd ? kTexts[Below(std::size(kTexts))] : value;
          if (field.kind == Kind::Record) inner.clear(), Write(*static_cast<const proto::Record*>(field.type), inner);
          Number(out, inner.size());
          out += inner;
        }
      }
    }
  }

  localserver::World& world_;
  std::mt19937 random_;
  std::vector<const proto::Command*> rows_;
  localserver::RoleId who_ = 0;
  int type_ = 0;
  std::size_t oddness_ = 8, longest_ = 3;
};
