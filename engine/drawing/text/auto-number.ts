// Automatic numbers of paragraphs: how a list counts, and how each scheme writes its numbers.

const romanPairs: readonly (readonly [number, string])[] = [
  [1000, 'm'],
  [900, 'cm'],
  [500, 'd'],
  [400, 'cd'],
  [100, 'c'],
  [90, 'xc'],
  [50, 'l'],
  [40, 'xl'],
  [10, 'x'],
  [9, 'ix'],
  [5, 'v'],
  [4, 'iv'],
  [1, 'i'],
];

/** A number from 1 to 3999 in small Roman numerals; others are brought into that range. */
function romanNumber(value: number): string {
  let rest = Math.min(3999, Math.max(1, Math.trunc(value)));
  let text = '';
  for (const [size, letters] of romanPairs) {
    for (; rest >= size; rest -= size) text += letters;
  }
  return text;
}

const cjkDigits = '零一二三四五六七八九';
const cjkPlaces: readonly (readonly [number, string])[] = [
  [1000, '千'],
  [100, '百'],
  [10, '十'],
];

/** A number up to 9999 as Chinese and Japanese lists count; larger ones in digits. */
function cjkCount(value: number): string {
  const count = Math.max(1, Math.floor(value));
  if (count > 9999) return String(count);
  let rest = count;
  let text = '';
  let zero = false;
  for (const [size, place] of cjkPlaces) {
    const digit = Math.floor(rest / size);
    rest %= size;
    if (digit === 0) {
      zero = text !== '' && rest > 0;
      continue;
    }
    if (zero) text += '零';
    zero = false;
    text += digit === 1 && size === 10 && text === '' ? place : cjkDigits[digit]! + place;
  }
  if (rest === 0) return text;
  return text + (zero ? '零' : '') + cjkDigits[rest]!;
}

/** a to z, then aa, bb … as lists of letters go on. */
function letters(value: number, alphabet: string): string {
  const index = Math.max(0, value - 1);
  return alphabet[index % alphabet.length]!.repeat(Math.floor(index / alphabet.length) + 1);
}

function digitsFrom(zero: number): (value: number) => string {
  return value => String(value).replace(/\d/g, digit => String.fromCodePoint(zero + Number(digit)));
}

const circledFrom = (first: number, limit: number) => (value: number) =>
  value >= 1 && value <= limit ? String.fromCodePoint(first + value - 1) : String(value);

const latin = 'abcdefghijklmnopqrstuvwxyz';
const thai = 'กขคงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟภมยรลวศษสหฬอฮ';
const hindiConsonants = 'कखगघङचछजझञटठडढणतथदधनपफबभमयरलवशषसह';
const hindiVowels = 'अआइईउऊऋएऐओऔ';
const hebrew = 'אבגדהוזחטיכלמנסעפצקרשת';
const arabicAlphabet = 'أبتثجحخدذرزسشصضطظعغفقكلمنهوي';
const arabicAbjad = 'أبجدهوزحطيكلمنسعفصقرشتثخذضظغ';

const numerals: readonly (readonly [RegExp, (value: number) => string])[] = [
  [/^alphaLc/, value => letters(value, latin)],
  [/^alphaUc/, value => letters(value, latin).toUpperCase()],
  [/^romanLc/, romanNumber],
  [/^romanUc/, value => romanNumber(value).toUpperCase()],
  [/^circleNumWdBlack/, circledFrom(0x2776, 10)],
  [/^circleNum/, circledFrom(0x2460, 20)],
  [/^arabicDb|^ea1JpnChsDb/, digitsFrom(0xff10)],
  [/^arabic1Minus/, value => letters(value, arabicAlphabet)],
  [/^arabic2Minus/, value => letters(value, arabicAbjad)],
  [/^hebrew2Minus/, value => letters(value, hebrew)],
  [/^thaiAlpha/, value => letters(value, thai)],
  [/^thaiNum/, digitsFrom(0x0e50)],
  [/^hindiAlpha1/, value => letters(value, hindiConsonants)],
  [/^hindiAlpha/, value => letters(value, hindiVowels)],
  [/^hindiNum/, digitsFrom(0x0966)],
  [/^ea1/, cjkCount],
];

/** A number as its scheme writes it, such as `(iv)` for 4 in `romanLcParenBoth`. Unknown schemes count plainly. */
export function formatAutoNumber(scheme: string, value: number): string {
  const write = numerals.find(([pattern]) => pattern.test(scheme))?.[1] ?? String;
  const number = write(value);
  if (scheme.endsWith('ParenBoth')) return `(${number})`;
  if (scheme.endsWith('ParenR')) return `${number})`;
  if (scheme.endsWith('Minus')) return `${number}-`;
  if (scheme.endsWith('Plain')) return number;
  return `${number}.`;
}

interface OpenList {
  readonly scheme: string;
  readonly startAt: number | undefined;
  readonly next: number;
}

/** Counts the numbered paragraphs of one text body. Feed it every paragraph that has text, in order. */
export class ListCounter {
  readonly #lists: (OpenList | undefined)[] = [];

  /** A paragraph without a number: it ends the list of its level and of all below. */
  skip(level: number): void {
    this.#lists.length = Math.min(this.#lists.length, level);
  }

  /**
   * The number of the next paragraph. A list goes on as long as its scheme and start stay the same, also across
   * paragraphs of deeper levels; those begin anew each time.
   */
  next(level: number, scheme: string, startAt?: number): number {
    this.#lists.length = Math.min(this.#lists.length, level + 1);
    const open = this.#lists[level];
    const goesOn = open?.scheme === scheme && (startAt === undefined || startAt === open.startAt);
    const value = goesOn ? open.next : (startAt ?? 1);
    this.#lists[level] = { scheme, startAt: goesOn ? open.startAt : startAt, next: value + 1 };
    return value;
  }
}
