#include "order_forms/work_orders/work_order_form.h"

bool WorkOrderForm::isGiven(const QString& value, const QString& message) {
    return !value.trimmed().isEmpty() || refuse(value, message);
}

bool WorkOrderForm::isTime(const QString& value, const QString& whenBlank) {
    if (QString(value).remove(':').trimmed().isEmpty()) return refuse(value, whenBlank);
    return QTime::fromString(QString(value).remove(' '), "h:mm").isValid() ||
           refuse(value, "HORÁRIO INFORMADO NÃO É VÁLIDO: " + value);
}
