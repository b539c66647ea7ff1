#include "social/guild/screens/LegionCreatePanelUI.h"

#include "base/Split.h"
#include "core/util/BadWords.h"
#include "core/util/Text.h"
#include "engine/ui/controls/input_field.h"
#include "state/social/guild/GuildRequests.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "widgets/UIHelper.h"

void LegionCreatePanelUI::LoadResource() {
  GuildWindow::LoadResource();
  need("Condition", mConditions);
  need("ConsumePart", mCost);
  mCost->OnPay = {this, &LegionCreatePanelUI::OnClickCreate};
}

void LegionCreatePanelUI::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().OnReceiveLegionError, &LegionCreatePanelUI::OnError);
  Screen::ShowUI(param);
  UIBase::UpdateLabel(Find<engine::InputField>("CNameInput"), "");
  mConditions->Show(GlobalDatas::Datas().Militaryrank(), 1, 0);
}

void LegionCreatePanelUI::ReloadDatas() {
  const StdOther* price = GetMetaData<StdOther>(OtherRow::GuildFoundingPrice);
  mCost->Show(price ? std::optional(Items{{MoneyItem(std::uint32_t(price->type_int)), std::int64_t(price->type_float)}})
                    : std::nullopt,
              L("ID_Legion_Create"));
}

void LegionCreatePanelUI::OnClickCreate() {
  constexpr std::size_t kLongest = 14;
  const std::string typed = Find<engine::InputField>("CNameInput")->Value();
  const std::string name(Trimmed(typed));
  const char* problem = name.empty()                                       ? "ID_Legion_Toast_Create_Failling_Name_Des"
                        : GameUtil::GetStringLength(name, true) > kLongest ? "ID_NewRoleError14"
                        : BadWordsCheck::Ins().CheckHasBadWords(name)      ? "100"
                                                                           : nullptr;
  if (!problem)
    return DepotStageEvent::SendLegionCreateToServer(name, mConditions->Rank(), mConditions->Vip(),
                                                     PROTO_ARMY_FRAME::eJoinSet_Immediate);
  UIHelper::ShowToast({L(problem)});
  ReloadDatas();
}
