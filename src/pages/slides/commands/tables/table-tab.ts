// The ribbon's tab for tables on slides.
import type { RibbonControl, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { tablePartGroup } from '#pages/shared/commands/table-commands.ts';
import { alignCommands, orderCommands } from '#pages/shared/objects/commands/arrange-commands.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import { tr } from '#types/tr.ts';
import { borderCommands, marginCommands, penCommands } from './cell-commands.ts';
import { tableStyleChoices } from './table-styles.ts';

/**
 * The caller supplies this maker of color controls. `first` may name a color of the theme, as
 * 'theme:accent1' does, and not a fixed one. `none` is the label of the choice without a color:
 * shading passes it, while the pen's color leaves it out.
 */
type ColorControl = (command: string, first: string, none?: string) => RibbonControl;

/** `color` makes a control with the colors of the theme. */
export function tableTab(color: ColorControl, theme: SlideTheme): RibbonTab {
  // The controls name their commands by id, and nothing here runs them, so an id must stay the
  // same as in the table of commands that defines it. Only the gallery of styles depends on
  // `theme`: its choices are worked out while the tab is built, so another theme needs another
  // call. That is cheap for a theme seen before, as the list is remembered, and a theme without a
  // format scheme leaves the gallery empty.
  return {
    id: 'table',
    label: tr('Table'),
    contextual: true,
    groups: [
      {
        label: tr('Rows & Columns'),
        controls: [
          button('table.rowAbove', true),
          button('table.columnLeft', true),
          button('table.deleteRows', true),
          rows,
          button('table.rowBelow', true),
          button('table.columnRight', true),
          button('table.deleteColumns', true),
        ],
      },
      {
        label: tr('Merge'),
        controls: [button('table.merge', true), rows, button('table.splitCells', true)],
      },
      tablePartGroup,
      {
        label: tr('Table Styles'),
        rank: 1,
        controls: [{ kind: 'gallery', command: 'table.style', choices: tableStyleChoices(theme) }],
      },
      {
        label: tr('Cells'),
        controls: [
          color('table.shading', 'theme:accent1', tr('No Fill')),
          menu(tr('Borders'), 'BorderAll', borderCommands),
          color('table.pen.color', 'theme:dk1'),
          menu(tr('Pen Weight'), 'LineThickness', penCommands),
          rows,
          menu(tr('Cell Margins'), 'TableCellEdit', marginCommands),
        ],
      },
      {
        label: tr('Cell Size'),
        controls: [
          { kind: 'length', command: 'table.height' },
          button('table.distributeRows'),
          rows,
          { kind: 'length', command: 'table.width' },
          button('table.distributeColumns'),
        ],
      },
      {
        label: tr('Arrange'),
        controls: [
          menu(tr('Order'), 'PositionForward', orderCommands, true),
          menu(tr('Align'), 'AlignLeft', alignCommands, true),
        ],
      },
    ],
  };
}
