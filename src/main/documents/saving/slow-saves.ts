// Saves to a drive that doesn't answer: after a few seconds the person hears of it, and may give the save up to write
// the document elsewhere. A save that was given up never begins to write afterwards.

export const patienceMs = 5000;

/** What a running save goes by. */
export interface SaveEffort {
  readonly givenUp: AbortSignal;
  /** Runs a step that only the file's drive can hold up: no question to the person stands in it. */
  readonly onDrive: <Result>(step: () => Promise<Result>) => Promise<Result>;
}

export class SlowSaves {
  readonly #tell: (docId: string, waits: boolean) => void;
  /** How the saves that wait now are given up, by their documents. */
  readonly #waiting = new Map<string, () => void>();

  /** `tell` hears when a document's save begins and ends to wait for its drive. */
  constructor(tell: (docId: string, waits: boolean) => void) {
    this.#tell = tell;
  }

  /** Settles as the save does, or with nothing as soon as it is given up. */
  run<Result>(docId: string, save: (effort: SaveEffort) => Promise<Result>): Promise<Result | undefined> {
    const effort = new AbortController();
    return new Promise((settled, failed) => {
      const giveUp = () => {
        effort.abort();
        settled(undefined);
      };
      const onDrive: SaveEffort['onDrive'] = step => this.#watch(docId, giveUp, step);
      save({ givenUp: effort.signal, onDrive }).then(settled, failed);
    });
  }

  /** Does nothing when no save of the document waits. */
  giveUp(docId: string): void {
    const giveUp = this.#waiting.get(docId);
    if (!giveUp) return;
    this.#end(docId);
    giveUp();
  }

  async #watch<Result>(docId: string, giveUp: () => void, step: () => Promise<Result>): Promise<Result> {
    const tooLong = setTimeout(() => {
      this.#waiting.set(docId, giveUp);
      this.#tell(docId, true);
    }, patienceMs);
    try {
      return await step();
    } finally {
      clearTimeout(tooLong);
      if (this.#waiting.get(docId) === giveUp) this.#end(docId);
    }
  }

  #end(docId: string): void {
    this.#waiting.delete(docId);
    this.#tell(docId, false);
  }
}
