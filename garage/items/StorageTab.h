#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/enums.h"
#include "ui/ScreenType.h"
#include "ui/uibase.h"

#include <memory>
#include <span>
#include <string_view>
#include <vector>

// A tab of the storage. Each is a file …StorageTab.cpp with one function of its name:
//
//   StorageTab EquipStorageTab() {
//     return {.place = StorageTab::Equipment, .button = "EquipButton", .page = StorageTab::Of<EquipSubUI>()};
//   }
//
// The page's layout is called like its class. StoragePage.h has the common base of such pages.
struct StorageTab {
  enum Place { Equipment, Materials, Things, CommandRoom };  // in display order
  struct Page {
    std::string_view layout;
    std::unique_ptr<UIBase> (*create)();
  };
  template <class T> static Page Of() {
    return {kScreenType<T>.name, [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }};
  }

  Place place;
  std::string_view button;  // in StorageFrame.ui
  Page page;
  std::vector<std::int32_t> currencies = {PROTO_ITEMPACK::CurrencyType_Medals, PROTO_ITEMPACK::CurrencyType_Silver,
                                          PROTO_ITEMPACK::CurrencyType_Gold};
  bool (*red)() = nullptr;                     // whether the tab has a red dot; null: never
  FunctionType function = FunctionType::None;  // the tab is hidden until this function is unlocked
};

using StorageTabRecord = StorageTab();
std::span<StorageTabRecord* const> AllStorageTabs();  // gathered by the build
