#pragma once

#include <span>
#include <string>
#include <string_view>

namespace GameUtil {

// Fills a text whose gaps point at the server's parameters: "You won <id=1|type=item_name> on <id=2|type=time>". The
// number counts parameters from 1; the kind tells how to show one (see kKinds in ParamText.cpp). A gap that can't be
// filled vanishes.
std::string StringParsing(std::string_view text, std::span<const std::string> params);

}  // namespace GameUtil
