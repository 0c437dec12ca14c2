// The panes beside a document, and which of them are open.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { Pane } from '#pages/shared/document-view.ts';
import { byKeys, secondClickWithin } from '#pages/shared/surface/last-input.ts';

/** A pane with what its command `pane.ID` needs, which every editor has without a further line. */
export interface SidePane extends Pane {
  /** The command's name in menu and ribbon, where it isn't the title. */
  readonly label?: string;
  readonly icon?: string;
  readonly shortcut?: string;
  /** Told when its command has opened it. */
  readonly entered?: () => void;
  /** What its command does while it is open, where that doesn't close it. */
  readonly again?: () => void;
  /** Whether there is anything that it could show; it goes and comes with that. */
  readonly suits?: () => boolean;
  /** Of one whose document says whether it is open. */
  readonly kept?: { readonly isOpen: () => boolean; readonly show: (on: boolean) => void };
}

/** The value with which a pane's command closes it. */
export const closing = 'close';

export class SidePanes {
  readonly #all: readonly SidePane[];
  readonly #changed: () => void;
  readonly #open = new Set<string>();
  /** The one that was opened by its command and a key, until it goes. */
  #entered: SidePane | undefined;
  #shown: readonly Pane[] = [];
  /** Those that have something to show. */
  readonly #suited = new Set<string>();
  #waits: ReturnType<typeof setTimeout> | undefined;

  constructor(all: readonly SidePane[], changed: () => void) {
    this.#all = all;
    this.#changed = changed;
  }

  /** The same list until another pane opens or closes. */
  get shown(): readonly Pane[] {
    const open = this.#all.filter(pane => this.isOpen(pane.id) && this.#suits(pane));
    if (!open.some(({ id }) => id === this.#entered?.id)) this.#entered = undefined;
    const shown = open.map(pane => (pane.id === this.#entered?.id ? this.#entered : pane));
    const isSame = shown.length === this.#shown.length && shown.every((pane, at) => pane === this.#shown[at]);
    if (!isSame) this.#shown = shown;
    return this.#shown;
  }

  /** One at the left moves the document, which stays where it is while a second click may follow. */
  #suits({ id, suits, side }: SidePane): boolean {
    const now = suits?.() ?? true;
    const before = this.#suited.has(id);
    const wait = side === 'left' && suits && now !== before ? secondClickWithin() : 0;
    if (wait > 0) {
      this.#waits ??= setTimeout(() => {
        this.#waits = undefined;
        this.#changed();
      }, wait);
      return before;
    }
    if (now) this.#suited.add(id);
    else this.#suited.delete(id);
    return now;
  }

  isOpen(id: string): boolean {
    return this.#all.find(each => each.id === id)?.kept?.isOpen() ?? this.#open.has(id);
  }

  toggle(id: string): void {
    this.show(id, !this.isOpen(id));
  }

  /** Its command was chosen. */
  press(id: string): void {
    const pane = this.#all.find(each => each.id === id);
    if (this.isOpen(id) && pane?.again) pane.again();
    else {
      this.#entered = pane && byKeys() ? { ...pane, takesKeys: true } : undefined;
      this.toggle(id);
      if (this.isOpen(id)) pane?.entered?.();
    }
  }

  show(id: string, on = true): void {
    const pane = this.#all.find(each => each.id === id);
    // Whoever asks for it doesn't wait.
    if (on && pane?.suits?.() && !this.#suited.has(id)) {
      this.#suited.add(id);
      this.#changed();
    }
    if (on === this.isOpen(id)) return;
    const kept = pane?.kept;
    if (kept) kept.show(on);
    else if (on) this.#open.add(id);
    else this.#open.delete(id);
    this.#changed();
  }
}

/** A command for each pane. Panes ask their view only when they show, so that they can be listed without one. */
export const paneCommands = <View extends { readonly panes: SidePanes }>(
  panesOf: (view: View) => readonly SidePane[],
) =>
  commandTable(
    ({ panes }: View) => ({ panes }),
    panesOf({} as View).map(
      ({ id, title, label = title, icon, shortcut }): CommandRow<{ readonly panes: SidePanes }> => ({
        id: `pane.${id}`,
        label,
        icon,
        shortcut,
        now: ({ panes }) => ({ checked: panes.isOpen(id) }),
        run: ({ panes }, value) => (value === closing ? panes.show(id, false) : panes.press(id)),
      }),
    ),
  );
