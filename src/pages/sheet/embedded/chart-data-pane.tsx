// The cells behind a chart of a slide or Word page, in the editor of workbooks itself. Each finished entry is a step of the
// document around it.

import { Button, Checkbox } from '@fluentui/react-components';
import { type ComponentType, useEffect, useRef, useState } from 'react';
import type { ChartCells, ChartDataHost, LinkedData } from '#pages/charts/chart-host.ts';
import { changeFile, openFile, updateFromFile } from '#pages/charts/data/linked-file.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { pressedKeys, shortcutKeys } from '#pages/shared/commands/shortcuts.ts';
import type { DocumentView, ViewHost } from '#pages/shared/document-view.ts';
import { ownTab } from '#pages/shared/editor/own-tab.ts';
import type { SidePane, SidePanes } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { StepPlaces } from '#pages/sheet/worker/session/told-to-page/sheet-place.ts';
import type { OpenedDocument, SavePayload } from '#shared/documents/documents.ts';
import { tr } from '#types/tr.ts';

interface Surroundings {
  readonly host: ViewHost;
  readonly data: ChartDataHost;
}

interface ShownBeside extends Surroundings {
  readonly view: Pick<DocumentView, 'state' | 'subscribe'> & { readonly panes: SidePanes };
}

const paneId = 'chartData';

/** `around` is asked when the pane shows: the view may still be in the making. */
export const chartDataPane = (around: () => ShownBeside): SidePane => ({
  id: paneId,
  title: tr('Chart Data'),
  icon: 'TableEdit',
  side: 'right',
  body: () => <ChartData {...around()} />,
});

function ChartData({ view, host, data }: ShownBeside) {
  useStore(view);
  const chart = data.chart();
  const isLeft = chart === undefined;
  // It closes for good: a pane that came back under a press on the chart would move the page below the pointer.
  useEffect(() => {
    if (isLeft) view.panes.show(paneId, false);
  }, [view, isLeft]);
  if (isLeft) return null;
  return <ChartSource key={chart} host={host} data={data} version={view.state().editGeneration} />;
}

/** The version is that of the document: cells that the chart doesn't show change with it, too. */
type Shown = Surroundings & { readonly version: number };

/** A chart may take its numbers from a file, which is only read when a person asks for it. */
function ChartSource(shown: Shown) {
  const { host, data, version } = shown;
  // Nothing until it is known, null where the chart brought its cells along.
  const [linked, setLinked] = useState<LinkedData | null>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version is what tells
  useEffect(() => {
    data.linked().then(
      found => setLinked(found ?? null),
      error => host.showError(error),
    );
  }, [data, host, version]);
  if (linked === undefined) return null;
  if (linked === null) return <DataGrid {...shown} />;
  const { address } = linked;
  const change = async () => {
    const chosen = await changeFile(data);
    if (chosen) setLinked({ ...linked, address: chosen });
  };
  return (
    <div className="chart-data-link">
      <p>{tr('This chart takes its numbers from {path}.', { path: address })}</p>
      <Button size="small" onClick={() => void openFile(data, address).catch(error => host.showError(error))}>
        {tr('Open Source')}
      </Button>
      <Button
        size="small"
        onClick={() => void updateFromFile(data, address).catch(error => host.showError(error))}
      >
        {tr('Update from File')}
      </Button>
      <Button size="small" onClick={() => void change().catch(error => host.showError(error))}>
        {tr('Change Source…')}
      </Button>
      <Button
        size="small"
        onClick={() => {
          data.follow(null);
          setLinked(null);
        }}
      >
        {tr('Break Link')}
      </Button>
      <Checkbox
        label={tr('Update when the document is opened')}
        checked={linked.updatesItself}
        onChange={(_, { checked }) => {
          data.updateItself(checked === true);
          setLinked({ ...linked, updatesItself: checked === true });
        }}
      />
    </div>
  );
}

function DataGrid({ host, data, version }: Shown) {
  const box = useRef<HTMLDivElement>(null);
  const grid = useRef<OpenGrid>(undefined);
  const [isMissing, setMissing] = useState(false);
  const [asked, setAsked] = useState<{ readonly Dialog?: ComponentType | undefined }>({});
  useEffect(() => {
    const opened = new OpenGrid({ host, data }, box.current!, {
      missing: () => setMissing(true),
      ask: Dialog => setAsked(last => (last.Dialog === Dialog ? last : { Dialog })),
    });
    grid.current = opened;
    return () => opened.close();
  }, [host, data]);
  // Undo, and whatever else changed the chart, shows in its cells.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version is what tells
  useEffect(() => grid.current?.follow(), [version]);
  return (
    <>
      {isMissing && (
        <p>{tr('This chart came without its data. Its looks can be changed, its numbers can’t.')}</p>
      )}
      <div ref={box} className="chart-data-grid" {...ownTab} hidden={isMissing} />
      {asked.Dialog && <asked.Dialog />}
    </>
  );
}

const isSame = (one: Uint8Array | undefined, other: Uint8Array) =>
  one?.length === other.length && one.every((byte, at) => byte === other[at]);

const documentOf = (bytes: Uint8Array, revision: number): OpenedDocument => ({
  docId: 'chart-data',
  kind: 'xlsx',
  name: tr('Chart Data'),
  filePath: null,
  revision,
  dirty: false,
  bytes,
});

interface GridEvents {
  /** The chart has no cells. */
  missing(): void;
  /** The cells' own dialog comes, or goes. */
  ask(dialog: ComponentType | undefined): void;
}

/** The editor of one chart's workbook, from when the pane shows it to when it doesn't. */
class OpenGrid implements ChartCells {
  readonly #around: Surroundings;
  readonly #give: ReturnType<ChartDataHost['taker']>;
  #view: SheetView | undefined;
  #isClosed = false;
  /** What the chart holds, as far as it is known here. */
  #known: Uint8Array | undefined;
  /** The chart has the cells of this generation. Their bytes alone don't tell: each copy is stamped anew. */
  #generation = 0;
  #revision = 0;
  /** What the frame was pulled to is known already. */
  #isPulled = false;
  /** The entries that the document around got from here and holds, and those that it took back, each by its places. */
  #steps: Readonly<Record<'given' | 'undone', readonly StepPlaces[]>> = { given: [], undone: [] };
  /** Entries are taken over one after the other. */
  #last: Promise<void> = Promise.resolve();

  constructor(around: Surroundings, box: HTMLElement, { missing, ask }: GridEvents) {
    this.#around = around;
    this.#give = around.data.taker();
    around.data.cells = this;
    const before = document.activeElement;
    this.#do(async () => {
      const book = await around.data.workbook();
      if (this.#isClosed) return;
      if (!book) return missing();
      const { bytes, chart } = book;
      const { openWorkbook } = await import('#pages/sheet/view/sheet-view.ts');
      const view = await openWorkbook(documentOf(bytes, 0), this.#host);
      if (this.#isClosed) return view.close();
      this.#known = bytes;
      this.#view = view;
      this.#generation = view.state().editGeneration;
      view.mount(box);
      box.addEventListener('keydown', event => this.#press(event));
      let typed: string | undefined;
      view.subscribe(() => {
        if (typed !== this.typed) around.data.typing();
        typed = this.typed;
        this.#changed();
        ask(view.state().dialog);
      });
      view.client.state.subscribe(() => this.#showPulled());
      // Select Data may have opened meanwhile, or the person gone elsewhere.
      const { activeElement } = document;
      if (activeElement === before || activeElement?.contains(box)) view.focus();
      await view.client.run('frameOuterChart', chart);
    });
  }

  /** The frame of the cells was pulled larger or smaller. */
  #showPulled(): void {
    const series = this.#view!.sheet?.pulledSeries;
    if (series && !this.#isPulled && !this.#isClosed) this.#around.data.show(series);
    this.#isPulled = series !== undefined;
  }

  /** Settles when it is done, or has failed. */
  #do(work: () => Promise<void>): Promise<void> {
    this.#last = this.#last.then(work).catch(error => {
      if (!this.#isClosed) void this.#around.host.showError(error);
    });
    return this.#last;
  }

  #changed(): void {
    if (this.#isClosed || this.#view!.state().editGeneration === this.#generation) return;
    this.#do(async () => this.#take(await this.#view!.copy()));
  }

  async #take({ bytes, editGeneration }: SavePayload): Promise<void> {
    if (!bytes || editGeneration === this.#generation) return;
    const news = await this.#view!.client.run('takeOuterNews', editGeneration);
    // Typed on meanwhile: the cells, and what the chart shows of them, must be of one moment.
    if (!news) return this.#take(await this.#view!.copy());
    this.#generation = editGeneration;
    const { cells, places } = news;
    if (!cells && (!places || isSame(this.#known, bytes))) return;
    this.#known = bytes;
    await this.#give(bytes, cells);
    this.#steps = { given: [...this.#steps.given, places ?? {}], undone: [] };
  }

  get typed(): string | undefined {
    return this.#isClosed ? undefined : this.#view?.state().typed;
  }

  async draft(): Promise<Uint8Array | undefined> {
    return this.typed === undefined ? undefined : (await this.#view!.copy(true)).bytes;
  }

  finish(automatic = false): Promise<void> {
    const view = this.#view;
    if (!view) return Promise.resolve();
    if (this.#isClosed) return this.#last;
    const finished = this.#last.then(async () => this.#take(await view.save(automatic)));
    this.#last = finished.catch(() => undefined);
    return finished;
  }

  /** Shows what the chart holds now, when that came from elsewhere. */
  follow(): void {
    if (this.#view) this.#do(() => this.#showHeld());
  }

  async #showHeld(): Promise<void> {
    const view = this.#view!;
    const book = await this.#around.data.workbook();
    if (this.#isClosed || !book) return;
    const { bytes, chart } = book;
    const isNews = !isSame(this.#known, bytes);
    if (isNews) {
      this.#known = bytes;
      this.#generation = await view.reload(documentOf(bytes, ++this.#revision));
    }
    // What was done in the cells since then is about to tell the chart where they are.
    if (!isNews && view.state().editGeneration !== this.#generation) return;
    // Which cells the chart reads may be all that has changed.
    await view.client.run('frameOuterChart', chart);
  }

  /** What menus and buttons of the cells ask for is meant for these, not for the document around them. */
  get #host(): ViewHost {
    const { host } = this.#around;
    return {
      notify: message => host.notify(message),
      showError: error => host.showError(error),
      ask: question => host.ask(question),
      opening: stage => host.opening(stage),
      closed: host.closed,
      comeToFront: () => host.comeToFront(),
      dropLinkOffer: () => {},
      keepUnsaved: () => host.keepUnsaved(),
      run: id => {
        const own = this.#commands.find(command => command.id === id);
        if (own) this.#run(own);
        else host.run(id);
      },
    };
  }

  get #commands(): readonly Command[] {
    const commands = [...(this.#view?.state().commands.values() ?? [])];
    return commands.filter(({ id }) => !/^(?:file|window)\./.test(id));
  }

  /**
   * An entry is a step of the document around the cells, which alone knows all that it changed: it takes it back, and the
   * cells follow. Other steps of the document are none of theirs, but for the one that has just put in the chart.
   */
  #moveStep(way: 'undo' | 'redo'): void {
    const moved = this.#do(async () => {
      const { client } = this.#view!;
      // An entry that was made right before may not have been told yet.
      await this.#take(await this.#view!.copy());
      const { given, undone } = this.#steps;
      const { data } = this.#around;
      const step = (way === 'undo' ? given : undone).at(-1);
      if (!step) {
        if (way === 'undo' && data.isNew()) data.step('undo');
        // The key for Redo repeats where nothing was taken back.
        if (way === 'redo') await client.run('repeat');
        return;
      }
      this.#steps =
        way === 'undo'
          ? { given: given.slice(0, -1), undone: [...undone, step] }
          : { given: [...given, step], undone: undone.slice(0, -1) };
      data.step(way);
      await this.#showHeld();
      const place = way === 'undo' ? step.before : step.after;
      if (place && !this.#isClosed) await client.run('returnTo', place);
    });
    // What is typed behind it is meant for the cells as they are then.
    void this.#view!.typing.pending.bring(moved, () => {});
  }

  #run(command: Command): void {
    const { id, enabled } = command;
    const run = async () => command.run();
    if (id === 'edit.undo' || id === 'edit.redo')
      void this.#view!.typing.pending.after(() => this.#moveStep(id === 'edit.undo' ? 'undo' : 'redo'));
    else if (enabled) run().catch(error => this.#around.host.showError(error));
  }

  /** Keys of the cells' own commands, before the document around them takes them for its own. */
  #press(event: KeyboardEvent): void {
    const pressed = pressedKeys(event);
    const isClipboard = /^(?:Mod\+[CXV]|Shift\+Insert|Mod\+Insert)$/.test(pressed);
    const found = this.#commands.find(
      ({ id, shortcut, enabled }) =>
        shortcut && shortcutKeys(shortcut).includes(pressed) && (enabled || /^edit\.(?:un|re)do$/.test(id)),
    );
    // A text that is being typed takes back its own letters.
    const isOfText = this.#view?.typing.active && /^edit\.(?:un|re)do$/.test(found?.id ?? '');
    if (!found || isClipboard || isOfText || event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    this.#run(found);
  }

  /** What was typed last still reaches its chart. */
  close(): void {
    const { data } = this.#around;
    const view = this.#view;
    const done = () => {
      view?.close();
      if (data.cells === this) data.cells = undefined;
    };
    // Why an entry can't be taken was told.
    this.finish().then(done, done);
    this.#isClosed = true;
  }
}
