// The selected diagram in the window, and which of its items a person is at.

import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { KnownItem } from '#smartart/model/diagram-facts.ts';
import type { DiagramHost } from './diagram-host.ts';
import { smartArtTextPaneFocusAfter } from './row-keys.ts';

export class DiagramDesk {
  readonly host: DiagramHost;
  readonly #moved: () => void;
  #chosen: { readonly diagram: string; readonly item: string } | undefined;

  /** `moved` is told that a person is at another item. */
  constructor(host: DiagramHost, moved: () => void) {
    this.host = host;
    this.#moved = moved;
  }

  /** The item that commands are about: the chosen one, or the last of the topmost. */
  get item(): KnownItem | undefined {
    const items = this.host.facts()?.items ?? [];
    const { diagram, item } = this.#chosen ?? {};
    const chosen = diagram === this.host.diagram() ? items.find(({ id }) => id === item) : undefined;
    return chosen ?? items.findLast(({ level }) => level === 0);
  }

  choose(item: string): void {
    const diagram = this.host.diagram();
    if (diagram === undefined || (this.#chosen?.item === item && this.#chosen.diagram === diagram)) return;
    this.#chosen = { diagram, item };
    this.#moved();
  }

  /** Adds an item beside the one that a person is at, and goes on to it. Answers its id. */
  async add(name: string, edit: Extract<DiagramEdit, { do: 'add' }>): Promise<string | undefined> {
    const before = this.host.facts()?.items ?? [];
    await this.host.edit(name, edit);
    const after = this.host.facts()?.items ?? [];
    const made = smartArtTextPaneFocusAfter('addAfter', edit.item ?? '', before, after) ?? undefined;
    if (made) this.choose(made);
    return made;
  }
}
