/*
 * Fills the death panel from what ArenaDeadStatistics has recorded: the killer, the helpers and
 * the damage taken by kind of weapon. ShowUI writes the texts, then lets ShowDamages fill the rows
 * and OpenList apply the open or closed state. Rows are created when first needed and used again
 * for later deaths.
 */
#include "battle/hud/status/ArenaDeadInfoUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/KillList.h"
#include "battle/hud/combat/BattleStatLooks.h"
#include "battle/hud/status/ArenaDeadStatistics.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/TimeText.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

constexpr std::uint32_t kDamageDone = 5, kDamageTaken = 57;

// Only these ids get a row of their own; the rest of the damage ends up in the last row.
// BattleTakeDamage has its own list of the same ids, so a new kind must be added in both places.
constexpr std::pair<std::uint32_t, const char*> kKinds[] = {
    {31, "ID_Damage_Gun"},    {32, "ID_Damage_Autocannon"}, {33, "ID_Damage_Cannon"},
    {34, "ID_Damage_Rocket"}, {35, "ID_Damage_Missile"},    {36, "ID_Damage_Mine"},
    {37, "ID_Damage_Fire"},   {69, "ID_Damage_Artillery"},  {74, "ID_Damage_Mortar"},
};

}  // namespace

void ArenaDeadInfoUI::HideUI() { UISetters::UpdateActive(mRoot, false); }

void ArenaDeadInfoUI::ShowUI() {
  const ArenaDeadStatistics& known = ArenaDeadStatistics::Ins();
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!mRoot || !arena) return;
  const Ref<VehicleBase> killer = arena->GetVehicle(known.Killer_RemoteID);
  // The roster keeps players who have left. Computer opponents of missions aren't in it.
  const LoadingPlayerInfo* stat = ArenaRoster::Ins().Player(std::uint32_t(known.Killer_RemoteID));
  // One source is enough: the vehicle while the arena has it, otherwise the roster. With neither,
  // the panel stays as it was.
  if (!killer && !stat) return;
  mRoot->SetActive(true);
  const auto set = [this](const char* label, std::string text) {
    UISetters::UpdateLabel(mRoot, label, std::move(text));
  };
  // Without a killer, stat can't be null here, because the check above has returned if both are
  // missing.
  const StdVehicle* row = killer ? killer->Data().StdVehicle() : GetMetaData<StdVehicle>(stat->Player.stdVehidleID);
  const bool suicide = killer && killer->IsLocalVehicle();
  // This hides the counts of kills, deaths and supports below. The name doesn't need stat in this
  // case, since killer is set.
  if (suicide) stat = nullptr;
  set("KillerText",
      suicide ? L("ID_DeadDetailHimself")
              : Format(L("ID_DeadDetailKilledAt"), GameUtil::FormatTimerToStringClockFixed(known.KillGameTime)));
  const std::string name = suicide  ? ""
                           : killer ? killer->Name
                                    : std::string(stat->Player.rolename),
                    kind = row ? L(row->name) : "";
  set("KillerNameText", name);
  set("KillerVehicleText", kind == name ? "" : kind);  // buildings have no other name
  const auto show = [this](const char* object, bool shown) {
    UISetters::UpdateActive(UIBinding::GetUIGameObject(mRoot, object), shown);
  };
  show("KillerAbout", !suicide);
  show("KillerStat", stat != nullptr);
  if (stat)
    for (const auto& [label, count] :
         {std::pair("Killcount", stat->KillCount), std::pair("Deathcount", stat->DeathCount),
          std::pair("Supportcount", stat->SupportCount)})
      set(label, std::to_string(count));
  std::string helpers;
  // Helpers whose vehicle the arena doesn't find are left out; if none remains, the whole line is
  // hidden.
  for (const std::uint32_t id : known.ListAssist_RemoteID)
    if (const Ref<VehicleBase> helper = arena->GetVehicle(int(id))) AppendAnd(helpers, NameInKills(*helper));
  set("AssistText", helpers.empty() ? "" : Format(L("ID_DeadDetailAssist"), helpers));
  show("AssistText", !helpers.empty());
  set("DamageInfo", Format(L("ID_DeadDetailTakeDamage"), known.Value(kDamageTaken)));
  set("OwnerDeadCount", Format(L("ID_DeadDetailisWreck"), known.Value(kDamageDone)));
  ShowDamages();
  // mOpen is kept between deaths, so the list appears as the player last left it.
  OpenList(mOpen);
}

void ArenaDeadInfoUI::OnShowHideDetail() { OpenList(!mOpen); }

// The label names what the next press does, so an open list offers to close it.
void ArenaDeadInfoUI::OpenList(bool open) {
  mOpen = open;
  UISetters::UpdateActive(UIBinding::GetUIGameObject(mRoot, "DamageList"), open);
  UISetters::UpdateLabel(UIBinding::GetUIGameObject(mRoot, "ShowHideDetail"), "Text",
                         L(open ? "ID_CloseDeadDetail" : "ID_OpenDeadDetail"));
}

void ArenaDeadInfoUI::ShowDamages() {
  // All rows are hidden first and then taken again from the front; otherwise a death with fewer
  // kinds of damage would still show rows of the one before.
  for (const auto& item : mItems) UISetters::UpdateActive(item, false);
  std::size_t line = 0;
  std::uint32_t other = ArenaDeadStatistics::Ins().Value(kDamageTaken);  // falls, collisions, armour plates
  for (const auto& stat : ArenaDeadStatistics::Ins().BattleTakeDamage()) {
    const auto* kind = std::ranges::find(kKinds, stat.statID, &std::pair<std::uint32_t, const char*>::first);
    if (kind == std::end(kKinds)) continue;
    ShowDamage(line++, BattleStatLook::Of(stat.statID).icon, L(kind->second), stat.value);
    // The minimum keeps the unsigned rest from wrapping below zero. With 500 in total and kinds of
    // 300 and 250, it goes from 500 to 200 to 0, and no row for other damage appears.
    other -= std::min(other, std::uint32_t(stat.value));
  }
  if (other > 0) ShowDamage(line, "damage.other", L("ID_BattleOtherDamage"), other);
}

// `line` may be at most the number of existing rows: that value adds one, a higher one would read
// past the end. ShowDamages keeps to this by counting up from 0 without gaps.
void ArenaDeadInfoUI::ShowDamage(std::size_t line, std::string icon, std::string name, std::uint32_t value) {
  if (line == mItems.size())
    mItems.push_back(UIBinding::NewUIObjectInstance(UIBinding::GetUIGameObject(mRoot, "DamageItem")));
  const Ref<engine::Node>& item = mItems[line];
  UISetters::UpdateActive(item, true);
  UISetters::UpdateSprite(UIBinding::GetUIComponet<engine::Sprite>(item, "weaponicon"), std::move(icon));
  UISetters::UpdateLabel(item, "DamageName", std::move(name));
  UISetters::UpdateLabel(item, "DamageText", std::to_string(value));
}
