#pragma once

namespace Domain::EPSG {

class EPSG_DB;

/// Fills the tables from which users build CRSs and operations of their own: axes and their names, methods with their
/// parameters, coordinate systems and units. Rows that exist already stay as they are; the parameter lists of the
/// supported methods are written anew.
class EPSG_DB_Populator {
  public:
    explicit EPSG_DB_Populator(EPSG_DB &database) : database_(database) {}
    /// All or nothing. Afterwards the caches are clear and observers have one notice that everything changed. A file
    /// that lacks nothing isn't touched, so it may be locked.
    void PopulateBaseTables();

  private:
    EPSG_DB &database_;
};

} // namespace Domain::EPSG
