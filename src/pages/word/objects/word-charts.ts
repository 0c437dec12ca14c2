// The charts of a Word document, as the window's tools for charts know them.
import { type CarriedChart, carriedChart } from '#charts/create/carried-chart.ts';
import { workbookOfChart } from '#charts/create/embedded-chart.ts';
import type { ShownSources } from '#charts/data/shown-sources.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { type ChartFacts, chartFacts } from '#charts/edit/facts/chart-facts.ts';
import { first } from '#core/lossless/find.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { chartPartOf, editChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { wordChart } from '#docx/read/drawings/word-chart.ts';
import type { ChartDataHost, ChartHost, ShownPlaces } from '#pages/charts/chart-host.ts';
import { cellsOfWorkbook, readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import {
  bookOfChart,
  isCurrent,
  linkedData,
  noSources,
  storedSources,
  tryData,
} from '#pages/charts/data/stored-data.ts';
import { drawnPlaces } from '#pages/charts/elements/drawn-places.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { idOf } from './object-places.ts';
import type { WordObjects } from './word-objects.ts';

/**
 * One remembered answer of facts(), together with the versions of the two parts from which it was
 * worked out. It holds only as long as both versions are still the ones that the package gives.
 */
interface Shown {
  readonly version: unknown;
  /** Of the part with the shapes that lie on the chart. */
  readonly shapes: unknown;
  /**
   * Undefined where no chart could be read from the part; that answer is remembered like any
   * other.
   */
  readonly facts: ChartFacts | undefined;
}

/**
 * Reading goes over a fresh StagedParts of the document as it is at that moment, and changing goes
 * through #change, which waits for the workbooks and looks up the chart's place only then. Nearly
 * everything hangs on #part, so with no chart selected, or with several objects, most questions
 * are answered with nothing.
 */
export class WordCharts implements ChartHost {
  readonly objects: WordObjects;
  readonly #view: WordRooms;
  readonly #insert: (form: ChartFormName) => void;
  /** What was told last, until one of its parts changes. */
  #shown: Shown | undefined;
  /** The chart that was put in last. */
  #inserted: string | undefined;
  /**
   * These are functions that look at the view when they are called, so one host object stays
   * usable while the selection and the document change.
   */
  readonly data: ChartDataHost = {
    docId: () => this.#view.docId,
    // The id of the selected object, given only if #part finds a chart in it; another selected
    // drawing gives undefined.
    chart: () => {
      const object = this.#part && this.#view.objects.shown;
      return object && idOf(object);
    },
    // Both have to hold: the chart put in last is still the selected one, and putting it in is
    // still the step that undo would take back. One further edit gives undo another name and ends
    // this.
    isNew: () => this.#inserted === this.data.chart() && this.#view.session.undoName === tr('Insert Chart'),
    step: way => this.#view[way](),
    workbook: async () => {
      const part = this.#part;
      return part
        ? bookOfChart({ parts: new StagedParts(this.#document.package), part }, this.facts()?.form)
        : undefined;
    },
    show: series => this.edit(tr('Select Data'), { series }),
    // Without a selected chart there is nothing that could be outdated, so the answer is true.
    isCurrent: async () => {
      const part = this.#part;
      return !part || isCurrent({ parts: new StagedParts(this.#document.package), part });
    },
    linked: async () => {
      const part = this.#part;
      return part ? linkedData({ parts: new StagedParts(this.#document.package), part }) : undefined;
    },
    updateItself: updatesItself => this.edit(tr('Edit Links'), { updatesItself }),
    // An undefined `linkSource` is left out altogether, so the edit doesn't carry the key at all.
    follow: (link, linkSource) =>
      this.takeData(tr('Edit Links'), { link, ...(linkSource !== undefined && { linkSource }) }),
    // The object is fixed when the taker is made, but its place is looked up only when a workbook
    // arrives. So the data go to the chart for which they were opened, even if something else is
    // selected by then or paragraphs have shifted.
    taker: () => {
      const { objects } = this.#view;
      const object = objects.shown;
      return (workbook, change) =>
        this.#change(
          tr('Edit Data'),
          { workbook, ...(change && { change }) },
          () => object && objects.placeOf(object),
        );
    },
    open: () => this.#view.panes.show('chartData'),
    typing: () => this.#view.tellFrameSoon(),
  };

  /** `insert` puts one in and selects it; the workbooks are ready then. */
  constructor(view: WordRooms, objects: WordObjects, insert: (form: ChartFormName) => void) {
    this.#view = view;
    this.objects = objects;
    this.#insert = insert;
  }

  get #document() {
    return this.#view.session.document;
  }

  /** Of the only selected object. */
  get #part(): string | undefined {
    // Several selected objects give undefined even if all of them are charts.
    const { all, place } = this.#view.objects;
    return place && all.length === 1 ? chartPartOf(this.#document, place) : undefined;
  }

  get #version(): unknown {
    const part = this.#part;
    return part && this.#document.package.partVersion(part);
  }

  /**
   * Works out the facts again only if the chart's part or the part with its shapes has another
   * version than last time. The versions are compared with ===, so asking often costs little. A
   * chart without such shapes has undefined for `shapes`, and adding the first one therefore
   * counts as a change.
   */
  facts(): ChartFacts | undefined {
    const part = this.#part;
    if (!part) return undefined;
    const version = this.#version;
    const source = this.#document.package;
    const drawing = source.related(part, 'chartUserShapes');
    const shapes = drawing && source.partVersion(drawing);
    if (this.#shown?.version !== version || this.#shown?.shapes !== shapes) {
      const { chart, colors } = wordChart(this.#document.model, part);
      this.#shown = { version, shapes, facts: chart && chartFacts(chart, colors) };
    }
    return this.#shown!.facts;
  }

  /**
   * The order matters: the workbooks have to be ready before the chart is put in, and its id can
   * be read only after #insert has selected it. The data are opened last, when isNew can already
   * recognise the chart.
   */
  async insert(form: ChartFormName): Promise<void> {
    await readyWorkbooks();
    this.#insert(form);
    this.#inserted = this.data.chart();
    this.data.open();
  }

  openFormat(): void {
    this.#view.panes.show('format');
  }

  /** For documents of other kinds; nothing where something else is selected. */
  async carry(): Promise<CarriedChart | undefined> {
    // The part, the object and the staged parts are taken before the wait for the cells, so a
    // selection that changes meanwhile doesn't mix two charts.
    const part = this.#part;
    const [object] = this.objects.selected();
    const parts = new StagedParts(this.#document.package);
    const root = part && first(parts.read(part));
    if (!root || !object) return undefined;
    const { width, height } = object.frame;
    const workbook = workbookOfChart(parts, part);
    const { colors } = wordChart(this.#document.model, part);
    const cells = workbook && (await cellsOfWorkbook(root, workbook));
    return { ...carriedChart(root, { width, height }, cells), colors };
  }

  /**
   * With `after`, the edit is first tried on the staged parts made here, and the sources are read
   * from these. Nothing here hands them back to the document, so the answer shows what the edit
   * would give without making it.
   */
  async sources(after?: ChartEdit): Promise<ShownSources> {
    const part = this.#part;
    if (!part) return noSources;
    const stored = { parts: new StagedParts(this.#document.package), part };
    if (after) await tryData(stored, after);
    return storedSources(stored);
  }

  /**
   * The change is tried first on parts of its own. If that fails, the promise rejects and #change
   * isn't reached, so the caller hears of it and the document keeps its data; errors within
   * #change are shown to the person instead.
   */
  async takeData(name: string, change: ChartEdit): Promise<void> {
    const part = this.#part;
    if (part) await tryData({ parts: new StagedParts(this.#document.package), part }, change);
    await this.#change(name, { change });
  }

  async places(): Promise<ShownPlaces | undefined> {
    const part = this.#part;
    const [object] = this.objects.selected();
    const { chart, colors } = part ? wordChart(this.#document.model, part) : {};
    return chart && colors && object && drawnPlaces(chart, object, colors);
  }

  /**
   * The promise can be dropped because #change catches its own errors and shows them.
   */
  edit(name: string, change: ChartEdit): void {
    void this.#change(name, { change });
  }

  /**
   * `placeNow` is a function because the place must be that of the moment after the wait; one
   * taken earlier could name a paragraph that has moved. If there is no place any more, nothing is
   * edited and nothing is reported.
   */
  async #change(
    name: string,
    edit: Parameters<typeof editChart>[1],
    placeNow = () => this.#view.objects.place,
  ): Promise<void> {
    try {
      await readyWorkbooks();
      const place = placeNow();
      if (place) this.#view.editOnce(name, editChart(place, edit));
    } catch (error) {
      void this.#view.host.showError(error);
    }
  }
}
