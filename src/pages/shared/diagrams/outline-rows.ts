// The rows of a diagram's text pane. A person types on without waiting for the document, which follows in order.
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { KnownItem } from '#smartart/model/diagram-facts.ts';
import { tr } from '#types/tr.ts';
import type { DiagramHost } from './diagram-host.ts';
import { canMove, type ItemMove } from './item-moves.ts';
import { type OutlineRow, smartArtTextPaneFocusAfter } from './row-keys.ts';

interface ComingRow extends OutlineRow {
  readonly behind: string;
  /** Once the document makes its item: those that were there before. */
  before?: ReadonlySet<string>;
}

export class OutlineRows {
  readonly #host: DiagramHost;
  readonly #diagram: string;
  readonly #failed: (error: unknown) => void;
  /** By item. */
  readonly #keys = new Map<string, string>();
  /** What was typed and isn't in the document yet, by row. */
  readonly #texts = new Map<string, string>();
  #coming: readonly ComingRow[] = [];
  /** Rows that were deleted, until the document has done so. */
  readonly #leaving = new Set<string>();
  #made = 0;
  #turn: Promise<unknown> = Promise.resolve();

  /** `failed` is told what goes wrong; what comes after it still happens. */
  constructor(host: DiagramHost, diagram: string, failed: (error: unknown) => void) {
    this.#host = host;
    this.#diagram = diagram;
    this.#failed = failed;
  }

  get #items(): readonly KnownItem[] {
    return this.#host.facts(this.#diagram)?.items ?? [];
  }

  rows(): readonly OutlineRow[] {
    return this.#all().filter(({ key }) => !this.#leaving.has(key));
  }

  #all(): readonly OutlineRow[] {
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

  #edit(name: string, edit: DiagramEdit, joins?: string): Promise<void> {
    return this.#host.edit(this.#diagram, name, edit, joins);
  }

  /** The item behind a row; once it is gone, so is what was typed there. */
  #itemOf(key: string): string | undefined {
    const item = this.#all().find(row => row.key === key)?.item.id;
    if (!item) this.#texts.delete(key);
    return item;
  }

  /** After all other changes of the outline. */
  #inTurn(key: string, act: (item: string) => Promise<unknown>): Promise<unknown> {
    const done = this.#turn.then(() => {
      const item = this.#itemOf(key);
      return item ? act(item) : undefined;
    });
    this.#turn = done.catch(this.#failed);
    this.#host.expect?.(this.#turn);
    return this.#turn;
  }

  /** Nothing waits for it: the document takes texts as fast as they are typed. */
  async type(key: string, text: string): Promise<void> {
    this.#texts.set(key, text);
    await this.#turn;
    const item = this.#texts.get(key) === text ? this.#itemOf(key) : undefined;
    if (!item) return;
    try {
      await this.#edit(tr('Typing'), { do: 'text', item, text }, `diagram ${item}`);
    } catch (error) {
      this.#failed(error);
    }
    if (this.#texts.get(key) === text) this.#texts.delete(key);
  }

  /** A new row behind this one takes what stands after the caret. Answers its key. */
  split(row: OutlineRow, before: string, after: string): string {
    const key = `new ${++this.#made}`;
    const item: KnownItem = { id: '', level: row.item.level, text: after };
    const coming: ComingRow = { key, item, behind: row.key };
    this.#coming = [...this.#coming, coming];
    if (after !== '') this.#texts.set(row.key, before);
    void this.#inTurn(row.key, async id => {
      coming.before = new Set(this.#items.map(each => each.id));
      const kept = after === '' ? undefined : this.#texts.get(row.key)!;
      const texts = kept === undefined ? {} : { text: after, kept };
      await this.#edit(tr('Add Shape'), { do: 'add', item: id, place: 'after', ...texts });
      if (this.#texts.get(row.key) === kept) this.#texts.delete(row.key);
      this.rows();
    }).finally(() => {
      this.#coming = this.#coming.filter(each => each !== coming);
    });
    return key;
  }

  move(key: string, name: string, how: ItemMove): Promise<unknown> {
    return this.#inTurn(key, async item => {
      if (canMove(this.#items, item, how)) await this.#edit(name, { do: how, item });
    });
  }

  /** Answers the row that has the keyboard from now on. */
  delete(key: string): string | undefined {
    const before = this.rows().map(row => ({ id: row.key }));
    this.#leaving.add(key);
    void this.#inTurn(key, item => this.#edit(tr('Delete'), { do: 'delete', item })).finally(() =>
      this.#leaving.delete(key),
    );
    const after = before.filter(({ id }) => id !== key);
    return smartArtTextPaneFocusAfter('delete', key, before, after) ?? undefined;
  }
}
