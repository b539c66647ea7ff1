/*
 * Packs prizes of one, two or four cells onto a small grid and runs a highlight over them. Show
 * keeps mPrizes in the order of the cells in mItems, so that one index serves for both.
 * StartPlayJackpotAni begins a run, PlayAni works out the steps to the next drawn prize, and Step
 * spends frame time on them until SkipAni ends the run and calls OnEnd. Outside a run, Step lets
 * the prizes blink.
 */
#include "economy/draws/treasure/JackpotBoard.h"

#include "ui/UISoundPlayer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr float kCell = 106, kGap = 8;                       // units
constexpr float kStep = 0.07f, kRest = 0.8f, kLastRest = 2;  // s
constexpr int kFirstLaps = 3, kLaps = 1;
}  // namespace

class JackpotBoard::JackpotItem : public LooseCell<JackpotPrize> {
public:
  using LooseCell<JackpotPrize>::LooseCell;
  Callback<void(const JackpotPrize&)> OnSelect;

  void LoadUI() override {
    constexpr std::pair<const char*, const char*> kNames[] = {
        {"ItemType1", "Tip1"}, {"ItemType2", "Tip2"}, {"ItemType3", "Tip4"}};
    for (std::size_t i = 0; i < std::size(kNames); ++i) {
      mTips[i] = Part<engine::Sprite>(kNames[i].second);
      mViews[i] = MakeCell<PublicItemUI>(Part<engine::Node>(kNames[i].first));
      mViews[i]->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>&) { OnSelect(mTData); }});
    }
  }
  void Show(const JackpotPrize& prize, int place) {
    mTData = prize;
    const std::size_t view = prize.cells == 4 ? 2 : prize.cells == 2 ? 1 : 0;
    for (std::size_t i = 0; i < mViews.size(); ++i) {
      mViews[i]->Init(i == view ? ItemData::CreatItemData(prize.item, prize.count) : nullptr);
      UpdateActive(mTips[i], i == view);
    }
    mTip = mTips[view];
    // Larger prizes are centred over their cells. At 114 units from cell to cell, a four-cell
    // prize at place 0 gets column and row 0.5 and lies at (-114, 114) from the middle.
    const float column = float(place % kColumns) + (prize.cells > 1 ? 0.5f : 0);
    const float row = float(place / kColumns) + (prize.cells == 4 ? 0.5f : 0);
    UpdatePosition(RootObj,
                   {(column - (kColumns - 1) / 2.f) * (kCell + kGap), ((kRows - 1) / 2.f - row) * (kCell + kGap), 0});
    ShowLuckDrawTip(0);
  }
  void ShowLuckDrawTip(float light) {
    if (mTip) mTip->color.a = light;
  }

private:
  std::array<std::shared_ptr<PublicItemUI>, 3> mViews;  // for one, two and four cells
  std::array<Ref<engine::Sprite>, 3> mTips;             // the highlights of mViews
  Ref<engine::Sprite> mTip;                             // the highlight of the visible one
};

void JackpotBoard::Take(const Ref<engine::Node>& object) {
  mItems.Take(object);
  mItems.OnNew(
      [this](JackpotItem& cell) { cell.OnSelect = {*this, [this](const JackpotPrize& prize) { OnSelect(prize); }}; });
}

// First fit, in the given order. A prize without room still gets an entry, so the result stays
// parallel to prizes. Sizes 4, 2 and 1 get the places 0, 2 and 6: the first covers 0, 1, 4 and 5,
// the second 2 and 3.
std::vector<std::optional<int>> JackpotBoard::PlacesFor(const std::vector<JackpotPrize>& prizes) {
  std::array<bool, kColumns * kRows> taken{};
  std::vector<std::optional<int>> places;
  for (const JackpotPrize& prize : prizes) {
    const auto covered = [&prize](int place) {
      std::vector<int> cells{place};
      if (prize.cells >= 2) cells.push_back(place + 1);
      if (prize.cells == 4) cells.insert(cells.end(), {place + kColumns, place + kColumns + 1});
      return cells;
    };
    std::optional<int>& found = places.emplace_back();
    for (int place = 0; place < int(taken.size()) && !found; ++place) {
      // In the last column, place + 1 would already be in the next row. The bottom edge is caught
      // by the comparison with taken.size(), which has to come before the access.
      if (prize.cells >= 2 && place % kColumns == kColumns - 1) continue;
      if (std::ranges::none_of(covered(place),
                               [&taken](int cell) { return cell >= int(taken.size()) || taken[std::size_t(cell)]; }))
        found = place;
    }
    if (!found) continue;
    for (const int cell : covered(*found)) taken[std::size_t(cell)] = true;
  }
  return places;
}

void JackpotBoard::Show(std::vector<JackpotPrize> prizes) {
  const auto places = PlacesFor(prizes);
  std::vector<std::pair<int, JackpotPrize>> shown;
  for (std::size_t i = 0; i < prizes.size(); ++i)
    if (places[i]) shown.emplace_back(*places[i], prizes[i]);
  // in the order in which the light passes them
  std::ranges::sort(shown, {}, [](const auto& one) { return one.first; });
  mPrizes.clear();
  for (const auto& one : shown) mPrizes.push_back(one.second);
  mItems.Show(std::move(shown), [](JackpotItem& cell, const auto& one) { cell.Show(one.second, one.first); });
}

// ---- the moving light

void JackpotBoard::Light(int prize) {
  mLit = prize;
  mItems.Each([prize](JackpotItem& cell, int index) { cell.ShowLuckDrawTip(index == prize ? 1.f : 0.f); });
}

void JackpotBoard::StartPlayJackpotAni(std::vector<JackpotPrize> drawn) {
  RestAniData();
  mDrawn = std::move(drawn);
  mPlaying = true;
  PlayAni();
}

void JackpotBoard::RestAniData() {
  mPlaying = false;
  mCurrent = 0;
  mStepsLeft = 0;
  mWait = 0;
  Light(-1);
}

// Resets before OnEnd, so that the callback finds IsPlaying() false and may refill the board.
void JackpotBoard::SkipAni() {
  if (!mPlaying) return;
  RestAniData();
  OnEnd();
}

void JackpotBoard::PlayAni() {
  const auto same = [this](const JackpotPrize& one) {
    return one.item == mDrawn[mCurrent].item && one.count == mDrawn[mCurrent].count;
  };
  const auto found = mCurrent < mDrawn.size() ? std::ranges::find_if(mPrizes, same) : mPrizes.end();
  if (found == mPrizes.end()) return SkipAni();
  const int count = int(mPrizes.size()), target = int(found - mPrizes.begin());
  const int laps = mCurrent ? kLaps : kFirstLaps;
  // With ten prizes, nothing lit and target 4, this gives 3 * 10 + 4 = 34 steps; from there to
  // target 2 it gives 10 + 8 = 18. The same prize twice in a row takes one full lap.
  mStepsLeft = laps * count + (target - std::max(mLit, 0) + count) % count;
  mWait = kStep;
}

void JackpotBoard::Blink(float seconds) {
  constexpr float kEach = 1.6f, kBrightest = 0.55f;  // s per blink; share of the brightness of a drawn prize
  mBlink = std::fmod(mBlink + seconds, 2 * kEach);
  // Rises from 0 to 0.55 at 0.8 s and is back at 0 at 1.6 s, so the groups change while both are
  // dark.
  const float light = kBrightest * std::sin(std::numbers::pi_v<float> * std::fmod(mBlink, kEach) / kEach);
  mItems.Each(
      [&](JackpotItem& cell, int index) { cell.ShowLuckDrawTip((index % 2 == 0) == (mBlink < kEach) ? light : 0); });
}

void JackpotBoard::Step(float seconds) {
  if (!mPlaying) return Blink(seconds);
  mWait -= seconds;
  // A long frame may cover several steps, and adding to mWait keeps the time left over. PlayAni
  // may end the run in here, hence the test of mPlaying.
  while (mPlaying && mWait <= 0) {
    if (mStepsLeft > 0) {
      Light((std::max(mLit, 0) + 1) % int(mPrizes.size()));
      const bool stops = --mStepsLeft == 0;
      if (stops) SoundReplace::PlayUISound("福利抽奖获得");
      mWait += !stops ? kStep : mCurrent + 1 == mDrawn.size() ? kLastRest : kRest;
    } else {
      ++mCurrent;
      PlayAni();
    }
  }
}
