// The wheel over a slicer or a timeline scrolls that, not the sheet.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { turnSlicer } from './slicer-tool.ts';
import { turnTimeline } from './timeline-tool.ts';

/** Tells whether there was anything to scroll. */
export const turnFrame = (
  session: SheetSession,
  at: { readonly x: number; readonly y: number },
  by: number,
): boolean => by !== 0 && (turnSlicer(session, at, by) || turnTimeline(session, at, by));
