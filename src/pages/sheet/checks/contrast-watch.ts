// Looks for text that is hard to read while nothing else happens, so that the status bar can tell of it.

import { inBackground } from '#pages/sheet/worker/session/opening/staged-reading.ts';
import { HardTextSearch } from '#xlsx/calculation/audit/accessibility.ts';
import { tableLooks } from '#xlsx/grid/tables/table-looks.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export class ContrastWatch {
  readonly #search = new HardTextSearch(tableLooks);
  #latest: Workbook | undefined;
  /** What was found last. */
  isHardToRead = false;

  /** Whether that differs from what was found before; false, too, where a later version is looked through meanwhile. */
  async look(book: Workbook): Promise<boolean> {
    if (book === this.#latest) return false;
    this.#latest = book;
    const before = this.isHardToRead;
    const work = this.#search.looking(book);
    const isLatest = () => this.#latest === book;
    const find = (found: boolean) => {
      this.isHardToRead = found;
    };
    await inBackground(
      (function* () {
        for (let next = work.next(); isLatest(); next = work.next()) {
          if (next.done) return find(next.value);
          yield next.value;
        }
      })(),
    );
    return isLatest() && this.isHardToRead !== before;
  }
}
