// Run in the project's folder: it reads the tables that the build packed.
#include "tables/install.h"
#include "tables/rows_battle.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <benchmark/benchmark.h>

namespace {

constexpr const char* kFolder = "build/data/tables";

// Loading at game start, with tables that are installed already.
void Load(benchmark::State& state) {
  const TablePlaces places{
      .installed = "build/data/installed", .downloaded = {}, .builtIn = BuiltPackage, .freeSpace = {}};
  for (auto _ : state) benchmark::DoNotOptimize(LoadTables(places).tables);
}
BENCHMARK(Load)->Unit(benchmark::kMillisecond);

void FirstLookup(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    // A new set in each round, so that no earlier lookup has prepared the table. Making and
    // destroying the set happen while the clock is paused.
    auto tables = std::make_unique<TableSet>(kFolder);
    state.ResumeTiming();
    benchmark::DoNotOptimize(tables->GetMetaData<StdVehicle>(110024));
    state.PauseTiming();
    tables.reset();
    state.ResumeTiming();
  }
}
// The count is fixed because the library otherwise picks it from the timed part alone, and the
// long untimed part would stretch the run.
BENCHMARK(FirstLookup)->Iterations(200);

void RepeatedLookup(benchmark::State& state) {
  TableSet::Publish(std::make_unique<TableSet>(kFolder));
  std::int64_t id = 110024;
  for (auto _ : state) {
    // Makes the compiler assume that the id may have changed, so it can't move the lookup out of
    // the loop.
    benchmark::DoNotOptimize(id);
    benchmark::DoNotOptimize(GetMetaData<StdVehicle>(id));
  }
}
BENCHMARK(RepeatedLookup);

void WholeTable(benchmark::State& state) {
  TableSet::Publish(std::make_unique<TableSet>(kFolder));
  for (auto _ : state)
    for (const StdExpend& row : GetMetaDataMap<StdExpend>()) benchmark::DoNotOptimize(row.moneynum);
  // Lets the library report rows per second, whatever the table's size.
  state.SetItemsProcessed(state.iterations() * std::int64_t(GetMetaDataMap<StdExpend>().size()));
}
BENCHMARK(WholeTable);

}  // namespace
