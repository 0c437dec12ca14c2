// Numbers and dates as a chart writes them.

import { punctuationOf } from '#formats/locale/punctuation.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { numberFormatColor } from '#formats/number-format/format-number.ts';
import { generalText, numberToText } from '#formats/number-format/general-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';

export interface NumberRules {
  /** The region whose separators are written. */
  readonly locale?: string;
  readonly date1904?: boolean;
}

export type FormatValue = (value: number, code: string | undefined) => string;

/** Numbers without a format show all digits that they have, up to 15; cells show as many as fit. */
export function chartNumbers({ locale, date1904 }: NumberRules): FormatValue {
  const options = { ...(locale && { locale }), ...(date1904 && { date1904 }) };
  const { decimal } = punctuationOf(locale ?? 'en-US');
  return (value, code) => {
    if (!code || /^general$/i.test(code)) {
      const isTiny = value !== 0 && Math.abs(value) < 1e-9;
      return (isTiny ? generalText(value) : numberToText(value)).replace('.', decimal);
    }
    return withoutMarks(formatNumberValueWithFill(value, code, options));
  };
}

/** The color that a format gives a number, such as red below zero. */
export const numberColor = (value: number, code: string | undefined): string | undefined =>
  code?.includes('[') ? numberFormatColor(code, value, () => undefined) : undefined;
