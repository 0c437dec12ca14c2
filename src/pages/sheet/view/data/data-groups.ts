// What the ribbon's Data tab holds.
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { validationMenu } from '#pages/sheet/validation/validation-commands.ts';
import { whatIfMenu } from '#pages/sheet/what-if/what-if-commands.ts';
import { tr } from '#types/tr.ts';

/**
 * Lays out the groups of the Data tab as plain data: getting data, sorting and filtering, and
 * tools. Controls name their commands by id, so a renamed command has to be renamed here too.
 * Their order is part of the layout, and a break parts the controls before it from those after it,
 * as with the ascending and descending sort. The menus for validation and what-if come ready from
 * the modules of their commands, so their entries are changed there.
 */
export const dataGroups: readonly RibbonGroup[] = [
  {
    label: tr('Get Data'),
    controls: [
      { kind: 'button', command: 'data.import', large: true },
      { kind: 'button', command: 'data.refreshAll', text: true },
      { kind: 'break' },
      { kind: 'button', command: 'data.refresh', text: true },
      { kind: 'button', command: 'pane.links', text: true },
    ],
  },
  {
    label: tr('Sort & Filter'),
    controls: [
      { kind: 'button', command: 'data.sort', large: true },
      { kind: 'button', command: 'data.filter', large: true },
      { kind: 'button', command: 'data.ascending', text: true },
      { kind: 'button', command: 'data.clearFilter', text: true },
      { kind: 'break' },
      { kind: 'button', command: 'data.descending', text: true },
      { kind: 'button', command: 'data.filterAgain', text: true },
      { kind: 'button', command: 'data.advanced', text: true },
    ],
  },
  {
    label: tr('Data Tools'),
    controls: [
      { kind: 'button', command: 'data.split', large: true },
      { kind: 'button', command: 'fill.flash', large: true },
      { kind: 'button', command: 'data.duplicates', large: true },
      validationMenu,
      whatIfMenu,
      { kind: 'button', command: 'data.consolidate', large: true },
      { kind: 'button', command: 'data.subtotal', large: true },
    ],
  },
];
