// Dates and slide numbers inside text. Where no text is open, they are meant for the edge of slides.
import type { SlideTextRun } from '#drawing/model/text.ts';
import { dateFieldChoices, dateFieldText, dateFieldTypes } from '#formats/dates/date-field-text.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { languageChoices } from '#pages/shared/dialogs/language-choices.ts';
import { openFooterDialog } from '#pages/slides/commands/deck/footer-dialog.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { lookInPlaceOf, replaceLines } from '#pages/slides/typing/edit-lines.ts';
import { ordered } from '#pages/slides/typing/text-range.ts';
import { lineOf } from '#pptx/edit/text/runs/line-runs.ts';
import { tr } from '#types/tr.ts';

/** Puts a run in the place of what is selected in the open text; it looks like the text that was there. */
function insertRun(view: SlideRooms, name: string, run: SlideTextRun): void {
  // Without open text there is no place for the run, and nothing happens; the commands open the
  // footer dialog in that case.
  const { open } = view.typing;
  if (!open) return;
  // `ordered` puts the range in reading order, so a selection made backwards also takes the
  // paragraph where it begins, not the one where the drag began.
  const line = open.lines[ordered(open.range).start.paragraph]!;
  // The run is spread last, so its own text, language and field type win over the look that was
  // found, while font, size and the like come from there.
  const whole = { ...lookInPlaceOf(open.lines, open.range), ...run };
  view.typing.write(name, open, replaceLines(open.lines, open.range, [lineOf(line, [whole])]));
}

function openDateForm(view: SlideRooms): void {
  const { open } = view.typing;
  if (!open) {
    openFooterDialog(view);
    return;
  }
  // The language at the selection is handed to `languageChoices`, whose first entry then serves as
  // the form's starting value.
  const own = lookInPlaceOf(open.lines, open.range).lang;
  const languages = languageChoices(own);
  // These values start the form and also fill in, below, for whatever the answer of the form
  // doesn't state.
  const usual = { language: languages[0]!.value, type: dateFieldTypes[0]!, updates: false };
  const fields = [
    { id: 'language', label: tr('Language'), kind: 'choice', value: usual.language, choices: languages },
    {
      id: 'type',
      label: tr('Format'),
      kind: 'choice',
      value: usual.type,
      choices: dateFieldChoices(usual.language, new Date()),
    },
    { id: 'updates', label: tr('Update automatically'), kind: 'switch', value: usual.updates },
  ] as const;
  openForm(view, tr('Date & Time'), [{ fields }], changed => {
    // `changed` goes last, so what the person chose replaces the starting values, and confirming
    // an untouched form still has a language and a type.
    const { language: lang, type, updates } = { ...usual, ...changed };
    // The date is taken again when the form is confirmed, and written in the language chosen
    // there. Without `updates` the spread adds nothing and the run is plain text; with it, the run
    // also carries its type as a field.
    const text = dateFieldText(type, lang, new Date());
    insertRun(view, tr('Date & Time'), { text, lang, ...(updates && { fieldType: type }) });
  });
}

/**
 * Both commands need a slide and a deck that may be changed, but no open text, as each has the
 * footer dialog to fall back on.
 */
export const fieldCommands = commandTable(
  (view: SlideRooms) => ({ view, enabled: !view.readOnly && view.slide !== undefined }),
  [
    {
      id: 'insert.dateField',
      label: tr('Date & Time…'),
      icon: 'CalendarLtr',
      shortcut: 'Alt+Shift+D Alt+Shift+T',
      run: ({ view }) => openDateForm(view),
    },
    {
      id: 'insert.slideNumber',
      label: tr('Slide Number'),
      icon: 'NumberSymbol',
      run({ view }) {
        // `current` counts from 0, so the first slide of a deck that starts at 5 gets 0 + 5 = "5".
        // The text is what shows now; the field type marks it as a number that belongs to the
        // slide.
        const text = String(view.current + view.deck.firstSlideNum);
        if (view.typing.open) insertRun(view, tr('Slide Number'), { text, fieldType: 'slidenum' });
        else openFooterDialog(view);
      },
    },
  ],
  {
    ribbon: {
      insert: [
        {
          label: tr('Text'),
          controls: [button('insert.dateField', true), rows, button('insert.slideNumber', true)],
        },
      ],
    },
  },
);
