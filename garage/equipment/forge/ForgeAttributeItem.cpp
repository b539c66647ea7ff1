/*
 * Shows one forged attribute of a weapon and plays an effect when it differs from what the cell
 * showed before. Show keeps the weapon, the number and the attribute of its last call, and
 * compares the next call with them.
 */
#include "garage/equipment/forge/ForgeAttributeItem.h"

#include "base/Format.h"
#include "core/setting/FirstLook.h"
#include "ui/language/StringMessageLoc.h"

#include <numeric>
#include <utility>

void ForgeAttributeItem::LoadUI() {
  AttributeItem::LoadUI();
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSelect(mNumber); }});
  ExplainWhileHeld();
}

void ForgeAttributeItem::Show(const EquipForging::Equip& equip, std::uint32_t number, bool chosen) {
  const EquipForging::Place* place = EquipForging::PlaceOf(equip, number);
  const AttributeData now = ForgedAttribute(place), before = std::exchange(mForged, now);
  // The old weapon and number must be read before they are overwritten. If either differs, the
  // cell now stands for another slot, and its previous attribute is no basis for comparison.
  const bool sameSlot = std::exchange(mWeapon, equip.EquipID) == equip.EquipID && mNumber == number;
  mNumber = number;
  Init(now, int(number) - 1);
  const bool isNew =
      place && FirstLook(Format("ForgeUnlockAttri_{0}_{1}_{2}", equip.EquipID, number, place->Prop->Value));
  // The same slot is compared with its previous attribute, and a slot seen for the first time with
  // an empty one. Otherwise now is compared with itself, so there is no difference to play.
  PlayChange(sameSlot ? before : isNew ? AttributeData() : now, now);
  UpdateActive("SelectSprite", chosen);
  UpdateLabel("TimesLabel", place ? Format(L("ID_ForgeTimesOf"), place->ForgeCount) : std::string());
}

AttributeData ForgedAttribute(const EquipForging::Place* place) {
  if (!place) return {};
  return {.kind = EquipForging::KindOf(*place->Prop), .value = place->Prop->Value, .colour = int(place->Prop->Color)};
}

std::vector<std::uint32_t> ForgePlaces(const EquipForging::Equip& equip) {
  std::vector<std::uint32_t> numbers(std::size_t(EquipForging::Places(equip)));
  std::iota(numbers.begin(), numbers.end(), 1);
  return numbers;
}
