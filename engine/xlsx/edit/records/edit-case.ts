// An edit of a workbook, and what it has to come to.
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { SheetEditRecord } from './edit-kinds.ts';

export type Op = SheetEditRecord['op'];

export interface Case<Name extends Op> {
  readonly edit: Omit<Extract<SheetEditRecord, { op: Name }>, 'op'>;
  /** What cells hold afterwards: the value, or the formula behind an equals sign. */
  readonly cells?: Readonly<Record<string, unknown>>;
  readonly holds?: (book: Workbook) => unknown;
  /** What has to be done before it. */
  readonly after?: readonly SheetEditRecord[];
  /** Only how the sheet is looked at: undo keeps it. */
  readonly isView?: true;
}
