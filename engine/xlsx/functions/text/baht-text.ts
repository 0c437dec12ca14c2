// BAHTTEXT: an amount of money in Thai words.
import { roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { fixedDecimals } from './number-texts.ts';

const digitWords = ['', 'หนึ่ง', 'สอง', 'สาม', 'สี่', 'ห้า', 'หก', 'เจ็ด', 'แปด', 'เก้า'];
/** From the units to the hundred thousands; beyond, the words begin anew before "million". */
const placeWords = ['', 'สิบ', 'ร้อย', 'พัน', 'หมื่น', 'แสน'];
const million = 'ล้าน';

/**
 * Takes at most six digits, as there are six place words. A zero drops its place word too, so a
 * group of zeros is empty.
 */
function groupWords(digits: string): string {
  return [...digits]
    .map((digit, index) => {
      const place = digits.length - 1 - index;
      if (digit === '0') return '';
      // A closing 1 changes its word when another digit but 0 precedes it in the group: 21 and 101
      // do, 000001 doesn't.
      if (place === 0 && digit === '1' && /[1-9]/.test(digits.slice(0, -1))) return 'เอ็ด';
      if (place === 1 && digit === '1') return placeWords[1];
      if (place === 1 && digit === '2') return `ยี่${placeWords[1]}`;
      return digitWords[Number(digit)] + placeWords[place];
    })
    .join('');
}

function numberWords(digits: string): string {
  const plain = digits.replace(/^0+/, '');
  if (plain === '') return 'ศูนย์';
  // The first group takes what is left over by sixes, or six when nothing is: 1234567 becomes 1
  // and 234567, with one "million" between them.
  const first = plain.length % 6 || 6;
  const groups = [plain.slice(0, first), ...(plain.slice(first).match(/\d{6}/g) ?? [])];
  return groups.map(groupWords).join(million);
}

function bahtText(value: number): string {
  // Rounded before the split, so 1.999 becomes 2 baht and no satang, and -0.001 loses its sign.
  const rounded = numVal(roundHalfAway(value, 2));
  const [baht, satang] = fixedDecimals(Math.abs(rounded), 2).split('.');
  const [hasBaht, hasSatang] = [/[1-9]/.test(baht), /[1-9]/.test(satang)];
  const sign = rounded < 0 && (hasBaht || hasSatang) ? 'ลบ' : '';
  // The baht are left out only when there are satang alone; zero still reads as zero baht.
  const whole = hasBaht || !hasSatang ? `${numberWords(baht)}บาท` : '';
  return sign + whole + (hasSatang ? `${numberWords(satang)}สตางค์` : 'ถ้วน');
}

export const bahtTextFunctions: FunctionTable = {
  BAHTTEXT: {
    args: 'number',
    purpose: 'An amount in Thai words',
    family: 'text',
    body: scalarFunction(args => bahtText(num(args, 0))),
  },
};
