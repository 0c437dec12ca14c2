// Typing, deleting and replacing text, over the paragraphs of one parent; tracked, if the reviewer asks for it.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { type Break, type CutPieces, cutPieces, hasText, isBreak, type Piece } from './cuts/cut-pieces.ts';
import {
  deletedPieces,
  insertionAround,
  joinedWrappers,
  keptMarkers,
  ownChange,
  withCommentsOnNewText,
  withoutBookmarks,
  withoutComments,
  withoutEmptyFields,
  withoutObjects,
} from './cuts/kept-pieces.ts';
import {
  flattenInline,
  type InlineItem,
  type PlacedItem,
  paragraphText,
  positioned,
} from './inline-items.ts';
import { joinItems } from './join-runs.ts';
import { isInLink, linkStretches } from './link-stretches.ts';
import { insertedWrappers, layOutIds, revisionElement } from './mark-revisions.ts';
import { carryLook, type NewParagraph, ParagraphWriter, rememberSettings } from './paragraph-marks.ts';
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
  /** Comments of which all words are replaced are about the new text. */
  readonly keepsComments?: boolean;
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
  /** Untracked text stays part of the tracked insertion that held all it replaces, and is rejected with it. */
  readonly staysInserted?: boolean;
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
  options: ReplaceOptions = {},
): ReplacedText {
  const { track } = options;
  const { prefix } = context;
  const allocated: string[] = [];
  const nextId = () => {
    const id = context.nextId();
    allocated.push(id);
    return id;
  };
  const own: RevisionContext = { prefix, nextId, newParaId: context.newParaId };
  const stretch = { paragraphs, lo, hi };
  const cut = cutStretch(own, stretch, lines, options);
  const { before, removed, left, rest } = cut;
  const lead = [...before, ...left];
  const { typed, contents } = insertedContents(own, stretch, lines, cut, options);
  const keepsLook = before.some(piece => !isBreak(piece) && piece.text !== '');
  const opening = paragraphs[0]!;
  const inserted = lines.flatMap(({ paragraph = opening }, index): readonly Piece[] => {
    const mark = index === 0 && keepsLook ? opening : paragraph;
    const end: Break = { break: true, paragraph: mark, fresh: true, ...(track && { revision: 'ins' }) };
    return index < lines.length - 1 ? [...contents[index]!, end] : contents[index]!;
  });

  const joined = joinAround(lead, inserted, rest, prefix);
  const isLines = lines.length > 1;
  // Whoever puts in paragraphs leaves the text behind them as it was set.
  const staysApart = track !== undefined && left.some(isBreak);
  const last = lastMark(before, removed, rest, paragraphs, staysApart || isLines);
  const writer = new ParagraphWriter(own, track);
  const written = paragraphsOf(joined.all, last).map(each => writer.write(each));
  if (lines.length === 2) carryLooks(written, joined.caretParagraph, prefix);
  const isSetAnew = isLines && !keepsLook && lines[0]!.paragraph !== undefined;
  if (track && (removed.some(isBreak) || isSetAnew)) {
    const earlier =
      joinedPlace([...before, ...removed, ...rest], last, paragraphs, track) ??
      deletedFrom(left, paragraphs, isLines);
    if (earlier) rememberSettings(own, written[lead.filter(isBreak).length]!, earlier, track);
  }
  layOutIds(written, allocated);
  putInPlaceOf(parent, paragraphs, written);
  return {
    paragraphs: written,
    typed,
    caret: { paragraph: written[joined.caretParagraph]!, offset: joined.caretOffset },
  };
}

/** From an offset of the first paragraph to an offset of the last one. */
interface Stretch {
  readonly paragraphs: readonly LosslessNode[];
  readonly lo: number;
  readonly hi: number;
}

interface CutStretch extends CutPieces {
  /** What the paragraphs keep of the removed pieces: marks, and text whose deletion is tracked. */
  readonly left: readonly Piece[];
}

function cutStretch(
  context: RevisionContext,
  { paragraphs, lo, hi }: Stretch,
  lines: readonly InsertedLine[],
  options: ReplaceOptions,
): CutStretch {
  const { track, goneComments, goesOn = false, isBehind = false, takesObjects = false } = options;
  const isLines = lines.length > 1;
  const { content } = lines[0]!;
  const text = content.find(each => typeof each === 'string') ?? '';
  const pieces = cutPieces(context, paragraphs, lo, hi, { isLines, goesOn, isBehind, text });
  const isRetyped = !isLines && content.length > 0;
  const keepsMarks = isRetyped || track !== undefined;
  const marked = options.keepsComments ? withCommentsOnNewText(pieces) : pieces;
  const cut = withoutComments(keepsMarks ? marked : withoutBookmarks(marked, lo, hi), goneComments);
  const { before, removed, rest } = joinedWrappers(takesObjects ? withoutObjects(context, cut, track) : cut);
  const kept = track
    ? deletedPieces(context, removed, track, [before.at(-1), rest[0]])
    : keptMarkers(removed);
  const isEmptied = content.length === 0 && hasText(removed);
  const emptied = withoutEmptyFields(isEmptied ? before : [], kept, rest);
  return { removed, ...emptied, ...(!isEmptied && { before }) };
}

/** What each line puts in, and the runs that were made for text. */
function insertedContents(
  context: RevisionContext,
  { paragraphs, lo, hi }: Stretch,
  lines: readonly InsertedLine[],
  { before, removed, left, rest }: CutStretch,
  { track, after = false, format, staysInserted = false, ...controls }: ReplaceOptions,
): { readonly typed: readonly LosslessNode[]; readonly contents: readonly (readonly InlineItem[])[] } {
  const { prefix } = context;
  const opening = paragraphs[0]!;
  const beforeCaret = [...before, ...left].findLast(piece => !isBreak(piece) && !piece.marker) as
    | PlacedItem
    | undefined;
  const afterCaret = rest.find(piece => !piece.marker) as PlacedItem | undefined;
  const containers = containersAt(beforeCaret, afterCaret, removed, controls);
  const placed = positioned(flattenInline(opening));
  const to = paragraphs.length === 1 ? hi : lo + 1;
  const source = sourceRun(placed, lo, to, after, containers);
  const inLink =
    containers.some(each => hasLocalName(each, 'hyperlink')) || isInLink(linkStretches(placed), lo, to);
  const untracked = staysInserted ? insertionAround(removed) : undefined;
  const insertion = track
    ? (ownChange(beforeCaret, 'ins', track) ?? revisionElement(context, 'ins', track))
    : untracked;
  const typed: LosslessNode[] = [];
  const isToLeft = isRightToLeftRun(source?.node);
  const write = (text: string) =>
    partsByDirection(text, isToLeft).map(part => {
      const run = typedRun(source, opening, inLink, part, prefix);
      format?.(run);
      directRun(run, part, prefix);
      typed.push(run);
      return { node: run, text: part };
    });
  const contents = lines.map(({ content }) => insertedItems(content, containers, insertion, write));
  return { typed, contents };
}

/** The links and controls that hold what is put in: those around the caret, or the control whose whole text is replaced. */
function containersAt(
  beforeCaret: PlacedItem | undefined,
  afterCaret: PlacedItem | undefined,
  removed: readonly Piece[],
  { leavesControl = false, entersControl = false }: Pick<ReplaceOptions, 'leavesControl' | 'entersControl'>,
): readonly LosslessNode[] {
  const between = leavesControl
    ? containersOfBoth(beforeCaret, afterCaret)
    : containersBetween(beforeCaret, afterCaret, entersControl);
  if (removed.some(isBreak)) return between;
  const control = controlAround((removed as readonly InlineItem[]).filter(({ text }) => text !== ''));
  return control.every((each, at) => each === between[at]) ? between : control;
}

/**
 * The last paragraph, where it runs on in the settings of a new one. Of a paragraph that was parted only by this reviewer,
 * the first half has kept the settings.
 */
function joinedPlace(
  pieces: readonly Piece[],
  { paragraph }: Mark,
  paragraphs: readonly LosslessNode[],
  { author }: TrackingStamp,
): LosslessNode | undefined {
  const isOwn = (each: LosslessNode) =>
    anyLocalName(each, ['ins', 'moveTo']) && attribute(each, 'author') === author;
  const wasThere = (piece: Piece) => !isBreak(piece) && piece.text !== '' && !piece.wrappers.some(isOwn);
  const isHalf =
    pieces.slice(0, pieces.findIndex(isBreak)).some(wasThere) &&
    !pieces.slice(pieces.findLastIndex(isBreak) + 1).some(wasThere);
  return isHalf || paragraph === paragraphs.at(-1) ? undefined : paragraphs.at(-1);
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
