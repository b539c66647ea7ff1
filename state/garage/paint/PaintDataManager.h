#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_PAINTING.h"
#include "tables/enums.h"

#include <map>
#include <set>
#include <vector>

class AVehicle;

// The player's paints and the ones that they could get, by the IDs of StdPaint. AVehicle::PaintIds has the paints of a
// vehicle. Only the server's messages change them (PaintMessages.cpp).
struct PaintDataManager : LoginDatas<PaintDataManager> {
  using Paint = PROTO_PAINTING::TPaintingInfo;

  const Paint* GetPaint(std::int64_t id) const;     // null if the player neither owns the paint nor could get it
  const Paint* GetOwnPaint(std::int64_t id) const;  // null if the player can't use the paint now
  bool CheckIsForeveryHave(std::int64_t id) const;
  std::uint32_t GetShowPaintID(std::uint32_t id) const;  // the paint that this one looks like, usually itself
  std::vector<std::uint32_t> Shown(std::vector<std::uint32_t> worn) const;
  // Paints that are visible on the vehicle, which may be another player's.
  std::vector<std::uint32_t> ShownOn(const AVehicle& vehicle) const;

  void AddPaint(Paint paint);
  void UpdatePaintInfo(std::uint32_t id, std::uint32_t show);  // changes the look of one of the player's paints
  void DeletePaint(std::uint32_t id);                          // also removes it from all vehicles

  // ---- new paints have a red dot until the player has looked at them, also in the next session
  void AddPaintRedPoint(std::uint32_t id);
  void RemovePaintRedPoint(std::uint32_t id);
  bool PaintIsExistRedPoint() const;                    // on paints that one of the player's vehicles can wear
  bool HasNewForOthers(const AVehicle& vehicle) const;  // that can't wear it
  bool PaintIsExistRedPoint(EPaintType kind) const;
  bool PaintIsExistRedPoint(std::uint32_t id) const { return mPaintRedPoint.contains(id); }
  void LoadPaintRedPoint();  // restores the red dots, once the player and their paints are known

  bool NewGoodsShown = false;  // PaintNewGoodsUI has been shown

private:
  void UpdatePaintRedPoint() const;
  std::map<std::uint32_t, Paint> mPaints;
  std::set<std::uint32_t> mPaintRedPoint;
};

// For screens that show paints.
struct PaintEvents : RunDatas<PaintEvents> {
  VoidFunctionCallback OnWorn;  // the player's vehicles may wear other paints
  VoidFunctionCallback OnReceivePaintUpdate;
};
