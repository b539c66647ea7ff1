#pragma once

#include "engine/ui/controls/toggle.h"
#include "ui/ChoiceCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"

#include <cstdint>
#include <string>

struct StdCustomMatchConfig;

// A battlefield, by its size.
class CreateMapItem : public ChoiceCell<const StdCustomMatchConfig*> {
public:
  using ChoiceCell::ChoiceCell;
  void ReloadDatas(const StdCustomMatchConfig* row) override;
  void MapSelect(const StdCustomMatchConfig* chosen) { UpdateActive("SelectSprite", mTData == chosen); }
};

// The rules of the battle.
class CreateRulesItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void ReloadDatas(std::uint32_t rules) override;
  void Select(std::uint32_t chosen) { UpdateActive("RulesSelected", mTData == chosen); }
};

// The player makes a room, or changes their own: shown with true for that.
class FreedomCreateRoomUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsOutdated() const override;  // members of a team can't make a room

private:
  void ShowMaps(int select);
  void onSelectMap(const StdCustomMatchConfig* row);
  void OnRules(std::uint32_t rules);
  void OnTeam();
  void OnCreateRoom();
  void CreateRoom();
  template <class Request> Request Settings() const;

  CellList<CreateMapItem> listMapItem_;
  CellList<CreateRulesItem> rulesItems_;
  CountControler players_;
  Ref<engine::InputField> password_;
  Ref<engine::UIToggle> watch_;
  const StdCustomMatchConfig* curSelectCustomMatchConfig_ = nullptr;
  std::uint32_t rules_ = 1;
  bool isClearData_ = false;  // the settings of the room in which they are
};
