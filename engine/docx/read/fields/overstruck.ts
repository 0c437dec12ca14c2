// Two old field forms that draw characters over one another and save no result.
import type { CombinedCharacters, EnclosedCharacters } from '#docx/model/run.ts';
import type { CodePiece } from './open-fields.ts';

const joined = (code: readonly CodePiece[]) => code.map(piece => piece.text).join('');

/** The piece that holds a character of the instruction; the last one past its end. */
function pieceAt(code: readonly CodePiece[], at: number): CodePiece {
  let end = 0;
  for (const piece of code) {
    end += piece.text.length;
    if (at < end) return piece;
  }
  return code.at(-1)!;
}

const ENCLOSED = /^\s*eq\s+\\o\s*(?:\\ac)\s*\(([^,;()]*)[,;]([^()]*)\)\s*$/i;

/** Whether an instruction draws characters over one another, which count as one object. */
export const isOverstruck = (code: string): boolean => ENCLOSED.test(code) || COMBINED.test(code);

/** The characters that such an instruction draws, without the sign around them; nothing for others. */
export function overstruckText(code: string): string | undefined {
  const [, top = '', bottom = ''] = COMBINED.exec(code) ?? [];
  return ENCLOSED.exec(code)?.[2] ?? (COMBINED.test(code) ? top + bottom : undefined);
}

/** Text that is centered in a symbol: `eq \o\ac(○,1)`. */
export function enclosedCharacters(code: readonly CodePiece[]): EnclosedCharacters | undefined {
  const text = joined(code);
  const found = ENCLOSED.exec(text);
  if (!found) return undefined;
  const [, symbol = '', inner = ''] = found;
  const start = text.indexOf('(', text.toLowerCase().indexOf('\\ac')) + 1;
  const symbolPiece = pieceAt(code, start);
  return {
    symbol,
    text: inner,
    symbolFont: symbolPiece.font,
    textFont: pieceAt(code, start + symbol.length + 1).font,
    shift: symbolPiece.shift,
  };
}

const COMBINED =
  /^\s*eq\s+\\o\s*(?:\\a[clr])?\s*\(\s*\\s\s*\\up\s*-?\d*\s*\(([^()]*)\)\s*[,;]\s*\\s\s*\\do\s*-?\d*\s*\(([^()]*)\)\s*\)\s*$/i;

/** Two lines in the place of one character: `eq \o(\s\up 5(ab),\s\do 2(cd))`. */
export function combinedCharacters(code: readonly CodePiece[]): CombinedCharacters | undefined {
  const text = joined(code);
  const found = COMBINED.exec(text);
  if (!found) return undefined;
  const [, top = '', bottom = ''] = found;
  const folded = text.toLowerCase();
  const fontAfter = (mark: string) => pieceAt(code, text.indexOf('(', folded.indexOf(mark)) + 1).font;
  return { top, bottom, text: top + bottom, topFont: fontAfter('\\up'), bottomFont: fontAfter('\\do') };
}
