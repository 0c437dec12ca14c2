/*
 * Checks placement, message routing, the page gate, the stores for the next launch and the
 * arrangement of windows, each with small fakes instead of real windows. The stores write real
 * files into one temporary folder shared by the tests, under different names, so they don't
 * disturb each other. Several tests leave out an await on purpose, to show that writes to one file
 * queue up.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { inScopeOf } from '#main/pages/messages/asking-window.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import type { Bounds, WindowState } from '#shell/shell.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { arrangedOrder, arrangedTiles, arrangeWindows } from './arrange.ts';
import { boundsAtPoint, boundsWithinDisplay, fitWindow } from './placement.ts';
import { RendererGate } from './renderer-gate.ts';
import { sendersOf } from './send.ts';
import { sessionStamp, WindowSessionStore } from './sessions.ts';
import { WindowPlaces } from './window-places.ts';
import { WindowSlots } from './window-slots.ts';
import { Workbench } from './workbench.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-windows-'));
after(() => rmSync(folder, { recursive: true }));

const bounds = (x: number, y: number, width: number, height: number): Bounds => ({ x, y, width, height });
const screen = bounds(0, 0, 1280, 800);

test('windows are brought onto their display, whole', async () => {
  // The right edge would lie at 1800, so x is held to 1280 - 800 = 480.
  assert.deepEqual(boundsWithinDisplay(bounds(1000, 0, 800, 600), screen), bounds(480, 0, 800, 600));
  // The size is cut to 1280 × 800 first; the place under the pointer, (-20, 80), then has no room
  // left and becomes (0, 0).
  assert.deepEqual(boundsAtPoint({ x: 100, y: 100 }, { width: 1600, height: 900 }, screen), screen);
  // The pointer lands a quarter of the width in, as 400 / 4 = 100 is less than 120, and 20 below
  // the top.
  assert.deepEqual(
    boundsAtPoint({ x: 500, y: 300 }, { width: 400, height: 300 }, screen),
    bounds(400, 280, 400, 300),
  );

  // Gives the bounds handed to `place`, or undefined when the window was left alone.
  const fitted = async (now: Bounds, state: WindowState = 'normal') => {
    let placed: Bounds | undefined;
    const windows = {
      exists: () => true,
      bounds: async () => ({ bounds: now, state }),
      place: async (_: number, to: { bounds?: Bounds }) => {
        placed = to.bounds;
      },
    };
    const display = { bounds: screen, workArea: screen, scale: 1 };
    await fitWindow(windows, { all: async () => [display] }, 1);
    return placed;
  };
  assert.deepEqual(await fitted(bounds(100, 100, 2000, 1500)), screen);
  // The size grows to the least one, 1000 × 640, before the place is worked out, so x becomes 1280
  // - 1000 = 280.
  assert.deepEqual(await fitted(bounds(1000, 0, 800, 600)), bounds(280, 0, 1000, 640));
  assert.equal(await fitted(bounds(0, 0, 1100, 700)), undefined);
  // It lies mostly off the display, but only windows in the normal state are moved.
  assert.equal(await fitted(bounds(-900, 0, 1100, 700), 'maximized'), undefined);
});

test('messages reach the windows that they concern', () => {
  const { messages, page, openPage } = memoryShell();
  const other = openPage(2);
  const workbench = new Workbench();
  workbench.add(1, 1);
  workbench.add(2, 2);
  const { send, sendTo } = sendersOf(messages, workbench);
  const document = { docId: 'a' } as OpenedDocument;

  // Window 1 asks, so it becomes the owner of the new document although window 2 is in front.
  inScopeOf(1, () => send(IPC.documentEvent, { event: 'created', document }));
  assert.equal(workbench.ownerOf('a'), 1);
  // Sent outside any scope: the owner gets it, not the window in front.
  send(IPC.documentEvent, { event: 'conflict', docId: 'a' });
  send(IPC.menuSave, { docId: 'a' });
  // Without a document or an asking window, this goes to the one in front, window 2.
  send(IPC.menuSave, {});
  inScopeOf(1, () => send(IPC.openRequest, { path: '/b' }));
  send(IPC.recentChanged, undefined);
  assert.equal(sendTo(3, IPC.recentChanged, undefined), null);
  assert.deepEqual(
    [page, other].map(each => [
      each.events(IPC.documentEvent).length,
      each.events(IPC.menuSave),
      each.events(IPC.openRequest).length,
      each.events(IPC.recentChanged).length,
    ]),
    [
      [2, [{ docId: 'a' }], 1, 1],
      [0, [{}], 0, 1],
    ],
  );
});

test('work waits for a page that listens, and runs once', () => {
  const gate = new RendererGate();
  const done: string[] = [];
  gate.whenReady(() => done.push('a'));
  // Closing a gate that never opened must not drop the task that waits.
  gate.close();
  gate.open();
  gate.whenReady(() => done.push('b'));
  gate.close();
  gate.whenReady(() => done.push('c'));
  assert.deepEqual(done, ['a', 'b']);
  gate.open();
  // The queue was emptied by the first opening, so `c` isn't run again.
  gate.open();
  assert.deepEqual(done, ['a', 'b', 'c']);
});

test('only snapshots of a window are kept, in the order of their saves', async () => {
  // `JSON.stringify` leaves out an undefined `persistedAt`, so `snapshot()` stands for a page that
  // wrote no stamp.
  const snapshot = (persistedAt?: unknown) => JSON.stringify({ version: 1, scopes: {}, persistedAt });
  for (const [text, stamp] of [
    [snapshot(5), 5],
    [snapshot(), 0],
    [snapshot(-1), null],
    [snapshot('5'), null],
    ['{"version":1,"scopes":[]}', null],
    ['{"version":2,"scopes":{}}', null],
    ['no', null],
    [undefined, null],
  ] as const)
    assert.equal(sessionStamp(text), stamp, String(text));

  const store = new WindowSessionStore(() => folder);
  // Neither save is awaited: the read below has to wait for both and find the second.
  const first = store.save(1, snapshot(1));
  const second = store.save(1, snapshot(2));
  assert.equal(await store.read(1), snapshot(2));
  await Promise.all([first, second]);
  await store.drain();
  // A stamp of 0 is refused when saving, yet accepted when reading, as the file written directly
  // below shows.
  await assert.rejects(store.save(1, snapshot()), /Invalid window session snapshot/);
  // The slot is checked before there is a promise, so this throws at once instead of rejecting.
  assert.throws(() => store.save(0, snapshot(1)), /Invalid window session slot/);
  writeFileSync(store.path(2), snapshot());
  assert.equal(await store.read(2), snapshot());
  assert.deepEqual(await Promise.all([store.read(3), store.read(-1)]), [null, null]);
});

test('the next launch opens the windows that stood before the last one closed', async () => {
  const workbench = new Workbench();
  let confirmed = false;
  const slots = new WindowSlots(join(folder, 'window-slots.json'), workbench, () => confirmed);
  assert.deepEqual(await slots.read(), [1]);
  workbench.add(7, workbench.freeSlot());
  workbench.add(8, workbench.freeSlot());
  await slots.save();
  assert.deepEqual(await slots.read(), [1, 2]);
  workbench.remove(7);
  await slots.save();
  // Now no slot is left, so this save writes nothing and slot 2 stays in the file.
  workbench.remove(8);
  await slots.save();
  assert.deepEqual(await slots.read(), [2]);
  workbench.add(9, 1);
  // Once quitting is confirmed, slot 1 of the new window isn't written either.
  confirmed = true;
  await slots.save();
  assert.deepEqual(await slots.read(), [2]);
});

test('windows come back where they were, also those that filled their display', async () => {
  const places = new WindowPlaces(join(folder, 'window-places.json'));
  assert.deepEqual(await places.read(), {});
  // The centre of `own`, (550, 410), lies on `screen` but not on `right`. So slot 1 keeps `own`
  // when maximized, while slot 2 takes the bounds of the display it moved to.
  const [own, right] = [bounds(50, 60, 1000, 700), bounds(1280, 0, 1280, 800)];
  // Each call reads the file, changes one slot and writes it all back; run at the same time, they
  // would lose each other's slots. The minimized one writes nothing.
  await Promise.all([
    places.keep(1, { bounds: own, state: 'normal' }),
    places.keep(1, { bounds: screen, state: 'maximized' }),
    places.keep(2, { bounds: own, state: 'normal' }),
    places.keep(2, { bounds: right, state: 'maximized' }),
    places.keep(2, { bounds: bounds(0, 0, 10, 10), state: 'minimized' }),
  ]);
  assert.deepEqual(await places.read(), {
    1: { bounds: own, state: 'maximized' },
    2: { bounds: right, state: 'maximized' },
  });
});

test('windows are arranged on their display, the one in front first', async () => {
  const area = bounds(100, 20, 1200, 600);
  // Three windows make ceil(√3) = 2 columns and 2 rows, and the single one in the last row takes
  // the full 1200.
  assert.deepEqual(arrangedTiles(area, 3, 'tiled'), [
    bounds(100, 20, 600, 300),
    bounds(700, 20, 600, 300),
    bounds(100, 320, 1200, 300),
  ]);
  assert.deepEqual(
    arrangedTiles(area, 5, 'tiled').map(({ width }) => width),
    [400, 400, 400, 600, 600],
  );
  assert.deepEqual(arrangedTiles(area, 2, 'horizontal')[1], bounds(100, 320, 1200, 300));
  // Both steps stay at 32, so the third is moved by 64 and each window is 64 smaller: 1200 - 64 =
  // 1136 and 600 - 64 = 536.
  assert.deepEqual(arrangedTiles(area, 3, 'cascade')[2], bounds(164, 84, 1136, 536));
  for (const mode of ['tiled', 'horizontal', 'vertical', 'cascade'] as const)
    assert.deepEqual(arrangedTiles(area, 1, mode), [area]);
  // In a cascade the front window comes last, so that it is placed and raised after the others.
  assert.deepEqual(arrangedOrder([1, 2, 3], 2, 'cascade'), [1, 3, 2]);

  const placed = new Map<number, Bounds | undefined>();
  const windows = {
    bounds: async () => ({ bounds: area, state: 'maximized' as const }),
    place: async (window: number, to: { bounds?: Bounds }) => void placed.set(window, to.bounds),
    bringToFront: async () => {},
  };
  const displays = { all: async () => [{ bounds: area, workArea: area, scale: 1 }] };
  // Window 8 is in front and takes the left half, though it comes second among the open ones.
  await arrangeWindows(windows, displays, [7, 8], 8, 'vertical');
  assert.deepEqual([placed.get(8), placed.get(7)], arrangedTiles(area, 2, 'vertical'));
});
