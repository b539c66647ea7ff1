#include "social/guild/officers/LegionDynamicSubUI.h"

#include "base/Format.h"
#include "base/Number.h"
#include "core/util/TimeText.h"
#include "state/social/guild/PostName.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_general.h"
#include "tables/rows_science.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cstddef>
#include <vector>

using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::uint32_t kJoined = 1001, kLeft = 1002, kSkill = 1007, kSkillSpedUp = 1008;  // rows of StdNotice

// The event's parameters are role ids. Events about skills have the skill as the second one, then plain texts. In
// others the last one is a post, unless a member joined or left.
std::string TextOf(const TlogArmy& log) {
  const StdNotice* row = GetMetaData<StdNotice>(log.EventID);
  if (!row) return {};
  const bool skill = log.EventID == kSkill || log.EventID == kSkillSpedUp;
  const bool onlyRoles = log.EventID == kJoined || log.EventID == kLeft;
  std::vector<std::string> gaps(std::max<std::size_t>(3, log.Param.size()));
  for (std::size_t i = 0; i < log.Param.size(); ++i) {
    const std::string param = log.Param[i];
    const auto number = ReadNumber<std::int32_t>(param).value_or(0);
    if (skill && i == 1) {
      const StdScience* science = GetMetaData<StdScience>(number);
      gaps[i] = science ? L(science->name) : "";
    } else if (skill && i > 1) {
      gaps[i] = param;
    } else if (i + 1 == log.Param.size() && !skill && !onlyRoles) {
      const std::string post = PostName(number);
      gaps[i] = post.empty() ? param : post;
    } else {
      gaps[i] = GuildScreen::NameOf(param);
      if (gaps[i].empty() && !param.empty()) return {};  // it is on its way
    }
  }
  std::string text = L(row->describe);
  // Other tables have a text that names the officer, too.
  if (log.EventID == kLeft && !gaps[1].empty() && text.find("{1}") == text.npos) text = L("ID_Legion_Log_Expelled");
  return FormatArgs(text, std::vector<FormatArg>(gaps.begin(), gaps.end()));
}

struct LogRow {
  TlogArmy log;
  bool isTitle = false;  // the heading of a day, before its events
};

std::string DayOf(const TlogArmy& log) { return GameUtil::DateText(std::int64_t(log.Time)); }

}  // namespace

class LegionDynamicItem : public Cell<> {
public:
  using Cell<>::Cell;
  void Show(const LogRow& row, int index) {
    UpdateLabel("TimeLabel2", row.isTitle ? DayOf(row.log) : "");
    UpdateLabel("TimeLabel", row.isTitle ? "" : GameUtil::HourText(std::int64_t(row.log.Time)));
    UpdateLabel("DynamicLabel", row.isTitle ? "" : TextOf(row.log));
    UpdateActive("bgSprite", index % 2 == 1);
  }
};

void LegionDynamicSubUI::LoadResource() {
  GuildWindow::LoadResource();
  need("DynamicScrollView", mRows);
}

void LegionDynamicSubUI::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().changed, &LegionDynamicSubUI::ReloadDatas);
  Listen(OtherRoles::Ins().changed, &LegionDynamicSubUI::OnPerson);
  mRows.Clear();  // begins at the latest event again
  GuildWindow::ShowUI(param);
}

void LegionDynamicSubUI::ReloadDatas() {
  std::vector<LogRow> rows;
  for (const TlogArmy& log : LegionDataMod::Ins().CacheLogData) {
    if (rows.empty() || DayOf(rows.back().log) != DayOf(log)) rows.push_back({log, true});
    rows.push_back({log});
  }
  UpdateActive("NoLog", rows.empty());
  // Whoever reads older events stays there when something in the guild changes.
  const WrapReload place = mRows.Count() ? kKeepPlace : WrapReload{.startIndex = std::max(0, int(rows.size()) - 1)};
  mRows.Show(std::move(rows), &LegionDynamicItem::Show, place);
}
