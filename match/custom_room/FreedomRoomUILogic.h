/*
 * Declares the custom room's screen as a TeamRoom whose overrides supply the places, texts and
 * invitation, while seat taps and the spectators' panel are its own additions.
 */
#pragma once

#include "match/custom_room/CustomTeamItem.h"
#include "match/team/TeamRoom.h"

class FreedomRoomWatchUILogic;

// The player's custom room: blue against red, and spectators, with its owner's rules.
class FreedomRoomUILogic final : public TeamRoom {
public:
  void LoadResource() override;

private:
  TeamRecord& Team() const override;
  void LoadPlaces() override;
  void ShowPlaces() override;
  std::string Headline() const override;
  ClassLimits ShowLimits() override { return {}; }
  void ShowMore(const ClassLimits&) override;
  void Fight() override;
  bool Fights(const PROTO_TEAM::stTeamMember& member) const override;
  ChatLink::Fields InviteLink(std::uint32_t token) const override;
  std::size_t Places() const override;
  void OnSeat(const CustomTeamItem& seat);
  void OnWatchers();
  void OnSettings();

  // Indexed directly with CAMP_BULE and CAMP_RED, so these two values must be 0 and 1.
  CellList<CustomTeamItem> mSides[2];
  Ref<FreedomRoomWatchUILogic> mFRWatchUI;
};
