// Undo, the clipboard, finding, clearing.
import { command, redoCommand, undoCommand } from '#pages/shared/commands/command.ts';
import { openGoTo } from '#pages/sheet/view/dialogs/go-to.tsx';
import { openInsertCopied } from '#pages/sheet/view/dialogs/shift-cells.tsx';
import { tr } from '#types/tr.ts';
import type { PastedPart } from '#xlsx/edit/data/pasting/paste-special.ts';
import type { CommandArea } from './command-list.ts';

export const editCommands: CommandArea = (view, { undo, redo, editable, copying }) => {
  const { client, find } = view;
  const { clipboard } = view;
  const pastePart =
    (part: PastedPart, transpose = false) =>
    () =>
      clipboard.pastePart({ part, operation: 'none', skipBlanks: false, transpose });
  return [
    undoCommand(undo, () => client.run('undo')),
    redoCommand(redo, () => client.run('redo')),
    command('edit.repeat', tr('Repeat'), () => client.run('repeat'), {
      shortcut: 'F4 Mod+Y',
      // Whether there is something to repeat may not be known here yet when the key comes.
      enabled: editable && redo === undefined,
    }),
    command('edit.cut', tr('Cut'), () => clipboard.copy(true), {
      shortcut: 'Mod+X',
      icon: 'Cut',
      enabled: editable,
    }),
    command('edit.copy', tr('Copy'), () => clipboard.copy(false), { shortcut: 'Mod+C', icon: 'Copy' }),
    command('edit.paste', tr('Paste'), () => clipboard.paste(), {
      shortcut: 'Mod+V',
      icon: 'ClipboardPaste',
    }),
    command('paste.values', tr('Paste Values'), pastePart('values'), { shortcut: 'Mod+Shift+V' }),
    command('paste.formulas', tr('Paste Formulas'), pastePart('formulas')),
    command('paste.formats', tr('Paste Formats'), pastePart('formats')),
    command('paste.transposed', tr('Paste Transposed'), pastePart('all', true)),
    command('paste.links', tr('Paste Link'), pastePart('links')),
    command('paste.notes', tr('Paste Comments and Notes'), pastePart('notes')),
    command('edit.selectAll', tr('Select All'), () => client.run('selectAll'), {
      shortcut: 'Mod+A',
      icon: 'SelectAllOn',
    }),
    command('edit.find', tr('Find'), () => find.open(false), { shortcut: 'Mod+F', icon: 'Search' }),
    command('edit.replace', tr('Replace'), () => find.open(true), {
      shortcut: 'Mod+H',
      icon: 'TextGrammarArrowRight',
    }),
    command('edit.goTo', tr('Go To…'), () => openGoTo(view), { shortcut: 'F5 Mod+G', icon: 'ArrowRight' }),
    command(
      'clear.contents',
      tr('Clear Contents'),
      () => client.edit({ op: 'clear_cells', what: 'contents' }),
      {
        icon: 'Eraser',
      },
    ),
    command('clear.formats', tr('Clear Formats'), () => client.edit({ op: 'clear_cells', what: 'formats' })),
    command('clear.all', tr('Clear All'), () => client.edit({ op: 'clear_cells', what: 'all' })),
    command('fill.down', tr('Fill Down'), () => client.edit({ op: 'fill_cells', to: 'down' }), {
      shortcut: 'Mod+D',
      icon: 'ArrowDown',
    }),
    command('fill.right', tr('Fill Right'), () => client.edit({ op: 'fill_cells', to: 'right' }), {
      shortcut: 'Mod+R',
      icon: 'ArrowRight',
    }),
    command('fill.up', tr('Fill Up'), () => client.edit({ op: 'fill_cells', to: 'up' }), { icon: 'ArrowUp' }),
    command('fill.left', tr('Fill Left'), () => client.edit({ op: 'fill_cells', to: 'left' }), {
      icon: 'ArrowLeft',
    }),
    command('fill.justify', tr('Justify'), () => client.run('justify')),
    ...(copying
      ? [
          command('paste.insert', tr('Insert Cut or Copied Cells…'), () =>
            copying === 'cells' ? openInsertCopied(view) : client.run('insertCopied', 'down'),
          ),
        ]
      : []),
  ];
};
