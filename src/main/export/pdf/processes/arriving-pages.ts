// Pages of a long PDF that are painted while the last ones are still being laid out.
import type { FontFiles } from '#main/export/pdf/pdf-fonts.ts';
import type { PdfExtras } from '#main/export/pdf/scenes-to-pdf.ts';

/** What follows the request for a PDF whose pages are still coming. */
export type Arrival =
  /** So many pages are there, and the files of families that the last ones brought along. */
  | { readonly count: number; readonly fonts: FontFiles }
  /** All pages are there, and this belongs to the whole. */
  | { readonly extras: PdfExtras }
  | 'cancelled';

interface Waiting {
  readonly end: number;
  readonly done: (fonts: FontFiles) => void;
  readonly fail: (error: Error) => void;
}

export class ArrivingPages {
  readonly extras: Promise<PdfExtras>;
  readonly #end: Pick<PromiseWithResolvers<PdfExtras>, 'resolve' | 'reject'>;
  readonly #fonts: FontFiles[number][] = [];
  #count = 0;
  #waiting: readonly Waiting[] = [];

  constructor() {
    const { promise, resolve, reject } = Promise.withResolvers<PdfExtras>();
    this.extras = promise;
    this.#end = { resolve, reject };
    // Whoever joins the pages may have failed first.
    promise.catch(() => undefined);
  }

  take(arrival: Arrival): void {
    if (arrival === 'cancelled') {
      const error = new Error('The export was cancelled.');
      for (const { fail } of this.#waiting) fail(error);
      this.#waiting = [];
      this.#end.reject(error);
    } else if ('extras' in arrival) this.#end.resolve(arrival.extras);
    else {
      this.#count = arrival.count;
      this.#fonts.push(...arrival.fonts);
      const waiting = this.#waiting;
      this.#waiting = waiting.filter(({ end }) => end > this.#count);
      for (const { end, done } of waiting) if (end <= this.#count) done([...this.#fonts]);
    }
  }

  /** Settles when all pages before this one are there, with the font files of all that have come. */
  until(end: number): Promise<FontFiles> {
    if (end <= this.#count) return Promise.resolve([...this.#fonts]);
    return new Promise((done, fail) => {
      this.#waiting = [...this.#waiting, { end, done, fail }];
    });
  }
}
