// Why a typed formula can't be read, in words that its writer understands, with the signs of their region.
import { tr } from '#types/tr.ts';
import type { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import type { FormulaSeparators } from '#xlsx/formula/localized/separators.ts';

type Told = (named: string, separators: FormulaSeparators) => string;

const betweenArguments: Told = (_, { list }) =>
  tr('between two arguments there has to be “{sign}”', { sign: list });

const unexpected = (text: string) => tr('“{text}” isn’t expected here', { text });

/** By what the parser says; what the pattern takes out of that is the text that it names. */
const faults: readonly (readonly [RegExp, Told])[] = [
  [/^expected `,` or `\)`$/, betweenArguments],
  [/^expected `\)`$/, () => tr('a closing bracket is missing')],
  [/^expected `\(` after (.+)$/, name => tr('an opening bracket is missing behind {name}', { name })],
  [
    /^(?:expected `,`, `;` or `}`|expected a number in array)|^array constants/,
    () => tr('between braces there can only be numbers, texts, TRUE and FALSE'),
  ],
  [/^array rows/, () => tr('between braces, all rows need the same number of values')],
  [/^too many arguments$/, () => tr('a function has too many arguments')],
  [/nested too deeply/, () => tr('too many functions stand within each other')],
  [/^empty formula$/, () => tr('nothing stands behind the equals sign')],
  [/ends too early$/, () => tr('it ends too early')],
  [/^unclosed `\[`|never closed$/, () => tr('a square bracket is never closed')],
  [/table reference (\[.+\]) can't be read$/, name => tr('the table has no part {name}', { name })],
  [/^(\[.+\]) names too many columns$/, name => tr('{name} names too many columns', { name })],
  [/can't be read at "["']/, () => tr('a quotation mark is never closed')],
  // A comma, read as the decimal sign of the region.
  [
    /can't be read at "\./,
    (text, signs) => (signs.list === ';' ? betweenArguments(text, signs) : unexpected('.')),
  ],
  [/can't be read at "(.+)"$/s, text => tr('it can’t be read at “{text}”', { text })],
  [/^a comma isn’t/, (_, { list }) => unexpected(list)],
  [/^a semicolon isn’t/, () => unexpected(';')],
  [/^a closing bracket isn’t/, () => unexpected(')')],
  [/^“(.+)” isn’t/s, unexpected],
];

export function formulaFault({ message }: FormulaSyntaxError, separators: FormulaSeparators): string {
  for (const [pattern, told] of faults) {
    const found = pattern.exec(message);
    if (found) return told(found[1] ?? '', separators);
  }
  return message;
}
