#pragma once

#include <algorithm>

#include "media/avpack/mp4packet/BoxWriter.h"
#include "media/avpack/mp4packet/EntryTable.h"

namespace Norvale::Avpack::Mp4 {

// So many samples with the same value, as the file stores them.
struct Run {
    uint32_t count = 0;
    uint32_t value = 0;
    uint64_t asEntry() const { return uint64_t{count} << 32 | value; }
};

// How long the samples of a track last, in runs of equally long ones, as the file stores them. The
// last sample has the usual duration until the next one begins.
class TimeTable {
  public:
    explicit TimeTable(uint32_t usual) : m_usual(usual) {}

    // Takes the room that the next sample may need; throws when there is none.
    void prepare() { m_runs.prepare(); }

    // One more sample. It begins at `time`, counted from the first one.
    void add(uint64_t time) noexcept {
        if (m_count++ == 0) return;
        // What an entry can't tell, the next samples make up for. Readers take the highest numbers
        // for mistakes.
        const uint64_t step = time - std::min(time, m_begin);
        const auto duration = static_cast<uint32_t>(step > UINT32_MAX ? INT32_MAX : step);
        if (m_run.count && m_run.value != duration) {
            m_runs.add(m_run.asEntry());
            m_run.count = 0;
        }
        m_run = {m_run.count + 1, duration};
        if (m_run.count > 1) m_usual = duration;
        m_begin += duration;
    }

    uint64_t end() const { return m_count ? m_begin + m_usual : 0; }

    void write(BoxWriter& out) const {
        Run run = m_run;
        const bool goesOn = run.count == 0 || run.value == m_usual;
        out.put32(m_runs.count() + (goesOn ? 1 : 2));
        out.put(m_runs.bytes());
        if (!goesOn) {
            out.put64(run.asEntry());
            run.count = 0;
        }
        out.put64(Run{run.count + 1, m_usual}.asEntry());
    }

  private:
    EntryTable m_runs{8};  // those that have ended
    Run m_run;             // the present one, without the last sample
    uint32_t m_usual;
    uint32_t m_count = 0;
    uint64_t m_begin = 0;  // of the last sample
};

// How much later than decoded the samples are shown.
class DelayTable {
  public:
    void prepare() { m_runs.prepare(); }

    void add(int64_t delay) noexcept {
        const auto value = static_cast<uint32_t>(delay);
        if (m_run.count && m_run.value != value) {
            m_runs.add(m_run.asEntry());
            m_run.count = 0;
        }
        m_run = {m_run.count + 1, value};
    }

    void write(BoxWriter& out) const {
        out.put32(m_runs.count() + 1);
        out.put(m_runs.bytes());
        out.put64(m_run.asEntry());
    }

  private:
    EntryTable m_runs{8};  // those that have ended
    Run m_run;
};

}  // namespace Norvale::Avpack::Mp4
