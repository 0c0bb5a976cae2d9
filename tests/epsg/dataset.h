/*
 * Opens the reference database anew for each test of the fixture; an unset or empty variable skips
 * the test, and a database that reports failure stops it before its body runs.
 */
#pragma once

#include "epsg/database/epsg_db.h"

#include <cstdlib>
#include <memory>
#include <string>

#include <gtest/gtest.h>

// Tests of the whole published dataset: TARVOMI_EPSG_DB names the database.
class DatasetTest : public testing::Test {
  protected:
    void SetUp() override {
        const char *path = std::getenv("TARVOMI_EPSG_DB");
        if (!path || !*path) {
            GTEST_SKIP() << "TARVOMI_EPSG_DB names no reference database";
        }
        reference = Domain::EPSG::EPSG_DB::NewReferenceDB(path, "");
        ASSERT_FALSE(reference->HasFailed()) << reference->GetErrorText();
    }

    std::unique_ptr<Domain::EPSG::EPSG_DB> reference;
};
