#include "battle/hud/combat/BattleKillEffectUI.h"

#include "battle/arena/ArenaTitles.h"
#include "battle/arena/KillList.h"
#include "battle/hud/parts/HudSound.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/visual/SideColors.h"
#include "tables/rows_battle.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

namespace {

struct Kind {
  const char* text = nullptr;
  std::string StdTitlemodule::* picture = &StdTitlemodule::module_3;
  int usual = 0;                                    // StdBattleEffect of killers without a banner of their own
  std::int32_t StdTitlemodule::* effect = nullptr;  // of the others
};
// Indexed by the effect number that the server sends. A plain kill has a banner only if the killer has earned their
// own, and so has what other servers announce besides.
constexpr Kind kKinds[] = {{},
                           {"ID_Kill_Plain", &StdTitlemodule::kill_1, 10006, &StdTitlemodule::StdBattleEffect2},
                           {"ID_Kill_First", &StdTitlemodule::kill_1, 12000, &StdTitlemodule::StdBattleEffect1},
                           {"ID_Kill_Double", &StdTitlemodule::kill_2, 12001, &StdTitlemodule::StdBattleEffect3},
                           {"ID_Kill_Triple", &StdTitlemodule::kill_3, 12002, &StdTitlemodule::StdBattleEffect4}};
constexpr std::size_t kUnnamed = 0, kPlain = 1;

// The banner of players who have earned none. Only they see it.
const StdTitlemodule& UsualBanner() {
  static const StdTitlemodule row = [] {
    StdTitlemodule usual;
    usual.module_1 = "kill.title";
    usual.module_2 = "kill.wing";
    usual.module_3 = "kill.wing2";
    usual.kill_1 = "kill.first";
    usual.kill_2 = "kill.second";
    usual.kill_3 = "kill.third";
    return usual;
  }();
  return row;
}

}  // namespace

void BattleKillEffectUI::Bind() {
  need("KillEffectOffset", mUIRoot);
  BattleEvents::Ins().streak += {this, &BattleKillEffectUI::OnStreak};
}

void BattleKillEffectUI::Update(float seconds) {
  if (mPlayTotalTime > 0 && (mPlayTotalTime -= seconds) <= 0) UpdateActive(mUIRoot, false);
}

bool BattleKillEffectUI::Concerns(const StdTitlemodule& row, const VehicleBase& killer) {
  enum { kOwn, kSide };
  return row.broadcastmode == kOwn ? killer.IsLocalVehicle() : row.broadcastmode != kSide || killer.IsTeam();
}

void BattleKillEffectUI::OnStreak(const BattleEvents::Streak& streak) {
  constexpr float kShown = 2;  // s
  if (!streak.vehicle) return;
  const StdTitlemodule* own = KillBannerOf(*streak.vehicle);
  const StdTitlemodule* row = own ? own : &UsualBanner();
  const auto number = std::size_t(streak.effect) < std::size(kKinds) ? std::size_t(streak.effect) : kUnnamed;
  const Kind& kind = kKinds[number];
  const bool hasOwnEffect = own && streak.target && !streak.target->IsLocalVehicle();  // instead of the usual one
  if (!hasOwnEffect && kind.usual && streak.vehicle->IsCameraFocused())
    streak.vehicle->EffectManager().PlayEffect(kind.usual);
  if (!streak.target) return;    // some servers remove destroyed vehicles first: the banner would lack a name
  if (!mRoot->Active()) return;  // the banner would appear when the screen over the battle closes
  if ((number <= kPlain && !own) || streak.target->IsLocalVehicle() || !Concerns(*row, *streak.vehicle)) return;
  const auto show = [this](const char* object, const std::string& picture) {
    UpdateSprite(GetUIComponet<engine::Sprite>(mUIRoot, object), picture);
  };
  show("KillCountBg", row->*kind.picture);
  show("KillTitleBg", row->module_1);
  for (const char* wing : {"KillFlyL01", "KillFlyR01"}) show(wing, row->module_2);
  for (const char* wing : {"KillFlyL02", "KillFlyR02"}) show(wing, row->module_3);
  UpdateLabel(mUIRoot, "KillCount", kind.text ? L(kind.text) : "");
  const auto name = [this](const char* label, const VehicleBase& vehicle) {
    UpdateLabel(GetUIComponet<engine::Label>(mUIRoot, label), NameInKills(vehicle), SideColorOf(vehicle));
  };
  name("KillA", *streak.vehicle);
  name("KillB", *streak.target);
  UpdateActive(mUIRoot, true);
  UICommonUtil::PlayAnimation(mUIRoot);
  const int effect = kind.effect ? row->*kind.effect : 0;
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (player && effect > 0)
    player->EffectManager().PlayEffect(effect);
  else
    PlayHudSound("ui_medal");
  mPlayTotalTime = kShown;
}
