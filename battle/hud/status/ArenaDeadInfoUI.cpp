#include "battle/hud/status/ArenaDeadInfoUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/status/ArenaDeadStatistics.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/TimeText.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

namespace {

constexpr std::uint32_t kDamageDone = 5, kDamageTaken = 57;

struct DamageKind {
  std::uint32_t stat;
  const char *text, *icon;
};
constexpr DamageKind kKinds[] = {
    {31, "ID_Damage_Gun", "tp_kaihuo_2"},     {32, "ID_Damage_Autocannon", "tp_kaihuo_1"},
    {33, "ID_Damage_Cannon", "tp_kaihuo_0"},  {34, "ID_Damage_Rocket", "tp_kaihuo_3"},
    {35, "ID_Damage_Missile", "tp_kaihuo_4"}, {36, "ID_Damage_Mine", "tp_kaihuo_5"},
    {37, "ID_Damage_Fire", "tp_biaoshi_re"},  {69, "ID_Damage_Artillery", "tp_kaihuo_0"},
    {74, "ID_Damage_Mortar", "tp_kaihuo_1"},
};

}  // namespace

void ArenaDeadInfoUI::HideUI() { UISetters::UpdateActive(mRoot, false); }

void ArenaDeadInfoUI::ShowUI() {
  const ArenaDeadStatistics& known = ArenaDeadStatistics::Ins();
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> killer = arena ? arena->GetVehicle(known.Killer_RemoteID) : nullptr;
  if (!mRoot || !killer) return;
  mRoot->SetActive(true);
  const auto set = [this](const char* label, std::string text) {
    UISetters::UpdateLabel(mRoot, label, std::move(text));
  };
  const StdVehicle* row = killer->Data().StdVehicle();
  set("KillerNameText", killer->Name);
  set("KillerVehicleText", row ? L(row->name) : "");
  set("KillTime", Format(L("ID_DeadDetailisDead"), GameUtil::FormatTimerToStringClockFixed(known.KillGameTime)));
  std::string helpers;
  for (const std::uint32_t id : known.ListAssist_RemoteID)
    if (const Ref<VehicleBase> helper = arena->GetVehicle(int(id)))
      helpers += (helpers.empty() ? "" : ", ") + helper->Name;
  set("AssistText", helpers.empty() ? "" : L("ID_DeadDetailAssist") + ": " + helpers);
  set("DamageInfo", L("ID_DeadDetailTakeDamage") + ": " + std::to_string(known.Value(kDamageTaken)));
  set("OwnerDeadCount", L("ID_DeadDetailisWreck") + ": " + std::to_string(known.Value(kDamageDone)));
  ShowDamages();
}

void ArenaDeadInfoUI::ShowDamages() {
  for (const auto& item : mItems) UISetters::UpdateActive(item, false);
  std::size_t line = 0;
  for (const auto& stat : ArenaDeadStatistics::Ins().BattleTakeDamage()) {
    const auto* kind = std::ranges::find(kKinds, std::uint32_t(stat.statID), &DamageKind::stat);
    if (kind == std::end(kKinds)) continue;
    if (line == mItems.size())
      mItems.push_back(UIBinding::NewUIObjectInstance(UIBinding::GetUIGameObject(mRoot, "DamageItem")));
    const Ref<engine::Node>& item = mItems[line++];
    UISetters::UpdateActive(item, true);
    UISetters::UpdateSprite(UIBinding::GetUIComponet<engine::Sprite>(item, "weaponicon"), kind->icon);
    UISetters::UpdateLabel(item, "DamageName", L(kind->text));
    UISetters::UpdateLabel(item, "DamageText", std::to_string(stat.value));
  }
}
