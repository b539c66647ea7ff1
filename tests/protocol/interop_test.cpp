// Compares our codec with the official protobuf library, which reads the same schema.
#include "base/Bytes.h"
#include "protocol/codec.h"
#include "protocol/tables.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/stubs/logging.h>
#include <gtest/gtest.h>

#include <array>
#include <fstream>
#include <random>

namespace {

namespace pb = google::protobuf;

#ifdef __OPTIMIZE__
// The last test reads 3 * kRounds bodies per record and wants more than 1000 of them accepted, so
// a lower number can make it fail.
constexpr int kRounds = 20;
#else
constexpr int kRounds = 4;
#endif

// The fixed seed repeats the same values in each run. The tests share it, so one that runs alone
// may get other values than in the whole suite.
std::mt19937 sRandom{1};
bool OneIn(int n) { return sRandom() % n == 0; }
// The list mustn't be empty, as that would divide by zero. The result refers into the list, which
// therefore has to outlive it.
template <class List> const auto& Any(const List& list) { return list[sRandom() % std::size(list)]; }

std::uint64_t AnyNumber() {
  // 127 and 128 lie on both sides of the step from one byte to two, 16384 is the first number of
  // three, and ~0ull << 31 becomes the lowest int32.
  static constexpr std::uint64_t kEdges[]{0,          1,          127,        128,   16384,
                                          0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, ~0ull, ~0ull << 31};
  // Shifting a 32-bit draw by 0 to 31 bits spreads the numbers over all lengths; unshifted, nearly
  // all would need five bytes.
  return OneIn(2) ? Any(kEdges) : sRandom() >> sRandom() % 32;
}

const std::string& AnyText() {
  static const std::string kTexts[]{"", "a", "坦克", "ein längerer Name", std::string(200, 'x')};
  return Any(kTexts);
}

// All records of the schema, loaded by the library.
class Interop : public testing::Test {
protected:
  static void SetUpTestSuite() {
    pb::SetLogHandler(nullptr);
    pb::FileDescriptorSet files;
    std::ifstream stream(SCHEMA_SET, std::ios::binary);
    ASSERT_TRUE(files.ParseFromIstream(&stream));
    for (const auto& file : files.file()) {
      // The pool takes a file only after those it imports, so the set must list them in that
      // order.
      ASSERT_TRUE(sPool.BuildFile(file));
      // Counts messages at the top and one level below, but not deeper. The first test compares
      // the sum with our tables, to notice records that are missing there.
      for (const auto& message : file.message_type()) sMessages += 1 + message.nested_type_size();
    }
    for (const proto::Area* area : proto::Areas())
      for (const proto::Record* record : area->records) sRecords.push_back(record);
  }

  static std::unique_ptr<pb::Message> Make(const proto::Record& type) {
    const pb::Descriptor* descriptor = sPool.FindMessageTypeByName(type.name);
    return std::unique_ptr<pb::Message>(sFactory.GetPrototype(descriptor)->New());
  }

  static void Fill(pb::Message& message);

  // The factory builds on descriptors of the pool, so the pool is declared first and destroyed
  // last.
  static inline pb::DescriptorPool sPool;
  static inline pb::DynamicMessageFactory sFactory;
  static inline std::vector<const proto::Record*> sRecords;
  static inline std::size_t sMessages = 0;
};

// Random values, as the library would send them by our rules: optional numbers and texts only when they aren't 0 or "".
void Interop::Fill(pb::Message& message) {
  const pb::Reflection& reflection = *message.GetReflection();
  const pb::Descriptor& type = *message.GetDescriptor();
  for (int i = 0; i < type.field_count(); ++i) {
    const pb::FieldDescriptor* field = type.field(i);
    const auto set = [&](auto one, auto add, const auto& value) {
      if (field->is_repeated())
        (reflection.*add)(&message, field, value);
      else if (field->is_required() || value != std::decay_t<decltype(value)>())
        (reflection.*one)(&message, field, value);
    };
    for (int count = field->is_repeated() ? sRandom() % 4 : 1; count > 0; --count) {
      using R = pb::Reflection;
      switch (field->cpp_type()) {
        case pb::FieldDescriptor::CPPTYPE_INT32: set(&R::SetInt32, &R::AddInt32, std::int32_t(AnyNumber())); break;
        case pb::FieldDescriptor::CPPTYPE_INT64: set(&R::SetInt64, &R::AddInt64, std::int64_t(AnyNumber())); break;
        case pb::FieldDescriptor::CPPTYPE_UINT32: set(&R::SetUInt32, &R::AddUInt32, std::uint32_t(AnyNumber())); break;
        case pb::FieldDescriptor::CPPTYPE_UINT64: set(&R::SetUInt64, &R::AddUInt64, AnyNumber()); break;
        case pb::FieldDescriptor::CPPTYPE_FLOAT: set(&R::SetFloat, &R::AddFloat, float(AnyNumber()) / 3); break;
        case pb::FieldDescriptor::CPPTYPE_BOOL: set(&R::SetBool, &R::AddBool, OneIn(2)); break;
        case pb::FieldDescriptor::CPPTYPE_ENUM: {
          // Picks by position, as the numbers may have gaps; our codec refuses a number that the
          // enumeration doesn't list.
          const int value = field->enum_type()->value(int(sRandom() % field->enum_type()->value_count()))->number();
          set(&R::SetEnumValue, &R::AddEnumValue, value);
          break;
        }
        case pb::FieldDescriptor::CPPTYPE_STRING: {
          if (field->is_repeated())
            reflection.AddString(&message, field, AnyText());
          else if (const std::string& text = AnyText(); field->is_required() || !text.empty())
            reflection.SetString(&message, field, text);
          break;
        }
        default:
          // A quarter of the single records are left out, even required ones, so the tests use the
          // library's partial calls, which don't insist on them.
          if (field->is_repeated())
            Fill(*reflection.AddMessage(&message, field));
          else if (!OneIn(4))
            Fill(*reflection.MutableMessage(&message, field));
      }
    }
  }
  if (OneIn(4)) reflection.MutableUnknownFields(&message)->AddVarint(5000, AnyNumber());
}

bool Reads(const proto::Record& type, std::string_view body) {
  return proto::Decode(type, proto::MakeRecord(type).get(), AsBytes(body)).empty();
}

// The body after our codec has decoded and encoded it; nullopt if either fails.
std::optional<std::string> SendOn(const proto::Record& type, std::string_view body) {
  // These 256 KB are shared by all calls, so the result is copied into a string before the next
  // call overwrites it. A body that doesn't fit counts as a failure.
  static std::array<std::uint8_t, 1 << 18> buffer;
  const auto record = proto::MakeRecord(type);
  if (!proto::Decode(type, record.get(), AsBytes(body)).empty()) return std::nullopt;
  const auto [bytes, error] = proto::Encode(type, record.get(), buffer);
  return error.empty() ? std::optional(std::string(AsText(bytes))) : std::nullopt;
}

void AppendNumber(std::string& body, std::uint64_t number) {
  // Seven bits go into each byte, lowest first, and the top bit says that more follow: 300 becomes
  // AC 02.
  for (; number >= 0x80; number >>= 7) body += char(number | 0x80);
  body += char(number);
}

// Random fields for a record, some of them wrong.
std::string AnyBody(const proto::Record& type) {
  std::string body;
  for (int count = sRandom() % 6; count > 0; --count) {
    if (type.fields.empty() || OneIn(20)) AppendNumber(body, AnyNumber());
    // Any needs a field to choose from, so a record without fields gets nothing but stray numbers.
    if (type.fields.empty()) continue;
    const proto::Field& field = Any(type.fields);
    // Relies on the order of proto::Kind, where the kinds sent with a length come last.
    const bool length = field.kind >= proto::Kind::Text;
    const int wire = OneIn(30) ? sRandom() % 8 : length ? 2 : field.kind == proto::Kind::Float ? 5 : 0;
    AppendNumber(body, field.number << 3 | wire);
    if (wire == 2) {
      std::string inner =
          field.kind == proto::Kind::Record ? AnyBody(*static_cast<const proto::Record*>(field.type)) : AnyText();
      if (!inner.empty() && OneIn(10)) inner[sRandom() % inner.size()] = char(sRandom());
      AppendNumber(body, OneIn(50) ? AnyNumber() : inner.size());
      body += inner;
    } else if (wire == 5) {
      body.append(4, char(sRandom()));
    } else if (field.kind == proto::Kind::Enum && !OneIn(20)) {
      AppendNumber(body, Any(static_cast<const proto::Enum*>(field.type)->values).number);
    } else {
      AppendNumber(body, field.kind == proto::Kind::Bool && !OneIn(20) ? sRandom() % 2 : AnyNumber());
    }
  }
  return body;
}

}  // namespace

TEST_F(Interop, EveryRecordHasTheSameBytes) {
  EXPECT_EQ(sRecords.size(), sMessages);
  for (const proto::Record* type : sRecords)
    for (int round = 0; round < kRounds; ++round) {
      const auto message = Make(*type);
      Fill(*message);
      const std::string body = message->SerializePartialAsString();
      ASSERT_EQ(SendOn(*type, body), body) << type->name << "\n" << message->DebugString();
    }
}

TEST_F(Interop, CutBodiesAreRefusedAlike) {
  for (const proto::Record* type : sRecords) {
    const auto message = Make(*type);
    Fill(*message);
    const std::string body = message->SerializePartialAsString();
    // A cut isn't always an error: between two fields the rest is still a valid body, and so are 0
    // bytes. That is why both sides are compared, instead of expecting a refusal.
    for (std::size_t size = 0; size < body.size(); ++size)
      ASSERT_EQ(Reads(*type, body.substr(0, size)), message->ParsePartialFromArray(body.data(), int(size)))
          << type->name << ", " << size << " bytes of\n"
          << message->DebugString();
  }
}

TEST_F(Interop, AnythingThatIsReadCanBeSentOn) {
  int read = 0;
  for (const proto::Record* type : sRecords)
    for (int round = 0; round < 3 * kRounds; ++round) {
      // The first pass may reorder, merge or repair what it reads, so its result is the reference,
      // and only a second pass has to keep the bytes.
      const auto body = SendOn(*type, AnyBody(*type));
      if (!body) continue;
      ++read;
      ASSERT_EQ(SendOn(*type, *body), body) << type->name;
    }
  // Notices a generator whose bodies are nearly all refused, which would leave the loop with
  // little to check.
  EXPECT_GT(read, 1000);
}
