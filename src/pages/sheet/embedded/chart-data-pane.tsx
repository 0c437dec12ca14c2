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
import { tr } from '#types/tr.ts';
import { type ChartAround, ChartSteps, chartDocument } from './chart-steps.ts';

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
  const breakLink = async () => {
    await data.follow(null);
    setLinked(null);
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
      <Button size="small" onClick={() => void breakLink().catch(error => host.showError(error))}>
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

interface GridEvents {
  /** The chart has no cells. */
  missing(): void;
  /** The cells' own dialog comes, or goes. */
  ask(dialog: ComponentType | undefined): void;
}

/** The editor of one chart's workbook, from when the pane shows it to when it doesn't. */
class OpenGrid implements ChartCells {
  readonly #around: Surroundings;
  #view: SheetView | undefined;
  #steps: ChartSteps | undefined;
  #isClosed = false;
  /** What the frame was pulled to is known already. */
  #isPulled = false;

  constructor(around: Surroundings, box: HTMLElement, events: GridEvents) {
    this.#around = around;
    const { data } = around;
    data.cells = this;
    const own = { chart: data.chart(), give: data.taker() };
    this.#open(box, own, events).catch(this.#failed);
  }

  readonly #failed = (error: unknown): void => {
    if (!this.#isClosed) void this.#around.host.showError(error);
  };

  async #open(
    box: HTMLElement,
    own: Pick<ChartAround, 'chart' | 'give'>,
    { missing, ask }: GridEvents,
  ): Promise<void> {
    const { data } = this.#around;
    const before = document.activeElement;
    const book = await data.workbook();
    if (this.#isClosed) return;
    if (!book) return missing();
    const { openWorkbook } = await import('#pages/sheet/view/sheet-view.ts');
    const view = await openWorkbook(chartDocument(book.bytes, 0), this.#host);
    if (this.#isClosed) return view.close();
    this.#view = view;
    const steps = new ChartSteps(book, { view, data, ...own, failed: this.#failed });
    this.#steps = steps;
    view.mount(box);
    box.addEventListener('keydown', event => this.#press(event));
    let typed: string | undefined;
    view.subscribe(() => {
      if (typed !== this.typed) data.typing();
      typed = this.typed;
      steps.changed();
      ask(view.state().dialog);
    });
    view.client.state.subscribe(() => this.#showPulled());
    // Select Data may have opened meanwhile, or the person gone elsewhere.
    const { activeElement } = document;
    if (activeElement === before || activeElement?.contains(box)) view.focus();
  }

  /** The frame of the cells was pulled larger or smaller. */
  #showPulled(): void {
    const series = this.#view!.sheet?.pulledSeries;
    if (series && !this.#isPulled && !this.#isClosed) this.#around.data.show(series);
    this.#isPulled = series !== undefined;
  }

  get typed(): string | undefined {
    return this.#isClosed ? undefined : this.#view?.state().typed;
  }

  async draft(): Promise<Uint8Array | undefined> {
    return this.typed === undefined ? undefined : (await this.#view!.copy(true)).bytes;
  }

  async finish(automatic = false): Promise<void> {
    await this.#steps?.finish(automatic);
  }

  /** Shows what the chart holds now, when that came from elsewhere. */
  follow(): void {
    this.#steps?.follow();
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

  #run(command: Command): void {
    const { id, enabled } = command;
    const run = async () => command.run();
    if (id === 'edit.undo' || id === 'edit.redo') this.#steps!.move(id === 'edit.undo' ? 'undo' : 'redo');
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
    this.#isClosed = true;
    void Promise.resolve(this.#steps?.close()).then(() => {
      view?.close();
      if (data.cells === this) data.cells = undefined;
    });
  }
}
