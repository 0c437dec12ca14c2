// Classes in brackets: "[a-z&&[^aeiou]]".
import type { Accepts } from '#xlsx/functions/regular-expressions/engine/tree.ts';
import { inAnyCase, namedClasses, not, only } from './characters.ts';
import { escapedItem, type Item } from './escapes.ts';
import { type Flags, fail, type PatternReader } from './reader.ts';

const operators = {
  '&&': (one, other) => code => one(code) && other(code),
  '--': (one, other) => code => one(code) && !other(code),
  '~~': (one, other) => code => one(code) !== other(code),
} satisfies Record<string, (one: Accepts, other: Accepts) => Accepts>;

type Operator = keyof typeof operators;

/**
 * Nested brackets end up in a single character node of height 0, so the limits of the tree don't
 * see them. This one keeps the recursion short.
 */
const deepest = 250;

/** The class behind a "[" that was read. */
export function bracketClass(reader: PatternReader, flags: Flags, depth = 0): Accepts {
  if (depth > deepest) fail();
  const negated = reader.take('^');
  let members: Accepts[] = [];
  // What stands before the latest operator, already combined. Operators are therefore applied from
  // left to right, without precedence.
  let left: { readonly accepts: Accepts; readonly operator: Operator } | undefined;
  const combined = () => {
    // Keeps this list for the closure, because `members` is given a new one after an operator.
    const own = members;
    const union: Accepts = code => own.some(accepts => accepts(code));
    return left ? operators[left.operator](left.accepts, union) : union;
  };
  reader.skipSpace(flags);
  // A "]" in first place is a member and doesn't close the class: "[]a]" holds "]" and "a".
  if (reader.take(']')) members.push(only(93, false));
  // Must come before the operators are looked for, or "--" at the start would be taken for a
  // difference. At most two hyphens are read here, or one behind a leading "]".
  while (members.length <= 1 && reader.peek() === '-' && reader.take('-')) members.push(only(45, false));
  for (;;) {
    reader.skipSpace(flags);
    if (reader.take(']')) break;
    const operator = (Object.keys(operators) as Operator[]).find(each => reader.take(each));
    if (operator) {
      // In "[a-e--c]" the range becomes `left`, "c" starts a new list, and the end of the class
      // gives a, b, d and e.
      left = { accepts: combined(), operator };
      members = [];
    } else if (reader.take('[')) {
      // `namedClass` puts back what it read when the name is unknown, so "[:foo:]" is then read as
      // a class of ":", "f" and "o".
      members.push(namedClass(reader, flags) ?? bracketClass(reader, flags, depth + 1));
    } else members.push(rangeOrItem(reader, flags));
  }
  const accepts = combined();
  // "^" turns round the finished result, operators included, not just the first part.
  return negated ? not(accepts) : accepts;
}

/** ":alpha:]" behind the bracket; nothing for anything else. */
function namedClass(reader: PatternReader, flags: Flags): Accepts | undefined {
  return reader.attempt(() => {
    if (!reader.take(':')) return undefined;
    const negated = reader.take('^');
    let name = '';
    while (/^[a-z]$/.test(reader.peek() ?? '')) name += reader.next();
    if (!reader.take(':]') || !Object.hasOwn(namedClasses, name)) return undefined;
    // Case is widened before negation: with `i`, "[:^lower:]" refuses "A" as well as "a".
    const accepts = flags.i ? inAnyCase(namedClasses[name]) : namedClasses[name];
    return negated ? not(accepts) : accepts;
  });
}

function rangeOrItem(reader: PatternReader, flags: Flags): Accepts {
  const first = item(reader, flags);
  reader.skipSpace(flags);
  // A hyphen before "]" is a plain member, as in "[b-]", and one before another hyphen belongs to
  // the operator "--".
  const isRange = reader.peek() === '-' && reader.peek(1) !== ']' && reader.peek(1) !== '-';
  if (!isRange) return 'accepts' in first ? first.accepts : only(first.code, flags.i);
  reader.next();
  reader.skipSpace(flags);
  const last = item(reader, flags);
  // Both ends must be single characters in rising order, which refuses "[\d-z]" and "[z-a]"; equal
  // ends are allowed.
  if (!('code' in first && 'code' in last) || last.code < first.code) return fail();
  const accepts: Accepts = code => code >= first.code && code <= last.code;
  return flags.i ? inAnyCase(accepts) : accepts;
}

function item(reader: PatternReader, flags: Flags): Item {
  const character = reader.next();
  return character === '\\' ? escapedItem(reader, flags) : { code: character.codePointAt(0)! };
}
