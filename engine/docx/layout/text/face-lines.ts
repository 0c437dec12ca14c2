// The line heights of families whose text another face shows: symbol fonts, and fonts made for Chinese, Japanese and
// Korean on machines that lack them.

interface LineShares {
  readonly ascent: number;
  readonly descent: number;
}

/** Most of these families stand exactly in their em square. */
const square: LineShares = { ascent: 0.859, descent: 0.141 };

const others: Readonly<Record<string, LineShares>> = {
  mingliu: { ascent: 0.8008, descent: 0.1992 },
  pmingliu: { ascent: 0.8008, descent: 0.1992 },
  新細明體: { ascent: 0.8008, descent: 0.1992 },
  細明體: { ascent: 0.8008, descent: 0.1992 },
  'microsoft yahei': { ascent: 1.0581, descent: 0.2612 },
  微软雅黑: { ascent: 1.0581, descent: 0.2612 },
  'malgun gothic': { ascent: 1.0889, descent: 0.2412 },
  '맑은 고딕': { ascent: 1.0889, descent: 0.2412 },
};

const names =
  /^(ms |ｍｓ |ＭＳ |@?(p?mincho|simsun|nsimsun|simhei|fangsong|kaiti|dengxian|batang|gulim|dotum|gungsuh|dfkai|hg|meiryo|yu ))/i;
const eastAsianLetters = /[\u3040-\u30ff\u4e00-\u9fff\uac00-\ud7a3]/;

/** What a line of the family needs above and below its baseline, in ems; nothing for other families. */
export function eastAsianLines(family: string): LineShares | undefined {
  const name = family.trim().toLowerCase();
  if (Object.hasOwn(others, name)) return others[name];
  return names.test(name) || eastAsianLetters.test(name) ? square : undefined;
}

/** Their characters are drawn in other fonts, and their lines stay as high as they ask. */
const symbols: Readonly<Record<string, LineShares>> = {
  symbol: { ascent: 1.0054, descent: 0.2197 },
  wingdings: { ascent: 0.8989, descent: 0.2109 },
  'wingdings 2': { ascent: 0.8984, descent: 0.2109 },
  'wingdings 3': { ascent: 0.8984, descent: 0.2109 },
};

export const symbolLines = (family: string | undefined): LineShares | undefined =>
  family === undefined ? undefined : symbols[family.toLowerCase()];
