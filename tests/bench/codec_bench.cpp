// Our codec against the ordinary library's generated classes, on the same bytes: nanoseconds a record, and for "all" a
// run over one of each. `allocations` counts those of our side per record.
#include "protocol/codec.h"

#include "protobuf/PROTO_ARENA_LOGIC.pb.h"
#include "protobuf/PROTO_FRAME_SyncAction.pb.h"
#include "protobuf/PROTO_ITEMPACK.pb.h"
#include "protobuf/PROTO_ROLEABSTRACT.pb.h"
#include "protobuf/PROTO_TEAM.pb.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_TEAM.h"

#include <benchmark/benchmark.h>

#include <array>
#include <cstdlib>
#include <functional>

namespace {
// A plain counter, not an atomic one: it is exact only while a single thread allocates.
std::size_t sAllocations = 0;
}

// Replaces the global operator for the whole program, so containers, std::make_shared and the
// library's C++ code are counted too. Direct calls of malloc aren't.
[[gnu::noinline]] void* operator new(std::size_t size) {
  ++sAllocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
// Compilers may call this form when they know the size. It has to be replaced as well, since the
// memory comes from malloc.
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

namespace pb = google::protobuf;

// Ordinary values: numbers of one to three bytes, names, lists of the given length.
void Fill(pb::Message& message, int elements) {
  const pb::Reflection& to = *message.GetReflection();
  // The sequence goes 26, 187, 1314, 9203, 4426 and so on, the same in each run. It starts again
  // in each nested message, because the variable is local.
  std::uint32_t number = 3;
  for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
    const pb::FieldDescriptor* field = message.GetDescriptor()->field(i);
    const bool list = field->is_repeated();
    for (int n = list ? elements : 1; n > 0; --n) {
      number = (number * 7 + 5) % 60000;
      // An enum's first declared value, so the field holds a number that the enum knows.
      const int listed = field->enum_type() ? field->enum_type()->value(0)->number() : 0;
      switch (field->cpp_type()) {
        case pb::FieldDescriptor::CPPTYPE_INT32:
          list ? to.AddInt32(&message, field, number) : to.SetInt32(&message, field, number);
          break;
        case pb::FieldDescriptor::CPPTYPE_UINT32:
          list ? to.AddUInt32(&message, field, number) : to.SetUInt32(&message, field, number);
          break;
        case pb::FieldDescriptor::CPPTYPE_UINT64: to.SetUInt64(&message, field, number << 20); break;
        case pb::FieldDescriptor::CPPTYPE_FLOAT:
          list ? to.AddFloat(&message, field, 1.5f) : to.SetFloat(&message, field, 1.5f);
          break;
        case pb::FieldDescriptor::CPPTYPE_BOOL: to.SetBool(&message, field, true); break;
        case pb::FieldDescriptor::CPPTYPE_ENUM: to.SetEnumValue(&message, field, listed); break;
        case pb::FieldDescriptor::CPPTYPE_STRING:
          list ? to.AddString(&message, field, "坦克 42") : to.SetString(&message, field, "坦克 42");
          break;
        // Nested messages are filled by recursion, so a message type that contains itself would
        // never end. Above 100 elements, inner lists get just one: otherwise 500 entries with a
        // list each would make 250,000 elements.
        default:
          Fill(list ? *to.AddMessage(&message, field) : *to.MutableMessage(&message, field),
               elements > 100 ? 1 : elements);
      }
    }
  }
}

// The same work done by either side. Both are called through std::function, so the cost of that
// call is in both results.
struct Sides {
  std::function<void()> ours, library;
};
// Add appends one entry for each record type; main turns them into the "all" benchmarks.
std::vector<Sides> sEncode, sDecode;

// `side` chooses which member of each entry runs. The counter is divided by the iterations, so for
// "all" it is the sum over one of each record.
void Run(benchmark::State& state, const std::vector<Sides>& sides, std::function<void()> Sides::*side) {
  const std::size_t before = sAllocations;
  for (auto _ : state)
    for (const Sides& each : sides) (each.*side)();
  state.counters["allocations"] = benchmark::Counter(double(sAllocations - before), benchmark::Counter::kAvgIterations);
}

// The benchmark library keeps copies of the lists, so callers may pass temporary ones.
void Register(const std::string& name, const std::vector<Sides>& encode, const std::vector<Sides>& decode) {
  benchmark::RegisterBenchmark((name + " encode, ours").c_str(), Run, encode, &Sides::ours);
  benchmark::RegisterBenchmark((name + " encode, library").c_str(), Run, encode, &Sides::library);
  benchmark::RegisterBenchmark((name + " decode, ours").c_str(), Run, decode, &Sides::ours);
  benchmark::RegisterBenchmark((name + " decode, library").c_str(), Run, decode, &Sides::library);
}

// The library's bytes are the reference: our codec must decode them without an error and encode
// the result to the same length, or the program aborts before anything is measured. Contents
// aren't compared, only the length.
template <class Ours, class Library> void Add(int elements) {
  // Static, because the functions below write to it long after Add has returned. Each pair of
  // types has its own.
  static std::array<std::uint8_t, proto::kHeadroom + 65531> buffer;
  const auto library = std::make_shared<Library>();
  Fill(*library, elements);
  const std::string body = library->SerializePartialAsString();
  const std::span bytes(reinterpret_cast<const std::uint8_t*>(body.data()), body.size());
  const auto ours = std::make_shared<Ours>();
  if (!proto::Decode(Ours::kRecord, ours.get(), bytes).empty()) std::abort();
  if (proto::Encode(Ours::kRecord, ours.get(), buffer).bytes.size() != body.size()) std::abort();

  // The captured pointers keep both records alive until the benchmarks run. Encoding uses the same
  // record each time, so making it isn't measured.
  const Sides encode{
      [ours] { benchmark::DoNotOptimize(proto::Encode(Ours::kRecord, ours.get(), buffer).bytes.data()); },
      [library] { library->SerializePartialToArray(buffer.data(), int(buffer.size())); }};
  // Each run makes a new record on either side, so the time includes allocating and destroying it.
  // The bytes are captured by value, since `body` ends with Add.
  const Sides decode{[body] {
                       const auto record = proto::MakeRecord(Ours::kRecord);
                       const auto* data = reinterpret_cast<const std::uint8_t*>(body.data());
                       if (!proto::Decode(Ours::kRecord, record.get(), {data, body.size()}).empty()) std::abort();
                     },
                     [body] {
                       const auto record = std::make_shared<Library>();
                       if (!record->ParsePartialFromArray(body.data(), int(body.size()))) std::abort();
                     }};
  Register(std::string(Library::descriptor()->name()) + " (" + std::to_string(body.size()) + " bytes)", {encode},
           {decode});
  sEncode.push_back(encode);
  sDecode.push_back(decode);
}

}  // namespace

int main(int argc, char** argv) {
  // Comes first, so that the benchmark library takes its own options from the command line.
  benchmark::Initialize(&argc, argv);
  Add<PROTO_FRAME_SyncAction::CSMoveAndRotAction, library::PROTO_FRAME_SyncAction::CSMoveAndRotAction>(1);
  Add<PROTO_ARENA_LOGIC::TSM_SYN_HP, library::PROTO_ARENA_LOGIC::TSM_SYN_HP>(1);
  Add<PROTO_TEAM::TSM_TEAM_INFO, library::PROTO_TEAM::TSM_TEAM_INFO>(5);
  Add<PROTO_FRAME_SyncAction::SCPathMoveAction, library::PROTO_FRAME_SyncAction::SCPathMoveAction>(6);
  Add<PROTO_ROLEABSTRACT::stRoleAbstract, library::PROTO_ROLEABSTRACT::stRoleAbstract>(3);
  Add<PROTO_ARENA_LOGIC::TSM_NEW_REMOTE_PLAYER, library::PROTO_ARENA_LOGIC::TSM_NEW_REMOTE_PLAYER>(2);
  // Long enough for the limit in Fill: 500 entries, with inner lists of one.
  Add<PROTO_ITEMPACK::TSM_ITEMPACK_INIT, library::PROTO_ITEMPACK::TSM_ITEMPACK_INIT>(500);
  // Must follow the last Add, since it copies the lists as they are now.
  Register("all", sEncode, sDecode);
  benchmark::RunSpecifiedBenchmarks();
}
