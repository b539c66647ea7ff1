/*
 * Maps the names of screens to code that brings each of them up with something to show, so that a
 * test can open them by name. `WayTo` looks for the first line of a name, and `OpenAsPlayersDo`
 * runs that line, or pushes the bare screen if there is none. A line either returns the screen's
 * parameter or opens the screen itself by a helper, a click, a request or a received message. Many
 * lines first set up singletons, the rig's lobby or an earlier screen, and they don't undo this,
 * so what one line sets can still be there when the next one runs.
 */
#pragma once

#include "activities/medals/MedalExchangeSelectUI.h"
#include "battle/arena/InterminableBuffs.h"
#include "battle/results/ShowResults.h"
#include "economy/draws/DrawOdds.h"
#include "economy/shop/screens/ShopRecomRwardUILogic.h"
#include "garage/equipment/storage/EquipBatchDecomposeUILogic.h"
#include "garage/remould/VehicleSkillLevelUpUILogic.h"
#include "garage/vehicles/screens/WonVehicleUILogic.h"
#include "lobby/notice/RollingNotice.h"
#include "lobby/unlock/FunctionUnlockUILogic.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/notice/NoticeModuleManager.h"
#include "state/match/GamePlayType.h"
#include "state/match/MatchRequests.h"
#include "state/match/custom_room/CustomRoomRequests.h"
#include "state/social/people/CommonReportParam.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/share/ShareRequests.h"
#include "tables/row_names.h"
#include "tables/rows_battle.h"
#include "tables/rows_guide.h"
#include "tables/rows_science.h"
#include "tests/rig/ScreenSubjects.h"
#include "ui/WidgetHelper.h"
#include "widgets/UIHelper.h"
#include "widgets/count/SelectControlParam.h"
#include "widgets/dialogs/GuideDialogData.h"
#include "widgets/items/GoodsSourceParam.h"
#include "widgets/tips/TipData.h"

#include <algorithm>
#include <functional>
#include <span>
#include <string_view>
#include <type_traits>

// These serve only as the type argument of `Push`, so a declaration does. `FunctionUnlockUILogic`
// needs its header, because a method is called on it below.
class CareerLogic;
class EquipForgeInheritUILogic;
class LoginAdUILogic;
class LotteryUILogic;
class MedalExchangeUILogic;
class ShopMainUILogic;

// How players open the screens that are about something: a weapon, a record of the server, a battle that has ended.
// All other screens open by themselves.
//
//   {"WonVehicleUILogic", [] { return WonVehicle{kPeregrine}; }},         // the screen's parameter
//   {"ToastUILogic", [] { UIHelper::ShowToast({L("ID_TeamFull")}); }},  // what opens it
struct ScreenWay {
  // Leaves `open` empty, which `OpenAsPlayersDo` answers with false. A plain nullptr picks this
  // constructor over the template, so it never gets as far as the call checks there.
  ScreenWay(std::string_view name, std::nullptr_t) : screen(name) {}  // it shows nothing outside of a battle
  // `way` is taken by value, so a function such as `Question` or `WithGuild` decays to a pointer
  // and is stored like a lambda.
  template <class F> ScreenWay(std::string_view name, F way) : screen(name) {
    // Evens out the two signatures. A callable that can run without arguments is called so, and
    // the others get the rig. The return type is deduced, so a callable that returns nothing still
    // returns nothing here, which the next step relies on.
    const auto go = [way]([[maybe_unused]] LobbyRig& rig) {
      if constexpr (std::is_invocable_v<F>)
        return way();
      else
        return way(rig);
    };
    // The return type decides who opens the screen. `MatchTimeUILogic` has a lambda that returns
    // `GamePlayType::Single_Game`, so `open` becomes a push of that value under the line's name.
    // The one of `MatchTeamUILogic` returns nothing, so `open` just runs it. A lambda that opens
    // its screen and also returns a value would therefore push a second time.
    if constexpr (std::is_void_v<std::invoke_result_t<decltype(go), LobbyRig&>>)
      open = go;
    else
      open = [name, go](LobbyRig& rig) { UISubsystem::PushUIPlugin(name, go(rig)); };
  }
  // A view, not a copy: the text must outlive the line, as the string literals in the table do.
  std::string_view screen;  // as in ui/screens.tsv
  // Can be empty, and calling an empty std::function throws, so test it first.
  std::function<void(LobbyRig& rig)> open;
};

// A screen that shows different things has several lines: `SeenScreens` looks at all, other tests take the first.
inline std::span<const ScreenWay> ScreenWays() {
  using namespace screen_ways;
  using Rig = LobbyRig;
  // Built once, at the first call, and kept until the program ends, so the returned span and
  // pointers into it stay valid. Building it runs none of the lambdas: lookups such as
  // `Weapon(kFiveStars)` wait until a line is opened, when the rig has its data. Among lines of
  // the same name the order counts, since `WayTo` stops at the first.
  static const ScreenWay kWays[] = {
      // weapons and parts
      {"EquipInfoUILogic", [] { return VehicleEquipParam::OfSpare(Weapon(kFiveStars)); }},
      {"EquipcomparisonUILogic", [] { return VehicleEquipParam::OfSpare(Weapon(kFinished)); }},
      {"EquipRemouldUILogic", [] { return VehicleEquipParam::OfSpare(Weapon(kFinished)); }},
      {"EquipForgeUILogic", [] { return PlaceOf(kFiveStars, 1); }},
      {"EquipForgeInheritUILogic", [] { return PlaceOf(kThreeStars, 1); }},
      {"EquipForgeAttributeViewUILogic", [] { return Weapon(kFiveStars); }},
      {"EquipSkillHandleUILogic", [] { return PlaceOf(kFiveStars, 0); }},
      {"EquipSkillViewUILogic", [] { return Weapon(kFiveStars); }},
      {"EquipSelectListUILogic",
       [](Rig& rig) {
         // The list belongs to another screen, so that one is pushed first, with a part to work
         // on, and its button leads on to the list. The lambda returns nothing, or the list would
         // be pushed again by name.
         Push<EquipForgeInheritUILogic>(rig, PlaceOf(kThreeStars, 1));
         rig.Click("AddEquip");
       }},
      {"EquipBatchDecomposeUILogic", [] { return EquipBreakParam{.picked = StoredEquip::All()}; }},
      {"AdPartEquipInfoUILogic", AdvancedPart},
      {"VehicleAdPartAttributeViewUILogic", AdvancedPart},
      {"CommandRoomEquipInfoUILogic", Piece},
      {"CommandRoomPropViewUILogic", Piece},

      // vehicles
      {"DriveVehicleInfoUILogic", [] { return SelectedVehicle::Ins().Get(); }},
      {"VehicleUpgradeUILogic", [] { return VehicleDatas::Ins().Of(kKestrel); }},
      {"VehicleRemouldUILogic", [] { return VehicleDatas::Ins().Of(kKestrel); }},
      {"VehicleSkillLevelUpUILogic", [] { return VehicleSkillParam{VehicleDatas::Ins().Of(kPeregrine)}; }},
      {"VehicleStudyUILogic", [] { return VehicleDatas::Ins().Of(kPeregrine); }},
      {"WonVehicleUILogic", [] { return WonVehicle{kPeregrine}; }},
      {"PaintRemouldUILogic", [] { return 1101; }},
      {"ReportMainUIlogic",
       [] {
         return CommonReportParam{
             .Type = ReportType::E_Chat, .ToRoleID = "2", .ToRoleName = "Bert", .ChatContent = "Duck!"};
       }},
      {"ShareUILogic", [] { DepotStageEvent::SendToServerVehicleMoment(kKestrel); }},
      {"PlayerInfoShareUILogic", [] { DepotStageEvent::SendToServerVehicleMoment(0); }},

      // items
      {"ObtainItemUILogic",
       [](Rig& rig) {
         // A helper opens this screen, while the lite one below takes the same `Obtained()` as its
         // parameter. The step lets the rig run on before the line ends.
         UIHelper::ShowObtainItem(Obtained());
         rig.Step(1);
       }},
      {"LiteObtainItemUILogic", [] { return Obtained(); }},
      {"GoodsSourceUILogic", [] { UISubsystem::ShowGoodsSource({.Items = {ItemData::CreatItemData(kCore, 9000)}}); }},
      {"GoodsSourceUILogic",
       [] { UISubsystem::ShowGoodsSource({.Items = {ItemData::CreatItemData(kSteel, 90'000)}}); }},
      {"BuyConfirmUILogic", [] { UIHelper::ShowBuyConfirm(Purchase(5304)); }},
      {"BuyConfirmShopMaterialsBuyUILogic", [] { UIHelper::ShowBuyConfirm(Purchase(kSteel)); }},
      {"CompoundUILogic", [](Rig& rig) { return InBag(rig, kOptics); }},
      {"SellItemUILogic", [](Rig& rig) { return InBag(rig, kSteel); }},
      {"UseItemUILogic", [](Rig& rig) { return InBag(rig, kCrate); }},
      {"UseItemUILogic", [](Rig& rig) { return InBag(rig, 3103); }},  // locked
      {"UseItemUILogic", [](Rig& rig) { return InBag(rig, 2306); }},  // leads somewhere
      {"ChoiceBoxUILogic",
       [](Rig& rig) { UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType::E_ChoicePreview, InBag(rig, 3102)); }},
      {"BoxPreviewUILogic",
       [] { return BoxPreviewParam{Format(L("ID_Capsules_Stars"), 5), {{kSteel, 20}, {kOptics, 2}}}; }},
      {"RewardDropUILogic",
       [](Rig& rig) {
         // The exchange screen must be up before the click, since the button is one of its own.
         Push<MedalExchangeUILogic>(rig);
         rig.Click("DropButton");
       }},
      {"JackpotPreviewUIlogic",
       [](Rig& rig) {
         Push<LotteryUILogic>(rig);
         rig.Click("PondPreviewButton");
       }},
      {"DrawOddsUILogic", [] { return DrawOddsParam{"targets", L("ID_Target_help_content")}; }},
      {"SelectControlConfirmUILogic",
       [] {
         // An exchange: the first list holds 5 `kSteel`, the second 1 `kOptics`. The other line of
         // this screen leaves the first list empty and sets a currency and a price instead, so the
         // two lines show both forms of the question.
         SelectControlParam question{.DefaultCount = 3, .MaxCount = 20, .Type = SelectType::E_Excahnge};
         question.Title = L("ID_DialogTitle");
         question.InitPromptInfo(std::vector<SelectItemGroup>{{5, kSteel, NameOf(kSteel)}},
                                 std::vector<SelectItemGroup>{{1, kOptics, NameOf(kOptics)}});
         return question;
       }},
      {"SelectControlConfirmUILogic",
       [] {
         SelectControlParam question{.MaxCount = 20, .Type = SelectType::E_Buy};
         question.Title = L("ID_DialogTitle");
         question.Currency = PROTO_ITEMPACK::CurrencyType_Silver;
         question.Price = 300;
         question.InitPromptInfo({}, std::vector<SelectItemGroup>{{1, kOptics, NameOf(kOptics)}});
         return question;
       }},
      {"MedalExchangeSelectUI",
       [](Rig& rig) {
         // Called for what it does, not for its result, which is dropped: the medals have to be in
         // the bag before the screen is pushed, and that happens after this lambda returns.
         for (const std::uint32_t medal : {3001u, 3002u, 3003u}) InBag(rig, medal);
         // The smallest ID gives the same friend whatever the order of the list. The list must not
         // be empty, as std::ranges::min has no answer for an empty range.
         return SelectSubUIParam{.RoleId = std::ranges::min(FriendDataManager::Ins().GetFriendList()), .gives = true};
       }},
      {"TipUILogic",
       [](Rig& rig) {
         // The row is dereferenced without a check, so `kCrate` must be in the `StdItem` table.
         TipData tip(nullptr, *GetMetaData<StdItem>(kCrate));
         tip.Owner = Held(rig);
         UISubsystem::ShowTip(tip);
       }},
      {"OtherTipUILogic",
       [](Rig& rig) { ShowSkillTip(Held(rig), "", L("ID_EquipSkill"), L("ID_StdEquipSkillhelp"), 3); }},
      {"OtherTipUILogic",
       [](Rig& rig) {
         // The held widget may have no picture, and then the tip gets a null texture. Unlike the
         // line above, this one hands over the text keys as they are, without `L`, and one of them
         // carries a value after a bar.
         const auto icon = Held(rig)->Get<engine::Picture>();
         OtherTipData tip(icon ? icon->texture : nullptr, "ID_EquipSkill", "ID_StdEquipSkillhelp",
                          "ID_OpensAtVehicleRank|3", 2);
         tip.Owner = Held(rig);
         UISubsystem::ShowOtherTip(std::move(tip));
       }},

      {"CareerVehicleSubUI",
       [](Rig& rig) {
         Push<CareerLogic>(rig);
         rig.Click("CareerItem");
       }},

      // the shops
      {"TimedBagUILogic", [] { return Offer(3, {{4051, 1}, {kSteel, 20}}); }},
      {"TyroLevelBagNewUILogic", [] { return Offer(33, {{5303, 1}, {kSteel, 8}}); }},
      {"NewStoreNamespace::NewStoreGiftBuyDisplayUILogic",
       [](Rig& rig) {
         UISubsystem::PushUIPlugin("NewStoreLeftTabsUILogic", 202001);
         // Time has to pass between the push and the click here, so that the tabs can bring up the
         // page with the button. The other lines that push and click do so at once.
         rig.Step(0.6);
         rig.Click("OpenButton");
       }},
      {"ShopRecommend::ShopRecomRwardUILogic", [] { return ShopRecommend::RewardsOfGroup{5002, 5221}; }},
      {"ShopLotteryResultUI",
       [](Rig& rig) {
         // The shop is opened before the result comes in. No draw is made: the message is built by
         // hand and handed over as if it had been received, so the outcome is the same in each
         // run.
         Push<ShopMainUILogic>(rig, std::string("1|2005"));
         PROTO_SHOP::TSM_LOTTERY_RESULT result{.shop_id = DrawShopId::CommandRoom, .lottery_id = 42};
         result.item_list.assign(5, {.std_id = 40101, .count = 1});  // they are shuffled, so they are the same
         Receive(result);
         rig.Step(2);
       }},
      {"SWRechargeUILogic", [] { return std::string("http://127.0.0.1/pay?order=1"); }},

      // questions
      {"DialogUILogic", Question},
      {"CDNDialogUILogic", Question},
      {"CanvasDialogUILogic", Question},
      {"CanvasDialogExUILogic", Question},
      {"CustomDialogUILogic", Question},
      {"TimeDialogUILogic", [] { return TimeDiaLogData{Question(), 20}; }},
      {"BigDiaLogUILogic",
       [] { return BigDialogData{L("ID_AgeTips_Title"), L("ID_AgeTips_Desc"), L("ID_OK"), {}, L("ID_Cancel")}; }},
      {"DialogCheckUILogic", [] { return DialogCheckParam{0, L("ID_InheritTips"), L("ID_TodayDontShow")}; }},
      {"DialogInputUILogic", [] { return DiaLogInputData{L("ID_SciencePageNameIt")}; }},

      // explanations and news
      {"RuleDescribeUILogic", [] { return RuleDesParam{L("ID_EquipSkill"), L("ID_StdEquipSkillhelp")}; }},
      {"LoginNoticeUILogic", Notice},
      {"OptionPrivateProtoUILogic", Notice},
      {"ToastUILogic", [] { UIHelper::ShowToast({L("ID_ArmyBattle_NeedsGuild")}); }},
      {"RollingNotice",
       [](Rig& rig) {
         // The data goes in before `ShowAll`, which takes no arguments and so depends on what has
         // been received. Notices about players and those of the system are kept apart, in
         // `players` and `system`.
         RollingDataManager::Ins().players.Receive({.TemplateID = 1, .ParamList = {"Marta", "Rank_20"}});
         RollingNotice::ShowAll();
         rig.Step(1.5);
       }},
      {"RollingSystemNotice",
       [](Rig& rig) {
         // Unlike the line above, this one puts the main screen up first.
         OpenMain(rig);
         RollingDataManager::Ins().system.Receive({.ParamList = {L("ID_Notice_WelcomeText")}});
         RollingNotice::ShowAll();
         rig.Step(1.5);
       }},
      {"LoginAdUILogic",
       [](Rig& rig) {
         auto& notices = NoticeModuleManager::Ins();
         // A copy, so the new notice is added to it and the whole list is handed back, together
         // with the notices that were there before.
         auto all = notices.GetNoticeList();
         // The suffix matters: `1 << 40` would shift a 32-bit int too far, which is undefined. As
         // 64 bits it gives 2^40, about 1.1 trillion.
         all.push_back({.record_id = 99, .link_type = 2, .link_value = "2402", .end_time = 1ull << 40, .show_type = 1});
         notices.AddNoticeList(all);
         // Comes after `AddNoticeList`, so that the screen finds the notice when it opens.
         Push<LoginAdUILogic>(rig);
         if (const auto picture = rig.Find("AdsTexture"))  // instead of a download
           UIHelper::UpdateTexture(picture->Get<engine::Picture>(), "GUI/Scene/Twinford");
       }},
      {"WaitingUILogic",
       [](Rig& rig) {
         // The line only starts the wait and doesn't end it, so the rig is left with a wait that
         // is still open.
         WaitingManager::ShowLoadingUI(WaitingManager::CONNECT_ROOM_SERVER_CMD_TYPE, WaitingManager::START);
         rig.Step(1);
       }},
      {"GuideMainUILogic", [] { UIHelper::ShowGuideDialog(GuideDialogDataHelper::GetGuideDialogData(1), {}); }},
      {"CanvasGuideMainUILogic", [] { return GuideDialogParam{GuideDialogDataHelper::GetGuideDialogData(1), {}}; }},
      {"MilitaryUpUILogic",
       [] {
         // The screen gets an empty parameter, so the rank travels through the global data. It
         // must be set before the return, because the push follows directly after it. The value
         // stays, which is why both lines set their own.
         GlobalDatas::Datas().MilitaryUpStart = 5;  // a rank that brings a vehicle
         return Param();
       }},
      {"MilitaryUpUILogic",
       [] {
         GlobalDatas::Datas().MilitaryUpStart = 19;  // one that only brings rewards
         return Param();
       }},
      {"FunctionUnlockUILogic",
       [](Rig& rig) {
         Push<DepotMainUILogic>(rig);
         // The row can't go along as a parameter here: the callback gets the screen once it is
         // there and then starts the animation on it.
         UISubsystem::PushUIPlugin<FunctionUnlockUILogic>([](const Ref<FunctionUnlockUILogic>& shown) {
           shown->PlayUnlockAnimation({GetMetaData<StdFunctionOpen>(int(FunctionType::Commander))});
         });
       }},

      // other players
      {"SolderFriendUILogic", [] { return Param(); }},
      {"SolderFriendUILogic",
       [](Rig& rig) {
         rig.World().lobby.Do("a veteran who led them here", [&] {
           const localserver::Player player = rig.Player();
           // OR IGNORE lets the line run again on the same database when the pair is already
           // stored. If no role has that name, the SELECT yields no row and nothing is added.
           player.db.Run("INSERT OR IGNORE INTO comrade SELECT ?, id FROM role WHERE name = 'Marta'", player.role);
           rig.World().lobby.Part<localserver::Comrades>().SendAll(player);
         });
         // Gives what `SendAll` has sent time to reach the client, since the screen is pushed as
         // soon as this lambda returns.
         rig.Step(0.5);
         return Param();
       }},

      {"UserInfoUILogic", [] { return Param(); }},
      {"UserInfoUILogic", WithGuild},
      {"UserInfoUILogic", [] { return FriendDataManager::Ins().GetFriendList().front(); }},

      // guilds
      {"LegionCreateUILogic",
       [](Rig& rig) {
         // An earlier line may have put the player into a guild, and that would last, so it is
         // taken back before the screen opens.
         SetGuild(rig, false);
         return Param();
       }},
      {"LegionMainUILogic", WithGuild},
      {"LegionWarUILogic", WithGuild},
      {"LegionWarRankingListUILogic", WithGuild},
      {"LegionWarTaskUILogic", WithGuild},
      {"LegionWarTeamUILogic",
       [](Rig& rig) {
         // The guild comes first, as the team is asked for on behalf of the player in that state.
         // Nothing is pushed here: the screen follows from the request.
         SetGuild(rig, true);
         DepotStageEvent::SendToServerCreatPVEteam(1101);
       }},

      // on the way into a battle
      {"MatchTimeUILogic", [] { return GamePlayType::Single_Game; }},
      {"MatchPveUILogic", [] { return Queued(403); }},
      {"MatchPveRaceUILogic", [] { return Queued(601); }},
      {"PVEUILogic", [] { return std::uint32_t(EMatchMode::EMatchModePVEEscort); }},
      {"MatchTeamUILogic", [] { DepotStageEvent::SendToServerCtreatTeam(); }},
      {"MatchTeamUILogic", [] { DepotStageEvent::SendToServerCreatPVEteam(402); }},
      {"PVEInterminableInviteTeamUILogic", [] { DepotStageEvent::SendToServerCreatPVEteam(1501); }},
      {"FreedomRoomUILogic", [] { CreateRoom(""); }},
      {"FreedomRoomUILogic", [] { CreateRoom("secret"); }},
      {"FreedomRoomPaswordUILogic", [] { return RoomDoor{.RoomID = 1}; }},
      {"InvitUILogic",
       [](Rig& rig) {
         OpenMain(rig);  // it folds up as soon as a greeting covers the hall
         // Plays the part of the server: the invitation comes in as a message and names the first
         // friend as its sender, so the friend list must not be empty.
         Receive(PROTO_TEAM::TSM_TEAM_INVITATION{
             .InvitationRoleID = FriendDataManager::Ins().GetFriendList().front(), .StdModeID = 403, .MatchMode = 5});
       }},

      // battles
      {"ArenaLoadingUI", Meet<20>},
      {"ArenaCustomLoadingUI", Meet<20>},
      {"ArenaMeleeLoadingUI", Meet<12, EBattleMode::EBattleModeNormalScuffle>},
      {"ArenaPveLoadingUI", Meet<5, EBattleMode::EBattleModePVEDefendAthena>},
      {"ArenaPveLoadingUI",
       [](Rig&) {
         // `Meet` can't serve here, because this form of the screen also needs a rule. The whole
         // rule is replaced, so fields other than `points` fall back to their defaults.
         MeetPlayers(5, EBattleMode::EBattleModePVEEscort);
         PVEDataManager::Ins().SM_escortRule = {.points = {{100, 0, 100}, {300, 0, 200}, {500, 0, 500}}};
         return Param();
       }},
      {"ArenaPveRaceLoadingUILogic", Meet<6, EBattleMode::EBattleModeRacingRazi>},
      {"ArenaClimbTowerLoadingUILogic", Meet<2, EBattleMode::EBattleModeClimbingTower>},
      {"ArenaInterminableLoadingUILogic", Meet<5, EBattleMode::EBattleModeInfinite>},
      {"ArenaBattleInfoUI", Meet<20>},
      {"ArenaMeleeBattleInfoUI", Meet<12, EBattleMode::EBattleModeNormalScuffle>},
      {"ArenaPveBattleInfoUI", Meet<5, EBattleMode::EBattleModePVEEscort>},
      {"PVEInterminableBattleInfoUI", Meet<5, EBattleMode::EBattleModeInfinite>},
      {"ArenaBattleGifDes", Meet<20, EBattleMode::EBattleModeCenterFlag>},
      {"PVEInterminableBattleBufferSelectUILogic",
       [] {
         InterminableBuffs& buffs = InterminableBuffs::Ins();
         // The buffs are a singleton, and a full offer from an earlier run would keep the loop
         // below from adding any.
         buffs.offer.clear();
         buffs.SelectBufferMaxTime = 15;
         buffs.CurChallengeProgress = 4;
         // Offers the first three buffs whose effect has both a name and a description. A row
         // without such an effect is passed over, and with fewer than three good rows the offer is
         // just shorter. The loop must go by reference: the offer keeps the address of each row,
         // and that of a copy would dangle after the round.
         for (const StdScienceBuff& row : GetMetaDataMap<StdScienceBuff>())
           if (const auto* look = GetMetaData<StdBattleEffect>(row.buffer_show);
               look && !look->buffer_name.empty() && !look->effect_desc.empty() && buffs.offer.size() < 3)
             buffs.offer.push_back({.mStdScienceBuff = &row, .mStdBattleEffect = look});
         return Param();
       }},

      {"PVEInterminablePreBattleDescUILogic",
       [](Rig& rig) {
         // Pushes by hand, since a returned parameter would only be pushed after the lambda has
         // ended, and the step has to come after the push.
         UISubsystem::PushUIPlugin("PVEInterminablePreBattleDescUILogic", {});
         rig.Step(3);  // the text comes letter by letter, then the window closes
       }},
      {"ArenaPveReportUI", FinishConvoy},
      {"PVEInterminableBattleReportUI", FinishEndless},

      // their results
      {"BattleResultMainUILogic", FinishBattle<EMatchMode::EMatchModeNormal>},
      {"BattleResultMainUILogic", FinishBattle<EMatchMode::EMatchModeLadder>},
      {"BattleResultMainUILogic", FinishBattle<EMatchMode::EMatchModeNormalScuffle>},
      {"BattleResultMainUILogic", FinishBattle<EMatchMode::EMatchModeLegionWar>},
      {"ShareMVPUILogic",
       [] {
         MeetPlayers(20);
         Reports().ArenaReportData = SampleReport().Make();
         // The ID is read back from the report just stored, so that the two agree. The report must
         // therefore be set first.
         Reports().mArenaBeforeBattle = Reports().ArenaReportData->battleID;
         return Param();
       }},
      {"BattleResultPveMainUILogic",
       [](Rig& rig) {
         // Leaves the report that the results are shown from, so it has to run before them.
         FinishConvoy();
         ShowBattleResultPveUI();
         rig.Step(2);
       }},
      {"BattleResultClimbTowerUILogic",
       [](Rig& rig) {
         MeetPlayers(2, EBattleMode::EBattleModeClimbingTower);
         // The report has 2 players, as many as were met above.
         Reports().PVEClimbTowerReportData = {
             .success = true, .usedTime = 59, .reports = SampleReport{.players = 2, .place = 1}.Make().reports};
         ShowBattleResultClimbTowerUI();
         rig.Step(2);
       }},
      {"BattleRaceResultMainUILogic",
       [] {
         PROTO_ARENA_LOGIC::TSM_RACE_REPORT race;
         for (const auto& one : SampleReport{.players = 6}.Make().reports) {
           // Taken before the push, so the places run from 1 to 6. Places 1 to 4 complete the
           // race, 5 and 6 don't. The times are 105430, 110860, 116290 and so on up to 132580, so
           // the first two beat the earlier time of 112000 and the others miss it, and one screen
           // shows all these cases.
           const auto place = std::uint32_t(race.reports.size() + 1);
           race.reports.push_back({.roleName = one.roleName,
                                   .roleID = one.roleID,
                                   .level = one.level,
                                   .stdVehicleID = one.stdVehicleID,
                                   .itemRewards = {{.itemId = kSteel, .count = 6}},
                                   .countryId = one.countryId,
                                   .ranking = place,
                                   .missioncomplete = place < 5,
                                   .usedtime = 100'000 + place * 5430,
                                   .historyUsedTime = 112'000});
         }
         Reports().PVERaceReportData = race;
         ShowBattleResultRaceUI();
       }},
      {"PVEInterminableBattleResultMainUILogic",
       [](Rig& rig) {
         FinishEndless();
         ShowBattleResultPveIntermainaleUI();
         rig.Step(1);
       }},
  };
  return kWays;
}
// Null: it opens by itself.
inline const ScreenWay* WayTo(std::string_view screen) {
  const auto ways = ScreenWays();
  // Compares the exact name and stops at the first match: for `SolderFriendUILogic` that is the
  // line without a veteran, and the later one can only be reached through `ScreenWays`.
  const auto way = std::ranges::find(ways, screen, &ScreenWay::screen);
  return way == ways.end() ? nullptr : &*way;
}

// Opens a screen as players do. False if it can only be seen elsewhere, such as in a battle. After
// `screen_ways::Prepare`.
inline bool OpenAsPlayersDo(LobbyRig& rig, const ScreenType& type) {
  const ScreenWay* way = WayTo(type.name);
  // Known but without a way: returns before anything has touched the rig. A screen with no line at
  // all is not refused, but pushed without a parameter below.
  if (way && !way->open) return false;
  if (way)
    way->open(rig);
  else
    UISubsystem::PushUIPlugin(type, {}, {});
  // Says that the way was taken, not that the screen is up; a caller who needs that has to look
  // for it.
  return true;
}
