#include "cfgclient/legacy/Pages.h"

PageTable legacyPages() {
    static constexpr PageEntry kPages[] = {
        {PageId::Database, createDatabasePage},
        {PageId::Dms, createDmsPage},
        {PageId::Id, createIdPage},
        {PageId::Mts, createMtsPage},
        {PageId::Ss, createSsPage},
    };
    return kPages;
}
