// The selected chart in the window: which of its elements is meant, and what tools for drawn objects see of it.

import type { ElementChange } from '#charts/edit/chart-edit.ts';
import { type ChartFacts, type ElementFacts, pointLabel } from '#charts/edit/chart-facts.ts';
import { type ElementName, elementAt } from '#charts/model/places.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type {
  DrawnObject,
  ObjectEditor,
  ObjectRoom,
  StackMove,
} from '#pages/shared/objects/object-editor.ts';
import type { FormatSection } from '#pages/shared/objects/panes/section.ts';
import type { InnerObjects } from '#pages/shared/objects/place/object-moves.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import type { Side } from '#shapes/place/arranged.ts';
import type { Moves } from '#shapes/place/frames.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { ChartHost, ShownPlaces } from './chart-host.ts';
import { chartSections } from './format/chart-sections.ts';

const lookKeys = ['fill', 'outline', 'shadow', 'innerShadow', 'glow', 'softEdgeRadiusPt'] as const;

/** A point that looks like its series. */
function pointOf(facts: ChartFacts, name: ElementName | undefined): ElementFacts | undefined {
  const [, series, index] = /^(series:\d+)\/point:(\d+)$/.exec(name ?? '') ?? [];
  const own = facts.elements.find(each => each.name === series);
  const now = facts.totals ? { isTotal: facts.totals.includes(Number(index)) } : {};
  return own && { ...own, name: name!, kind: 'point', label: pointLabel(own.label, Number(index)), now };
}

/** A click on a bar means its series, another one the bar; labels are chosen likewise. */
function meant(name: ElementName, chosen: ElementFacts | undefined): ElementName {
  const [series, part, label] = name.split('/') as [string, string?, string?];
  if (!part?.startsWith('point:')) return name;
  if (label) return `${series}/labels`;
  return chosen?.name.startsWith(series) ? name : series;
}

const isWithin = (place: ElementName, element: ElementName) =>
  place === element ||
  (/^series:\d+$/.test(element) && place.startsWith(`${element}/point:`) && !place.endsWith('/label')) ||
  (element.endsWith('/labels') &&
    place.startsWith(element.replace('labels', 'point:')) &&
    place.endsWith('/label'));

function around(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map(box => box.x));
  const y = Math.min(...boxes.map(box => box.y));
  const right = Math.max(...boxes.map(box => box.x + box.width));
  const bottom = Math.max(...boxes.map(box => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

const fractions = (box: Box, { width, height }: ShownPlaces): Box => ({
  x: box.x / width,
  y: box.y / height,
  width: box.width / width,
  height: box.height / height,
});

/**
 * The objects of an editor, where a selected chart looks as its chosen element does: fills, lines and effects of the usual
 * commands go to that.
 */
export class ChartEditor implements ObjectEditor {
  readonly host: ChartHost;
  #chosen: { readonly chart: string; readonly element: ElementName } | undefined;
  /** Where the chosen element lies, in fractions of the chart as it was then. */
  #place: { readonly facts: ChartFacts; readonly box: Box | undefined } | undefined;
  readonly inner: InnerObjects = {
    pick: at => void this.#pick(at),
    chosen: () => this.#chosenBox(),
  };

  constructor(host: ChartHost) {
    this.host = host;
  }

  get facts(): ChartFacts | undefined {
    return this.host.facts();
  }

  /** The whole chart until a person chooses one of its elements. */
  get element(): ElementFacts | undefined {
    const { facts } = this;
    if (!facts) return undefined;
    const name = this.#chosen?.chart === this.#id ? this.#chosen?.element : undefined;
    const known = [...facts.elements, ...facts.points].find(each => each.name === name);
    return known ?? pointOf(facts, name) ?? facts.elements[0];
  }

  get #id(): string | undefined {
    return this.host.objects.selected()[0]?.id;
  }

  choose(element: ElementName): void {
    const chart = this.#id;
    this.#chosen = chart === undefined ? undefined : { chart, element };
    this.#place = undefined;
    this.changed();
  }

  /** The topmost element there; of series first the whole one, then the point. */
  async #pick(at: Point): Promise<void> {
    const { facts } = this;
    const shown = facts && (await this.host.places());
    if (!shown || this.facts !== facts) return;
    const { places, width, height } = shown;
    const name = elementAt(places, { x: at.x * width, y: at.y * height });
    if (name) this.choose(meant(name, this.element));
  }

  /** Looked for when it is asked for first, and again after the chart has changed. */
  #chosenBox(): Box | undefined {
    const { facts, element } = this;
    if (!facts || !element || element.name === 'chart') return undefined;
    if (this.#place?.facts === facts) return this.#place.box;
    this.#place = { facts, box: undefined };
    void this.host.places().then(shown => {
      const boxes = shown?.places
        .filter(place => isWithin(place.element, element.name))
        .map(({ box }) => box);
      if (!shown || !boxes?.length || this.facts !== facts || this.element !== element) return;
      this.#place = { facts, box: fractions(around(boxes), shown) };
      this.changed();
    });
    return undefined;
  }

  /** Changes the chosen element as one step. */
  change(name: string, change: ElementChange | null): void {
    const { element } = this;
    if (element) this.host.edit(name, { elements: { [element.name]: change } });
  }

  get readOnly(): boolean {
    return this.host.objects.readOnly;
  }

  get room(): ObjectRoom {
    return this.host.objects.room;
  }

  get colors(): ColorsBySlot {
    return this.host.objects.colors;
  }

  objects(): readonly DrawnObject[] {
    return this.host.objects.objects();
  }

  hidden(): readonly DrawnObject[] {
    return this.host.objects.hidden?.() ?? [];
  }

  selected(): readonly DrawnObject[] {
    const selected = this.host.objects.selected();
    const { element } = this;
    if (!element || selected.length !== 1) return selected;
    return selected.map(chart => ({
      ...chart,
      kind: 'chart',
      format: { ...chart.format, ...element.format },
    }));
  }

  select(ids: readonly string[]): void {
    this.host.objects.select(ids);
  }

  place(name: string, moves: Moves, joins?: string): void {
    this.host.objects.place(name, moves, joins);
  }

  alignForGood(name: string, side: Side): boolean {
    return this.host.objects.alignForGood?.(name, side) === true;
  }

  order(name: string, move: StackMove): void {
    this.host.objects.order(name, move);
  }

  format(name: string, ids: readonly string[], change: FormatChange): void {
    if (!this.element || ids.length !== 1 || ids[0] !== this.#id) {
      this.host.objects.format(name, ids, change);
      return;
    }
    const look = Object.fromEntries(lookKeys.flatMap(key => (key in change ? [[key, change[key]]] : [])));
    const rest = Object.fromEntries(
      Object.entries(change).filter(([key]) => !(lookKeys as readonly string[]).includes(key)),
    );
    if (Object.keys(look).length > 0) this.change(name, look);
    else if (Object.keys(rest).length > 0) this.host.objects.format(name, ids, rest);
  }

  remove(): void {
    const { element, host } = this;
    // With an element chosen, Delete means that alone.
    if (element && !['chart', 'plot'].includes(element.name)) this.change(tr('Delete'), null);
    else host.objects.remove();
  }

  async picture(id: string): Promise<Blob | undefined> {
    return this.host.objects.picture?.(id);
  }

  duplicate(): void {
    this.host.objects.duplicate?.();
  }

  group(): void {
    this.host.objects.group?.();
  }

  ungroup(): void {
    this.host.objects.ungroup?.();
  }

  changed(): void {
    this.host.objects.changed();
  }

  /** What the format pane has for the chosen element beside fill, line and effects. */
  ownSections(): readonly FormatSection[] {
    return chartSections(this);
  }
}
