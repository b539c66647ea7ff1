#pragma once

#include "social/people/PersonCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "ui/pages/BoxItemBase.h"

#include <cstdint>
#include <string>

struct StdFetterProgress;

// Somebody whom the player leads, or who asks him to.
class InviteItem : public PersonCell {
public:
  using PersonCell::PersonCell;
  void ReloadDatas(std::string role) override;
};

// A box that waits for a veteran's progress.
class SolderTaskProgressBox : public BoxItemBase {
public:
  explicit SolderTaskProgressBox(Ref<engine::Node> object) : BoxItemBase(0, std::move(object), {}) {}
  void Show(const StdFetterProgress* box);
  void BoxClick(Ref<engine::Node> object) override;
  std::string ActiveValue() const override { return std::to_string(BoxItemID()); }
  std::string BoxIconSprite() const override;

private:
  const StdFetterProgress& Row() const;
};

// The veteran's side of the comrades' screen: his code, his newcomers and who asks him, and the boxes that they fill.
class SolderInviteNewUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  Callback<void(PersonCell& card)> OnTap;
  Callback<void(const std::string& newcomer)> OnAwards;  // he wants to see what this one has brought

private:
  void OnCopy();
  void OnShare();
  CellList<InviteItem> mInvited;
  CellList<SolderTaskProgressBox> mBoxes;
};
