// Tells after opening which parts of a document were damaged, in the words of the person who misses them.
import { inWords } from '#core/rescue/part-names.ts';
import { tr } from '#types/tr.ts';

/** Nothing when all could be read. */
export function damageNotice(parts: readonly string[]): string | undefined {
  if (parts.length === 0) return undefined;
  return tr('Damaged in this file and shown only in part: {parts}. Saving keeps what is stored.', {
    parts: inWords(parts),
  });
}

/** Tells of damage once, as it is met: many parts are read only when they are to be shown. */
export class DamageNotices {
  readonly #notify: (message: string) => void;
  #told = 0;

  constructor(notify: (message: string) => void) {
    this.#notify = notify;
  }

  tell(parts: readonly string[]): void {
    const notice = damageNotice(parts.slice(this.#told));
    this.#told = parts.length;
    if (notice) this.#notify(notice);
  }
}
