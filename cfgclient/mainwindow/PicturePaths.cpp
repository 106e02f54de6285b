#include <QStandardItemModel>
#include <QTableView>

#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PicPathAddDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/shell/widgets/TableSetup.h"

namespace {

std::vector<std::string>::iterator findFolder(std::vector<std::string>& folders,
                                              const QString& folder) {
    return std::find_if(folders.begin(), folders.end(), [&](const std::string& listed) {
        return QCommon::StdStringToQString(listed).compare(folder, Qt::CaseInsensitive) == 0;
    });
}

}  // namespace

void QMainDialog::InitPicPathTable(QTableView* view, QStandardItemModel** model) {
    *model = setUpTable(*view, {{"", 0}, {tr("Picture Storage Path"), 300}});
    view->hideColumn(0);
}

void QMainDialog::UpdatePicPathTable(QTableView*, QStandardItemModel* mode,
                                     std::vector<std::string> vecStoragePath) {
    mode->setRowCount(0);
    for (const std::string& folder : vecStoragePath) {
        int row = mode->rowCount();
        mode->insertRow(row);
        mode->setData(mode->index(row, 1), QCommon::StdStringToQString(folder));
    }
}

void QMainDialog::ON_PushButton_PTS_StoragePath_Add_Clicked() {
    if (!m_state.pictureFolderRows) return;  // the page is not set up
    delete m_pPicPathAddDialog;
    m_pPicPathAddDialog = new QPicPathAddDialog(nullptr);
    if (m_pPicPathAddDialog->exec() != QDialog::Accepted) return;
    const QString folder = m_pPicPathAddDialog->m_strPicPath;
    if (findFolder(m_state.pictureFolders, folder) != m_state.pictureFolders.end())
        return showWarning(tr("Notice"), tr("The folder path is existed!"), "Yes");
    m_state.pictureFolders.push_back(QCommon::QStringToStdString(folder));
    m_state.pictureFoldersChanged = true;
    UpdatePicPathTable(ui.m_tableViewPicPath, m_state.pictureFolderRows, m_state.pictureFolders);
}

void QMainDialog::ON_PushButton_PTS_StoragePath_Del_Clicked() {
    if (!m_state.pictureFolderRows) return;  // the page is not set up
    auto warn = [](const QString& text) { showWarning(tr("Cfgdesk Tool"), text, "Yes"); };
    int row = ui.m_tableViewPicPath->currentIndex().row();
    if (row == -1) return warn(tr("Please select a item!"));
    if (m_state.pictureFolderRows->rowCount() <= 1)
        return warn(tr("It is the last one ,can not delete!"));
    auto found = findFolder(m_state.pictureFolders,
                            m_state.pictureFolderRows->index(row, 1).data().toString());
    if (found != m_state.pictureFolders.end()) m_state.pictureFolders.erase(found);
    m_state.pictureFoldersChanged = true;
    UpdatePicPathTable(ui.m_tableViewPicPath, m_state.pictureFolderRows, m_state.pictureFolders);
}
