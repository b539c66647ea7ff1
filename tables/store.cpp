#include "tables/store.h"

#include "base/Guard.h"
#include "tables/files.h"

#include <bit>
#include <limits>

// One table: the positions of its rows, and the rows read so far, in order of first use.
class MetaDataColletion {
public:
  MetaDataColletion(const RowClass& rowClass, const RowFile& file, std::span<const MetaDataIndexInfo> index)
      : class_(rowClass), file_(file) {
    slots_.resize(std::bit_ceil(index.size() * 2 + 1));
    rows_.reserve(index.size());
    for (const MetaDataIndexInfo& info : index) {
      if (!file.Holds(info)) throw std::runtime_error(std::string(rowClass.name) + " leads out of the row file");
      Slot& slot = Find(info.ProtoID);
      if (!slot.row) {
        slot = {info.ProtoID, std::uint32_t(rows_.size() + 1)};
        rows_.emplace_back();
      }
      rows_[slot.row - 1].info = info;  // of rows with the same id, the last one counts, in the place of the first
    }
  }

  const MetaDataBase* GetMetaData(std::int32_t id) {
    const Slot& slot = Find(id);
    if (!slot.row) return nullptr;
    Row& row = rows_[slot.row - 1];
    if (!row.asked) Decode(row);
    return row.data;
  }

  std::span<const RowPointer> GetMetaDataList() {
    if (!complete_)
      for (Row& row : rows_)
        if (!row.asked) Decode(row);
    complete_ = true;
    return list_;
  }

private:
  struct Row {
    MetaDataIndexInfo info{};
    bool asked = false;
    const MetaDataBase* data = nullptr;  // null also when the row can't be read: that is reported once
  };
  // Open addressing: an id is at its hash or after it, before the next empty slot.
  struct Slot {
    std::int32_t id = 0;
    std::uint32_t row = 0;  // place in rows_, counted from 1
  };

  Slot& Find(std::int32_t id) {
    const std::size_t last = slots_.size() - 1;
    std::size_t i = (std::uint32_t(id) * 2654435769u >> 8) & last;
    while (slots_[i].row && slots_[i].id != id) i = (i + 1) & last;
    return slots_[i];
  }

  void Decode(Row& row) {
    row.asked = true;
    Guard(std::string(class_.name) + " " + std::to_string(row.info.ProtoID), [&] {
      std::unique_ptr<MetaDataBase> data(class_.create());
      data->SerializeFromBytes(file_.Read(row.info));
      row.data = data.get();
      list_.push_back(std::move(data));
    });
  }

  const RowClass& class_;
  const RowFile& file_;
  std::vector<Slot> slots_;
  std::vector<Row> rows_;
  std::vector<RowPointer> list_;
  bool complete_ = false;
};

TableSet::TableSet(const std::filesystem::path& folder)
    : tables_(kRowClasses.size()),
      rowFile_(std::make_unique<RowFile>(MetaDataSerializer::FilePath(folder, MetaDataSerializer::kRowFile))) {
  const auto names = MetaDataSerializer::GetManifestList(folder);
  if (!names) ReportException("tables", "there is no manifest in " + folder.string());
  for (const std::string& name : names.value_or(std::vector<std::string>())) {
    const RowClass* rowClass = FindRowClass(name);
    if (!rowClass) continue;  // a table of a newer version of the game
    auto& table = tables_[rowClass->number];
    if (table) {
      ReportException("tables", "the manifest names " + name + " twice");
      continue;
    }
    const auto index = MetaDataSerializer::GetMetaDataIndexCollection(folder, name);
    table = std::make_unique<MetaDataColletion>(*rowClass, *rowFile_, index.value_or(std::vector<MetaDataIndexInfo>()));
  }
}

TableSet::~TableSet() = default;

const MetaDataBase* TableSet::GetMetaData(const RowClass& table, std::int64_t id) {
  // Unsigned 32-bit ids are stored as signed ones with the same bits.
  if (id < std::numeric_limits<std::int32_t>::min() || id > std::numeric_limits<std::uint32_t>::max()) return nullptr;
  const auto& rows = tables_[table.number];
  return rows ? rows->GetMetaData(static_cast<std::int32_t>(id)) : nullptr;
}

std::span<const RowPointer> TableSet::GetMetaDataMap(const RowClass& table) {
  const auto& rows = tables_[table.number];
  return rows ? rows->GetMetaDataList() : std::span<const RowPointer>();
}

void TableSet::Publish(std::unique_ptr<TableSet> tables) {
  // Never freed, so that rows stay valid until exit.
  static auto& published = *new std::vector<std::unique_ptr<TableSet>>;
  game_ = tables.get();
  if (tables) published.push_back(std::move(tables));
}
