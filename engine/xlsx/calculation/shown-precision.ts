// "Precision as displayed": a workbook may say that its cells hold no more digits than they show.
import { chooseSection } from '#formats/number-format/format-number.ts';
import { parseFormat } from '#formats/number-format/parse.ts';
import { shownPlaces } from '#formats/number-format/render-number.ts';
import { roundHalfAway } from '#xlsx/formula/values/rounding.ts';

/** The number as a cell with that format shows it; dates, fractions, powers of ten and General keep all digits. */
export function shownNumber(value: number, code: string): number {
  const section = code === 'General' ? undefined : chooseSection(parseFormat(code), value)?.section;
  if (section?.kind !== 'number' || section.tokens.some(({ type }) => type === 'slash')) return value;
  const places = shownPlaces(section.tokens);
  return places === undefined ? value : roundHalfAway(value, places);
}
