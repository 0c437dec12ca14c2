// The ribbon's tab for tables; it is there while the active cell lies in one.
import type { Choice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tablePartGroup } from '#pages/shared/commands/table-commands.ts';
import { tr } from '#types/tr.ts';

/**
 * The controls name commands by their ids, so an id that changes in the command list must change
 * here too. Only the styles are handed in, because their names and pictures depend on the open
 * workbook and its colors. The table's name is typed freely, hence its empty list of choices.
 */
export const tableTab = (styles: readonly Choice[]): RibbonTab => ({
  id: 'tableDesign',
  label: tr('Table Design'),
  contextual: true,
  groups: [
    {
      label: tr('Properties'),
      controls: [
        { kind: 'typed', command: 'table.name', choices: [], width: 120 },
        rows,
        button('table.resize', true),
        button('table.text', true),
      ],
    },
    {
      label: tr('Tools'),
      controls: [
        large('pivot.create'),
        large('slicer.insert'),
        button('data.duplicates', true),
        rows,
        button('table.convert', true),
      ],
    },
    {
      label: tr('Table Style Options'),
      controls: [...tablePartGroup.controls, toggle('table.filterButtons', true)],
    },
    { label: tr('Table Styles'), controls: [{ kind: 'gallery', command: 'table.style', choices: styles }] },
  ],
});
