#pragma once

#include <cstdint>
#include <string_view>

// Settings that callers name by keys, each a field of a record.
namespace Norvale::Avremux {

template <class Record>
struct ParamKey {
    std::string_view name;
    uint32_t Record::*field;
};

// Unknown keys have no effect.
template <class Record, size_t n>
void getByKey(const ParamKey<Record> (&keys)[n], std::string_view key, const Record& record,
              int64_t& value) {
    for (const auto& known : keys)
        if (known.name == key) value = record.*known.field;
}

template <class Record, size_t n>
void setByKey(const ParamKey<Record> (&keys)[n], std::string_view key, Record& record,
              int64_t value) {
    for (const auto& known : keys)
        if (known.name == key) record.*known.field = static_cast<uint32_t>(value);
}

}  // namespace Norvale::Avremux
