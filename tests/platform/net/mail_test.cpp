#include "platform/net/mail.h"

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "test_server.h"

namespace {

class Mail : public NetworkTest {
  protected:
    static MailServer on(const TestServer& server, MailServer::Security security) {
        return {"127.0.0.1", server.port(), security, "maria", "senha", 5};
    }

    MailMessage message{"maria@empresa.br",
                        "Ação & Cia. \"Ltda\"",
                        {"cliente@a.br"},
                        {"copia@b.br"},
                        "NF 12/2026 – remessa à praça de São Paulo, 2ª via do boleto",
                        "Olá,\n.\n\nSegue a nota = 1 \n",
                        {},
                        true};
};

TEST_F(Mail, ArrivesAsItWasWritten) {
    const TestServer server("smtp", &certificates());
    message.body += QString(300, 'x') + " ção";
    ASSERT_TRUE(files::writeFile("C:\\Relação.pdf", QByteArray(100, '\0')) &&
                files::writeFile("C:\\B.XML", "<b/>"));
    message.attachments = QStringList{"C:\\RELAÇÃO.PDF", "C:\\B.XML"};
    const NetworkResult sent = sendMail(on(server, MailServer::StartTls), message);
    ASSERT_TRUE(sent) << sent.answer.toStdString();
    EXPECT_EQ(server.log(), "login maria tls\nto cliente@a.br copia@b.br tls\n");

    // Read by another program.
    QProcess python;
    python.start("/usr/bin/python3", {"-c", R"(if True:
        import email, email.policy, sys
        m = email.message_from_binary_file(open(sys.argv[1], 'rb'), policy=email.policy.default)
        text, *files = m.iter_parts()
        print(m['subject'], m['from'].addresses[0].display_name, m['to'], m['cc'], m['date'].datetime.year > 2000, sep='|')
        print(text.get_content_charset(), repr(text.get_content()))
        for f in files: print(f.get_content_type(), f.get_filename(), len(f.get_payload(decode=True))))",
                                      server.folder() + "/mail"});
    ASSERT_TRUE(python.waitForFinished());
    EXPECT_EQ(python.readAllStandardError(), "");
    const QString expected = message.subject + "|" + message.senderName +
                             "|cliente@a.br|copia@b.br|True\niso-8859-1 'Olá,\\n.\\n\\nSegue a nota = 1 \\n" +
                             QString(300, 'x') +
                             " ção'\napplication/pdf RELAÇÃO.PDF 100\napplication/xml B.XML 4\n";
    EXPECT_EQ(QString::fromUtf8(python.readAllStandardOutput()), expected);
}

TEST(MailMessages, KeepNamesAndSubjectsInTheirOwnHeaders) {
    const QString longName = QString("Empresa ").repeated(12).trimmed();
    const QByteArray mail =
        *composeMail({"a@b.br", longName, {"c@d.br"}, {}, "NF 1\r\nBcc: e@f.br", "", {}, false});
    EXPECT_TRUE(mail.contains("\r\nFrom: =?ISO-8859-1?B?"));
    EXPECT_TRUE(mail.contains("\r\nSubject: NF 1 Bcc: e@f.br\r\n"));
    EXPECT_TRUE(composeMail({"a@b.br", "A \"B\"", {"c@d.br"}, {}, "", "", {}, false})
                    ->contains("From: \"A \\\"B\\\"\""));
}

TEST_F(Mail, NeverSendsALoginInClearWhenTlsIsWanted) {
    const TestServer clear("smtp");
    for (const auto security : {MailServer::StartTls, MailServer::StartTlsIfOffered})
        EXPECT_EQ(sendMail(on(clear, security), message).fault, NetworkFault::TlsMissing);
    EXPECT_EQ(clear.log(), "");

    MailServer noLogin = on(clear, MailServer::StartTlsIfOffered);
    noLogin.user.clear();
    EXPECT_TRUE(sendMail(noLogin, message));
    EXPECT_TRUE(sendMail(on(clear, MailServer::None), message));

    const TestServer tls("smtps", &certificates());
    EXPECT_TRUE(sendMail(on(tls, MailServer::Tls), message));
    EXPECT_TRUE(tls.log().startsWith("login maria tls\n"));
}

TEST_F(Mail, SaysWhyItWasNotSent) {
    const TestServer server("smtp");
    MailServer wrongPassword = on(server, MailServer::None);
    wrongPassword.password = "outra";
    EXPECT_EQ(sendMail(wrongPassword, message).fault, NetworkFault::LoginRefused);

    message.copies = QStringList{"nobody@b.br"};
    const NetworkResult refused = sendMail(on(server, MailServer::None), message);
    EXPECT_EQ(refused.fault, NetworkFault::Refused);
    EXPECT_EQ(refused.answer, "550 5.1.1 Caixa postal inexistente: nobody@b.br");

    message.copies = QStringList{"a@b.br\r\nRCPT TO:<c@d.br>"};
    EXPECT_EQ(sendMail(on(server, MailServer::None), message).fault, NetworkFault::BadRequest);
    message.copies.clear();
    message.attachments = QStringList{"C:\\NADA.PDF"};
    EXPECT_EQ(sendMail(on(server, MailServer::None), message).fault, NetworkFault::LocalFile);
    EXPECT_FALSE(server.log().contains("to "));
}

}  // namespace
