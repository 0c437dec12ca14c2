// Sets one paragraph into a column. What was set is lastSet by the paragraph's record, so that a key typed into one
// paragraph leaves all others as they are.

import type { SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import { displayRevision } from '#painting/fonts/display-families.ts';
import type { Marker, SetParagraph, TextLine, TextSpan } from '#text/model/text-layout.ts';
import { type ArrangedLine, arrangeLine } from './arrange-line.ts';
import { atomsOf } from './atoms.ts';
import { type BrokenLine, breakLines } from './break-lines.ts';
import { acrossLine } from './equation-box.ts';
import { piecesOfEquation } from './equation-lines.ts';
import { type LineMeasure, largestSize, lineMeasure, paragraphSpace } from './line-height.ts';
import { markerOf, textStartBehindMarker } from './markers.ts';
import { paragraphSpans, type SpanContext } from './paragraph-spans.ts';
import { tabStopsOf } from './tab-stops.ts';

export interface ColumnRules {
  readonly width: number;
  readonly wraps: boolean;
  readonly spacingReduction: number;
  /** Of paragraphs that state none. */
  readonly align: TextAlign;
}

const keptPerParagraph = 8;

interface Kept {
  readonly key: readonly unknown[];
  readonly set: SetParagraph;
}

const lastSet = new WeakMap<SlideTextLine, Kept[]>();

export function setParagraph(
  paragraph: SlideTextLine,
  rules: ColumnRules,
  context: SpanContext,
): SetParagraph {
  const key = keyOf(paragraph, rules, context);
  const known = lastSet.get(paragraph) ?? [];
  const found = known.find(each => each.key.every((value, index) => value === key[index]));
  if (found) return found.set;
  const set = setAnew(paragraph, rules, context);
  lastSet.set(paragraph, [{ key, set }, ...known.slice(0, keptPerParagraph - 1)]);
  return set;
}

/** All that the lines depend on beside the paragraph. */
const keyOf = (
  paragraph: SlideTextLine,
  { width, wraps, spacingReduction, align }: ColumnRules,
  context: SpanContext,
): readonly unknown[] => [
  width,
  wraps,
  spacingReduction,
  align,
  context.measure,
  context.colors,
  context.family,
  context.color,
  context.fontScale,
  context.stacked,
  displayRevision(),
  ...paragraph.runs.map(run => run.fieldType && context.fieldText?.(run)),
];

function setAnew(paragraph: SlideTextLine, rules: ColumnRules, context: SpanContext): SetParagraph {
  const { measure } = context;
  const rtl = paragraph.rtl ?? false;
  const found = paragraphSpans(paragraph, context);
  const marker = markerOf(paragraph, context);
  const waits = paragraph.text === '';
  const indent = paragraph.indentPt ?? 0;
  const margin = paragraph.marginLeftPt ?? 0;
  // A marker that would hang out of the text's area stands at its edge, and the text keeps its distance.
  const left = marker ? Math.max(margin, -indent) : margin;
  const end = rules.wraps
    ? Math.max(left + 1, rules.width - (paragraph.marginRightPt ?? 0))
    : Number.POSITIVE_INFINITY;
  const first = left + (marker ? textStartBehindMarker(indent, marker.width) : indent);
  const room = {
    first: Math.max(0, first),
    others: left,
    end,
    tabs: hangingTabs(paragraph, left, indent),
    hangs: paragraph.hangingPunctuation !== false,
    breaksWords: paragraph.latinLineBreak === true,
  };
  const side = equationSide(found);
  const numbered = side ? found.map(span => withNumberAtEnd(span, end - room.first)) : found;
  const spans = numbered.flatMap(span => piecesOfEquation(span, end - room.others));
  const arrangement = {
    align: side ?? paragraph.align ?? (rtl && rules.align === 'left' ? 'right' : rules.align),
    rtl,
    width: rules.width,
    end,
  };
  const lines = breakLines(atomsOf(spans, measure, rtl), room, measure).map((line, index): TextLine => {
    const start = index ? room.others : room.first;
    const arranged = arrangeLine(line, start, arrangement);
    // Bullets that are larger than their text reach out of its lines.
    const plain = lineMeasure(lineSize(line, spans), paragraph, { reduction: rules.spacingReduction });
    const height = withEquations(plain, line);
    const begun = textRange(line, paragraph, index);
    if (index || !marker) return { ...begun, ...arranged, ...height };
    const x = markerX(marker, { room: room.first, marker: Math.max(0, left + indent) }, arranged, rtl);
    return { ...begun, ...arranged, ...height, marker: { x, shown: marker, ...(waits && { waits }) } };
  });
  const size = largestSize(spans);
  // Text that shrinks to fit takes its gaps along, or they would end up higher than its lines.
  const space = (points: number | undefined, percent: number | undefined) =>
    paragraphSpace(points && points * context.fontScale, percent, size);
  return {
    lines,
    spaceBefore: space(paragraph.spaceBeforePt, paragraph.spaceBeforePct),
    spaceAfter: space(paragraph.spaceAfterPt, paragraph.spaceAfterPct),
    rtl,
  };
}

/** The margin of a hanging paragraph is a tab stop of its first line. */
function hangingTabs(paragraph: SlideTextLine, left: number, indent: number) {
  const stops = tabStopsOf(paragraph);
  if (indent >= 0 || left <= 0) return stops;
  return { ...stops, own: [...stops.own, { position: left, align: 'l' as const }] };
}

function lineSize({ atoms }: BrokenLine, spans: readonly TextSpan[]): number {
  const written = atoms.filter(({ atom }) => atom.kind !== 'break');
  const counted = written.length ? written : atoms;
  return largestSize(counted.length ? counted.map(({ atom }) => atom.span) : spans.slice(-1));
}

/** Equations that are higher than their line make it higher. */
function withEquations({ height, baseline }: LineMeasure, { atoms }: BrokenLine): LineMeasure {
  let [above, below] = [baseline, height - baseline];
  for (const { atom } of atoms) {
    const { shownAs } = atom.span;
    if (shownAs?.kind !== 'equation') continue;
    above = Math.max(above, shownAs.box.ascent);
    below = Math.max(below, shownAs.box.descent);
  }
  return { height: above + below, baseline: above };
}

/** Where an equation stands on a line of its own; nothing for text with other things. */
function equationSide(spans: readonly TextSpan[]): 'left' | 'center' | 'right' | undefined {
  const isAlone = spans.every(({ text, shownAs }) =>
    shownAs?.kind === 'equation' ? shownAs.box.isDisplay : text.trim() === '',
  );
  const equation = spans.find(({ shownAs }) => shownAs?.kind === 'equation')?.shownAs;
  return isAlone && equation?.kind === 'equation' ? equation.box.align : undefined;
}

function withNumberAtEnd(span: TextSpan, width: number): TextSpan {
  const { shownAs } = span;
  if (shownAs?.kind !== 'equation' || !Number.isFinite(width)) return span;
  return { ...span, shownAs: { ...shownAs, box: acrossLine(shownAs.box, width) } };
}

/** An empty line stands behind all text that there is; lines without atoms get their place from their neighbors. */
const textRange = ({ atoms }: BrokenLine, paragraph: SlideTextLine, index: number) => {
  const from = atoms[0]?.atom.start ?? (index ? paragraph.text.length : 0);
  return { start: from, end: atoms.at(-1)?.atom.end ?? from };
};

/** In front of the text, at the distance that the indents give; it moves with a line that is centered. */
function markerX(
  marker: Marker,
  from: { readonly room: number; readonly marker: number },
  line: ArrangedLine,
  rtl: boolean,
): number {
  const distance = Math.max(marker.width, from.room - from.marker);
  return rtl ? line.x + line.width + distance - marker.width : line.x - distance;
}
