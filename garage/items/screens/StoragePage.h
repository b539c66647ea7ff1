#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <functional>
#include <utility>
#include <vector>

// A page of the storage: tiles of the player's items, as many per line as there is room for, and filter buttons above
// them. Its layout begins with `StoragePage`. The storage refreshes it whenever the bag changes; for other changes call
// Reflesh.
//
//   class EquipSubUI : public StoragePage<EquipItem, std::shared_ptr<EquipData>> {
//     void LoadResource() override {
//       StoragePage::LoadResource();
//       need("FilterAllButton", all);
//       AddFilter(all, [] { return EquipDatas::Ins().All(); });  // the first one is chosen
//     }
//     void OnClickItem(const std::shared_ptr<EquipData>& equip) override { … }
//   };
//
// A page without buttons has one filter too. A tile has `Init(entry)` and `SetItemClickCallBack(callback)`.
template <class Tile, class Entry> class StoragePage : public Screen {
public:
  using List = std::function<std::vector<Entry>()>;

  void LoadResource() override {
    need("ScrollView", mTiles);
    mTiles.OnNew([this](Tile& tile) {
      tile.SetItemClickCallBack({this, &StoragePage::OnClickItem});
      OnNewTile(tile);
    });
  }
  void ShowUI(const Param& param) override {
    Screen::ShowUI(param);
    Choose(0);
  }
  void ReloadDatas() override { ShowTiles(kKeepPlace); }

protected:
  virtual void OnClickItem(const Entry& entry) = 0;
  virtual void OnNewTile(Tile&) {}  // connects callbacks besides the click
  std::vector<Entry> Listed() const {
    return mChosen < mFilters.size() ? mFilters[mChosen].second() : std::vector<Entry>();
  }

  void AddFilter(const Ref<engine::Button>& button, List list) {
    const std::size_t number = mFilters.size();
    mFilters.push_back({button, std::move(list)});
    AddWidgetClickCallback(button, {*this, [this, number](const Ref<engine::Node>&) { Choose(number); }});
  }

private:
  void Choose(std::size_t filter) {
    mChosen = filter;
    for (std::size_t i = 0; i < mFilters.size(); ++i) UpdateEnabled(mFilters[i].first, i != filter);
    ShowTiles({});
  }
  void ShowTiles(const WrapReload& options) {
    std::vector<Entry> entries = Listed();
    UpdateActive("EmptyLabel", entries.empty());
    mTiles.Show(std::move(entries), [](Tile& tile, const Entry& entry) { tile.Init(entry); }, options);
  }

  CellList<Tile> mTiles;
  std::vector<std::pair<Ref<engine::Button>, List>> mFilters;
  std::size_t mChosen = 0;
};
