// One transfer of the network library, for the protocols of this folder.
#pragma once

#include <curl/curl.h>

#include <QIODevice>
#include <QStringList>
#include <memory>

#include "platform/net/network.h"

class Transfer {
  public:
    // Nothing arrives or leaves for that long: the connection counts as lost.
    explicit Transfer(int timeoutSeconds);

    // Numbers are `long` or `curl_off_t`, as the option wants.
    template <typename Value>
    requires(!std::is_same_v<Value, int> && !std::is_same_v<Value, bool>) void set(CURLoption option,
                                                                                   Value value) {
        curl_easy_setopt(m_curl.get(), option, value);
    }
    void set(CURLoption option, const QByteArray& text) { set(option, text.constData()); }
    void set(CURLoption option, const QString& text) { set(option, text.toUtf8().constData()); }
    // A list of texts, kept as long as the transfer.
    void set(CURLoption option, const QList<QByteArray>& lines);

    // Where what arrives goes, up to a limit; and what is sent.
    void receiveInto(QIODevice& device, qint64 limit);
    void sendFrom(QIODevice& device);

    // For what is sent on a connection whose closing says that it is whole. Closed while something from the
    // server is unread or on its way (TLS 1.3 sends tickets unasked), a connection is reset, and what had not
    // yet left is lost.
    void letServerCloseFirst();

    // Runs to the end.
    NetworkResult run(const Progress& progress);

    CURL* handle() const { return m_curl.get(); }
    const QList<QByteArray>& answers() const { return m_answers; }

  private:
    static CURLcode prepareTls(CURL*, void* tls, void* transfer);
    static size_t takeAnswer(char* data, size_t, size_t length, void* transfer);
    static size_t takeContent(char* data, size_t, size_t length, void* transfer);
    static size_t giveContent(char* data, size_t, size_t length, void* transfer);
    static int closeAfterServer(void* transfer, curl_socket_t socket);
    bool report(const Progress& progress) const;
    NetworkResult resultOf(CURLcode code) const;

    std::unique_ptr<CURL, void (*)(CURL*)> m_curl;
    std::vector<std::unique_ptr<curl_slist, void (*)(curl_slist*)>> m_lists;
    QList<QByteArray> m_answers;  // lines of the server, also those of an HTTP header
    QIODevice* m_target = nullptr;
    QIODevice* m_source = nullptr;
    qint64 m_room = 0;
    int m_timeoutSeconds;
    bool m_certificateMissing = false, m_cancelled = false;
    NetworkFault m_ownFault = NetworkFault::None;
    char m_error[CURL_ERROR_SIZE] = "";
};
