// What the window's page works from an event until the frame that shows it is painted: its thread's own time, whatever else
// the machine does, and without the wait for the screen.
import type { PlainWindow, TraceEvent } from './plain-window.ts';

const rounds = 30;
/** What follows a frame later, such as the ribbon, is none of the next one's business. */
const restMs = 250;

/** The median of several events in milliseconds; each `step` causes one. */
export async function frameWork(window: PlainWindow, step: () => Promise<unknown>): Promise<number> {
  const events = await window.trace(async () => {
    for (let round = 0; round < rounds; round++) {
      await step();
      await new Promise(rested => setTimeout(rested, restMs));
    }
  });
  const asked = events.filter(({ name }) => name === 'asked');
  const times = asked.map(begin => {
    const painted = events.find(({ name, ts }) => name === 'painted' && ts > begin.ts);
    if (!painted) throw new Error('A frame was never painted.');
    return workBetween(events, begin, painted);
  });
  return times.sort((one, other) => one - other)[times.length >> 1]!;
}

const workBetween = (events: readonly TraceEvent[], begin: TraceEvent, end: TraceEvent): number =>
  events
    .filter(
      ({ name, tid, pid }) =>
        name === 'ThreadControllerImpl::RunTask' && tid === begin.tid && pid === begin.pid,
    )
    .filter(({ ts, dur = 0 }) => ts + dur > begin.ts && ts + dur < end.ts)
    .reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0);

/** Runs in the page: marks each key and the end of its frame for `frameWork`. */
export function watchKeys(): void {
  const painted = new MessageChannel();
  painted.port1.onmessage = () => void performance.mark('painted');
  addEventListener(
    'keydown',
    () => {
      performance.mark('asked');
      requestAnimationFrame(() => painted.port2.postMessage(0));
    },
    true,
  );
}

/** Runs in the page: keeps all that is painted on canvases until `paintAgain`. */
export function keepPainting(): void {
  const calls: (() => void)[] = [];
  const restore: (() => void)[] = [];
  const isPainting = (name: string) => !/^(?:measure|get|create|is|constructor)/.test(name);
  for (const { prototype } of [CanvasRenderingContext2D, OffscreenCanvasRenderingContext2D]) {
    for (const [name, own] of Object.entries(Object.getOwnPropertyDescriptors(prototype))) {
      const value: unknown = own.value;
      const { set } = own;
      const kept = (work: (...given: never) => unknown) =>
        function (this: unknown, ...given: unknown[]) {
          calls.push(() => void work.apply(this, given as never));
          return work.apply(this, given as never);
        };
      if (set) Object.defineProperty(prototype, name, { ...own, set: kept(set) });
      else if (typeof value === 'function' && isPainting(name))
        Object.defineProperty(prototype, name, {
          ...own,
          value: kept(value as (...given: never) => unknown),
        });
      restore.push(() => Object.defineProperty(prototype, name, own));
    }
  }
  const again = () => {
    for (const each of restore.splice(0)) each();
    for (const call of calls) call();
  };
  Object.assign(globalThis, { paintAgain: again });
}

/** Runs in the page: paints once more what was kept, and nothing else, with the next frame. */
export function paintAgain(): void {
  const painted = new MessageChannel();
  painted.port1.onmessage = () => void performance.mark('painted');
  performance.mark('asked');
  requestAnimationFrame(() => {
    (globalThis as unknown as { paintAgain(): void }).paintAgain();
    painted.port2.postMessage(0);
  });
}
