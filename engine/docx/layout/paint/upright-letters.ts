// East Asian letters in lines that run down the page: each stands upright in the middle of its line.
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { hasUprightLetters, standsInCorner, turnsWithLine } from '#painting/text/vertical-letters.ts';
import type { Primitive, TextPrimitive } from '#types/scene.ts';

/** From the baseline to the middle of a letter's square, as a share of the font's size. */
const middle = 0.37;

/** Takes the place of a text in a plane that is turned by a quarter: Latin words lie along the line as before. */
export function withUprightLetters(primitive: Primitive, measure: WordMeasurer): readonly Primitive[] {
  if (primitive.kind !== 'text' || primitive.transform || !hasUprightLetters(primitive.text))
    return [primitive];
  const { text, font, layoutWidth, fieldShade, ...place } = primitive;
  const letters = graphemeSegments(text);
  const widths = letters.map(letter => measure.measure(letter, font));
  const own = widths.reduce((sum, width) => sum + width, 0);
  const stretch = layoutWidth && own > 0 ? layoutWidth / own : 1;
  const { underline, strike, ...plain } = font;
  const painted: TextPrimitive[] = [];
  // What lies along the line, such as an underline, goes with blanks; upright letters would each have it below them.
  if (underline || strike || fieldShade) painted.push({ ...primitive, text: ' '.repeat(letters.length) });
  let x = place.x;
  for (const [at, letter] of letters.entries()) {
    const advance = widths[at]! * stretch;
    if (turnsWithLine(letter)) painted.push({ ...place, x, text: letter, font: plain, layoutWidth: advance });
    else {
      const away = standsInCorner(letter) ? font.size * 0.55 : 0;
      painted.push({
        ...place,
        x: -widths[at]! / 2 + away,
        y: font.size * middle - away,
        text: letter,
        font: plain,
        layoutWidth: widths[at]!,
        transform: { x: x + advance / 2, y: place.y - font.size * middle, rotation: -90 },
      });
    }
    x += advance;
  }
  return painted;
}
