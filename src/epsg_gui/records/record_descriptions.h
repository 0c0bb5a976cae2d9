#pragma once

#include "epsg_gui/records/record_form.h"

/// What the editor of each kind of entity shows: a function that adds its fields to a form whose record exists.
namespace Gui {

struct RecordDescription {
    EntityType type;
    const char *name; ///< of the window
    void (*describe)(RecordForm &);
    bool hasRecordButtons; ///< New, Copy, Save and Delete; other kinds are saved by the question at closing
    int width;
    int height;
};

void DescribeCRS(RecordForm &form);
void DescribeCoordSys(RecordForm &form);
void DescribeCoordAxis(RecordForm &form);
void DescribeCoordAxisName(RecordForm &form);

void DescribeDatum(RecordForm &form);
void DescribeEllipsoid(RecordForm &form);
void DescribePrimeMeridian(RecordForm &form);
void DescribeUOM(RecordForm &form);

void DescribeCoordOp(RecordForm &form);
void DescribeCoordOpMethod(RecordForm &form);
void DescribeCoordOpParm(RecordForm &form);

void DescribeExtent(RecordForm &form);
void DescribeArea(RecordForm &form);

/// The fields that CRSs, datums and operations have in their usage; in data model 9, in their own row.
template <class Kind> RecordField &AddExtentField(RecordForm &form);
template <class Kind> RecordField &AddScopeField(RecordForm &form);

} // namespace Gui
