#include "cfgclient/legacy/Pages.h"

PageTable legacyPages() {
    static constexpr PageEntry kPages[] = {
        {PageId::Database, createDatabasePage},
    };
    return kPages;
}
