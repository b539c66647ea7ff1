/*
 * Plays scripts of keys, text and touches against a battle display set up by HudRig, then reads
 * back what its nodes show. Messages enter through the BattleEvents singleton, and a Step lets the
 * display take them in before a check looks at a label. The first tests concern the chat: its
 * rows, its input line and who gets the keys while somebody types. The later ones turn to the
 * large map, touch controls, the list of players and timed notices. Roster, block list and
 * settings are singletons too, so a test fills in the ones it relies on itself.
 */
#include "battle/arena/ArenaRoster.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/hud/modes/ArenaBattleGifDes.h"
#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/setting/GameSetting.h"
#include "core/state/GlobalConfig.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/touch.h"
#include "io/input/InputSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "state/social/people/FriendDataManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "tests/rig/HudRig.h"

#include <gtest/gtest.h>

TEST(HudTalk, ShowsChatAndBlocksOtherKeysWhileTyping) {
  HudRig hud;
  hud.Begin();
  // Ten messages and a text that is typed but not yet sent: enough to overfill the rows and leave
  // the input open. The lambda is passed to Look at the end as well, so it has to work from a
  // closed input.
  const auto say = [&] {
    BattleEvents::Ins().chat({.remoteID = 2, .channel = 1, .text = "You won't\nget [ff0000]me"});
    for (int i = 0; i < 9; ++i)
      BattleEvents::Ins().chat({.remoteID = 3, .channel = 2, .text = "Line " + std::to_string(i)});
    hud.Play("key return tap", 0.2);
    hud.Play("text Behind the church", 0.2);
  };
  BattleEvents::Ins().chat({.remoteID = 2, .channel = 1, .text = "You won't\nget [ff0000]me"});
  hud.Step(0.1);
  // The line break has become a space, which keeps the message in one row. The colour tag appears
  // as plain characters, so players can't colour their text.
  EXPECT_EQ(hud.Text("Line1"), "[All] Player 2: You won't get [ff0000]me");
  // Without a sender, a message of channel 3 gets neither a channel nor a name in front.
  BattleEvents::Ins().chat({.channel = 3, .text = "The server restarts"});
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("Line2"), "The server restarts");
  say();
  EXPECT_EQ(hud.Text("Line1"), "[Team] Player 3: Line 1");
  EXPECT_EQ(hud.Text("Channel/Desc"), "Team");
  hud.Play("key tab tap");
  EXPECT_EQ(hud.Text("Channel/Desc"), "All");
  hud.Play("key m tap");
  EXPECT_FALSE(MapView::Ins().Enlarged());  // the key has typed a letter
  // Return closes the input, and from then on the letter m is a command again. The same key is
  // pressed before and after to show the difference.
  hud.Play("key return tap");
  EXPECT_FALSE(hud.Shown("Input"));
  hud.Play("key m tap");
  EXPECT_TRUE(MapView::Ins().Enlarged());
  hud.Play("key m tap");
  hud.Step(13);
  EXPECT_FALSE(hud.Shown("Line1"));
  hud.Play("key return tap", 0.2);
  EXPECT_TRUE(hud.Shown("Line1")) << "players who write can read old lines again";
  // Nothing has been typed, so this Return just closes the input, and the old lines disappear with
  // it.
  hud.Play("key return tap", 0.2);
  EXPECT_FALSE(hud.Shown("Line1"));
  hud.Look("chat", say);
  EXPECT_EQ(hud.Problems(), "");
}

TEST(HudTalk, WhoTypesWhenTheServerClosesTheChatCanDriveAgain) {
  HudRig hud;
  hud.Begin();
  hud.Play("key return tap", 0.2);
  EXPECT_TRUE(hud.Shown("Input"));
  GlobalConfig::Ins().EnableChat = false;
  // The display finds out about the setting in its next update, hence the step before the check.
  // The input has to close then, or it would keep the keys for itself.
  hud.Step(0.1);
  EXPECT_FALSE(hud.Shown("Input"));
  hud.Play("key m tap");
  EXPECT_TRUE(MapView::Ins().Enlarged());
  // The setting belongs to a singleton and not to the rig, so it is put back. EXPECT doesn't leave
  // a test when it fails, so this line is still reached.
  GlobalConfig::Ins().EnableChat = true;
}

// Players press Enter to leave an introduction. The chat under it would take their keys.
TEST(HudTalk, TheChatDoesNotOpenUnderAnotherScreen) {
  HudRig hud;
  hud.Begin();
  UISubsystem::PushUIPlugin<ArenaBattleGifDes>();
  hud.Step(0.5);
  hud.Play("key return tap", 0.2);
  UISubsystem::CloseUI(UISubsystem::GetUI<ArenaBattleGifDes>());
  hud.Step(0.5);
  EXPECT_FALSE(hud.Shown("Input"));
  // The same key opens the chat once the introduction is gone, which proves that the screen alone
  // held it back before.
  hud.Play("key return tap", 0.2);
  EXPECT_TRUE(hud.Shown("Input"));
}

// The others on their side are computer players.
TEST(HudTalk, InADuelPlayersLearnThatNobodyReadsALineToTheirSide) {
  HudRig hud;
  hud.Begin();
  // Player 3 shares camp 1 with "ann" but has no roleId, as computer players do. "bob" has one but
  // is on the other side, so a line to the team has no reader.
  ArenaRoster::Ins().Fill({{.roleIndex = 1, .camp = 1, .roleId = "ann"},
                           {.roleIndex = 2, .camp = 0, .roleId = "bob"},
                           {.roleIndex = 3, .camp = 1}},
                          1);
  hud.Play("key return tap", 0.2);
  hud.Play("text gg", 0.2);
  hud.Play("key return tap", 0.2);
  EXPECT_EQ(hud.Text("Line1"), "Nobody else on your side can read this");
  // The refused text must still be in the input when it opens again. Tab then changes the channel
  // from the team to all, and the next Return empties the field because the line has really gone
  // out.
  hud.Play("key return tap", 0.2);
  const auto input = hud.Find("Input")->Get<engine::InputField>();
  EXPECT_EQ(input->Value(), "gg") << "it can be sent to all";
  hud.Play("key tab tap", 0.2);
  hud.Play("key return tap", 0.2);
  EXPECT_EQ(input->Value(), "");
}

TEST(HudTalk, HidesLinesOfBlockedPlayers) {
  HudRig hud;
  hud.Begin();
  std::vector<PROTO_ARENA_LOADING::TArenaPlayer> players(2);
  // A chat message carries just the remoteID, while a block names a roleId. The roster links the
  // two: remoteID 2 leads to "blocked", remoteID 3 to "other".
  players[0].roleIndex = 2;
  players[0].roleId = "blocked";
  players[1].roleIndex = 3;
  players[1].roleId = "other";
  ArenaRoster::Ins().Fill(players, 1);
  FriendDataManager::Ins().Apply(PROTO_FRIEND::TSM_FRIEND_BLACK_ADD{.BlackID = "blocked"});
  // The blocked player speaks first. The other's line is nevertheless in the first row, so a
  // hidden message doesn't leave a gap.
  for (const std::uint32_t id : {2, 3}) BattleEvents::Ins().chat({.remoteID = id, .channel = 1, .text = "Hello"});
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("Line1"), "[All] Player 3: Hello");
}

TEST(HudTalk, TheLargeMapShowsNamesOfTheChosenSides) {
  HudRig hud;
  engine::Node::New("map")->Add<EnvorimentSetter>()->MapSize = {400, 400};
  // Puts the twelve vehicles in a row along z. With 15 between them they stand from 35 to 200, far
  // enough apart for their names; with 0 they all stand at 20.
  const auto place = [&](float apart) {
    for (int id = 1; id <= 12; ++id) hud.Vehicle(id).SetLogicPosition({20, 0, 20 + apart * float(id)});
  };
  place(15);
  hud.Begin();
  // Counts labels with a text, not nodes, because a label may exist while its name is hidden.
  const auto names = [&] {
    std::vector<Ref<engine::Node>> labels;
    engine::FindAllBelow(*GameArenaManager::CanvasRootGameObject(), "ItemName", labels);
    return std::ranges::count_if(
        labels, [](const auto& label) { return !label->template Get<engine::Label>()->Text().empty(); });
  };
  EXPECT_EQ(names(), 0);
  hud.Play("key m tap", 0.2);
  const auto all = names();
  hud.Find("DisplayOurToggle")->Get<engine::UIToggle>()->SetValue(false);
  hud.Step(0.1);
  // Half of the twelve vehicles are on the player's side, so switching that side off takes away
  // six names.
  EXPECT_EQ(all - names(), 6);
  hud.Find("DisplayOurToggle")->Get<engine::UIToggle>()->SetValue(true);
  place(0);
  hud.Step(0.1);
  EXPECT_EQ(names(), 1) << "only the player's own: the others would lie on it";
  hud.Play("key m tap", 0.2);
  EXPECT_EQ(names(), 0);
}

// Everything that keys do can be done by touch.
TEST(HudTalk, TouchControlsOpenTheMapThePlayersAndTheChat) {
  HudRig hud;
  hud.Begin();
  // Finger 1 touches the place where the object is at that moment. The node is looked up for each
  // call, since opening the map or a list changes what is on the screen.
  const auto touch = [&](const char* how, const char* object) {
    const engine::Vec2 at = engine::ToScreen(*hud.Find(object));
    hud.Play(Format("touch 1 {0} {1} {2}", how, at.x, at.y), 0.2);
  };
  const auto tap = [&](const char* object) {
    touch("down", object);
    touch("up", object);
  };
  tap("VehicleName");
  const auto open = [&] { tap("MapTexture"); };
  open();
  EXPECT_TRUE(MapView::Ins().Enlarged() && hud.Shown("QuickTalkItem"));
  EXPECT_FALSE(hud.Shown("ChatButton")) << "the map has its place";
  tap("CloseMap");
  EXPECT_FALSE(MapView::Ins().Enlarged());
  // The finger goes down on the button and is lifted in a corner of the screen. The list stays
  // open nevertheless, and a separate tap elsewhere closes it.
  touch("down", "PlayersButton");
  hud.Play("touch 1 up 5 5");
  EXPECT_FALSE(UISubsystem::IsTop<ArenaBattleUI>());
  hud.Play("touch 1 down 700 400");
  hud.Play("touch 1 up 700 400", 0.4);
  EXPECT_TRUE(UISubsystem::IsTop<ArenaBattleUI>());
  // Compared with its earlier value, because the camera setting may have either value when the
  // test begins.
  const bool near = GameSetting::IsBattleCameraNear();
  tap("CameraButton");
  EXPECT_NE(GameSetting::IsBattleCameraNear(), near);

  tap("ChatButton");
  tap("Channel");
  EXPECT_EQ(hud.Text("Channel/Desc"), "All");
  EXPECT_TRUE(hud.Shown("Input"));
  hud.Play("text Behind the church");
  hud.Play("key return tap");  // of the on-screen keyboard
  EXPECT_FALSE(hud.Shown("Input"));
  EXPECT_TRUE(hud.Shown("PadUp"));
  hud.Look("fingersmap", open);
  EXPECT_EQ(hud.Problems(), "");
}

// Also below a teammate who has respawned meanwhile.
TEST(HudTalk, TheMapDrawsWrecksBelowOtherVehicles) {
  HudRig hud;
  hud.Begin();
  // Two teammates die one after the other, and the first of them comes back. Vehicle 5 is then the
  // only wreck and must lie below vehicle 3, whose icon was a wreck's a moment ago.
  for (const int teammate : {3, 5}) {
    hud.Vehicle(teammate).OnDie(0, false, 0);
    hud.Step(0.1);
  }
  hud.Vehicle(3).OnRelive();
  hud.Step(0.1);
  std::vector<bool> wrecks;  // from the lowest on
  // Siblings are drawn in their order, so the first child lies lowest. A wreck is recognised by
  // the half-transparent grey of its icon.
  for (engine::Node* const item : engine::FindBelow(*GameArenaManager::CanvasRootGameObject(), "Flags")->Children())
    if (item->name == "Item" && item->ActiveSelf())
      wrecks.push_back(UIBinding::GetUIComponet<engine::Sprite>(item, "Icon")->color ==
                       engine::Color{0.5f, 0.5f, 0.5f, 0.8f});
  // An assertion, since front() of an empty vector is undefined. With more than two icons, the
  // first place also says something about the order.
  ASSERT_GT(wrecks.size(), 2u);
  EXPECT_TRUE(wrecks.front());
  // The respawned vehicle must have lost its grey, or there would be two.
  EXPECT_EQ(std::ranges::count(wrecks, true), 1);
}

TEST(HudTalk, AClickOnTheKeyOfTheListOfPlayersOpensIt) {
  HudRig hud(EBattleMode::EBattleModeNormal, 12, true);  // spectators always have a cursor
  hud.Begin();
  hud.Click("Op5");
  hud.Step(0.3);
  EXPECT_FALSE(UISubsystem::IsTop<ArenaBattleUI>());
}

TEST(HudTalk, SignsShowOnTheMapForTwoSeconds) {
  HudRig hud;
  hud.Begin();
  // Opens the map with the key that also closes it, so the map has to be closed before each call.
  // That is why it is closed again before Look.
  const auto sign = [&] {
    hud.Play("key m tap");
    PROTO_ARENA_LOGIC::TSM_CAMP_BOARDCAST message{.remoteID = 3};
    message.data.Make() = {.cmd = 1, .data = {0.25f, -0.1f}};
    BattleEvents::Ins().sign(message);
    hud.Step(0.5);
  };
  EXPECT_TRUE(hud.Shown("Clock") && hud.Shown("KeyLegend/Aim"));
  sign();
  EXPECT_FALSE(hud.Shown("Clock") || hud.Shown("KeyLegend/Aim")) << "the large map has their place";
  EXPECT_TRUE(hud.Shown("Mark"));
  EXPECT_EQ(hud.Text("QuickTalkItem/Name"), "Attack!");
  // Together with the half second inside the lambda, 2.5 seconds have passed since the sign came.
  hud.Step(2);
  EXPECT_FALSE(hud.Shown("Mark"));
  hud.Play("key m tap");
  EXPECT_TRUE(hud.Shown("Clock") && hud.Shown("KeyLegend/Aim"));
  hud.Look("map", sign);
}

TEST(HudTalk, TheMapShowsSpeakersThatThePlayerSees) {
  HudRig hud;
  hud.Begin();
  const auto speaks = [&](int id, bool seen) {
    // Waits until the bubble of the call before has gone. Otherwise the friend's would still be
    // visible when the unseen enemy is checked.
    hud.Step(3.5);
    hud.Vehicle(id).AntiLight = seen;
    hud.Vehicle(id).VehicleScenery::HideInGrassViewFlag = !seen;
    Hud<MipmapUI>()->ShowSpeaker(hud.arena.GetVehicle(id), *GetMetaData<StdQuickTalk>(1));
    return hud.Shown("Says");
  };
  constexpr int kEnemy = 2, kFriend = 3;
  // Teammates show up whether seen or not; an enemy shows up only when seen, or the map would give
  // away its place.
  EXPECT_TRUE(speaks(kFriend, false));
  EXPECT_FALSE(speaks(kEnemy, false));
  EXPECT_TRUE(speaks(kEnemy, true));
}

TEST(HudTalk, TheMapOfAMissionShowsTeammatesWhoCallForHelp) {
  HudRig hud(EBattleMode::EBattleModePVEEscort);
  hud.Begin();
  Hud<MipmapUI>()->ShowSpeaker(hud.arena.GetVehicle(3), *GetMetaData<StdQuickTalk>(3));
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("Says"));
}

TEST(HudTalk, ANoticeWithoutAFullSecondStaysUntilTheNext) {
  HudRig hud(EBattleMode::EBattleModeInfinite);
  hud.Begin();
  // The time is in milliseconds. 999 holds no full second, so the notice is still there after 4.6
  // seconds, while 2000 ends well within the same wait.
  const auto announce = [&](std::uint32_t time) {
    BattleEvents::Ins().notice({.content = "ID_QuickTalk_1", .time = time});
    hud.Step(1.6);
  };
  announce(999);
  hud.Step(3);
  EXPECT_TRUE(hud.Shown("NoticeText"));
  announce(2000);
  hud.Step(3);
  EXPECT_FALSE(hud.Shown("NoticeText"));
}
