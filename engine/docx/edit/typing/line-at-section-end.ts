// The empty paragraph that carries a section's end takes no line, so nobody would see the caret in it.
import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { ensure } from '#core/lossless/properties.ts';
import { putSection } from '#docx/edit/sections/breaks.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { setMarkRevision } from '#docx/edit/text/mark-revisions.ts';
import { emptyParagraph } from '#docx/edit/text/paragraph-marks.ts';

/** Where a command leaves the caret in such a paragraph, that becomes a line, and one behind it ends the section. */
export const inSight =
  (command: WordCommand): WordCommand =>
  edit => {
    const selection = command(edit);
    const paragraph = selection?.anchor.paragraph;
    if (!paragraph || !endsSection(paragraph) || paragraphText(paragraph) !== '') return selection;
    const holder = edit.holder(edit.range.start.paragraph);
    const siblings = elements(holder).filter(each => /(?:^|:)(?:p|tbl|sdt)$/.test(each.name));
    const above = siblings[siblings.indexOf(paragraph) - 1];
    // Alone in its section, it has a line already.
    if (!above || endsSection(above)) return selection;
    const properties = first(paragraph, 'pPr')!;
    const section = first(properties, 'sectPr')!;
    remove(properties, section);
    if (edit.track) setMarkRevision(edit, properties, 'ins', edit.track);
    const end = emptyParagraph(edit.prefix);
    putSection(ensure(end, `${edit.prefix}:pPr`), section);
    holder.children.splice(holder.children.indexOf(paragraph) + 1, 0, end);
    return selection;
  };
