// The pictures of customers and products: JPEG files in the company's folder.
//
// `registry` is the file name of the record's table, "CONTACLI" or "ESTOQMAT". A customer's picture has his
// code as its name; a product keeps the name of its picture in its record.
#pragma once

#include <QString>

class PictureBox;

namespace TmanIMAGEM {

// Lets the user choose a picture and stores it under a name that no other picture has. Empty when nothing was
// stored, else the name for the record.
QString IMG_CADASTRAMENTOdeIMAGEM_GERAL(const QString& registry, const QString& previousName,
                                        PictureBox& box);
// The same for the customer's only picture, which it replaces.
bool IMG_CADASTRAMENTOdeIMAGEM_CLIENTE(const QString& registry, const QString& customerCode, PictureBox& box);

// Leaves the box as it is when there is no such picture.
void IMG_APRESENTACAOdeIMAGEM(const QString& registry, const QString& name, PictureBox& box);
// Asks first; the default picture takes its place in the box.
void IMG_EXCLUSAOdeIMAGEM(const QString& registry, const QString& name, PictureBox& box);
// Without a question, for its record has gone.
void discardPicture(const QString& registry, const QString& name);
// Its record has got its code. Nothing happens when there is none. Without a folder, which ends in "\\", the
// picture is that of the company in use.
void renamePicture(const QString& registry, const QString& from, const QString& to,
                   const QString& folder = {});

}  // namespace TmanIMAGEM
