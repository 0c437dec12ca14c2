// Numbers and pictures in front of paragraphs, which came after plain bullets: groups of letters name them.
import { tried, u16, u32 } from '#legacy/shared/bytes.ts';
import { readLanguage } from './language-runs.ts';
import type { PptRecord } from './records.ts';

export interface ListNumbers {
  readonly scheme: string;
  readonly start: number;
}

const schemes =
  'alphaLcPeriod alphaUcPeriod arabicParenR arabicPeriod romanLcParenBoth romanLcParenR romanLcPeriod romanUcPeriod alphaLcParenBoth alphaLcParenR alphaUcParenBoth alphaUcParenR arabicParenBoth arabicPlain romanUcParenBoth romanUcParenR ea1ChsPlain ea1ChsPeriod circleNumDbPlain circleNumWdWhitePlain circleNumWdBlackPlain ea1ChtPlain ea1ChtPeriod arabic1Minus arabic2Minus hebrew2Minus ea1JpnKorPlain ea1JpnKorPeriod arabicDbPlain arabicDbPeriod thaiAlphaPeriod thaiAlphaParenR thaiAlphaParenBoth thaiNumPeriod thaiNumParenR thaiNumParenBoth hindiAlphaPeriod hindiNumPeriod ea1JpnChsDbPeriod hindiNumParenR hindiAlpha1Period'.split(
    ' ',
  );
const usual = 3;
const noPicture = 0xffff;

export interface AddedBullet {
  /** Numbers that stand in place of the bullet. */
  readonly numbers?: ListNumbers;
  /** The number of the picture that stands there; null for none, whatever the level above has. */
  readonly picture?: number | null;
}

/** Styles of texts from this kind on name the level of each of their looks. */
export const firstNumbered = 5;

/** The bullets of each group, as far as newer programs say something of them. */
export function readAddedBullets(data: Uint8Array): readonly (AddedBullet | undefined)[] {
  const groups: (AddedBullet | undefined)[] = [];
  tried(() => {
    for (let at = 0; at < data.length; ) {
      const { bullet, end } = readBullet(data, at);
      groups.push(bullet);
      at = readLanguage(data, end).end;
    }
  });
  return groups;
}

/** The same for the levels of a master's style. A level without a picture has none from the level above, either. */
export function readLevelBullets({ instance, data }: PptRecord): readonly AddedBullet[] {
  const levels: AddedBullet[] = [];
  tried(() => {
    const count = u16(data, 0);
    for (let index = 0, at = 2; index < count; index++) {
      const isNumbered = instance >= firstNumbered;
      const { bullet, end } = readBullet(data, isNumbered ? at + 2 : at);
      levels[isNumbered ? u16(data, at) : index] = { picture: null, ...bullet };
      at = end;
    }
  });
  return levels;
}

function readBullet(
  data: Uint8Array,
  start: number,
): { readonly bullet?: AddedBullet; readonly end: number } {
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
  const picture = next(paragraph, 23, 2);
  const isOn = next(paragraph, 25, 2);
  const kind = next(paragraph, 24, 4);
  next(mask(), 20, 4);
  if (isOn !== undefined && u16(data, isOn) !== 0) {
    const scheme = schemes[kind === undefined ? usual : u16(data, kind)] ?? schemes[usual]!;
    const numbers = { scheme, start: kind === undefined ? 1 : u16(data, kind + 2) };
    return { bullet: { numbers }, end: at };
  }
  const number = picture === undefined ? noPicture : u16(data, picture);
  return number === noPicture ? { end: at } : { bullet: { picture: number }, end: at };
}
