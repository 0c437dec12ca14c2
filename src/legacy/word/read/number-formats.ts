// How numbers of pages, notes and lists are written, by the codes of old Word files.

const NUMBER_FORMATS: Readonly<Record<number, string>> = {
  ...`decimal upperRoman lowerRoman upperLetter lowerLetter ordinal cardinalText ordinalText hex chicago
ideographDigital japaneseCounting aiueo iroha decimalFullWidth decimalHalfWidth japaneseLegal
japaneseDigitalTenThousand decimalEnclosedCircle decimalFullWidth2 aiueoFullWidth irohaFullWidth decimalZero bullet
ganada chosung decimalEnclosedFullstop decimalEnclosedParen decimalEnclosedCircleChinese ideographEnclosedCircle
ideographTraditional ideographZodiac ideographZodiacTraditional taiwaneseCounting ideographLegalTraditional
taiwaneseCountingThousand taiwaneseDigital chineseCounting chineseLegalSimplified chineseCountingThousand decimal
koreanDigital koreanCounting koreanLegal koreanDigital2 hebrew1 arabicAlpha hebrew2 arabicAbjad hindiVowels
hindiConsonants hindiNumbers hindiCounting thaiLetters thaiNumbers thaiCounting vietnameseCounting numberInDash
russianLower russianUpper`.split(/\s/),
  255: 'none',
};

/**
 * A code is the position of its name in the list above, so 0 gives `decimal` and 23 gives
 * `bullet`; the second `decimal` holds place 40, and dropping it would shift every later name by
 * one. Only 255 is keyed by hand, as `none`. Codes without a name fall back to `decimal`, so list
 * levels get a format whatever byte they hold.
 */
export const numberFormat = (code: number): string => NUMBER_FORMATS[code] ?? 'decimal';
