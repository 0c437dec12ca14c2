// The panes beside a document, and which of them are open.
import { type Command, command } from '#pages/shared/commands/command.ts';
import type { Pane } from '#pages/shared/document-view.ts';

/** A pane with what its command `pane.ID` needs, which every editor has without a further line. */
export interface SidePane extends Pane {
  /** The command's name in menu and ribbon, where it isn't the title. */
  readonly label?: string;
  readonly icon?: string;
  readonly shortcut?: string;
}

export class SidePanes {
  readonly #all: readonly SidePane[];
  readonly #changed: () => void;
  readonly #open = new Set<string>();
  #shown: readonly Pane[] = [];

  constructor(all: readonly SidePane[], changed: () => void) {
    this.#all = all;
    this.#changed = changed;
  }

  /** The same list until another pane opens or closes. */
  get shown(): readonly Pane[] {
    return this.#shown;
  }

  get commands(): readonly Command[] {
    return this.#all.map(({ id, title, label = title, icon, shortcut }) =>
      command(`pane.${id}`, label, () => this.toggle(id), {
        checked: this.isOpen(id),
        ...(icon && { icon }),
        ...(shortcut && { shortcut }),
      }),
    );
  }

  isOpen(id: string): boolean {
    return this.#open.has(id);
  }

  toggle(id: string): void {
    this.show(id, !this.isOpen(id));
  }

  show(id: string, on = true): void {
    if (on === this.isOpen(id)) return;
    if (on) this.#open.add(id);
    else this.#open.delete(id);
    this.#shown = this.#all.filter(pane => this.#open.has(pane.id));
    this.#changed();
  }
}
