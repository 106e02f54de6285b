#include "cfgclient/legacy/Pages.h"

PageTable legacyPages() {
    static constexpr PageEntry kPages[] = {
        {PageId::Database, createDatabasePage},
        {PageId::Id, createIdPage},
    };
    return kPages;
}
