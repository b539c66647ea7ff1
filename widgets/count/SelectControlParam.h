#pragma once

#include "base/Param.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

enum class SelectType : std::int32_t { E_Normal, E_Excahnge, E_Buy };

// GroupCount items for each unit of the number that the player chooses.
struct SelectItemGroup {
  std::uint32_t GroupCount = 0, ItemId = 0;
  std::string Name = {};  // as it is to be shown, with its colour
};

// Asks how many: UIHelper::ShowSelectControl. Texts are localised already.
struct SelectControlParam {
  Param ObjData = {};  // passed to SelectConfirmCallBack
  int DefaultCount = 1, MaxCount = 1;
  SelectType Type = SelectType::E_Normal;
  std::string Title = {};
  int Currency = 0;         // PROTO_ITEMPACK::CurrencyType, of purchases
  std::uint32_t Price = 0;  // of one
  Callback<void(int count, const Param& objData)> SelectConfirmCallBack = {};
  std::string Des = {};  // for E_Normal; the others show the description of their items

  // Adds the price and the result. An item that is already set stays unchanged.
  void InitPromptInfo(std::span<const SelectItemGroup> useItems, std::span<const SelectItemGroup> exchangeItems);
  std::string SelectDes(std::int64_t count) const;

  std::vector<SelectItemGroup> UseItemList = {}, ExchangeItemList = {};
};
