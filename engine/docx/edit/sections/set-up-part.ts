// Other columns, paper or margins for a part of the text: it gets a section of its own.
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isCaret,
  type OrderedSelection,
  samePosition,
  type WordPosition,
} from '#docx/edit/document/positions.ts';
import { trackSection } from '#docx/edit/format/tracked-format.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { setMarkRevision } from '#docx/edit/text/mark-revisions.ts';
import { emptyParagraph } from '#docx/edit/text/paragraph-marks.ts';
import { replaceContent } from '#docx/edit/text/replace-range.ts';
import { BODY } from '#docx/model/addresses.ts';
import { putSection, requireBody } from './breaks.ts';
import { applySetup, type PageSetup } from './page-setup.ts';
import {
  copiedSection,
  goOnAsBefore,
  sectionCount,
  selectedSections,
  writeSection,
} from './section-properties.ts';

/** Sets up the selected text, or all that follows the caret. The text around it keeps its pages. */
export const setUpPart =
  (setup: PageSetup, isAllBehind: boolean): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const { start } = range;
    const end = endOfWhole(document, range);
    const [firstTable, lastTable] = [start, end].map(({ paragraph }) => tableAround(edit, paragraph));
    if (!firstTable) requireBody(edit, start.paragraph);
    if (!lastTable) requireBody(edit, end.paragraph);
    const selected = selectedSections(edit);
    const [from, to] = [selected[0] ?? 0, isAllBehind ? sectionCount(document) - 1 : (selected.at(-1) ?? 0)];
    const last = document.paragraphCount - 1;
    const isToEnd =
      isAllBehind || samePosition(end, { paragraph: last, offset: document.paragraph(last)!.text.length });
    const isFromStart = start.paragraph === 0 && start.offset === 0;
    const behind = isToEnd ? undefined : writeSection(edit, to);
    const own = behind && copiedSection(behind);
    const before = isFromStart ? undefined : copiedSection(writeSection(edit, from));
    const changed = Array.from({ length: to - from + (own ? 0 : 1) }, (_, at) =>
      writeSection(edit, from + at),
    );
    if (own) changed.push(own);
    const settled = [...changed, ...(behind ? [behind] : [])].map(section =>
      trackSection(edit, section, edit.trackFormats),
    );
    const begun = [...(before ? [changed[0]!] : []), ...(behind ? [behind] : [])];
    for (const section of begun) {
      goOnAsBefore(section);
      setProperty(section, `${prefix}:type`, { [`${prefix}:val`]: 'continuous' });
    }
    for (const section of changed) applySetup(section, setup, prefix);
    // Other paper needs a page of its own, columns don't.
    const isSamePaper = !setup.size && !setup.orientation && !setup.margins;
    if (!isSamePaper) for (const section of begun) setProperty(section, `${prefix}:type`, null);
    for (const settle of settled) settle();
    if (own && lastTable) endBehind(edit, lastTable, own);
    const ended = own && !lastTable ? endSection(edit, end, own) : undefined;
    const left = start.paragraph === end.paragraph ? ended?.before : undefined;
    if (before && firstTable) endBefore(edit, firstTable, before);
    const parted = before && !firstTable ? endSection(edit, start, before, left) : undefined;
    if (isCaret(edit.selection)) return parted && { anchor: { paragraph: parted.behind, offset: 0 } };
    const now = (paragraph: number) => edit.current(document.paragraph(paragraph)!.node);
    const isOne = start.paragraph === end.paragraph;
    const opening = parted?.behind ?? (isOne ? ended?.before : undefined) ?? now(start.paragraph);
    const closing = isOne ? opening : (ended?.before ?? now(end.paragraph));
    return {
      anchor: { paragraph: opening, offset: parted ? 0 : start.offset },
      focus: { paragraph: closing, offset: ended ? paragraphText(closing).length : end.offset },
    };
  };

/** Whole paragraphs before a content control end above it, not where it begins. */
function endOfWhole(document: WordEditingDocument, { start, end }: OrderedSelection): WordPosition {
  const last = end.paragraph - 1;
  const isWhole = end.offset === 0 && last >= start.paragraph;
  if (!isWhole || document.parentOf(end.paragraph) === document.parentOf(last)) return end;
  return { paragraph: last, offset: document.paragraph(last)!.text.length };
}

/** The table of the text in which a paragraph stands: it goes to the section as a whole. */
function tableAround({ document }: WordEdit, paragraph: number): LosslessNode | undefined {
  if (document.story.address !== BODY) return undefined;
  const block = document.pathOf(paragraph)[document.bodyPath.length];
  return block && hasLocalName(block, 'tbl') ? block : undefined;
}

function endBehind(edit: WordEdit, table: LosslessNode, section: LosslessNode): void {
  const { body } = edit;
  body.children.splice(body.children.indexOf(edit.current(table)) + 1, 0, endOf(edit, section));
}

/** In the paragraph above the table, unless there is none, or a section ends in it already. */
function endBefore(edit: WordEdit, table: LosslessNode, section: LosslessNode): void {
  const { body, document } = edit;
  const blocks = elements(document.body);
  const previous = edit.track ? undefined : blocks[blocks.indexOf(table) - 1];
  if (previous && hasLocalName(previous, 'p') && !first(first(edit.current(previous), 'pPr'), 'sectPr'))
    putSection(ensure(edit.own([...document.bodyPath, previous]), `${edit.prefix}:pPr`), section);
  else body.children.splice(body.children.indexOf(edit.current(table)), 0, endOf(edit, section));
}

/** A paragraph of its own, which takes the end along where the review rejects it. */
function endOf(edit: WordEdit, section: LosslessNode): LosslessNode {
  const paragraph = emptyParagraph(edit.prefix);
  const properties = ensure(paragraph, `${edit.prefix}:pPr`);
  putSection(properties, section);
  if (edit.track) setMarkRevision(edit, properties, 'ins', edit.track);
  return paragraph;
}

/**
 * Ends a section at a place, where need be in the midst of its paragraph: `left` is what an earlier call left of that.
 * Answers the paragraphs on both sides.
 */
function endSection(
  edit: WordEdit,
  { paragraph, offset }: WordPosition,
  section: LosslessNode,
  left?: LosslessNode,
): { readonly before: LosslessNode; readonly behind: LosslessNode } {
  const node = left ?? edit.paragraph(paragraph);
  const holder = edit.holder(paragraph);
  const siblings = elements(holder);
  const at = siblings.indexOf(node);
  const [previous, next] = [siblings[at - 1], siblings[at + 1]];
  const isAtEnd = !left && offset > 0 && offset === edit.document.paragraph(paragraph)!.text.length;
  if (edit.track && (offset === 0 || isAtEnd)) {
    const end = endOf(edit, section);
    holder.children.splice(holder.children.indexOf(node) + (isAtEnd ? 1 : 0), 0, end);
    return isAtEnd ? { before: node, behind: end } : { before: end, behind: node };
  }
  const [before, behind] =
    offset === 0 && isFree(previous)
      ? [edit.paragraph(paragraph - 1), node]
      : // Split, an entry of a list would leave an empty one behind it.
        isAtEnd && isFree(node) && next && /^(?:p|sdt|tbl)$/.test(localName(next))
        ? [node, edit.paragraph(paragraph + 1)]
        : replaceContent(edit, holder, [node], offset, offset, [{ content: [] }, { content: [] }], {
            track: edit.track,
          }).paragraphs;
  putSection(ensure(before!, `${edit.prefix}:pPr`), section);
  return { before: before!, behind: behind! };
}

/** A paragraph that ends no section yet. */
const isFree = (block: LosslessNode | undefined): boolean =>
  block !== undefined && hasLocalName(block, 'p') && !first(first(block, 'pPr'), 'sectPr');
