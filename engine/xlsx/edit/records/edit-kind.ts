// What the table of edits says of each kind.
import type { ChecksOf, RecordKind } from '#core/checks/edit-record.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { EditPlace } from './record-place.ts';

/** One kind of edit; `Fields` are those beyond the head. */
export interface SheetEditKind<Fields = object> extends RecordKind {
  readonly fields: ChecksOf<Fields>;
  /** What the undo button calls it. */
  readonly step: (fields: Fields) => string;
  /** What the window says while it takes long. */
  readonly doing?: () => string;
  /** Runs within a step, and may pause where it is `Paced`. A range that it answers is selected next. */
  readonly run: (editor: WorkbookEditor, place: EditPlace, fields: Fields) => unknown;
  /** Whether it may come without a place where nobody has selected one; else that is refused. */
  readonly anywhere?: (fields: Fields) => boolean;
  /** “sheet” may be one that shows a chart alone. */
  readonly takesChartSheets?: true;
  /** It means the same on any cells, so that F4 may do it again on others. */
  readonly repeats?: true;
  /** It is done on all sheets of a group at once. */
  readonly inGroups?: true;
}

/** For kinds that mean a whole sheet or the workbook. */
export const always = (): boolean => true;

/** Gives a kind's entry its type. */
export function kind<Fields = object>(entry: SheetEditKind<Fields>): SheetEditKind<Fields> {
  return entry;
}

/** The fields of a kind. */
export type FieldsOf<Kind> = Kind extends SheetEditKind<infer Fields> ? Fields : never;
