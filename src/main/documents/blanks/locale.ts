// What a new document takes from the desktop's language: proofing language, paper, and how numbers are written.
import { usesLetterPaper } from '#formats/locale/paper.ts';
import { sheetStems } from '#formats/locale/sheet-stems.ts';

export interface DocumentLocale {
  /** Such as `de-AT`. */
  readonly language: string;
  /** In twentieths of a point. */
  readonly paper: { readonly width: number; readonly height: number };
  readonly decimalSymbol: string;
  readonly listSeparator: string;
  /** New sheets are called by this stem and a number. */
  readonly sheetStem: string;
}

/** A tag that names no language gives American English. */
export function documentLocale(languageTag: string): DocumentLocale {
  const locale = localeOf(languageTag);
  const { language, region = 'US' } = locale.maximize();
  const decimalSymbol =
    new Intl.NumberFormat(locale).formatToParts(1.5).find(part => part.type === 'decimal')?.value ?? '.';
  return {
    language: `${language}-${region}`,
    paper: usesLetterPaper(languageTag) ? { width: 12240, height: 15840 } : { width: 11906, height: 16838 },
    decimalSymbol,
    listSeparator: decimalSymbol === ',' ? ';' : ',',
    sheetStem: sheetStems[language] ?? 'Sheet',
  };
}

function localeOf(tag: string): Intl.Locale {
  try {
    return new Intl.Locale(tag);
  } catch {
    return new Intl.Locale('en-US');
  }
}
