// Where the columns of a section stand.
import type { PageSettings, SectionColumns, WordSection } from '#docx/model/section.ts';

export interface ColumnBox {
  readonly left: number;
  readonly width: number;
}

/** The columns in the order in which text fills them. */
export function columnBoxes(page: PageSettings, { columns, bidi }: WordSection): readonly ColumnBox[] {
  const count = columns?.count ?? 1;
  // The count is checked before any box is made, since it sets the array's length and divides the
  // width.
  if (!Number.isInteger(count) || count < 1 || count > 12) throw new Error('Invalid Word column geometry');
  const boxes = Array.from({ length: count }, (_, index) => leftToRightColumnBox(page, columns, index));
  // Written as a negation so that NaN fails too. Four columns with gaps of 36 in a body of 100
  // would be -2 wide and end here.
  if (boxes.some(box => !(box.width > 0))) throw new Error('Invalid Word column geometry');
  // Mirrored between the margins: on a page 120 wide with margins of 10, a first column at 10 and
  // 50 wide moves to 60.
  return bidi
    ? boxes.map(({ left, width }) => ({ left: page.left + page.width - page.right - left - width, width }))
    : boxes;
}

const allOf = (
  values: readonly number[] | undefined,
  count: number,
  least: number,
): values is readonly number[] =>
  values?.length === count && values.every(value => Number.isFinite(value) && value >= least);

/** Equal columns with one gap, or columns of their own widths, made narrower together where they don't fit. */
export function leftToRightColumnBox(
  page: Pick<PageSettings, 'width' | 'left' | 'right'>,
  columns: SectionColumns | undefined,
  index: number,
): ColumnBox {
  const body = page.width - page.left - page.right;
  const { count = 1, gap = 36, widths, gaps } = columns ?? {};
  // One missing or non-positive width is enough to fall back to equal columns; gaps, checked apart
  // from widths, may be 0.
  if (!allOf(widths, count, Number.MIN_VALUE)) {
    const width = (body - gap * (count - 1)) / count;
    return { left: page.left + index * (width + gap), width };
  }
  const between = allOf(gaps, count - 1, 0) ? gaps : Array<number>(count - 1).fill(gap);
  const total = [...widths, ...between].reduce((sum, value) => sum + value, 0);
  // Widths of 60 and 60 with a gap of 30 in a body of 100 shrink by 2/3 to 40, 40 and 20. Narrower
  // columns aren't stretched.
  const scale = total > body ? body / total : 1;
  let left = page.left;
  for (let at = 0; at < index; at++) left += (widths[at]! + between[at]!) * scale;
  return { left, width: widths[index]! * scale };
}
