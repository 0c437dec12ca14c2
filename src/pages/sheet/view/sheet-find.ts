// The find bar's search in the cells of the sheet in front.
import { emptyQuery, type FindQuery, type FindState } from '#pages/shared/find-state.ts';
import { tr } from '#types/tr.ts';
import type { SheetView } from './sheet-view.ts';

type Cells = readonly (readonly [number, number])[];

export class SheetFind {
  readonly #view: SheetView;
  #state: FindState | undefined;
  #searches = 0;

  constructor(view: SheetView) {
    this.#view = view;
  }

  /** Nothing while nobody searches. */
  get state(): FindState | undefined {
    return this.#state;
  }

  open(replaces: boolean): void {
    this.#show(this.#state?.query ?? emptyQuery, replaces, [], 0);
    void this.#search(this.#state!.query, replaces);
  }

  async #search(query: FindQuery, replaces: boolean): Promise<void> {
    const search = ++this.#searches;
    this.#show(query, replaces, [], 0);
    const cells = await this.#view.client.run('find', query);
    if (search !== this.#searches) return;
    const { row = 1, column = 1 } = this.#view.sheet ?? {};
    const next = cells.findIndex(([r, c]) => r > row || (r === row && c >= column));
    this.#show(query, replaces, cells, cells.length === 0 ? 0 : Math.max(next, 0) + 1);
    this.#select(cells, Math.max(next, 0));
  }

  #select(cells: Cells, index: number): void {
    const cell = cells[index];
    if (cell) this.#view.do(this.#view.client.run('selectCell', cell[0], cell[1]));
  }

  #show(query: FindQuery, replaces: boolean, cells: Cells, current: number): void {
    const view = this.#view;
    const replace = (replacement: string, chosen: Cells) =>
      view.do(
        view.client.run('replace', query, replacement, chosen).then(count => {
          if (chosen.length > 1) view.host.notify(tr('{count} replaced.', { count }));
          return this.#search(query, replaces);
        }),
      );
    this.#state = {
      query,
      replaces,
      matches: cells.length,
      current,
      search: changed => void this.#search(changed, replaces),
      step: by => {
        const index = (current - 1 + by + cells.length) % cells.length;
        this.#show(query, replaces, cells, index + 1);
        this.#select(cells, index);
      },
      replace: replacement => replace(replacement, cells.slice(current - 1, current)),
      replaceAll: replacement => replace(replacement, cells),
      close: () => {
        this.#searches++;
        this.#state = undefined;
        view.changed();
        view.focus();
      },
    };
    view.changed();
  }
}
