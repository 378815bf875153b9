TEST(TextComparison, HoldsForLongTextsWithAccents) {
    const char* sentence = "NÃO CONSEGUIU FAZER A CÓPIA.";
    const QString text = QString::fromUtf8(sentence);
    EXPECT_TRUE(text == sentence);
    EXPECT_FALSE(text != sentence);
}
