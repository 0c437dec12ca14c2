// Keeps the application's menu true to the window in front.
import { isDeepStrictEqual } from 'node:util';
import type { MenuItem, Menus, WindowId } from '#shell/shell.ts';
import { applicationMenu, type MenuActions } from './application-menu.ts';
import { emptyMenuState, gridAndGuidesReport, type MenuState } from './menu-state.ts';

export class LiveMenu {
  readonly #menus: Menus;
  readonly #actions: MenuActions;
  readonly #platform: NodeJS.Platform;
  #state = emptyMenuState;

  constructor(menus: Menus, actions: MenuActions, platform: NodeJS.Platform = process.platform) {
    this.#menus = menus;
    this.#actions = actions;
    this.#platform = platform;
    this.#draw();
  }

  /** Draws the menu anew only when something is different. */
  update(change: Partial<MenuState>): void {
    const state = { ...this.#state, ...change };
    if (isDeepStrictEqual(state, this.#state)) return;
    this.#state = state;
    this.#draw();
  }

  /** Answers whether the page's report was one. */
  setGridAndGuidesChecks(report: unknown): boolean {
    const checks = gridAndGuidesReport(report);
    if (checks === undefined) return false;
    this.update({ gridAndGuides: checks ?? undefined });
    return true;
  }

  /** No workbench window is left, or the page in front is gone. */
  forgetFront(): void {
    const { saveAllEnabled, recent, templates } = this.#state;
    this.update({ ...emptyMenuState, saveAllEnabled, recent, templates });
  }

  /** What the main process does for an item; false where the item is a command of the page. */
  click(id: string, window: WindowId | undefined): boolean {
    const found = itemWithId(this.#menus.current(), id);
    if (!found?.click) return false;
    void found.click(window);
    return true;
  }

  #draw(): void {
    this.#menus.set(applicationMenu(this.#state, this.#actions, this.#platform));
  }
}

function itemWithId(items: readonly MenuItem[], id: string): MenuItem | undefined {
  for (const item of items) {
    const found = item.id === id ? item : itemWithId(item.submenu ?? [], id);
    if (found) return found;
  }
  return undefined;
}
