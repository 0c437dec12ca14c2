// Characters by their Unicode numbers.

const number = /(?:[Uu]\+)?([0-9A-Fa-f]{2,6})$/;

/** The character that a text ends with the number of, or the number of its last character; `length` is how much that was. */
export function codeOrCharacter(
  text: string,
): { readonly text: string; readonly length: number } | undefined {
  const [typed, digits] = number.exec(text) ?? [];
  const code = Number.parseInt(digits ?? '', 16);
  const isCharacter = code >= 0x20 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
  if (typed && isCharacter) return { text: String.fromCodePoint(code), length: typed.length };
  const last = [...text].at(-1);
  if (last === undefined || last === '\uFFFC') return undefined;
  return { text: last.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0'), length: last.length };
}
