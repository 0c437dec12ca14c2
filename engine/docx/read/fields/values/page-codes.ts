// Fields of headers whose code asks for the page: `={ PAGE }-1`, `IF { PAGE } = { NUMPAGES } "The end"`.
import type { FieldCodePiece, InnerField } from '#docx/model/run.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';
import { holds } from './comparison.ts';
import { flatCode } from './flat-code.ts';
import { formulaResult } from './formula.ts';

/** What a field that counts pages shows; nothing for any other one. */
export type PageText = (name: string, args: readonly string[]) => string | undefined;

/** What such a field shows; nothing where it can't be told. */
export function pageCodeResult(pieces: readonly FieldCodePiece[], pageText: PageText): string | undefined {
  const textOf = ({ code, result }: InnerField): string => {
    const { name, args } = fieldParts(flatCode(code, inner => inner.result));
    return pageText(name, args) ?? pageCodeResult(code, pageText) ?? result;
  };
  const code = flatCode(pieces, textOf);
  if (/^\s*=/.test(code)) return formulaResult(code, { named: () => undefined });
  const { name, args } = fieldParts(code);
  if (name !== 'IF' || args.length < 4) return undefined;
  const [left = '', operator = '', right = '', yes = '', no = ''] = args;
  return holds(left, operator, right) ? yes : no;
}
