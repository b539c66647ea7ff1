// Screens also close by other ways than their own button: a new login, a battle. Whatever they have changed in the hall
// is as before then. SCREEN=LotteryUILogic tests one alone.
//
// Not part of ./test yet, since nobody has seen all screens pass: --gtest_also_run_disabled_tests runs it.
#include "battle/stage/RunMapStageEvent.h"
#include "core/app/GameManager.h"
#include "engine/components.h"
#include "engine/render/camera.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/stage/ComingBack.h"
#include "net/session/NetSubsystem.h"
#include "scene/GameActor.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tests/rig/LobbyRig.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <string_view>

class CreatRoleUILogic;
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
      if (StageSubsystem::CurStateType() != StageType_Depot || UIHelper::IsLoading() ||
          ComingBack::Ins().Now() != ComingBack::Phase::Up || !UISubsystem::GetTopUI())
        return false;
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
    rig.Step(0.6);
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible();
  }

  // Leaves all screens in this way, ten at once: one on top, and those that it covers. Then each opens again.
  void LeaveEach(const std::function<void()>& leave) {
    constexpr std::size_t kAtOnce = 10;
    std::vector<const ScreenType*> all;
    const char* one = std::getenv("SCREEN");
    for (const ScreenTable::Entry& screen : ScreenTable::Ins().All())
      if (one ? screen.row.type->name == one : IsOfLobby(screen)) all.push_back(screen.row.type);
    for (std::size_t first = 0; first < all.size(); first += kAtOnce) {
      std::vector<const ScreenType*> open;
      std::string names;
      for (std::size_t i = first; i < std::min(first + kAtOnce, all.size()); ++i)
        if (Open(*all[i])) open.push_back(all[i]), names += std::string(all[i]->name) + " ";  // others need a parameter
      SCOPED_TRACE(names);
      leave();
      ASSERT_TRUE(Home());
      rig.Step(3);
      EXPECT_EQ(Faults(), "");
      for (const ScreenType* type : open) EXPECT_TRUE(Open(*type)) << type->name << " doesn't open again";
      ASSERT_TRUE(Home());
    }
  }

  static bool IsOfLobby(const ScreenTable::Entry& screen) {
    const ScreenType* type = screen.row.type;
    return screen.path.starts_with("GuiPrefab/") && type != &kScreenType<DepotMainUILogic> &&
           type != &kScreenType<CreatRoleUILogic>;  // only new players see it, before their first hall
  }

  LobbyRig rig;
  engine::Vec3 place;  // of the camera
};

TEST_F(LeftScreens, DISABLED_TheConnectionDrops) {
  LeaveEach([this] {
    GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot);
    rig.Step(1);
  });
}

TEST_F(LeftScreens, DISABLED_ABattleBegins) {
  LeaveEach([this] {
    ASSERT_TRUE(RunMapStageEvent::Enter("ProvingGround"));
    ASSERT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_RunMap && !UIHelper::IsLoading(); }));
    StageSubsystem::EnterDepotStage();
  });
}

TEST_F(LeftScreens, DISABLED_MidnightPasses) {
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
