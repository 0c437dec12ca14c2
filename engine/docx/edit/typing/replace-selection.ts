// Replaces what is selected: within a paragraph, over several, and across tables.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import { commentsWithin } from '#docx/edit/comments/deleted-comments.ts';
import { type OrderedSelection, samePosition } from '#docx/edit/document/positions.ts';
import { holdsHigher, letLinesGrow } from '#docx/edit/format/tall-lines.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { cellParagraphs, selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { markDeleted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { halfFieldRuns } from '#docx/edit/text/half-fields.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { setMarkRevision } from '#docx/edit/text/mark-revisions.ts';
import {
  type InsertedLine,
  linesOf,
  type ReplacedText,
  type ReplaceOptions,
  replaceContent,
} from '#docx/edit/text/replace-range.ts';
import { endPrompt } from './placeholders.ts';
import { withoutRowsAtEnds } from './rows-at-ends.ts';

interface Options extends Omit<ReplaceOptions, 'track'> {
  /** Of a prompt that goes on in other paragraphs, those stay as text: a list of edits names each by its number. */
  readonly isExact?: boolean;
}

/** Types the text over the selection: U+000A begins a new paragraph, U+000B a new line. */
export const replaceSelection =
  (text: string, options: Options = {}): WordCommand =>
  edit => {
    const { start, end } = edit.range;
    if (text === '' && samePosition(start, end) && !edit.selection.whole) return undefined;
    const range = text === '' || text.includes('\n') ? edit.range : withoutLastMark(edit);
    return { anchor: replaceWith(edit, range, linesOf(text), options).caret };
  };

/** Whoever types over whole paragraphs means their text: the next paragraph stays one of its own. */
export function withoutLastMark({ document, range, selection }: WordEdit): OrderedSelection {
  const { start, end } = range;
  const isWhole =
    start.offset === 0 &&
    end.offset === 0 &&
    end.paragraph > start.paragraph &&
    !selectedCells(document, selection);
  const last = isWhole ? document.paragraph(end.paragraph - 1) : undefined;
  if (!last) return range;
  return { start, end: { paragraph: end.paragraph - 1, offset: paragraphText(last.node).length } };
}

/** Puts lines of text and runs in place of what is selected. */
export function replaceWith(
  edit: WordEdit,
  selected: OrderedSelection,
  lines: readonly InsertedLine[],
  options: Options = {},
): ReplacedText {
  const isReplaced = lines.some(({ content }) => content.length > 0);
  const outside = withoutRowsAtEnds(edit, selected);
  const range = isReplaced && !options.leavesControl ? endPrompt(edit, outside, options.isExact) : outside;
  const keepsComments = options.keepsComments === true && isReplaced;
  const goneComments =
    edit.track || keepsComments ? undefined : commentsWithin(edit.document, range, isReplaced);
  const takesObjects = edit.selection.whole === true;
  const put = replaceAt(edit, range, lines, {
    ...options,
    keepsComments,
    takesObjects,
    ...(goneComments && { goneComments }),
  });
  const bringsObjects = lines.some(({ content }) =>
    content.some(each => typeof each !== 'string' && holdsHigher(each, 0)),
  );
  if (bringsObjects)
    for (const node of new Set([put.paragraphs[0]!, put.caret.paragraph]))
      letLinesGrow(edit, range.start.paragraph, node);
  return put;
}

function replaceAt(
  edit: WordEdit,
  range: OrderedSelection,
  lines: readonly InsertedLine[],
  options: Options,
): ReplacedText {
  const { start, end } = range;
  const { document } = edit;
  const [from, to] = [document.pathOf(start.paragraph), document.pathOf(end.paragraph)];
  let shared = 0;
  while (shared < from.length - 1 && from[shared] === to[shared]) shared++;
  const isPlain = shared === from.length - 1 && shared === to.length - 1;
  const isInTable = /^(?:tbl|tr)$/.test(localName(from[shared - 1]!));
  // Tracked deletions leave everything in its place, so they go paragraph by paragraph.
  if (!isPlain && (isInTable || edit.track)) return clearParagraphs(edit, range, lines, options);
  const holder = edit.open(from.slice(0, shared));
  const [first, last] = [edit.current(from[shared]!), edit.current(to[shared]!)];
  if (edit.track) {
    const nodes = document.paragraphs
      .slice(start.paragraph, end.paragraph + 1)
      .map(({ node }) => edit.current(node));
    const { track } = edit;
    if (nodes.every(node => holder.children.includes(node)))
      return replaceContent(edit, holder, nodes, start.offset, end.offset, lines, { ...options, track });
    const around = from.slice(0, shared);
    const tables = elements(around.at(-1)!)
      .filter(block => isBetween(around.at(-1)!, from[shared]!, block, to[shared]!))
      .flatMap(block => tablesIn([...around, block]))
      .map(path => edit.own(path));
    for (const row of tables.flatMap(tableRows)) markDeleted(edit, row, track);
    return clearParagraphs(edit, range, lines, options, new Set(tables));
  }
  const between = first === last ? new Set<LosslessNode>() : takenBetween(holder, first, last);
  // A field of which one end stays, such as half a table of contents, would take in all that follows without the other one.
  const { ends, beginnings } = halfFieldRuns([...between]);
  const marks = [...halfMarks([...between], options.goneComments), ...ends];
  if (!isPlain) {
    if (beginnings.length > 0) opened(edit.paragraph(start.paragraph)).children.push(...beginnings);
    if (marks.length > 0) putMarks(edit.paragraph(end.paragraph), marks);
    return clearParagraphs(edit, range, lines, options, between);
  }
  const isGone = (each: LosslessNode | string) =>
    typeof each !== 'string' && options.goneComments?.has(commentMark(each)?.id ?? '');
  if (first !== last) holder.children = holder.children.filter(each => !isGone(each));
  if (first === last) return replaceContent(edit, holder, [first], start.offset, end.offset, lines, options);
  const nodes = [withMarks(holder, first, beginnings, 'end'), withMarks(holder, last, marks)];
  return replaceContent(edit, holder, nodes, start.offset, end.offset, lines, options);
}

/** The paths of the tables that a block is, or that stand in a control. */
const tablesIn = (path: readonly LosslessNode[]): readonly (readonly LosslessNode[])[] => {
  const block = path.at(-1)!;
  if (localName(block) === 'tbl') return [path];
  return localName(block) === 'p' ? [] : elements(block).flatMap(each => tablesIn([...path, each]));
};

const isBetween = ({ children }: LosslessNode, ...nodes: readonly LosslessNode[]): boolean =>
  nodes.every((node, at) => at === 0 || children.indexOf(nodes[at - 1]!) < children.indexOf(node));

const RANGE_END = /^(?:bookmark|(?:comment|moveFrom|moveTo)Range|perm)(?:Start|End)$/;

/** Marks in deleted blocks whose other half stands elsewhere, and comments that are about text elsewhere too. */
function halfMarks(
  blocks: readonly LosslessNode[],
  gone: ReadonlySet<string> = new Set(),
): readonly LosslessNode[] {
  const marks: LosslessNode[] = [];
  const visit = (node: LosslessNode) => {
    const isRun = localName(node) === 'r';
    if (isRun ? commentMark(node) : RANGE_END.test(localName(node))) marks.push(node);
    else for (const each of elements(node)) visit(each);
  };
  for (const block of blocks) visit(block);
  const key = (mark: LosslessNode) =>
    `${localName(mark).replace(/(?:Start|End)$/, '')} ${attribute(mark, 'id')}`;
  const counts = new Map<string, number>();
  for (const mark of marks) counts.set(key(mark), (counts.get(key(mark)) ?? 0) + 1);
  return marks.filter(mark => {
    const comment = commentMark(mark);
    return comment ? !gone.has(comment.id) : counts.get(key(mark)) === 1;
  });
}

/** The paragraph, standing in its holder with marks before its text, or behind it. */
function withMarks(
  holder: LosslessNode,
  paragraph: LosslessNode,
  marks: readonly LosslessNode[],
  side?: 'end',
): LosslessNode {
  if (marks.length === 0) return paragraph;
  const marked = opened({ ...paragraph, children: [...paragraph.children] });
  if (side) marked.children.push(...marks);
  else putMarks(marked, marks);
  holder.children[holder.children.indexOf(paragraph)] = marked;
  return marked;
}

/** Before the text of a paragraph that may be written. */
function putMarks(paragraph: LosslessNode, marks: readonly LosslessNode[]): void {
  const { children } = opened(paragraph);
  children.splice(children.indexOf(first(paragraph, 'pPr') ?? '') + 1, 0, ...marks);
}

/** Takes out the elements between two children, and answers them. Marks stay, since their other half may lie outside. */
function takenBetween(holder: LosslessNode, first: LosslessNode, last: LosslessNode): Set<LosslessNode> {
  const { children } = holder;
  const [from, to] = [children.indexOf(first) + 1, children.indexOf(last)];
  const between = children.slice(from, to).filter(child => typeof child !== 'string');
  const marks = between.filter(child => /(?:bookmark|Range|perm)(?:Start|End)$/.test(localName(child)));
  const taken = new Set(between.filter(child => !marks.includes(child)));
  if (taken.size > 0) children.splice(from, to - from, ...marks);
  return taken;
}

/**
 * Empties what is selected of each cell, and puts the lines where the selection begins. Where tables are `gone`, all that
 * stands between the first paragraph and the last one goes.
 */
function clearParagraphs(
  edit: WordEdit,
  { start, end }: OrderedSelection,
  lines: readonly InsertedLine[],
  options: Options,
  gone?: ReadonlySet<LosslessNode>,
): ReplacedText {
  const { document } = edit;
  const groups: { holder: LosslessNode; nodes: LosslessNode[]; last: number }[] = [];
  const cells = selectedCells(document, { anchor: start, focus: end });
  const inCells = cells && cellParagraphs(document, cells);
  for (let index = start.paragraph; index <= end.paragraph; index++) {
    if (inCells && !inCells.has(index)) continue;
    const path = document.pathOf(index);
    if (gone && path.some(each => gone.has(edit.current(each)))) continue;
    const holder = edit.open(path.slice(0, -1));
    const group = groups.at(-1);
    const node = edit.current(path.at(-1)!);
    if (group?.holder === holder && follows(holder, group.nodes.at(-1)!, node)) {
      group.nodes.push(node);
      group.last = index;
    } else groups.push({ holder, nodes: [node], last: index });
  }
  const track = edit.track && { track: edit.track };
  const cleared = groups.map(({ holder, nodes, last }, at) => {
    const lo = at === 0 && !inCells ? start.offset : 0;
    const hi = last === end.paragraph && !inCells ? end.offset : document.paragraph(last)!.text.length;
    const put = at === 0 ? lines : [{ content: [] }];
    return replaceContent(edit, holder, nodes, lo, hi, put, { ...options, ...track });
  });
  // The end of a paragraph before a table or in a control goes with that, or an empty paragraph would be left of it.
  if (edit.track && gone)
    for (const { paragraphs } of cleared.slice(0, -1)) {
      const properties = ensure(paragraphs.at(-1)!, `${edit.prefix}:pPr`);
      setMarkRevision(edit, properties, 'del', edit.track);
    }
  return cleared[0]!;
}

function follows(holder: LosslessNode, before: LosslessNode, after: LosslessNode): boolean {
  const { children } = holder;
  const between = children.slice(children.indexOf(before) + 1, children.indexOf(after));
  return between.every(each => typeof each === 'string' || localName(each) !== 'tbl');
}
