// The numbers of lists as text.
import { capitalized, cardinalWords, ordinalWords } from './number-words.ts';
import { scriptNumber } from './script-numbers.ts';

/** Word counts no list further; above it a letter or Roman number would grow without bound. */
export const LARGEST_SPELLED = 32767;

/** A list counter in a number format; nothing for formats that draw no counter. */
export function formatCounter(value: number, format: string): string | undefined {
  switch (format) {
    case 'decimal':
      return String(value);
    case 'decimalZero':
      return value < 0 ? String(value) : String(value).padStart(2, '0');
    case 'upperLetter':
      return wordLetterCounter(value);
    case 'lowerLetter':
      return wordLetterCounter(value).toLowerCase();
    case 'upperRoman':
      return roman(value);
    case 'lowerRoman':
      return roman(value).toLowerCase();
    case 'ordinal':
      return value < 0 ? String(value) : `${value}${ordinalSuffix(value)}`;
    case 'cardinalText':
    case 'ordinalText': {
      if (!Number.isSafeInteger(value) || value < 0 || value > 9999) return String(value);
      const words = cardinalWords(value);
      return capitalized(format === 'ordinalText' ? ordinalWords(words) : words);
    }
    case 'hebrew1':
      return hebrewNumeral(value);
    case 'arabicAlpha':
      return repeatLetters(value, ARABIC_ALPHABET);
    case 'decimalEnclosedParen':
      return value >= 1 && value <= 20 ? String.fromCodePoint(0x2473 + value) : `(${value})`;
    case 'decimalEnclosedFullstop':
      return value >= 1 && value <= 20 ? String.fromCodePoint(0x2487 + value) : `${value}.`;
    case 'decimalEnclosedCircle':
    case 'decimalEnclosedCircleChinese':
      return value >= 1 && value <= 20 ? String.fromCodePoint(0x245f + value) : String(value);
    case 'decimalFullWidth':
    case 'decimalFullWidth2':
      return String(value).replace(/\d/g, digit => String.fromCodePoint(0xff10 + Number(digit)));
    case 'numberInDash':
      return `- ${value} -`;
    case 'decimalHalfWidth':
      return String(value);
    case 'hex':
      return value < 0 ? String(value) : value.toString(16).toUpperCase();
    case 'chicago':
      return repeatLetters(value, '*†‡§');
    case 'hindiConsonants':
      return repeatLetters(value, HINDI_VOWELS);
    case 'dollarText': {
      const words = formatCounter(value, 'cardinalText')!;
      return /\d/.test(words) ? words : `${words} and 00/100`;
    }
    default:
      if (Object.hasOwn(scriptLetters, format)) return repeatLetters(value, scriptLetters[format]!);
      return patternNumber(value, format) ?? scriptNumber(value, format);
  }
}

/** A number with as many digits as the first one of a pattern such as `001, 002, 003, ...`. */
function patternNumber(value: number, pattern: string): string | undefined {
  const first = /^0+1(?=,)/.exec(pattern)?.[0];
  return first && (value < 0 ? String(value) : String(value).padStart(first.length, '0'));
}

const ROMAN_STEPS = [
  [1000, 'M'],
  [900, 'CM'],
  [500, 'D'],
  [400, 'CD'],
  [100, 'C'],
  [90, 'XC'],
  [50, 'L'],
  [40, 'XL'],
  [10, 'X'],
  [9, 'IX'],
  [5, 'V'],
  [4, 'IV'],
  [1, 'I'],
] as const;

/** Upper-case Roman digits; nothing below 1, and the decimal digits where Word counts no further. */
export function roman(value: number): string {
  if (value > LARGEST_SPELLED) return String(value);
  let text = '';
  let rest = value;
  for (const [amount, letters] of ROMAN_STEPS) {
    while (rest >= amount) {
      text += letters;
      rest -= amount;
    }
  }
  return text;
}

/** A to Z, then AA to ZZ with both letters alike: 27 is AA and 28 is BB. */
export const wordLetterCounter = (value: number): string =>
  repeatLetters(value, 'ABCDEFGHIJKLMNOPQRSTUVWXYZ');

/** One letter of an alphabet, repeated once more for each time the alphabet was used up. */
function repeatLetters(value: number, alphabet: string | readonly string[]): string {
  if (value > LARGEST_SPELLED) return String(value);
  if (value < 1) return '';
  const index = Math.floor(value) - 1;
  return alphabet[index % alphabet.length]!.repeat(Math.floor(index / alphabet.length) + 1);
}

function ordinalSuffix(value: number): string {
  const tens = value % 100;
  if (tens >= 11 && tens <= 13) return 'th';
  return ['th', 'st', 'nd', 'rd'][value % 10] ?? 'th';
}

const HEBREW_UNITS = ['', 'א', 'ב', 'ג', 'ד', 'ה', 'ו', 'ז', 'ח', 'ט'];
const HEBREW_TENS = ['', 'י', 'כ', 'ל', 'מ', 'נ', 'ס', 'ע', 'פ', 'צ'];
const HEBREW_HUNDREDS = ['', 'ק', 'ר', 'ש'];

export function hebrewNumeral(value: number): string {
  if (!Number.isSafeInteger(value) || value < 1 || value > LARGEST_SPELLED) return String(value);
  const rest = value % 400;
  const below = rest % 100;
  // 15 and 16 would spell a holy name, so they are written 9 + 6 and 9 + 7.
  const ending = below === 15 ? 'טו' : below === 16 ? 'טז' : undefined;
  return (
    'ת'.repeat(Math.floor(value / 400)) +
    HEBREW_HUNDREDS[Math.floor(rest / 100)] +
    (ending ?? `${HEBREW_TENS[Math.floor(below / 10)]}${HEBREW_UNITS[below % 10]}`)
  );
}

const ARABIC_ALPHABET = 'أبتثجحخدذرزسشصضطظعغفقكلمنهوي';
const HINDI_VOWELS = 'अ आ इ ई उ ऊ ऋ ए ऐ ओ औ अं अः'.split(' ');

/** Formats that count by the letters of a script. */
const scriptLetters: Readonly<Record<string, string>> = {
  hebrew2: 'אבגדהוזחטיכלמנסעפצקרשת',
  russianLower: 'абвгдежзиклмнопрстуфхцчшщыэюя',
  russianUpper: 'АБВГДЕЖЗИКЛМНОПРСТУФХЦЧШЩЫЭЮЯ',
  thaiLetters: 'กขคงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟภมยรลวศษสหฬอฮ',
  hindiVowels: 'कखगघङचछजझञटठडढणतथदधनपफबभमयरलवशषसह',
  aiueo: 'ｱｲｳｴｵｶｷｸｹｺｻｼｽｾｿﾀﾁﾂﾃﾄﾅﾆﾇﾈﾉﾊﾋﾌﾍﾎﾏﾐﾑﾒﾓﾔﾕﾖﾗﾘﾙﾚﾛﾜｦﾝ',
  aiueoFullWidth:
    'アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲン',
  iroha: 'ｲﾛﾊﾆﾎﾍﾄﾁﾘﾇﾙｦﾜｶﾖﾀﾚｿﾂﾈﾅﾗﾑｳヰﾉｵｸﾔﾏｹﾌｺｴﾃｱｻｷﾕﾒﾐｼヱﾋﾓｾｽ',
  irohaFullWidth:
    'イロハニホヘトチリヌルヲワカヨタレソツネナラムウヰノオクヤマケフコエテアサキユメミシヱヒモセス',
  arabicAbjad: 'أبجدهوزحطيكلمنسعفصقرشتثخذضظغ',
  ganada: '가나다라마바사아자차카타파하',
  chosung: 'ㄱㄴㄷㄹㅁㅂㅅㅇㅈㅊㅋㅌㅍㅎ',
  ideographTraditional: '甲乙丙丁戊己庚辛壬癸',
  ideographZodiac: '子丑寅卯辰巳午未申酉戌亥',
};
