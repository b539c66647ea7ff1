/*
 * Builds one list of the medals given and accepted, sorted from the oldest to the latest. Each
 * reload reads both gift lists anew, turns every gift into a line of text and merges them by time.
 * OtherRoles provides the names, and its change event causes another reload, which fills in lines
 * that had no name before.
 */
#include "activities/medals/MedalExchangeRecordUI.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "resources/looks/Items.h"
#include "state/activities/medals/MedalExchangeDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PersonName.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

struct MedalRecordLog {
  std::uint32_t SendTime = 0;
  std::string text;
};

std::vector<MedalRecordLog> RecordList() {
  std::vector<MedalRecordLog> records;
  const auto add = [&records](const std::vector<MedalExchangeDataManager::Honor>& gifts, const char* text) {
    for (const auto& one : gifts) {
      const std::string name = PersonName(*OtherRoles::Ins().Follow(one.RoleId));
      const std::string medal = UICommonUtil::GetItemName(one.HonorId);
      // A gift without a known name keeps its row with an empty text. The number of rows then
      // stays the same when the name arrives, and ReloadDatas can keep the place.
      records.push_back({one.SendTime, name.empty() ? "" : Format(L(text), name, medal, one.HonorValue)});
    }
  };
  add(MedalExchangeDataManager::Ins().given, "ID_MedalExchangeSendRecord");
  add(MedalExchangeDataManager::Ins().accepted, "ID_MedalExcahngeReceiveRecord");
  // Stable, so with equal times the given medals stay before the accepted ones.
  std::ranges::stable_sort(records, {}, &MedalRecordLog::SendTime);
  return records;
}

}  // namespace

void MedalExchangeRecordUI::LoadResource() {
  ClosesWith("CloseButton");
  need("DynamicGrid", mListItem);
}

void MedalExchangeRecordUI::ShowUI(const Param& param) {
  Listen(OtherRoles::Ins().changed, &MedalExchangeRecordUI::OnPerson);
  Listen(MedalExchangeDataManager::Ins().OnReceiveGiveCallBack, &MedalExchangeRecordUI::ReloadDatas);
  if (!IsCovered()) mListItem.Clear();  // begins at the latest one again
  Screen::ShowUI(param);
}

void MedalExchangeRecordUI::ReloadDatas() {
  std::vector<MedalRecordLog> records = RecordList();
  const int last = std::max(0, int(records.size()) - 1);
  // Must be read before Show replaces the rows. After Clear the count is 0, so a list with records
  // starts at its last row: 5 records give index 4.
  const bool same = mListItem.Count() == int(records.size());  // whoever reads older ones stays there
  UpdateActive("NoRecords", records.empty());
  mListItem.Show(
      std::move(records),
      [](RecordLogItem& cell, const MedalRecordLog& one, int index) {
        cell.ReloadData(GameUtil::DateText(one.SendTime, "ID_DateShort") + " " + GameUtil::HourText(one.SendTime),
                        one.text, index);
      },
      same ? kKeepPlace : WrapReload{.startIndex = last});
}
