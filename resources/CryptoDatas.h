#pragma once

#include "base/Bytes.h"

#include <span>

// Graph files are scrambled byte by byte, so that players don't read them by chance. It is no protection.
namespace CryptoDatas {

void DoEncryptoDatas(std::span<std::uint8_t> Datas);  // from a file to its text
void DoDecryptoDatas(std::span<std::uint8_t> Datas);  // from a text to its file: tools do that

}  // namespace CryptoDatas
