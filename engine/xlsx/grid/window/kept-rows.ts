// Rows that are laid out already: scrolling and edits lay out only what is new.
import type { ColumnSpan } from '#xlsx/grid/borders/row-borders.ts';
import { changedLooks } from '#xlsx/grid/cells/cell-source.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { type LaidOut, layoutMerge, layoutRow } from './row-layout.ts';

const mostRows = 2_000;
/** Windows are widened to whole groups of columns, so that scrolling sideways seldom asks for new layouts. */
const columnGroup = 16;

export class KeptRows {
  #look: GridLook | undefined;
  #span: ColumnSpan = { left: 1, right: 0 };
  readonly #rows = new Map<number, LaidOut>();
  readonly #merges = new Map<Range, LaidOut>();

  /** Takes over for another version, zoom or window; what still holds is kept. */
  use(look: GridLook, { left, right }: ColumnSpan): void {
    const before = this.#look;
    this.#look = look;
    const span = {
      left: Math.floor((left - 1) / columnGroup) * columnGroup + 1,
      right: Math.ceil(right / columnGroup) * columnGroup,
    };
    const isWithin = span.left >= this.#span.left && span.right <= this.#span.right;
    if (!isWithin || (before !== look && (!before || !this.#follow(before, look)))) this.#forget(span);
  }

  row(row: number): LaidOut {
    let laidOut = this.#rows.get(row);
    if (!laidOut) {
      if (this.#rows.size >= mostRows) this.#rows.delete(this.#rows.keys().next().value!);
      this.#rows.set(row, (laidOut = layoutRow(this.#look!, row, this.#span)));
    }
    return laidOut;
  }

  merge(merge: Range): LaidOut {
    let laidOut = this.#merges.get(merge);
    if (!laidOut) {
      if (this.#merges.size >= mostRows) this.#merges.clear();
      this.#merges.set(merge, (laidOut = layoutMerge(this.#look!, merge)));
    }
    return laidOut;
  }

  #forgetIn(range: Range, { geometry }: GridLook): void {
    for (const row of this.#rows.keys()) {
      if (row < range.top || row > range.bottom) continue;
      this.#rows.delete(row);
      this.#rows.delete(geometry.rows.nextVisible(row + 1));
    }
    for (const merge of this.#merges.keys()) if (rangesMeet(merge, range)) this.#merges.delete(merge);
  }

  #forget(span: ColumnSpan): void {
    this.#span = span;
    this.#rows.clear();
    this.#merges.clear();
  }

  /** Drops the rows that changed between two looks; false where everything may have changed. */
  #follow(before: GridLook, now: GridLook): boolean {
    const restyled = changedLooks(before.cells.rules, now.cells.rules);
    if (!restyled || !sameFrame(before, now)) return false;
    for (const range of restyled) this.#forgetIn(range, now);
    if (before.sheet.cells === now.sheet.cells) return true;
    const { rows } = now.geometry;
    const forgetAt = (cell: Cell | undefined, earlier: Cell | undefined) => {
      const { row, column } = (cell ?? earlier)!;
      this.#rows.delete(row);
      // The line between two rows belongs to the lower one.
      this.#rows.delete(rows.nextVisible(row + 1));
      const merge = now.cells.merged(row, column);
      if (merge) this.#merges.delete(merge);
    };
    // Of a whole sheet that looks different, only what is kept is looked at.
    now.sheet.cells.forEachChange(
      before.sheet.cells,
      forgetAt,
      (from, to) => this.#holdsAny(from, to) || this.#rows.has(rows.nextVisible(to + 1)),
    );
    return true;
  }

  #holdsAny(from: number, to: number): boolean {
    for (let row = from; row <= to; row++) if (this.#rows.has(row)) return true;
    return this.#merges.keys().some(({ top, bottom }) => top <= to && bottom >= from);
  }
}

const sheetParts = [
  'merges',
  'rowStyles',
  'columnStyles',
  'tables',
] as const satisfies readonly (keyof Sheet)[];

/** Whether the two differ in nothing but single cells. */
function sameFrame(one: GridLook, other: GridLook): boolean {
  const [view, otherView] = [one.sheet.view, other.sheet.view];
  return (
    one.sheet.id === other.sheet.id &&
    one.geometry === other.geometry &&
    one.scale === other.scale &&
    one.measure === other.measure &&
    one.text === other.text &&
    one.gridlines === other.gridlines &&
    view.showFormulas === otherView.showFormulas &&
    (!view.showFormulas || one.sheet.protection === other.sheet.protection) &&
    view.showZeros === otherView.showZeros &&
    view.rightToLeft === otherView.rightToLeft &&
    sheetParts.every(part => one.sheet[part] === other.sheet[part])
  );
}
