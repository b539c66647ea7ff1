/*
 * Gathers weapon screens into one constant table, a row for each class that is passed to Add, and
 * hands it out as a span. EquipForgeSelectUILogic has no row, because EquipForgeUILogic adds it as
 * a sub UI of its own.
 */
#include "garage/equipment/forge/EquipForgeAttributeViewUILogic.h"
#include "garage/equipment/forge/EquipForgeInheritUILogic.h"
#include "garage/equipment/forge/EquipForgeUILogic.h"
#include "garage/equipment/screens/EquipRemouldUILogic.h"
#include "garage/equipment/screens/EquipSelectListUILogic.h"
#include "garage/equipment/screens/EquipcomparisonUILogic.h"
#include "garage/equipment/skills/EquipSkillHandleUILogic.h"
#include "garage/equipment/skills/EquipSkillViewUILogic.h"
#include "garage/equipment/storage/EquipBatchDecomposeUILogic.h"
#include "garage/equipment/storage/EquipInfoUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> EquipScreens() {
  // A span owns nothing, so the table has to be static: a plain local array would be gone when the
  // caller reads it.
  static constexpr ScreenRow kScreens[] = {Add<EquipBatchDecomposeUILogic>(), Add<EquipForgeAttributeViewUILogic>(),
                                           Add<EquipForgeInheritUILogic>(),   Add<EquipForgeUILogic>(),
                                           Add<EquipInfoUILogic>(),           Add<EquipRemouldUILogic>(),
                                           Add<EquipSelectListUILogic>(),     Add<EquipSkillHandleUILogic>(),
                                           Add<EquipSkillViewUILogic>(),      Add<EquipcomparisonUILogic>()};
  return kScreens;
}
