// Footnotes and endnotes.
import { type NoteKind, nextNote, noteBefore } from '#docx/edit/notes/insert-note.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openNoteOptions } from '#pages/word/dialogs/note-options.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const conversions = [
  ['endnote', tr('Footnotes to Endnotes')],
  ['footnote', tr('Endnotes to Footnotes')],
  ['swapped', tr('Swap Footnotes and Endnotes')],
] as const;

export const noteConversions = conversions.map(([become]) => `note.become.${become}`);

export const noteCommands: CommandArea = view => {
  const enabled = !view.readOnly && view.stories.isBody;
  const { section } = view;
  const insert = (kind: NoteKind, label: string, icon: string, shortcut: string) =>
    command(
      `note.${kind}`,
      label,
      () => {
        view.apply({ op: 'insert_note', note: kind });
        const note = noteBefore(view.session.document, view.selection.focus);
        if (note) view.stories.write(note);
      },
      { icon, shortcut, enabled },
    );
  const goTo = (by: 1 | -1) => () => {
    const next = nextNote(view.session.document, view.selection.focus, by);
    if (next) view.select({ anchor: next, focus: next });
    else view.host.notify(tr('There are no more notes.'));
  };
  return [
    command('note.next', tr('Next Note'), goTo(1), { enabled: view.stories.isBody }),
    command('note.previous', tr('Previous Note'), goTo(-1), { enabled: view.stories.isBody }),
    insert('footnote', tr('Insert Footnote'), 'DocumentFooter', 'Mod+Alt+F'),
    insert('endnote', tr('Insert Endnote'), 'DocumentEndnote', 'Mod+Alt+D'),
    ...conversions.map(([become, label]) =>
      command(`note.become.${become}`, label, () => view.apply({ op: 'convert_notes', become }), { enabled }),
    ),
    command(
      'note.options',
      tr('Footnotes and Endnotes…'),
      () => {
        if (section) openNoteOptions(view, section);
      },
      { icon: 'Options', enabled: !view.readOnly && section !== undefined },
    ),
  ];
};
