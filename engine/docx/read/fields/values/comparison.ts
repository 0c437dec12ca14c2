// How fields such as IF compare two texts.
import { typedNumber } from './typed-values.ts';

/** For `=` and `<>`, "?" and "*" on the right stand for any one and any number of characters. */
export function holds(left: string, operator: string, right: string, decimal?: string): boolean {
  if (/^(?:=|<>)$/.test(operator) && /[?*]/.test(right)) return matches(left, right) === (operator === '=');
  const order = compared(left, right, decimal);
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

/** Numbers by their value, others letter by letter. */
function compared(left: string, right: string, decimal: string | undefined): number {
  const [one, other] = [typedNumber(left, decimal), typedNumber(right, decimal)];
  if (one !== undefined && other !== undefined) return one - other;
  return left === right ? 0 : left < right ? -1 : 1;
}
