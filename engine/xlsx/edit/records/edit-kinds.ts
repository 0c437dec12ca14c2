// Every kind of edit of a workbook: the window's, the agent's and those of scripts.
import { cellKinds } from '#xlsx/edit/cells/cell-kinds.ts';
import { linkKinds } from '#xlsx/edit/cells/link-kinds.ts';
import { lookKinds } from '#xlsx/edit/cells/looks/look-kinds.ts';
import { chartKinds } from '#xlsx/edit/charts/chart-kinds.ts';
import { controlKinds } from '#xlsx/edit/controls/control-kinds.ts';
import { listKinds } from '#xlsx/edit/data/list-kinds.ts';
import { fillKinds } from '#xlsx/edit/data/series/fill-kinds.ts';
import { sparklineKinds } from '#xlsx/edit/data/sparklines/sparkline-kinds.ts';
import { validationKinds } from '#xlsx/edit/data/validation/validation-kinds.ts';
import { whatIfKinds } from '#xlsx/edit/data/what-if/what-if-kinds.ts';
import { lineKinds } from '#xlsx/edit/lines/line-kinds.ts';
import { noteKinds } from '#xlsx/edit/notes/note-kinds.ts';
import { objectKinds } from '#xlsx/edit/objects/object-kinds.ts';
import { outlineKinds } from '#xlsx/edit/outline/outline-kinds.ts';
import { pageKinds } from '#xlsx/edit/page-setup/page-kinds.ts';
import { pivotKinds } from '#xlsx/edit/pivots/pivot-kinds.ts';
import { sheetKinds } from '#xlsx/edit/sheets/sheet-kinds.ts';
import { slicerKinds } from '#xlsx/edit/slicers/slicer-kinds.ts';
import { tableKinds } from '#xlsx/edit/tables/table-kinds.ts';
import { customViewKinds } from '#xlsx/edit/views/custom-view-kinds.ts';
import { windowKinds } from '#xlsx/edit/views/stored-windows.ts';
import { nameKinds } from '#xlsx/edit/workbook/name-kinds.ts';
import { propertyKinds } from '#xlsx/edit/workbook/property-kinds.ts';
import { themeKinds } from '#xlsx/edit/workbook/theme-kinds.ts';
import type { FieldsOf, SheetEditKind } from './edit-kind.ts';
import type { RecordPlace } from './record-place.ts';

/**
 * Each key is the `op` that a record names, and a key that stood in two of these groups would
 * silently go to the later spread, since the compiler doesn't report that. A new group has to be
 * spread here to reach both the record type and `sheetEditKinds`. That export is this same object
 * with the fields loosened to `object`, so the compiler no longer checks that what goes to `step`
 * or `run` fits the `op`.
 */
const kinds = {
  ...cellKinds,
  ...lookKinds,
  ...linkKinds,
  ...lineKinds,
  ...sheetKinds,
  ...fillKinds,
  ...listKinds,
  ...tableKinds,
  ...whatIfKinds,
  ...pivotKinds,
  ...validationKinds,
  ...sparklineKinds,
  ...slicerKinds,
  ...nameKinds,
  ...pageKinds,
  ...outlineKinds,
  ...objectKinds,
  ...controlKinds,
  ...customViewKinds,
  ...windowKinds,
  ...noteKinds,
  ...chartKinds,
  ...propertyKinds,
  ...themeKinds,
};

/**
 * Taken from the value, which has no annotation of its own: a wider type there would lose the
 * literal ops and the fields of each.
 */
type Kinds = typeof kinds;

/** An edit of a workbook, with the fields of its kind. */
export type SheetEditRecord = {
  /**
   * Mapping first and indexing afterwards gives a union with one member per `op`, so that testing
   * `op` narrows the other fields too. An entry that isn't a `SheetEditKind` gets `never` from
   * `FieldsOf`, and its member drops out of the union.
   */
  [Op in keyof Kinds]: { readonly op: Op } & RecordPlace & FieldsOf<Kinds[Op]>;
}[keyof Kinds];

/** By the `op` of their records. */
export const sheetEditKinds = kinds as unknown as Readonly<Record<keyof Kinds, SheetEditKind>>;
