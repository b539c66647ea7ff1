// Screens also close by other ways than their own button: a new login, a battle. Whatever they have changed in the hall
// is as before then.
#include "battle/stage/RunMapStageEvent.h"
#include "core/app/GameManager.h"
#include "engine/render/camera.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "net/session/NetSubsystem.h"
#include "scene/GameActor.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tests/rig/AllScreens.h"
#include "ui/UISubsystem.h"

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class CreatRoleUILogic;
class DepotMainUILogic;
class TyroLevelBagNewUILogic;

namespace {

// Each test leaves a third of the screens.
constexpr std::size_t kThirds = 3;

struct LeftScreens : testing::TestWithParam<std::size_t> {
  LeftScreens() {
    Tidy();
    rig.Step(5);
    place = GameActor::GetCachedCamera()->Node().Position();
  }

  // Ends what the last screens were about, and begins the events again that have ended meanwhile.
  void Tidy() {
    StartAllEvents(rig.World().lobby);
    UISubsystem::ClearAllUI();
    ASSERT_NO_FATAL_FAILURE(rig.Leave());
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
    rig.OpenNext(type);
    for (int wait = 0; wait < 10 && !rig.IsOpen(type); ++wait) rig.Step(0.3);  // the last one is still closing
    return rig.IsOpen(type);
  }

  // Leaves the screens in this way: ten at once, but each that changes the hall while it is on top.
  void LeaveEach(const std::function<void()>& leave) {
    constexpr std::size_t kAtOnce = 10;
    std::vector<const ScreenType*> open;
    std::size_t opened = 0, closed = 0;
    std::string names;  // of the closed ones
    for (const ScreenType* type : AllScreens::Part(GetParam(), kThirds)) {
      if (type == &kScreenType<DepotMainUILogic>) continue;
      if (type == &kScreenType<CreatRoleUILogic>) continue;  // only new players see it, before their first hall
      if (Open(*type)) {
        open.push_back(type);
        ++opened;
      } else {
        ++closed;
        names += std::string(type->name) + " ";
      }
      if (open.size() == kAtOnce || !Faults().empty() || OwnTeamRoom()) {
        ASSERT_NO_FATAL_FAILURE(Leave(std::exchange(open, {}), leave));
      }
    }
    if (!open.empty()) Leave(open, leave);
    EXPECT_TRUE(opened || AllScreens::Part(GetParam(), kThirds).size() < 2);
    // A career's season is a page of another screen, and midnight ends the war.
    EXPECT_LE(closed, 1u) << "these don't open: " << names;
  }

  void Leave(const std::vector<const ScreenType*>& open, const std::function<void()>& leave) {
    std::string names;
    for (const ScreenType* type : open) names += std::string(type->name) + " ";
    SCOPED_TRACE(names);
    leave();
    ASSERT_NO_FATAL_FAILURE(rig.Leave());
    rig.Step(3);
    EXPECT_EQ(Faults(), "");
    for (const ScreenType* type : open) {
      if (type == &kScreenType<TyroLevelBagNewUILogic>) continue;  // its offers may have ended
      EXPECT_TRUE(Open(*type)) << type->name << " doesn't open again";
      screen_ways::Leave();
      rig.Step(0.3);
    }
    ASSERT_NO_FATAL_FAILURE(Tidy());
  }

  AllScreens rig;
  engine::Vec3 place;  // of the camera
};

TEST_P(LeftScreens, TheConnectionDrops) {
  LeaveEach([this] {
    GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot);
    rig.Step(1);
  });
}

TEST_P(LeftScreens, ABattleBegins) {
  LeaveEach([this] {
    ASSERT_TRUE(RunMapStageEvent::Enter("ProvingGround"));
    ASSERT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_RunMap && !UIHelper::IsLoading(); }));
    StageSubsystem::EnterDepotStage();
  });
}

TEST_P(LeftScreens, MidnightPasses) {
  LeaveEach([this] {
    std::tm date = Clock::LocalDate();
    date.tm_sec = 58;
    date.tm_min = 59;
    date.tm_hour = 23;
    date.tm_isdst = -1;
    const std::int64_t end = std::mktime(&date);
    GlobalDatas& player = GlobalDatas::Datas();
    player.SetCurServerTime(player.CurServerTime() + end - Clock::UnixTime());
    rig.clock.SetUnixTime(end);
    rig.Step(5);
  });
}

INSTANTIATE_TEST_SUITE_P(, LeftScreens, testing::Range(std::size_t(0), kThirds));

}  // namespace
