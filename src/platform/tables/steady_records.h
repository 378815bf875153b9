// For reports and files, which read many columns of many records.
#pragma once

struct CursorState;
class Cursor;

// While it lives, all columns of a record are of the moment when the first of them was read after the cursor
// had come to it. To look for other stations' changes at each column takes as long as the reading.
class SteadyRecords {
  public:
    explicit SteadyRecords(const Cursor& cursor);
    ~SteadyRecords();
    SteadyRecords(const SteadyRecords&) = delete;
    SteadyRecords& operator=(const SteadyRecords&) = delete;

  private:
    CursorState& m_state;
};
