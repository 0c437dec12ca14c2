// The tabs of a workbook's sheets, below the grid: they are chosen, named, moved and added here.
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import { seenSign } from '#pages/shared/surface/seen-sign.ts';
import type { SheetState, SheetTab } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';

export interface TabHandlers {
  show(id: number): void;
  /** The sheet is edited with the one in front from now on, or no more; `through` means all between them too. */
  group(id: number, through: boolean): void;
  /** Whether names can change; who asks for it in vain is told why. */
  mayRename(): boolean;
  rename(id: number, name: string): void;
  /** To another place among all tabs, counted from 0 without it. */
  move(id: number, to: number): void;
  /** A copy comes to that place among all tabs. */
  copy(id: number, to: number): void;
  add(): void;
  menu(id: number, x: number, y: number): void;
  /** All sheets are to be listed, for who has many. */
  list(x: number, y: number): void;
  /** Somebody is done here: keys go to the cells again. */
  leave(): void;
}

interface DropPlace {
  readonly tab: HTMLElement;
  readonly isBehind: boolean;
}

export class SheetTabs {
  readonly element = document.createElement('div');
  readonly #list = document.createElement('div');
  readonly #handlers: TabHandlers;
  readonly #steps: readonly HTMLButtonElement[];
  readonly #resized = new ResizeObserver(() => this.#showSteps());
  #shown: readonly SheetTab[] = [];
  #front = -1;
  #grouped: readonly number[] = [];
  #dragged: number | undefined;
  /** What was to be shown last, also while a name is typed. */
  #latest: SheetState | undefined;

  constructor(handlers: TabHandlers) {
    this.#handlers = handlers;
    this.element.className = 'sheet-tabs';
    this.#list.className = 'sheet-tab-list';
    this.#list.role = 'tablist';
    this.#list.ariaLabel = tr('Sheets');
    const add = document.createElement('button');
    add.type = 'button';
    add.className = 'add-sheet';
    add.append(seenSign('+'));
    add.title = tr('New Sheet');
    add.addEventListener('click', () => handlers.add());
    const step = (sign: string, label: string, by: number) => {
      const button = document.createElement('button');
      button.type = 'button';
      button.className = 'tab-step';
      button.append(seenSign(sign));
      button.title = label;
      button.addEventListener('click', () => {
        this.#list.scrollBy({ left: by * this.#list.clientWidth * 0.7, behavior: 'smooth' });
      });
      button.addEventListener('contextmenu', event => {
        event.preventDefault();
        handlers.list(event.clientX, event.clientY);
      });
      return button;
    };
    this.#steps = [
      step('‹', tr('Earlier sheets; right-click lists all'), -1),
      step('›', tr('Later sheets; right-click lists all'), 1),
    ];
    this.element.append(...this.#steps, this.#list, add);
    this.#resized.observe(this.#list);
    this.#takeDrops();
  }

  close(): void {
    this.#resized.disconnect();
  }

  /** Where all tabs are in view, nobody has to look for them. */
  #showSteps(): void {
    const { scrollWidth, clientWidth } = this.#list;
    for (const button of this.#steps) button.hidden = scrollWidth <= clientWidth + 1;
  }

  show(state: SheetState): void {
    this.#latest = state;
    const { tabs, front } = state;
    const grouped = [...state.grouped, ...state.spanned];
    if (this.#list.querySelector('input')) {
      this.#markFront(front, grouped);
      return;
    }
    const same =
      this.#front === front &&
      this.#grouped.join() === grouped.join() &&
      tabs.length === this.#shown.length &&
      JSON.stringify(tabs) === JSON.stringify(this.#shown);
    if (same) return;
    const moved = this.#front !== front;
    this.#shown = tabs;
    this.#front = front;
    this.#grouped = grouped;
    const visible = tabs.filter(tab => tab.state === 'visible');
    this.#list.replaceChildren(...visible.map(tab => this.#tab(tab)));
    this.#showSteps();
    if (moved)
      this.#list
        .querySelector('[aria-selected="true"]')
        ?.scrollIntoView({ inline: 'nearest', block: 'nearest' });
  }

  /** The tabs stay, and the field in one of them. */
  #markFront(front: number, grouped: readonly number[]): void {
    this.#front = front;
    this.#grouped = grouped;
    for (const tab of this.#list.querySelectorAll<HTMLElement>('[role="tab"]'))
      this.#mark(tab, Number(tab.dataset.id));
  }

  #mark(tab: HTMLElement, id: number): void {
    tab.ariaSelected = String(id === this.#front || this.#grouped.includes(id));
    // Of sheets that are edited together, the one that shows.
    tab.ariaCurrent = id === this.#front ? 'true' : null;
  }

  /** The tab's name becomes a field. A name that can't be is `tried` again: the person corrects it. */
  rename(id: number, tried?: string): void {
    const tab = this.#list.querySelector<HTMLElement>(`[data-id="${id}"]`);
    const name = this.#shown.find(each => each.id === id)?.name;
    if (!tab || name === undefined) return;
    const field = document.createElement('input');
    field.value = tried ?? name;
    field.maxLength = 31;
    field.size = Math.max(name.length, 4);
    field.ariaLabel = tr('Sheet name');
    let done = false;
    const end = (takes: boolean) => {
      if (done) return;
      done = true;
      const text = field.value;
      field.remove();
      tab.textContent = name;
      // What came while the name was typed wasn't shown.
      if (takes && text !== name) this.#handlers.rename(id, text);
      else if (this.#latest) this.show(this.#latest);
    };
    field.addEventListener('keydown', event => {
      // Save, Print and Close find the new name.
      const leaves = isForWindow(event);
      if (!leaves) event.stopPropagation();
      if (!leaves && event.key !== 'Enter' && event.key !== 'Escape') return;
      // The key isn't typed into the cell that has the keys then.
      if (!leaves) event.preventDefault();
      end(event.key !== 'Escape');
      this.#handlers.leave();
    });
    field.addEventListener('blur', () => end(true));
    tab.replaceChildren(field);
    field.focus();
    field.select();
  }

  #tab({ id, name, color }: SheetTab): HTMLElement {
    const tab = document.createElement('button');
    tab.type = 'button';
    tab.role = 'tab';
    tab.textContent = name;
    tab.dataset.id = String(id);
    this.#mark(tab, id);
    tab.draggable = true;
    if (color) tab.style.setProperty('--tab-color', color);
    tab.addEventListener('click', ({ ctrlKey, metaKey, shiftKey }) => {
      // Another sheet may have come to the front by now: the worker knows.
      if (ctrlKey || metaKey || shiftKey) this.#handlers.group(id, shiftKey);
      else this.#handlers.show(id);
      const isNamed = tab.querySelector('input') !== null;
      if (!isNamed) this.#handlers.leave();
    });
    tab.addEventListener('dblclick', () => {
      if (this.#handlers.mayRename()) this.rename(id);
    });
    tab.addEventListener('contextmenu', event => {
      event.preventDefault();
      event.stopPropagation();
      this.#handlers.show(id);
      this.#handlers.menu(id, event.clientX, event.clientY);
    });
    tab.addEventListener('dragstart', event => {
      this.#dragged = id;
      event.dataTransfer?.setData('text/plain', name);
    });
    tab.addEventListener('dragend', () => {
      this.#dragged = undefined;
      this.#markDrop(undefined);
    });
    return tab;
  }

  /** A dragged tab lands between two others, or behind the last one: there the whole bar is meant. */
  #takeDrops(): void {
    const { element } = this;
    element.addEventListener('dragover', event => {
      if (this.#dragged === undefined) return;
      event.preventDefault();
      this.#markDrop(this.#dropAt(event.clientX));
    });
    element.addEventListener('dragleave', ({ relatedTarget }) => {
      if (!(relatedTarget instanceof Node && element.contains(relatedTarget))) this.#markDrop(undefined);
    });
    element.addEventListener('drop', event => {
      const dragged = this.#dragged;
      const place = this.#dropAt(event.clientX);
      this.#dragged = undefined;
      this.#markDrop(undefined);
      if (dragged === undefined || !place) return;
      event.preventDefault();
      event.stopPropagation();
      const id = Number(place.tab.dataset.id);
      const behind = place.isBehind ? 1 : 0;
      const isOther = (tab: SheetTab) => tab.id !== dragged;
      if (event.ctrlKey || event.altKey) {
        this.#handlers.copy(dragged, this.#shown.findIndex(each => each.id === id) + behind);
      } else if (dragged !== id) {
        this.#handlers.move(dragged, this.#shown.filter(isOther).findIndex(each => each.id === id) + behind);
      }
    });
  }

  #dropAt(x: number): DropPlace | undefined {
    const tabs = [...this.#list.querySelectorAll<HTMLElement>('[role="tab"]')];
    const before = tabs.find(tab => {
      const { left, width } = tab.getBoundingClientRect();
      return x < left + width / 2;
    });
    const last = tabs.at(-1);
    return before ? { tab: before, isBehind: false } : last && { tab: last, isBehind: true };
  }

  #markDrop(place: DropPlace | undefined): void {
    for (const tab of this.#list.querySelectorAll<HTMLElement>('[data-drop]')) delete tab.dataset.drop;
    if (place) place.tab.dataset.drop = place.isBehind ? 'behind' : 'before';
  }
}
