// The room between East Asian text and the Latin words and digits in it.

const eastAsian = /[\u3005-\u3007\u3040-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uf900-\ufaff]/;
const latin = /[A-Za-z\u00c0-\u024f]/;
const digit = /[0-9]/;

export const hasEastAsian = (text: string): boolean => eastAsian.test(text);

/** The share of the East Asian character's size by which two neighbors stand apart; 0 beside punctuation. */
export function eastAsianAutoSpace(
  before: string,
  after: string,
  autoSpaceLatin: boolean,
  autoSpaceDigits: boolean,
): number {
  if (eastAsian.test(before) === eastAsian.test(after)) return 0;
  const other = eastAsian.test(before) ? after : before;
  const isApart = (autoSpaceLatin && latin.test(other)) || (autoSpaceDigits && digit.test(other));
  return isApart ? 0.25 : 0;
}
