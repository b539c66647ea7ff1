/*
 * Reads the help from the tables, from topic to entry to content. A caller takes a topic's BtnID
 * to get its entries, and an entry's BtnID to get its page template and its groups of ids. Nothing
 * is cached, so labels are localised anew at each call.
 */
#include "state/lobby/help/HelpDataManager.h"

#include "base/Number.h"
#include "base/Split.h"
#include "tables/helpers.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/language/TextForControls.h"

#include <algorithm>

namespace {

std::vector<HelpBtnInfo> Sorted(std::vector<HelpBtnInfo> buttons) {
  // Stable, so that buttons with the same id keep the order in which they were read.
  std::ranges::stable_sort(buttons, {}, &HelpBtnInfo::BtnID);
  return buttons;
}

}  // namespace

std::vector<HelpBtnInfo> HelpDataManager::GetFirstBtnInfo() {
  std::vector<HelpBtnInfo> topics;
  for (const StdHelpFirstBtn& row : GetMetaDataMap<StdHelpFirstBtn>())
    topics.push_back({.BtnID = row.protoID, .BtnLabel = L(row.BtnName), .function = row.stdFunctionId});
  return Sorted(std::move(topics));
}

std::vector<HelpBtnInfo> HelpDataManager::GetSecondBtnInfo(std::int32_t firstID) {
  std::vector<HelpBtnInfo> entries;
  // An unknown topic gives an empty list, and an id without a row is skipped, so one bad reference
  // doesn't cost the other entries.
  if (const StdHelpFirstBtn* topic = GetMetaData<StdHelpFirstBtn>(firstID))
    for (const std::int32_t id : ReadIds(topic->SecondBtn, ","))
      if (const StdHelpSecondBtn* row = GetMetaData<StdHelpSecondBtn>(id))
        entries.push_back({.BtnID = id, .BtnLabel = L(row->BtnName), .playedBy = row->playedBy});
  return Sorted(std::move(entries));
}

int HelpDataManager::GetHelpUITemplate(std::int32_t secondBtnID) {
  const StdHelpSecondBtn* row = GetMetaData<StdHelpSecondBtn>(secondBtnID);
  return row ? row->Template : 0;
}

HelpContent HelpDataManager::GetHelpContent(std::int32_t secondBtnID) {
  HelpContent content;
  if (const StdHelpSecondBtn* row = GetMetaData<StdHelpSecondBtn>(secondBtnID))
    ForEachPart(row->HelpExplainID, "|", [&](std::string_view group) {
      // Empty groups are dropped, so "4,5||6" gives two groups, {4,5} and {6}. A group's position
      // in the result can therefore differ from its position in the row.
      if (!group.empty()) content.push_back(ReadIds(group, ","));
    });
  return content;
}

std::string HelpDataManager::GetHelpExplainInfo(std::string_view explainID) {
  // The id comes as text and may not be a number; that ends in an empty text, just like an id
  // without a row.
  const auto id = ReadNumber<std::uint32_t>(explainID);
  const StdHelpExplain* row = id ? GetMetaData<StdHelpExplain>(*id) : nullptr;
  return row ? TextForControls(row->explainInfo) : "";
}
