// The values that PivotTables hold on to: each knows its kind, by which it is stored, shown and sorted.
import { attr, type XmlNode } from '#core/xml/node.ts';
import { type DateSystem, datetimeFromSerial, serialFromYmd } from '#formats/dates/serials.ts';
import { fifteenDigits } from '#xlsx/formula/values/rounding.ts';

/** Number, date (as its serial), text, true or false, error, nothing: by the letters of the file format. */
export type ValueKind = 'n' | 'd' | 's' | 'b' | 'e' | 'm';

export interface PivotValue {
  readonly kind: ValueKind;
  readonly value: number | string | boolean | null;
}

export const blankValue: PivotValue = { kind: 'm', value: null };

export function storedValue(kind: string, text: string, system: DateSystem): PivotValue {
  switch (kind) {
    case 'n':
      return { kind, value: Number(text) };
    case 'd':
      return { kind, value: serialOf(text, system) ?? text };
    case 'b':
      return { kind, value: text === '1' || text === 'true' };
    case 'm':
      return blankValue;
    case 'e':
      return { kind, value: text };
    default:
      return { kind: 's', value: text };
  }
}

export const valueOfNode = (node: XmlNode, system: DateSystem): PivotValue =>
  storedValue(node.name, attr(node, 'v'), system);

const isoDate = /^(\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d):(\d\d))?/;

/** The serial of a stored date; nothing for another text. */
export function serialOf(text: string, system: DateSystem): number | undefined {
  const found = isoDate.exec(text);
  if (!found) return undefined;
  const [year, month, day, hours = 0, minutes = 0, seconds = 0] = found
    .slice(1)
    .map(part => Number(part ?? 0));
  // Times without a date stand on the last days before the calendar.
  const date = year === 1899 ? 0 : serialFromYmd(system, year!, month!, day!);
  return date === undefined ? undefined : date + (hours * 3600 + minutes * 60 + seconds) / 86_400;
}

/** A date as it is stored, to the second. */
export function serialToIso(serial: number, system: DateSystem): string {
  const parts = datetimeFromSerial(system, Math.round(serial * 86_400) / 86_400);
  if (!parts) return '';
  const { year, month, day, hour, minute, second } = parts;
  const two = (number: number) => String(number).padStart(2, '0');
  const date = day === 0 ? '1899-12-30' : `${String(year).padStart(4, '0')}-${two(month)}-${two(day)}`;
  return `${date}T${two(hour)}:${two(minute)}:${two(second)}`;
}

const order = (value: PivotValue): number => ({ n: 0, d: 0, s: 1, b: 2, e: 3, m: 4 })[value.kind];
const texts = new Intl.Collator('en', { sensitivity: 'base' });

/** Numbers first, then texts, true and false, and blanks last. */
export function compareValues(one: PivotValue, other: PivotValue): number {
  if (order(one) !== order(other)) return order(one) - order(other);
  const [first, second] = [one.value, other.value];
  if (typeof first === 'string' && typeof second === 'string') return texts.compare(first, second);
  return Number(first) - Number(second);
}

/** The same for values that are one item: texts whatever their case, numbers that show the same digits. */
export function keyOfValue({ kind, value }: PivotValue): string {
  if (typeof value === 'string') return kind + value.toLowerCase();
  return `${kind}${typeof value === 'number' ? fifteenDigits(value) : value}`;
}
