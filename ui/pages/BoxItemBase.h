#pragma once

#include "tables/row_class.h"
#include "ui/cells.h"

#include <string>

enum class CarnivalActiveBoxState : std::int32_t {
  E_Normal,
  E_Close,
  E_Open,   // can be claimed
  E_Opend,  // was claimed
};

enum class ItemOnClickType : std::int32_t { E_Normal, E_UnFinished, E_GoTo, E_Receive, E_Received, E_Bug };

// A box of rewards beside a progress bar. It shakes and glows while it can be claimed. A click says E_Receive then, and
// E_Normal else: the screen shows what is in it. RewardBox.ui is its usual layout.
//
// Heirs read texts and pictures from their own rows.
class BoxItemBase : public ItemBase {
public:
  using Click = Callback<void(int box, ItemOnClickType type)>;
  BoxItemBase(int id, Ref<engine::Node> object, Click clickBoxCallback)
      : ItemBase(id, std::move(object)), ClickBoxCallback(std::move(clickBoxCallback)) {}
  void LoadUI() override;

  virtual void BoxClick(Ref<engine::Node> object);
  virtual void RefreshBoxDataInfo(const MetaDataBase* row);
  virtual void RefreshBoxState(CarnivalActiveBoxState state);
  virtual std::string ActiveValue() const { return {}; }  // the progress that it needs
  virtual std::string BoxIconSprite() const { return {}; }
  virtual std::string BoxIconBgSprite() const { return "tp_7r_baoxiangdi1"; }
  virtual std::string BoxIconReceiveBgSprite() const { return "tp_7r_baoxiangdi2"; }

  int BoxItemID() const { return BoxData ? BoxData->GetProtoID() : 0; }

protected:
  CarnivalActiveBoxState CurrentBoxState = CarnivalActiveBoxState::E_Normal;
  const MetaDataBase* BoxData = nullptr;
  Ref<engine::Sprite> BoxIcon, BoxRedState, BoxBg;
  Ref<engine::Label> BoxActiveValue, BoxStateTip;

private:
  void ShowGlow(bool on);

  Click ClickBoxCallback;
};
