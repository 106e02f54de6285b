#include "cfgclient/wizard/VotaDialog.h"
#include "tests/support/Pictures.h"

namespace {

TEST(Pictures, RecognitionServer) {
    inEachLanguage([](const QString& language) {
        QConfigWizardVotaDlg dialog;
        dialog.SetIp("192.168.1.108");
        dialog.LoadConfig();
        takePicture(dialog, "recognition-" + language);
    });
}

}  // namespace
