// What somebody asked for may first need an answer, from a worker, the clipboard or another file, and change the document
// only then. A save that is asked for right behind it waits, or the file would lack the change; so does closing.

/** Who takes longer waits for the person, or for something out of this window. */
const longestWaitMs = 2000;

export class WorkUnderWay {
  readonly #works = new Set<Promise<unknown>>();

  /** Takes note of work that may go on for a while, and gives it back. */
  follow<Work>(work: Work): Work {
    if (!(work instanceof Promise)) return work;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const patience = new Promise<void>(end => {
      timer = setTimeout(end, longestWaitMs);
    });
    const held = Promise.race([work.catch(() => {}), patience]).then(() => {
      clearTimeout(timer);
      this.#works.delete(held);
    });
    this.#works.add(held);
    return work;
  }

  /** Settles once all is done that was begun until now. */
  async settled(): Promise<void> {
    await Promise.all(this.#works);
  }
}
