#include "platform/crash/CoreWriter.h"

#include <elf.h>
#include <errno.h>
#include <fcntl.h>
#include <string.h>
#include <sys/procfs.h>
#include <ucontext.h>
#include <unistd.h>

#include <algorithm>

#include "platform/crash/MemoryMap.h"
#include "platform/crash/ThreadSnapshot.h"

namespace crash {
namespace {

constexpr uint64_t kPage = 4096;

uint64_t aligned(uint64_t value, uint64_t unit) {
    return (value + unit - 1) / unit * unit;
}

// The file, written piece by piece at known places. After a failure nothing more happens.
class CoreFile {
  public:
    explicit CoreFile(int file) : m_file(file) {}

    void write(uint64_t offset, const void* data, uint64_t size) {
        auto* bytes = static_cast<const char*>(data);
        while (size > 0 && !m_failed) {
            ssize_t count = pwrite(m_file, bytes, size, static_cast<off_t>(offset));
            if (count < 0 && errno == EINTR) continue;
            if (count < 0 && errno == EFAULT) {
                // This page can't be read after all: its place stays empty.
                count = static_cast<ssize_t>(
                    std::min(size, kPage - reinterpret_cast<uint64_t>(bytes) % kPage));
            }
            if (count <= 0) return fail();
            bytes += count;
            offset += static_cast<uint64_t>(count);
            size -= static_cast<uint64_t>(count);
        }
    }
    void setSize(uint64_t size) {
        if (!m_failed && ftruncate(m_file, static_cast<off_t>(size)) != 0) fail();
    }
    bool failed() const { return m_failed; }
    int error() const { return m_error; }

  private:
    void fail() {
        m_failed = true;
        m_error = errno;
    }

    int m_file;
    bool m_failed = false;
    int m_error = 0;
};

// The notes of a core, one behind the other.
class NoteWriter {
  public:
    NoteWriter(CoreFile& file, uint64_t offset) : m_file(file), m_offset(offset) {}

    template <typename T>
    void add(uint32_t type, const T& content) {
        add(type, &content, sizeof content);
    }
    void add(uint32_t type, const void* content, size_t size) {
        struct {
            Elf64_Nhdr header;
            char name[8];
        } start{{5, static_cast<uint32_t>(size), type}, "CORE"};
        m_file.write(m_offset, &start, sizeof start);
        m_file.write(m_offset + sizeof start, content, size);
        m_offset += sizeof start + aligned(size, 4);
    }
    uint64_t end() const { return m_offset; }

  private:
    CoreFile& m_file;
    uint64_t m_offset;
};

void addThread(NoteWriter& notes, const ThreadState& thread, int signal) {
    elf_prstatus status{};
    status.pr_info.si_signo = signal;
    status.pr_cursig = static_cast<short>(signal);
    status.pr_pid = thread.id;
    status.pr_fpvalid = 1;
    memcpy(&status.pr_reg, &thread.registers, sizeof status.pr_reg);
    notes.add(NT_PRSTATUS, status);
    notes.add(NT_FPREGSET, thread.floatingPoint);
}

void addProcess(NoteWriter& notes) {
    elf_prpsinfo process{};
    process.pr_sname = 'R';
    process.pr_pid = getpid();
    process.pr_ppid = getppid();
    strncpy(process.pr_fname, program_invocation_short_name, sizeof process.pr_fname - 1);
    strncpy(process.pr_psargs, program_invocation_name, sizeof process.pr_psargs - 1);
    notes.add(NT_PRPSINFO, process);

    // Tells a debugger where the program was loaded.
    char vector[1024];
    int file = open("/proc/self/auxv", O_RDONLY | O_CLOEXEC);
    ssize_t size = read(file, vector, sizeof vector);
    close(file);
    if (size > 0) notes.add(NT_AUXV, vector, static_cast<size_t>(size));
}

uint64_t writeNotes(CoreFile& file, uint64_t offset, const ThreadSnapshot& snapshot,
                    const Failure* failure) {
    NoteWriter notes(file, offset);
    bool first = true;
    for (const ThreadState& thread : snapshot.threads()) {
        // Debuggers take the signal from the last thread.
        addThread(notes, thread, failure ? failure->signal : 0);
        if (first && failure) notes.add(NT_SIGINFO, *failure->info);
        first = false;
    }
    addProcess(notes);
    return notes.end();
}

// Writes the touched pages of an anonymous region; the others stay holes of the file.
void writeTouched(CoreFile& file, uint64_t offset, const MemoryRegion& region, int pageMap) {
    constexpr uint64_t kInUse = 3ull << 62;  // present, or swapped out
    static uint64_t flags[4096];
    for (uint64_t begin = region.begin; begin < region.end && !file.failed();) {
        uint64_t pages = std::min<uint64_t>((region.end - begin) / kPage, std::size(flags));
        ssize_t size = pread(pageMap, flags, pages * sizeof *flags,
                             static_cast<off_t>(begin / kPage * sizeof *flags));
        if (size <= 0) {
            file.write(offset + begin - region.begin, reinterpret_cast<void*>(begin),
                       region.end - begin);
            return;
        }
        pages = static_cast<uint64_t>(size) / sizeof *flags;
        for (uint64_t first = 0, last; first < pages; first = last + 1) {
            while (first < pages && !(flags[first] & kInUse)) ++first;
            for (last = first; last < pages && (flags[last] & kInUse);) ++last;
            uint64_t address = begin + first * kPage;
            file.write(offset + address - region.begin, reinterpret_cast<void*>(address),
                       (last - first) * kPage);
        }
        begin += pages * kPage;
    }
}

Elf64_Ehdr fileHeader(size_t segments) {
    Elf64_Ehdr header{};
    memcpy(header.e_ident, ELFMAG, SELFMAG);
    header.e_ident[EI_CLASS] = ELFCLASS64;
    header.e_ident[EI_DATA] = ELFDATA2LSB;
    header.e_ident[EI_VERSION] = EV_CURRENT;
    header.e_type = ET_CORE;
    header.e_machine = EM_X86_64;
    header.e_version = EV_CURRENT;
    header.e_phoff = sizeof header;
    header.e_ehsize = sizeof header;
    header.e_phentsize = sizeof(Elf64_Phdr);
    header.e_phnum = static_cast<uint16_t>(segments);
    return header;
}

}  // namespace

void prepareCoreWriter() {
    ThreadSnapshot::prepare();
}

bool writeCore(int descriptor, const Failure* failure) {
    ucontext_t own{};
    if (!failure) getcontext(&own);
    ThreadSnapshot snapshot(failure ? *failure->context : own);
    std::span<const MemoryRegion> regions = readMemoryMap();
    if (regions.empty()) return false;
    CoreFile file(descriptor);

    Elf64_Ehdr header = fileHeader(regions.size() + 1);
    file.write(0, &header, sizeof header);
    uint64_t table = sizeof header;
    uint64_t notes = table + header.e_phnum * sizeof(Elf64_Phdr);
    uint64_t notesEnd = writeNotes(file, notes, snapshot, failure);

    Elf64_Phdr segment{};
    segment.p_type = PT_NOTE;
    segment.p_offset = notes;
    segment.p_filesz = notesEnd - notes;
    file.write(table, &segment, sizeof segment);

    int pageMap = open("/proc/self/pagemap", O_RDONLY | O_CLOEXEC);
    uint64_t offset = aligned(notesEnd, kPage);
    for (const MemoryRegion& region : regions) {
        table += sizeof segment;
        segment = {};
        segment.p_type = PT_LOAD;
        segment.p_flags = region.access;
        segment.p_offset = offset;
        segment.p_vaddr = region.begin;
        segment.p_memsz = region.end - region.begin;
        segment.p_filesz = region.content ? segment.p_memsz : 0;
        segment.p_align = kPage;
        file.write(table, &segment, sizeof segment);
        if (!region.content) continue;
        if (region.anonymous)
            writeTouched(file, offset, region, pageMap);
        else
            file.write(offset, reinterpret_cast<void*>(region.begin), segment.p_memsz);
        offset += segment.p_memsz;
    }
    close(pageMap);
    file.setSize(offset);
    errno = file.error();
    return !file.failed();
}

}  // namespace crash
