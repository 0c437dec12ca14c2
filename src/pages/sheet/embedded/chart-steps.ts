// Each finished entry into the cells behind a chart is a step of the document around them. That alone knows all that the step
// changed: it takes it back, and the cells follow.
import type { ChartBook, ChartDataHost } from '#pages/charts/chart-host.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { StepPlaces } from '#pages/sheet/worker/session/told-to-page/sheet-place.ts';
import type { OpenedDocument, SavePayload } from '#shared/documents/documents.ts';
import { tr } from '#types/tr.ts';

const isSame = (one: Uint8Array, other: Uint8Array) =>
  one.length === other.length && one.every((byte, at) => byte === other[at]);

export const chartDocument = (bytes: Uint8Array, revision: number): OpenedDocument => ({
  docId: 'chart-data',
  kind: 'xlsx',
  name: tr('Chart Data'),
  filePath: null,
  revision,
  dirty: false,
  bytes,
});

export interface ChartAround {
  /** The editor of the cells. */
  readonly view: Pick<SheetView, 'state' | 'copy' | 'save' | 'reload'> & {
    readonly client: Pick<SheetView['client'], 'run'>;
    readonly typing: Pick<SheetView['typing'], 'pending'>;
  };
  readonly data: Pick<ChartDataHost, 'chart' | 'workbook' | 'isNew' | 'step'>;
  /** What `data` called the chart when its cells were asked for, and what gives them back to it. */
  readonly chart: string | undefined;
  readonly give: ReturnType<ChartDataHost['taker']>;
  failed(error: unknown): void;
}

export class ChartSteps {
  readonly #around: ChartAround;
  /** What the chart holds, as far as it is known here. */
  #known: Uint8Array;
  /** The chart has the cells of this generation. Their bytes alone don't tell: each copy is stamped anew. */
  #generation: number;
  #revision = 0;
  /** The entries that the document around got from here and holds, and those that it took back, each by its places. */
  #steps: Readonly<Record<'given' | 'undone', readonly StepPlaces[]>> = { given: [], undone: [] };
  /**
   * The chart and its cells hear of each other in turns. What is typed may wait for a turn, such as that of an undo, so no turn
   * waits for what is typed.
   */
  #last: Promise<void> = Promise.resolve();
  #closing: Promise<void> | undefined;

  constructor({ bytes, chart }: ChartBook, around: ChartAround) {
    const { view } = around;
    this.#around = around;
    this.#known = bytes;
    this.#generation = view.state().editGeneration;
    this.#do(() => view.client.run('frameOuterChart', chart));
  }

  /** Settles when it is done; fails as it does. */
  #inTurn(work: () => Promise<void>): Promise<void> {
    const done = this.#last.then(work);
    this.#last = done.catch(() => {});
    return done;
  }

  /** Settles when it is done, or has failed. */
  #do(work: () => Promise<void>): Promise<void> {
    return this.#inTurn(work).catch(error => this.#around.failed(error));
  }

  /** The cells may have changed. */
  changed(): void {
    if (this.#closing || this.#around.view.state().editGeneration === this.#generation) return;
    void this.#do(() => this.#takeNewest());
  }

  async #takeNewest(): Promise<void> {
    await this.#take(await this.#around.view.copy());
  }

  async #take({ bytes, editGeneration }: SavePayload): Promise<void> {
    if (!bytes || editGeneration === this.#generation) return;
    const { view, give } = this.#around;
    const news = await view.client.run('takeOuterNews', editGeneration);
    // Typed on meanwhile: the cells, and what the chart shows of them, must be of one moment.
    if (!news) return this.#takeNewest();
    this.#generation = editGeneration;
    const { cells, places } = news;
    if (!cells && (!places || isSame(this.#known, bytes))) return;
    this.#known = bytes;
    await give(bytes, cells);
    this.#steps = { given: [...this.#steps.given, places ?? {}], undone: [] };
  }

  /** Ends the entry, and settles when the chart has all that was typed before. Fails where the entry can't be taken. */
  async finish(automatic = false): Promise<void> {
    if (this.#closing) return this.#closing;
    await this.#around.view.save(automatic);
    await this.#inTurn(() => this.#takeNewest());
  }

  /** The same for the last time. Why an entry can't be taken was told; those before it still reach the chart. */
  close(): Promise<void> {
    const ended = this.#around.view.save().catch(() => {});
    this.#closing = ended.then(() => this.#do(() => this.#takeNewest()));
    return this.#closing;
  }

  /** Shows what the chart holds now, when that came from elsewhere. */
  follow(): void {
    void this.#do(() => this.#showHeld());
  }

  async #showHeld(): Promise<void> {
    const { view, data, chart: own } = this.#around;
    // The person may have gone elsewhere, to another chart even.
    const book = data.chart() === own ? await data.workbook() : undefined;
    if (!book) return;
    const { bytes, chart } = book;
    const isNews = !isSame(this.#known, bytes);
    if (isNews) {
      this.#known = bytes;
      this.#generation = await view.reload(chartDocument(bytes, ++this.#revision));
    }
    // What was done in the cells since then is about to tell the chart where they are.
    if (!isNews && view.state().editGeneration !== this.#generation) return;
    // Which cells the chart reads may be all that has changed.
    await view.client.run('frameOuterChart', chart);
  }

  /** Undo or Redo in its turn among what is typed: what comes behind it is meant for the cells as they are then. */
  move(way: 'undo' | 'redo'): void {
    const { pending } = this.#around.view.typing;
    void pending.after(() => {
      const moved = this.#do(() => this.#move(way));
      void pending.bring(moved, () => {}, Number.POSITIVE_INFINITY);
    });
  }

  /** Other steps of the document are none of the cells', but for the one that has just put in the chart. */
  async #move(way: 'undo' | 'redo'): Promise<void> {
    const { view, data } = this.#around;
    // An entry that was made right before may not have been told yet.
    await this.#takeNewest();
    const { given, undone } = this.#steps;
    const step = (way === 'undo' ? given : undone).at(-1);
    if (!step) {
      if (way === 'undo' && data.isNew()) data.step('undo');
      // The key for Redo repeats where nothing was taken back.
      if (way === 'redo') await view.client.run('repeat');
      return;
    }
    this.#steps =
      way === 'undo'
        ? { given: given.slice(0, -1), undone: [...undone, step] }
        : { given: [...given, step], undone: undone.slice(0, -1) };
    data.step(way);
    await this.#showHeld();
    const place = way === 'undo' ? step.before : step.after;
    if (place) await view.client.run('returnTo', place);
  }
}
