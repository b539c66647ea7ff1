#pragma once

#include "engine/ui/label.h"

#include <string_view>

namespace UIHelper {

// The line below tabs that says what the chosen one is for. Its text has the id of the tab's text and "_Note"; for tabs
// without such a text the line is hidden.
//
//   TabNote  TabNote                                    in the layout, below the tabs
//   ShowTabNote(Find<engine::Label>("TabNote"), "ID_ForgeSlot");  // shows ID_ForgeSlot_Note
void ShowTabNote(const Ref<engine::Label>& note, std::string_view tab);

}  // namespace UIHelper
