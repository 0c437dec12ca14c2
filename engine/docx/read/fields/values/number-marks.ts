// How a document writes numbers. Its settings name the sign before a fraction, which is a comma in most of Europe; what
// computes knows the point alone.

/** Numbers of a text with a point before the fraction, and nothing between thousands but commas. */
export function usualNumbers(text: string, decimal = '.'): string {
  const joined = text.replace(/(?<=\d)['’\u00A0\u202F](?=\d{3}(?!\d))/g, '');
  if (decimal !== ',') return joined;
  return joined.replace(/(?<=\d)[. ](?=\d{3}(?!\d))/g, '').replace(/,(?=\d)/g, '.');
}

/** Whether a number in the text has a sign between its thousands. */
export const hasThousands = (text: string, decimal = '.'): boolean =>
  (decimal === ',' ? /\d[.'’\s]\d{3}(?!\d)/ : /\d[,'’\u00A0\u202F]\d{3}(?!\d)/).test(text);

/** A formula as it is typed in the document: `=1,5*2`. Commas between more than two numbers part them. */
export const usualFormula = (formula: string, decimal = '.'): string =>
  decimal === ',' ? formula.replace(/(?<![\p{L}\d,])(\d+),(\d+)(?![\d,])/gu, '$1.$2') : formula;

/** Between thousands, where a picture such as `# ##0,00` has a blank: a number never breaks there. */
const blank = '\u00A0';

/** A picture such as `#.##0,00` or `# ##0,00`, or the same in the other way: all are found in such documents. */
export function usualPicture(picture: string, decimal = '.'): string {
  if (decimal !== ',') return picture;
  if (hasBlanks(picture)) return picture.replace(/,/g, '.').replace(/#\s##0/, '#,##0');
  const signs = picture.replace(/[^.,]/g, '');
  const between = /#([.,])##0/.exec(picture)?.[1] ?? (/\.,|,\./.test(signs) ? signs[0] : undefined);
  return picture.replace(/[.,]/g, sign => (sign === between ? ',' : '.'));
}

/** Whether a picture parts thousands by blanks, as in France. */
export const hasBlanks = (picture: string): boolean => /#\s##0/.test(picture);

/**
 * A picture of the usual form in the document's own way, as other programs expect it there. `group` is what the person's
 * region has between thousands.
 */
export function ownPicture(picture: string, decimal = '.', group = '.'): string {
  const between = /\s/.test(group) ? blank : '.';
  return decimal === ',' ? picture.replace(/[.,]/g, sign => (sign === '.' ? ',' : between)) : picture;
}

/** A written number in the document's own way. */
export const ownNumber = (text: string, decimal = '.', withBlanks = false): string =>
  decimal === ','
    ? text.replace(/(?<=\d)[.,](?=\d)/g, sign => (sign === '.' ? ',' : withBlanks ? blank : '.'))
    : text;
