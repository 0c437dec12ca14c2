// Numbers in front of paragraphs, which came after bullets: groups of letters name them.
import { tried, u16, u32 } from '#legacy/shared/bytes.ts';
import { readLanguage } from './language-runs.ts';

export interface ListNumbers {
  readonly scheme: string;
  readonly start: number;
}

const schemes =
  'alphaLcPeriod alphaUcPeriod arabicParenR arabicPeriod romanLcParenBoth romanLcParenR romanLcPeriod romanUcPeriod alphaLcParenBoth alphaLcParenR alphaUcParenBoth alphaUcParenR arabicParenBoth arabicPlain romanUcParenBoth romanUcParenR ea1ChsPlain ea1ChsPeriod circleNumDbPlain circleNumWdWhitePlain circleNumWdBlackPlain ea1ChtPlain ea1ChtPeriod arabic1Minus arabic2Minus hebrew2Minus ea1JpnKorPlain ea1JpnKorPeriod arabicDbPlain arabicDbPeriod thaiAlphaPeriod thaiAlphaParenR thaiAlphaParenBoth thaiNumPeriod thaiNumParenR thaiNumParenBoth hindiAlphaPeriod hindiNumPeriod ea1JpnChsDbPeriod hindiNumParenR hindiAlpha1Period'.split(
    ' ',
  );
const usual = 3;

/** The numbers of each group; nothing for one that has none. */
export function readNumbers(data: Uint8Array): readonly (ListNumbers | undefined)[] {
  const groups: (ListNumbers | undefined)[] = [];
  tried(() => {
    for (let at = 0; at < data.length; ) {
      const group = readGroup(data, at);
      groups.push(group.numbers);
      at = group.end;
    }
  });
  return groups;
}

function readGroup(
  data: Uint8Array,
  start: number,
): { readonly numbers?: ListNumbers; readonly end: number } {
  let at = start;
  /** Passes a property of so many bytes over when its bit is set, and gives where it begins. */
  const next = (mask: number, bit: number, bytes: number): number | undefined => {
    if (((mask >>> bit) & 1) === 0) return undefined;
    at += bytes;
    return at - bytes;
  };
  const mask = () => {
    at += 4;
    return u32(data, at - 4);
  };
  const paragraph = mask();
  next(paragraph, 23, 2);
  const isOn = next(paragraph, 25, 2);
  const kind = next(paragraph, 24, 4);
  next(mask(), 20, 4);
  const { end } = readLanguage(data, at);
  if (isOn === undefined || u16(data, isOn) === 0) return { end };
  const scheme = schemes[kind === undefined ? usual : u16(data, kind)] ?? schemes[usual]!;
  return { numbers: { scheme, start: kind === undefined ? 1 : u16(data, kind + 2) }, end };
}
