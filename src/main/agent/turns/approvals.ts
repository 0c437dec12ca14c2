// Calls that wait until the person allows them. The wait may last for hours.

export class Approvals {
  readonly #waiting = new Map<string, (allowed: boolean) => void>();

  /** True when allowed, false when declined; nothing when the turn was stopped meanwhile. */
  ask(itemId: string, signal: AbortSignal): Promise<boolean | undefined> {
    if (signal.aborted) return Promise.resolve(undefined);
    return new Promise(resolve => {
      const settle = (allowed: boolean | undefined) => {
        signal.removeEventListener('abort', stop);
        this.#waiting.delete(itemId);
        resolve(allowed);
      };
      const stop = () => settle(undefined);
      signal.addEventListener('abort', stop, { once: true });
      this.#waiting.set(itemId, settle);
    });
  }

  /** An answer that comes twice counts once. */
  answer(itemId: string, allowed: boolean): void {
    this.#waiting.get(itemId)?.(allowed);
  }
}
