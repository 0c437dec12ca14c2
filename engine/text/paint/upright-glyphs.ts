// Characters that stand upright in lines that run down the page.
import { mapPoint } from '#painting/scene/affine.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { hasUprightLetters, standsInCorner, turnsWithLine } from '#painting/text/vertical-letters.ts';
import type { LinePiece, PlacedLine } from '#text/model/text-layout.ts';
import { widthOf } from '#text/paragraphs/atoms.ts';
import type { Matrix, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/**
 * One such letter is enough to send the whole piece through `uprightGlyphs`, which then decides
 * for each character whether it turns.
 */
export const standsUpright = ({ text, span }: LinePiece): boolean =>
  span.shownAs?.kind === 'stacked' || hasUprightLetters(text);

/** The piece character by character, each in the middle of its line. */
export function uprightGlyphs(
  piece: LinePiece,
  { line, x, y }: PlacedLine,
  plane: Matrix,
  measure: TextMeasurer,
): TextPrimitive[] {
  const { span } = piece;
  const font = piece.font ?? span.font;
  const isStacked = span.shownAs?.kind === 'stacked';
  // In a plane turned by 90 degrees, characters that turn with the line keep 90 and the others get
  // 90 - 90 = 0.
  const rotation = (Math.atan2(plane[1], plane[0]) * 180) / Math.PI;
  const middle = y + line.height / 2;
  const glyphs: TextPrimitive[] = [];
  let at = x + piece.x;
  for (const text of graphemeSegments(piece.text)) {
    // Widths are measured in the span's font, so the spacing that a spread line adds comes on top:
    // 12 wide with 3 more gives 15.
    const advance = widthOf(text, span, measure) + (font.letterSpacing ?? 0) - (span.font.letterSpacing ?? 0);
    const turns = !isStacked && turnsWithLine(text);
    if (text.trim() !== '') {
      const width = turns ? advance : measure.measure(text, font);
      // The middle of the character's cell, led through the plane. The glyph is then drawn around
      // that point, so `paintLayout` must not move it again.
      const [centerX, centerY] = mapPoint(plane, at + advance / 2, middle);
      const away = !isStacked && standsInCorner(text) ? font.size * 0.55 : 0;
      glyphs.push({
        kind: 'text',
        x: -width / 2 + away,
        y: font.size * 0.37 - away,
        text,
        font,
        layoutWidth: width,
        transform: { x: centerX, y: centerY, rotation: turns ? rotation : rotation - 90 },
      });
    }
    // Blanks draw nothing but still take their room.
    at += advance;
  }
  return glyphs;
}
