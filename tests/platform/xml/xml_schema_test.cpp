#include "platform/xml/xml_schema.h"

#include <QTemporaryDir>

#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

TEST(XmlSchema, NamesWhatIsWrongAndWhere) {
    const QTemporaryDir home;
    files::useInstallation(home.path());
    const QByteArray head = "<xs:schema xmlns:xs=\"http://www.w3.org/2001/XMLSchema\">";
    ASSERT_TRUE(
        files::writeFile("C:\\NOTA.XSD", head + "<xs:include schemaLocation=\"tipos.xsd\"/>"
                                                "<xs:element name=\"cnpj\" type=\"CNPJ\"/></xs:schema>") &&
        files::writeFile("C:\\TIPOS.XSD",
                         head + "<xs:simpleType name=\"CNPJ\"><xs:restriction base=\"xs:string\">"
                                "<xs:pattern value=\"[0-9]{14}\"/></xs:restriction>"
                                "</xs:simpleType></xs:schema>") &&
        files::writeFile("C:\\FORA.XSD", head + "<xs:include schemaLocation=\"http://127.0.0.1:1/fora.xsd\"/>"
                                                "<xs:element name=\"cnpj\" type=\"CNPJ\"/></xs:schema>"));

    EXPECT_EQ(schemaFaults("<cnpj>12345678000195</cnpj>", "C:\\NOTA.XSD"), QStringList());
    const QStringList faults = schemaFaults("\n<cnpj>1</cnpj>", "C:\\nota.xsd");
    ASSERT_FALSE(faults.isEmpty());
    EXPECT_TRUE(faults[0].startsWith("[2: 0] ") && faults[0].contains("cnpj")) << faults[0].toStdString();
    for (const QString schema : {"C:\\NADA.XSD", "C:\\FORA.XSD"})
        EXPECT_FALSE(schemaFaults("<cnpj>12345678000195</cnpj>", schema).isEmpty()) << schema.toStdString();
    EXPECT_FALSE(schemaFaults("<cnpj>", "C:\\NOTA.XSD").isEmpty());
}
