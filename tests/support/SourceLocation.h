#pragma once

// clang 14, which only builds the fuzzers, lacks what std::source_location needs.
#if defined(__cplusplus) && !__has_builtin(__builtin_source_location)
namespace std {
class source_location {
  public:
    static constexpr source_location current(const char* file = __builtin_FILE(),
                                             const char* function = __builtin_FUNCTION(),
                                             unsigned line = __builtin_LINE()) noexcept {
        source_location here;
        here.m_file = file;
        here.m_function = function;
        here.m_line = line;
        return here;
    }
    constexpr const char* file_name() const noexcept { return m_file; }
    constexpr const char* function_name() const noexcept { return m_function; }
    constexpr unsigned line() const noexcept { return m_line; }

  private:
    const char* m_file = "";
    const char* m_function = "";
    unsigned m_line = 0;
};
}  // namespace std
#endif
