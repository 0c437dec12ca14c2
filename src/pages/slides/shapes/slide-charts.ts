// The charts of the slide in front, as the window's tools for charts know them.
import { workbookOfChart } from '#charts/create/embedded-chart.ts';
import type { ChartFormName } from '#charts/design/kinds.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { type ChartFacts, chartFacts } from '#charts/edit/chart-facts.ts';
import type { Chart } from '#charts/model/chart.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import type { ChartDataHost, ChartHost, ShownPlaces } from '#pages/charts/chart-host.ts';
import { drawnPlaces } from '#pages/charts/drawn-places.ts';
import { slotFor } from '#pages/slides/commands/insert-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { withoutShape } from './insert-shape.ts';
import { nothing } from './selection.ts';
import type { SlideObjects } from './slide-objects.ts';

const known = new WeakMap<Chart, ChartFacts>();

export class SlideCharts implements ChartHost {
  readonly #view: SlidesView;
  readonly data: ChartDataHost = {
    chart: () => this.#shape && `${this.#view.slide!.partPath} ${this.#shape.id}`,
    version: () => this.#shape?.chartData?.chart,
    workbook: () => this.#workbook(),
    take: workbook => this.#change(tr('Edit Data'), { sourcePackage: toBase64(workbook) }),
    open: () => this.#view.panes.show('chartData'),
  };

  constructor(view: SlidesView) {
    this.#view = view;
  }

  get objects(): SlideObjects {
    return this.#view.objects;
  }

  get #shape(): SlideShape | undefined {
    const [shape, ...others] = this.#view.selected;
    return shape?.chartData?.chart && others.length === 0 ? shape : undefined;
  }

  facts(): ChartFacts | undefined {
    const chart = this.#shape?.chartData?.chart;
    if (!chart) return undefined;
    let facts = known.get(chart);
    if (!facts) known.set(chart, (facts = chartFacts(chart, this.objects.colors)));
    return facts;
  }

  /** In the place of an empty placeholder for it, or in the middle of the slide. */
  async insert(form: ChartFormName): Promise<void> {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const slot = slotFor(view, ['CHART', 'OBJECT']);
    const { width, height } = view.deck.dimensions;
    const box = slot ?? {
      left: width / 6,
      top: height / 6,
      width: (width * 2) / 3,
      height: (height * 2) / 3,
    };
    const before = new Set(slide.shapes.filter(shape => shape.chartData).map(({ id }) => id));
    const operation: DeckOperation = {
      type: 'chart.insert',
      slideIndex: slide.index,
      chart: { form, left: box.left, top: box.top, width: box.width, height: box.height },
      ...(slot && { placeholderShapeId: String(slot.id) }),
    };
    await view.edit(tr('Insert Chart'), [operation], {
      select: nothing,
      ...(slot && { foreseen: withoutShape(view, slot) }),
    });
    const made = view.slide?.shapes.find(({ id, chartData }) => chartData && !before.has(id));
    if (!made) return;
    view.select({ shapes: [made.id] });
    this.data.open();
  }

  async places(): Promise<ShownPlaces | undefined> {
    const chart = this.#shape?.chartData?.chart;
    const [object] = this.objects.selected();
    return chart && object && drawnPlaces(chart, object, this.objects.colors);
  }

  edit(name: string, change: ChartEdit): void {
    this.#change(name, { change });
  }

  #change(name: string, what: { readonly change?: ChartEdit; readonly sourcePackage?: string }): void {
    const shape = this.#shape;
    const { slide } = this.#view;
    if (!shape || !slide) return;
    void this.#view.edit(name, [
      { type: 'chart.data', slideIndex: slide.index, frameId: String(shape.id), ...what },
    ]);
  }

  /** From a file of this slide alone, as the deck's thread has it. */
  async #workbook(): Promise<Uint8Array | undefined> {
    const { session, editor, slide } = this.#view;
    const part = this.#shape?.chartData?.partPath;
    if (!part || !slide) return undefined;
    const file = await session.copySlides(await editor.applied(), [slide.index]);
    return file && workbookOfChart(new StagedParts(new OfficePackage(file)), part.replace(/^\//, ''));
  }
}
