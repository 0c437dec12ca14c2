// How a cache stores groups that are ranges of numbers or dates, and how they widen with new values.
import { attribute, booleanAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { CacheField } from '#xlsx/pivots/model/cache.ts';
import { groupLabels, type RangeLevel } from '#xlsx/pivots/model/groups.ts';
import { serialToIso } from '#xlsx/pivots/model/values.ts';
import type { SourceColumn } from './source-columns.ts';

export interface RangeLimits {
  /** Chosen by a person: new values don't move it. */
  readonly isOwnStart: boolean;
  readonly isOwnEnd: boolean;
  /** Blank cells stand before the first group. */
  readonly hasBlanks: boolean;
  /** Among its numbers is none with decimals. */
  readonly areWhole: boolean;
}

/** The element that puts a field's values into ranges. */
export function rangeMarkup(
  editor: WorkbookEditor,
  root: LosslessNode,
  range: RangeLevel,
  { isOwnStart, isOwnEnd, hasBlanks, areWhole }: RangeLimits,
  attributes: Readonly<Record<string, string | number | undefined>>,
): LosslessNode {
  const { book, options } = editor;
  const system = book.date1904 ? 1904 : 1900;
  const { by, start, end, interval } = range;
  const made = elementMaker(root);
  const limits =
    by === 'range'
      ? { startNum: start, endNum: end }
      : { groupBy: by, startDate: serialToIso(start, system), endDate: serialToIso(end, system) };
  const auto = { autoStart: isOwnStart ? 0 : undefined, autoEnd: isOwnEnd ? 0 : undefined };
  const [before, ...labels] = groupLabels(range, system, options.locale ?? 'en-US', areWhole);
  const all = [hasBlanks && !isOwnStart ? '(blank)' : before!, ...labels];
  return made('fieldGroup', attributes, [
    made('rangePr', { ...auto, ...limits, groupInterval: interval === 1 ? undefined : interval }),
    made(
      'groupItems',
      { count: all.length },
      all.map(v => made('s', { v })),
    ),
  ]);
}

/**
 * Lets all groups of the field reach over its values as they are now, where nobody chose another start or end. Gives, of
 * each field whose groups are others now, where its former ones went: -1 for those that are gone.
 */
export function widenRanges(
  editor: WorkbookEditor,
  root: LosslessNode,
  fields: readonly CacheField[],
  base: number,
  column: SourceColumn,
  count: number,
): ReadonlyMap<number, readonly number[]> {
  const moved = new Map<number, readonly number[]>();
  const isGrouped = ({ group }: CacheField, at: number) => group?.range && (group.base ?? at) === base;
  if (!fields.some(isGrouped)) return moved;
  const { least, most, hasBlanks } = spanOf(column, count);
  if (least > most) return moved;
  elements(first(root, 'cacheFields'), 'cacheField').forEach((field, at) => {
    const { range, labels: before } = fields[at]!.group ?? {};
    const element = first(field, 'fieldGroup');
    const stored = first(element, 'rangePr');
    if (!range || !before || !element || !stored || !isGrouped(fields[at]!, at)) return;
    const isOwn = (name: string) => !(booleanAttribute(stored, name) ?? true);
    // Stored groups keep their form.
    const areWhole = !before[1]?.endsWith(`-${range.start + range.interval}`);
    const limits = { isOwnStart: isOwn('autoStart'), isOwnEnd: isOwn('autoEnd'), hasBlanks, areWhole };
    const isDate = range.by !== 'range';
    const next = {
      ...range,
      start: limits.isOwnStart ? range.start : isDate ? Math.floor(least) : least,
      end: limits.isOwnEnd ? range.end : isDate ? Math.floor(most) + 1 : most,
    };
    const isNamed = !hasBlanks || limits.isOwnStart || !before[0]!.startsWith('<');
    if (next.start === range.start && next.end === range.end && isNamed) return;
    const made = rangeMarkup(editor, root, next, limits, {});
    const items = elements(first(made, 'groupItems'), 's');
    // Months and the like are the same ones, in the language that the file has them in.
    const isCalendar = isDate && range.by !== 'years' && range.interval === 1;
    if (isCalendar && items.length === before.length) {
      for (const [inner, each] of items.slice(1, -1).entries())
        setAttribute(each, 'v', escapedText(before[inner + 1]!));
    }
    element.children = made.children as LosslessNode[];
    const labels = items.map(each => attribute(each, 'v'));
    moved.set(
      at,
      before.map(label => labels.indexOf(label)),
    );
  });
  return moved;
}

function spanOf({ numbers, others }: SourceColumn, count: number) {
  let [least, most, hasBlanks] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, false];
  for (let record = 0; record < count; record++) {
    const other = Number.isNaN(numbers[record]!) ? others.get(record) : undefined;
    const value = other ? other.value : numbers[record]!;
    if (typeof value !== 'number') continue;
    if (Number.isNaN(value)) hasBlanks = true;
    else [least, most] = [Math.min(least, value), Math.max(most, value)];
  }
  return { least, most, hasBlanks };
}
