// Typing, deleting and replacing text, over the paragraphs of one parent; tracked, if the reviewer asks for it.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import { deletedContent } from './deleted-content.ts';
import { isFloating } from './floating-items.ts';
import { halfOf } from './half-fields.ts';
import {
  flattenInline,
  type InlineItem,
  type PlacedItem,
  paragraphText,
  positioned,
} from './inline-items.ts';
import { joinItems } from './join-runs.ts';
import { insertedWrappers, layOutIds, revisionElement } from './mark-revisions.ts';
import { carryLook, type NewParagraph, ParagraphWriter, rememberSettings } from './paragraph-marks.ts';
import { splitItems } from './rebuild-inline.ts';
import type { RevisionContext, TrackingStamp } from './revision-context.ts';
import { directRun, isRightToLeftRun, partsByDirection } from './text-directions.ts';
import { containersBetween, containersOfBoth, controlAround, sourceRun, typedRun } from './typed-format.ts';

export interface ReplaceOptions {
  readonly track?: TrackingStamp;
  /** Typed text looks like the character behind the caret. */
  readonly after?: boolean;
  /** Changes the typed runs: the look that the person chose before typing. */
  readonly format?: (run: LosslessNode) => void;
  /** The ids of comments that go with the replaced text. */
  readonly goneComments?: ReadonlySet<string>;
  /** What stands before the caret was typed just now: a comment on it goes on with it. */
  readonly goesOn?: boolean;
  /** The lines come behind the whole paragraph, also behind a field without text that stands at its beginning. */
  readonly isBehind?: boolean;
  /** The text comes behind a control that ends at the caret, instead of into it. */
  readonly leavesControl?: boolean;
  /** The text comes into a control that begins at the caret, instead of before it. */
  readonly entersControl?: boolean;
  /** Floating objects go, too, wherever in the paragraphs they hang. */
  readonly takesObjects?: boolean;
}

/** Something to be put in: text in the look of its surroundings, and runs, links and marks as they are. */
export interface InsertedLine {
  readonly content: readonly (string | LosslessNode)[];
  /** Where a further line follows: whose properties the paragraph has. Without it, it is set like the text around. */
  readonly paragraph?: LosslessNode;
}

export interface ReplacedText {
  /** They stand in the parent in place of the given ones. */
  readonly paragraphs: readonly LosslessNode[];
  /** The runs made for text. */
  readonly typed: readonly LosslessNode[];
  /** Behind what was put in. */
  readonly caret: { readonly paragraph: LosslessNode; readonly offset: number };
}

/** A paragraph's end within the replaced range. */
interface Break {
  readonly break: true;
  readonly paragraph: LosslessNode;
  readonly fresh?: boolean;
  readonly revision?: 'ins' | 'del';
}

type Piece = InlineItem | Break;
const isBreak = (piece: Piece): piece is Break => 'break' in piece;

/** A text of which U+000A begins a new paragraph. */
export const linesOf = (text: string): readonly InsertedLine[] =>
  text.split('\n').map(line => ({ content: line === '' ? [] : [line] }));

/** All that a paragraph holds, as a line to be put in. */
export const lineOf = (paragraph: LosslessNode): InsertedLine => ({
  content: elements(paragraph).filter(each => !hasLocalName(each, 'pPr')),
  paragraph,
});

/**
 * Replaces what stands from an offset of the first paragraph to an offset of the last one by text, in which U+000A
 * begins a new paragraph and U+000B a new line. Fails where an offset lies inside an object.
 */
export function replaceRange(
  context: RevisionContext,
  parent: LosslessNode,
  paragraphs: readonly LosslessNode[],
  lo: number,
  hi: number,
  text: string,
  options: ReplaceOptions = {},
): ReplacedText {
  return replaceContent(context, parent, paragraphs, lo, hi, linesOf(text), options);
}

/** As `replaceRange`, with a paragraph's end between the lines. */
export function replaceContent(
  context: RevisionContext,
  parent: LosslessNode,
  paragraphs: readonly LosslessNode[],
  lo: number,
  hi: number,
  lines: readonly InsertedLine[],
  {
    track,
    after = false,
    format,
    goneComments,
    goesOn = false,
    isBehind = false,
    leavesControl = false,
    entersControl = false,
    takesObjects = false,
  }: ReplaceOptions = {},
): ReplacedText {
  const allocated: string[] = [];
  const nextId = () => {
    const id = context.nextId();
    allocated.push(id);
    return id;
  };
  const { prefix, newParaId } = context;
  const own: RevisionContext = { prefix, nextId, newParaId };
  const isLines = lines.length > 1;
  const text = lines[0]!.content.find(each => typeof each === 'string') ?? '';
  const pieces = cutPieces(own, paragraphs, lo, hi, { isLines, goesOn, isBehind, text });
  const isRetyped = !isLines && lines[0]!.content.length > 0;
  const keepsMarks = isRetyped || track !== undefined;
  const cut = withoutComments(keepsMarks ? pieces : withoutBookmarks(pieces, lo, hi), goneComments);
  const { before, removed, rest: behind } = joinedLinks(takesObjects ? withoutObjects(own, cut, track) : cut);
  const opening = paragraphs[0]!;
  const kept = track ? deletedPieces(own, removed, track, [before.at(-1), behind[0]]) : keptMarkers(removed);
  const { left, rest } = withoutEmptyFields(kept, behind);
  const lead = [...before, ...left];

  const beforeCaret = lead.findLast(piece => !isBreak(piece) && !piece.marker) as PlacedItem | undefined;
  const afterCaret = rest.find(piece => !piece.marker) as PlacedItem | undefined;
  const between = leavesControl
    ? containersOfBoth(beforeCaret, afterCaret)
    : containersBetween(beforeCaret, afterCaret, entersControl);
  const control = removed.some(isBreak)
    ? []
    : controlAround((removed as readonly InlineItem[]).filter(({ text }) => text !== ''));
  const containers = control.every((each, at) => each === between[at]) ? between : control;
  const placed = positioned(flattenInline(opening));
  const source = sourceRun(placed, lo, paragraphs.length === 1 ? hi : lo + 1, after, containers);
  const insertion = track && (ownChange(beforeCaret, 'ins', track) ?? revisionElement(own, 'ins', track));
  const typed: LosslessNode[] = [];
  const isToLeft = isRightToLeftRun(source?.node);
  const write = (text: string) =>
    partsByDirection(text, isToLeft).map(part => {
      const run = typedRun(source, opening, containers, part, prefix);
      format?.(run);
      directRun(run, part, prefix);
      typed.push(run);
      return { node: run, text: part };
    });
  const contents = lines.map(({ content }) => insertedItems(content, containers, insertion, write));
  const keepsLook = before.some(piece => !isBreak(piece) && piece.text !== '');
  const inserted = lines.flatMap(({ paragraph = opening }, index): readonly Piece[] => {
    const mark = index === 0 && keepsLook ? opening : paragraph;
    const end: Break = { break: true, paragraph: mark, fresh: true, ...(track && { revision: 'ins' }) };
    return index < lines.length - 1 ? [...contents[index]!, end] : contents[index]!;
  });

  const joined = joinAround(lead, inserted, rest, prefix);
  // Whoever puts in paragraphs leaves the text behind them as it was set.
  const last = lastMark(before, removed, rest, paragraphs, track !== undefined || isLines);
  const writer = new ParagraphWriter(own, track);
  const written = paragraphsOf(joined.all, last).map(each => writer.write(each));
  if (lines.length === 2) carryLooks(written, joined.caretParagraph, prefix);
  const earlier = track && removed.some(isBreak) ? deletedFrom(left, paragraphs, isLines) : undefined;
  if (track && earlier) rememberSettings(own, written[lead.filter(isBreak).length]!, earlier, track);
  layOutIds(written, allocated);
  putInPlaceOf(parent, paragraphs, written);
  return {
    paragraphs: written,
    typed,
    caret: { paragraph: written[joined.caretParagraph]!, offset: joined.caretOffset },
  };
}

/** The paragraph whose deleted text now stands before the mark of another one; nothing where it has kept its own. */
function deletedFrom(
  left: readonly Piece[],
  paragraphs: readonly LosslessNode[],
  isLines: boolean,
): LosslessNode | undefined {
  const at = left.findLastIndex(isBreak);
  if (!hasText(left.slice(at + 1))) return undefined;
  const above = left[at] as Break | undefined;
  const source = paragraphs[above ? paragraphs.indexOf(above.paragraph) + 1 : 0];
  return isLines || source !== paragraphs.at(-1) ? source : undefined;
}

/** A line's text and runs, in the links and controls around them; `write` makes the runs of a text. */
const insertedItems = (
  content: InsertedLine['content'],
  containers: readonly LosslessNode[],
  insertion: LosslessNode | undefined,
  write: (text: string) => readonly Pick<InlineItem, 'node' | 'text'>[],
): readonly InlineItem[] =>
  content.flatMap(each => {
    if (typeof each !== 'string') {
      const items = flattenInline({ name: '', open: '', close: '', children: [each] });
      // A link that has lost its text is none.
      return items
        .filter(({ node }) => !hasLocalName(node, 'hyperlink'))
        .map(item => withWrappers(item, containers, insertion));
    }
    const wrappers = insertion ? [...containers, insertion] : containers;
    return write(each.replaceAll('\v', '\n')).map(item => ({ ...item, wrappers }));
  });

/** Marks of ranges, and blanks of a file that was set out for reading, may stand between paragraphs. */
function putInPlaceOf(
  parent: LosslessNode,
  paragraphs: readonly LosslessNode[],
  written: readonly LosslessNode[],
): void {
  const { children } = parent;
  if (written.length === paragraphs.length) {
    for (const [at, old] of paragraphs.entries()) children[children.indexOf(old)] = written[at]!;
    return;
  }
  const from = children.indexOf(paragraphs[0]!);
  const between = children
    .slice(from, children.indexOf(paragraphs.at(-1)!) + 1)
    .filter(each => !paragraphs.includes(each as LosslessNode));
  const isStart = (each: LosslessNode | string) => typeof each !== 'string' && /Start$/.test(each.name);
  const starts = between.filter(isStart);
  const rest = between.filter(each => !isStart(each));
  children.splice(from, between.length + paragraphs.length, ...starts, ...written, ...rest);
}

/** A link within another isn't one. */
function withWrappers(
  item: InlineItem,
  containers: readonly LosslessNode[],
  insertion: LosslessNode | undefined,
): InlineItem {
  const isLinked = containers.some(each => hasLocalName(each, 'hyperlink'));
  const own = item.wrappers.filter(each => !isLinked || !hasLocalName(each, 'hyperlink'));
  const wrappers = insertion ? insertedWrappers(own, insertion) : own;
  const parts = item.parts?.map(part => withWrappers(part, containers, insertion));
  return { ...item, wrappers: [...containers, ...wrappers], ...(parts && { parts }) };
}

interface CutPieces {
  readonly before: readonly Piece[];
  readonly removed: readonly Piece[];
  readonly rest: readonly InlineItem[];
}

function withoutComments(cut: CutPieces, gone: ReadonlySet<string> | undefined): CutPieces {
  if (!gone || gone.size === 0) return cut;
  const stays = (piece: Piece) => isBreak(piece) || !gone.has(commentMark(piece.node)?.id ?? '');
  const { before, removed, rest } = cut;
  return { before: before.filter(stays), removed: removed.filter(stays), rest: rest.filter(stays) };
}

/** Tracked, floating objects beside the deleted text are marked as well. */
function withoutObjects(
  context: RevisionContext,
  { before, removed, rest }: CutPieces,
  track: TrackingStamp | undefined,
): CutPieces {
  const left = <Item extends Piece>(pieces: readonly Item[]): readonly Item[] =>
    pieces.flatMap(piece => {
      if (isBreak(piece) || !isFloating(piece)) return [piece];
      return track ? (deletedItem(context, piece, track) as readonly Item[]) : [];
    });
  return { before: left(before), removed: track ? removed : left(removed), rest: left(rest) };
}

/** An item as a tracked deletion leaves it: nothing of what the same reviewer had put in. */
export function deletedItem(
  context: RevisionContext,
  item: InlineItem,
  track: TrackingStamp,
): readonly InlineItem[] {
  const around = item.wrappers.filter(each => anyLocalName(each, ['ins', 'del', 'moveFrom', 'moveTo']));
  if (around.some(each => anyLocalName(each, ['del', 'moveFrom']))) return [item];
  if (around.some(each => attribute(each, 'author') === track.author)) return [];
  const wrappers = [...item.wrappers, revisionElement(context, 'del', track)];
  return [{ ...item, node: deletedContent(item.node, context.prefix), wrappers }];
}

/** Of a link that was cut by a paragraph's end, both pieces are one again where that end goes. */
function joinedLinks({ before, removed, rest }: CutPieces): CutPieces {
  const linkOf = (piece: Piece | undefined) =>
    piece && !isBreak(piece) ? piece.wrappers.find(each => hasLocalName(each, 'hyperlink')) : undefined;
  const [link, next] = [linkOf(before.findLast(isText)), linkOf(rest.find(isText))];
  const isCut = removed.some(isBreak) && link && next && link !== next && link.open === next.open;
  if (!isCut) return { before, removed, rest };
  const inLink = <Item extends InlineItem>(item: Item): Item => ({
    ...item,
    wrappers: item.wrappers.map(each => (each === next ? link : each)),
    ...(item.parts && { parts: item.parts.map(inLink) }),
  });
  return { before, removed, rest: rest.map(inLink) };
}

const isText = (piece: Piece) => isBreak(piece) || piece.text !== '';

/** A bookmark goes with its text where the end of its paragraph goes, too: it would mean the next one from then on. */
function withoutBookmarks({ before, removed, rest }: CutPieces, lo: number, hi: number): CutPieces {
  if (!removed.some(isBreak)) return { before, removed, rest };
  const idsOf = (pieces: readonly Piece[], name: string, at?: number) =>
    new Set(
      pieces.flatMap(piece => {
        const isMeant = !isBreak(piece) && hasLocalName(piece.node, name);
        return isMeant && (at === undefined || (piece as PlacedItem).start === at)
          ? [attribute(piece.node, 'id')]
          : [];
      }),
    );
  const starts = idsOf(removed, 'bookmarkStart').union(idsOf(before, 'bookmarkStart', lo));
  const ends = idsOf(removed, 'bookmarkEnd').union(idsOf(rest, 'bookmarkEnd', hi));
  // Of two paragraphs that run together, an empty one is gone with all that it was called.
  const empty = [before, rest].filter(pieces => !hasText(pieces));
  const own = empty.length === 1 ? idsOf(empty[0]!, 'bookmarkStart') : new Set();
  const gone = starts.intersection(ends).union(own.intersection(idsOf(empty[0] ?? [], 'bookmarkEnd')));
  const stays = (piece: Piece) =>
    isBreak(piece) ||
    !/bookmark(?:Start|End)$/.test(piece.node.name) ||
    !gone.has(attribute(piece.node, 'id'));
  return { before: before.filter(stays), removed: removed.filter(stays), rest: rest.filter(stays) };
}

interface CutOptions extends Required<Pick<ReplaceOptions, 'goesOn' | 'isBehind'>> {
  /** Whole paragraphs are put in. */
  readonly isLines: boolean;
  readonly text: string;
}

function cutPieces(
  { prefix, nextId }: RevisionContext,
  paragraphs: readonly LosslessNode[],
  lo: number,
  hi: number,
  options: CutOptions,
): CutPieces {
  const last = paragraphs.length - 1;
  const before: Piece[] = [];
  const removed: Piece[] = [];
  const rest: InlineItem[] = [];
  for (const [index, paragraph] of paragraphs.entries()) {
    const from = index === 0 ? lo : 0;
    const to = index === last ? hi : Number.POSITIVE_INFINITY;
    const items = positioned(splitItems(flattenInline(paragraph), [from, to], prefix, nextId));
    const isUntouched = index === last && index > 0 && to === 0;
    const caret = from === to && !isUntouched ? caretIndex(items, from, options) : undefined;
    const ended = isUntouched ? items.findIndex(item => !endsBefore(item)) : 0;
    const takesText = items.some(item => item.text !== '' && item.end > from && item.start < to);
    for (const [at, item] of items.entries()) {
      if (isUntouched) (at < ended || ended < 0 ? removed : rest).push(item);
      else if (caret !== undefined) (at < caret ? before : rest).push(item);
      else if (index === 0 && item.end <= from && (item.start < from || !takesText || staysBefore(item)))
        before.push(item);
      else if (index === last && item.start >= to) rest.push(item);
      else removed.push(item);
    }
    if (index < last) removed.push({ break: true, paragraph });
  }
  return { before, removed, rest };
}

/** Whether a range of the text above ends at the very beginning of the paragraph. */
const endsBefore = ({ node, end }: PlacedItem): boolean =>
  end === 0 && /(?:bookmark|commentRange)End$/.test(node.name);

/**
 * The first item behind what is put in. Of the marks at the caret, those that hold no text yet stay behind it, and
 * bookmarks and fields that begin there, such as a table of contents, stay with their text when paragraphs come before it.
 */
function caretIndex(items: readonly PlacedItem[], at: number, options: CutOptions): number {
  const next = items.findIndex(item => item.start >= at);
  if (next < 0) return items.length;
  const before = items.findLast(item => item.end <= at && item.text !== '')?.text ?? '';
  const isInWord = /[\p{L}\p{M}]$/u.test(before) && /^\p{L}/u.test(options.text);
  for (let index = next; index < items.length; index++) {
    const item = items[index]!;
    if (!item.marker || item.start > at || opensBehind(item, items, at, options)) return index;
    if (options.goesOn && hasLocalName(item.node, 'commentRangeEnd')) return index;
    if (isInWord && isUnseenField(item)) return index;
    if (!options.isLines && endsReferredText(item, items)) return index;
  }
  return items.length;
}

/** Whether a reference means all words up to the paragraph's end, as those of a heading: it goes on with them. */
function endsReferredText(item: PlacedItem, items: readonly PlacedItem[]): boolean {
  if (!hasLocalName(item.node, 'bookmarkEnd') || item.end < items.at(-1)!.end) return false;
  const id = attribute(item.node, 'id');
  const begins = items.find(
    ({ node }) => hasLocalName(node, 'bookmarkStart') && attribute(node, 'id') === id,
  );
  const last = items.findLast(({ text }) => text !== '');
  // The number of a caption that has no words yet stays by itself.
  return begins?.start === 0 && last?.atomic !== true && !!attribute(begins.node, 'name')?.startsWith('_Ref');
}

function opensBehind(
  item: PlacedItem,
  items: readonly PlacedItem[],
  at: number,
  { isLines, isBehind }: CutOptions,
): boolean {
  // Whoever types at the end of a range that everybody may edit stays within it.
  const names = ['commentRangeStart', 'moveFromRangeStart', 'moveToRangeStart', 'permEnd'];
  if (anyLocalName(item.node, names)) return true;
  if (isLines && !isBehind && at === 0 && beginsField(item)) return true;
  return hasLocalName(item.node, 'bookmarkStart') && (isLines || !opensBookmark(item, items, at));
}

const beginsField = ({ node, parts }: InlineItem): boolean =>
  attribute(first(parts?.[0]?.node ?? node, 'fldChar'), 'fldCharType') === 'begin';

/** Whether a bookmark that begins at the caret holds text, so that typed text goes into it. */
function opensBookmark(piece: PlacedItem, placed: readonly PlacedItem[], at: number): boolean {
  const id = attribute(piece.node, 'id');
  const end = placed.find(
    other => hasLocalName(other.node, 'bookmarkEnd') && attribute(other.node, 'id') === id,
  );
  return end === undefined || end.start > at;
}

/** Range marks survive the text around them, unless both of a pair go. */
function keptMarkers(removed: readonly Piece[]): InlineItem[] {
  const markers = removed.filter(
    (piece): piece is InlineItem => !isBreak(piece) && piece.marker === true && !isUnseenField(piece),
  );
  const isWhole = removed.some(isBreak);
  const ids = (name: string) =>
    new Set(markers.filter(({ node }) => hasLocalName(node, name)).map(({ node }) => attribute(node, 'id')));
  const [starts, ends] = [ids('bookmarkStart'), ids('bookmarkEnd')];
  return markers.filter(item => {
    if (/bookmark(?:Start|End)$/.test(item.node.name)) {
      const id = attribute(item.node, 'id');
      return !(starts.has(id) && ends.has(id));
    }
    // A floating object goes with its paragraph.
    return !(isWhole && isFloating(item));
  });
}

/** A field over several paragraphs goes with all that it showed. */
function withoutEmptyFields(
  left: readonly Piece[],
  rest: readonly InlineItem[],
): { readonly left: readonly Piece[]; readonly rest: readonly InlineItem[] } {
  let open: Piece[] = [];
  const gone = new Set<Piece>();
  for (const piece of [...left, ...rest]) {
    if (isText(piece)) {
      if (!left.includes(piece)) break;
      open = [];
      continue;
    }
    const half = halfOf(piece as InlineItem);
    const begin = half === 'end' ? open.pop() : undefined;
    if (begin) gone.add(begin).add(piece);
    else if (half === 'begin' && left.includes(piece)) open.push(piece);
  }
  const stays = (piece: Piece) => !gone.has(piece);
  return { left: left.filter(stays), rest: rest.filter(stays) };
}

/** A mark at the very beginning of a paragraph is about its text. */
const staysBefore = (item: PlacedItem): boolean =>
  item.marker === true && !(item.start === 0 && isUnseenField(item));

/** A mark for an index, for one, goes with the text around it. */
const isUnseenField = (item: InlineItem): boolean =>
  item.marker === true && item.parts !== undefined && halfOf(item) === undefined;

/** What a tracked deletion leaves: nothing of what the same reviewer had inserted. `beside` may be deleted already. */
function deletedPieces(
  context: RevisionContext,
  removed: readonly Piece[],
  track: TrackingStamp,
  beside: readonly (Piece | undefined)[],
): readonly Piece[] {
  // A floating object goes with its paragraph.
  const isWhole = removed.some(isBreak);
  let deletion = beside.map(piece => ownChange(piece, 'del', track)).find(each => each !== undefined);
  return removed.flatMap((piece): readonly Piece[] => {
    if (isBreak(piece)) {
      deletion = undefined;
      const look = first(first(piece.paragraph, 'pPr'), 'rPr');
      const records = look ? elements(look) : [];
      if (records.some(each => anyLocalName(each, ['del', 'moveFrom']))) return [piece];
      const mark = records.find(each => anyLocalName(each, ['ins', 'moveTo']));
      return mark && attribute(mark, 'author') === track.author ? [] : [{ ...piece, revision: 'del' }];
    }
    const around = piece.wrappers.filter(each => /:?(?:ins|del|moveFrom|moveTo)$/.test(each.name));
    if (around.some(each => /(?:del|moveFrom)$/.test(each.name))) return [piece];
    const isObject = isFloating(piece);
    if (isObject && !isWhole) return [piece];
    if (around.some(each => attribute(each, 'author') === track.author))
      return piece.marker && (!piece.atomic || halfOf(piece)) ? [piece] : [];
    if (piece.marker && !isUnseenField(piece) && !isObject) return [piece];
    // Letters deleted one after the other are one change.
    const change = (deletion ??= revisionElement(context, 'del', track));
    return (piece.parts ?? [piece]).map(part => ({
      ...part,
      node: deletedContent(part.node, context.prefix),
      wrappers: [...part.wrappers, change],
    }));
  });
}

/** The reviewer's own change of this kind that a piece stands in. */
function ownChange(
  piece: Piece | undefined,
  name: 'ins' | 'del',
  track: TrackingStamp,
): LosslessNode | undefined {
  const inner = piece && !isBreak(piece) ? piece.wrappers.at(-1) : undefined;
  return inner && hasLocalName(inner, name) && attribute(inner, 'author') === track.author
    ? inner
    : undefined;
}

interface JoinedPieces {
  readonly all: readonly Piece[];
  /** Which of the new paragraphs holds the caret, and where in it. */
  readonly caretParagraph: number;
  readonly caretOffset: number;
}

function joinAround(
  lead: readonly Piece[],
  inserted: readonly Piece[],
  rest: readonly InlineItem[],
  prefix: string,
): JoinedPieces {
  const untilCaret = [...lead, ...inserted];
  const lastBreak = untilCaret.findLastIndex(isBreak);
  const line = untilCaret.slice(lastBreak + 1) as InlineItem[];
  const caretOffset = line.reduce((sum, item) => sum + item.text.length, 0);
  const firstBreak = inserted.findIndex(isBreak);
  const [seamStart, seamEnd] = [
    Math.max(0, lead.length - 1),
    firstBreak < 0 ? untilCaret.length : lead.length + firstBreak,
  ];
  const seam = (pieces: readonly Piece[]): Piece[] =>
    pieces.some(isBreak) ? [...pieces] : joinItems(pieces as InlineItem[], prefix);
  const all =
    firstBreak < 0
      ? [
          ...lead.slice(0, seamStart),
          ...seam([...untilCaret.slice(seamStart), ...rest.slice(0, 1)]),
          ...rest.slice(1),
        ]
      : [
          ...lead.slice(0, seamStart),
          ...seam(untilCaret.slice(seamStart, seamEnd)),
          ...untilCaret.slice(seamEnd, untilCaret.length - line.length),
          ...seam([...line, ...rest.slice(0, 1)]),
          ...rest.slice(1),
        ];
  return { all, caretParagraph: untilCaret.filter(isBreak).length, caretOffset };
}

type Mark = Pick<NewParagraph, 'paragraph' | 'section' | 'end'>;

/**
 * The mark of the paragraph behind the range. Where paragraphs run together, the first one's look stays as long as
 * some of its text does, and that of an empty line behind whole paragraphs; the section that ended with the last one still
 * ends here, and a tracked end stays one.
 */
function lastMark(
  before: readonly Piece[],
  removed: readonly Piece[],
  rest: readonly InlineItem[],
  paragraphs: readonly LosslessNode[],
  keepsLast: boolean,
): Mark {
  const last = paragraphs.at(-1)!;
  const section = first(first(last, 'pPr'), 'sectPr');
  const isBehindWhole = hasText(removed) && paragraphText(last) === '';
  const keepsFirst =
    !keepsLast && removed.some(isBreak) && (hasText(before) || (!hasText(rest) && !isBehindWhole));
  return {
    ...(keepsFirst ? { paragraph: paragraphs[0]!, end: last } : { paragraph: last }),
    ...(section && { section }),
  };
}

const hasText = (pieces: readonly Piece[]): boolean =>
  pieces.some(piece => !isBreak(piece) && piece.text !== '');

function paragraphsOf(pieces: readonly Piece[], last: Mark): NewParagraph[] {
  const result: NewParagraph[] = [];
  let items: InlineItem[] = [];
  for (const piece of pieces) {
    if (!isBreak(piece)) items.push(piece);
    else {
      const { break: _, ...mark } = piece;
      const section = piece.fresh ? undefined : first(first(piece.paragraph, 'pPr'), 'sectPr');
      result.push({ ...mark, items, ...(section && { section }) });
      items = [];
    }
  }
  return [...result, { ...last, items }];
}

function carryLooks(written: readonly LosslessNode[], caret: number, prefix: string): void {
  const [half, other] = [written[caret]!, written[caret - 1]!];
  if (elements(half).length === 0 || other) carryLook(half, other, prefix, 'last');
  carryLook(other, half, prefix, 'first');
}
