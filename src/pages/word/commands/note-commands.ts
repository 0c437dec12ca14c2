// Footnotes and endnotes.
import { type NoteKind, nextNote, noteBefore } from '#docx/edit/notes/insert-note.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { openNoteOptions } from '#pages/word/dialogs/note-options.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { apply } from './command-list.ts';

/**
 * Inserts footnotes and endnotes, steps from note to note, converts one kind into the other and
 * opens the options. Both ways of inserting, with a number or with an own sign, end in
 * `writeNote`, which applies the operation, finds the new note from the caret and moves the
 * writing into it. Stepping works on the body text and so leaves an open note first.
 */
const conversions = [
  ['endnote', tr('Footnotes to Endnotes')],
  ['footnote', tr('Endnotes to Footnotes')],
  ['swapped', tr('Swap Footnotes and Endnotes')],
] as const;

export const noteConversions = ['note.sign', '', ...conversions.map(([become]) => `note.become.${become}`)];

/** Inserts a note and goes on in it; `sign` stands in the place of its number. */
function writeNote(view: WordWriting, note: NoteKind, sign = ''): void {
  // An empty sign spreads to nothing, so the operation then has no `sign` at all.
  view.apply({ op: 'insert_note', note, ...(sign && { sign }) });
  // Has to be read after the insertion, as the note is looked up from where the caret stands now.
  const { paragraph, offset } = view.selection.focus;
  // An own sign takes up characters before the caret, a number none: with `*` and the caret at
  // offset 5, the search starts from 4.
  const written = noteBefore(view.session.document, { paragraph, offset: offset - sign.length });
  if (written) view.stories.write(written);
}

function openOwnSign(view: WordWriting): void {
  const fields: readonly FormField[] = [
    {
      id: 'note',
      label: tr('Note'),
      kind: 'choice',
      value: 'footnote',
      choices: [
        { value: 'footnote', label: tr('Footnote') },
        { value: 'endnote', label: tr('Endnote') },
      ],
    },
    { id: 'sign', label: tr('Sign'), kind: 'text', value: '*' },
  ];
  // The defaults stand in for undefined only; an empty sign goes through and `writeNote` leaves it
  // out.
  openForm(view, tr('Note with Own Sign'), [{ fields }], ({ note = 'footnote', sign = '*' }) =>
    writeNote(view, note as NoteKind, String(sign)),
  );
}

const insert = (note: NoteKind, label: string, icon: string, shortcut: string) => ({
  id: `note.${note}`,
  label,
  icon,
  shortcut,
  run({ view }: { readonly view: WordWriting }) {
    writeNote(view, note);
  },
});

const goTo = (id: string, label: string, by: 1 | -1) => ({
  id: `note.${id}`,
  label,
  // Moving changes nothing, so the right to edit isn't asked for. It works from the body or a
  // note, but not from a header or text box.
  now: ({ view: { stories } }: { readonly view: WordWriting }) => ({
    enabled: stories.isBody || stories.place?.kind === 'note',
  }),
  run({ view }: { readonly view: WordWriting }) {
    // From within a note it goes on behind that note's place in the text.
    if (!view.stories.isBody) view.stories.close();
    // The selection is read after closing, so that the search starts in the body and not inside
    // the note.
    const next = nextNote(view.session.document, view.selection.focus, by);
    if (next) view.select({ anchor: next, focus: next });
    else view.host.notify(tr('There are no more notes.'));
  },
});

/**
 * Inserting and converting need the body text; rows that work elsewhere bring their own `enabled`.
 */
export const noteCommands = commandTable(
  (view: WordWriting) => ({ view, enabled: view.mayEdit && view.stories.isBody }),
  [
    goTo('next', tr('Next Note ¦below a page'), 1),
    goTo('previous', tr('Previous Note'), -1),
    insert('footnote', tr('Insert Footnote'), 'DocumentFooter', 'Mod+Alt+F'),
    insert('endnote', tr('Insert Endnote'), 'DocumentEndnote', 'Mod+Alt+D'),
    { id: 'note.sign', label: tr('Note with Own Sign…'), run: ({ view }) => openOwnSign(view) },
    ...conversions.map(([become, label]) => ({
      id: `note.become.${become}`,
      label,
      run: apply({ op: 'convert_notes', become }),
    })),
    {
      id: 'note.options',
      label: tr('Footnotes and Endnotes…'),
      icon: 'Options',
      // Asks for a section because `run` passes `section!`; unlike the inserting rows it doesn't
      // ask for the body.
      now: ({ view }) => ({ enabled: view.mayEdit && view.section !== undefined }),
      run: ({ view }) => openNoteOptions(view, view.section!),
    },
  ],
);
