// The application's menu: pages draw it, and tell by its id which item was chosen.
import type { MenuItem, Menus } from './shell.ts';
import { Signal } from './signal.ts';

export class Menu implements Menus {
  readonly #changed = new Signal<readonly MenuItem[]>();
  #items: readonly MenuItem[] = [];
  readonly changed = this.#changed.subscribe;

  set(items: readonly MenuItem[]): void {
    this.#items = items;
    this.#changed.emit(items);
  }

  current(): readonly MenuItem[] {
    return this.#items;
  }
}
