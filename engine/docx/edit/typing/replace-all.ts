// Replaces many places in one step, as a search does.
import { walkShared } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { commentsWithin } from '#docx/edit/comments/deleted-comments.ts';
import type { NodePosition, OrderedSelection } from '#docx/edit/document/positions.ts';
import { chosenAt, fillText } from '#docx/edit/forms/fill-text.ts';
import { isNoteMark } from '#docx/edit/records/record-place.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { linesOf, replaceRange } from '#docx/edit/text/replace-range.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { asTyped, typesetLike } from '#types/typed-signs.ts';
import { KeptSelection } from './kept-selection.ts';
import { clearControl, clearedControl, showPrompt } from './placeholders.ts';
import { replaceWith } from './replace-selection.ts';

export interface TextMatch {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
}

/** Whether some of a stretch was deleted while changes were tracked: it is still there, but nothing to be changed. */
export function isDeletedText(
  paragraph: LosslessNode,
  { start, end }: Pick<TextMatch, 'start' | 'end'>,
): boolean {
  const isTracked = ['del', 'moveFrom'].some(name => walkShared(paragraph, name).length > 0);
  return (
    isTracked &&
    positioned(flattenInline(paragraph)).some(
      item =>
        item.start < end &&
        start < item.end &&
        item.wrappers.some(each => anyLocalName(each, ['del', 'moveFrom'])),
    )
  );
}

/**
 * Whether a match neither begins nor ends within a reference or another object, which can only be replaced as a whole,
 * and is neither deleted nor what somebody chose from a list.
 */
export function isReplaceable(
  paragraph: LosslessNode,
  { start, end }: Pick<TextMatch, 'start' | 'end'>,
): boolean {
  const cuts = (at: number, item: { readonly start: number; readonly end: number }) =>
    at > item.start && at < item.end;
  return (
    !positioned(flattenInline(paragraph)).some(
      item => item.atomic && (cuts(start, item) || cuts(end, item)),
    ) &&
    !chosenAt(paragraph, start, end) &&
    !isDeletedText(paragraph, { start, end })
  );
}

/** `matches` are in document order and don't overlap. */
export const replaceAll = (matches: readonly TextMatch[], text = ''): WordCommand =>
  replacePlaces(
    matches.map(({ paragraph, start, end }) => ({
      start: { paragraph, offset: start },
      end: { paragraph, offset: end },
      text,
    })),
  );

/**
 * Replaces a text wherever it stands in the selection, as long as it isn't part of an object. Where it only stands with
 * other quotation marks, dashes or blanks, those are meant. Fails where there is none.
 */
export const replaceText =
  (find: string, text: string): WordCommand =>
  edit => {
    const exact = matchesIn(edit, find, own => own);
    const matches = exact.length > 0 ? exact : matchesIn(edit, asTyped(find), asTyped);
    if (matches.length === 0 && isNoteMark(find))
      throw new Error(`To take a note out, empty its mark: set_text with “within” "${find}" and “text” "".`);
    if (matches.length === 0) throw new UserFacingError(tr('“{find}” isn’t there.', { find }));
    if (exact.length > 0) return replaceAll(exact, text)(edit);
    return replacePlaces(
      matches.map(({ paragraph, start, end }) => ({
        start: { paragraph, offset: start },
        end: { paragraph, offset: end },
        text: typesetLike(text, edit.document.paragraph(paragraph)!.text.slice(start, end)),
      })),
    )(edit);
  };

function matchesIn(edit: WordEdit, find: string, read: (text: string) => string): readonly TextMatch[] {
  const { start, end } = edit.range;
  const matches: TextMatch[] = [];
  for (let paragraph = start.paragraph; paragraph <= end.paragraph; paragraph++) {
    const own = edit.document.paragraph(paragraph)!;
    const text = read(own.text);
    const from = paragraph === start.paragraph ? start.offset : 0;
    const to = paragraph === end.paragraph ? end.offset : text.length;
    for (let at = text.indexOf(find, from); at >= 0 && at + find.length <= to; ) {
      const match = { paragraph, start: at, end: at + find.length };
      if (isReplaceable(own.node, match)) matches.push(match);
      at = text.indexOf(find, match.end);
    }
  }
  return matches;
}

export interface ReplacedPlace extends OrderedSelection {
  /** U+000A begins another paragraph. */
  readonly text: string;
  /** The text consists of these two and what stands there: that stays as it is, with its looks and objects. */
  readonly around?: Surroundings | undefined;
}

type Surroundings = readonly [before: string, behind: string];

/** As `replaceAll`, for places that may reach over neighboring paragraphs. The selection stays at its text. */
export const replacePlaces =
  (places: readonly ReplacedPlace[]): WordCommand =>
  edit => {
    if (places.length === 0) return undefined;
    const kept = new KeptSelection(edit);
    const written = new Map<number, LosslessNode>();
    // From the last one on: what stands before a place keeps its offsets.
    for (const place of places.toReversed()) {
      const { start, end } = place;
      const nodes = edit.document.paragraphs
        .slice(start.paragraph, end.paragraph + 1)
        .map(({ node }, at) => written.get(start.paragraph + at) ?? edit.current(node));
      const follow = kept.replacing(place, nodes);
      const now = replaced(edit, place, nodes, written.get(start.paragraph));
      written.set(start.paragraph, now[0]!);
      follow(now);
    }
    return kept.selection;
  };

/** Answers the paragraphs that stand in place of the given ones now. */
function replaced(
  edit: WordEdit,
  { start, end, text, around }: ReplacedPlace,
  nodes: readonly LosslessNode[],
  written: LosslessNode | undefined,
): readonly LosslessNode[] {
  const filled = withinField(edit, { start, end }, text, written);
  if (filled) return [filled];
  if (around) {
    const { first, caret } = putAround(edit, { start, end }, around, nodes);
    return [first, caret.paragraph];
  }
  const track = edit.track && { track: edit.track };
  const holder = edit.holder(start.paragraph);
  const goneComments =
    text === '' && !edit.track ? commentsWithin(edit.document, { start, end }, false) : undefined;
  const keepsComments = text !== '';
  const options = { ...track, staysInserted: true, keepsComments, ...(goneComments && { goneComments }) };
  return replaceRange(edit, holder, nodes, start.offset, end.offset, text, options).paragraphs;
}

/** Replaces one place, and leaves the caret behind its text. */
export const replacePlace =
  (place: OrderedSelection, text: string, around?: Surroundings): WordCommand =>
  edit => {
    const filled = fillText(edit, place, text) ?? (text === '' ? clearControl(edit, place) : undefined);
    if (filled) return filled;
    const options = { staysInserted: true, keepsComments: true };
    if (!around) return { anchor: replaceWith(edit, place, linesOf(text), options).caret };
    const nodes = edit.document.paragraphs
      .slice(place.start.paragraph, place.end.paragraph + 1)
      .map(({ node }) => edit.current(node));
    return { anchor: putAround(edit, place, around, nodes).caret };
  };

/** Answers the paragraph in which the place begins now, and where the text behind it ends. */
function putAround(
  edit: WordEdit,
  { start, end }: OrderedSelection,
  [before, behind]: Surroundings,
  nodes: readonly LosslessNode[],
): { readonly first: LosslessNode; readonly caret: NodePosition } {
  const track = edit.track && { track: edit.track };
  const put = ({ paragraph, offset }: NodePosition, text: string, after: boolean) =>
    text === ''
      ? { paragraphs: [paragraph], caret: { paragraph, offset } }
      : replaceRange(edit, edit.holder(start.paragraph), [paragraph], offset, offset, text, {
          ...track,
          after,
        });
  const lead = put({ paragraph: nodes[0]!, offset: start.offset }, before, true);
  const { paragraph, offset } = lead.caret;
  const foot =
    nodes.length === 1
      ? { paragraph, offset: offset + end.offset - start.offset }
      : { paragraph: nodes.at(-1)!, offset: end.offset };
  const { paragraphs, caret } = put(foot, behind, false);
  const isWrittenTwice = lead.paragraphs[0] === foot.paragraph;
  return { first: (isWrittenTwice ? paragraphs : lead.paragraphs)[0]!, caret };
}

/** A field or control that holds just this text stays, with the new one or its prompt: answers the paragraph then. */
function withinField(
  edit: WordEdit,
  place: OrderedSelection,
  text: string,
  written: LosslessNode | undefined,
): LosslessNode | undefined {
  if (fillText(edit, place, text, {}, written)) return written ?? edit.paragraph(place.start.paragraph);
  const isEmptied = text === '' && !edit.track && place.start.paragraph === place.end.paragraph;
  const { paragraph, offset } = place.start;
  const current = written ?? edit.document.paragraph(paragraph)!.node;
  if (!isEmptied || !clearedControl(current, offset, place.end.offset)) return undefined;
  const own = written ?? edit.paragraph(paragraph);
  showPrompt(edit, clearedControl(own, offset, place.end.offset)!);
  return own;
}
