#pragma once

#include "economy/store/StorePage.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <map>
#include <memory>
#include <vector>

namespace NewStoreNamespace {

// The store: a frame for its pages (economy/store/StorePage.h). The parameter is empty, or the number of a page and a
// tab, also as a text.
class NewStoreLeftTabsUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

private:
  class Row;
  const StorePage* Current() const;
  void Read(const Param& param);
  void OnClick(ENewStoreType type, std::int32_t tab);  // tab 0: the page itself
  void OnChanged();
  void OpenPage();
  void OnClickHelpButton();

  std::vector<StorePage> mPages;
  ENewStoreType mType = ENewStoreType::Normal;
  std::int32_t mTab = 0;
  bool mUnfolded = true;
  std::map<ENewStoreType, Ref<UIBase>> mPanels;
  CellList<Row> mRows;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};

}  // namespace NewStoreNamespace
