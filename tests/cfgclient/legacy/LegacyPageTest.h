#pragma once

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/legacy/Pages.h"
#include "tests/cfgclient/mainwindow/MainWindowTest.h"
#include "tests/support/TempFolder.h"

// The main window with its service pages, and all documents loaded from real files.
class LegacyPageTest : public MainWindowTest {
  protected:
    LegacyPageTest() {
        int id = 0;
        for (const auto& file : opt_net::ConfigFileCatalogue()) {
            std::string name = file.serverPath + 2;  // behind "*\"
            std::replace(name.begin(), name.end(), '\\', '/');
            const std::filesystem::path sample = std::string(SAMPLE_TREE "/") + name;
            m_paths[id++] = m_folder.path(name);
            std::filesystem::create_directories(
                std::filesystem::path(m_folder.path(name)).parent_path());
            std::filesystem::copy_file(sample, m_folder.path(name));
            m_files[name];
        }
        // Loading only adds to the list of installed programs.
        auto& programs = *zunp_client::CDataCenter::Instance()->GetServerConfig();
        for (int type = programs.kCms; type <= programs.kAppAlarmPush; ++type)
            programs.SetValue(type, "del");
        opt_net::loadDocuments(m_paths);
        open();
        changes();  // what every save does to a file's form
    }

    void open() {
        MainWindowTest::open();
        m_window->AddPages(legacyPages());
    }

    // Saves all documents and tells which lines of the files are new since the last call, as
    // "CMS.xml: <ServerId>5</ServerId>", one in a line.
    std::string changes() {
        EXPECT_TRUE(opt_net::SaveAllDocuments());
        std::string changed;
        for (auto& [name, lines] : m_files) {
            const std::string file = std::filesystem::path(name).filename().string() + ": ";
            std::multiset<std::string> now;
            std::istringstream text(m_folder.read(name));
            for (std::string line; std::getline(text, line);) {
                line.erase(0, line.find_first_not_of("\t "));
                if (line.ends_with('\r')) line.pop_back();
                now.insert(line);
                if (now.count(line) > lines.count(line)) changed += file + line + '\n';
            }
            if (now.size() < lines.size()) changed += file + "has fewer lines\n";
            lines = std::move(now);
        }
        return changed;
    }

    TempFolder m_folder;
    std::map<int, std::string> m_paths;  // of the files, by their ids

  private:
    std::map<std::string, std::multiset<std::string>> m_files;  // their lines, by name
};
