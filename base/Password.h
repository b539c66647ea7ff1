#pragma once

#include <string>
#include <string_view>

// What is sent and stored instead of a password: the same for the same name, and slow to guess from. Hexadecimal.
std::string SecretOf(std::string_view name, std::string_view password);

// What servers store of an account. One round is enough: secrets are random, or come from SecretOf.
std::string AccountHash(std::string_view name, std::string_view secret);
