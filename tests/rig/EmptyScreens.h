/*
 * Registers, for each given screen type, a one-box layout and a table entry whose factory makes an
 * EmptyScreen, which only shows and hides its root.
 */
#pragma once

#include "base/Format.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "ui/ScreenTable.h"
#include "ui/uibase.h"

#include <initializer_list>
#include <memory>
#include <string>

// Empty screens for classes that don't exist yet:
//
//   class ShopMainUILogic;
//   AddEmptyScreens({&kScreenType<ShopMainUILogic>});
struct EmptyScreen : UIBase {
  // The base gets an empty close delegate; the caller's is dropped.
  void Init(Ref<UIBase> owner, Ref<engine::Node> root, OnDelegateCloseUI) override { UIBase::Init(owner, root, {}); }
  void ShowUI(const Param&) override { ActiveRoot(true); }
  void HideUI() override { ActiveRoot(false); }
};

inline void AddEmptyScreens(std::initializer_list<const ScreenType*> screens) {
  for (const ScreenType* type : screens) {
    engine::Module<engine::Layouts>().Put(std::string(type->name), "EmptyScreen box fill");
    // The layout has the bare name, the entry the prefixed path: "Shop" and "GuiPrefab/Shop".
    ScreenTable::Ins().Add({type, [] { return std::unique_ptr<UIBase>(std::make_unique<EmptyScreen>()); }},
                           Format("GuiPrefab/{0}", type->name));
  }
}
