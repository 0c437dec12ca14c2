// Where the caret may stand: not within fields and other objects, and not in text that the present view leaves out.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { samePosition, type WordPosition } from '#docx/edit/document/positions.ts';
import type { SelectedPart } from '#docx/edit/document/selected-text.ts';
import { longFieldAt } from '#docx/edit/references/fields/field-ranges.ts';
import { isCovered } from '#docx/edit/tables/grid/table-grid.ts';
import { outsideObjects } from '#docx/edit/text/object-spans.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { OBJECT_CHARACTER, type RevisionMark, type WordTextRun } from '#docx/model/run.ts';
import { isHiddenParagraph } from '#docx/views/hidden-text.ts';
import { hiddenInView, removesText } from '#docx/views/markup-options.ts';
import { shownInRun } from '#docx/views/shown-in-run.ts';
import { linearText } from '#math/input/linear-text.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';

export type TextView = Pick<WordEditor, 'session' | 'options'>;

/** The place, or the nearest one in the direction of `by` at which a caret can stand. */
export function restingPlace(view: TextView, { paragraph, offset }: WordPosition, by = 0): WordPosition {
  const { document } = view.session;
  const { node } = document.paragraph(paragraph)!;
  const outside = outsideObjects(node, offset, by);
  const hidden = hiddenSpan(view, paragraph, outside, by);
  const offsetSeen = !hidden ? outside : by < 0 ? hidden.start : hidden.end;
  return outsideResult(view, { paragraph, offset: offsetSeen }, by);
}

/** While codes show, nothing is seen of what a field over several paragraphs shows otherwise. */
function outsideResult({ session, options }: TextView, place: WordPosition, by: number): WordPosition {
  const field = options.fieldCodes ? longFieldAt(session.document, place) : undefined;
  if (!field || samePosition(place, field.start)) return place;
  return by < 0 && !samePosition(place, field.end) ? field.start : field.end;
}

/** Whether the present view leaves out a whole paragraph: no caret can stand there. */
export function isLeftOut(view: TextView, paragraph: number): boolean {
  const { document } = view.session;
  const { node } = document.paragraph(paragraph)!;
  const isInTable = document.blockOf(paragraph) !== node;
  if (isInTable && document.pathOf(paragraph).some(part => isCellLeftOut(view, part))) return true;
  const model = paragraphModel(document, paragraph);
  if (!model || !(isHiddenParagraph(model) ? !view.options.hiddenText : isGone(view, model))) return false;
  const last = document
    .parentOf(paragraph)
    .children.findLast(each => typeof each !== 'string' && /^(?:p|tbl|sdt)$/.test(localName(each)));
  return last !== node;
}

/** Covered by a merge, or in a row or cell whose change the view leaves out. */
function isCellLeftOut(view: TextView, part: LosslessNode): boolean {
  const name = localName(part);
  if (name !== 'tr' && name !== 'tc') return false;
  if (name === 'tc' && isCovered(part)) return true;
  const properties = first(part, `${name}Pr`);
  const changes = properties ? elements(properties) : [];
  return changes.some(change => {
    const type = wholeChanges[localName(change)];
    const author = attribute(change, 'author') ?? '';
    return type !== undefined && leavesOut(view, { type, id: '', author });
  });
}

const wholeChanges: Readonly<Record<string, RevisionMark['type']>> = {
  ...{ ins: 'insertion', cellIns: 'insertion' },
  ...{ del: 'deletion', cellDel: 'deletion' },
};

/** Whether the view leaves out a row, a cell or the end of a paragraph that came or went: balloons don't tell of those. */
const leavesOut = ({ options: { markup } }: TextView, change: RevisionMark): boolean =>
  markup ? hiddenInView(change, { ...markup, deletionsInBalloons: false }) : removesText(change);

/** Nothing is seen of a paragraph whose text and end came or went in changes that the view leaves out. */
const isGone = (view: TextView, { markRevision, runs }: WordParagraph): boolean =>
  markRevision !== undefined &&
  leavesOut(view, markRevision) &&
  runs.every(run => run.numberingMarker || isHidden(view, run));

interface Span {
  readonly start: number;
  readonly end: number;
}

/** The same place as one sees it, with hidden text and ends of paragraphs ahead of it left behind. */
export function beyondHidden(view: TextView, place: WordPosition, by: 1 | -1): WordPosition {
  const { paragraph, offset } = place;
  const beside = hiddenSpans(view, paragraph).find(span => (by > 0 ? span.start : span.end) === offset);
  const at = beside ? { paragraph, offset: by > 0 ? beside.end : beside.start } : place;
  const { document } = view.session;
  const isEdge = at.offset === (by > 0 ? document.paragraph(paragraph)!.text.length : 0);
  if (!isEdge || !runsOn(view, by > 0 ? paragraph : paragraph - 1)) return at;
  const next = paragraph + by;
  return beyondHidden(
    view,
    { paragraph: next, offset: by > 0 ? 0 : document.paragraph(next)!.text.length },
    by,
  );
}

/** Whether a paragraph shows as one with the next, since the view leaves out the end between them. */
function runsOn(view: TextView, paragraph: number): boolean {
  const { document } = view.session;
  if (paragraph < 0 || paragraph + 1 >= document.paragraphCount) return false;
  const change = paragraphModel(document, paragraph)?.markRevision;
  return (
    change !== undefined &&
    view.options.markup !== undefined &&
    leavesOut(view, change) &&
    document.parentOf(paragraph) === document.parentOf(paragraph + 1)
  );
}

/** How far one may delete towards a place without taking hidden text along. */
export function upToHidden(view: TextView, from: WordPosition, to: WordPosition): WordPosition {
  if (from.paragraph !== to.paragraph) return to;
  const { paragraph } = to;
  const [low, high] = [Math.min(from.offset, to.offset), Math.max(from.offset, to.offset)];
  const between = hiddenSpans(view, paragraph).filter(({ start, end }) => start >= low && end <= high);
  if (between.length === 0) return to;
  return { paragraph, offset: from.offset < to.offset ? between[0]!.start : between.at(-1)!.end };
}

/** The hidden text around an offset, or the one that a caret moving that way has just entered. */
const hiddenSpan = (view: TextView, paragraph: number, offset: number, by: number): Span | undefined =>
  hiddenSpans(view, paragraph).find(({ start, end }) =>
    by < 0
      ? offset >= start && offset < end
      : by > 0
        ? offset > start && offset <= end
        : offset > start && offset < end,
  );

function hiddenSpans(view: TextView, paragraph: number): readonly Span[] {
  const spans: Span[] = [];
  for (const run of paragraphModel(view.session.document, paragraph)?.runs ?? []) {
    if (run.source.offset === undefined || run.numberingMarker || !isHidden(view, run)) continue;
    const start = run.source.offset;
    const end = start + run.text.length;
    const last = spans.at(-1);
    if (last?.end === start) spans[spans.length - 1] = { start: last.start, end };
    else spans.push({ start, end });
  }
  return spans;
}

function isHidden({ options }: TextView, { revision, hidden }: WordTextRun): boolean {
  if (hidden && !options.hiddenText) return true;
  if (!revision) return false;
  return options.markup ? hiddenInView(revision, options.markup) : removesText(revision);
}

/** What the present view shows of a part of a paragraph, without text that is only shown because it was deleted. */
export function shownText(view: TextView, part: SelectedPart): string {
  const hidden = hiddenRuns(view, part);
  // Objects that say something: an equation its formula on one line, a list its choice.
  const said = new Map(
    runsOf(view, part).flatMap(run => {
      const saysMore = run.formCheckbox || (run.text === OBJECT_CHARACTER && run.display);
      const shown = run.math ? linearText(run.math.node) : saysMore ? shownInRun(run) : undefined;
      return shown === undefined || hidden.includes(run) ? [] : [[run.source.offset ?? 0, shown]];
    }),
  );
  return pickedText(view, part, hidden, said);
}

/** The same with one sign for each object, whatever it says: so the words of a text are counted. */
export const shownLetters = (view: TextView, part: SelectedPart): string =>
  pickedText(view, part, hiddenRuns(view, part));

const runsOf = ({ session }: TextView, { paragraph }: SelectedPart): readonly WordTextRun[] =>
  paragraphModel(session.document, paragraph)?.runs ?? [];

function hiddenRuns(view: TextView, part: SelectedPart): readonly WordTextRun[] {
  const isOriginal = view.options.markup?.view === 'original';
  return runsOf(view, part).filter(
    run =>
      !run.numberingMarker &&
      (isHidden(view, run) || (!isOriginal && run.revision !== undefined && removesText(run.revision))),
  );
}

/** `said` has by their places what stands for single characters. */
function pickedText(
  { session }: TextView,
  { paragraph, from, to }: SelectedPart,
  hidden: readonly WordTextRun[],
  said: ReadonlyMap<number, string> = new Map(),
): string {
  const { text } = session.document.paragraph(paragraph)!;
  if (hidden.length === 0 && said.size === 0) return text.slice(from, to);
  const isShown = (at: number) =>
    !hidden.some(({ source: { offset = 0 }, text }) => at >= offset && at < offset + text.length);
  return Array.from({ length: to - from }, (_, at) => from + at)
    .map(at => said.get(at) ?? (isShown(at) ? text[at] : ''))
    .join('');
}

/** Whether a paragraph shows as one of its own: not where its end came or went in a change that the view leaves out. */
export function showsEnd({ session, options }: TextView, paragraph: number): boolean {
  const revision = paragraphModel(session.document, paragraph)?.markRevision;
  return !revision || removesText(revision) === (options.markup?.view === 'original');
}
