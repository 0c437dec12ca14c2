// Puts another document's content at the selection, with all that it needs from there.

import { sameBytes } from '#core/bytes/same-bytes.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { tidyCopiedBlock } from '#core/lossless/tidy-copied.ts';
import { inEditionOf } from '#core/package/edition.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { PastedBlocks } from '#docx/edit/blocks/pasted-blocks.ts';
import { carryComments } from '#docx/edit/clipboard/carried/carried-comments.ts';
import { carryLists } from '#docx/edit/clipboard/carried/carried-lists.ts';
import { carryNamespaces } from '#docx/edit/clipboard/carried/carried-namespaces.ts';
import { carryNotes } from '#docx/edit/clipboard/carried/carried-notes.ts';
import { carryParts, renewIds } from '#docx/edit/clipboard/carried/carried-parts.ts';
import { withRangesInside } from '#docx/edit/clipboard/carried/carried-ranges.ts';
import { carrySources } from '#docx/edit/clipboard/carried/carried-sources.ts';
import { carryStyles } from '#docx/edit/clipboard/carried/carried-styles.ts';
import type { NodeSelection } from '#docx/edit/document/positions.ts';
import { isTextBox } from '#docx/edit/document/story-name.ts';
import { putSection } from '#docx/edit/sections/breaks.ts';
import { beginsWithinSection } from '#docx/edit/sections/kept-section-end.ts';
import {
  copiedSection,
  endsSection,
  selectedSections,
  writeSection,
} from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { type CellPaste, pasteCells, pastedOverCells } from '#docx/edit/tables/commands/copied-cells.ts';
import { gridWidths, setGridWidths, sum } from '#docx/edit/tables/grid/column-widths.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { markBlockInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { type InsertedLine, lineOf } from '#docx/edit/text/replace-range.ts';
import { fillPlaceholder } from '#docx/edit/typing/placeholders.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { withoutRowsAtEnds } from '#docx/edit/typing/rows-at-ends.ts';
import { BODY } from '#docx/model/addresses.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';
import { ensureTheme } from '#drawing/theme/theme-part.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { pastedIntoCells } from './fill-cells.ts';
import { keepLooks } from './looks/kept-looks.ts';
import { setAs } from './looks/set-as.ts';
import { keepSourceLooks } from './looks/source-looks.ts';
import { nameStyledLists } from './looks/styled-numbers.ts';
import { withOwnPrefix } from './own-prefix.ts';
import { standAside } from './pasted-drawings.ts';
import { withoutSection } from './selected-blocks.ts';
import { unlinkTextBoxes } from './unlinked-boxes.ts';
import { blanksAround, hasBlankTooMany, withoutLastBlank } from './word-blanks.ts';

/**
 * The last paragraph of `source` runs on into the text behind the selection, in the look that it had. `isWords` tells
 * that whole words were copied.
 */
export const pasteDocument = (source: OfficePackage, isWords = false): WordCommand =>
  pasteBlocks(documentBlocks(source), isWords);

/** The same, in the look that it had where it comes from, whatever the styles of those names say here. */
export const pasteAsItWas = (source: OfficePackage, isWords = false): WordCommand =>
  pasteBlocks(edit => {
    const blocks = documentBlocks(source, nameStyledLists)(edit);
    keepSourceLooks(edit, blocks, source);
    return blocks;
  }, isWords);

const pasteBlocks =
  (from: PastedBlocks, isWords: boolean): WordCommand =>
  edit => {
    const blocks = from(edit);
    const last = blocks.at(-1);
    const endsWithText = last !== undefined && hasLocalName(last, 'p') && !isBare(last) && !endsSection(last);
    // Nothing stands behind it that would be set otherwise.
    const isAlone = blocks.length > 1 && endsWithText && isInEmptyParagraph(edit);
    if (!isAlone) keepLooks(edit, blocks);
    const selection = putBlocks(edit, blocks, isWords);
    if (selection && isAlone) setAs(edit, selection.anchor.paragraph, last);
    return selection;
  };

const isInEmptyParagraph = ({ document, range: { start, end } }: WordEdit): boolean =>
  start.paragraph === end.paragraph && isBare(document.paragraph(start.paragraph)!.node);

/** `ready` changes the copies while they still have the styles and lists of their own document. */
export const documentBlocks =
  (copied: OfficePackage, ready?: typeof nameStyledLists): PastedBlocks =>
  edit => {
    const source = inEditionOf(edit.document.package, copied);
    const part = mainDocumentPart(source);
    const body = first(first(storedTree(source, part))!, 'body')!;
    const stored = elements(body).filter(block => !hasLocalName(block, 'sectPr'));
    const blocks = withRangesInside(stored.map(cloneTree));
    ready?.(edit, blocks, source);
    bringAlong(edit, blocks, source, part);
    return blocks;
  };

/**
 * Readies copies from a part of another document to stand in the open story, with all that they need from there. Answers
 * to `knownComments`, which both documents have, stand below those of this one.
 */
export function bringAlong(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: OfficePackage,
  part: string,
  knownComments: ReadonlyMap<string, string> = new Map(),
): void {
  if (isTextBox(edit.document.story) && blocks.some(block => walk(block, 'txbxContent').length > 0))
    throw new UserFacingError(
      tr('A text box can’t stand in another one. Click into the text of the page first.'),
    );
  const root = first(storedTree(source, part))!;
  const main = mainDocumentPart(source);
  for (const block of blocks) withOwnPrefix(block, root, edit.prefix);
  const own = first(edit.document.tree)!;
  carryNamespaces(blocks, root, own, () => edit.open([own]));
  for (const block of blocks) tidyCopiedBlock(block, bindingsAt(own));
  renewIds(edit, blocks);
  for (const block of blocks) unlinkTextBoxes(block, edit.prefix);
  const from = { package: source, part: main };
  const notes = (['footnote', 'endnote'] as const).flatMap(kind => carryNotes(edit, blocks, kind, from));
  const comments = carryComments(edit, [...blocks, ...notes], source, main, knownComments);
  carryParts(edit, blocks, source, part);
  // Other programs show nothing of shapes whose colors no theme explains.
  if (blocks.some(block => walk(block, 'schemeClr').length > 0))
    ensureTheme(edit.parts, edit.document.model.part);
  const texts = [...blocks, ...notes, ...comments, ...newHeaders(edit, blocks)];
  const styles = carryStyles(edit, texts, stylesOf(source, main));
  const ids = new Map([...styles].map(([id, style]) => [id, attribute(style, 'styleId')!]));
  const lists = { package: source, part: source.related(main, 'numbering'), styles: ids };
  carryLists(edit, [...texts, ...styles.values()], lists);
  carrySources(edit, blocks, source);
}

/** The headers and footers that came along with sections. */
function newHeaders(edit: WordEdit, blocks: readonly LosslessNode[]): readonly LosslessNode[] {
  const { document, parts } = edit;
  const references = blocks.flatMap(block =>
    ['headerReference', 'footerReference'].flatMap(name => walk(block, name)),
  );
  const ids = new Set(references.map(each => attribute(each, 'id')));
  const targets = parts.relationships(document.story.part).filter(({ id }) => ids.has(id));
  return targets.flatMap(({ target }) =>
    parts.has(target) && !document.package.has(target) ? [first(parts.write(target))!] : [],
  );
}

/** Whether copied text looks the same in both documents, as it does when it comes from this one. */
export function looksAlike(document: OfficePackage, source: OfficePackage): boolean {
  const [own, copied] = [document, source].map(each =>
    ['styles', 'theme'].map(kind => {
      const part = each.related(mainDocumentPart(each), kind);
      return part !== undefined && each.has(part) ? each.bytes(part) : undefined;
    }),
  );
  return own!.every((bytes, at) => {
    const other = copied![at];
    return bytes && other ? sameBytes(bytes, other) : bytes === other;
  });
}

function stylesOf(source: OfficePackage, main: string): LosslessNode | undefined {
  const name = source.related(main, 'styles');
  return name !== undefined && source.has(name) ? first(storedTree(source, name)) : undefined;
}

/**
 * Paragraphs become lines at the caret; tables stand between the halves of its paragraph. Whole words get the blanks that
 * they need.
 */
export function putBlocks(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  isWords = false,
): NodeSelection | undefined {
  const [block, ...others] = blocks;
  if (!block) return undefined;
  const answer = others.length === 0 && hasLocalName(block, 'p') ? fillPlaceholder(edit, block) : undefined;
  if (answer) return answer;
  const intoCells = pastedIntoCells(edit, blocks) ?? pastedOverCells(edit, blocks);
  return intoCells?.(edit) ?? layBlocks(edit, blocks, isWords);
}

/** Sections keep their pages, and so does the text before them; only the text itself has any. */
function putSections(edit: WordEdit, blocks: readonly LosslessNode[]): NodeSelection {
  const { document, range } = edit;
  const isBody =
    document.story.address === BODY && document.parentOf(range.start.paragraph) === document.body;
  if (!isBody) return layBlocks(edit, blocks.map(withoutSection));
  const section = writeSection(edit, selectedSections(edit)[0] ?? 0);
  const above = copiedSection(section);
  // Rejected, the text would stay on the page before.
  if (!edit.track) runOnBehind(edit, section, blocks);
  return putBetween(edit, blocks, above);
}

/**
 * Behind a pasted part of a page, the rest of the present section stays on that page. A part that is pasted at the start
 * of the section begins as that did.
 */
function runOnBehind(edit: WordEdit, section: LosslessNode, blocks: readonly LosslessNode[]): void {
  const pasted = blocks.filter(endsSection).map(block => first(first(block, 'pPr'), 'sectPr')!);
  const typeOf = (each: LosslessNode) => attribute(first(each, 'type'), 'val') ?? 'nextPage';
  if (typeOf(pasted.at(-1)!) !== 'continuous') return;
  const setType = (each: LosslessNode, type: string) =>
    setProperty(each, `${edit.prefix}:type`, { [`${edit.prefix}:val`]: type });
  if (!beginsWithinSection(edit.document, edit.range) && typeOf(pasted[0]!) === 'continuous')
    setType(pasted[0]!, typeOf(section));
  setType(section, 'continuous');
}

/** The same, but a table never goes into the cells of the one around the caret: it stands within a cell. */
function layBlocks(edit: WordEdit, blocks: readonly LosslessNode[], isWords = false): NodeSelection {
  if (blocks.some(endsSection)) return putSections(edit, blocks);
  const [only, ...others] = blocks;
  if (only && others.length === 0) standAside(edit, [only]);
  if (blocks.every(block => hasLocalName(block, 'p')))
    return { anchor: replaceWith(edit, edit.range, spaced(edit, blocks.map(lineOf), isWords, blocks)).caret };
  return putBetween(edit, blocks);
}

/**
 * Whole blocks between the halves of the paragraph at the caret, which ends `section` where one is given. Text at both ends of
 * the blocks runs on from the first half and into the other one; text before a section stays apart from it.
 */
function putBetween(edit: WordEdit, blocks: readonly LosslessNode[], section?: LosslessNode): NodeSelection {
  const runsOn = (block: LosslessNode) =>
    blocks.length > 1 && hasLocalName(block, 'p') && !isBare(block) && !endsSection(block);
  const ends = [blocks[0]!, blocks.at(-1)!].map((block, at) =>
    runsOn(block) && !(section && at === 0) ? block : undefined,
  );
  const range = withoutRowsAtEnds(edit, edit.range);
  // Tracked, the text of a replaced paragraph stays: with an end of its own, an empty line would be left of it.
  const isBefore = edit.track && range.start.offset === 0 && !ends[0] && !section;
  const lines = ends
    .slice(isBefore ? 1 : 0)
    .map((block): InsertedLine => (block ? lineOf(block) : { content: [] }));
  const { caret, paragraphs } = replaceWith(edit, range, lines);
  const behind = caret.paragraph;
  const before = paragraphs[paragraphs.indexOf(behind) - 1];
  const holder = edit.holder(range.start.paragraph);
  const put = blocks.filter(
    (block, at) => !ends.includes(block) && !(at === blocks.length - 1 && isBare(block)),
  );
  if (hasLocalName(holder, 'tc')) for (const block of put) fitIntoCell(edit, block);
  if (edit.track) for (const block of put) markBlockInserted(edit, block, edit.track);
  holder.children.splice(holder.children.indexOf(behind), 0, ...put);
  // At the beginning of a section, there is no text before them.
  if (!before) return { anchor: caret };
  const siblings = elements(holder);
  const above = siblings.slice(0, siblings.indexOf(before)).at(-1);
  const isFirst = isBare(before) && (above === undefined || endsSection(above));
  if (section && !isFirst) {
    const properties = ensure(before, `${edit.prefix}:pPr`);
    // A number belongs to the text behind the caret.
    if (isBare(before)) opened(properties).children = elements(properties, 'rPr');
    putSection(properties, section);
  }
  if (isBare(before)) holder.children = holder.children.filter(each => each !== before);
  return { anchor: caret };
}

/** A table that is wider than the cell around the caret would cover the cells beside it. */
function fitIntoCell({ document, range, prefix }: WordEdit, block: LosslessNode): void {
  if (!hasLocalName(block, 'tbl')) return;
  const widths = gridWidths(block);
  const scale = (textWidthAt(document, range.start.paragraph) * 20) / sum(widths);
  if (scale >= 1) return;
  const narrower = widths.map(width => Math.max(1, width * scale));
  setGridWidths(block, narrower, prefix);
}

/** Whether nothing is lost with a paragraph: an empty one may still hold the end of a field or of a range. */
const isBare = (block: LosslessNode) =>
  hasLocalName(block, 'p') &&
  elements(block).every(each => /^(?:pPr|proofErr)$/.test(localName(each)) || isEmptyRun(each)) &&
  !endsSection(block);

const isEmptyRun = (node: LosslessNode) =>
  hasLocalName(node, 'r') &&
  elements(node).every(each => /^(?:rPr|lastRenderedPageBreak)$/.test(localName(each)));

/** Whether nothing but a table was copied. */
export function isTableAlone(source: OfficePackage): boolean {
  const body = first(first(storedTree(source, mainDocumentPart(source)))!, 'body')!;
  const [table, ...others] = elements(body).filter(block => !hasLocalName(block, 'sectPr'));
  return (
    table !== undefined && hasLocalName(table, 'tbl') && others.every(each => paragraphText(each) === '')
  );
}

/** Pastes a copied table in another way than the usual one: as a table within the cell, or into cells as told. */
export const pasteTable =
  (source: OfficePackage, way: CellPaste | 'nest'): WordCommand =>
  edit => {
    const blocks = documentBlocks(source)(edit);
    return way === 'nest' ? layBlocks(edit, blocks) : pasteCells(way, blocks[0]!)(edit);
  };

/** The lines with blanks at both ends, where the words in them need any. */
export function spaced(
  edit: WordEdit,
  lines: readonly InsertedLine[],
  isWords: boolean,
  blocks: readonly LosslessNode[],
): readonly InsertedLine[] {
  const [line, ...others] = lines;
  if (!isWords || !line || others.length > 0) return lines;
  const words = paragraphText(blocks[0]!);
  const [before, after] = blanksAround(edit, words);
  const content = hasBlankTooMany(edit, words) ? withoutLastBlank(line.content) : line.content;
  return [{ ...line, content: [before, ...content, after].filter(each => each !== '') }];
}
