#pragma once

#include "state/activities/pass/BattlePassManager.h"
#include "tables/enums.h"
#include "ui/Screen.h"

// The differences between the screens of the two passes.
struct PassLook {
  const char* title;  // text ids
  const char* help;   // text ID of the help pages: "ID_Help_BattlePass{0}"
  int helpPages;
  std::int32_t money;  // PROTO_ITEMPACK::CurrencyType
  EShopShowType shop;
  const char* order;  // prefix of its orders for play money
  void (*openTasks)();
  void (*openLevels)();
  void (*openHonour)();
  void (*openHelp)();
  void (*openAdvert)();  // null: it has none
};

// Base of the passes' screens. There is one class for each kind of screen; the career's derives from it and only names
// its pass.
class PassScreen : public Screen {
protected:
  explicit PassScreen(PassKind kind) : mKind(kind) {}
  BattlePassManager& Pass() const { return BattlePassManager::Of(mKind); }
  const PassLook& Look() const;
  void LoadHelp();  // the buttons of a `PassHelp`

  const PassKind mKind;
};
