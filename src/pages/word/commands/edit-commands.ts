// Undo, the clipboard, selecting.
import { isCaret } from '#docx/edit/document/positions.ts';
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import type { EditSource, PainterSource } from '#pages/shared/commands/edit-commands.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { editable } from './command-list.ts';

/**
 * The flags and names are read when this is called, while the functions ask the view again when
 * they run. Copying needs a selected range or a shown object. `enabled` follows `readOnly` here,
 * where the painter below follows `mayEdit`.
 */
export const editSource = (view: WordWriting): EditSource => ({
  enabled: !view.readOnly,
  canCopy: !isCaret(view.selection) || view.objects.shown !== undefined,
  undoName: view.session.undoName,
  redoName: view.session.redoName,
  repeatName: view.repeated?.name,
  undo: () => view.undo(),
  redo: () => view.redo(),
  repeat: () => view.repeated?.again(),
  copy: cut => view.clipboard.copy(cut),
  paste: () => view.clipboard.paste(),
  // The form field gets the first chance; the whole text is selected only if `selectField` returns
  // something falsy.
  selectAll: () => {
    if (!view.forms.selectField()) view.selectAll();
  },
  find: replace => view.find.open(replace),
  findNext: () => view.find.next(),
});

export const painterSource = (view: WordWriting): PainterSource => ({
  enabled: view.mayEdit,
  isPainting: view.format.isPainting,
  togglePainter: () => view.format.togglePainter(),
});

/**
 * The rows share the facts of `editable`. Copying formatting brings its own `now`, since it
 * doesn't depend on the right to edit.
 */
export const moreEditCommands = commandTable(editable, [
  {
    id: 'format.copy',
    label: tr('Copy Formatting'),
    shortcut: 'Mod+Alt+C Mod+Shift+C',
    now: always,
    run: ({ view }) => view.format.copyLook(),
  },
  {
    id: 'format.paste',
    label: tr('Paste Formatting'),
    shortcut: 'Mod+Alt+V',
    run: ({ view }) => view.format.pasteLook(),
  },
  {
    id: 'edit.pasteMerged',
    label: tr('Paste and Merge Formatting'),
    // The first argument is left undefined so that 'merge' lands in the second.
    run: ({ view }) => view.clipboard.paste(undefined, 'merge'),
  },
  {
    id: 'edit.pasteText',
    label: tr('Paste Text Only'),
    icon: 'ClipboardTextLtr',
    shortcut: 'Mod+Shift+V',
    run: ({ view }) => view.clipboard.pasteText(),
  },
]);
