#pragma once

#include "state/social/people/CommonReportParam.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <vector>

struct StdReport;

// Reports a player: reasons and a remark. The server confirms it.
class ReportMainUIlogic final : public Dialog<CommonReportParam> {
public:
  bool CanReflesh() const override { return false; }  // would empty it
  void LoadResource() override;
  void ReloadDatas() override;

private:
  class ReportCauseItem : public Cell<const StdReport*> {
  public:
    using Cell<const StdReport*>::Cell;
    void Mark(bool chosen) { UpdateActive("SelectMark", chosen); }
  };
  void Choose(std::uint32_t cause);
  void ShowMarks();
  void Send();

  CellList<ReportCauseItem> mCauses;
  std::vector<std::uint32_t> mChosen;  // in the order in which they ticked them
  Ref<engine::InputField> mRemark;
};
