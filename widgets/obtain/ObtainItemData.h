#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "garage/items/ItemData.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

// What an item was before: a vehicle or commander that the player had already comes as something else.
struct ObtainItemProtSourceData {
  std::uint32_t mSourceType = 0;  // PROTO_ITEMPACK::SourceType
  std::uint32_t mSourceID = 0;    // row of StdVehicle or StdCommander
  std::uint32_t mTransStdItemID = 0;

  std::string SourceName() const;  // empty for other types
  bool ShowSourceInfo(std::uint32_t stdItemID) const { return stdItemID && stdItemID == mTransStdItemID; }
};

// What the player gets at once, as the screens of this folder show it:
//
//   UIHelper::ShowObtainItem(ObtainItemData::CreatObtainItemData(items));
struct ObtainItemData {
  using Items = std::vector<std::shared_ptr<ItemData>>;

  Items ItemList;                                        // in the order in which they are shown
  std::vector<ObtainItemProtSourceData> SourceItemList;  // one for an item
  VoidFunctionCallback UICloseClickCallBack;             // when the screen that shows them hides

  static std::shared_ptr<ObtainItemData> CreatObtainItemData(std::span<const std::shared_ptr<ItemData>> items = {});

  void Add(const std::shared_ptr<ItemData>& item);  // to more of the same, as long as a stack holds what comes
  void AddRepeat(std::shared_ptr<ItemData> item);   // by itself
  void AddSource(const ObtainItemProtSourceData& source);
  const ObtainItemProtSourceData* GetSourDataByStdItemID(std::uint32_t stdItemID) const;

  void Sort();      // the rarest first, then the best
  void RankSort();  // as the table of items wants it
};

// Between its collect-begin and collect-end the server tells all that the player gets at once; this gathers it.
struct ObtainBatch : LoginDatas<ObtainBatch> {
  bool IsShowObtainItem = true;  // false while a screen shows in its own way what comes
  bool IsObtainBegin = false;
  std::shared_ptr<ObtainItemData> Obtain;  // until the screen that shows it hides
  std::uint32_t ShowType = 0;              // PROTO_ITEMPACK::emItemShowType

  void Begin();
  void Add(const std::shared_ptr<ItemData>& item, std::uint32_t sourceType, std::uint32_t sourceID);
  bool End(std::uint32_t showType);  // whether there is something to show
};
