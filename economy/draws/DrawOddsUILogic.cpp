/*
 * Shows the chances of a draw. An OddsButton remembers the draw's name and rules and hands them to
 * the dialog on a click; the dialog asks the server, waits for the answer that bears the same
 * name, merges equal prizes and fills one row for each. If no answer comes in time, it says that
 * there are no numbers.
 */
#include "economy/draws/DrawOddsUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/Crates.h"
#include "state/garage/items/SecondOne.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicItemUI.h"

#include <algorithm>

using namespace PROTO_SHOP;

void OddsButton::LoadUI() {
  // Reads the members at the time of the click, so a later Show also changes what the button
  // opens.
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     UISubsystem::PushUIPlugin<DrawOddsUILogic>({}, DrawOddsParam{mDraw, mRules});
                                   }});
}
void OddsButton::Show(std::string draw, std::string rules) {
  UpdateActive(RootObj, !draw.empty());
  mDraw = std::move(draw);
  mRules = std::move(rules);
}
void OddsButton::ShowBox(const StdItem* box) {
  const std::string text = box && !box->probability.empty() ? L(box->probability) : "";
  // Only random boxes have odds to ask for. Others get an empty draw name, with which the dialog
  // sends no request and shows just the rules.
  if (KindOfBox(box) != BoxKind::Random) {
    Show("", text);
    // Show has just hidden the button because of the empty name. The item's own text is reason
    // enough to bring it back.
    return void(UpdateActive(RootObj, !text.empty()));
  }
  const auto crate = ContentsOf(box->item_to_param2);
  // For example, one certain item and one drawn item make 1 + 1 = 2 prizes from one box, while a
  // single drawn item makes 1.
  const bool several = crate && int(crate->must.size()) + crate->drawn > 1;  // the odds add up to more than 100 %
  // The item's own text takes precedence over the general note about several prizes.
  Show(OddsNameOf(*box), text.empty() && several ? L("ID_DrawOdds_Crate") : text);
}

namespace {

// At most two significant digits: 12%, 0.5%, 0.04%.
std::string PercentOf(std::uint32_t millionths) {
  // 1'000'000 is certainty: 5'000 / 1e4 gives 0.5 percent.
  const double percent = millionths / 1e4;
  return GameUtil::Localized(Format(percent >= 9.95    ? "{0:0.#}%"
                                    : percent >= 0.095 ? "{0:0.##}%"
                                                       : "{0:0.####}%",
                                    percent));
}

// Adds up equal prizes from different parts of the draw. The rarest come first, guaranteed items last.
std::vector<TDrawOdds> MergedOdds(const std::vector<TDrawOdds>& odds) {
  std::vector<TDrawOdds> list;
  for (const TDrawOdds& one : odds) {
    // Prizes that differ in count or in their guarantee stay apart, since one row couldn't
    // describe both.
    const auto same = std::ranges::find_if(list, [&one](const TDrawOdds& other) {
      return other.item == one.item && other.count == one.count && other.always == one.always &&
             other.latest == one.latest;
    });
    if (same == list.end()) {
      list.push_back(one);
    } else {
      same->share += one.share;
      same->average += one.average;
    }
  }
  // false sorts before true, so `always` outweighs the share. Equal shares keep the server's
  // order.
  std::ranges::stable_sort(list, {}, [](const TDrawOdds& one) { return std::pair(one.always, one.share); });
  return list;
}

}  // namespace

class DrawOddsUILogic::OddsRow : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override { need("Item", mItem); }
  // `alike`: how many prizes are guaranteed within the same number of draws. Only one of them is sure to come.
  void Show(const TDrawOdds& one, std::int64_t alike) {
    // An ID without a row in the table stands for a draw that brings nothing.
    const auto* item = GetMetaData<StdItem>(one.item);
    mItem->Init(item ? ItemData::CreatItemData(one.item, one.count) : nullptr);
    UpdateLabel("Name", item ? L(item->item_name) : L("ID_DrawOdds_Nothing"));
    // Allows for rounding: three parts of 333'333 add up to 999'999 and still count as certain.
    UpdateLabel("Share", one.always && one.share >= 999'999 ? L("ID_DrawOdds_Always") : PercentOf(one.share));
    UpdateActive("Sure", one.latest > 0);
    UpdateLabel("Sure", Format(L(alike > 1 ? "ID_DrawOdds_OneWithin" : "ID_DrawOdds_Within"), PercentOf(one.average),
                               one.latest, alike));
    const std::string second = AnotherOneBrings(InsteadOf(one.item));
    UpdateActive("Instead", !second.empty());
    UpdateLabel("Instead", second);
  }

private:
  std::shared_ptr<PublicItemUI> mItem;
};

void DrawOddsUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("OddsList", mRows);
}

void DrawOddsUILogic::ShowUI(const Param& param) {
  constexpr double kPatience = 3;  // s
  mRows.Clear();
  // Nothing has been asked yet, so nothing is missing. It becomes false only when a request goes
  // out.
  mAnswered = true;
  UpdateActive("NoNumbers", false);
  Dialog<DrawOddsParam>::ShowUI(param);
  // Before the request, so that the answer finds its listener.
  Listen(DrawOddsEvents::Ins().OnOdds, &DrawOddsUILogic::OnOdds);
  if (!mData || mData->draw.empty()) return;
  mAnswered = false;
  NetSubsystem::Send(TCM_DRAW_ODDS{.draw = mData->draw});
  // Looks at mAnswered when the time is up, not now. A later answer still hides the message and
  // fills the list.
  After(kPatience, [this] { UpdateActive("NoNumbers", !mAnswered); });  // not every server tells them
}

void DrawOddsUILogic::ReloadDatas() {
  if (!mData) return;
  UpdateActive("Rules", !mData->rules.empty());
  UpdateLabel("Rules", mData->rules);
}

void DrawOddsUILogic::OnOdds(const TSM_DRAW_ODDS& message) {
  // The callback reaches whoever listens, and an answer may belong to a draw that was shown
  // before.
  if (!mData || message.draw != mData->draw) return;
  mAnswered = true;
  UpdateActive("NoNumbers", false);
  const std::vector<TDrawOdds> odds = MergedOdds(message.list);
  // The row function gets its own copy of the merged list, because it must count in it and can't
  // rely on this local variable after the call.
  mRows.Show(odds, [odds](OddsRow& row, const TDrawOdds& one) {
    // Counted after merging: two different prizes within 10 draws give 2, and each row then says
    // that one of them comes. For `latest` 0 the number is meaningless, but "Sure" is hidden then.
    row.Show(one, std::ranges::count(odds, one.latest, &TDrawOdds::latest));
  });
}
