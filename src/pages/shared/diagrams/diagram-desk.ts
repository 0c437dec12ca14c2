// The selected diagram in the window, and which of its items a person is at.

import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts, KnownItem } from '#smartart/model/diagram-facts.ts';
import type { DiagramHost } from './diagram-host.ts';
import { smartArtTextPaneFocusAfter } from './row-keys.ts';

export class DiagramDesk {
  readonly host: DiagramHost;
  readonly #moved: () => void;
  #written: string | undefined;
  #chosen: { readonly diagram: string; readonly item: string } | undefined;

  /** `moved` is told that a person is at another item. */
  constructor(host: DiagramHost, moved: () => void) {
    this.host = host;
    this.#moved = moved;
  }

  facts(): DiagramFacts | undefined {
    const diagram = this.host.diagram();
    return diagram === undefined ? undefined : this.host.facts(diagram);
  }

  async edit(name: string, edit: DiagramEdit): Promise<void> {
    const diagram = this.host.diagram();
    if (diagram !== undefined) await this.host.edit(diagram, name, edit);
  }

  /** Puts one into the document, to be written in at once. */
  async insert(layoutId: string): Promise<void> {
    await this.host.insert(layoutId);
    this.#written = this.host.diagram();
    this.host.openText();
  }

  /** Whether the keyboard is meant for a diagram that was just made; told once. */
  takesKeyboard(diagram: string): boolean {
    const isMeant = this.#written === diagram;
    if (isMeant) this.#written = undefined;
    return isMeant;
  }

  /** The item that commands are about: the chosen one, or the last of the topmost. */
  get item(): KnownItem | undefined {
    const items = this.facts()?.items ?? [];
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

  /** Adds an item beside the one that a person is at, and goes on to it. */
  async add(name: string, edit: Extract<DiagramEdit, { do: 'add' }>): Promise<void> {
    const before = this.facts()?.items ?? [];
    await this.edit(name, edit);
    const made = smartArtTextPaneFocusAfter('addAfter', edit.item ?? '', before, this.facts()?.items ?? []);
    if (made) this.choose(made);
  }
}
