#include "parties/party_check_up.h"

#include <gtest/gtest.h>

#include "parties/customers.h"
#include "parties/suppliers.h"
#include "support/installation.h"
#include "support/listings.h"
#include "support/ui/test_user.h"

namespace {

class PartyCheckUp : public testing::Test {
  protected:
    PartyCheckUp() {
        company.add("CONTAMUN", {{"CIDADEMUN", "SÃO PAULO"}, {"ESTADOMUN", "SP"}});
        company.add("CONTAMUN", {{"CIDADEMUN", "RIBEIRÃO PRETO"}, {"ESTADOMUN", "SP"}});
        company.add("LIVROEST", {{"ESTADO", "SP"}});
        company.change("EMPREINS", {{"CIDADEINS", "SÃO PAULO"}, {"ESTADOINS", "SP"}});
    }
    // Runs a check-up that writes its report into a file, and returns that.
    QString report(const std::function<void()>& run, const QString& question = {}) {
        const auto agree = [&] {
            if (!question.isEmpty()) user.answer(question, "Sim");
        };
        return printedOnce(user, run, agree).join("\r\n");
    }
    static QString address(Table& table, const char* suffix) {
        QStringList parts;
        for (const char* column : {"ENDERE", "NUMEND", "CIDADE", "ESTADO"})
            parts << table.text(QString(column) + suffix);
        return parts.join('|');
    }

    Installation company{{"CONTACLI", "CONTAFOR", "CONTAEND", "CONTAMUN", "LIVROEST", "CONTACON", "CONTASER",
                          "CONTADSC", "CONTATPR", "EMPREINS", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(PartyCheckUp, CorrectsAddressesAndRemovesWhatBelongsToNobody) {
    const auto add = [&](const char* code, const char* street, const char* city, const char* flags) {
        company.add("CONTACLI",
                    {{"CODIGOCLI", code}, {"ENDERECLI", street}, {"CIDADECLI", city}, {"FLAG_CLI", flags}});
    };
    add("C1", "RUA A, 123", "Ribeirão Preto", "     M");
    add("C2", "PRAÇA DA SÉ", "SAO PAULO", "      ");
    add("C3", "AV. BRASIL 1500", "LUGAR NOVO", "     M");
    add("C4", "RUA B, 7", "", "     N");
    company.add("CONTAEND",
                {{"CLIFOREND", "C1"}, {"TIPOEND", "E"}, {"CIDADEEND", "LUGAR NOVO"}, {"ESTADOEND", "SP"}});
    company.add("CONTAEND", {{"CLIFOREND", "C1"}, {"TIPOEND", "A"}, {"CIDADEEND", "texto livre"}});
    company.add("CONTASER", {{"CODCLICON", "C1"}, {"DIAVECTO", "10"}});
    company.add("CONTASER", {{"CODCLICON", "C3"}, {"DIAVECTO", "99"}});
    company.add("CONTACON", {{"CODCLICON", "GONE"}});
    company.add("CONTASER",
                {{"CODCLICON", "GONE"}, {"CODSERCON", "00015"}, {"CUSUNICON", 320}, {"DIAVECTO", "10"}});
    company.add("CONTATPR", {{"CODCLITPR", "GONE"}, {"CODMATTPR", "X"}});

    const QString text = report([] { TckpCONTACLI().CONSISTE_CONTACLI(); },
                                "ESSES MUNICÍPIOS PODERÃO SER INCLUÍDOS NA TABELA.");
    for (const char* line :
         {"Cliente: C3 - Município Inexistente: LUGAR NOVO - SP",
          "Endereco: C1/E - Município Inexistente: LUGAR NOVO - SP", "Municipio: LUGAR NOVO/SP - Incluído",
          "Arquivo de Serviços por Cliente - Excluído: GONE - 00015 -  - 320.000000 - 10",
          "Total de Clientes Pesquisados............:        4",
          "Municípios Corrigidos no Cadastro........:        2"})
        EXPECT_TRUE(text.contains(line)) << line << "\n" << text.toStdString();

    company.open();
    const std::pair<const char*, const char*> expected[] = {{"C1", "RUA A|123|RIBEIRÃO PRETO|SP"},
                                                            {"C2", "PRAÇA DA SÉ|S/N|SÃO PAULO|SP"},
                                                            {"C3", "AV. BRASIL 1500||LUGAR NOVO|SP"},
                                                            {"C4", "RUA B|7|.|SP"}};
    for (const auto& [code, corrected] : expected) {
        ASSERT_TRUE(CONTACLI.seek({code}));
        EXPECT_EQ(address(CONTACLI.table, "CLI"), corrected);
        EXPECT_EQ(ABREFLAG(flg06PERCONCLI), QString(code) == "C1" ? "M" : "N") << code;
    }
    EXPECT_TRUE(DMCONTAS.TBCONTAMUN.seek("LUGAR NOVO", "SP"));
    EXPECT_TRUE(DMCONTAS.TBCONTAEND.locate({"CIDADEEND"}, {"texto livre"}));
    EXPECT_EQ(Installation::count("CONTASER"), 2);
    EXPECT_EQ(Installation::count("CONTACON") + Installation::count("CONTATPR"), 0);
}

TEST_F(PartyCheckUp, ListsWhoSharesADocument) {
    for (const auto& [code, cnpj] : {std::pair{"F1", "11222333000181"},
                                     {"F2", "11222333000181"},
                                     {"F3", "AB1C345D000149"},
                                     {"F6", "AB1C345D000149"}})
        company.add("CONTAFOR", {{"CODIGOFOR", code}, {"CGCFOR", cnpj}, {"INSCRFOR", "ISENTO"}});
    company.add("CONTAFOR", {{"CODIGOFOR", "F4"}, {"CGCFOR", "ISENTO"}, {"INSCRFOR", "ISENTO"}});
    company.add("CONTAFOR", {{"CODIGOFOR", "F5"}, {"INSCRFOR", "ISENTO"}});
    const QString text = report([] { TckpCONTAFOR().FORNECEDOR_DUPLICIDADEdoCNPJ(); });
    EXPECT_EQ(text.count("CNPJ/CPF em Duplicidade"), 2) << text.toStdString();
    EXPECT_EQ(text.count("CNPJ/CPF inválido"), 1);
}

}  // namespace
