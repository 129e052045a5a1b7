#include <gtest/gtest.h>

#include "services/SaveDocument.h"

namespace Skelder::Vorn {
namespace {

TEST(SaveDocument, HasAFixedByteForm) {
  EXPECT_EQ(SaveDocument().ToRawBytes(), Bytes(8));
  const SaveDocument document{{{"a", "b"}}, 7};
  EXPECT_EQ(document.ToRawBytes(), (Bytes{7, 0, 0, 0, 1, 0, 0, 0, 1, 'a', 3, 1, 'b'}));
  const SaveDocument nested{{{"a", SaveObject{{"a", true}}}}};
  EXPECT_EQ(nested.ToRawBytes(), (Bytes{0, 0, 0, 0, 1, 0, 0, 0, 1, 'a', 1, 1, 0, 0, 0, 2, '$', '0', 5, 1}));
}

TEST(SaveDocument, ReadsWhatItHasWritten) {
  const SaveObject fox{{"name", std::string(200, 'x')}, {"level", 3.5}, {"owned", true}};
  SaveDocumentAsset asset;
  EXPECT_TRUE(asset.Document().Root.empty());
  asset.SetDocument({{{"animals", SaveArray{fox, fox, SaveArray()}}, {"$", ""}, {"$-1", false}}, -2});
  const SaveDocument read = asset.Document();
  EXPECT_EQ(read.Version, -2);
  EXPECT_EQ(read.Root,
            (SaveObject{{"animals", SaveArray{fox, fox, SaveArray()}}, {"$", ""}, {"$-1", false}}));
}

TEST(SaveDocument, RefusesToWriteWhatWouldReadAsAnother) {
  EXPECT_THROW((SaveDocument{{{"$12", 1.}}}.ToRawBytes()), std::invalid_argument);
  SaveValue deep = true;
  for (int i = 0; i < 100; i++) deep = SaveArray{deep};
  EXPECT_THROW((SaveDocument{{{"deep", deep}}}.ToRawBytes()), std::invalid_argument);
}

TEST(SaveDocument, RefusesBytesThatAreNone) {
  Bytes deep{0, 0, 0, 0, 1, 0, 0, 0, 1, 'a'};
  for (int i = 0; i < 200; i++) deep.insert(deep.end(), {2, 1, 0, 0, 0});
  deep.push_back(0);
  const Bytes cases[] = {{0, 0, 0, 0},                                 // ends early
                         {0, 0, 0, 0, 255, 255, 255, 127},             // more entries than bytes
                         {0, 0, 0, 0, 255, 255, 255, 255},             // a negative number of entries
                         {0, 0, 0, 0, 1, 0, 0, 0, 2, '$', '0', 5, 1},  // a name that doesn't exist
                         {0, 0, 0, 0, 1, 0, 0, 0, 200, 1, 'a', 5, 1},  // a text that is longer than the rest
                         deep};
  for (const Bytes& bytes : cases) EXPECT_THROW(SaveDocument::FromRawBytes(bytes), WireError);
}

TEST(SaveDocument, SkipsEntriesOfAnUnknownType) {
  const Bytes bytes{0, 0, 0, 0, 2, 0, 0, 0, 1, 'a', 9, 1, 'b', 5, 1};
  EXPECT_EQ(SaveDocument::FromRawBytes(bytes).Root, (SaveObject{{"b", true}}));
}

}  // namespace
}  // namespace Skelder::Vorn
