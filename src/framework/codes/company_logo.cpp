#include "framework/codes/company_logo.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace TznADM {

void NFe_IDENTIFICA_LOGOdaEMPRESA() {
    REGISTRA("NFe_IDENTIFICA_LOGOdaEMPRESA");
    vtENDERECOdoLOGOdaEMPRESA.clear();
    for (const QString& path :
         {files::currentFolder() + "\\NFELOGO.JPG", znGERAL.KDIR_RAIZCOMDRIVE + "\\NFELOGO.JPG",
          znGERAL.KDIR_RAIZCOMDRIVE + "\\NFELOGOPADRAO.JPG"}) {
        if (!files::fileExists(path)) continue;
        vtENDERECOdoLOGOdaEMPRESA = path;
        break;
    }
    const auto content = files::readFile(vtENDERECOdoLOGOdaEMPRESA);
    if (content && vtLOGOdaEMPRESA.loadFromData(*content)) return;
    // Also for a file that is no picture: the document is issued without a logo.
    vtLOGOdaEMPRESA = QImage(100, 100, QImage::Format_RGB32);
    vtLOGOdaEMPRESA.fill(Qt::white);
}

}  // namespace TznADM
