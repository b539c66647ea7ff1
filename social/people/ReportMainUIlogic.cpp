/*
 * Lets a player tick causes and write a remark, then sends both as a complaint. ReloadDatas starts
 * afresh with the causes of the StdReport table, Choose changes the ticks, and Send copies them
 * into the dialog's data. Sending does not close the dialog: that is left to OnAccepted, when the
 * event arrives.
 */
#include "social/people/ReportMainUIlogic.h"

#include "engine/ui/controls/input_field.h"
#include "state/social/people/PeopleRequests.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void ReportMainUIlogic::LoadResource() {
  ClosesWith("CloseButton");
  need("CauseWrap", mCauses);
  need("RemarkInput", mRemark);
  need("ReportSendButton").click(this, &ReportMainUIlogic::Send);
  mSending.Holds(Find<engine::Node>("ReportSendButton"));
  mCauses.OnNew([this](ReportCauseItem& cell) {
    // The cause is read at the tap, because the handler belongs to the cell and not to one cause.
    AddWidgetClickCallback(cell.GetItemObj(), {cell, [this, &cell](const Ref<engine::Node>&) {
                                                 Choose(std::uint32_t(cell.ItemDatas()->CauseID));
                                               }});
  });
}

void ReportMainUIlogic::ShowUI(const Param& param) {
  Listen(ComplaintEvents::Ins().accepted, &ReportMainUIlogic::OnAccepted);
  Dialog<CommonReportParam>::ShowUI(param);
}

void ReportMainUIlogic::ReloadDatas() {
  mChosen.clear();
  if (mRemark) mRemark->SetValue("");
  std::vector<const StdReport*> causes;
  for (const StdReport& row : GetMetaDataMap<StdReport>()) causes.push_back(&row);
  std::ranges::sort(causes, {}, &StdReport::CauseID);
  mCauses.Show(std::move(causes), [this](ReportCauseItem& cell, const StdReport* cause) {
    cell.ReloadDatas(cause);
    cell.UpdateLabel("CauseLabel", L(cause->CauseDes));
    ShowMark(cell);
  });
}

void ReportMainUIlogic::Choose(std::uint32_t cause) {
  // Erase returns how many it removed, so 0 means that the cause was not ticked yet. From {2, 5},
  // tapping 2 leaves {5}, and tapping it again gives {5, 2}.
  if (!std::erase(mChosen, cause)) mChosen.push_back(cause);
  mCauses.Each([this](ReportCauseItem& cell, int) { ShowMark(cell); });
}
void ReportMainUIlogic::ShowMark(ReportCauseItem& cell) const {
  cell.UpdateActive("SelectMark", std::ranges::count(mChosen, std::uint32_t(cell.ItemDatas()->CauseID)) > 0);
}

void ReportMainUIlogic::Send() {
  if (mChosen.empty()) return UIHelper::ShowToast({L("ID_ReportUnSelectCauseTip")});
  if (!mData) return;
  mData->Reason = mChosen;
  mData->Remark = mRemark ? mRemark->Value() : "";
  mSending.Around([this] { DepotStageEvent::BattleResultReport(*mData); });
}

void ReportMainUIlogic::OnAccepted() {
  if (const auto complaint = Close()) complaint->SendClilckCallBack();
}
