/*
 * Shows the preview pages of a mode in random order, turning them by click or by time. Refresh
 * loads the ids and shows the first page; Turn serves clicks and timer alike and restarts the time
 * for a page. The owner has to call Update regularly, or the pages turn only by click.
 */
#include "match/queue/MatchTimeMapDescribe.h"

#include "base/Clock.h"
#include "resources/GamePathHelper.h"
#include "tables/helpers.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <random>

namespace {
constexpr double kPerPage = 5;  // s per page
constexpr int kPageTween = 2;   // tween group that shows a page
}  // namespace

void MatchTimeMapDescribe::LoadUI() {
  need("DescribeLeft").click({*this, [this](const Ref<engine::Node>&) { Turn(-1); }});
  need("DescribeRight").click({*this, [this](const Ref<engine::Node>&) { Turn(1); }});
  Reset();
}

void MatchTimeMapDescribe::Refresh(const StdRoomMatchMode& mode) {
  mPages = ReadIds(mode.preview_describe);
  std::ranges::shuffle(mPages, std::mt19937(std::random_device()()));
  UpdateActive(RootObj, !mPages.empty());
  UpdateActive("DescribeLeft", mPages.size() > 1);
  UpdateActive("DescribeRight", mPages.size() > 1);
  mCurrent = 0;
  // Turns by nothing, which draws the first page and starts its time.
  Turn(0);
}

void MatchTimeMapDescribe::Turn(int pages) {
  mLastTurn = Clock::Now();
  const int count = int(mPages.size());
  if (count == 0) return;
  // Adding count keeps the sum from going negative: of four pages, back from 0 gives (0 - 1 + 4) %
  // 4 = 3, and forward from 3 gives 8 % 4 = 0.
  mCurrent = (mCurrent + pages + count) % count;
  const auto* page = GetMetaData<StdRoomMatchDescribe>(mPages[std::size_t(mCurrent)]);
  // The last picture stays, but mCurrent has moved on, so the next turn gets past the missing
  // page.
  if (!page) return;
  UpdateTexture("MapPrompt", GamePathHelper::GetVehicleTexturePath(page->describe_image));
  UpdateLabel("MapPromptLabel", L(page->TipDescribe));
  UICommonUtil::PlayTweenByTarget(RootObj, kPageTween);
  RefreshNextDescribeCallBack(*page);
}

void MatchTimeMapDescribe::Update() {
  if (mPages.size() > 1 && Clock::Now() - mLastTurn > kPerPage) Turn(1);
}
