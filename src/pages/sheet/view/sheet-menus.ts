// The menus that open over a workbook: of cells and objects, of fields with a filter, and the lists of its sheets.
import { chartMenu } from '#pages/charts/chart-menu.ts';
import { command } from '#pages/shared/commands/command.ts';
import { menuLines } from '#pages/shared/commands/places.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { belowSelected } from '#pages/shared/surface/menu-by-key.ts';
import { pivotFieldMenu } from '#pages/sheet/pivots/pivot-commands.ts';
import { openItemFilter } from '#pages/sheet/pivots/pivot-dialogs.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { SheetTab } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { Position } from '#xlsx/model/address.ts';
import { gridMenu } from './commands/menus.ts';
import { objectMenu } from './commands/object-commands.ts';
import { sheetTables } from './commands/sheet-commands.ts';
import { openFilterMenu } from './data/filters/filter-menu.tsx';

interface At {
  readonly x: number;
  readonly y: number;
}

export class SheetMenus {
  readonly #view: SheetRooms;
  /** Over which they open. */
  readonly #element: HTMLElement;

  constructor(view: SheetRooms, element: HTMLElement) {
    this.#view = view;
    this.#element = element;
  }

  open(at: At, entries: readonly string[]): void {
    const { host } = this.#view;
    openPopupMenu(this.#element, at, entries, this.#view.state().commands, id => host.run(id));
  }

  /** Below the active cell; a text that is being typed keeps its own menu. */
  openByKey(event: KeyboardEvent): void {
    const { sheet, typing } = this.#view;
    if (!sheet || typing.active) return;
    event.preventDefault();
    const { x, bottom } = this.#view.clientBox(sheet.box);
    const below = sheet.objects.selected.length > 0 ? belowSelected(this.#element) : undefined;
    this.openOnGrid(below ?? { x: x + 8, y: bottom });
  }

  openOnGrid(at: At): void {
    const { sheet } = this.#view;
    if (!sheet) return;
    const onObject = sheet.objects.selected.length > 0;
    const added = menuLines(onObject ? 'object' : 'cells', sheetTables);
    // A PivotTable has many commands, and only those for the cell's own kind are of use.
    const { commands } = this.#view.state();
    const isUseful = (id: string) => !sheet.pivot || id === '' || commands.get(id)?.enabled;
    const usual = [...(onObject ? objectMenu : gridMenu(sheet).filter(isUseful)), ...added];
    this.open(at, onObject ? chartMenu(this.#view.charts, usual) : usual);
  }

  /** The arrow of a PivotTable's field has a menu of its own. */
  async openFilters(place: Position): Promise<void> {
    const isOpen = await openFilterMenu(this.#view, place);
    const { sheet } = this.#view;
    if (isOpen || !sheet?.pivot) return;
    const { here = '', fields, arrangement } = sheet.pivot;
    const field = fields.find(({ caption }) => caption === here);
    // A report filter is there to choose items, and can be asked nothing else.
    if (field && arrangement.filters.includes(field.name)) {
      await openItemFilter(this.#view, here);
      return;
    }
    const { left, bottom } = this.#view.clientBox(sheet.box);
    this.open({ x: left, y: bottom }, pivotFieldMenu);
  }

  /** The hidden sheet comes back; of several, the person chooses one in a list above the tabs. */
  unhideSheet(tabs: HTMLElement): void {
    const hidden = this.#view.sheet?.tabs.filter(tab => tab.state === 'hidden') ?? [];
    const show = (id: number) => this.#view.do(this.#view.client.run('unhideSheet', id));
    const { left, top } = tabs.getBoundingClientRect();
    if (hidden.length > 1) this.listSheets({ x: left + 40, y: top - 24 * hidden.length }, 'hidden', show);
    else if (hidden[0]) show(hidden[0].id);
  }

  listSheets(at: At, state: SheetTab['state'], choose: (id: number) => void): void {
    const { front, tabs = [] } = this.#view.sheet ?? {};
    const entries = tabs
      .filter(tab => tab.state === state)
      .map(({ id, name }) => command(String(id), name, () => choose(id), { checked: id === front }));
    const commands = new Map(entries.map(each => [each.id, each]));
    openPopupMenu(this.#element, at, [...commands.keys()], commands, id => choose(Number(id)));
  }
}
