#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TITLE.h"
#include "state/garage/properties/PropShowProperty.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

struct StdTitle;

// What the player may wear and decorate with, rows of StdTitle, and what of it they use. Of what they have for ever
// each may show the look of another one of its kind.
struct TitleNameManager : LoginDatas<TitleNameManager> {
  using Kind = PROTO_TITLE::ETitleType;

  VoidFunctionCallback OnReceiveTitleInfoCallBack;  // the server has sent them

  void RequestTitle();
  void ReceiveTitleInfo(const PROTO_TITLE::TSM_TITLE& all);
  static void SendToServerUseTitle(std::vector<std::uint32_t> worn);  // instead of all that they wear
  static void SendToServerCloneTitle(std::uint32_t title, std::uint32_t look);

  const PROTO_TITLE::TTitleData* GetSTData(std::uint32_t id) const;  // null: they haven't got it
  bool IsGet(std::uint32_t id) const { return GetSTData(id) != nullptr; }
  bool IsLimit(std::uint32_t id) const;                  // they have it for a time
  std::string LimitLabel(std::uint32_t id) const;        // how long still
  bool HasEnded() const;                                 // one that they had for a time: the server has a newer list
  std::uint32_t GetShowTitleID(std::uint32_t id) const;  // whose look it has
  const StdTitle* GetShowTitle(const StdTitle* title) const;
  std::uint32_t Worn(Kind kind) const;       // 0: none
  std::vector<std::uint32_t> Looks() const;  // of all that they wear, as others see it

  // Those of a kind that players can see: their own first, each group in its order.
  std::vector<const StdTitle*> TitleIDList(Kind kind) const;
  std::vector<const StdTitle*> TitleGetNeverList(Kind kind,
                                                 std::uint32_t protoId) const;  // whose looks this one can have

  // What they have got since they last looked.
  static bool IsNew(std::uint32_t id);
  static void SetSeen(std::uint32_t id);
  bool HasNew(int kind = 0) const;  // that the titles' screen offers; 0: of any kind
  static bool IsOpen(Kind kind);    // the server has enabled it

  static std::vector<PropShowProperty> CollectionPropertyOrSkill(const StdTitle& title);  // what it adds to vehicles

private:
  std::vector<PROTO_TITLE::TTitleData> mListTitledata;
  std::int64_t mListed = 0;  // when they arrived
  std::map<Kind, std::uint32_t> mWorn;
  bool mCanUnlock = true;  // claims what they have earned, once until they look again
};
