// Which lines of a body are shown when its text is higher than its room.

import type { PlacedLine, TextLayout } from '#text/model/text-layout.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const ellipsis = '…';

/** All lines, unless the body hides those that don't fit; the last shown one then tells that the text goes on. */
export function shownLines(layout: TextLayout, measure: TextMeasurer): readonly PlacedLine[] {
  const { lines, height, overflow } = layout;
  if (overflow !== 'ellipsis') return lines;
  const fits = ({ y, line }: PlacedLine) => y >= -0.01 && y + line.height <= height + 0.01;
  const shown = lines.filter((line, index) => index === 0 || fits(line));
  const hasMore = lines.some(line => !shown.includes(line) && line.line.width > 0);
  if (!hasMore) return shown;
  return [...shown.slice(0, -1), withEllipsis(shown.at(-1)!, layout.width, measure)];
}

function withEllipsis(placed: PlacedLine, width: number, measure: TextMeasurer): PlacedLine {
  const { line } = placed;
  const last = line.pieces.findLast(piece => piece.text.trim() !== '');
  if (!last) return placed;
  const { font } = last.span;
  const room = width - last.x - measure.measure(ellipsis, font);
  let text = last.text.trimEnd();
  while (text !== '' && measure.measure(text, font) > room) text = text.slice(0, -1);
  const continued = { ...last, text: text + ellipsis, width: measure.measure(text + ellipsis, font) };
  const pieces = line.pieces.filter(piece => piece.x < last.x || piece === last);
  return { ...placed, line: { ...line, pieces: pieces.map(piece => (piece === last ? continued : piece)) } };
}
