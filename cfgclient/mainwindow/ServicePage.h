#pragma once

#include <QString>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "cfgclient/mainwindow/form/MainForm.h"

class QMainDialog;
class QStandardItemModel;

// The pages of the main window, and settings without a page that are taken from others.
enum class PageId {
    Sgs,
    QrtDms,
    QrtWeb,
    QrtFts,
    Time,
    Cms,
    Database,
    Dms,
    Mts,
    Ss,
    Ars,
    Pcps,
    Asc,
    Pes,
    Ads,
    AppSnap,
    AppMail,
    AppSms,
    AppSsMatrix,
    Id,
    Pts,
    PicServer,
    Eas,
    WebService,
    EMap,
    Ftp,
    Mcd,
    McdModels,
    Disk,
    VmsDatabase,
    Pcs,
    AdminDatabase,
    BindTool,
    SourceDatabase,
    JdbcDatabase,
    DbScript,
    IeToolPackage,
    AllInput,  // only checks, over several pages
};

// What the window and its pages have in common besides the form.
struct PageState {
    bool isMainServer = true;  // the client's own setting
    int startMode = 0;         // server mode at the last update: 0 main server, 1 sub server
    int shownMode = 0;         // server mode that is shown
    QStandardItemModel* offeredDisks = nullptr;  // models of tables that are set up
    QStandardItemModel* chosenDisks = nullptr;
    QStandardItemModel* pictureFolderRows = nullptr;
    std::vector<std::string> pictureFolders;
    bool pictureFoldersChanged = false;  // by the user
};

struct PageContext {
    QMainDialog& window;
    Ui_QMainDialog& ui;
    PageState& state;
};

// Moves settings between the widgets of a page and the configuration documents. A page is one
// small class that overrides what it has, and one row in a table of pages.
class ServicePage {
  public:
    explicit ServicePage(const PageContext& context)
        : m_window(context.window), ui(context.ui), m_state(context.state) {}
    virtual ~ServicePage() = default;

    void init() {
        prepare();
        load();
    }
    virtual void prepare() {}  // texts, choices and input rules, once
    virtual void load() {}     // from the documents into the widgets
    virtual void save() {}     // and back
    // Whether the user's input can be saved. If not, the user has been told and sees the page.
    virtual bool check() { return true; }

  protected:
    QMainDialog& m_window;
    Ui_QMainDialog& ui;
    PageState& m_state;
};

using CreatePage = std::unique_ptr<ServicePage>(const PageContext& context);

template <typename Page>
std::unique_ptr<ServicePage> createPage(const PageContext& context) {
    return std::make_unique<Page>(context);
}

struct PageEntry {
    PageId id;
    CreatePage* create;
};
using PageTable = std::span<const PageEntry>;

// The pages of every window: those that it offers, and the time service's.
PageTable livePages();
CreatePage createTimePage;
