// Numbers as East Asian, Indic and Thai texts write them.

/** How a language counts by tens, hundreds and thousands. */
interface Counting {
  /** From 0 to 9. */
  readonly digits: string;
  /** Tens, hundreds and thousands, and ten thousands. */
  readonly units: string;
  /** How many units go without a "one" before them: of 10 alone, of all, or of none. */
  readonly bare: 'ten' | 'all' | 'none';
  /** Stands for places that are left out between others. */
  readonly zero?: string;
}

/**
 * `counted` picks digits and units by string index, so each character must be a single UTF-16
 * unit, in rising order. Without a `zero`, skipped places vanish: 105 in `japaneseCounting` is 百五.
 */
const countings: Readonly<Record<string, Counting>> = {
  chineseCountingThousand: { digits: '〇一二三四五六七八九', units: '十百千万', bare: 'ten', zero: '零' },
  chineseLegalSimplified: { digits: '零壹贰叁肆伍陆柒捌玖', units: '拾佰仟萬', bare: 'none', zero: '零' },
  taiwaneseCountingThousand: { digits: '○一二三四五六七八九', units: '十百千萬', bare: 'ten', zero: '零' },
  ideographLegalTraditional: { digits: '零壹貳參肆伍陸柒捌玖', units: '拾佰仟萬', bare: 'none', zero: '零' },
  japaneseCounting: { digits: '〇一二三四五六七八九', units: '十百千万', bare: 'all' },
  japaneseLegal: { digits: '零壱弐参四伍六七八九', units: '拾百阡萬', bare: 'none' },
  koreanCounting: { digits: '영일이삼사오육칠팔구', units: '십백천만', bare: 'all' },
};

/**
 * Splits the value at 10,000 and writes both halves with `below`. 10500 gives 一, then 万, then 零五百
 * for the remaining 500. The upper half must stay under 10,000, which the limit in `scriptNumber`
 * ensures.
 */
function counted(value: number, { digits, units, bare, zero = '' }: Counting): string {
  const myriads = Math.floor(value / 10_000);
  const below = (rest: number, isFirst: boolean) => {
    let text = '';
    // A lower half under 1000 lacks its thousands place, so a zero mark is due before its first
    // digit.
    let isOpen = !isFirst && rest < 1000;
    for (const [at, unit] of [units[2], units[1], units[0], ''].entries()) {
      const digit = Math.floor(rest / 10 ** (3 - at)) % 10;
      if (digit === 0) {
        // A gap only counts once something is written, and the mark waits for the next digit that
        // isn't 0. So 1005 gets one 零 for two empty places, and 1500 gets none at its end.
        isOpen ||= text !== '';
        continue;
      }
      // With `ten`, the one is dropped only where the ten opens the whole number: 12 is 十二, but
      // 112 is 一百一十二.
      const isBare =
        digit === 1 &&
        unit !== '' &&
        (bare === 'all' || (bare === 'ten' && at === 2 && text === '' && isFirst));
      text += (isOpen ? zero : '') + (isBare ? '' : digits[digit]) + unit;
      isOpen = false;
    }
    return text;
  };
  // `below` skips zeros and would give an empty text for 0.
  if (myriads === 0) return value === 0 ? digits[0]! : below(value, true);
  const rest = value % 10_000;
  return below(myriads, true) + units[3] + (rest > 0 ? below(rest, false) : '');
}

/** Digits in their places, as in the decimal system. */
const digitSets: Readonly<Record<string, string>> = {
  ideographDigital: '〇一二三四五六七八九',
  japaneseDigitalTenThousand: '〇一二三四五六七八九',
  taiwaneseDigital: '○一二三四五六七八九',
  koreanDigital: '영일이삼사오육칠팔구',
  koreanDigital2: '零一二三四五六七八九',
  hindiNumbers: '०१२३४५६७८९',
  thaiNumbers: '๐๑๒๓๔๕๖๗๘๙',
};

/** These count up to 99 by tens, and write further numbers digit by digit. */
const short: Readonly<Record<string, readonly [below: string, above: string]>> = {
  chineseCounting: ['chineseCountingThousand', 'ideographDigital'],
  taiwaneseCounting: ['taiwaneseCountingThousand', 'taiwaneseDigital'],
};

/**
 * The index is the number itself, from 0 to 100, so a larger number finds `undefined`.
 */
const hindi =
  'शून्य एक दो तीन चार पाँच छह सात आठ नौ दस ग्यारह बारह तेरह चौदह पंद्रह सोलह सत्रह अठारह उन्नीस बीस इक्कीस बाईस तेईस चौबीस पच्चीस छब्बीस सत्ताईस अट्ठाईस उनतीस तीस इकतीस बत्तीस तैंतीस चौंतीस पैंतीस छत्तीस सैंतीस अड़तीस उनतालीस चालीस इकतालीस बयालीस तैंतालीस चौवालीस पैंतालीस छियालीस सैंतालीस अड़तालीस उनचास पचास इक्यावन बावन तिरपन चौवन पचपन छप्पन सत्तावन अट्ठावन उनसठ साठ इकसठ बासठ तिरसठ चौंसठ पैंसठ छियासठ सड़सठ अड़सठ उनहत्तर सत्तर इकहत्तर बहत्तर तिहत्तर चौहत्तर पचहत्तर छिहत्तर सतहत्तर अठहत्तर उनासी अस्सी इक्यासी बयासी तिरासी चौरासी पचासी छियासी सत्तासी अट्ठासी नवासी नब्बे इक्यानवे बानवे तिरानवे चौरानवे पंचानवे छियानवे सत्तानवे अट्ठानवे निन्यानवे सौ'.split(
    ' ',
  );

/**
 * The empty first entries let a round number stand without units: 20 is 스물 alone, 21 is 스물하나.
 */
const koreanUnits = ['', '하나', '둘', '셋', '넷', '다섯', '여섯', '일곱', '여덟', '아홉'];
const koreanTens = ['', '열', '스물', '서른', '마흔', '쉰', '예순', '일흔', '여든', '아흔'];

const thaiDigits = ['', 'หนึ่ง', 'สอง', 'สาม', 'สี่', 'ห้า', 'หก', 'เจ็ด', 'แปด', 'เก้า'];
/**
 * Indexed by the places to the right of a digit. Six entries cover numbers up to 999,999, the
 * limit in `scriptNumber`.
 */
const thaiUnits = ['', 'สิบ', 'ร้อย', 'พัน', 'หมื่น', 'แสน'];

function thaiWords(value: number): string {
  const digits = Array.from(String(value), Number);
  return digits
    .map((digit, at) => {
      const place = digits.length - 1 - at;
      if (digit === 0) return '';
      // A final 1 has its own word behind other digits; the number 1 alone keeps the usual one.
      if (place === 0 && digit === 1 && value > 10) return 'เอ็ด';
      // In the tens place a 1 is left out and a 2 has a special form, so 321 reads สามร้อย,
      // ยี่สิบ, เอ็ด.
      const word = place === 1 && digit < 3 ? ['', '', 'ยี่'][digit]! : thaiDigits[digit]!;
      return word + thaiUnits[place];
    })
    .join('');
}

const vietnamese = ['không', 'một', 'hai', 'ba', 'bốn', 'năm', 'sáu', 'bảy', 'tám', 'chín'];

/**
 * Takes 0 to 99 only, as the tens index the same ten words. Ones change after a ten: 25 ends in
 * lăm, and 21 ends in mốt while 11 keeps một.
 */
function vietnameseWords(value: number): string {
  if (value < 10) return vietnamese[value]!;
  const [tens, ones] = [Math.floor(value / 10), value % 10];
  const head = tens === 1 ? 'mười' : `${vietnamese[tens]} mươi`;
  if (ones === 0) return head;
  const tail = ones === 5 ? 'lăm' : ones === 1 && tens > 1 ? 'mốt' : vietnamese[ones]!;
  return `${head} ${tail}`;
}

/**
 * Ten stems and twelve branches advance together, so the pairs repeat after 60 and 61 is 甲子 again.
 */
const stems = '甲乙丙丁戊己庚辛壬癸';
const branches = '子丑寅卯辰巳午未申酉戌亥';

/** Nothing for other formats, and for numbers that a format has no words for. */
export function scriptNumber(value: number, format: string): string | undefined {
  // The helpers below index tables by digit and rely on this check for whole numbers in range.
  if (!Number.isSafeInteger(value) || value < 0 || value > 999_999) return undefined;
  const parts = Object.hasOwn(short, format) ? short[format] : undefined;
  // Neither target is itself a key of `short`, so this calls itself just once: 12 becomes 十二, 105
  // becomes 一〇五.
  if (parts) return scriptNumber(value, parts[value < 100 ? 0 : 1]);
  if (Object.hasOwn(countings, format)) return counted(value, countings[format]!);
  const digits = Object.hasOwn(digitSets, format) ? digitSets[format] : undefined;
  if (digits) return String(value).replace(/\d/g, digit => digits[Number(digit)]!);
  switch (format) {
    case 'koreanLegal':
      return value > 0 && value < 100
        ? koreanTens[Math.floor(value / 10)]! + koreanUnits[value % 10]
        : undefined;
    case 'hindiCounting':
      return hindi[value];
    case 'thaiCounting':
      return value > 0 ? thaiWords(value) : 'ศูนย์';
    case 'bahtText':
      return `${scriptNumber(value, 'thaiCounting')}บาทถ้วน`;
    case 'vietnameseCounting':
      return value < 100 ? vietnameseWords(value) : undefined;
    case 'ideographEnclosedCircle':
      // The circled ideographs for 1 to 10 are consecutive in Unicode, from U+3280.
      return value >= 1 && value <= 10 ? String.fromCodePoint(0x327f + value) : undefined;
    case 'ideographZodiacTraditional':
      return value > 0 ? stems[(value - 1) % 10]! + branches[(value - 1) % 12] : undefined;
    default:
      return undefined;
  }
}
