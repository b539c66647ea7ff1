/*
 * Shows rolled results beside the current attributes, and lets the player choose one or pay for
 * another roll. ShowResults stores the results with the owner and the attributes they were rolled
 * from; ReloadDatas compares both with the present state on every redraw and drops results that no
 * longer fit. The chosen row decides whether the buttons for keeping or the price are visible.
 * Rolling and keeping themselves are left to the derived screen.
 */
#include "widgets/attributes/AttributeResults.h"

#include "engine/ui/tween_kinds.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/attributes/ColourGuard.h"

namespace {

// Compares what the player would notice and the kind's ID, but not the lock: locking an attribute
// must not void the results. Two closed places are equal if their values and colours are.
bool Same(const std::vector<AttributeData>& one, const std::vector<AttributeData>& other) {
  return std::ranges::equal(one, other, [](const AttributeData& a, const AttributeData& b) {
    return a.kind.has_value() == b.kind.has_value() && (!a.kind || a.kind->id == b.kind->id) && a.value == b.value &&
           a.colour == b.colour;
  });
}

}  // namespace

// A row for one result. It reports its index in the list, which Show stores and which is read at
// the click.
class AttributeResults::ResultItem : public LooseCell<int> {
public:
  using LooseCell<int>::LooseCell;
  TFunctionCallback<int> OnSelectAttri;

  void LoadUI() override {
    need("Values", mValues);
    need("Alone", mAlone);
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSelectAttri(mTData); }});
  }
  void Show(const Result& result, int index, bool chosen) {
    mTData = index;
    // Exactly one attribute goes to the large cell, so `front` has an element; none or several go
    // to the list.
    const bool alone = result.attributes.size() == 1;  // it has room for its name and range
    UpdateActive("Values", !alone);
    UpdateActive("Alone", alone);
    if (alone)
      mAlone->Init(result.attributes.front(), 0);
    else
      mValues.Show(result.attributes, &AttributeItem::Init);
    UpdateActive("SelectSprite", chosen);
  }
  // New results become clear one after the other.
  void Appear(int index) {
    for (const char* values : {"Values", "Alone"}) {
      UpdateAlpha(Part<engine::Widget>(values), 0.1f);
      // Both layouts start almost transparent. The last argument grows with the row: 0.1 for index
      // 0, 0.2 for index 2.
      engine::BeginTween<engine::TweenAlpha>(Part<engine::Node>(values), 0.15f, 1.0f, 0.1f + 0.05f * float(index));
    }
  }

private:
  CellList<AttributeItem> mValues;
  std::shared_ptr<AttributeItem> mAlone;
};

void AttributeResults::LoadResource() {
  ClosesWith("CloseButton");
  need("AttriGrid", mCurrent);
  mCurrent.OnLock([this](int place) { SwitchLock(place); });
  need("ResultGrid", mAttributeProfileList);
  need("ReplaceButton").click(this, &AttributeResults::OnKeep);
  need("NoneButton").click({*this, [this](const Ref<engine::Node>&) { Choose(-1); }});
  need("RefineCost", mCost);
  mCost->OnPay = {this, &AttributeResults::OnRoll};
  // The button that pays is held by the same wait that a derived Roll sends through.
  mRolling.Holds(mCost->PayButton());
  mAttributeProfileList.OnNew([this](ResultItem& cell) { cell.OnSelectAttri = {this, &AttributeResults::Choose}; });
}

void AttributeResults::Choose(int result) {
  mChosen = result;
  ReloadDatas();
}

void AttributeResults::ReloadDatas() {
  const std::vector<AttributeData> current = Current();
  // This has to come first: everything below draws from the results and the choice that Forget
  // clears.
  if (mOf != Owner() || !Same(mFrom, current)) Forget();
  mCurrent.Show(Owner(), current);
  mAttributeProfileList.Show(
      mResults,
      [this](ResultItem& cell, const Result& result, int index) { cell.Show(result, index, index == mChosen); },
      kKeepPlace);
  UpdateActive("EmptyLabel", mResults.empty());
  // With a choice the player can keep it, without one they can roll again; the two parts are never
  // visible together.
  UpdateActive("KeepWays", mChosen >= 0);
  UpdateActive("RefineCost", mChosen < 0);
  mCost->Show(Price(), L("ID_AdPartRefineTenTime"));
}

void AttributeResults::Forget() {
  mResults.clear();
  mChosen = -1;
}

void AttributeResults::ShowResults(std::vector<Result> results, std::vector<AttributeData> from) {
  const auto same = [](const Result& one, const Result& other) {
    return one.index == other.index && Same(one.attributes, other.attributes);
  };
  // Identical results keep the player's choice and don't fade in again. An empty list goes on, so
  // that it clears what is shown.
  if (!results.empty() && std::ranges::equal(mResults, results, same)) return;  // the player has come back to them
  mResults = std::move(results);
  // The owner and the old attributes must be stored before ReloadDatas, which would otherwise
  // compare the new results with stale ones and forget them.
  mOf = Owner();
  mFrom = std::move(from);
  mChosen = -1;
  ReloadDatas();
  mAttributeProfileList.Each(&ResultItem::Appear);
}

// Asks before gold is spent. A new roll replaces the last results, so it also asks if there are good ones, or some for
// another item. Locked attributes are the same in all results, and stay.
void AttributeResults::OnRoll() {
  const std::vector<AttributeData> current = Current();
  // A locked place doesn't count, however good its colour. Places beyond the current attributes
  // count as unlocked.
  const bool good = std::ranges::any_of(mResults, [&current](const Result& result) {
    for (std::size_t i = 0; i < result.attributes.size(); ++i)
      if (!(i < current.size() && current[i].locked.value_or(false)) &&
          ColourGuard::Guards(result.attributes[i].colour))
        return true;
    return false;
  });
  // Each question is the `proceed` of the one before: first another item's results, then gold,
  // then good colours. Roll is reached only when all three have let it through.
  AskAboutResults(Replaces(), {*this, [this, good] {
                                 AskForGold(Price(), L("ID_AdPartRefine"),
                                            {*this, [this, good] {
                                               ColourGuard::Ask(good, "ID_AdPart_Tips2", {*this, [this] { Roll(); }});
                                             }});
                               }});
}

void AttributeResults::OnKeep() {
  // Without a choice, or with one that the list no longer has, nothing is sent and the screen
  // stays open.
  if (mChosen < 0 || mChosen >= int(mResults.size())) return;
  // The server's index is sent, which needn't be the row's position.
  Keep(mResults[std::size_t(mChosen)].index);
  OnCloseUI({});
}
