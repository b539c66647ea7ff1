#include "garage/equipment/forge/ForgeAttributeItem.h"

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"

#include <numeric>
#include <utility>

// The cell's effect for this change, or null.
static const char* EffectOfForging(const AttributeData& before, const AttributeData& now) {
  if (!now.kind) return nullptr;
  if (!before.kind) return "UnlockEffect";
  if (before.kind->id != now.kind->id) return "ChangeEffect";
  return before.value != now.value || before.colour != now.colour ? "ForgeEffect" : nullptr;
}

void ForgeAttributeItem::LoadUI() {
  AttributeItem::LoadUI();
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSelect(mNumber); }});
  ExplainWhileHeld();
}

void ForgeAttributeItem::Show(const EquipForging::Equip& equip, std::uint32_t number, bool chosen) {
  const EquipForging::Place* place = EquipForging::PlaceOf(equip, number);
  const AttributeData now = ForgedAttribute(place), before = std::exchange(mForged, now);
  const bool sameSlot = std::exchange(mWeapon, equip.EquipID) == equip.EquipID && mNumber == number;
  mNumber = number;
  Init(now, int(number) - 1);
  if (const char* effect = sameSlot ? EffectOfForging(before, now) : nullptr)
    UIHelper::PlayParticleFor(Part<engine::Node>(effect), 1.5);
  Shown("SelectSprite", chosen);
  Text("TimesLabel", place ? Format(L("ID_ForgeTimesOf"), place->ForgeCount) : std::string());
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
