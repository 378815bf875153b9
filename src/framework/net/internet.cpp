#include "framework/net/internet.h"

#include "framework/state/ini.h"
#include "framework/state/options.h"
#include "framework/state/trace.h"
#include "platform/net/http.h"
#include "platform/ui/style.h"

bool VERIFICAseINTERNETestaCONECTADA() {
    REGISTRA("VERIFICAseINTERNETestaCONECTADA");
    HttpRequest request;
    request.address = LEITURA_PARAMETRO("SITE", "ENDERECO");
    request.timeoutSeconds = 5;
    const HttpResponse response = httpGet(request);
    // Any answer will do, also that there is no such page.
    if (response.status) return true;
    KMENS_GERAL = faultText(response.fault);
    return false;
}

QString TR_STATUS_INTERNET_TEXTO() {
    return VERIFICAseINTERNETestaCONECTADA() ? "Internet ATIVA" : "Internet INATIVA";
}
QIcon TR_STATUS_INTERNET_IMAGEM() {
    return icon(VERIFICAseINTERNETestaCONECTADA() ? "network-connect" : "network-disconnect");
}
