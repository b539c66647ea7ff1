// Screens as players meet them after a while: with a rich account, during events and sales, when something is sold out
// or used up, with a panel open. In each state everything must fit, and only what can be seen may react.
#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "engine/ui/shown.h"
#include "lobby/main/MainEntrances.h"
#include "localserver/economy/Charges.h"
#include "match/invitations/InvitUILogic.h"
#include "state/match/invitations/InvitManager.h"
#include "tests/rig/AllScreens.h"
#include "ui/language/StringMessageLoc.h"

class CommandRoomMainUILogic;
class DepotMainUILogic;
class MonthCardUILogic;
class OptionUILogic;
class ShopMainUILogic;
class TaskChallengeUILogic;

namespace {

struct ScreenStates : testing::Test {
  explicit ScreenStates(const std::function<void()>& beforeStart = {}) : rig(0, {}, beforeStart) {}
  void Open(const ScreenType& screen, const Param& param = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin(screen, {}, param);
    rig.Step(1);
    rig.CloseReceived();
  }
  void SetWidth(int width) {
    engine::Module<engine::Screen>() = {width, 750};
    rig.Step(0.1);
  }
  void Check(const std::string& state) {
    const int width = engine::Module<engine::Screen>().width;
    SCOPED_TRACE(Format("{0}, {1}", state, width));
    if (const auto top = UISubsystem::GetTopUI(); top && top->GetGameObject())
      ScreenChecks::Sizes(*top->GetGameObject(), ScreenChecks::Letters::MayShrink);
    ScreenChecks::Controls();
    ScreenChecks::Badges();
    ScreenChecks::CoveredLetters();
    ScreenChecks::UnseenTouchAreas();
    ScreenChecks::ListEnds();
    rig.Picture(Format("{0}-{1}", state, width));
  }
  void CheckAllWidths(const std::string& state) {
    for (const int width : {1000, 1750, 1334}) {
      SetWidth(width);
      Check(state);
    }
  }
  AllScreens rig;
};

TEST_F(ScreenStates, ARefreshThatCostsGold) {
  Open(kScreenType<ShopMainUILogic>, std::string("1|3001"));
  CheckAllWidths("surplus, free");
  rig.Click("RefreshButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("RefreshPrice"); }));
  CheckAllWidths("surplus, for gold");
}

TEST_F(ScreenStates, ThePrizesOfADrawOverItsPage) {
  Open(kScreenType<ShopMainUILogic>, std::string("11|2002"));
  CheckAllWidths("draws");
  rig.Click("PictureButton");
  rig.Step(0.5);
  CheckAllWidths("prizes of a draw");
}

TEST_F(ScreenStates, CardsOnSale) {
  rig.World().lobby.Do("a sale", [&] {
    localserver::Player player = rig.Player();
    (*rig.World().lobby.FindCheat("run"))(player, {"carddiscount", "4000"});
  });
  rig.Step(1);
  Open(kScreenType<MonthCardUILogic>);
  CheckAllWidths("cards on sale");
}

TEST_F(ScreenStates, ExchangesUsedUp) {
  Open(kScreenType<TaskChallengeUILogic>);
  for (int i = 0; i < 7; ++i) {
    rig.Click("ExchangeButton");
    rig.Step(1);
    if (rig.Shown("ObtainItemFrame")) rig.Click("ObtainItemFrame");
    rig.Step(1);
  }
  CheckAllWidths("exchanges used up");
}

TEST_F(ScreenStates, AnInvitationCoversNeitherTitlesNorBalances) {
  const auto covers = [](engine::Rect flag, engine::Rect area) {
    return flag.x < area.x + area.width && flag.x + flag.width > area.x && flag.y < area.y + area.height &&
           flag.y + flag.height > area.y;
  };
  for (const ScreenType* screen :
       {&kScreenType<DepotMainUILogic>, &kScreenType<CommandRoomMainUILogic>, &kScreenType<OptionUILogic>}) {
    Open(*screen);
    InvitManager::Ins().AddInvitMessage({.InvitationRoleID = "2", .StdModeID = 101, .Password = "", .MatchMode = 1});
    UISubsystem::GetUIPlugin<InvitUILogic>([](const Ref<InvitUILogic>& ui) { ui->ShowUI({}); });
    rig.Step(13);  // it folds up
    ASSERT_TRUE(rig.Shown("TeamFlag"));
    for (const int width : {1000, 1200, 1334}) {
      SetWidth(width);
      const std::string state = Format("invitation over {0}-{1}", screen->name, width);
      rig.Picture(state);
      const engine::Rect flag = ScreenChecks::OnScreen(*rig.Find("TeamFlag")->Get<engine::Widget>());
      const engine::Node& top = *UISubsystem::GetTopUI()->GetGameObject();
      const Ref<engine::Node> balances = engine::FindBelow(top, "RoleCurrencyGrid");
      const Ref<engine::Node> head = balances ? balances->Parent() : engine::FindBelow(top, "PopupHead");
      for (const engine::Node* beside : head->Children()) {
        const auto label = beside->Get<engine::Label>();
        if (label) EXPECT_FALSE(covers(flag, ScreenChecks::OnScreen(*beside, ScreenChecks::TextArea(*label)))) << state;
      }
      if (balances) EXPECT_FALSE(covers(flag, ScreenChecks::OnScreen(*balances->Get<engine::Widget>()))) << state;
    }
  }
}

// All screens in each language. PICTURES=/tmp/a writes a screenshot of each.
struct ScreenStatesIn : ScreenStates, testing::WithParamInterface<SystemLanguage> {
  // The language counts from the start of the game on.
  ScreenStatesIn() : ScreenStates([] { GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(GetParam())); }) {}

  static bool IsOpen(const ScreenType& screen) {
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    return AllScreens::IsOpen(screen) || (top && top->GetSubTopUI());  // some are part of another one
  }
};

TEST_P(ScreenStatesIn, AllScreensDuringAllEvents) {
  ASSERT_EQ(StringMessageLoc::GameLanguage(), GetParam());
  Open(kScreenType<DepotMainUILogic>);  // also shows what the player has received by now
  for (const int width : {1000, 1750}) {
    SetWidth(width);
    for (const ScreenType* type : AllScreens::Part(0, 1, AllScreens::kAll)) {
      rig.CloseAll();
      WayTo(type->name) ? void(rig.OpenNext(*type)) : Open(*type);
      EXPECT_TRUE(IsOpen(*type)) << type->name
                                 << " hasn't opened: tests/rig/ScreenWays.h needs a line that says how players open it";
      Check(Format("{0}-{1}", type->name, StringMessageLoc::LanguageName(GetParam())));
    }
  }
}

// They also have a checkbox then, and players who can't pay everything see when they get more money.
TEST_P(ScreenStatesIn, OffersThatOpenAfterALogin) {
  rig.World().lobby.Do("earlier purchases", [&] {
    const localserver::Charges& charges = rig.World().lobby.Part<localserver::Charges>();
    charges.AddMoney(rig.Player(), -297);
    charges.Send(rig.Player());
  });
  Open(kScreenType<DepotMainUILogic>);  // also shows what the player has received by now
  for (const int width : {1000, 1750}) {
    SetWidth(width);
    for (const MainGreeting& greeting : MainEntrances::Ins().Greetings()) {
      if (!greeting.offer) continue;
      UISubsystem::ClearAllUI();
      greeting.open.run();
      rig.Step(1);
      Check(Format("{0} after a login-{1}", greeting.open.screen->name, StringMessageLoc::LanguageName(GetParam())));
    }
  }
}
INSTANTIATE_TEST_SUITE_P(, ScreenStatesIn,
                         testing::Values(SystemLanguage::English, SystemLanguage::ChineseSimplified,
                                         SystemLanguage::ChineseTraditional, SystemLanguage::Russian,
                                         SystemLanguage::Spanish, SystemLanguage::Vietnamese,
                                         SystemLanguage::Indonesian, SystemLanguage::Thai),
                         [](const auto& info) { return StringMessageLoc::LanguageName(info.param); });

}  // namespace
