#pragma once

#include <cstdint>

// Why requests are refused. The texts that players read stand under the same numbers in data/texts/server.tsv; the numbers
// that the areas of the protocol name are in PROTO_ERROR.
namespace localserver {

enum ServerError : std::uint32_t {
  eRoom_NameInvalid = 1002,
  eRoom_NameLength = 1003,
  eRoom_NameTaken = 1004,
  eRoom_NoCountry = 1005,
  eRoom_TooMuch = 1006,      // more than the server keeps
  eRoom_GoldNotEnough = 1081,  // the client also opens the recharge screen
  eRoom_ItemNotEnough = 1082,
  eRoom_NotForSale = 1083,
  eRoom_NotYourVehicle = 1084,
};

}  // namespace localserver
