// The edits of how text and paragraphs look.
import { oneOf } from '#core/checks/value-checks.ts';
import { kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { clearAllLooks, plainParagraphs } from './clear-look.ts';
import { formatParagraphs } from './format-paragraphs.ts';
import { formatText } from './format-text.ts';
import { type ParagraphLook, paragraphLook, paragraphLookChecks } from './paragraph-look.ts';
import { type TextLook, textLook, textLookChecks } from './text-look.ts';

export const formatKinds = {
  format_text: kind<TextLook>({
    fields: textLookChecks,
    step: () => tr('Font'),
    command: look => formatText(textLook(look)),
    repeats: true,
    help: 'Changes how text looks; sizes in points, colors as #rrggbb.',
  }),
  format_paragraphs: kind<ParagraphLook>({
    fields: paragraphLookChecks,
    step: () => tr('Paragraph'),
    command: look => formatParagraphs(...paragraphLook(look)),
    repeats: true,
    help: 'Changes how paragraphs are set; lengths in points, “lines” as a number of lines.',
  }),
  clear_formatting: kind<{ readonly what: 'all' | 'paragraphs' }>({
    fields: { what: oneOf('all', 'paragraphs') },
    step: ({ what }) => (what === 'all' ? tr('Clear Formatting') : tr('Reset Paragraph')),
    command: ({ what }) => (what === 'all' ? clearAllLooks : plainParagraphs(false)),
    repeats: true,
    help: 'Leaves text and paragraphs as their style has them.',
  }),
};
