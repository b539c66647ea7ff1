#pragma once

#include <cstdint>
#include <string>

// How screens show what players pay with, by PROTO_ITEMPACK::CurrencyType. What has no name or no sprite is empty.
namespace UICommonUtil {

std::string GetCurrencySpriteName(int currency, bool highlighted);
std::string GetCurrencyName(int currency);
std::string NameOfMoney(int currency);  // the same; where it has no name, that of its item

// By the table of money, which knows fewer of them.
std::string GetMoneyName(int money);

}  // namespace UICommonUtil
