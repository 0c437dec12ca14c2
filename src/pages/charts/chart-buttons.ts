// The three buttons beside a selected chart: its elements, its style, and which of its series show.
import { chartStyles, styleEdit } from '#charts/edit/galleries/chart-styles.ts';
import { type Command, command } from '#pages/shared/commands/command.ts';
import { icons } from '#pages/shared/icons/icon-table.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { tr } from '#types/tr.ts';
import { chartTables, elementMenu } from './chart-commands.ts';
import type { ChartEditor } from './chart-editor.ts';

/**
 * Each entry of `menus` turns the editor's present state into a list of commands, and
 * `chartButtons` puts one button per entry into a single element. A click on a button asks its
 * entry for the commands, opens a popup with their ids, and runs the one that is picked. Changes
 * to the chart go through the editor's host.
 */
interface ButtonMenu {
  readonly label: string;
  readonly icon: string;
  commands(editor: ChartEditor): readonly Command[];
}

/**
 * Stands for the gaps in `elementMenu`. Whatever the cast says, it has an id and nothing else, so
 * no other part of it may be read.
 */
const line = { id: '' } as Command;

const menus: readonly ButtonMenu[] = [
  {
    label: tr('Chart Elements'),
    icon: 'Add',
    commands(editor) {
      const all = chartTables.flatMap(table => table.commands(() => editor));
      // The `!` holds only while each id in `elementMenu` has a row in `chartTables`; a misspelt
      // one would fail when the menu opens.
      return elementMenu.map(id => (id ? all.find(each => each.id === id)! : line));
    },
  },
  {
    label: tr('Chart Styles'),
    icon: 'PaintBrush',
    commands: ({ facts, host }) =>
      chartStyles.map((style, at) =>
        command(`style.${at}`, style.label, () => {
          if (facts) host.edit(tr('Chart Styles'), styleEdit(facts, style));
        }),
      ),
  },
  {
    label: tr('Chart Filters'),
    icon: 'Filter',
    commands({ facts, host }) {
      const { series = [], filtered = [] } = facts ?? {};
      // The number after the colon: 'series:2' gives 2.
      const numberOf = (name: string) => Number(name.slice(name.indexOf(':') + 1));
      // Hidden series keep their place among the others: with 0 and 2 shown and 1 hidden, the menu
      // lists 0, 1, 2.
      const all = [
        ...series.map(each => ({ ...each, shows: true })),
        ...filtered.map(each => ({ ...each, shows: false })),
      ].toSorted((one, other) => numberOf(one.name) - numberOf(other.name));
      return all.map(({ name, label, shows }) =>
        command(
          name,
          label,
          () => host.edit(tr('Chart Filters'), { filter: { series: numberOf(name), shows: !shows } }),
          // One series always shows.
          { checked: shows, enabled: !shows || series.length > 1 },
        ),
      );
    },
  },
];

export function chartButtons(editor: ChartEditor): HTMLElement {
  const element = document.createElement('div');
  element.className = 'chart-buttons';
  element.append(...menus.map(menu => buttonFor(menu, editor)));
  // The chart below stays selected.
  for (const type of ['pointerdown', 'mousedown'])
    element.addEventListener(type, event => {
      // Only the press is held back, from the elements around and from moving the focus. The click
      // still reaches the button.
      event.stopPropagation();
      event.preventDefault();
    });
  return element;
}

function buttonFor({ label, icon, commands }: ButtonMenu, editor: ChartEditor): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.title = label;
  // An icon's first entry holds its size, then its paths. An unknown name gives an empty picture
  // of size 20.
  const [size = 20, ...paths] = icons[icon]?.[0] ?? [];
  button.innerHTML = `<svg class="icon" width="${size}" height="${size}" viewBox="0 0 ${size} ${size}" aria-hidden="true">${paths.map(path => `<path d="${path}"/>`).join('')}</svg>`;
  button.addEventListener('click', () => {
    // Asked for anew at each click, so that the check marks fit the chart as it is now.
    const listed = commands(editor);
    const byId = new Map(listed.map(each => [each.id, each]));
    const { right, top } = button.getBoundingClientRect();
    const host = button.closest<HTMLElement>('.workbench') ?? document.body;
    openPopupMenu(
      host,
      { x: right + 4, y: top },
      listed.map(({ id }) => id),
      byId,
      id => void byId.get(id)!.run(),
    );
  });
  return button;
}
