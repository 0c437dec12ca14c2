// The page's side of a workbook that a worker holds: requests in order, and the newest state.
import { addMissingFaces } from '#pages/shared/fonts/page-fonts.ts';
import { decodePicture, decodeStored } from '#pages/shared/pictures/decode-picture.ts';
import { Store } from '#pages/shared/store.ts';
import type { ActionName, Answer, Question } from '#pages/sheet/worker/actions/actions.ts';
import type { LinkedStep } from '#pages/sheet/worker/session/requests/linked-step.ts';
import type { SelectionStats } from '#pages/sheet/worker/session/told-to-page/selection-stats.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { StoredPicture } from '#painting/pictures/named-pictures.ts';
import { UserFacingError } from '#types/errors.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { LateChanges } from './late-changes.ts';
import type { FromWorker, HostRequest, HostRequests, SentError, ToWorker } from './messages.ts';
import type { SheetWorker } from './ready-worker.ts';

interface Waiting {
  answer(value: unknown): void;
  fail(error: Error): void;
}

/** No command asks the worker more often, one question after the other. */
const mostRounds = 10;

export class SessionClient {
  /** Nothing until the workbook is open. */
  readonly state = new Store<SheetState | undefined>(undefined);
  readonly stats = new Store<SelectionStats | undefined>(undefined);
  readonly late = new LateChanges();
  /** Hears of failures that belong to no request. */
  onTrouble: (error: Error) => void = console.error;
  /** Shows what the worker paints. */
  readonly canvas: HTMLCanvasElement;
  readonly #worker: Worker;
  readonly #waiting = new Map<number, Waiting>();
  /** What was selected, typed or done and may not show in `state` yet. */
  readonly #done = new Set<Promise<unknown>>();
  #press: Promise<unknown> | undefined;
  #last = 0;
  #isClosed = false;

  constructor({ worker, canvas }: SheetWorker) {
    this.#worker = worker;
    this.canvas = canvas;
    worker.addEventListener('message', ({ data }: MessageEvent<FromWorker>) => this.#take(data));
    worker.addEventListener('error', event => this.#end(new Error(event.message || 'The worker ended')));
  }

  /** Does something on the sheet; requests are carried out in the order in which they come. */
  run<Name extends ActionName>(action: Name, ...args: Question<Name>): Promise<Answer<Name>> {
    const answer = this.#send(id => ({ id, action, args })) as Promise<Answer<Name>>;
    this.late.follow(action, answer);
    return answer;
  }

  /** The same for what names other workbooks, as one step with their links; without any, it makes its step itself. */
  runLinked<Name extends ActionName>(
    linked: LinkedStep,
    action: Name,
    ...args: Question<Name>
  ): Promise<Answer<Name>> {
    if (linked.links.length === 0) return this.run(action, ...args);
    const answer = this.#send(id => ({ id, action, args, linked })) as Promise<Answer<Name>>;
    this.late.follow(action, answer);
    return answer;
  }

  /** Settles when `state` tells of all that was done until now; nothing when it does. */
  get told(): Promise<unknown> | undefined {
    return this.#done.size > 0 ? Promise.allSettled(this.#done) : undefined;
  }

  /** Settles when `state` tells what the last press of the pointer selected; nothing when it does. */
  get pressed(): Promise<unknown> | undefined {
    return this.#press;
  }

  /** Settles when nothing is under way that leads to more; who scrolls all the time holds nobody. */
  async quiet(): Promise<void> {
    for (let round = 0; this.told && round < mostRounds; round++) await this.told;
  }

  /** Runs an edit of the engine's table, on the selected cells where the record names none. */
  edit(record: SheetEditRecord): Promise<void> {
    return this.run('edit', record) as Promise<void>;
  }

  /** Asks the worker itself. `moved` goes over to it and can't be used here any more. */
  ask<Name extends HostRequest>(
    host: Name,
    args: Parameters<HostRequests[Name]>,
    moved: Transferable[] = [],
  ): Promise<ReturnType<HostRequests[Name]>> {
    return this.#send(id => ({ id, host, args }), moved) as Promise<ReturnType<HostRequests[Name]>>;
  }

  /** Takes no more requests. The worker ends at once, or when the `last` answer that somebody waits for is there. */
  close(last?: Promise<unknown>): void {
    this.#isClosed = true;
    const end = () => {
      this.#worker.terminate();
      this.#end(closed());
    };
    if (last) last.then(end, end);
    else end();
  }

  #send(message: (id: number) => ToWorker, moved: Transferable[] = []): Promise<unknown> {
    if (this.#isClosed) return Promise.reject(closed());
    const id = ++this.#last;
    const sent = message(id);
    const answered = new Promise((answer, fail) => {
      this.#waiting.set(id, { answer, fail });
      this.#worker.postMessage(sent, moved);
    });
    if (!('action' in sent || isPress(sent))) return answered;
    this.#done.add(answered);
    const isDown = 'host' in sent && sent.host === 'pointer';
    if (isDown) this.#press = answered;
    const told = () => {
      this.#done.delete(answered);
      if (this.#press === answered) this.#press = undefined;
    };
    answered.then(told, told);
    return answered;
  }

  #take(message: FromWorker): void {
    if (this.#isClosed && !('id' in message)) return;
    if ('state' in message) this.state.set(message.state);
    else if ('stats' in message) this.stats.set(message.stats);
    else if ('trouble' in message) this.onTrouble(receivedError(message.trouble));
    else if ('families' in message) this.#beside(this.#findFonts(message.families));
    else if ('decode' in message) this.#beside(this.#decode(message.decode, message.picture));
    else {
      const waiting = this.#waiting.get(message.id);
      this.#waiting.delete(message.id);
      if ('failed' in message) waiting?.fail(receivedError(message.failed));
      else waiting?.answer(message.answer);
    }
  }

  /** The worker asked for it, and nobody waits here; with the workbook closed, it no longer matters. */
  #beside(work: Promise<void>): void {
    work.catch(error => {
      if (!this.#isClosed) console.error(error);
    });
  }

  async #decode(id: number, stored: string | StoredPicture): Promise<void> {
    const picture = await (typeof stored === 'string' ? decodePicture(stored) : decodeStored(stored))
      .then(image => createImageBitmap(image))
      .catch(() => undefined);
    await this.ask('decoded', [id, picture], picture ? [picture] : []);
  }

  async #findFonts(families: readonly string[]): Promise<void> {
    const faces = await addMissingFaces(families);
    if (faces.length) await this.ask('addFaces', [faces]);
  }

  #end(error: Error): void {
    for (const { fail } of this.#waiting.values()) fail(error);
    this.#waiting.clear();
  }
}

/** Where the pointer only moves, nothing is done. */
const isPress = ({ host, args }: Extract<ToWorker, { readonly host: HostRequest }>) =>
  host === 'release' || (host === 'pointer' && args[0] === 'down');

/** Nobody is told: who closes a workbook no longer waits for anything in it. */
const closed = () => new DOMException('The workbook was closed', 'AbortError');

const receivedError = ({ message, forPerson }: SentError) =>
  forPerson ? new UserFacingError(message) : new Error(message);
