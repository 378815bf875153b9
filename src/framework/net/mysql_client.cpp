#include "framework/net/mysql_client.h"

#include <mysql.h>

#include <QCoreApplication>
#include <future>

#include "platform/files/stored_path.h"
#include "platform/net/network.h"

namespace {

// Does the work beside the window thread, which goes on painting.
template <class Work>
auto beside(Work work) {
    auto result = std::async(std::launch::async, std::move(work));
    while (result.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents |
                                        QEventLoop::ExcludeSocketNotifiers);
    return result.get();
}

using Statement = std::unique_ptr<MYSQL_STMT, decltype(&mysql_stmt_close)>;

// Everything travels as text, which the server turns into the column's type.
bool bind(MYSQL_STMT* statement, const QVariantList& values) {
    std::vector<QByteArray> texts;
    std::vector<MYSQL_BIND> binds(size_t(values.size()), MYSQL_BIND{});
    texts.reserve(binds.size());
    for (size_t i = 0; i < binds.size(); ++i) {
        const QVariant& value = values[qsizetype(i)];
        texts.push_back(value.typeId() == QMetaType::Bool ? QByteArray::number(value.toInt())
                                                          : value.toString().toUtf8());
        binds[i].buffer_type = value.isNull() ? MYSQL_TYPE_NULL : MYSQL_TYPE_STRING;
        binds[i].buffer = texts[i].data();
        binds[i].buffer_length = static_cast<unsigned long>(texts[i].size());
    }
    if (mysql_stmt_param_count(statement) != binds.size()) return false;
    // The texts must live until the statement has run.
    return (binds.empty() || !mysql_stmt_bind_param(statement, binds.data())) &&
           !mysql_stmt_execute(statement);
}

bool fetch(MYSQL_STMT* statement, QList<QVariantMap>& rows) {
    const std::unique_ptr<MYSQL_RES, decltype(&mysql_free_result)> columns(
        mysql_stmt_result_metadata(statement), mysql_free_result);
    if (!columns) return true;  // no statement that gives rows
    const my_bool measure = 1;
    mysql_stmt_attr_set(statement, STMT_ATTR_UPDATE_MAX_LENGTH, &measure);
    if (mysql_stmt_store_result(statement)) return false;

    const size_t count = mysql_num_fields(columns.get());
    const MYSQL_FIELD* fields = mysql_fetch_fields(columns.get());
    std::vector<MYSQL_BIND> binds(count, MYSQL_BIND{});
    std::vector<QByteArray> texts(count);
    std::vector<unsigned long> lengths(count);
    std::vector<my_bool> nulls(count);
    for (size_t i = 0; i < count; ++i) {
        // Numbers and dates say how wide they are in bytes, not as text.
        texts[i].resize(qsizetype(std::max(fields[i].max_length, 64UL)));
        binds[i].buffer_type = MYSQL_TYPE_STRING;
        binds[i].buffer = texts[i].data();
        binds[i].buffer_length = static_cast<unsigned long>(texts[i].size());
        binds[i].length = &lengths[i];
        binds[i].is_null = &nulls[i];
    }
    if (mysql_stmt_bind_result(statement, binds.data())) return false;
    int fetched;
    while ((fetched = mysql_stmt_fetch(statement)) == 0) {
        QVariantMap row;
        for (size_t i = 0; i < count; ++i) {
            row[QString::fromUtf8(fields[i].name).toUpper()] =
                nulls[i] ? QVariant()
                         : QVariant(QString::fromUtf8(texts[i].constData(), qsizetype(lengths[i])));
        }
        rows.append(row);
    }
    return fetched == MYSQL_NO_DATA;
}

MySqlClient::Result runStatement(MYSQL* connection, const QByteArray& text, const QVariantList& values) {
    MySqlClient::Result result;
    const Statement statement(mysql_stmt_init(connection), mysql_stmt_close);
    if (statement &&
        !mysql_stmt_prepare(statement.get(), text.constData(), static_cast<unsigned long>(text.size())) &&
        bind(statement.get(), values) && fetch(statement.get(), result.rows)) {
        result.changedRows = qint64(mysql_stmt_affected_rows(statement.get()));
        return result;
    }
    result.error = QString::fromUtf8(statement ? mysql_stmt_error(statement.get()) : mysql_error(connection));
    if (result.error.isEmpty()) result.error = "Quantidade de valores diferente da do comando.";
    return result;
}

}  // namespace

QString MySqlClient::connect(const Address& address) {
    disconnect();
    std::shared_ptr<MYSQL> connection(mysql_init(nullptr), mysql_close);
    const unsigned connectSeconds = 15, silenceSeconds = 50;
    mysql_options(connection.get(), MYSQL_OPT_CONNECT_TIMEOUT, &connectSeconds);
    mysql_options(connection.get(), MYSQL_OPT_READ_TIMEOUT, &silenceSeconds);
    mysql_options(connection.get(), MYSQL_OPT_WRITE_TIMEOUT, &silenceSeconds);
    mysql_options(connection.get(), MYSQL_SET_CHARSET_NAME, "utf8mb4");
    // A server may otherwise ask for files of this computer.
    const unsigned noFiles = 0;
    mysql_options(connection.get(), MYSQL_OPT_LOCAL_INFILE, &noFiles);
    const my_bool checked = !address.mayBeInClear;
    mysql_options(connection.get(), MYSQL_OPT_SSL_ENFORCE, &checked);
    mysql_options(connection.get(), MYSQL_OPT_SSL_VERIFY_SERVER_CERT, &checked);
    const QByteArray issuers = files::hostPath(trustedIssuers()).toUtf8();
    mysql_ssl_set(connection.get(), nullptr, nullptr, issuers.isEmpty() ? nullptr : issuers.constData(),
                  "/etc/ssl/certs", nullptr);
    const bool connected = beside([&] {
        return mysql_real_connect(connection.get(), address.server.toUtf8().constData(),
                                  address.user.toUtf8().constData(), address.password.toUtf8().constData(),
                                  address.database.toUtf8().constData(), unsigned(address.port), nullptr,
                                  0) != nullptr;
    });
    if (!connected) return QString::fromUtf8(mysql_error(connection.get()));
    m_connection = connection;
    return {};
}

MySqlClient::Result MySqlClient::run(const QString& statement, const QVariantList& values) {
    if (!m_connection) return {"Sem conexão com o servidor.", {}, 0};
    return beside([&] { return runStatement(m_connection.get(), statement.toUtf8(), values); });
}
