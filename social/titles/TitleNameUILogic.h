#pragma once

#include "social/titles/TitleSelectItem.h"
#include "state/garage/properties/PropShowProperty.h"
#include "ui/lists/CellList.h"

#include <map>

// What something adds to the player's vehicles, or the name of what adds it.
struct TitleBonus {
  std::string text, icon;
};

// The player chooses their title and decorations. A tap shows a preview, and the server is told when they put it on.
// Permanent ones can get the look of another one.
class TitleNameUILogic : public Screen {
public:
  using Kind = PROTO_TITLE::ETitleType;

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void EverySecond() override;

private:
  const StdTitle* Picked(Kind kind) const;
  // What the player doesn't own is only looked at: they keep what they wear of its kind.
  std::uint32_t ToWear(Kind kind) const;
  void TableOnClickCallBack(Kind kind);
  void SelectItemCallBack(const StdTitle* title);
  void ShowItems(bool keepPlace);
  void RefreshBranchPreview();
  void ShowBonuses();
  void OnClickOverallPreviewCallBack();
  void OnClickOpCallBack();

  // While they choose a look for `mProto`.
  void OnClickCloneCallBack();
  void OnCancleClone();
  void RefreshCloneButtons();
  void Ask(const StdTitle& look);

  CellList<TitleTableControl> mTables;
  CellList<TitleSelectItem> mItems;
  CellList<LooseCell<TitleBonus>> mBonuses;
  Kind mKind = PROTO_TITLE::eTitleType_Title;
  std::map<Kind, std::uint32_t> mPicks;  // 0: nothing of that kind
  const StdTitle* mProto = nullptr;
  const StdTitle* mLook = nullptr;
  const StdTitle* mLookBefore = nullptr;  // of `mProto`
  bool mOverall = false;                  // shows the total effect
};
