// How fields such as IF compare two texts.
import { typedDate, typedNumber } from './typed-values.ts';

/** How the document writes numbers and dates. */
export interface ValuesIn {
  readonly decimal?: string | undefined;
  readonly dayIn?: (text: string) => Date | undefined;
}

/** For `=` and `<>`, "?" and "*" on the right stand for any one and any number of characters. */
export function holds(left: string, operator: string, right: string, values: ValuesIn = {}): boolean {
  if (/^(?:=|<>)$/.test(operator) && /[?*]/.test(right)) return matches(left, right) === (operator === '=');
  const order = compared(left, right, values);
  switch (operator) {
    case '=':
      return order === 0;
    case '<>':
      return order !== 0;
    case '<':
      return order < 0;
    case '>':
      return order > 0;
    case '<=':
      return order <= 0;
    default:
      return order >= 0;
  }
}

function matches(text: string, pattern: string): boolean {
  const escaped = pattern.replace(/[.+^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`^${escaped.replaceAll('*', '[^]*').replaceAll('?', '[^]')}$`, 'iu').test(text);
}

/** Dates and numbers by their value, others letter by letter. */
function compared(left: string, right: string, { decimal, dayIn = typedDate }: ValuesIn): number {
  // Dates come first, since one with points can be read as a number, too.
  const [day, otherDay] = [dayIn(left), dayIn(right)];
  if (day && otherDay) return day.getTime() - otherDay.getTime();
  const [one, other] = [typedNumber(left, decimal), typedNumber(right, decimal)];
  if (one !== undefined && other !== undefined) return one - other;
  return left === right ? 0 : left < right ? -1 : 1;
}
