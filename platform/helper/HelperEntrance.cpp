/*
 * Adds the buttons of the helper SDK to the events area of the main screen, each bound to one
 * module that decides whether it is shown and marked.
 */
#include "lobby/main/MainEntrances.h"
#include "platform/helper/HelperSDKManager.h"

void HelperEntrance(MainEntrances& main) {
  static constexpr struct {
    HelperSDKManager::HelperSDKModule module;
    std::string_view name, text;
  } kButtons[] = {
      {HelperSDKManager::Acitvity, "HelperSDKActivityButton", "ID_WenJuan"},
      {HelperSDKManager::PullNew, "HelperSDKPullNewButton", "ID_FenXiang"},
      {HelperSDKManager::Tactic, "HelperSDKTacticButton", "ID_SheQu"},
      {HelperSDKManager::Club, "HelperSDKClubButton", "ID_julebu"},
  };
  // Counts up from 1100 in the order of the table, so moving a row moves its button.
  int order = 1100;
  for (const auto& [module, name, text] : kButtons)
    main.Add({.name = name,
              .place = MainPlace::Events,
              .order = order++,
              .text = text,
              .open = {.run = [module] { HelperSDKManager::Ins().showActivitypotEntrance(module); }},
              .shown = [module] { return HelperSDKManager::Ins().IsThere(module); },
              .red = [module] { return HelperSDKManager::Ins().IsNew(module); },
              .ask =
                  [module] {
                    // Each button has this callback, but one request covers all modules, so only
                    // one of them sends it.
                    if (module == HelperSDKManager::Club)
                      HelperSDKManager::Ins().Ask();  // about all of them: somebody may have posted
                  }});
}
