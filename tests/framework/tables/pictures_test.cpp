#include "framework/tables/pictures.h"

#include <QBuffer>

#include "platform/files/file_operations.h"
#include "platform/ui/picture_box.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

using namespace TmanIMAGEM;

QByteArray jpeg(const QColor& color) {
    QImage image(20, 10, QImage::Format_RGB32);
    image.fill(color);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    image.save(&buffer, "JPG");
    return bytes;
}

class Pictures : public testing::Test {
  protected:
    QString addProduct(const QString& file, const QByteArray& content) {
        EXPECT_TRUE(files::writeFile(file, content));
        user.choosePath(file);
        return IMG_CADASTRAMENTOdeIMAGEM_GERAL("ESTOQMAT", "", box);
    }

    Installation company;
    TestUser user;
    PictureBox box;
};

TEST_F(Pictures, OfTwoProductsNeverTakeEachOthersPlace) {
    ASSERT_TRUE(files::makeFolder("C:\\A") && files::makeFolder("C:\\B"));
    EXPECT_EQ(addProduct("C:\\A\\FOTO.JPG", jpeg(Qt::red)), "FOTO.JPG");
    EXPECT_EQ(addProduct("C:\\B\\FOTO.JPG", jpeg(Qt::blue)), "FOTO-2.JPG");
    EXPECT_EQ(addProduct(company.folder() + "ESTOQMAT_FOTO.JPG", jpeg(Qt::red)), "FOTO.JPG");
    EXPECT_EQ(files::readFile(company.folder() + "ESTOQMAT_FOTO.JPG"), jpeg(Qt::red));
    EXPECT_EQ(addProduct("C:\\foto.jpeg", jpeg(Qt::red)), "foto.jpeg.JPG");
}

TEST_F(Pictures, AreStoredOnlyWhenTheyArePictures) {
    ASSERT_TRUE(files::writeFile("C:\\RUIM.JPG", "texto") && files::writeFile("C:\\BOA.JPG", jpeg(Qt::blue)));
    user.choosePath("C:\\BOA.JPG");
    EXPECT_TRUE(IMG_CADASTRAMENTOdeIMAGEM_CLIENTE("CONTACLI", "12/3", box));
    user.choosePath("C:\\RUIM.JPG");
    user.answer("PODE SER QUE NÃO ESTEJA NESTE FORMATO");
    EXPECT_FALSE(IMG_CADASTRAMENTOdeIMAGEM_CLIENTE("CONTACLI", "12/3", box));

    PictureBox other;
    IMG_APRESENTACAOdeIMAGEM("CONTACLI", "99", other);
    EXPECT_TRUE(other.image().isNull());
    IMG_APRESENTACAOdeIMAGEM("CONTACLI", "12/3", other);
    EXPECT_EQ(other.image().size(), QSize(20, 10));

    user.answer("Confirma EXCLUSÃO da Imagem solicitada ?", "Sim");
    IMG_EXCLUSAOdeIMAGEM("CONTACLI", "12/3", other);
    EXPECT_TRUE(other.image().isNull());
    EXPECT_TRUE(files::list(company.folder() + "CONTACLI_*").isEmpty());
}

}  // namespace
