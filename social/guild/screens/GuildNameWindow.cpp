/*
 * Handles the typing, checking and paying that windows for a guild's name have in common. A
 * derived window calls ShowPrice from its ReloadDatas, and OnPay hands a valid name to its Pay,
 * which sends the request.
 */
#include "social/guild/screens/GuildNameWindow.h"

#include "base/Split.h"
#include "core/util/BadWords.h"
#include "engine/ui/controls/input_field.h"
#include "rules/lobby/NameLength.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

// Why a guild can't have this name, as a text id; null: it can.
const char* ProblemOf(const std::string& name) {
  // The checks run in this order and the first problem is the one reported. A name of exactly
  // kLongestName still passes.
  if (name.empty()) return "ID_Legion_Toast_Create_Failling_Name_Des";
  // "*" could hide a letter of a bad word.
  if (name.find('*') != name.npos || BadWordsCheck::Ins().CheckHasBadWords(name)) return "100";
  return NameLength(name) > kLongestName ? "ID_NewRoleError14" : nullptr;
}

}  // namespace

void GuildNameWindow::LoadResource() {
  GuildWindow::LoadResource();
  need("ConsumePart", mCost);
  mCost->SetDraw();  // nothing waits here
  mCost->OnPay = {this, &GuildNameWindow::OnPay};
}

void GuildNameWindow::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().OnReceiveLegionError, &GuildNameWindow::OnError);
  GuildWindow::ShowUI(param);
  UIBase::UpdateLabel(Find<engine::InputField>(mInput), "");
}

void GuildNameWindow::ShowPrice(std::int64_t row, std::string_view caption) {
  std::optional<Items> price;
  // The amount loses its fraction: 50.9 becomes 50. Without a row the price stays empty, which
  // differs from a price of 0.
  if (const auto* other = GetMetaData<StdOther>(row))
    price = Items{{MoneyItem(std::uint32_t(other->type_int)), std::int64_t(other->type_float)}};
  mCost->Show(std::move(price), L(caption));
}

void GuildNameWindow::OnPay() {
  const std::string typed = Find<engine::InputField>(mInput)->Value(), name(Trimmed(typed));
  const char* const problem = ProblemOf(name);
  if (!problem) return Pay(name);
  UIHelper::ShowToast({L(problem)});
  // Nothing has been sent, so the derived window shows its price again for another try.
  ReloadDatas();
}
