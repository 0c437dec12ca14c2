// The list that a dialog works on, where only some of its columns are selected.
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { SortableList } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';

/** Asks whether whole rows are meant, since moving a part of them tears them apart; nothing when the person gives up. */
export async function meantList({ client, host }: SheetRooms): Promise<SortableList | undefined> {
  if (!(await client.run('sortsPartOfList'))) return client.run('sortableList');
  const chosen = await host.ask({
    message: tr('There is data beside the selected cells. Moving them alone tears its rows apart.'),
    buttons: [tr('Take Whole Rows'), tr('Take Selected Cells Only'), tr('Cancel')],
    isExpected: true,
  });
  return chosen === 0 || chosen === 1 ? client.run('sortableList', chosen === 0) : undefined;
}
