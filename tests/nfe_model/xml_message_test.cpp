#include "nfe_model/xml_message.h"

#include <gtest/gtest.h>

TEST(XmlMessage, GroupsAndTagsGoToTheEndOfTheLastElementOfTheirName) {
    XmlMessage message;
    message.XML_INICIALIZA_MENSAGEM("<Rps v=\"1\"></Rps>");
    message.INCLUSAOdeGRUPOnoXML("004_LIXORps", "A01_Rps", "Id=\"1\"");
    message.INCLUSAOdeTAGnoXML("X_Y_Z", tptagOBRIGATORIO, "  ");
    message.INCLUSAOdeGRUPOnoXML("lost", "nowhere");
    for (const char* number : {"", "0", "0.00", "0,00", "0.01"})
        message.INCLUSAOdeTAGnoXML("n", tptagOPCIONALNUMERICO, number);
    message.ATUALIZA_ULTIMO_GRUPO_XML("Rps");
    message.INCLUSAOdeTAGnoXML("empty", tptagOPCIONALSTRING, "\r\n");
    message.INCLUSAOdeTAGnoXML("t", tptagOPCIONALSTRING, " Ação D'Água & Cia\r\nLIXORps\t</t> CABO <5M² M³");
    message.INCLUSAOdeTAGnoXML("cut", tptagOBRIGATORIO, "A<B CD", 4);
    message.XML_ELIMINA_REDUNCANCIA("Rps");
    EXPECT_EQ(message.XML_TXTGERAL,
              "<Rps v=\"1\"><Rps Id=\"1\"><Y_Z></Y_Z><n>0.01</n></Rps>"
              "<t>Acao D'Agua e Cia LIXORps &lt;/t&gt; CABO &lt;5M2 M3</t><cut>A&lt;B</cut></Rps>");
}
