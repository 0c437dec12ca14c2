// All commands that can be run now, made once for everybody who shows some of them.
import type { Command } from '#pages/shared/commands/command.ts';
import type { DocumentView } from '#pages/shared/document-view.ts';
import { settings } from '#pages/shared/settings/settings.ts';
import { ribbonFolded } from '#pages/workbench/ribbon/folding.ts';
import { chatSide } from './chat-side.ts';
import { allCommands } from './window-commands.ts';
import type { Workbench } from './workbench.ts';

type Commands = ReadonlyMap<string, Command>;

/**
 * Changes only wake the listeners; the commands are made anew when someone next asks for
 * `state()`, so several changes in a row cost one making.
 */
export class CommandsNow {
  readonly #workbench: Workbench;
  readonly #listeners = new Set<() => void>();
  #view: DocumentView | undefined;
  #leaveView = () => {};
  /** What the commands were made from, and tell of. */
  #from: readonly unknown[] = [];
  #made: Commands = new Map();

  constructor(workbench: Workbench) {
    this.#workbench = workbench;
    for (const store of [settings, ribbonFolded, chatSide]) {
      store.subscribe(this.#changed);
    }
    workbench.tabs.subscribe(() => {
      // Has to come before the listeners are told, since they may call `state()` at once, which
      // reads `#view`.
      this.#followView();
      this.#changed();
    });
    this.#followView();
  }

  /** The same record until something changes. */
  readonly state = (): Commands => {
    const { tabs } = this.#workbench;
    const view = this.#view?.state();
    const from = [view, ...[tabs, settings, ribbonFolded, chatSide].map(store => store.state())];
    // Compares by identity, entry by entry. At the first call `#from` is empty, so the stores'
    // states differ from undefined and the map is made.
    if (from.some((each, index) => each !== this.#from[index])) {
      this.#from = from;
      this.#made = allCommands(this.#workbench, view);
    }
    return this.#made;
  };

  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  /**
   * An arrow function in a field, so that stores and views can call it without its object.
   */
  readonly #changed = (): void => {
    for (const changed of this.#listeners) changed();
  };

  #followView(): void {
    const tab = this.#workbench.front();
    const view = tab?.phase === 'ready' ? tab.view : undefined;
    // Tabs change far more often than the view in front; the same view keeps its one subscription.
    if (view === this.#view) return;
    this.#leaveView();
    this.#view = view;
    // Without a ready tab in front there is nothing to leave, and the empty function keeps the
    // next call valid.
    this.#leaveView = view?.subscribe(this.#changed) ?? (() => {});
  }
}
