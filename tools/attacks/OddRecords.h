#pragma once

#include "protocol/tables.h"
#include "tools/attacks/FieldNames.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <random>
#include <string>
#include <string_view>
#include <vector>

// Random records of any class, as bytes, with valid and invalid values. Unlike tests/rig/OddRequests.h, they don't
// depend on the server's state, and work for every kind of connection.

inline std::mt19937 sRandom;
inline std::uint32_t Below(std::uint32_t end) { return end ? sRandom() % end : 0; }

// The sender's real state. Without it, most records for battles would be refused at once.
struct Truth {
  int frame = 0;
  std::uint32_t own = 1;
  std::vector<std::uint32_t> vehicles{1, 2, 3};  // vehicles that the sender controls
  float x = 0, y = 0, z = 0;                     // a valid position
  std::vector<std::string> texts{"1", "2", "Ann"};
  int oddness = 4;  // one in this many values is invalid
};

inline const std::vector<std::string>& OddTexts() {
  static const std::vector<std::string> all{"",
                                            " ",
                                            "0",
                                            "-1",
                                            "9223372036854775807",
                                            "99999999999999999999",
                                            "'; DROP TABLE role; --",
                                            "\" OR 1=1 --",
                                            "%",
                                            "_",
                                            "<size=999999>x</size>",
                                            "[url=javascript:x]x[/url]",
                                            "[ff0000]",
                                            "{0}{1}{2}",
                                            "%s%n%d",
                                            "../../etc/passwd",
                                            "\\",
                                            "\xff\xfe",
                                            "\xed\xa0\x80",
                                            std::string("a\0b", 3),
                                            "\u202e\u0301\u0301",
                                            "👩\u200d👩",
                                            "ann",
                                            "null",
                                            "true",
                                            std::string(300, 'A'),
                                            std::string(20000, '['),
                                            "{\"session\":" + std::string(9000, '[') + std::string(9000, ']') + "}"};
  return all;
}

class OddRecord {
public:
  OddRecord(const proto::Record& type, const Truth& truth) : truth_(truth) { Write(type, bytes_); }
  std::vector<std::uint8_t> Bytes() && { return std::move(bytes_); }

private:
  using Bytes_ = std::vector<std::uint8_t>;
  static constexpr std::size_t kMost = 60'000;

  bool Odd() const { return Below(std::uint32_t(truth_.oddness)) == 0; }
  static void Number(Bytes_& out, std::uint64_t value) {
    for (; value > 127; value >>= 7) out.push_back(std::uint8_t(value | 128));
    out.push_back(std::uint8_t(value));
  }

  // A likely value.
  std::uint64_t NumberFor(std::string_view name) const {
    switch (MeaningOf(name)) {
      case Meaning::Frame: return std::uint64_t(std::int64_t(truth_.frame) + int(Below(12)) - 6);
      case Meaning::Turn: return std::uint64_t(truth_.frame / 4);
      case Meaning::Vehicle:
        return Below(2) || truth_.vehicles.empty() ? truth_.own
                                                   : truth_.vehicles[Below(std::uint32_t(truth_.vehicles.size()))];
      case Meaning::Weapon: return 1 + Below(4);
      case Meaning::Ability: return 101 + Below(4);
      case Meaning::Serial:
      case Meaning::Trap:
      case Meaning::Milliseconds: return Below(50);
      case Meaning::Amount: break;
    }
    if (name.find("modeid") != name.npos) return 100 * (1 + Below(9)) + 1;
    if (name.find("vehicle") != name.npos || name.find("ship") != name.npos) return 110024 + Below(20);
    return Below(100);
  }

  void Value(Bytes_& out, const proto::Field& field, const std::string& name, bool odd) const {
    using proto::Kind;
    constexpr std::uint64_t kOdd[] = {0,          1,    2, 100, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0xFFFFFFFFFFFFFF85,
                                      1ull << 63, ~0ull};
    constexpr float kFloats[] = {0, -0.f, -1, 1999, 1e9f, -1e30f, 3.4e38f, 1e-40f, NAN, INFINITY, -INFINITY};
    if (field.kind == Kind::Float) {
      const float likely = name == "x" ? truth_.x : name == "y" ? truth_.y : name == "z" ? truth_.z : float(Below(360));
      const auto bits = std::bit_cast<std::uint32_t>(odd ? kFloats[Below(std::size(kFloats))] : likely);
      for (int i = 0; i < 4; ++i) out.push_back(std::uint8_t(bits >> 8 * i));
    } else if (field.kind == Kind::Bool) {
      Number(out, Below(2));
    } else if (field.kind == Kind::Enum) {
      const auto& values = static_cast<const proto::Enum*>(field.type)->values;
      Number(out, odd && Below(4) == 0 ? kOdd[Below(std::size(kOdd))]
                                       : std::uint64_t(values[Below(std::uint32_t(values.size()))].number));
    } else if (field.kind < Kind::Text) {
      Number(out, odd ? kOdd[Below(std::size(kOdd))] : NumberFor(name));
    } else {
      Bytes_ inner;
      if (field.kind == Kind::Record) {
        Write(*static_cast<const proto::Record*>(field.type), inner);
      } else {
        const auto& from = odd || truth_.texts.empty() ? OddTexts() : truth_.texts;
        const std::string& text = from[Below(std::uint32_t(from.size()))];
        inner.assign(text.begin(), text.end());
      }
      Number(out, inner.size());
      out.insert(out.end(), inner.begin(), inner.end());
    }
  }

  void Write(const proto::Record& type, Bytes_& out) const {
    using proto::Kind;
    for (const proto::Field& field : type.fields) {
      std::string name = field.name;
      std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
      const bool odd = Odd();
      std::uint32_t count = field.rule == proto::Rule::Repeated ? (Below(200) == 0 ? 3000 : Below(4))
                                                                : std::uint32_t(!odd || Below(3) > 0);
      for (; count > 0 && out.size() < kMost; --count) {
        Number(out, std::uint64_t(field.number) << 3 | std::uint64_t(field.kind == Kind::Float  ? 5
                                                                     : field.kind >= Kind::Text ? 2
                                                                                                : 0));
        Value(out, field, name, odd);
      }
    }
  }

  const Truth& truth_;
  Bytes_ bytes_;
};

// A complete packet, sometimes a damaged one; empty if the record became too long.
inline std::vector<std::uint8_t> OddPackage(const proto::Command& row, const Truth& truth) {
  std::vector<std::uint8_t> body;
  if (row.record) body = OddRecord(*row.record, truth).Bytes();
  if (Below(40) == 0 && !body.empty()) body.resize(Below(std::uint32_t(body.size())));
  if (Below(40) == 0 && !body.empty()) body[Below(std::uint32_t(body.size()))] ^= std::uint8_t(1 << Below(8));
  if (body.size() > 65531) return {};
  std::vector<std::uint8_t> package{std::uint8_t(body.size() + 4), std::uint8_t((body.size() + 4) >> 8), row.type,
                                    row.command};
  package.insert(package.end(), body.begin(), body.end());
  return package;
}
