// Timelines under the pointer: a click selects a period, a drag several, and the funnel all of them.

import { stayInReport } from '#pages/sheet/pivots/stay-in-report.ts';
import type { Drag, Grasp, PointerAt, Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { choosePeriod, writeSelection } from '#xlsx/edit/slicers/choose-periods.ts';
import { type Period, periodAfter, timeLevels } from '#xlsx/slicers/periods.ts';
import type { Timeline } from '#xlsx/slicers/read-timelines.ts';
import { lastScroll, scrolledBy, timelineLayout } from '#xlsx/slicers/timeline-layout.ts';
import { type FrameUnder, frameUnder, holds, scrollFrame } from './frame-under.ts';

/**
 * Narrowed to timelines, so the helpers below need not test the kind again.
 */
type TimelineUnder = Extract<FrameUnder, { kind: 'timeline' }>;

export const timelineTool: Tool = ({ session, at, hit }): Grasp | undefined => {
  if (at.picks || at.menu || hit.zone !== 'cells') return undefined;
  const under = frameUnder(session, at);
  if (under?.kind !== 'timeline') return undefined;
  const { timeline, frame, pointOf } = under;
  const layout = timelineLayout(frame, timeline);
  const point = pointOf(at);
  const click = (run: () => unknown): Grasp => ({
    hover: { cursor: 'pointer' },
    press: () => ({ cursor: 'pointer', move: () => ({}), end: run }),
  });
  // The area to press is taller than the period's own box: it starts 14 above the top of the box
  // and is 28 high. A box at 50 can be pressed from 36 to 64.
  const pressed = layout.periods.find(({ box }) => holds({ ...box, y: box.y - 14, height: 28 }, point));
  if (pressed) return { hover: { cursor: 'pointer' }, press: () => selecting(session, under, pressed, at) };
  // No period stands for all of them, which clears the selection.
  if (holds(layout.clear, point)) return click(() => select(session, timeline, undefined));
  if (holds(layout.level, point))
    return {
      hover: { cursor: 'pointer' },
      press: () => {
        // The commands are for the selected timeline.
        session.objects.select(session.sheet, [under.id]);
        session.options.changed();
        return { cursor: 'pointer', menu: timeLevels.map(level => `timeline.${level}`) };
      },
    };
  // Without a thumb there is nothing to scroll, and the press is left to others, as it is beside
  // all the parts above.
  if (layout.thumb && holds(layout.track, point)) return scrolling(session, under);
  return undefined;
};

function select(session: SheetSession, timeline: Timeline, period: Period | undefined): void {
  // The book is taken before the transaction, since stayInReport is given the one from before the
  // change.
  const { editor, book } = session;
  editor.transact(tr('Timeline Operation'), () => choosePeriod(editor, timeline, period));
  stayInReport(session, book);
}

/** The timeline shows at once what is selected; PivotTables follow when the button is let go. */
function selecting(
  session: SheetSession,
  { timeline, frame, pointOf }: TimelineUnder,
  first: Period,
  { shift }: PointerAt,
): Drag {
  const { editor } = session;
  // The periods are laid out once, at the press, and the whole drag is measured against them.
  const { periods } = timelineLayout(frame, timeline);
  // With Shift the drag extends the selection there was; otherwise it grows from the pressed
  // period.
  const anchor = shift && timeline.selection ? timeline.selection : first;
  // Undoes the preview now showing. There is at most one, because each new one is made after
  // `discard`.
  let takeBack: (() => void) | undefined;
  let chosen: Period | undefined;
  const discard = () => {
    takeBack?.();
    takeBack = undefined;
  };
  return {
    cursor: 'pointer',
    move: at => {
      const { x } = pointOf(at);
      // Relies on the periods running from left to right. The last one that begins at or before
      // the pointer is meant, so a pointer beyond the right end gives the last period, and one
      // before the left end falls back to the first.
      const last = periods.findLast(({ box }) => box.x <= x) ?? periods[0]!;
      // The anchor stays inside whichever way the drag goes. From an anchor of 10 to 12, a pointer
      // over 4 to 6 gives 4 to 12; moving on to 14 to 16 gives 10 to 16, not 4 to 16.
      const next = { start: Math.min(anchor.start, last.start), end: Math.max(anchor.end, last.end) };
      // Moves within the same period change nothing, so the preview is not made anew.
      if (chosen?.start === next.start && chosen.end === next.end) return {};
      // The old preview has to go first, or the next would be laid on top of it and could not be
      // taken back cleanly.
      discard();
      chosen = next;
      takeBack = editor.preview(tr('Timeline Operation'), () =>
        writeSelection(editor, timeline, next, timeline.level),
      );
      return {};
    },
    end: () => {
      // The preview is withdrawn before the real change, so that the transaction starts from the
      // state before the drag.
      discard();
      if (chosen) select(session, timeline, chosen);
    },
    cancel: discard,
  };
}

function scrolling(session: SheetSession, { timeline, frame, pointOf }: TimelineUnder): Grasp {
  // The caller has checked that there is a thumb, which the assertions below count on.
  const { track, thumb } = timelineLayout(frame, timeline);
  return {
    hover: { cursor: 'default' },
    press: () => ({
      cursor: 'default',
      move: at => {
        // The middle of the thumb follows the pointer. On a track at 10 that is 200 wide, with a
        // thumb of 40, a pointer at 110 gives (110 - 10 - 20) / 160 = 0.5.
        const share = (pointOf(at).x - track!.x - thumb!.width / 2) / (track!.width - thumb!.width);
        const [from, to] = [timeline.bounds.start, lastScroll(timeline, frame.width)];
        // The share is held between 0 and 1, so the day cannot leave the range: halfway from 100
        // to 300 is 200.
        const day = from + Math.min(Math.max(share, 0), 1) * (to - from);
        // Scrolling goes to the start of a period at the timeline's level, not to a day in the
        // middle of one.
        scrollFrame(session, timeline.name, periodAfter(day, timeline.level, 0).start);
        return {};
      },
    }),
  };
}

/** A turn of the wheel over a timeline; tells whether there was one. */
export function turnTimeline(
  session: SheetSession,
  at: { readonly x: number; readonly y: number },
  by: number,
): boolean {
  const under = frameUnder(session, at);
  // A timeline that shows no thumb leaves the turn to the sheet.
  if (under?.kind !== 'timeline' || !timelineLayout(under.frame, under.timeline).thumb) return false;
  const { timeline, frame } = under;
  // Only the direction counts, not how far the wheel was turned.
  scrollFrame(session, timeline.name, scrolledBy(timeline, Math.sign(by), frame.width));
  return true;
}
