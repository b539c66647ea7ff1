#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TITLE.h"

#include <cstdint>
#include <map>
#include <vector>

struct StdTitle;

// What the player may wear and decorate with, rows of StdTitle, and what of it he uses.
struct TitleNameManager : LoginDatas<TitleNameManager> {
  using Kind = PROTO_TITLE::ETitleType;

  VoidFunctionCallback OnReceiveTitleInfoCallBack;  // the server has told

  static void RequestTitle();
  void ReceiveTitleInfo(const PROTO_TITLE::TSM_TITLE& all);

  bool IsGet(std::uint32_t id) const;
  std::uint32_t Worn(Kind kind) const;                   // 0: none
  std::vector<const StdTitle*> TitleIDList(Kind kind) const;  // that he has, in their order
  void Use(const StdTitle& title) const;                 // once the server agrees

private:
  std::vector<PROTO_TITLE::TTitleData> mListTitledata;
  std::map<Kind, std::uint32_t> mWorn;
};
