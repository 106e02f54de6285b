#pragma once

#include <mutex>
#include <string>

#include "tools/zezuza/NTService.h"

class CStayupServiceDlg;

// The watchdog as a service. Its name stands in the folder's config.ini.
class CMyService : public CNTService {
  public:
    explicit CMyService(const std::string& folder);

  protected:
    void Run(bool shown) override;
    void Stop() override;

  private:
    void setDialog(CStayupServiceDlg* dialog);

    std::string m_folder;
    std::mutex m_lock;  // guards what follows
    CStayupServiceDlg* m_dialog = nullptr;
    bool m_stopped = false;
};
