#pragma once

#include <string>

namespace Domain::EPSG {

/// Creates what a database lacks of the eighteen tables of data model 11 and the index on usages. Existing tables stay
/// as they are.
const std::string &EPSGSchemaScript();

} // namespace Domain::EPSG
