// How a document writes numbers. Its settings name the sign before a fraction, which is a comma in most of Europe; what
// computes knows the point alone.

/** Numbers of a text with a point before the fraction, and nothing between thousands but commas. */
export function usualNumbers(text: string, decimal = '.'): string {
  const joined = text.replace(/(?<=\d)['’\u00A0\u202F](?=\d{3}(?!\d))/g, '');
  if (decimal !== ',') return joined;
  return joined.replace(/(?<=\d)[. ](?=\d{3}(?!\d))/g, '').replace(/,(?=\d)/g, '.');
}

/** A formula as it is typed in the document: `=1,5*2`. Commas between more than two numbers part them. */
export const usualFormula = (formula: string, decimal = '.'): string =>
  decimal === ',' ? formula.replace(/(?<![\p{L}\d,])(\d+),(\d+)(?![\d,])/gu, '$1.$2') : formula;

/** A picture such as `#.##0,00`, or the same in the other way: both are found in such documents. */
export function usualPicture(picture: string, decimal = '.'): string {
  if (decimal !== ',') return picture;
  const signs = picture.replace(/[^.,]/g, '');
  const between = /#([.,])##0/.exec(picture)?.[1] ?? (/\.,|,\./.test(signs) ? signs[0] : undefined);
  return picture.replace(/[.,]/g, sign => (sign === between ? ',' : '.'));
}

/** A picture of the usual form in the document's own way, as other programs expect it there. */
export const ownPicture = (picture: string, decimal = '.'): string =>
  decimal === ',' ? picture.replace(/[.,]/g, sign => (sign === '.' ? ',' : '.')) : picture;

/** A written number in the document's own way. */
export const ownNumber = (text: string, decimal = '.'): string =>
  decimal === ',' ? text.replace(/(?<=\d)[.,](?=\d)/g, sign => (sign === '.' ? ',' : '.')) : text;
