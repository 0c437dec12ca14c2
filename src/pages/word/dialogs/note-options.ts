// Asks where footnotes and endnotes stand, and how they are numbered.
import { type NoteSetup, setUpNotes } from '#docx/edit/notes/note-options.ts';
import { together } from '#docx/edit/session/together.ts';
import { noteSettings } from '#docx/layout/notes/page-labels.ts';
import type { NoteKind } from '#docx/model/notes.ts';
import type { WordSection } from '#docx/model/section.ts';
import {
  choicesOf,
  type FormField,
  type FormGroup,
  type FormValues,
} from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Lets the lists below be written as bare pairs of value and label.
 */
const choices = (...all: readonly (readonly [value: string, label: string])[]) => choicesOf(all);

/**
 * The first of each pair is also what the dialog shows when the settings name no position, so the
 * order matters.
 */
const positions = {
  footnote: choices(['pageBottom', tr('Bottom of page')], ['beneathText', tr('Below text')]),
  endnote: choices(['docEnd', tr('End of document')], ['sectEnd', tr('End of section')]),
};

const formats = choices(
  ['decimal', '1, 2, 3'],
  ['lowerLetter', 'a, b, c'],
  ['upperLetter', 'A, B, C'],
  ['lowerRoman', 'i, ii, iii'],
  ['upperRoman', 'I, II, III'],
  ['chicago', '*, †, ‡'],
);

/**
 * Endnotes can't start anew on each page, so that choice is offered for footnotes only.
 */
const restarts = {
  footnote: choices(
    ['continuous', tr('Continuous')],
    ['eachSect', tr('Restart each section')],
    ['eachPage', tr('Restart each page')],
  ),
  endnote: choices(['continuous', tr('Continuous')], ['eachSect', tr('Restart each section')]),
};

/**
 * Choices hold strings, so the count is turned into one for the field and back into a number in
 * setupOf. 0 means that notes follow the columns of the text.
 */
const columns = choices(['0', tr('Those of the text')], ['1', '1'], ['2', '2'], ['3', '3'], ['4', '4']);

export function openNoteOptions(view: WordEditor, section: WordSection): void {
  const { model } = view.session.document;
  // Builds the fields for one kind from the settings that hold for this section, with the usual
  // values where nothing is set.
  const group = (kind: NoteKind, label: string): FormGroup => {
    const { position, format, start = 1, restart = 'continuous' } = noteSettings(model, kind, section);
    const usual = kind === 'footnote' ? 'decimal' : 'lowerRoman';
    // Both kinds have fields of the same names in one form, so the kind goes in front, as in
    // footnote.format. setupOf looks them up by the same pattern.
    const choice = (
      id: string,
      name: string,
      value: string,
      list: ReturnType<typeof choices>,
    ): FormField => ({
      id: `${kind}.${id}`,
      label: name,
      kind: 'choice',
      value,
      choices: list,
    });
    return {
      label,
      fields: [
        choice('position', tr('Location'), position ?? positions[kind][0]!.value, positions[kind]),
        choice('format', tr('Number format'), format ?? usual, formats),
        { id: `${kind}.start`, label: tr('Start at'), kind: 'number', value: start, least: 1, most: 16383 },
        choice('restart', tr('Numbering'), restart, restarts[kind]),
        ...(kind === 'footnote'
          ? [choice('columns', tr('Columns'), String(section.footnoteColumns ?? 0), columns)]
          : []),
      ],
    };
  };
  const groups = [group('footnote', tr('Footnotes')), group('endnote', tr('Endnotes'))];
  openForm(view, tr('Footnotes and Endnotes'), groups, changed => {
    // A kind without changes gives no command. Changes to both kinds are joined into one edit
    // rather than two.
    const commands = (['footnote', 'endnote'] as const).flatMap(kind => {
      const setup = setupOf(kind, changed);
      return Object.keys(setup).length > 0 ? [setUpNotes(kind, setup)] : [];
    });
    if (commands.length > 0) view.edit(tr('Footnotes and Endnotes'), together(...commands));
  });
}

function setupOf(kind: NoteKind, changed: FormValues): NoteSetup {
  const of = (name: string) => changed[`${kind}.${name}`];
  // The names stand in the order of the variables that take them; moving one without the other
  // would mix up the settings. Endnotes have no field for columns, so their count stays undefined.
  const [position, format, start, restart, count] = ['position', 'format', 'start', 'restart', 'columns'].map(
    of,
  );
  // Only touched fields become keys, which is how the caller sees that a kind has nothing to set.
  // A start typed as 2.6 is rounded to 3.
  return {
    ...(position !== undefined && { position: String(position) }),
    ...(format !== undefined && { format: String(format) }),
    ...(start !== undefined && { start: Math.round(Number(start)) }),
    ...(restart !== undefined && { restart: String(restart) }),
    ...(count !== undefined && { columns: Number(count) }),
  };
}
