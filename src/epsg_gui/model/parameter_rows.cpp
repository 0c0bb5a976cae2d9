/*
 * Turns the values of an operation into rows of text for editing, and back. MakeParameterRows
 * takes the method's parameters as the frame and fits the given values into it by code,
 * ConvertParameterRow changes a row's unit along with its text, and ReadParameterRow parses the
 * text into a value again. The rows hold unit codes instead of pointers, so each call looks the
 * units up anew in the database it is given.
 */
#include "epsg_gui/model/parameter_rows.h"

#include "epsg/database/epsg_db.h"
#include "epsg/entities/parameter_text.h"

#include <algorithm>

using namespace Domain::EPSG;

namespace Gui {

namespace {

bool CanConvert(int parameterCode, const UOM &from, const UOM &to) {
    CoordOpParm parameter;
    parameter.code = parameterCode;
    if (parameter.IsEvaluationPointParameter() && (from.IsDMSHUnit() || to.IsDMSHUnit())) {
        return false; // nobody knows whether it is a latitude or a longitude
    }
    const bool takesNotations =
        parameter.IsEvaluationPointParameter() || AxisKindOfParameter(parameterCode) != AxisKind::None;
    // A parameter written in notations needs a unit that turns 1 into something other than 0. For
    // the others both factors must be there, as a 0 would leave no usable ratio.
    const auto isKnown = [=](const UOM &unit) {
        return takesNotations ? unit.ToStandardUnit(1) != 0 : unit.factorB != 0 && unit.factorC != 0;
    };
    return isKnown(from) && isKnown(to);
}

} // namespace

std::vector<ParameterRow> MakeParameterRows(EPSG_DB &database, int methodCode,
                                            const std::vector<CoordOpParmVal> &values) {
    std::vector<ParameterRow> rows;
    const CoordOpMethod *method = database.DAO<CoordOpMethod>().GetByCode(methodCode);
    if (!method) {
        return rows;
    }
    for (const CoordOpParm &parameter : method->parameters) {
        ParameterRow &row =
            rows.emplace_back(ParameterRow{parameter.code, parameter.name, {}, 0, parameter.IsFileParameter()});
        const auto value = std::ranges::find(values, parameter.code, &CoordOpParmVal::code);
        if (value == values.end()) {
            // Default units are for an operation without any values. If it has some and this one
            // is missing, the row keeps unit 0 and an empty text.
            if (values.empty() && !row.isFile && database.DAO<UOM>().Exists(parameter.GetDefaultUOMCode())) {
                row.uomCode = parameter.GetDefaultUOMCode();
            }
        } else if (row.isFile || !value->fileRef.empty()) {
            row.isFile = true;
            row.text = value->fileRef;
        } else {
            row.uomCode = value->uomCode;
            row.text = value->uom ? value->uom->ValueToText(value->value, AxisKindOfParameter(row.code))
                                  : value->GetValueText();
        }
    }
    return rows;
}

bool ConvertParameterRow(EPSG_DB &database, ParameterRow &row, int uomCode) {
    const UOM *from = database.DAO<UOM>().GetByCode(row.uomCode);
    const UOM *to = database.DAO<UOM>().GetByCode(uomCode);
    // A row whose unit isn't in the database is checked against the new unit alone, and then takes
    // that unit with its text unchanged.
    if (!to || row.isFile || !CanConvert(row.code, from ? *from : *to, *to)) {
        return false;
    }
    if (from && from != to && from->type == to->type) {
        row.text = UOM::ConvertText(*from, *to, row.text, AxisKindOfParameter(row.code));
    }
    row.uomCode = uomCode;
    return true;
}

std::optional<CoordOpParmVal> ReadParameterRow(EPSG_DB &database, const ParameterRow &row) {
    CoordOpParmVal value;
    value.code = row.code;
    if (row.isFile) {
        value.fileRef = row.text;
        return value;
    }
    value.uomCode = row.uomCode;
    value.uom = database.DAO<UOM>().GetByCode(row.uomCode);
    const std::optional<double> number = ReadParameterText(row.code, value.uom, row.text);
    if (!number) {
        return std::nullopt;
    }
    value.value = *number;
    return value;
}

} // namespace Gui
