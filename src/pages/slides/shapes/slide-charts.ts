// The charts of the slide in front, as the window's tools for charts know them.
import { type CarriedChart, carriedChart, grownChart } from '#charts/create/carried-chart.ts';
import type { StoredChart } from '#charts/create/edit-stored-chart.ts';
import { workbookOfChart } from '#charts/create/embedded-chart.ts';
import type { ShownSources } from '#charts/data/shown-sources.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { type ChartFacts, chartFacts } from '#charts/edit/facts/chart-facts.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { remembered } from '#core/lists/remembered.ts';
import { first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import type { ChartBook, ChartDataHost, ChartHost, ShownPlaces } from '#pages/charts/chart-host.ts';
import { cellsOfWorkbook } from '#pages/charts/data/ready-workbooks.ts';
import {
  bookOfChart,
  isCurrent,
  linkedData,
  noSources,
  storedSources,
  tryData,
} from '#pages/charts/data/stored-data.ts';
import { drawnPlaces } from '#pages/charts/elements/drawn-places.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ChartInsert } from '#pptx/edit/charts/new-chart.ts';
import { tr } from '#types/tr.ts';
import { slotFor } from './insert-content.ts';
import { withoutShape } from './insert-shape.ts';
import { nothing } from './selection.ts';
import type { SlideObjects } from './slide-objects.ts';

const factsOf = remembered(chartFacts);

/** A chart among the parts of a file with its slide alone, as the deck's thread has it; nothing for other shapes. */
export async function storedOn(
  { session, editor }: Pick<SlideEditor, 'session' | 'editor'>,
  { index }: Slide,
  { chartData }: SlideShape,
): Promise<Omit<StoredChart, 'owner'> | undefined> {
  if (!chartData) return undefined;
  const file = await session.copySlides(await editor.applied(), [index]);
  // Part names in the package have no leading slash: `/ppt/charts/chart1.xml` is looked up as
  // `ppt/charts/chart1.xml`.
  return (
    file && { parts: new StagedParts(new OfficePackage(file)), part: chartData.partPath.replace(/^\//, '') }
  );
}

interface ChartsView extends SlideRooms {
  readonly objects: SlideObjects;
}

/**
 * Answers for the one selected chart. Facts and places come from the shape on the slide; whatever
 * needs the stored XML or the workbook asks `#stored` for a new copy of the slide. Changes to a
 * chart leave through `#change` as one `chart.data` operation, new charts through `#put`. The only
 * state kept here is the key of the chart inserted last.
 */
export class SlideCharts implements ChartHost {
  readonly #view: ChartsView;
  /** The chart that was put in last. */
  #inserted: string | undefined;
  readonly data: ChartDataHost = {
    docId: () => this.#view.docId,
    // The key joins the slide's part and the shape's id, because the same id can occur on two
    // slides.
    chart: () => this.#shape && `${this.#view.slide!.partPath} ${this.#shape.id}`,
    // New means still selected and still the latest step to undo: an edit with another name ends
    // it.
    isNew: () => this.#inserted === this.data.chart() && this.#view.editor.undoName === tr('Insert Chart'),
    step: way => this.#view[way](),
    workbook: () => this.#workbook(),
    show: series => this.edit(tr('Select Data'), { series }),
    // Where no chart is selected, nothing can be out of date, so the answer is true.
    isCurrent: async () => {
      const stored = await this.#stored();
      return stored === undefined || isCurrent(stored);
    },
    linked: async () => {
      const stored = await this.#stored();
      return stored && linkedData(stored);
    },
    updateItself: updatesItself => this.edit(tr('Edit Links'), { updatesItself }),
    follow: (link, linkSource) =>
      this.takeData(tr('Edit Links'), { link, ...(linkSource !== undefined && { linkSource }) }),
    typing: () => this.#view.tellFrameSoon(),
    taker: () => this.#taker(),
    open: () => this.#view.panes.show('chartData'),
  };

  constructor(view: ChartsView) {
    this.#view = view;
  }

  get objects(): SlideObjects {
    return this.#view.objects;
  }

  get #shape(): SlideShape | undefined {
    // Two selected charts give nothing, and so does a shape whose `chartData` has no `chart`.
    const [shape, ...others] = this.#view.selected;
    return shape?.chartData?.chart && others.length === 0 ? shape : undefined;
  }

  where(): string | undefined {
    return this.#view.slide?.partPath;
  }

  facts(): ChartFacts | undefined {
    const chart = this.#shape?.chartData?.chart;
    return chart && factsOf(chart, this.objects.colors);
  }

  async insert(form: ChartFormName): Promise<void> {
    if (!(await this.#put(tr('Insert Chart'), { form }))) return;
    // Must come after `#put`, which selects the new chart: `chart()` reads the selection, and
    // earlier it would give the key of whatever was selected before.
    this.#inserted = this.data.chart();
    this.data.open();
  }

  openFormat(): void {
    this.#view.panes.show('format');
  }

  /** One that was copied in a document of another kind. */
  async paste(copied: CarriedChart): Promise<void> {
    const { width, height } = this.#view.deck.dimensions;
    // On a slide of 960 by 540 the limits handed over are 864 by 432. The result serves twice
    // below, as the content and as the size of the box.
    const carried = grownChart(copied, { width: width * 0.9, height: height * 0.8 });
    await this.#put(tr('Paste'), { form: 'column', carried }, carried);
  }

  /** For documents of other kinds; nothing where something else is selected. */
  async carry(): Promise<CarriedChart | undefined> {
    // Taken before the first wait, in the same turn in which `#stored` reads the selection, so
    // shape and stored parts belong to the same chart even if the selection changes meanwhile.
    const shape = this.#shape;
    const stored = await this.#stored();
    const root = stored && first(stored.parts.read(stored.part));
    if (!root) return undefined;
    const workbook = workbookOfChart(stored.parts, stored.part);
    return carriedChart(root, shape!, workbook && (await cellsOfWorkbook(root, workbook)));
  }

  /** In the place of an empty placeholder for it, or in the middle of the slide; whether it came to be there. */
  async #put(
    name: string,
    chart: Pick<ChartInsert, 'form' | 'carried'>,
    size?: { readonly width: number; readonly height: number },
  ): Promise<boolean> {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return false;
    const slot = slotFor(view, ['CHART', 'OBJECT']);
    const { width, height } = view.deck.dimensions;
    // On a slide of 960 by 540 this is 640 by 360, placed at 160 from the left and 90 from the
    // top. A placeholder's box goes before it.
    const usual = size ?? { width: (width * 2) / 3, height: (height * 2) / 3 };
    const middle = { left: (width - usual.width) / 2, top: (height - usual.height) / 2 };
    const box = slot ?? { ...middle, ...usual };
    // The edit does not hand back the id of the new chart, so it is found afterwards as the one
    // that was not among these.
    const before = new Set(slide.shapes.filter(shape => shape.chartData).map(({ id }) => id));
    const operation: DeckOperation = {
      type: 'chart.insert',
      slideIndex: slide.index,
      chart: { ...chart, left: box.left, top: box.top, width: box.width, height: box.height },
      ...(slot && { placeholderShapeId: String(slot.id) }),
    };
    await view.edit([operation], {
      name,
      select: nothing,
      ...(slot && { foreseen: withoutShape(view, slot) }),
    });
    // Reads the slide from the view again, because the `slide` from above is the one before the
    // edit and cannot have the new chart.
    const made = view.slide?.shapes.find(({ id, chartData }) => chartData && !before.has(id));
    if (!made) return false;
    view.select({ shapes: [made.id] });
    return true;
  }

  async sources(after?: ChartEdit): Promise<ShownSources> {
    const stored = await this.#stored();
    // Tries the change on the staged copy alone, so the sources can be shown as they would be
    // after it while the deck stays as it is.
    if (stored && after) await tryData(stored, after);
    return stored ? storedSources(stored) : noSources;
  }

  async takeData(name: string, change: ChartEdit): Promise<void> {
    const stored = await this.#stored();
    // Goes before the edit on purpose of order: when it fails, the error reaches the caller and no
    // edit is made.
    if (stored) await tryData(stored, change);
    this.edit(name, change);
  }

  async places(): Promise<ShownPlaces | undefined> {
    const chart = this.#shape?.chartData?.chart;
    const [object] = this.objects.selected();
    return chart && object && drawnPlaces(chart, object, this.objects.colors);
  }

  edit(name: string, change: ChartEdit): void {
    this.#change(name, { change });
  }

  #taker(): ReturnType<ChartDataHost['taker']> {
    // Shape and slide are held from the moment of asking, so data that arrives later goes to this
    // chart even when another one is selected by then.
    const [shape, partPath] = [this.#shape, this.#view.slide?.partPath];
    return (workbook, change) => {
      // Found again by its part, since an index may have shifted: a slide put in before it turns
      // index 2 into 3. When the slide or the shape is gone, the data is dropped.
      const slide = this.#view.deck.slides.find(each => each.partPath === partPath);
      if (!shape || !slide?.shapes.some(({ id }) => id === shape.id)) return;
      this.#change(
        tr('Edit Data'),
        { sourcePackage: toBase64(workbook), ...(change && { change }) },
        shape,
        slide,
      );
    };
  }

  /**
   * The defaults are read at each call and mean the present selection; `#taker` passes its own
   * shape and slide instead. The edit is not waited for, so callers go on before it is done.
   */
  #change(
    name: string,
    what: { readonly change?: ChartEdit; readonly sourcePackage?: string },
    shape = this.#shape,
    slide = this.#view.slide,
  ): void {
    if (!shape || !slide) return;
    void this.#view.edit(
      [{ type: 'chart.data', slideIndex: slide.index, frameId: String(shape.id), ...what }],
      { name },
    );
  }

  async #workbook(): Promise<ChartBook | undefined> {
    const stored = await this.#stored();
    return stored && bookOfChart(stored, this.facts()?.form);
  }

  /** The part of the selected chart, and those around it; nothing where none is selected. */
  async #stored(): Promise<Omit<StoredChart, 'owner'> | undefined> {
    // Every call makes a copy of its own, so a change tried on one is not seen by the next.
    return this.#view.slide && this.#shape && storedOn(this.#view, this.#view.slide, this.#shape);
  }
}
