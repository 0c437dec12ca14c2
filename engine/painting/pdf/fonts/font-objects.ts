// What the objects of a painted font tell: its letters' widths, and what they stand for.

/** Objects of a painted file, by their numbers. */
export interface PaintedObjects {
  text(number: number): string;
  /** What a stream holds, unpacked. */
  stream(number: number): Uint8Array;
}

export const fourDigits = (code: number) => code.toString(16).padStart(4, '0').toUpperCase();

export const referenceIn = (dictionary: string, key: string): number | undefined => {
  const number = new RegExp(`/${key}\\s*\\[?\\s*(\\d+)\\s+0\\s+R`).exec(dictionary)?.[1];
  return number === undefined ? undefined : Number(number);
};

/** By glyph: a list names those from a glyph on, and two glyphs with a width all between them. */
export function widthsIn(font: string): ReadonlyMap<number, number> {
  const list = /\/W\s*\[((?:[^[\]]|\[[^\]]*\])*)\]/.exec(font)?.[1] ?? '';
  const widths = new Map<number, number>();
  for (const [, from, each, to, width] of list.matchAll(/(\d+)\s*(?:\[([^\]]*)\]|\s(\d+)\s+(-?[\d.]+))/g)) {
    if (each !== undefined)
      for (const [place, own] of (each.match(/-?[\d.]+/g) ?? []).entries())
        widths.set(Number(from) + place, Number(own));
    else for (let glyph = Number(from); glyph <= Number(to); glyph++) widths.set(glyph, Number(width));
  }
  return widths;
}

/** The same the other way round; the widths come in the order of their glyphs. */
export function widthsOf(widths: readonly (readonly [glyph: number, width: number])[]): string {
  const rows = widths.map(([glyph, width], at) =>
    at > 0 && widths[at - 1]![0] === glyph - 1 ? ` ${width}` : `${at > 0 ? '] ' : ''}${glyph} [${width}`,
  );
  return rows.length > 0 ? `${rows.join('')}]` : '';
}

const mostTogether = 100;

export function textsOf(letters: readonly { readonly code: number; readonly text: string }[]): string {
  const blocks: string[] = [];
  for (let at = 0; at < letters.length; at += mostTogether) {
    const block = letters.slice(at, at + mostTogether);
    const lines = block.map(({ code, text }) => `<${fourDigits(code)}> <${text.toUpperCase()}>\n`);
    blocks.push(`${block.length} beginbfchar\n${lines.join('')}endbfchar\n`);
  }
  return blocks.join('');
}
