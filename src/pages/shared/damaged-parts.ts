// Tells after opening which parts of a document were damaged, in the words of the person who misses them.
import { tr } from '#types/tr.ts';

/** By what the part's name holds; the first that fits. */
const names: readonly (readonly [RegExp, () => string])[] = [
  [/\.rels$|content_types/i, () => tr('links between its parts')],
  [/\/slides\//i, () => tr('slides')],
  [/slideLayout/i, () => tr('slide layouts')],
  [/slideMaster/i, () => tr('slide masters')],
  [/styles/i, () => tr('styles')],
  [/theme/i, () => tr('the theme')],
  [/numbering/i, () => tr('lists')],
  [/header/i, () => tr('headers')],
  [/footer/i, () => tr('footers')],
  [/footnotes|endnotes/i, () => tr('notes')],
  [/comment/i, () => tr('comments')],
  [/font/i, () => tr('the list of fonts')],
  [/settings/i, () => tr('settings')],
  [/sharedstrings/i, () => tr('texts of cells')],
  [/sheets\//i, () => tr('a sheet')],
  [/table/i, () => tr('tables')],
  [/chart/i, () => tr('charts')],
  [/drawing|diagram/i, () => tr('drawings')],
];

const nameOf = (part: string) => names.find(([pattern]) => pattern.test(part))?.[1]() ?? part;

/** Nothing when all could be read. */
export function damageNotice(parts: readonly string[]): string | undefined {
  if (parts.length === 0) return undefined;
  return tr('Damaged in this file and shown only in part: {parts}. Saving keeps what is stored.', {
    parts: [...new Set(parts.map(nameOf))].join(', '),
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
