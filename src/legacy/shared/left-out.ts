// What a conversion leaves out, and the sentence that tells the person.

import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';

/**
 * The order of these entries is the order in which the notice lists them, whatever was counted
 * first. Each one gets the count and gives a finished phrase.
 */
const itemTexts = {
  charts: (count: number) => (count === 1 ? tr('1 chart') : tr('{count} charts', { count })),
  pictures: (count: number) => (count === 1 ? tr('1 picture') : tr('{count} pictures', { count })),
  objects: (count: number) =>
    count === 1 ? tr('1 other drawing object') : tr('{count} other drawing objects', { count }),
  embedded: (count: number) =>
    count === 1
      ? tr('1 object of another program, whose picture stays')
      : tr('{count} objects of other programs, whose pictures stay', { count }),
  clips: (count: number) =>
    count === 1 ? tr('1 sound or video') : tr('{count} sounds or videos', { count }),
  formulas: (count: number) =>
    count === 1 ? tr('1 formula, whose value stays') : tr('{count} formulas, whose values stay', { count }),
  names: (count: number) => (count === 1 ? tr('1 name') : tr('{count} names', { count })),
  rules: (count: number) => (count === 1 ? tr('1 rule') : tr('{count} rules', { count })),
  comments: (count: number) => (count === 1 ? tr('1 comment') : tr('{count} comments', { count })),
  // From here on the phrases take no count: once or ten times, the notice reads the same.
  headers: () => tr('headers and footers'),
  macros: () => tr('macros'),
  macroFormulas: () => tr('formulas that call macros'),
  /** Of a file of which only the text can be read. */
  formatting: () => tr('all formatting'),
};

/**
 * Follows from the phrases, so a new kind needs only an entry above to be accepted by `add` and
 * named in the notice.
 */
export type LeftOutKind = keyof typeof itemTexts;

/** Counts of one conversion. */
export class LeftOut {
  /**
   * Holds only kinds that were added; `count` reads a missing one as 0.
   */
  readonly #counts = new Map<LeftOutKind, number>();

  /**
   * Adds to what is there: a call with 2 and one without a number make 3. A count of 0 keeps the
   * kind out of the notice.
   */
  add(kind: LeftOutKind, count = 1): void {
    this.#counts.set(kind, this.count(kind) + count);
  }

  count(kind: LeftOutKind): number {
    return this.#counts.get(kind) ?? 0;
  }

  /** Nothing when all was converted. */
  notice(name: string, kind: OfficeKind): string | undefined {
    // `Object.keys` gives plain strings in the order of the entries, hence the cast.
    const kinds = Object.keys(itemTexts) as LeftOutKind[];
    // Two charts and one call for macros give "2 charts, macros" before translation.
    const items = kinds
      .filter(each => this.count(each) > 0)
      .map(each => itemTexts[each](this.count(each)))
      .join(', ');
    // No kind above zero leaves an empty string, and then there is no sentence at all.
    if (!items) return undefined;
    // There is no default: a further office kind without a case here would give undefined, which
    // reads as if nothing had been left out.
    switch (kind) {
      case 'docx':
        return tr(
          '{name} was converted from Word 97-2003 into a new document. Not converted: {items}. The original file is not changed.',
          { name, items },
        );
      case 'xlsx':
        return tr(
          '{name} was converted from Excel 97-2003 into a new workbook. Not converted: {items}. The original file is not changed.',
          { name, items },
        );
      case 'pptx':
        return tr(
          '{name} was converted from PowerPoint 97-2003 into a new presentation. Not converted: {items}. The original file is not changed.',
          { name, items },
        );
    }
  }
}
