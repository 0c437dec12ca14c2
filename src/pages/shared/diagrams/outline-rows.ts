// The rows of a diagram's text pane. A person types on without waiting for the document, which follows in order.
import type { KnownItem } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import type { DiagramDesk } from './diagram-desk.ts';
import { canMove, type ItemMove } from './item-moves.ts';
import { smartArtTextPaneFocusAfter } from './row-keys.ts';

export interface OutlineRow {
  /** Stays the same from the moment when the row is made. */
  readonly key: string;
  readonly item: KnownItem;
}

interface ComingRow extends OutlineRow {
  readonly behind: string;
  /** Once the document makes its item: those that were there before. */
  before?: ReadonlySet<string>;
}

export class OutlineRows {
  readonly #desk: DiagramDesk;
  readonly #failed: (error: unknown) => void;
  /** By item. */
  readonly #keys = new Map<string, string>();
  /** What was typed and isn't in the document yet, by row. */
  readonly #texts = new Map<string, string>();
  #coming: readonly ComingRow[] = [];
  #made = 0;
  #turn: Promise<unknown> = Promise.resolve();

  /** `failed` is told what goes wrong; what comes after it still happens. */
  constructor(desk: DiagramDesk, failed: (error: unknown) => void) {
    this.#desk = desk;
    this.#failed = failed;
  }

  get #items(): readonly KnownItem[] {
    return this.#desk.host.facts()?.items ?? [];
  }

  rows(): readonly OutlineRow[] {
    const items = this.#items;
    for (const { key, before } of this.#coming) {
      const item = before && items.find(({ id }) => !before.has(id));
      if (item) this.#arrived(key, item.id);
    }
    const rows = items.map(item => ({ key: this.#keys.get(item.id) ?? item.id, item }));
    for (const coming of this.#coming) {
      const at = rows.findIndex(({ key }) => key === coming.behind);
      const next = rows.findIndex(({ item }, index) => index > at && item.level <= coming.item.level);
      rows.splice(next < 0 ? rows.length : next, 0, coming);
    }
    return rows.map(row => {
      const text = this.#texts.get(row.key) ?? row.item.text;
      return text === row.item.text ? row : { ...row, item: { ...row.item, text } };
    });
  }

  #arrived(key: string, id: string): void {
    this.#keys.set(id, key);
    this.#coming = this.#coming.filter(row => row.key !== key);
  }

  /** After all that was done before; without an item once that is gone. */
  #inTurn(key: string, act: (item: string) => Promise<unknown>): Promise<unknown> {
    const done = this.#turn.then(async () => {
      const item = this.rows().find(row => row.key === key)?.item.id;
      if (item) await act(item);
      else this.#texts.delete(key);
    });
    this.#turn = done.catch(this.#failed);
    return this.#turn;
  }

  /** Of what is typed while the document is busy only the last counts. */
  type(key: string, text: string): Promise<unknown> {
    this.#texts.set(key, text);
    return this.#inTurn(key, item => this.#write(key, item));
  }

  async #write(key: string, item: string): Promise<void> {
    const text = this.#texts.get(key);
    if (text === undefined) return;
    try {
      await this.#desk.host.edit(tr('Typing'), { do: 'text', item, text }, `diagram ${item}`);
    } finally {
      if (this.#texts.get(key) === text) this.#texts.delete(key);
    }
  }

  /** A new row behind this one takes what stands after the caret. Answers its key. */
  split(row: OutlineRow, before: string, after: string): string {
    const { host } = this.#desk;
    const key = `new ${++this.#made}`;
    const item: KnownItem = { id: '', level: row.item.level, text: after };
    const coming: ComingRow = { key, item, behind: row.key };
    this.#coming = [...this.#coming, coming];
    if (after !== '') this.#texts.set(row.key, before);
    void this.#inTurn(row.key, async id => {
      coming.before = new Set(this.#items.map(each => each.id));
      const kept = after === '' ? undefined : this.#texts.get(row.key)!;
      const texts = kept === undefined ? {} : { text: after, kept };
      await host.edit(tr('Add Shape'), { do: 'add', item: id, place: 'after', ...texts });
      if (this.#texts.get(row.key) === kept) this.#texts.delete(row.key);
      this.rows();
    }).finally(() => {
      this.#coming = this.#coming.filter(each => each !== coming);
    });
    return key;
  }

  move(key: string, name: string, how: ItemMove): Promise<unknown> {
    return this.#inTurn(key, async item => {
      if (canMove(this.#items, item, how)) await this.#desk.host.edit(name, { do: how, item });
    });
  }

  /** Answers the row that has the keyboard afterwards. */
  async delete(key: string): Promise<string | undefined> {
    let next: string | null = null;
    await this.#inTurn(key, async item => {
      const before = this.#items;
      await this.#desk.host.edit(tr('Delete'), { do: 'delete', item });
      next = smartArtTextPaneFocusAfter('delete', item, before, this.#items);
    });
    return this.rows().find(({ item }) => item.id === next)?.key;
  }
}
