/*
 * Runs the test drive's two buttons: one sends a request for another target, the other goes back
 * to the depot.
 */
#include "battle/hud/modes/TestDriveUI.h"

#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"

namespace {
constexpr float kCooldown = 30;  // s
}

void TestDriveUI::Bind() {
  need("CreatTargetButton").click(this, &TestDriveUI::OnCreatTargetVehicle);
  need("QuitTryDriveButton").click([](Ref<engine::Node>) { ArenaBattleUI::BackToDepot(); });
  need("CD", mCreatTargetCD);
}

void TestDriveUI::Update(float seconds) {
  UpdateActive(mRoot, !MapView::Ins().Enlarged());  // its phrases cover the buttons on narrow screens
  mCreateCDTime = std::max(0.f, mCreateCDTime - seconds);
  // The fill shows the share of the wait that is left: 20 of 30 s gives two thirds.
  if (mCreatTargetCD) mCreatTargetCD->fillAmount = mCreateCDTime / kCooldown;
}

void TestDriveUI::OnCreatTargetVehicle(Ref<engine::Node>) {
  // Taps during the wait send nothing and don't prolong it.
  if (mCreateCDTime > 0) return;
  mCreateCDTime = kCooldown;
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_TESTDRIVE_CHANGE_VEHICLE);
}
