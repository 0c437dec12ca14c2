// What can be done in a text file, for menu, ribbon and keys.
import { readClipboardText, writeClipboard } from '#pages/shared/clipboard/clipboard.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import {
  type CommandTable,
  commandsById,
  commandTable,
  tableFor,
} from '#pages/shared/commands/command-table.ts';
import { type EditSource, editCommands } from '#pages/shared/commands/edit-commands.ts';
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import type { TextView } from './text-view.ts';

/**
 * The text is taken before the clipboard is awaited, and a cut removes it only if the same stretch
 * still reads the same. If 'abc' is cut from 0 to 3 and an 'x' gets in front meanwhile, the
 * stretch reads 'xab' and stays. A failed clipboard write also leaves the text alone.
 */
async function copy(view: TextView, cut: boolean): Promise<void> {
  const { start, end } = view.selection();
  const text = view.text.slice(start, end);
  await writeClipboard({ text });
  // Somebody may have typed on.
  if (cut && view.text.slice(start, end) === text) view.replace(tr('Cut'), { start, end }, '');
}

/**
 * The selection is read after the clipboard has answered, so the text goes where the selection is
 * by then, not where it was when the command began.
 */
async function paste(view: TextView): Promise<void> {
  view.focus();
  const text = await readClipboardText();
  view.replace(tr('Paste'), view.selection(), text);
}

/**
 * Fits a text view to the edit commands that other editors share. Selection and undo names are
 * those of the moment of the call, while the actions ask the view again when they run. A bare
 * caret has start equal to end, so there is nothing to copy.
 */
function editSource(view: TextView): EditSource {
  const { start, end } = view.selection();
  const { undoName, redoName } = view.steps;
  return {
    enabled: !view.readOnly,
    canCopy: start < end,
    undoName,
    redoName,
    undo: () => view.undo(),
    redo: () => view.redo(),
    copy: cut => copy(view, cut),
    paste: () => paste(view),
    selectAll: () => {
      view.focus();
      view.select({ start: 0, end: view.text.length });
    },
    find: replace => view.openFind(replace),
    findNext: () => view.findNext(),
  };
}

const wrapCommands = commandTable(
  (view: TextView) => ({ view }),
  [
    {
      id: 'view.wrap',
      label: tr('Wrap Lines'),
      icon: 'TextWrap',
      shortcut: 'Alt+Z',
      // The check mark comes from the view itself, so no second copy of the setting has to be kept
      // in step.
      now: ({ view }) => ({ checked: view.wraps }),
      run: ({ view }) => view.toggleWrap(),
    },
  ],
);

/**
 * Both tables work on the same TextView; the shared edit commands reach it through editSource.
 */
export const textTables: readonly CommandTable<TextView>[] = [
  tableFor(editSource, editCommands),
  wrapCommands,
];

export const textCommands = (view: TextView): ReadonlyMap<string, Command> => commandsById(textTables, view);

/**
 * Controls name their commands by id, so renaming 'view.wrap' in the table above means renaming it
 * here too.
 */
export const textRibbon: readonly RibbonTab[] = [
  {
    id: 'text',
    label: tr('Text'),
    groups: [
      {
        label: tr('Clipboard'),
        controls: [large('edit.paste'), button('edit.cut', true), button('edit.copy', true)],
      },
      {
        label: tr('Editing'),
        controls: [large('edit.find'), button('edit.replace', true), button('edit.selectAll', true)],
      },
      {
        label: tr('View'),
        controls: [
          { kind: 'toggle', command: 'view.wrap', large: true },
          button('view.zoomIn', true),
          button('view.zoomOut', true),
        ],
      },
    ],
  },
];
