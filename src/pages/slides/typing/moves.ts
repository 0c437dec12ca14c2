// Where arrow keys and their relatives lead in the text of a shape.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { nextWord, wordAround } from '#pages/shared/editor/words.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { TextLayout } from '#text/model/text-layout.ts';
import { alongLine, endOfLine, lineOf, placeOnLine, plainPlace } from '#text/places/text-places.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { besideEquation } from './equation-places.ts';
import type { TextPlace, TextRange } from './text-range.ts';

type Lines = readonly SlideTextLine[];

/** One character on or back; over the paragraph's end to the next one. */
export function characterMove(lines: Lines, { paragraph, offset }: TextPlace, by: 1 | -1): TextPlace {
  const { text } = lines[paragraph]!;
  if (by > 0 && offset < text.length) {
    const [next] = graphemeSegments(text.slice(offset, offset + 64));
    return { paragraph, offset: besideEquation(lines[paragraph]!, offset + next!.length, 1) };
  }
  if (by < 0 && offset > 0) {
    const last = graphemeSegments(text.slice(Math.max(0, offset - 64), offset)).at(-1)!;
    return { paragraph, offset: besideEquation(lines[paragraph]!, offset - last.length, -1) };
  }
  const other = paragraph + by;
  if (other < 0 || other >= lines.length) return { paragraph, offset };
  return { paragraph: other, offset: by > 0 ? 0 : lines[other]!.text.length };
}

/** The beginning of the next word, or of this one or the one before. */
export function wordMove(lines: Lines, place: TextPlace, by: 1 | -1): TextPlace {
  const { paragraph, offset } = place;
  const { text } = lines[paragraph]!;
  if (by > 0 ? offset >= text.length : offset === 0) return characterMove(lines, place, by);
  return { paragraph, offset: besideEquation(lines[paragraph]!, nextWord(text, offset, by), by) };
}

/** The word at a place, as a double click selects it. */
export function wordAt(lines: Lines, { paragraph, offset }: TextPlace): TextRange {
  const line = lines[paragraph]!;
  const { start, end } = wordAround(line.text, offset);
  return {
    anchor: { paragraph, offset: besideEquation(line, start, -1) },
    focus: { paragraph, offset: besideEquation(line, end, 1) },
  };
}

/** How far the caret stands from its column's edge, where moves up and down aim at. */
export function caretAim(layout: TextLayout, place: TextPlace, measure: TextMeasurer): number {
  const line = lineOf(layout, place);
  return line ? alongLine(line, place.offset, measure, place.atNext) - line.x : 0;
}

/** The place on the line above or below; at the first and last line the text's own end. */
export function lineMove(
  layout: TextLayout,
  place: TextPlace,
  by: 1 | -1,
  aim: number,
  measure: TextMeasurer,
): TextPlace {
  const from = lineOf(layout, place);
  const next = from && layout.lines[layout.lines.indexOf(from) + by];
  if (!next) return textEdge(layout, by > 0 ? 'end' : 'start');
  return plainPlace(placeOnLine(layout, next, next.x + aim, next.y, measure));
}

export function lineEdge(layout: TextLayout, place: TextPlace, edge: 'start' | 'end'): TextPlace {
  const placed = lineOf(layout, place);
  if (!placed) return place;
  const { line, paragraph } = placed;
  return edge === 'start' ? { paragraph, offset: line.start } : endOfLine(layout, placed);
}

function textEdge({ lines }: TextLayout, edge: 'start' | 'end'): TextPlace {
  const { paragraph, line } = (edge === 'start' ? lines[0] : lines.at(-1))!;
  return { paragraph, offset: edge === 'start' ? line.start : line.end };
}
