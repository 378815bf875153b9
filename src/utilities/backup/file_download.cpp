#include "utilities/backup/file_download.h"

#include "platform/net/http.h"

QString textOf(TEvDownError error) {
    constexpr const char* texts[] = {"O endereço para baixar o arquivo não é válido.",
                                     "O nome do arquivo para download não é um nome válido.",
                                     "O arquivo a ser baixado já existe e não pôde ser substituído.",
                                     "O arquivo já está sendo baixado. Aguarde a conclusão.",
                                     "Não foi possível estabelecer uma conexão com o servidor.",
                                     "Não foi possível criar o arquivo de destino.",
                                     "Não foi possível abrir o endereço para baixar o arquivo.",
                                     "Erro ao tentar gravar informações no arquivo de destino.",
                                     "Tempo limite de operação esgotado. Tente novamente.",
                                     "O processo de download foi interrompido pelo usuário.",
                                     "Não foi possível baixar o arquivo de atualização"};
    return texts[int(error)];
}

static std::optional<TEvDownError> errorOf(const HttpResponse& response) {
    switch (response.fault) {
        case NetworkFault::None:
            return response.status == 200 ? std::nullopt : std::optional(deOpenURL);
        case NetworkFault::BadRequest:
            return deInvalidURL;
        case NetworkFault::CannotConnect:
        case NetworkFault::UntrustedServer:
            return deConnect;
        case NetworkFault::Refused:
        case NetworkFault::LoginRefused:
            return deOpenURL;
        case NetworkFault::ConnectionLost:
            return deTimeOut;
        case NetworkFault::Cancelled:
            return deAbort;
        default:
            return deIncomplete;
    }
}

TEvFileDownload GetNetFile(const QString& address, const Progress& progress) {
    constexpr int longestAddress = 2084;
    if (!address.startsWith("https://", Qt::CaseInsensitive) || address.size() > longestAddress)
        return {{}, deInvalidURL};
    HttpRequest request;
    request.address = address;
    request.timeoutSeconds = 120;
    request.sizeLimit = 512 << 20;
    request.progress = progress;
    const HttpResponse response = httpGet(request);
    return {response.body, errorOf(response)};
}
