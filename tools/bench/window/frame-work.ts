// What the window's page works from a key until the frame that shows it is painted: its thread's own time, whatever else
// the machine does, and without the wait for the screen.
import { setTimeout as sleep } from 'node:timers/promises';
import type { PlainWindow, TraceEvent } from './plain-window.ts';

const rounds = 30;
/** What follows a frame later, such as the ribbon, is none of the next one's business. */
const restMs = 250;

/** A key by its name and number. */
export type Key = readonly [string, number];
/** No command has it: in the floor, it paints once more what the step painted. */
const again: Key = ['F13', 124];

/** The medians in milliseconds of a key's frame, and of one that only paints the same again. */
export async function besidePainting(
  window: PlainWindow,
  key: Key,
): Promise<{ readonly step: number; readonly painting: number }> {
  await window.evaluate(watchKeys);
  const press = async (pressed: Key) => {
    await window.press(...pressed);
    await sleep(restMs);
  };
  const steps = await window.trace(async () => {
    for (let round = 0; round < rounds; round++) await press(key);
  });
  await window.evaluate(keepPainting, again[0]);
  const paintings = await window.trace(async () => {
    for (let round = 0; round < rounds; round++) {
      await press(key);
      await press(again);
    }
  });
  return { step: medianWork(steps, key), painting: medianWork(paintings, again) };
}

function medianWork(events: readonly TraceEvent[], [key]: Key): number {
  const times = events
    .filter(({ name }) => name === key)
    .map(begin => {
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

/** Runs in the page: marks each key by its name, and the end of its frame. */
function watchKeys(): void {
  const painted = new MessageChannel();
  painted.port1.onmessage = () => void performance.mark('painted');
  addEventListener(
    'keydown',
    ({ key }) => {
      performance.mark(key);
      requestAnimationFrame(() => painted.port2.postMessage(0));
    },
    true,
  );
}

/** Runs in the page: keeps what each key's frame paints on canvases, and paints it once more at the key `again`. */
function keepPainting(again: string): void {
  const calls: (() => void)[] = [];
  let keeps = false;
  const isPainting = (name: string) => !/^(?:measure|get|create|is|constructor)/.test(name);
  for (const { prototype } of [CanvasRenderingContext2D, OffscreenCanvasRenderingContext2D]) {
    for (const [name, own] of Object.entries(Object.getOwnPropertyDescriptors(prototype))) {
      const value: unknown = own.value;
      const { set } = own;
      const kept = (work: (...given: never) => unknown) =>
        function (this: unknown, ...given: unknown[]) {
          if (keeps) calls.push(() => void work.apply(this, given as never));
          return work.apply(this, given as never);
        };
      if (set) Object.defineProperty(prototype, name, { ...own, set: kept(set) });
      else if (typeof value === 'function' && isPainting(name))
        Object.defineProperty(prototype, name, {
          ...own,
          value: kept(value as (...given: never) => unknown),
        });
    }
  }
  const framed = new MessageChannel();
  framed.port1.onmessage = () => void (keeps = false);
  addEventListener(
    'keydown',
    event => {
      if (event.key === again) {
        event.stopImmediatePropagation();
        requestAnimationFrame(() => {
          for (const call of calls) call();
        });
        return;
      }
      calls.length = 0;
      keeps = true;
      requestAnimationFrame(() => framed.port2.postMessage(0));
    },
    true,
  );
}
