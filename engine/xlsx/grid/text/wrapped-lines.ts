// How many lines a text takes in a column: by the widths of single characters, so that thousands of rows can be fitted
// in a moment. Kerning only makes lines shorter, so the text always has room.
import { remembered } from '#core/lists/remembered.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/** A measurer's widths of characters, by their font. */
const advancesBy = remembered((_: TextMeasurer) => remembered((_: SceneFont) => new Map<string, number>()));

const isIdeograph = (code: number) =>
  code >= 0x3000 && (code <= 0x9fff || (code >= 0xac00 && code <= 0xff60));

/** The largest font of each line, from the first one on. */
export function wrappedLineFonts(
  runs: readonly { readonly text: string; readonly font: SceneFont }[],
  width: number,
  measure: TextMeasurer,
): readonly SceneFont[] {
  const lines: SceneFont[] = [];
  let largest = runs[0].font;
  let x = 0;
  /** Where the text since the last place for a break began, or nothing when the line has none. */
  let wordStart: number | undefined;
  const end = (next: SceneFont) => {
    lines.push(largest);
    largest = next;
    wordStart = undefined;
  };
  for (const { text, font } of runs) {
    const widths = advancesBy(measure)(font);
    if (font.size > largest.size) largest = font;
    for (const character of text) {
      if (character === '\n') {
        end(font);
        x = 0;
        continue;
      }
      let advance = widths.get(character);
      if (advance === undefined) widths.set(character, (advance = measure.measure(character, font)));
      if (character === ' ') {
        x += advance;
        wordStart = x;
        continue;
      }
      if (x + advance > width && x > 0) {
        const carried = wordStart === undefined ? 0 : x - wordStart;
        end(font);
        x = carried;
      }
      x += advance;
      if (character === '-' || isIdeograph(character.codePointAt(0)!)) wordStart = x;
    }
  }
  lines.push(largest);
  return lines;
}
