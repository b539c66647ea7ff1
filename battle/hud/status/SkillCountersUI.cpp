/*
 * Lists the skill counters of the followed vehicle in three fixed slots. Bind looks up their nodes
 * once; Update refills them from the first slot on in each frame, so a slot isn't tied to one
 * skill.
 */
#include "battle/hud/status/SkillCountersUI.h"

#include "battle/hud/HudModes.h"
#include "battle/hud/modes/MissionPanels.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"

#include <algorithm>

void SkillCountersUI::Bind() {
  for (std::size_t i = 0; i < mItems.size(); ++i) {
    Item& item = mItems[i];
    item.object = GetUIGameObject(mRoot, "CounterItem" + std::to_string(i + 1));
    item.name = GetUIComponet<engine::Label>(item.object, "DisplayLabel");
    item.value = GetUIComponet<engine::Label>(item.object, "DisplayValue");
    item.most = GetUIComponet<engine::Label>(item.object, "DisplayMaxValue");
  }
  // The driving controls are below. In missions, their progress is above.
  const float top = MissionProgressUI::kModes.Holds(HudMode::CurrentMode()) ? 342 : 312;
  PlaceForFingers(GetUIGameObject(mRoot, "SkillCounters"), engine::Side::TopLeft, {22, top});
}

void SkillCountersUI::Update(float) {
  auto item = mItems.begin();
  if (mVehicle)
    for (const SkillCountersData& counter : mVehicle->SkillManager().SkillCountersDatas) {
      // Counters at 0 take no slot, and those that find all three taken are left out. With counts
      // of 0, 2, 0 and 5, the first two slots show 2 and 5, and the loop below hides the third.
      if (counter.CurHitCount == 0 || item == mItems.end()) continue;
      UpdateActive(item->object, true);
      UpdateLabel(item->name, counter.Name);
      UpdateLabel(item->value, std::to_string(counter.CurHitCount));
      UpdateLabel(item->most, "/" + std::to_string(counter.MaxCount));
      ++item;
    }
  for (; item != mItems.end(); ++item) UpdateActive(item->object, false);
}
