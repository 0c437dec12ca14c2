// Slicers under the pointer: a button filters, with Ctrl it comes to those that are chosen, and the funnel clears.
import type { Paced } from '#core/bytes/paced.ts';
import { remembered } from '#core/lists/remembered.ts';
import { fittingReport } from '#pages/sheet/pivots/pivot-actions.ts';
import { stayInReport } from '#pages/sheet/pivots/stay-in-report.ts';
import type { Grasp, PointerAt, Tool } from '#pages/sheet/worker/pointer/tool.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { choosingItems, clickedItems } from '#xlsx/edit/slicers/choose-items.ts';
import { type Slicer, type SlicerItem, slicerItems } from '#xlsx/slicers/read-slicers.ts';
import { type SlicerLayout, slicerLayout } from '#xlsx/slicers/slicer-layout.ts';
import { frameUnder, holds, scrollFrame } from './frame-under.ts';

/** Slicers whose header says that each click comes to those before. */
const severalOf = remembered((_: SheetSession) => new Set<string>());

/** Before all other objects: only what is beside the buttons selects the frame. */
export const slicerTool: Tool = ({ session, at, hit }): Grasp | undefined => {
  // While something else is being picked, for a menu, or outside the cells, the tool gives no
  // grasp.
  if (at.picks || at.menu || hit.zone !== 'cells') return undefined;
  const under = frameUnder(session, at);
  if (under?.kind !== 'slicer') return undefined;
  const { slicer, frame, pointOf } = under;
  const point = pointOf(at);
  // The same list gives the layout its count and is indexed by `button.item` below, so both have
  // to come from one reading.
  const items = slicerItems(session.book, slicer, session.options.locale);
  const layout = slicerLayout(frame, items.length, slicer);
  const button = layout.buttons.find(({ box }) => holds(box, point));
  // The work is done on release, not on press. Moving in between does nothing, and the place of
  // the release is not looked at.
  const click = (run: () => unknown): Grasp => ({
    hover: { cursor: 'pointer' },
    press: () => ({ cursor: 'pointer', move: () => ({}), end: run }),
  });
  if (button) return click(() => choose(session, slicer, items, items[button.item]!, at));
  // No clicked item stands for clearing the filter.
  if (holds(layout.header?.clear, point)) return click(() => choose(session, slicer, items, undefined, at));
  if (holds(layout.header?.several, point)) return click(() => toggleSeveral(session, slicer));
  // A point on neither a button, the header's icons nor the scroll bar ends up without a grasp
  // here, which leaves the frame to be selected.
  return scrollGrasp(session, slicer, layout, point, pointOf);
};

function toggleSeveral(session: SheetSession, { name }: Slicer): void {
  // Set.delete tells whether the name was there, so one call both switches the mode off and shows
  // whether it has to be switched on. The mode lives beside the book and is no edit.
  const names = severalOf(session);
  if (!names.delete(name)) names.add(name);
}

function choose(
  session: SheetSession,
  slicer: Slicer,
  items: readonly SlicerItem[],
  clicked: SlicerItem | undefined,
  { control }: PointerAt,
): Done {
  // Ctrl and the header's mode have the same effect on a click.
  const several = control || severalOf(session).has(slicer.name);
  // Without a clicked item the set is empty, but then it is not used: choosingItems gets undefined
  // instead of a test. The labels are worked out here, before the change begins.
  const chosen = new Set(clicked && clickedItems(items, clicked, several).map(({ label }) => label));
  // Taken before the change, so that stayInReport is given the book this click started from.
  const { book } = session;
  const change = function* (): Paced<void> {
    const { editor } = session;
    yield* choosingItems(editor, slicer, clicked && (({ label }) => chosen.has(label)));
    // Slicers of other kinds are done once their items are chosen. For a PivotTable's slicer each
    // connected report is fitted afterwards, one by one, as it depends on the new choice.
    if (slicer.kind !== 'pivot') return;
    for (const { sheet, part } of slicer.reports) {
      yield* fittingReport(session, { sheet: editor.sheet(sheet), part });
    }
  };
  const names = { doing: tr('Filtering…'), step: tr('Slicer Operation') };
  return longChange(session, names, change, () => stayInReport(session, book));
}

function scrollGrasp(
  session: SheetSession,
  { name, columns }: Slicer,
  { scroll }: SlicerLayout,
  point: { readonly x: number; readonly y: number },
  pointOf: (at: PointerAt) => { readonly x: number; readonly y: number },
): Grasp | undefined {
  if (!scroll || !holds(scroll.track, point)) return undefined;
  const { track, thumb, lastFirstRow } = scroll;
  // A press on the thumb keeps the grabbed spot under the pointer; one elsewhere on the track
  // takes the thumb by its middle.
  const held = holds(thumb, point) ? point.y - thumb.y : thumb.height / 2;
  return {
    hover: { cursor: 'default' },
    press: () => ({
      cursor: 'default',
      move: at => {
        // The thumb can travel the track's height less its own. With a track at 20 that is 100
        // high, a thumb of 40 and `held` 10, a pointer at 60 gives (60 - 10 - 20) / 60 = 0.5. With
        // a `lastFirstRow` of 5 that is 2.5, rounded to row 3.
        const share = (pointOf(at).y - held - track.y) / (track.height - thumb.height);
        const row = Math.round(Math.min(Math.max(share, 0), 1) * lastFirstRow);
        // The position is kept as an item, not a row: row 3 of a slicer with two columns is item
        // 6.
        scrollFrame(session, name, row * columns);
        return {};
      },
    }),
  };
}

/** A turn of the wheel over a slicer; tells whether there was anything to scroll. */
export function turnSlicer(
  session: SheetSession,
  at: { readonly x: number; readonly y: number },
  y: number,
): boolean {
  const under = frameUnder(session, at);
  if (under?.kind !== 'slicer') return false;
  const { slicer, frame } = under;
  // Only the number of items matters here, so no locale is passed.
  const { scroll } = slicerLayout(frame, slicerItems(session.book, slicer).length, slicer);
  if (!scroll) return false;
  // One row for each event, however large the turn. At either end the row stays put, yet the
  // answer is still true, so the turn counts as used.
  const row = Math.min(Math.max(scroll.firstRow + Math.sign(y), 0), scroll.lastFirstRow);
  scrollFrame(session, slicer.name, row * slicer.columns);
  return true;
}
