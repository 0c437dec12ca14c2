// What the tables of a workbook's commands have in common.
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { ActionName, Question } from '#pages/sheet/worker/actions/actions.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';

/** For commands that only ask for the sheet as it is. */
export const sheetNow = (view: SheetRooms) =>
  view.sheet && { view, client: view.client, sheet: view.sheet, enabled: true };

/** Likewise for those that a workbook which can't be changed has no use for. */
export const editable = (view: SheetRooms) => {
  const now = sheetNow(view);
  return now && { ...now, enabled: !view.readOnly };
};

/** Nobody sees the cells that are selected behind an object: what Home does means that, or nothing. */
export const meansCells = (view: SheetRooms) => view.objects.selected().length === 0 && !view.charts.facts;

/** For commands that change the selected cells. */
export const cellsNow = (view: SheetRooms) => {
  const now = editable(view);
  return now && { ...now, enabled: now.enabled && meansCells(view) };
};

export type SheetNow = NonNullable<ReturnType<typeof sheetNow>>;

type OfSheet = Pick<SheetNow, 'client'>;

/** Runs an edit of the engine's table. */
export const edit =
  (record: SheetEditRecord) =>
  ({ client }: OfSheet) =>
    client.edit(record);

/** Has the workbook's session do something. */
export const does =
  <Name extends ActionName>(action: Name, ...args: Question<Name>) =>
  async ({ client }: OfSheet): Promise<void> => {
    await client.run(action, ...args);
  };
