#pragma once

#include "ui/LooseCell.h"

// A line of a record: when something happened, and what. Every other one has a ground. It is a `RecordLogItem` in the
// layout:
//
//   CellList<RecordLogItem> mRecords;                    need("Records", mRecords);
//   mRecords.Show(records, [](RecordLogItem& cell, const Record& one, int index) {
//     cell.ReloadData(TextOf(one.time), one.text, index);
//   });
class RecordLogItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void ReloadData(std::string time, std::string log, int index) {
    UpdateActive("TimeLabel", !time.empty());
    UpdateActive("DynamicLabel", !log.empty());
    UpdateActive("bgSprite", index % 2 == 1);
    UpdateLabel("TimeLabel", std::move(time));
    UpdateLabel("DynamicLabel", std::move(log));
  }
};
