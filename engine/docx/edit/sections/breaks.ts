// Breaks at the caret: of the page, the column and the section.
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { hasCoverPage } from '#docx/edit/blocks/cover-page.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { trackSection } from '#docx/edit/format/tracked-format.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { isInOuterTable, splitTable } from '#docx/edit/tables/commands/split-table.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { BODY } from '#docx/model/addresses.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { copiedSection, goOnAsBefore, selectedSections, writeSection } from './section-properties.ts';

/**
 * Text behind the caret goes to the next page or column. The break of a page stands in a paragraph of its own, that of a
 * column at the start of the text behind it, which other programs would set a line lower. Rows go there with the rest of
 * their table.
 */
export const insertBreak =
  (type: 'page' | 'column'): WordCommand =>
  edit => {
    const { prefix, range } = edit;
    if (isInOuterTable(edit.document, edit.selection.focus.paragraph))
      return splitTable(type === 'page')(edit);
    const part = create(`${prefix}:br`, { [`${prefix}:type`]: type });
    const run = create(`${prefix}:r`, {}, [part]);
    const alone = ownParagraph(edit);
    const joins = type === 'column' && !alone.paragraph;
    const lines = [{ content: [run], ...alone }, ...(joins ? [] : [{ content: [] }])];
    const isAtStart = range.start.offset === 0;
    return { anchor: replaceWith(edit, range, isAtStart ? lines : [{ content: [] }, ...lines]).caret };
  };

/** A number belongs to the text, not to the break before it; headings may get one later. */
function ownParagraph({ document, prefix, range }: WordEdit): { readonly paragraph?: LosslessNode } {
  const model = paragraphModel(document, range.start.paragraph);
  const isCounted = model?.listFormat !== undefined || model?.style.outlineLevel !== undefined;
  return isCounted ? { paragraph: create(`${prefix}:p`) } : {};
}

export type SectionBreak = 'nextPage' | 'continuous' | 'evenPage' | 'oddPage';

/** The text before the caret ends a section like the present one; the rest begins with the break. */
export const insertSectionBreak =
  (type: SectionBreak): WordCommand =>
  edit => {
    const { prefix } = edit;
    const [control, table] = [endedControl(edit), begunTable(edit)];
    if (!control && !table) requireBody(edit, edit.range.start.paragraph);
    const [index = 0] = selectedSections(edit);
    const section = writeSection(edit, index);
    const copy = copiedSection(section);
    const settle = trackSection(edit, section, edit.trackFormats);
    goOnAsBefore(section);
    // The first page differs for the cover alone: the next section begins with its number.
    if (index === 0 && hasCoverPage(edit.document)) setProperty(section, `${prefix}:titlePg`, null);
    setProperty(section, `${prefix}:type`, type === 'nextPage' ? null : { [`${prefix}:val`]: type });
    settle();
    if (control) return { anchor: { paragraph: endBehind(edit, control, copy), offset: 0 } };
    if (table) return endBefore(edit, table, copy);
    const isAtStart = edit.range.start.offset === 0;
    const ended = { content: [], ...(isAtStart && ownParagraph(edit)) };
    const { paragraphs, caret } = replaceWith(edit, edit.range, [ended, { content: [] }]);
    const before = paragraphs[paragraphs.indexOf(caret.paragraph) - 1]!;
    putSection(ensure(before, `${prefix}:pPr`), copy);
    return { anchor: caret };
  };

/** The table of contents, or another control of the body, at whose end the caret stands. */
function endedControl({ document, selection, range }: WordEdit): LosslessNode | undefined {
  const { paragraph, offset } = range.start;
  const path = document.pathOf(paragraph);
  const control = path[document.bodyPath.length];
  const isEnd = isCaret(selection) && offset === document.paragraph(paragraph)!.text.length;
  if (!isEnd || !control || !hasLocalName(control, 'sdt')) return undefined;
  const next = document.paragraph(paragraph + 1) && document.pathOf(paragraph + 1);
  return next?.includes(control) ? undefined : control;
}

/** The table of the body with whose first text the selection begins: all of it goes into the next section. */
function begunTable({ document, range: { start } }: WordEdit): LosslessNode | undefined {
  const table = document.pathOf(start.paragraph)[document.bodyPath.length];
  if (start.offset > 0 || !table || !hasLocalName(table, 'tbl')) return undefined;
  const isFirst = start.paragraph === 0 || !document.pathOf(start.paragraph - 1).includes(table);
  return isFirst && document.story.address === BODY ? table : undefined;
}

function endBefore(edit: WordEdit, table: LosslessNode, section: LosslessNode): undefined {
  const { prefix, body } = edit;
  const end = create(`${prefix}:p`, {}, [create(`${prefix}:pPr`, {}, [section])]);
  body.children.splice(body.children.indexOf(edit.current(table)), 0, end);
}

/** Ends the section in a paragraph behind the control, and gives the one with which the next begins. */
function endBehind(edit: WordEdit, control: LosslessNode, section: LosslessNode): LosslessNode {
  const { prefix, document, body, range } = edit;
  const end = create(`${prefix}:p`, {}, [create(`${prefix}:pPr`, {}, [section])]);
  const next = document.paragraph(range.start.paragraph + 1);
  const behind = next ? edit.current(next.node) : create(`${prefix}:p`);
  const at = body.children.indexOf(edit.current(control)) + 1;
  body.children.splice(at, 0, end, ...(next ? [] : [behind]));
  return behind;
}

/** Fails for a paragraph in which no section can end. */
export function requireBody({ document }: WordEdit, paragraph: number): void {
  if (document.story.address !== BODY || document.parentOf(paragraph) !== document.body)
    throw new UserFacingError(tr('A section can only end in the text itself, not in a table or a header.'));
}

/** A paragraph with these properties ends the section. */
export function putSection(paragraph: LosslessNode, section: LosslessNode): void {
  const properties = opened(paragraph);
  const record = properties.children.findIndex(
    each => typeof each !== 'string' && hasLocalName(each, 'pPrChange'),
  );
  const old = first(properties, 'sectPr');
  const kept = properties.children.filter(each => each !== old);
  kept.splice(record < 0 ? kept.length : record, 0, section);
  properties.children = kept;
}
