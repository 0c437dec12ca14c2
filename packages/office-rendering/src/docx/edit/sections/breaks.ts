// Breaks at the caret: of the page, the column and the section.
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { isInOuterTable, splitTable } from '#docx/edit/tables/commands/split-table.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { BODY } from '#docx/model/addresses.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { copiedSection, selectedSections, writeSection } from './section-properties.ts';

/**
 * Text behind the caret goes to the next page or column; the break stands in a paragraph of its own. Rows go there
 * with the rest of their table.
 */
export const insertBreak =
  (type: 'page' | 'column'): WordCommand =>
  edit => {
    const { prefix, range } = edit;
    if (isInOuterTable(edit.document, edit.selection.focus.paragraph))
      return splitTable(type === 'page')(edit);
    const part = create(`${prefix}:br`, { [`${prefix}:type`]: type });
    const run = create(`${prefix}:r`, {}, [part]);
    const lines = [{ content: [run] }, { content: [] }];
    const isAtStart = range.start.offset === 0;
    return { anchor: replaceWith(edit, range, isAtStart ? lines : [{ content: [] }, ...lines]).caret };
  };

export type SectionBreak = 'nextPage' | 'continuous' | 'evenPage' | 'oddPage';

/** The text before the caret ends a section like the present one; the rest begins with the break. */
export const insertSectionBreak =
  (type: SectionBreak): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    const holder = document.parentOf(edit.range.start.paragraph);
    if (document.story.address !== BODY || holder !== document.body)
      throw new UserFacingError(tr('A section can only end in the text itself, not in a table or a header.'));
    const section = writeSection(edit, selectedSections(edit)[0] ?? 0);
    const copy = copiedSection(section);
    setProperty(section, `${prefix}:type`, type === 'nextPage' ? null : { [`${prefix}:val`]: type });
    const { paragraphs, caret } = replaceWith(edit, edit.range, [{ content: [] }, { content: [] }]);
    const before = paragraphs[paragraphs.indexOf(caret.paragraph) - 1]!;
    putSection(opened(ensure(before, `${prefix}:pPr`)), copy);
    return { anchor: caret };
  };

function putSection(properties: LosslessNode, section: LosslessNode): void {
  const record = properties.children.findIndex(
    each => typeof each !== 'string' && hasLocalName(each, 'pPrChange'),
  );
  const old = first(properties, 'sectPr');
  const kept = properties.children.filter(each => each !== old);
  kept.splice(record < 0 ? kept.length : record, 0, section);
  properties.children = kept;
}
