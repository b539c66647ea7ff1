#pragma once

#include "net/wait/AnswerWait.h"
#include "state/social/people/CommonReportParam.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <vector>

struct StdReport;

// Reports a player: reasons and a remark. It closes when the server has accepted them: after a refusal nothing that the
// player has written is lost.
class ReportMainUIlogic final : public Dialog<CommonReportParam> {
public:
  bool CanReflesh() const override { return false; }  // would empty it
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  using ReportCauseItem = Cell<const StdReport*>;
  void Choose(std::uint32_t cause);
  void ShowMark(ReportCauseItem& cell) const;
  void Send();
  void OnAccepted();

  CellList<ReportCauseItem> mCauses;
  std::vector<std::uint32_t> mChosen;  // in the order in which they ticked them
  Ref<engine::InputField> mRemark;
  AnswerWait mSending;
};
