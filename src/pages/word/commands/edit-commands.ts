// Undo, the clipboard, selecting.
import { isCaret } from '#docx/edit/document/positions.ts';
import { command, redoCommand, undoCommand } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const editCommands: CommandArea = view => {
  const { session, clipboard, repeated } = view;
  const { undoName, redoName } = session;
  const isSelected = !isCaret(view.selection) || view.objects.shown !== undefined;
  return [
    undoCommand(undoName, () => view.undo()),
    redoCommand(redoName, () => view.redo()),
    command(
      'edit.repeat',
      repeated ? tr('Repeat {step}', { step: repeated.name }) : tr('Repeat'),
      () => repeated?.again(),
      { shortcut: 'F4 Mod+Y', enabled: repeated !== undefined && redoName === undefined && !view.readOnly },
    ),
    command('edit.cut', tr('Cut'), () => clipboard.copy(true), {
      shortcut: 'Mod+X',
      icon: 'Cut',
      enabled: isSelected && !view.readOnly,
    }),
    command('edit.copy', tr('Copy'), () => clipboard.copy(false), {
      shortcut: 'Mod+C',
      icon: 'Copy',
      enabled: isSelected,
    }),
    command('edit.paste', tr('Paste'), () => clipboard.paste(), {
      shortcut: 'Mod+V',
      icon: 'ClipboardPaste',
      enabled: !view.readOnly,
    }),
    command('format.paint', tr('Format Painter'), () => view.format.togglePainter(), {
      icon: 'PaintBrush',
      checked: view.format.isPainting,
      enabled: !view.readOnly,
    }),
    command('format.copy', tr('Copy Formatting'), () => view.format.copyLook(), {
      shortcut: 'Mod+Alt+C Mod+Shift+C',
    }),
    command('format.paste', tr('Paste Formatting'), () => view.format.pasteLook(), {
      shortcut: 'Mod+Alt+V',
      enabled: !view.readOnly,
    }),
    command('edit.pasteMerged', tr('Paste and Merge Formatting'), () => clipboard.paste(undefined, 'merge'), {
      enabled: !view.readOnly,
    }),
    ...view.pasteOptions.commands,
    command('edit.pasteText', tr('Paste Text Only'), () => clipboard.pasteText(), {
      shortcut: 'Mod+Shift+V',
      icon: 'ClipboardTextLtr',
      enabled: !view.readOnly,
    }),
    command('edit.find', tr('Find'), () => view.find.open(false), { shortcut: 'Mod+F', icon: 'Search' }),
    command('edit.findNext', tr('Find Next'), () => view.find.repeat(1), { shortcut: 'Shift+F4 Mod+Alt+Y' }),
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
