// Runs in a page before the page's own code: connects to the main process and gives the page its `kestro`.
import { IPC } from '#shared/channels.ts';
import { sanitizeBudgets, WORKSTATION_BUDGETS } from '#shared/device-budgets.ts';
import type { PageStart } from '#shared/wire.ts';
import type { Kestro } from './kestro.ts';
import { createPressureMemoryRelease, createResourceRelease, nativeCacheBytes } from './memory-release.ts';
import { copyOf, keepUnsavedWork, moveToWindow, saveDocument } from './save.ts';
import { sendCopy } from './send.ts';
import { type Ask, askWhole } from './send-chunks.ts';
import { connect } from './socket.ts';

/** Put around this bundle by the shell; no other code of the page sees it. */
declare const pageStart: PageStart;

const connection = connect(pageStart.socket, pageStart.secret);
/**
 * The connection knows only channel names, so the cast to `Promise<never>` lets the answer pass as
 * whatever type the channel declares; nothing checks it here.
 */
const request: Ask = (channel, question) => connection.request(channel.name, question) as Promise<never>;
const saves = new Map<string, number>();

let budgets = WORKSTATION_BUDGETS;
const release = () => request(IPC.releaseMemory, undefined);
const pressureRelease = createPressureMemoryRelease(release);
/**
 * `purgeFirst` keeps its default, so the first closed document releases at once; later ones
 * release only when growth over the lowest reading reaches the budget.
 */
const releaseAfterClose = createResourceRelease({
  measure: async () => (await request(IPC.pageMemoryMb, undefined)) * 1024 * 1024,
  // Read anew at each check, so budgets that arrive later count without building the release
  // again.
  budgetBytes: () => nativeCacheBytes(budgets),
  release,
});
const unfollowBudgets = connection.on(IPC.deviceBudgets.name, arrived => {
  budgets = sanitizeBudgets(arrived);
  pressureRelease.changed(budgets);
});
addEventListener('pagehide', () => {
  unfollowBudgets();
  pressureRelease.stop();
});

const kestro: Kestro = {
  arguments: pageStart.arguments,
  uiLocale: pageStart.uiLocale,
  request: askWhole(request),
  message: (channel, message) => connection.message(channel.name, message),
  on: (channel, listener) => connection.on(channel.name, listener as (value: unknown) => void),
  // A status other than 200 gives an empty string, which callers can't tell from an empty answer.
  readSync(channel) {
    const call = new XMLHttpRequest();
    call.open('POST', pageStart.reads, false);
    call.send(channel);
    return call.status === 200 ? call.responseText : '';
  },
  port: name => connection.port(name),
  saveBytes(save) {
    // Counted before any sending starts, so a save that later fails counts too.
    saves.set(save.docId, (saves.get(save.docId) ?? 0) + 1);
    return saveDocument(request, save);
  },
  keepUnsaved: work => keepUnsavedWork(request, work),
  copyOf: work => copyOf(request, work),
  sendCopy: copy => sendCopy(request, copy),
  documentClosed: () => void releaseAfterClose().catch(console.error),
  saveGeneration: docId => saves.get(docId) ?? 0,
  moveDocument(docId, edits, saveGeneration, to) {
    // If the page read 3 and a save has begun since, the count is 4 and the move is marked
    // `savedMeanwhile`.
    const savedMeanwhile = (saves.get(docId) ?? 0) !== saveGeneration;
    return moveToWindow(askWhole(request), { docId, savedMeanwhile, ...to }, edits);
  },
};

// A property defined this way can't be reassigned or deleted, so a later `useKestro` in this page
// would throw.
Object.defineProperty(globalThis, 'kestro', { value: Object.freeze(kestro) });
