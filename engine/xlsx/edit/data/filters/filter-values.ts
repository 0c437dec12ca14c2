// What a column's filter menu offers: each text, day and color that its cells show.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { ConditionalLooks, type RuleIcon } from '#xlsx/conditional/conditional-looks.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import type { SortedLook } from '#xlsx/edit/data/sorting/sort-keys.ts';
import { type DateGroup, dateFields } from '#xlsx/filters/column-filter.ts';
import { serialParts } from '#xlsx/filters/filter-dates.ts';
import { type FilterPlace, filteredRows } from '#xlsx/filters/filter-place.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type FilterGround, filterRowTest, groundLook, shownColor } from './row-test.ts';

/** A day, or an hour, minute or second where the column's dates have times. */
export interface ListedDate {
  readonly date: DateGroup;
  /**
   * Whether the column's own filter lets the value through; true throughout when the column has
   * none.
   */
  readonly checked: boolean;
}

export interface FilterChoices {
  /** Numbers first, then texts, both in order. */
  readonly texts: readonly { readonly text: string; readonly checked: boolean }[];
  /** The newest year first; within it, from the first day on. */
  readonly dates: readonly ListedDate[];
  /** Whether blank cells are shown; nothing where there are none. */
  readonly blanks?: boolean;
  /**
   * Taken from hidden rows too, unlike the texts and dates, which skip what other columns leave
   * out.
   */
  readonly looks: readonly SortedLook[];
  /** What most of the cells hold. */
  readonly holds: 'texts' | 'numbers' | 'dates';
}

/**
 * Case and accents don't count, and digits compare as numbers, so “Item 2” comes before “Item 10”.
 */
const collator = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });
/**
 * Bounds the walk over styles and conditional formats; a color that first appears further down
 * isn't offered.
 */
const mostColoredRows = 20_000;

interface Found {
  readonly text: string;
  /**
   * Set for numbers that aren't listed as dates; having it sorts an entry before the texts.
   */
  readonly number?: number;
  readonly checked: boolean;
}

/** Values that stand only in rows which other columns leave out aren't offered. */
export function filterChoices(ground: FilterGround, place: FilterPlace, offset: number): FilterChoices {
  const rows = filteredRows(place);
  const column = rows.left + offset;
  const { date1904 } = ground.book;
  const look = groundLook(ground);
  const own = place.columns.get(offset);
  // The column's own filter is left out here, so that values it hides are still listed, unchecked,
  // and can be chosen again.
  const others = filterRowTest(ground, rows, new Map([...place.columns].filter(([at]) => at !== offset)));
  const passes = own ? filterRowTest(ground, rows, new Map([[offset, own]])) : () => true;
  // Keyed by the text in lower case: “Yes” and “YES” are one entry, with the spelling and check of
  // the first.
  const texts = new Map<string, Found>();
  const seconds = new Map<number, boolean>();
  let blanks: boolean | undefined;
  let [numbers, words] = [0, 0];
  let last: Cell | undefined;
  for (let row = rows.top; row <= rows.bottom; row++) {
    if (!others(row)) continue;
    const cell = ground.sheet.cells.at(row, column);
    // A run of equal cells is formatted and tested once. A missing cell never counts as a repeat.
    if (last && cell?.value === last.value && cell.styleIndex === last.styleIndex) continue;
    last = cell;
    const text = cell ? formatCell(cell, look) : '';
    // A cell whose format shows nothing counts as blank, whatever it holds. The first blank
    // decides the check, and later ones aren't tested.
    if (text === '') blanks ??= passes(row);
    else if (typeof cell!.value !== 'number') {
      words++;
      if (!texts.has(text.toLowerCase())) texts.set(text.toLowerCase(), { text, checked: passes(row) });
    } else if (isDateFormat(cell!.style.numberFormat) && cell!.value >= 1) {
      // Whole seconds as keys keep rounding errors of serials from listing one moment twice:
      // 45000.5 becomes 3,888,043,200. Serials below 1 are times without a day and go to the
      // numbers.
      const second = Math.round(cell!.value * 86_400);
      if (!seconds.has(second)) seconds.set(second, passes(row));
    } else {
      numbers++;
      const found = { text, number: cell!.value, checked: passes(row) };
      if (!texts.has(text.toLowerCase())) texts.set(text.toLowerCase(), found);
    }
  }
  return {
    texts: [...texts.values()].sort(compareFound).map(({ text, checked }) => ({ text, checked })),
    dates: listedDates(seconds, date1904),
    ...(blanks !== undefined && { blanks }),
    looks: columnLooks(ground, { ...rows, left: column, right: column }),
    holds: seconds.size > numbers + words ? 'dates' : numbers > words ? 'numbers' : 'texts',
  };
}

/** As fine as the finest of them. */
function listedDates(seconds: ReadonlyMap<number, boolean>, date1904: boolean): readonly ListedDate[] {
  // In order of time first: the final sort compares years alone and, being stable, keeps this
  // order within a year.
  const all = [...seconds]
    .sort(([one], [other]) => one - other)
    .map(([second, checked]) => ({ parts: serialParts(second / 86_400, date1904), checked }));
  const times = ['second', 'minute', 'hour'] as const;
  // Goes from fine to coarse, so one 8:30:00 among plain days makes all entries minutes, and
  // midnight is listed with hour 0 and minute 0.
  const grouping = times.find(field => all.some(({ parts }) => parts[field] > 0)) ?? 'day';
  // Relies on dateFields running from the year down to the second.
  const named = dateFields.slice(0, dateFields.indexOf(grouping) + 1);
  return all
    .map(({ parts, checked }) => {
      const date = Object.fromEntries(named.map(field => [field, parts[field]]));
      return { date: { grouping, ...date } as DateGroup, checked };
    })
    .sort((one, other) => other.date.year - one.date.year);
}

function compareFound(one: Found, other: Found): number {
  if (one.number !== undefined && other.number !== undefined) return one.number - other.number;
  // Exactly one of the two is a number here, and it goes first: 2, 10, “apple”.
  if (one.number !== undefined || other.number !== undefined) return one.number === undefined ? 1 : -1;
  return collator.compare(one.text, other.text);
}

/** What a column can be filtered and sorted by beside its values; nothing of which there is only one. */
export function columnLooks(
  ground: Omit<FilterGround, 'today'>,
  { top, bottom, left }: Range,
): readonly SortedLook[] {
  const { fills, fontColors, icons } = shownColors(
    ground,
    top,
    Math.min(bottom, top + mostColoredRows),
    left,
  );
  // Having no fill or no icon counts as a choice too, so a single filled cell among plain ones
  // gives two entries.
  return [
    ...(fills.length > 1 ? fills.map(color => ({ kind: 'fill' as const, color })) : []),
    ...(fontColors.length > 1 ? fontColors.map(color => ({ kind: 'font' as const, color })) : []),
    ...(icons.length > 1
      ? icons.map(icon => ({ kind: 'icon' as const, set: icon?.set ?? '', index: icon?.place }))
      : []),
  ];
}

/** In the order in which they appear, those of conditional formats among them. */
function shownColors(
  { book, sheet, locale }: Omit<FilterGround, 'today'>,
  top: number,
  bottom: number,
  column: number,
) {
  const looks = new ConditionalLooks(book, sheet, locale);
  const fills = new Set<string | undefined>();
  const fontColors = new Set<string>();
  const icons = new Map<string, RuleIcon | undefined>();
  for (let row = top; row <= bottom; row++) {
    const plain = sheet.cells.at(row, column)?.style;
    const style = plain && (looks.isEmpty ? plain : looks.look(row, column, plain));
    // Missing cells join those without a fill as undefined, but add no font color below.
    fills.add(style && shownColor(style, true));
    if (style) fontColors.add(shownColor(style, false)!);
    const icon = looks.isEmpty ? undefined : looks.marks(row, column).icon;
    // The key is text because a Map would tell equal icon objects apart. Setting a key again keeps
    // its first position.
    icons.set(icon ? `${icon.set} ${icon.place}` : '', icon);
  }
  return { fills: [...fills], fontColors: [...fontColors], icons: [...icons.values()] };
}
