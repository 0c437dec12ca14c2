// What is selected, by the keys that people know.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import { does, sheetNow } from './command-list.ts';

/**
 * Ties keys to ways of changing or showing the selection; a row names the action by a string that
 * does() turns into the command's work. Extending and adding share one action and differ in the
 * mode they pass. Macro sheets let commands through by the start "select.", so these ids must keep
 * it.
 */
export const selectionCommands = commandTable(sheetNow, [
  {
    id: 'select.region',
    label: tr('Current Region'),
    shortcut: 'Mod+Shift+8 Mod+*',
    run: does('selectRegion'),
  },
  {
    id: 'select.extend',
    label: tr('Extend Selection'),
    shortcut: 'F8',
    run: does('toggleMode', 'extend'),
  },
  { id: 'select.add', label: tr('Add to Selection'), shortcut: 'Shift+F8', run: does('toggleMode', 'add') },
  {
    id: 'select.corner',
    label: tr('Next Corner of Selection'),
    shortcut: tr('Mod+. ¦keys'),
    run: does('goToCorner'),
  },
  {
    id: 'select.active',
    label: tr('Active Cell Only'),
    shortcut: 'Shift+Backspace',
    run: does('selectActive'),
  },
  {
    id: 'select.showActive',
    label: tr('Show Active Cell'),
    shortcut: 'Mod+Backspace',
    run: does('showActive'),
  },
]);
