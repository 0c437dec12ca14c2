// Holds work for a page back until the page listens.

export class RendererGate {
  #listening = false;
  #waiting: (() => void)[] = [];

  get ready(): boolean {
    return this.#listening;
  }

  /** Runs the task at once when the page listens, else in its turn when it does; each task runs once. */
  whenReady(task: () => void): void {
    if (this.#listening) task();
    else this.#waiting.push(task);
  }

  open(): void {
    this.#listening = true;
    const waiting = this.#waiting;
    this.#waiting = [];
    for (const task of waiting) task();
  }

  /** The page left; what waits stays for the next one. */
  close(): void {
    this.#listening = false;
  }
}
