// The number formats that people choose from by name.
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import { builtInDateCode } from '#formats/locale/regional-dates.ts';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { regionalFormatCode } from '#formats/number-format/regional-code.ts';
import { canonicalNumberFormat } from '#formats/number-format/stored-code.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import { tr } from '#types/tr.ts';

/** "$" stands for the money of the person's region. */
export const accountingFormat = '_($* #,##0.00_);_($* \\(#,##0.00\\);_($* "-"??_);_(@_)';
export const commaFormat = '_(* #,##0.00_);_(* \\(#,##0.00\\);_(* "-"??_);_(@_)';

export const usualNumberFormats: readonly { readonly code: string; readonly label: string }[] = [
  { code: 'General', label: tr('General') },
  { code: '0.00', label: tr('Number') },
  { code: '#,##0', label: tr('Number with thousands') },
  { code: '$#,##0.00', label: tr('Currency') },
  { code: accountingFormat, label: tr('Accounting') },
  { code: 'm/d/yyyy', label: tr('Short Date') },
  { code: '[$-F800]dddd, mmmm dd, yyyy', label: tr('Long Date') },
  { code: 'yyyy-mm-dd', label: tr('Date, year first') },
  { code: 'h:mm:ss AM/PM', label: tr('Time') },
  { code: '[h]:mm:ss', label: tr('Duration') },
  { code: '0%', label: tr('Percentage') },
  { code: '0.00%', label: tr('Percentage, 2 decimals') },
  { code: '# ?/?', label: tr('Fraction') },
  { code: '0.00E+00', label: tr('Scientific') },
  { code: '@', label: tr('Text') },
];

/** A stored code as the person's region writes it. */
export function shownCode(code: string): string {
  const { locale } = sessionWriting();
  return regionalFormatCode(builtInDateCode(builtInFormatId(code), locale) ?? code, locale);
}

/** Stands in lists for all formats that have no name there. */
export const customFormat = 'custom';

/** The format as the list of names knows it. */
export function listedFormat(stored: string, locale: string): string {
  if (stored === commaFormat) return accountingFormat;
  const money = regionalMoney(locale);
  const isStored = (code: string) => code === stored || canonicalNumberFormat(code, money).code === stored;
  return usualNumberFormats.find(({ code }) => isStored(code))?.code ?? customFormat;
}
