// What can be done in a text file, for menu, ribbon and keys.
import { readClipboardText, writeClipboard } from '#pages/shared/clipboard.ts';
import { type Command, redoCommand, undoCommand } from '#pages/shared/commands/command.ts';
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';
import type { TextView } from './text-view.ts';

interface Now {
  readonly undoName: string | undefined;
  readonly redoName: string | undefined;
  readonly wraps: boolean;
  readonly canEdit: boolean;
}

export function textCommands(
  view: TextView,
  { undoName, redoName, wraps, canEdit }: Now,
): ReadonlyMap<string, Command> {
  const { start, end } = view.selection();
  const selected = start < end;
  const copy = () => writeClipboard({ text: view.text.slice(start, end) });
  const commands: readonly Command[] = [
    undoCommand(undoName, () => view.undo()),
    redoCommand(redoName, () => view.redo()),
    {
      id: 'edit.cut',
      label: tr('Cut'),
      shortcut: 'Mod+X',
      icon: 'Cut',
      enabled: selected && canEdit,
      run: async () => {
        await copy();
        view.replace(tr('Cut'), { start, end }, '');
      },
    },
    { id: 'edit.copy', label: tr('Copy'), shortcut: 'Mod+C', icon: 'Copy', enabled: selected, run: copy },
    {
      id: 'edit.paste',
      label: tr('Paste'),
      shortcut: 'Mod+V',
      icon: 'ClipboardPaste',
      enabled: canEdit,
      run: async () => {
        view.replace(tr('Paste'), view.selection(), await readClipboardText());
        view.focus();
      },
    },
    {
      id: 'edit.selectAll',
      label: tr('Select All'),
      shortcut: 'Mod+A',
      icon: 'SelectAllOn',
      enabled: view.text !== '',
      run: () => {
        view.focus();
        view.select({ start: 0, end: view.text.length });
      },
    },
    {
      id: 'edit.find',
      label: tr('Find'),
      shortcut: 'Mod+F',
      icon: 'Search',
      enabled: true,
      run: () => view.openFind(false),
    },
    {
      id: 'edit.replace',
      label: tr('Replace'),
      shortcut: 'Mod+H',
      icon: 'TextGrammarArrowRight',
      enabled: canEdit,
      run: () => view.openFind(true),
    },
    {
      id: 'view.wrap',
      label: tr('Wrap Lines'),
      shortcut: 'Alt+Z',
      icon: 'TextWrap',
      enabled: true,
      checked: wraps,
      run: () => view.toggleWrap(),
    },
  ];
  return new Map(commands.map(command => [command.id, command]));
}

export const textRibbon: readonly RibbonTab[] = [
  {
    id: 'text',
    label: tr('Text'),
    groups: [
      {
        label: tr('Clipboard'),
        controls: [
          { kind: 'button', command: 'edit.paste', large: true },
          { kind: 'button', command: 'edit.cut', text: true },
          { kind: 'button', command: 'edit.copy', text: true },
        ],
      },
      {
        label: tr('Editing'),
        controls: [
          { kind: 'button', command: 'edit.find', large: true },
          { kind: 'button', command: 'edit.replace', text: true },
          { kind: 'button', command: 'edit.selectAll', text: true },
        ],
      },
      {
        label: tr('View'),
        controls: [
          { kind: 'toggle', command: 'view.wrap', large: true },
          { kind: 'button', command: 'view.zoomIn', text: true },
          { kind: 'button', command: 'view.zoomOut', text: true },
        ],
      },
    ],
  },
];
