#include "social/guild/screens/LegionCreateUILogic.h"

#include "base/Format.h"
#include "base/MergeBy.h"
#include "base/Number.h"
#include "core/util/AskAgain.h"
#include "engine/ui/controls/input_field.h"
#include "resources/looks/Players.h"
#include "social/guild/screens/LegionCreatePanelUI.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/mail/MailDatas.h"
#include "state/social/people/OtherRoles.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

class LegionMainUILogic;

using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::uint32_t kNoneFound = 4407;  // a refusal

// The conditions to join, each on its own line.
std::string Conditions(const TArmyInfo& guild) {
  std::string all;
  if (guild.JoinLevel > 1)
    all = Format(L("ID_Legion_From_Rank"), guild.JoinLevel) + "\n" + UICommonUtil::GetMilitaryRankName(guild.JoinLevel);
  if (guild.JoinVip > 0) all += (all.empty() ? "" : "\n") + Format(L("ID_VipNeeds"), guild.JoinVip);
  return all.empty() ? L("ID_Legion_NoLimit") : all;
}

}  // namespace

class LegionApplyItem : public Cell<TArmyInfo> {
public:
  using Cell<TArmyInfo>::Cell;
  void LoadUI() override {
    need("ApplyButton").click({*this, [this](const Ref<engine::Node>&) { onApply(mTData.ID); }});
  }
  void Show(const TArmyInfo& guild, const std::string& leader, bool applied) {
    mTData = guild;
    UpdateLabel("LevelLabel", std::to_string(guild.Level));
    UpdateLabel("Name", guild.Name);
    UpdateLabel("ManifestoContent",
                guild.Manifesto.empty() ? L("ID_Legion_Manifesto_Default_Content") : std::string(guild.Manifesto));
    UpdateLabel("LeaderName", Format(L("ID_Tip_Value"), L("ID_Legion_Leader_Title"), leader));
    UpdateLabel("PlayerNum", Format("{0}/{1}", guild.Member, guild.MemberMax));
    UpdateLabel("RankLevel", std::to_string(guild.Rank));
    UpdateTexture("RankBg", UICommonUtil::LegionRankFlagPicture(guild.Rank, false));
    UpdateLabel("MilitaryName", Conditions(guild));
    UpdateTexture("RankSign", UICommonUtil::MilitaryRankPicture(guild.JoinLevel));  // shows it, too
    UpdateActive("RankSign", guild.JoinLevel > 1);
    const Ref<engine::Button> button = Find<engine::Button>("ApplyButton");
    UIBinding::UpdateLabel(button, L(applied ? "ID_Legion_Applyed" : "ID_Legion_Apply"));
    UpdateEnabled(button, !applied);
  }
  Callback<void(const std::string& guild)> onApply;
};

void LegionCreateUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", playerCurrency_, this);
  list_.OnNew([this](LegionApplyItem& row) { row.onApply = {this, &LegionCreateUILogic::OnClickApply}; });
  need("LegionWrap", list_);
  need("FindButton").click(this, &LegionCreateUILogic::OnClickFindBut);
  need("CancelFindButton").click(this, &LegionCreateUILogic::OnClickCancelBut);
  need("OneKeyApplyButton").click(this, &LegionCreateUILogic::OnClickOneKeyApplyLegion);
  need("CreateButton").click(this, &LegionCreateUILogic::OnClickCreateLegion);
  MakeButtons();
}

void LegionCreateUILogic::ShowUI(const Param& param) {
  LegionDataMod& guild = LegionDataMod::Ins();
  if (IsCovered() && guild.Exist()) return OnReceiveLegionId();  // accepted while another screen was open
  Listen(guild.OnReceiveLegionId, &LegionCreateUILogic::OnReceiveLegionId);
  Listen(guild.OnReceiveLegionList, &LegionCreateUILogic::OnReceiveLegionList);
  Listen(guild.OnReceiveLegionError, &LegionCreateUILogic::OnReceiveLegionError);
  Listen(OtherRoles::Ins().changed, &LegionCreateUILogic::OnPerson);
  Listen(MailDatas::Ins().changed, &LegionCreateUILogic::OnMail);
  if (!IsCovered()) {  // otherwise the player returns to what they have found
    searchState_ = false;
    UIBase::UpdateLabel(Find<engine::InputField>("NameInput"), "");
  }
  toCome_.clear();
  asked_.clear();
  applied_.clear();  // some may have been declined
  AskForAll();
  Screen::ShowUI(param);
  playerCurrency_->ShowUsual({PROTO_ITEMPACK::CurrencyType_ArmyMoney});
}

void LegionCreateUILogic::AskForAll() {
  if (DepotStageEvent::SendLegionListToServer(0, 100)) toCome_.push_back(kAll);
}
// Updates the list, since guilds are founded and fill up in the meantime.
void LegionCreateUILogic::EverySecond() {
  if (!IsTimeToAsk(30) || std::ranges::count(toCome_, kFound)) return;
  toCome_.clear();  // an older one was lost
  AskForAll();
}

// The name that they have typed for a guild is still there when they return, for example from buying silver.
void LegionCreateUILogic::HideUI() {
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

void LegionCreateUILogic::ReloadDatas() {
  std::vector<TArmyInfo> shown = searchState_ ? found_ : all_;
  std::ranges::stable_sort(shown, {}, [](const TArmyInfo& guild) {
    return std::uint32_t(guild.Rank) - 1;  // those without a rank, 0, are last
  });
  UpdateLabel("NumLabel", Format(L("ID_Legion_Total_Num"), shown.size()));
  UpdateActive("CancelFindButton", searchState_);
  for (const char* part : {"Tools", "OneKeyApplyButton"})
    UpdateActive(part, !all_.empty());  // without any guild the player can only found one
  UpdateActive("NoGuild", came_ && all_.empty());
  list_.Show(
      shown,
      [this](LegionApplyItem& row, const TArmyInfo& guild) {
        row.Show(guild, NameOf(guild.MasterID), applied_.contains(guild.ID));
      },
      kKeepPlace);
  ShowButtons();
}

// ---- messages of the server

void LegionCreateUILogic::OnReceiveLegionId() {
  if (!LegionDataMod::Ins().Exist()) return;
  applied_.clear();
  UISubsystem::CloseUI(this);
  UISubsystem::PushUIPlugin<LegionMainUILogic>();
}

// It may say that a guild has declined them, so they can apply there again.
void LegionCreateUILogic::OnMail() {
  applied_.clear();
  ReloadDatas();
}

void LegionCreateUILogic::OnReceiveLegionList(const TSM_ARMY_LIST& list) {
  if (list.List.empty() && !toCome_.empty() && toCome_.front() == kFound) {  // other servers don't refuse the search
    UIHelper::ShowToast({UICommon::TextOfRefusal(kNoneFound)});
    return OnReceiveLegionError(kNoneFound);
  }
  if (!toCome_.empty()) {  // otherwise it is another part of the last answer
    coming_ = toCome_.front();
    toCome_.pop_front();
    (coming_ == kFound ? found_ : all_).clear();
  }
  for (const TArmyInfo& one : list.List) {
    MergeBy(coming_ == kFound ? found_ : all_, one, &TArmyInfo::ID);
    if (const auto found = std::ranges::find(found_, one.ID, &TArmyInfo::ID); found != found_.end())
      *found = one;  // they fill up, too
  }
  came_ |= coming_ == kAll;
  searchState_ |= coming_ == kFound;
  ReloadDatas();
}

void LegionCreateUILogic::OnReceiveLegionError(std::uint32_t error) {
  constexpr std::uint32_t kApplied = 739;
  if (error == kNoneFound || (asked_.empty() && error != kApplied)) {
    if (const auto search = std::ranges::find(toCome_, kFound); search != toCome_.end()) toCome_.erase(search);
  } else if (!asked_.empty()) {
    if (error == kApplied)
      applied_.insert(asked_.front());
    else
      AskForAll();  // it has filled up, closed or ended since the list came
    asked_.pop_front();
  }
  ReloadDatas();
}

// ---- searching and applying

void LegionCreateUILogic::AwaitFound() { toCome_.push_back(kFound); }

void LegionCreateUILogic::OnClickFindBut() {
  const auto number = ReadNumber<std::uint32_t>(Find<engine::InputField>("NameInput")->Value());
  if (!number) return UIHelper::ShowToast({L("ID_InputName_corps")});
  if (DepotStageEvent::SendLegionSearchNameId(*number)) AwaitFound();
}
void LegionCreateUILogic::OnClickCancelBut() {
  searchState_ = false;
  UIBase::UpdateLabel(Find<engine::InputField>("NameInput"), "");
  ReloadDatas();
}

void LegionCreateUILogic::OnClickApply(const std::string& guild) {
  if (DepotStageEvent::SendApplyforLegionToServer(guild)) asked_.push_back(guild);
}
void LegionCreateUILogic::OnClickOneKeyApplyLegion() {
  asked_.clear();  // the server chooses where to apply
  DepotStageEvent::SendOneKeyApplyforLegionToServer();
}
void LegionCreateUILogic::OnClickCreateLegion() { Open<LegionCreatePanelUI>(); }
