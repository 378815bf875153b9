// For whoever writes many records of one table.
#pragma once

#include <memory>

class Table;

// Records that are written at once: on a file server that takes hardly more calls than one of them.
//
//   RecordBatch batch(items);
//   for (const Item& item : order) {
//       items.append();
//       items.set("CODE", item.code);
//       batch.take();
//   }
//   batch.write();
//
// Until then the table shows them as they were, and what waits is put away with the batch.
class RecordBatch {
  public:
    explicit RecordBatch(Table& table);
    ~RecordBatch();
    RecordBatch(const RecordBatch&) = delete;
    RecordBatch& operator=(const RecordBatch&) = delete;

    void take();  // in place of post(): the record that the table is editing waits here, and stays locked
    void takeRemoved();  // in place of remove()
    void write();        // all or, when it throws, none; the table stays where it stands

  private:
    struct Waiting;
    void putAway();

    Table& m_table;
    std::unique_ptr<Waiting> m_waiting;
};
