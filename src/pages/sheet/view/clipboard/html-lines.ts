// Text of other programs without any table: the cells that it fills, with the words that somebody made bold, red or a link.
import { relativeLuminance } from '#drawing/colors/luminance.ts';
import type { PlacedCell } from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { linesOfHtml } from './html-table.ts';

/** `cells` are those of the text beside the HTML; nothing where the HTML says no more than these, or something else. */
export function formattedLines(
  html: string,
  cells: readonly PlacedCell[],
): readonly PlacedCell[] | undefined {
  if (cells.some(({ column }) => column > 0)) return undefined;
  const written = cells.filter(({ text }) => seenText(text) !== '');
  const lines = linesOfHtml(html);
  const isSame =
    written.length === lines.length &&
    written.every(({ text }, at) => seenText(text) === seenText(lines[at]!.text));
  if (!isSame) return undefined;
  const looks = new Map(written.map((cell, at) => [cell, chosenLook(lines[at]!)]));
  if ([...looks.values()].every(look => Object.keys(look).length === 0)) return undefined;
  return cells.map(cell => ({ ...cell, ...looks.get(cell) }));
}

const seenText = (text: string) => text.replace(/\s+/g, ' ').trim();

type Font = NonNullable<StylePatch['font']>;

/** Sizes and fills are those of the page; cells have their own. */
function chosenLook({ look, letters, link }: PlacedCell): Partial<PlacedCell> {
  const font = chosenFont(look?.font);
  const parts = letters?.map(({ text, font }) => ({ text, font: chosenFont(font) }));
  const isMixed = new Set(parts?.map(({ font }) => JSON.stringify(font))).size > 1;
  return {
    ...(Object.keys(font).length > 0 && { look: { font } }),
    ...(isMixed && parts && { letters: parts }),
    ...(link && { link }),
  };
}

function chosenFont({ size: _, color, ...font }: Font = {}): Font {
  return { ...font, ...(typeof color === 'string' && isChosen(color) && { color }) };
}

/** Pages are written in grays, and dark ones in light colors, which nobody could read on a cell. */
function isChosen(color: string): boolean {
  const channels = [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16));
  return Math.max(...channels) - Math.min(...channels) > 48 && relativeLuminance(color) < 0.6;
}
