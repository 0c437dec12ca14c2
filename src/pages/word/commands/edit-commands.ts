// Undo, the clipboard, selecting.
import { isCaret } from '#docx/edit/document/positions.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { readClipboardText, writeClipboard } from '#pages/shared/clipboard.ts';
import { tr } from '#types/tr.ts';
import { type CommandArea, command } from './command-list.ts';

export const editCommands: CommandArea = view => {
  const { session, typing } = view;
  const { undoName, redoName } = session;
  const isSelected = !isCaret(view.selection);
  const copy = () => writeClipboard({ text: typing.selectedText() });
  return [
    command('edit.undo', undoName ? tr('Undo {step}', { step: undoName }) : tr('Undo'), () => view.undo(), {
      shortcut: 'Mod+Z',
      icon: 'ArrowUndo',
      enabled: undoName !== undefined,
    }),
    command('edit.redo', redoName ? tr('Redo {step}', { step: redoName }) : tr('Redo'), () => view.redo(), {
      shortcut: 'Mod+Y Mod+Shift+Z',
      icon: 'ArrowRedo',
      enabled: redoName !== undefined,
    }),
    command(
      'edit.cut',
      tr('Cut'),
      async () => {
        await copy();
        view.edit(tr('Cut'), replaceSelection(''));
      },
      { shortcut: 'Mod+X', icon: 'Cut', enabled: isSelected && !view.readOnly },
    ),
    command('edit.copy', tr('Copy'), copy, { shortcut: 'Mod+C', icon: 'Copy', enabled: isSelected }),
    command(
      'edit.paste',
      tr('Paste'),
      async () => view.edit(tr('Paste'), replaceSelection(await readClipboardText())),
      { shortcut: 'Mod+V', icon: 'ClipboardPaste', enabled: !view.readOnly },
    ),
    command('format.paint', tr('Format Painter'), () => view.format.togglePainter(), {
      icon: 'PaintBrush',
      checked: view.format.isPainting,
      enabled: !view.readOnly,
    }),
    command(
      'edit.pasteText',
      tr('Paste Text Only'),
      async () => view.edit(tr('Paste'), replaceSelection(await readClipboardText())),
      { shortcut: 'Mod+Shift+V', icon: 'ClipboardTextLtr', enabled: !view.readOnly },
    ),
    command('edit.find', tr('Find'), () => view.find.open(false), { shortcut: 'Mod+F', icon: 'Search' }),
    command('edit.replace', tr('Replace'), () => view.find.open(true), {
      shortcut: 'Mod+H',
      icon: 'TextGrammarArrowRight',
      enabled: !view.readOnly,
    }),
    command('edit.selectAll', tr('Select All'), () => view.selectAll(), {
      shortcut: 'Mod+A',
      icon: 'SelectAllOn',
    }),
  ];
};
