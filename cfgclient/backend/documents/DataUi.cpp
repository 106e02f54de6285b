#include "cfgclient/backend/documents/DataUi.h"

#include <cstring>

namespace zunp_client {
namespace {

constexpr struct {
    int page;
    const char* element;
} kPages[] = {
    {1, "CMS_UI"},   {2, "DMS_UI"},     {3, "MTS_UI"},      {4, "SS_UI"},          {5, "ARS_UI"},
    {6, "ASC_UI"},   {9, "APPMAIL_UI"}, {10, "APPSMS_UI"},  {11, "APPSSMATIX_UI"}, {12, "ADS_UI"},
    {13, "ID_UI"},   {14, "DISK_UI"},   {15, "PTS_UI"},     {16, "WEBSERVER_UI"},  {17, "DB_UI"},
    {18, "EMAP_UI"}, {20, "PCPS_UI"},   {22, "APPSNAP_UI"},
};

}  // namespace

int QDataUi::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    if (!loadXml(m_path, m_dom)) return kNoFile;
    Node ui = m_dom.child("ui");
    if (!ui) return kNoElement;
    for (const auto& [page, name] : kPages) {
        Node element = ui.child(name);
        if (!element) continue;
        UiItem& item = m_items[page];
        GetChildText(element, "NAME", item.NAME, sizeof item.NAME);
        GetChildInt(element, "SHOW", &item.SHOW);
        GetChildInt(element, "ENABLE", &item.ENABLE);
    }
    return kDone;
}

int QDataUi::Save() {
    kbl::DMutexGuard guard(m_lock);
    Node ui = m_dom.child("ui");
    if (!ui) return kNoElement;
    for (const auto& [page, name] : kPages) {
        Node element = ui.child(name);
        if (!element) continue;
        const UiItem& item = m_items[page];
        // A name that was too long for the item stays in the file.
        if (*item.NAME || strlen(element.child_value("NAME")) < sizeof item.NAME)
            SetChildTextLen(element, "NAME", item.NAME, sizeof item.NAME);
        SetChildInt(element, "SHOW", &item.SHOW);
        SetChildInt(element, "ENABLE", &item.ENABLE);
    }
    return saveXml(m_path, m_dom) ? kDone : kFailed;
}

int QDataUi::SetItem(int page, const UiItem& item) {
    kbl::DMutexGuard guard(m_lock);
    m_items[page] = item;
    return kDone;
}

int QDataUi::GetItem(int page, UiItem& item) {
    kbl::DMutexGuard guard(m_lock);
    item = m_items[page];
    return kDone;
}

}  // namespace zunp_client
