// The find bar's search in the cells of the sheet in front, of a selected area, or of all sheets.
import {
  emptyQuery,
  type FindQuery,
  type FindState,
  type ListedMatch,
} from '#pages/shared/find/find-state.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { readBooks } from '#pages/sheet/typing/typed-links.ts';
import type { CellQuery } from '#pages/sheet/worker/actions/navigation/find.ts';
import { tr } from '#types/tr.ts';
import type { FoundCell } from '#xlsx/edit/data/find/find-cells.ts';

/**
 * Runs the find bar's searches in the worker and keeps the state that the bar shows. A changed
 * text or option goes through `#search`, which asks the worker and lets `#show` build a new state
 * whose callbacks hold that query and its matches. Stepping only calls `#show` with another index,
 * while replacing searches afresh afterwards. `#searches` counts up with each search and on
 * closing, so that a late answer is dropped.
 */
type Cells = readonly FoundCell[];

/** More matches than this are stepped through. */
const mostListed = 500;

const firstQuery: CellQuery = {
  ...emptyQuery,
  wholeCell: false,
  allSheets: false,
  shownOnly: false,
  byColumns: false,
};

export class SheetFind {
  readonly #view: SheetEditor;
  #query = firstQuery;
  #state: FindState | undefined;
  #searches = 0;
  #running: Promise<unknown> = Promise.resolve();
  /** Nothing while the person doesn't want a list. */
  #list: readonly ListedMatch[] | undefined;

  constructor(view: SheetEditor) {
    this.#view = view;
  }

  /** Nothing while nobody searches. */
  get state(): FindState | undefined {
    return this.#state;
  }

  /** Several selected cells are all that is searched. */
  async open(replaces: boolean): Promise<void> {
    if (!this.#state) {
      const within = await this.#view.client.run('searchedArea');
      // The area of the last search is taken out first, or it would still limit this one when no
      // area is selected now.
      const { within: _, ...query } = this.#query;
      this.#query = { ...query, ...(within && { within }) };
    }
    // What is replaced is what the formula bar has.
    if (replaces) this.#query = { ...this.#query, shownOnly: false };
    this.#show(this.#query, replaces, [], 0);
    await this.#search(this.#query, replaces, false);
  }

  /** Goes on with the last search, also while the bar is closed. */
  async next(): Promise<void> {
    if (this.#state) return this.#state.step(1);
    if (this.#query.text === '') return this.open(false);
    const cells = await this.#view.client.run('find', this.#query);
    const { row = 1, column = 1, front } = this.#view.sheet ?? {};
    // Strictly behind the current cell, while `#search` also accepts the cell itself. From row 2,
    // column 2, a match there is passed over and one in column 3 is taken. With none behind, the
    // first match of all follows.
    const isBehind = (cell: Cells[number]) => cell.row > row || (cell.row === row && cell.column > column);
    this.#select(
      cells,
      Math.max(
        cells.findIndex(cell => cell.sheet === front && isBehind(cell)),
        0,
      ),
    );
  }

  /** The last search is offered when the bar opens, and leads nowhere yet. */
  async #search(query: CellQuery, replaces: boolean, goes = true): Promise<void> {
    const search = ++this.#searches;
    this.#query = query;
    this.#show(query, replaces, [], 0);
    // Large sheets take a moment: whoever types on gets only the last text searched.
    await this.#running;
    // While the search for "a" runs, "ab" and "abc" both wait; the count is then 3, so "ab" leaves
    // here and only "abc" reaches the worker.
    if (search !== this.#searches) return;
    const finding = this.#view.client.run('find', query);
    // Kept without its failure, which would otherwise also fail the search that waits for it. This
    // call still gets the failure from `finding`.
    this.#running = finding.catch(() => undefined);
    const cells = await finding;
    const list = this.#list && (await this.#view.client.run('describeFound', cells.slice(0, mostListed)));
    if (search !== this.#searches) return;
    this.#list = list;
    const { row = 1, column = 1, front } = this.#view.sheet ?? {};
    const next = cells.findIndex(
      cell => cell.sheet === front && (cell.row > row || (cell.row === row && cell.column >= column)),
    );
    const ahead = Math.max(next, 0);
    // `current` counts from 1, and 0 means that no match is chosen.
    this.#show(query, replaces, cells, cells.length === 0 || !goes ? 0 : ahead + 1, ahead);
    if (goes) this.#select(cells, ahead);
  }

  async #replace(query: CellQuery, replacement: string, cells: Cells): Promise<void> {
    const { client, docId, host } = this.#view;
    const read = await readBooks(docId, await client.run('filesToReplace', query, replacement, cells));
    // Without the books nothing is replaced, and the matches stay as they are.
    if (!read) return;
    const step = cells.length > 1 ? tr('Replace All') : tr('Replace');
    const { links, renamed } = read;
    const count = await client.runLinked({ step, links }, 'replace', query, replacement, cells, renamed);
    if (cells.length > 1) host.notify(tr('{count} replaced.', { count }));
    await this.#search(query, true);
  }

  #select(cells: Cells, index: number): void {
    const cell = cells[index];
    if (cell) this.#view.do(this.#view.client.run('showFound', cell, this.#query.within));
  }

  /** `ahead` is the match to which a step leads while none is chosen. */
  #show(query: CellQuery, replaces: boolean, cells: Cells, current: number, ahead = 0): void {
    const view = this.#view;
    const again = (changed: Partial<CellQuery>) => view.do(this.#search({ ...query, ...changed }, replaces));
    const replace = (replacement: string, chosen: Cells) =>
      view.do(this.#replace(query, replacement, chosen));
    const option = (name: 'wholeCell' | 'shownOnly' | 'byColumns' | 'allSheets', label: string) => ({
      label,
      checked: query[name],
      toggle: () => again({ [name]: !query[name] }),
    });
    const go = (index: number) => {
      this.#show(query, replaces, cells, index + 1);
      this.#select(cells, index);
    };
    this.#state = {
      query,
      replaces,
      matches: cells.length,
      current,
      choices: [
        option('wholeCell', tr('Entire cell')),
        query.within
          ? { label: tr('In selection'), checked: true, toggle: () => again({ within: undefined }) }
          : option('allSheets', tr('All sheets')),
        ...(replaces ? [] : [option('shownOnly', tr('Shown values only'))]),
        option('byColumns', tr('By columns')),
        {
          label: tr('List all'),
          checked: this.#list !== undefined,
          toggle: () => {
            // An empty list means that one is wanted; the search that follows fills it.
            this.#list = this.#list ? undefined : [];
            again({});
          },
        },
      ],
      ...(this.#list && cells.length > 0 && { list: this.#list }),
      search: (changed: FindQuery) => again(changed),
      // Steps wrap round. With 5 matches and the last chosen, one forward is (4 + 1 + 5) % 5 = 0,
      // the first. With none chosen and `ahead` 2, forward leads to index 2 and back to 1.
      step: by =>
        go(((current === 0 ? ahead - (by < 0 ? 1 : 0) : current - 1 + by) + cells.length) % cells.length),
      choose: go,
      // With `current` 3 this is the match at index 2. With none chosen the slice is empty, and
      // the search afterwards chooses a match.
      replace: replacement => replace(replacement, cells.slice(current - 1, current)),
      replaceAll: replacement => replace(replacement, cells),
      close: () => {
        // Makes a search that is still under way stale, or its answer would bring the closed bar
        // back.
        this.#searches++;
        this.#state = undefined;
        view.tellFrameSoon();
        view.focus();
      },
    };
    view.tellFrameSoon();
  }
}
