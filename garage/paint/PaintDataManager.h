#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_PAINTING.h"
#include "tables/enums.h"

#include <map>
#include <set>
#include <vector>

class AVehicle;

// The player's paints, by the ids of StdPaint, and those that they could get. AVehicle::PaintIds has those on a
// vehicle. Only the server's messages change them (PaintMessages.cpp).
struct PaintDataManager : LoginDatas<PaintDataManager> {
  using Paint = PROTO_PAINTING::TPaintingInfo;

  const Paint* GetPaint(std::int64_t id) const;     // null for one that they neither have nor could get
  const Paint* GetOwnPaint(std::int64_t id) const;  // that they may use now
  bool CheckIsForeveryHave(std::int64_t id) const;
  std::uint32_t GetShowPaintID(std::uint32_t id) const;  // the one that it looks like: mostly itself
  std::vector<std::uint32_t> Shown(std::vector<std::uint32_t> worn) const;
  std::vector<std::uint32_t> ShownOn(
      const AVehicle& vehicle) const;  // visible on it; also for vehicles of other players

  void AddPaint(Paint paint);
  void UpdatePaintInfo(std::uint32_t id, std::uint32_t show);  // of their own one: it looks like that one
  void DeletePaint(std::uint32_t id);                          // also from all their vehicles

  // ---- new ones carry a red dot until they have looked at them, also in the next session
  void AddPaintRedPoint(std::uint32_t id);
  void RemovePaintRedPoint(std::uint32_t id);
  bool PaintIsExistRedPoint() const;
  bool PaintIsExistRedPoint(EPaintType kind) const;
  bool PaintIsExistRedPoint(std::uint32_t id) const { return mPaintRedPoint.contains(id); }
  void LoadPaintRedPoint();  // once it is known what they have

  bool NewGoodsTold = false;  // PaintNewGoodsUI has been shown

private:
  void UpdatePaintRedPoint() const;
  std::map<std::uint32_t, Paint> mPaints;
  std::set<std::uint32_t> mPaintRedPoint;
};

// For screens that show them: something has changed.
struct PaintEvents : RunDatas<PaintEvents> {
  VoidFunctionCallback OnReceivePaintUpdate;
};
