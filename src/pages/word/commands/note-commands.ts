// Footnotes and endnotes.
import { type NoteKind, nextNote, noteBefore } from '#docx/edit/notes/insert-note.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openNoteOptions } from '#pages/word/dialogs/note-options.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { apply } from './command-list.ts';

const conversions = [
  ['endnote', tr('Footnotes to Endnotes')],
  ['footnote', tr('Endnotes to Footnotes')],
  ['swapped', tr('Swap Footnotes and Endnotes')],
] as const;

export const noteConversions = conversions.map(([become]) => `note.become.${become}`);

const insert = (note: NoteKind, label: string, icon: string, shortcut: string) => ({
  id: `note.${note}`,
  label,
  icon,
  shortcut,
  run({ view }: { readonly view: WordView }) {
    view.apply({ op: 'insert_note', note });
    const written = noteBefore(view.session.document, view.selection.focus);
    if (written) view.stories.write(written);
  },
});

const goTo = (id: string, label: string, by: 1 | -1) => ({
  id: `note.${id}`,
  label,
  now: ({ view }: { readonly view: WordView }) => ({ enabled: view.stories.isBody }),
  run({ view }: { readonly view: WordView }) {
    const next = nextNote(view.session.document, view.selection.focus, by);
    if (next) view.select({ anchor: next, focus: next });
    else view.host.notify(tr('There are no more notes.'));
  },
});

export const noteCommands = commandTable(
  (view: WordView) => ({ view, enabled: !view.readOnly && view.stories.isBody }),
  [
    goTo('next', tr('Next Note'), 1),
    goTo('previous', tr('Previous Note'), -1),
    insert('footnote', tr('Insert Footnote'), 'DocumentFooter', 'Mod+Alt+F'),
    insert('endnote', tr('Insert Endnote'), 'DocumentEndnote', 'Mod+Alt+D'),
    ...conversions.map(([become, label]) => ({
      id: `note.become.${become}`,
      label,
      run: apply({ op: 'convert_notes', become }),
    })),
    {
      id: 'note.options',
      label: tr('Footnotes and Endnotes…'),
      icon: 'Options',
      now: ({ view }) => ({ enabled: !view.readOnly && view.section !== undefined }),
      run: ({ view }) => openNoteOptions(view, view.section!),
    },
  ],
);
