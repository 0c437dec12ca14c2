// Items of a list as models name them: they read dates as 2026-03-31, whatever the cells show.
import { parseDatetime } from '#formats/typed/date-and-time.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const day = /^\d{4}-\d\d-\d\d(?: \d\d:\d\d:\d\d)?$/;

/** Whether a text is a date in the form in which models read it. */
export const isToldDate = (text: string): boolean => day.test(text);

/** The labels that are meant, in any case of their letters. Fails with the first text that no item has. */
export function namedItems(
  labels: readonly string[],
  wanted: readonly string[],
  field: string,
  locale?: string,
): readonly string[] {
  const serialOf = (text: string) => parseDatetime(text, 1900, locale)?.value;
  return wanted.flatMap(text => {
    const same = labels.filter(label => label.toLowerCase() === text.toLowerCase());
    const found =
      same.length > 0 || !isToldDate(text) ? same : labels.filter(each => serialOf(each) === serialOf(text));
    if (found.length > 0) return found;
    throw new UserFacingError(tr('The field “{field}” has no item “{name}”.', { field, name: text }));
  });
}
