// Work that may wait until what a person looks at is painted, such as what screen readers hear of it.

export class AfterPainting {
  readonly #work: () => void;
  #frame = 0;

  constructor(work: () => void) {
    this.#work = work;
  }

  /** Once behind the next frame, however often it is called until then. */
  soon(): void {
    this.#frame ||= requestAnimationFrame(() => {
      setTimeout(() => {
        this.#frame = 0;
        this.#work();
      });
    });
  }
}
