// Accepts and rejects tracked changes in a tree that may be written.
import { attribute, attributes } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { settleLetters } from '#docx/edit/equations/format-letters.ts';
import { matchLists } from '#docx/edit/forms/fill-in.ts';
import { hasTrackedMarkup, isRecord } from '#docx/edit/review/tracked-markup.ts';
import { setSpan } from '#docx/edit/tables/commands/columns.ts';
import {
  columnCount,
  type GridCell,
  rowCells,
  tableGrid,
  tableRows,
} from '#docx/edit/tables/grid/table-grid.ts';
import { passMergesOn } from '#docx/edit/tables/grid/vertical-merges.ts';
import { flattenInline, type InlineItem, paragraphText } from '#docx/edit/text/inline-items.ts';
import { mergeRuns } from '#docx/edit/text/join-runs.ts';
import { settleLook, withLater } from '#docx/edit/text/look-records.ts';
import { stampOf } from '#docx/edit/text/mark-revisions.ts';
import { emptyParagraph, rememberSettings } from '#docx/edit/text/paragraph-marks.ts';
import { mergeParted } from '#docx/edit/text/parted-wrappers.ts';
import { replaceContent } from '#docx/edit/text/replace-range.ts';
import type { RevisionContext, TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { controlRecord, settleControl } from './control-changes.ts';
import { dropEmptiedComments } from './emptied-comments.ts';
import type { KeptPlaces } from './kept-places.ts';

export interface Resolution {
  readonly accept: boolean;
  /** Which changes, by their record. */
  readonly isChosen: (record: LosslessNode) => boolean;
  readonly context: RevisionContext;
  /** Asks to fill in a control whose whole text went, where nothing around it did. */
  readonly showPrompt?: (control: LosslessNode) => void;
  /** They go along with the text of the open story. */
  readonly places?: KeptPlaces;
}

const ADDS = new Set(['ins', 'moveTo', 'cellIns']);
const REMOVES = new Set(['del', 'moveFrom', 'cellDel']);

/** What becomes of a change's content: it goes, or it is text like any other. */
const goes = (record: LosslessNode, accept: boolean) => (accept ? REMOVES : ADDS).has(localName(record));

/** Resolves the chosen changes below an element that holds blocks, rows or cells. */
export function resolveBlocks(holder: LosslessNode, resolution: Resolution): void {
  const ended = resolveEach(holder, resolution);
  // From the last one up: joining writes a paragraph anew, and the one above it is joined with that.
  for (const paragraph of ended.toReversed()) joinWithNext(holder, paragraph, resolution);
}

/** Answers the paragraphs whose ends went. */
function resolveEach(holder: LosslessNode, resolution: Resolution): readonly LosslessNode[] {
  settleControls(holder, resolution);
  const ended: LosslessNode[] = [];
  for (const block of elements(holder)) {
    // Blocks that are still shared with earlier versions hold no changes.
    if (Object.isFrozen(block)) continue;
    const name = localName(block);
    if (name === 'p') {
      if (resolveParagraph(block, resolution)) ended.push(block);
    } else if (isRecord(block)) resolveWrapper(holder, block, resolution, resolveBlocks);
    else if (name === 'tbl') resolveTable(block, resolution);
    else if (name === 'tr' || name === 'tc') resolveTablePart(holder, block, resolution);
    else if (/(?:Pr|PrEx|Grid)$/.test(name)) resolveProperties(block, resolution);
    else if (name === 'sdt') resolveControl(holder, block, resolution);
    else resolveBlocks(block, resolution);
  }
  return ended;
}

/** Controls that came or went go first: what they hold may then stand beside their neighbors. */
function settleControls(parent: LosslessNode, resolution: Resolution): void {
  for (const control of elements(parent, 'sdt')) {
    const record = Object.isFrozen(control) ? undefined : controlRecord(parent, control);
    const isThere =
      !record || !resolution.isChosen(record) || settleControl(parent, control, record, resolution.accept);
    if (!isThere) settleControls(parent, resolution);
  }
}

/** A control goes with its text when the ends of all its paragraphs do. */
function resolveControl(holder: LosslessNode, control: LosslessNode, resolution: Resolution): void {
  const content = first(control, 'sdtContent');
  if (!content || Object.isFrozen(content)) return;
  const isEmpty = !elements(content).some(isBlock);
  const ended = resolveEach(content, resolution);
  const isGone = (block: LosslessNode) =>
    hasLocalName(block, 'p')
      ? ended.includes(block) &&
        flattenInline(block).every(({ node }) => isRangeMark(node) || isEmptyRun(node))
      : hasLocalName(block, 'tbl') && tableRows(block).length === 0;
  if (!isEmpty && elements(content).filter(isBlock).every(isGone)) remove(holder, control);
  else for (const paragraph of ended.toReversed()) joinWithNext(content, paragraph, resolution);
}

/** Whether the paragraph's end goes. */
function resolveParagraph(paragraph: LosslessNode, resolution: Resolution): boolean {
  const properties = first(paragraph, 'pPr');
  const mark = first(properties, 'rPr');
  const records = mark
    ? elements(mark).filter(each => /^(?:ins|del|moveFrom|moveTo)$/.test(localName(each)))
    : [];
  const chosen = records.filter(resolution.isChosen);
  for (const record of chosen) remove(mark!, record);
  if (mark) resolveProperties(mark, resolution);
  const section = first(properties, 'sectPr');
  if (section) resolveProperties(section, resolution);
  if (properties) {
    resolveNumbering(properties, resolution);
    resolveProperties(properties, resolution);
  }
  if (mark && first(mark) === undefined) remove(properties!, mark);
  const isEnding = chosen.some(record => goes(record, resolution.accept));
  const dropComments = dropEmptiedComments(paragraph);
  const length = isEnding ? paragraphText(paragraph).length : 0;
  const isGoing = (node: LosslessNode) =>
    isRecord(node) && resolution.isChosen(node) && goes(node, resolution.accept);
  resolution.places?.lose(paragraph, ({ wrappers }) => wrappers.some(isGoing));
  resolveInline(paragraph, isEnding ? { ...resolution, showPrompt: undefined } : resolution);
  if (isEnding && paragraphText(paragraph).length < length) emptyWholly(paragraph, resolution.accept);
  dropComments(paragraph);
  matchLists(paragraph, resolution.context.prefix);
  return isEnding;
}

/**
 * A paragraph that goes with its end takes along what others had deleted in it before, and its bookmarks: they would run
 * on into the next one, and references to it would name that.
 */
function emptyWholly(paragraph: LosslessNode, accept: boolean): void {
  const isGone = ({ node, wrappers }: InlineItem) =>
    isRangeMark(node) ||
    isEmptyRun(node) ||
    (isRecord(node) && first(node) === undefined) ||
    (accept && wrappers.some(wrapper => REMOVES.has(localName(wrapper))));
  if (!flattenInline(paragraph).every(isGone)) return;
  const properties = first(paragraph, 'pPr');
  opened(paragraph).children = [...(properties ? [properties] : []), ...halfRanges(paragraph)];
}

function resolveInline(parent: LosslessNode, resolution: Resolution): void {
  settleControls(parent, resolution);
  const before = [...parent.children];
  const stored = elements(parent);
  const isGone = (node: LosslessNode | undefined) =>
    node !== undefined && isRecord(node) && resolution.isChosen(node) && goes(node, resolution.accept);
  for (const [at, each] of stored.entries()) {
    if (hasLocalName(each, 'pPr')) continue;
    if (hasLocalName(each, 'r')) {
      // Runs of equations have properties of their own before those of their letters.
      for (const look of elements(each, 'rPr')) {
        settleLetters(each, look, () => resolveProperties(look, resolution));
        if (first(look) === undefined) remove(each, look);
      }
      resolveInRun(each, resolution);
    } else if (isRecord(each)) resolveWrapper(parent, each, resolution, resolveInline);
    // How the signs of an equation look that are no letters, such as the line of a fraction.
    else if (hasLocalName(each, 'rPr')) resolveProperties(each, resolution);
    else {
      const wasEmpty = isEmptied(each);
      resolveInline(each, resolution);
      if (wasEmpty || !isEmptied(each) || hasLocalName(each, 'sdtContent')) continue;
      // A control of which somebody deleted the text alone is there to be filled in; a link without text is none.
      const isAlone = !isGone(stored[at - 1]) && !isGone(stored[at + 1]);
      const stays = hasLocalName(each, 'sdt') && resolution.accept && isAlone && resolution.showPrompt;
      if (stays) stays(each);
      else parent.children.splice(parent.children.indexOf(each), 1, ...halfRanges(each));
    }
  }
  if (parent.children.every((each, at) => each === before[at])) return;
  mergeRuns(parent);
  mergeParted(parent);
}

/** Runs of equations may hold changes themselves, and drawings the text of boxes. */
function resolveInRun(run: LosslessNode, resolution: Resolution): void {
  if (!hasTrackedMarkup(run)) return;
  for (const each of elements(run)) {
    if (isRecord(each)) resolveWrapper(run, each, resolution, resolveInline);
    else if (hasLocalName(each, 'fldChar')) resolveNumber(each, resolution);
    else for (const box of walk(each, 'txbxContent')) resolveBlocks(box, resolution);
  }
}

function isEmptied(container: LosslessNode): boolean {
  const content = hasLocalName(container, 'sdt') ? first(container, 'sdtContent') : container;
  return (
    content !== undefined && elements(content).every(each => /Pr$/.test(localName(each)) || isRangeMark(each))
  );
}

/** A wrapper goes with its content, or leaves it where it stands. */
function resolveWrapper(
  parent: LosslessNode,
  wrapper: LosslessNode,
  resolution: Resolution,
  inside: (node: LosslessNode, resolution: Resolution) => void,
): void {
  inside(wrapper, resolution);
  if (!resolution.isChosen(wrapper)) return;
  // Somebody else may have deleted the text around, too.
  const isLeft = !goes(wrapper, resolution.accept) && !hasLocalName(parent, 'del');
  if (isLeft && !resolution.accept) restoreText(wrapper);
  const kept = goes(wrapper, resolution.accept) ? halfRanges(wrapper) : wrapper.children;
  parent.children.splice(parent.children.indexOf(wrapper), 1, ...kept);
}

/** The marks of ranges that begin or end in text that goes, while the rest of them stays. */
function halfRanges(gone: LosslessNode): readonly LosslessNode[] {
  const marks = rangeMarksIn(gone);
  const rangeOf = (mark: LosslessNode) =>
    `${localName(mark).replace(/(?:Start|End)$/, '')} ${attribute(mark, 'id')}`;
  const ranges = Map.groupBy(marks, rangeOf);
  // A comment goes with its own sign.
  for (const sign of walk(gone, 'commentReference')) ranges.delete(`commentRange ${attribute(sign, 'id')}`);
  return marks.filter(mark => ranges.get(rangeOf(mark))?.length === 1);
}

const rangeMarksIn = (parent: LosslessNode): readonly LosslessNode[] =>
  elements(parent).flatMap(node => (isRangeMark(node) ? [node] : rangeMarksIn(node)));

/** Deleted text becomes text again. */
function restoreText(node: LosslessNode): void {
  const restored = { delText: 't', delInstrText: 'instrText' }[localName(node)];
  if (restored) {
    const name = sameNamespace(node, restored);
    node.open = `<${name}${node.open.slice(node.name.length + 1)}`;
    if (node.close !== '') node.close = `</${name}>`;
    node.name = name;
  }
  for (const each of elements(node)) if (!hasLocalName(each, 'del')) restoreText(each);
}

/** Paragraphs that were numbered, and numbers that were others before. */
function resolveNumbering(properties: LosslessNode, resolution: Resolution): void {
  const numbering = first(properties, 'numPr');
  if (!numbering) return;
  resolveNumber(numbering, resolution);
  const record = first(numbering, 'ins');
  if (!record || !resolution.isChosen(record)) return;
  if (resolution.accept) remove(numbering, record);
  else remove(properties, numbering);
}

/** Numbers are counted anew: nothing comes of an earlier one. */
function resolveNumber(holder: LosslessNode, { isChosen }: Resolution): void {
  const record = first(holder, 'numberingChange');
  if (record && isChosen(record)) remove(holder, record);
}

/** Cells that were joined down a table, or parted. */
function resolveMerge(properties: LosslessNode, { accept, isChosen, context }: Resolution): void {
  const record = first(properties, 'cellMerge');
  if (!record || !isChosen(record)) return;
  remove(properties, record);
  const merge = attribute(record, accept ? 'vMerge' : 'vMergeOrig');
  const says = merge === 'rest' ? { [`${context.prefix}:val`]: 'restart' } : {};
  setProperty(properties, `${context.prefix}:vMerge`, merge ? says : null);
}

/** A record of earlier properties goes, or they take the place of the present ones. */
function resolveProperties(properties: LosslessNode, resolution: Resolution): void {
  const record = elements(properties).find(each => /Change$/.test(localName(each)));
  if (!record || !withLater(record).some(resolution.isChosen)) return;
  if (!withLater(record).every(resolution.isChosen)) {
    settleLook(properties, record, resolution.isChosen, resolution.accept);
    return;
  }
  remove(properties, record);
  if (resolution.accept) return;
  const earlier = elements(record)[0];
  const beside = elements(properties).filter(each =>
    /^(?:rPr|sectPr|ins|del|cellIns|cellDel|moveFrom|moveTo|headerReference|footerReference)$/.test(
      localName(each),
    ),
  );
  // The marks of rows and cells come last, those of text first.
  const isTable = /^t[rc]Pr$/.test(localName(properties));
  const isMark = (each: LosslessNode) =>
    !isTable && /^(?:ins|del|move|headerRef|footerRef)/.test(localName(each));
  opened(properties).children = [
    ...beside.filter(isMark),
    ...(earlier ? elements(earlier).map(cloneTree) : []),
    ...beside.filter(each => !isMark(each)),
  ];
}

/** A column that has lost all its cells goes from the grid too, so that the others keep their widths. */
function resolveTable(table: LosslessNode, resolution: Resolution): void {
  const grid = tableGrid(table).flat();
  resolveBlocks(table, resolution);
  const left = tableRows(table);
  const gone = new Set(grid.map(({ row }) => row).filter(row => !left.includes(row)));
  // Cells below a row that never was go on with those above it.
  if (resolution.accept) passMergesOn([grid], gone, resolution.context.prefix);
  const cells = new Set(left.flatMap(rowCells));
  const columns = first(table, 'tblGrid');
  if (!columns || left.length === 0 || grid.every(({ cell }) => cells.has(cell))) return;
  const widths = elements(columns, 'gridCol');
  const kept = grid.filter(({ cell }) => cells.has(cell));
  const covers = (at: number) => (cell: GridCell) => cell.start <= at && cell.end > at;
  // Of a column under a wide title, all other cells are gone: the title takes less room.
  const isNarrow = (at: number) => kept.some(cell => covers(at)(cell) && cell.end === cell.start + 1);
  const isLost = (at: number) =>
    grid.some(cell => covers(at)(cell) && !cells.has(cell.cell)) && !isNarrow(at);
  const lost = [...widths.keys()].filter(isLost);
  for (const cell of kept) {
    const within = lost.filter(at => covers(at)(cell)).length;
    const span = Math.max(1, cell.end - cell.start - within);
    if (within > 0) setSpan(cell.cell, span, resolution.context.prefix);
  }
  const spare = widths.length - columnCount(tableGrid(table));
  for (const at of lost.slice(0, Math.max(0, spare))) remove(columns, widths[at]!);
}

/** The records of a row or cell that came or went; that of a cell may hold another reviewer's. */
const comingsAndGoings = (holder: LosslessNode): readonly LosslessNode[] =>
  elements(holder)
    .filter(each => /^(?:ins|del|cellIns|cellDel)$/.test(localName(each)))
    .flatMap(each => [each, ...comingsAndGoings(each)]);

function resolveTablePart(holder: LosslessNode, part: LosslessNode, resolution: Resolution): void {
  const properties = first(part, hasLocalName(part, 'tr') ? 'trPr' : 'tcPr');
  // Somebody may have deleted the row that somebody else put in.
  const records = properties ? comingsAndGoings(properties) : [];
  const chosen = records.filter(resolution.isChosen);
  if (chosen.some(record => goes(record, resolution.accept))) {
    remove(holder, part);
    return;
  }
  for (const record of chosen) {
    remove(properties!, record);
    for (const each of records) remove(each, record);
    const [other] = comingsAndGoings(record);
    if (!other || chosen.includes(other)) continue;
    const name = `${resolution.context.prefix}:${localName(other)}`;
    insertInOrder(properties!, create(name, attributes(other)));
  }
  if (properties) resolveMerge(properties, resolution);
  resolveBlocks(part, resolution);
  // A row without cells, and a table without rows, are none.
  if (hasLocalName(part, 'tr') && first(part, 'tc') === undefined && first(part, 'sdt') === undefined)
    remove(holder, part);
}

/** The text of a paragraph whose end went runs on into the next one. */
function joinWithNext(
  holder: LosslessNode,
  paragraph: LosslessNode,
  { accept, context, places }: Resolution,
): void {
  const siblings = elements(holder);
  const behind = siblings.slice(siblings.indexOf(paragraph) + 1);
  const next = behind.find(each => !isRangeMark(each) && !isEmptyTable(each));
  const { length } = paragraphText(paragraph);
  const staysNew = next && first(first(first(next, 'pPr'), 'rPr'), 'ins');
  const newText = accept || staysNew ? undefined : insertionOf(paragraph);
  if (next && hasLocalName(next, 'p')) {
    // Ranges that begin or end between the two do so in the text now.
    for (const each of behind.slice(0, behind.indexOf(next))) {
      remove(holder, each);
      if (isRangeMark(each)) opened(paragraph).children.push(each);
    }
    const [joined] = replaceContent(context, holder, [paragraph, next], length, 0, [
      { content: [] },
    ]).paragraphs;
    if (joined) places?.join(paragraph, next, joined, length);
    // Where neither has text, the one that stays is the one below.
    if (joined && paragraphText(joined) === '') setAs(joined, next);
    else if (joined && newText) rememberSettings(context, joined, next, newText);
  } else if (siblings.filter(isBlock).length > 1) {
    const left = flattenInline(paragraph)
      .map(item => item.node)
      .filter(node => !isEmptyRun(node));
    // Ranges may also begin and end between paragraphs.
    if (left.every(isRangeMark)) holder.children.splice(holder.children.indexOf(paragraph), 1, ...left);
  }
}

/** Who put in all text of a paragraph: that is still to be decided on, and may leave the next one as it was. */
function insertionOf(paragraph: LosslessNode): TrackingStamp | undefined {
  const records = flattenInline(paragraph).flatMap(({ text, wrappers }) =>
    text === '' ? [] : [wrappers.find(each => hasLocalName(each, 'ins'))],
  );
  return records.every(each => each !== undefined) ? stampOf(records[0]) : undefined;
}

function setAs(paragraph: LosslessNode, model: LosslessNode): void {
  const { children } = opened(paragraph);
  const rest = children.filter(each => typeof each === 'string' || !hasLocalName(each, 'pPr'));
  paragraph.children = [...elements(model, 'pPr').map(cloneTree), ...rest];
}

/** All of its rows went. */
const isEmptyTable = (node: LosslessNode) => hasLocalName(node, 'tbl') && tableRows(node).length === 0;
const isBlock = (node: LosslessNode) => /^(?:p|tbl|sdt)$/.test(localName(node));
const isEmptyRun = (node: LosslessNode) =>
  hasLocalName(node, 'r') &&
  elements(node).every(each => /^(?:rPr|lastRenderedPageBreak)$/.test(localName(each)));
const isRangeMark = (node: LosslessNode) =>
  /^(?:bookmark|commentRange|perm|moveFromRange|moveToRange)(?:Start|End)$/.test(localName(node));

/** Tables that lost all rows are gone, and a cell ends with a paragraph. */
export function tidyTables(holder: LosslessNode, prefix: string): void {
  for (const block of elements(holder)) {
    if (Object.isFrozen(block)) continue;
    if (hasLocalName(block, 'tbl') && !elements(block).some(each => /^(?:tr|sdt)$/.test(localName(each))))
      remove(holder, block);
    else if (!hasLocalName(block, 'p')) tidyTables(block, prefix);
  }
  if (hasLocalName(holder, 'tc') && !endsWithParagraph(holder))
    opened(holder).children.push(emptyParagraph(prefix));
}

/** A cell's last paragraph may stand in a control. */
function endsWithParagraph(holder: LosslessNode | undefined): boolean {
  const last = holder && elements(holder).findLast(isBlock);
  if (last && hasLocalName(last, 'sdt')) return endsWithParagraph(first(last, 'sdtContent'));
  return last !== undefined && hasLocalName(last, 'p');
}
