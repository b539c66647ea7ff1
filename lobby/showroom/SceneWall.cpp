/*
 * Fills the wall behind the hall's vehicle with the vehicle's name, rank and chart and the
 * player's own figures. The functions that write values go through PaintedWall, which creates the
 * widgets if there are none and also makes the wall visible. Those that only show or hide parts
 * use the bare wall and create nothing. All of them do nothing in a scene without the wall.
 */
#include "lobby/showroom/SceneWall.h"

#include "base/Format.h"
#include "engine/render/screen.h"
#include "engine/ui/drawn.h"
#include "engine/ui/layout.h"
#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "scene/GameActor.h"
#include "state/economy/vip/VipDatas.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/rows_vehicle.h"
#include "ui/ObjectUtil.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/uibase.h"

#include <algorithm>

using engine::Node;

namespace {

Ref<Node> Wall() { return GameActor::GetChildGameObject(engine::Find("GameLogic/3DUI Root"), "WallOffset"); }

// The wall with its widgets, which are created when they are first needed.
Ref<Node> PaintedWall() {
  const Ref<Node> wall = Wall();
  // A wall without children has not been painted yet, so the layout is made only once as long as
  // its widgets stay.
  if (wall && wall->Children().empty()) engine::Module<engine::Layouts>().Make("SceneWall", wall);
  UICommonUtil::SetActive(wall, true);
  return wall;
}

}  // namespace

void UICommonUtil::SetRadarData(const AVehicle& vehicle) {
  const Ref<Node> wall = PaintedWall();
  if (!wall || !vehicle.VehicleData()) return;
  UIBase::UpdateLabel(wall, "UsersName", L(vehicle.VehicleData()->name));
  const bool known = vehicle.IsOwn() || vehicle.SharedSetup;
  // For a vehicle that is neither owned nor shared, the sign shows rank 1 instead of its CurRank.
  const int rank = known ? vehicle.CurRank : 1;
  UIBase::UpdateSprite(UIBase::GetUIComponet<engine::Sprite>(wall, "qualitySide"), RankSign(rank));
  const auto values = VehiclePropertyManager::GetRadarParam(vehicle.Setup());
  if (const auto chart = UIBase::GetUIComponet<engine::UIGraphics>(wall, "Graphics"))
    chart->PointValues.assign(values.begin(), values.end());
}

void UICommonUtil::SetSceneWallMilitaryRankinfo(int rank) {
  const Ref<Node> wall = PaintedWall();
  if (!wall) return;
  UIBase::UpdateLabel(wall, "junjie_name", GetMilitaryRankName(rank));
  UIHelper::UpdateTexture(UIBase::GetUIComponet<engine::Picture>(wall, "junjie"),
                          UICommonUtil::MilitaryRankPicture(rank));
}

void UICommonUtil::SetSceneWallTotalInfo() {
  const Ref<Node> wall = PaintedWall();
  if (!wall) return;
  const std::uint32_t vip = VipDatas::Ins().GetVipLv();
  // The list may hold vehicles that are not the player's own, so its size would be too high. The
  // projection dereferences each entry, which must therefore not be null.
  const auto own = std::ranges::count_if(VehicleDatas::Ins().CurVehiclesHaveList, &AVehicle::IsOwn,
                                         &VehicleDatas::Vehicle::operator*);
  UIBase::UpdateLabel(wall, "zaiju_number", std::to_string(own));
  UIBase::UpdateLabel(wall, "tequan_number", Format("VIP {0}", vip));
  // At level 0 both the label and the gap beside it disappear.
  for (const char* ofVip : {"Gap", "tequan_number"}) SetActive(UIBase::GetUIGameObject(wall, ofVip), vip > 0);
}

void UICommonUtil::SetWallGameobjectActive(bool shown) { SetActive(Wall(), shown); }

void UICommonUtil::ShowWallWords(bool shown) {
  const Ref<Node> wall = Wall();
  if (!wall) return;
  // Switches every direct child of the wall, whatever it shows.
  for (Node* words : wall->Children()) words->SetActive(shown);
}

void UICommonUtil::ShowWallChart(int events) {
  constexpr float kNarrow = 1.5f;          // aspect ratio up to which panels cut off the words, too
  constexpr int kBeside = 2, kBefore = 4;  // buttons of events that leave the chart and the words free
  const Ref<Node> wall = Wall();
  if (!wall) return;
  // On a 16:9 display, about 1.78, three events leave the words but hide the chart, and five hide
  // both. At 4:3, about 1.33, the words are hidden for any number. The chart is set last, because
  // ShowWallWords would overwrite its state if it is a direct child of the wall.
  ShowWallWords(engine::Module<engine::Screen>().Aspect() > kNarrow && events <= kBefore);
  SetActive(UIBase::GetUIGameObject(wall, "Chart"), events <= kBeside);
}
