#include "tools/zezuza/Language.h"

#include <stdlib.h>

#include <charconv>

#include "platform/windows/ProfileFile.h"
#include "platform/windows/RegistryStore.h"

namespace {

constexpr struct {
    std::string_view locale;
    uint16_t id;
} kLanguages[] = {{"zh_TW", 1028}, {"zh_HK", 3076}, {"zh", 2052}, {"en", 1033}};

// The locale set for messages, as the C library looks for it.
std::string_view messageLocale() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = getenv(name); value && *value) return value;
    return {};
}

bool isChinese(uint16_t language) {
    return language == 1028 || language == 2052 || language == 3076;
}

}  // namespace

uint16_t GetUiLanguage() {
    for (const auto& language : kLanguages)
        if (messageLocale().starts_with(language.locale)) return language.id;

    auto value = windows::RegistryStore().read(windows::RegistryRoot::CurrentUser,
                                               "Control Panel\\Desktop\\ResourceLocale", "");
    uint16_t id = 0;
    if (value && value->type == windows::RegistryType::String)
        std::from_chars(value->data.data(), value->data.data() + value->data.size(), id, 16);
    return id;
}

Language::Language(const std::string& folder)
    : m_file(folder +
             (isChinese(GetUiLanguage()) ? "/Language/Chinese.ini" : "/Language/English.ini")) {}

std::string Language::TranslateText(const std::string& text) const {
    std::string translation = windows::ProfileFile(m_file).read("String", text);
    return translation.empty() ? text : translation;
}
