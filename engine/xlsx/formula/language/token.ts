// The pieces of a formula's text. Joined again they give the same text, so a rewrite changes some and joins them all.

export type TokenType =
  /** One reference with its sheet prefix: `A1`, `$A$1:B2`, `A:C`, `'Q1 data'!B2`, `Jan:Mar!B2`, `[1]Rates!B2`. */
  | 'ref'
  /** A defined name, a table reference with all its brackets, a parameter, or a workbook's number before a name. */
  | 'name'
  /** The name of a called function, without its bracket. */
  | 'function'
  /** `#N/A`, or what a deleted reference left: `Sheet1!#REF!`. */
  | 'error'
  | 'number'
  /** With its quotes. */
  | 'string'
  | 'bool'
  | 'operator'
  | 'paren'
  | 'brace'
  | 'comma'
  | 'semicolon'
  | 'space';

export interface FormulaToken {
  readonly type: TokenType;
  readonly text: string;
}

export function joinTokens(tokens: readonly FormulaToken[]): string {
  return tokens.map(token => token.text).join('');
}
