// Screens also close by other ways than their own button: a new login, a battle. Whatever they have changed in the hall
// is as before then. SCREEN=LotteryUILogic tests one alone.
#include "battle/stage/RunMapStageEvent.h"
#include "core/app/GameManager.h"
#include "engine/components.h"
#include "engine/render/renderer.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/stage/ComingBack.h"
#include "net/session/NetSubsystem.h"
#include "scene/GameActor.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tests/rig/LobbyRig.h"
#include "ui/ScreenTable.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <string_view>

class DepotMainUILogic;

namespace {

struct LeftScreens : testing::Test {
  LeftScreens() {
    rig.Login("Ann", 40);
    rig.World().lobby.Do("all vehicles", [&] {
      localserver::Player player = rig.Player();
      (*rig.World().lobby.FindCheat("vehicle"))(player, {});
    });
    EXPECT_TRUE(Home());
    rig.Step(5);
    place = GameActor::GetCachedCamera()->Node().Position();
  }

  // The main screen is open alone, once everything that opens by itself has been closed.
  bool Home() {
    return rig.Until([this] {
      if (!rig.InLobby() || ComingBack::Ins().Now() != ComingBack::Phase::Up) return false;
      if (UISubsystem::IsTop<DepotMainUILogic>()) return true;
      if (!UISubsystem::IsAnimationUI()) UISubsystem::PopUIPlugin();
      return false;
    });
  }

  std::string Faults() {
    const auto vehicle = DepotVehicleDatas::Ins().GetCurDepotVehicle();
    const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
    std::string faults;
    if (!vehicle || vehicle->IsGone()) return "there is no vehicle";
    if (vehicle->Vehicle != SelectedVehicle::Ins().Get()) faults += "another vehicle; ";
    const Ref<engine::Node> model = vehicle->GetVehicleVisual()->GetGameObject();
    if (!model || !model->Active()) faults += "the vehicle is hidden; ";
    if (camera->mask == 0) faults += "the camera is off; ";
    if (const float way = engine::Distance(camera->Node().Position(), place); way > 0.5f)
      faults += Format("the camera is {0} m away; ", way);
    const Ref<engine::Node> wall = engine::Find("WallOffset");
    if (!wall || !wall->Active()) faults += "the wall is empty; ";
    return faults;
  }

  bool Open(const ScreenType& type) {
    UISubsystem::PushUIPlugin(type, {}, {});
    rig.Step(1);
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible();
  }

  // Leaves every screen in this way, and opens it again.
  void LeaveEach(const std::function<void()>& leave) {
    const char* one = std::getenv("SCREEN");
    for (const ScreenTable::Entry& screen : std::vector(ScreenTable::Ins().All())) {
      const ScreenType& type = *screen.row.type;
      if (one ? type.name != one : !IsOfLobby(screen)) continue;
      SCOPED_TRACE(type.name);
      if (!Open(type)) continue;  // shows nothing without a parameter
      leave();
      ASSERT_TRUE(Home());
      rig.Step(3);
      EXPECT_EQ(Faults(), "");
      EXPECT_TRUE(Open(type)) << "it doesn't open again";
      ASSERT_TRUE(Home());
    }
  }

  static bool IsOfLobby(const ScreenTable::Entry& screen) {
    return screen.path.starts_with("GuiPrefab/") && screen.row.type != &kScreenType<DepotMainUILogic>;
  }

  LobbyRig rig;
  engine::Vec3 place;  // of the camera
};

TEST_F(LeftScreens, TheConnectionDrops) {
  LeaveEach([this] {
    GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot);
    rig.Step(1);
  });
}

TEST_F(LeftScreens, ABattleBegins) {
  LeaveEach([this] {
    ASSERT_TRUE(RunMapStageEvent::Enter("ProvingGround"));
    ASSERT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_RunMap && !UIHelper::IsLoading(); }));
    StageSubsystem::EnterDepotStage();
  });
}

TEST_F(LeftScreens, MidnightPasses) {
  LeaveEach([this] {
    std::tm date = Clock::LocalDate();
    date.tm_sec = 58, date.tm_min = 59, date.tm_hour = 23, date.tm_isdst = -1;
    const std::int64_t end = std::mktime(&date);
    GlobalDatas& player = GlobalDatas::Datas();
    player.SetCurServerTime(player.CurServerTime() + end - Clock::UnixTime());
    rig.clock.SetUnixTime(end);
    rig.Step(5);
  });
}

}  // namespace
