// The selected chart in the window: which of its elements is meant, and what tools for drawn objects see of it.

import type { AnyChange } from '#charts/edit/element-change.ts';
import { lookKeys } from '#charts/edit/element-change.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import { type ElementName, elementAt, type ShownScale } from '#charts/model/places.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { LetterPaint } from '#pages/shared/objects/commands/letter-commands.ts';
import type { DocumentPictures } from '#pages/shared/objects/document-pictures.ts';
import type {
  DrawnObject,
  ObjectEditor,
  ObjectRoom,
  StackMove,
} from '#pages/shared/objects/object-editor.ts';
import type { FormatSection } from '#pages/shared/objects/panes/section.ts';
import type { InnerObject, InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import type { Side } from '#shapes/place/arranged.ts';
import type { Moves } from '#shapes/place/frames.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { chartButtons } from './chart-buttons.ts';
import type { ChartHost, ShownPlaces } from './chart-host.ts';
import { formatName } from './chart-menu.ts';
import { pressChartKey } from './elements/chart-keys.ts';
import { boxOf, elementNamed, meantElement, outlineOf } from './elements/chosen-element.ts';
import { pulledChange, pulledNumber, pullsOf } from './elements/pulled-element.ts';
import { chartSections } from './format/chart-sections.ts';

/** In points. */
const usualTitleSize = 14;

const countsOf = ({ series }: ChartFacts): readonly number[] => series.map(({ count }) => count);

/**
 * The objects of an editor, where a selected chart looks as its chosen element does: fills, lines and effects of the usual
 * commands go to that.
 */
export class ChartEditor implements ObjectEditor {
  readonly host: ChartHost;
  #chosen:
    | { readonly chart: string; readonly element: ElementName; readonly counts: readonly number[] }
    | undefined;
  /** Where the chosen element lies, in fractions of the chart as it was then. */
  #place:
    | {
        readonly facts: ChartFacts;
        readonly box?: Box;
        readonly shown?: ShownPlaces;
        readonly inner?: InnerObject;
      }
    | undefined;
  readonly inner: InnerObjects = {
    pick: at => {
      this.#early = undefined;
      this.#picked = this.#pick(at);
    },
    point: at => this.#pick(at, true),
    chosen: () => this.#chosenPlace(),
    place: box => this.#pull(box),
    open: () => {
      this.#early = '';
      void this.#picked.then(() => this.#open());
    },
    beside: () => (this.facts ? (this.#buttons ??= chartButtons(this)) : undefined),
  };
  #buttons: HTMLElement | undefined;
  /** Settles when it is known what the last click chose. */
  #picked: Promise<void> = Promise.resolve();
  /** The series from which the last click led to one of its points, or another whole from which it led to a part. */
  #whole: ElementName | undefined;
  /** Its text opens as soon as it is known where that stands. */
  #opens: ElementName | undefined;
  /** What was typed since the double click that is to open a text. */
  #early: string | undefined;

  constructor(host: ChartHost) {
    this.host = host;
  }

  /** Every change of the selection asks for them: whoever comes back to a chart means all of it. */
  get facts(): ChartFacts | undefined {
    if (this.#chosen?.chart !== this.#chart) this.#chosen = undefined;
    return this.host.facts();
  }

  /** The whole chart until a person chooses one of its elements. */
  get element(): ElementFacts | undefined {
    const { facts } = this;
    if (!facts) return undefined;
    return elementNamed(facts, this.#chosenIn(facts)) ?? facts.elements[0];
  }

  /** Series and points go by their numbers: where some came or went, the same number means another one. */
  #chosenIn(facts: ChartFacts): ElementName | undefined {
    const { element, counts = [] } = this.#chosen ?? {};
    if (!element?.startsWith('series:')) return element;
    const now = countsOf(facts);
    if (now.length !== counts.length) return undefined;
    const isSame = now.every((count, at) => count === counts[at]);
    return isSame ? element : element.replace(/\/point:.*/, '');
  }

  get #id(): string | undefined {
    return this.host.objects.selected()[0]?.id;
  }

  get #chart(): string | undefined {
    return this.#id && `${this.host.where?.() ?? ''} ${this.#id}`;
  }

  /** That of the chosen axis, once it was looked for. */
  get scale(): ShownScale | undefined {
    const { facts, shown } = this.#place ?? {};
    const { element } = this;
    if (!element || !shown || facts !== this.facts) return undefined;
    // The lines of a web have places of their own.
    return shown.places.find(place => place.element === element.name && place.scale)?.scale;
  }

  choose(element: ElementName): void {
    const chart = this.#chart;
    const { facts } = this;
    this.#chosen = chart === undefined ? undefined : { chart, element, counts: facts ? countsOf(facts) : [] };
    this.#place = undefined;
    this.#show();
  }

  #show(): void {
    this.inner.refresh?.();
    this.changed();
  }

  /** The topmost element there; of series first the whole one, then the point. Menus go no deeper than a person did. */
  async #pick(at: Point, isMenu = false): Promise<void> {
    const { facts } = this;
    const shown = facts && (await this.host.places());
    if (!shown || this.facts !== facts) return;
    const { places, width, height } = shown;
    const name = elementAt(places, { x: at.x * width, y: at.y * height });
    const { element } = this;
    const meant = name && meantElement(facts, name, isMenu && name !== element?.name ? undefined : element);
    const isPart = meant !== element?.name && name && meantElement(facts, name, undefined) === element?.name;
    this.#whole = isPart ? element?.name : undefined;
    if (meant && !(meant === element?.name && (isMenu || this.type()))) this.choose(meant);
  }

  /** A double click means the text of a title, and the looks of all else. */
  #open(): void {
    // Its second click alone would have meant a part.
    if (this.#whole) this.choose(this.#whole);
    this.#whole = undefined;
    const { element } = this;
    if (element?.kind !== 'title' || this.readOnly) {
      this.#early = undefined;
      this.host.openFormat();
    } else if (!this.type()) this.#opens = element.name;
  }

  type(typed?: string): boolean {
    const text = `${this.#early ?? ''}${typed ?? ''}` || undefined;
    if (this.inner.type?.(text)) {
      this.#early = undefined;
      return true;
    }
    if (this.#early === undefined || typed === undefined) return false;
    this.#early = text;
    return true;
  }

  /** Looked for when it is asked for first, and again after the chart has changed. */
  #chosenPlace(): InnerObject | undefined {
    const { facts, element } = this;
    if (!facts || !element || element.name === 'chart') return undefined;
    if (this.#place?.facts === facts) return this.#place.inner;
    this.#place = { facts };
    void this.host.places().then(shown => {
      const box = shown && boxOf(shown, element.name);
      if (!box || this.facts !== facts || this.element?.name !== element.name) return;
      const from = { facts, element, shown, box };
      this.#place = { facts, box, shown, inner: { box, ...pullsOf(from), ...this.#textOf(from) } };
      this.#show();
      if (this.#opens === element.name) this.type();
      this.#opens = undefined;
    });
    return undefined;
  }

  /** Titles, and texts that were drawn on the chart, are typed into where they stand. */
  #textOf({ element, shown }: { readonly element: ElementFacts; readonly shown: ShownPlaces }) {
    const { text, font, rotation } = element.now;
    if (element.kind !== 'title' && (element.kind !== 'drawing' || text === undefined)) return {};
    const size = (font?.fontSize ?? usualTitleSize) / shown.height;
    const take = (value: string) => this.change(tr('Text'), { text: value || null });
    const outline = outlineOf(shown, element.name);
    const value = text ?? element.shown ?? '';
    if (element.kind !== 'title') return { text: { value, size, take, ...(outline && { box: outline }) } };
    const box = outline ?? boxOf(shown, element.name)!;
    const isUpright = box.height * shown.height > box.width * shown.width && value.length > 1;
    const letters = {
      family: font?.fontName ?? '',
      bold: font?.bold ?? false,
      italic: font?.italic ?? false,
      color: resolveColorText(font?.color ?? undefined, this.colors) ?? '#000000',
      ground: this.#groundOf(element),
      turn: rotation ?? (isUpright ? -90 : 0),
    };
    return { text: { value, size, take, letters, box } };
  }

  /** What lies below the letters of an element, as far as the chart says. */
  #groundOf(element: ElementFacts): string | undefined {
    const fills = [element, this.facts?.elements[0]].map(each => each?.format.fill);
    return resolveColorText(fills.find(fill => fill?.type === 'solid')?.color, this.colors);
  }

  #pull(to: Box): void {
    const { element } = this;
    const { facts, box, shown } = this.#place ?? {};
    if (!element || !facts || !box || !shown) return;
    const from = { facts, element, shown, box };
    const change = pulledChange(from, to);
    if (change) this.change(tr('Move'), change);
    else this.host.edit(tr('Change Number'), { number: pulledNumber(from, to) });
    // What stood at an edge already stays there: its handles come back to it.
    if (this.facts === facts) this.#show();
  }

  /** Changes the chosen element as one step. */
  change(name: string, change: AnyChange | null): void {
    const { element } = this;
    if (element) this.host.edit(name, { elements: { [element.name]: change } });
  }

  get readOnly(): boolean {
    return this.host.objects.readOnly;
  }

  get room(): ObjectRoom {
    return this.host.objects.room;
  }

  get page(): ObjectRoom | undefined {
    return this.host.objects.page;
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
    return selected.map(chart => {
      const { fill: _, outline: __, ...frame } = chart.format;
      return { ...chart, kind: 'chart', format: { ...frame, ...element.format } };
    });
  }

  select(ids: readonly string[]): void {
    this.host.objects.select(ids);
  }

  place(name: string, moves: Moves, joins?: string): void {
    this.host.objects.place(name, moves, joins);
  }

  alignForGood(name: string, side: Side, isToPage?: boolean): boolean {
    return this.host.objects.alignForGood?.(name, side, isToPage) === true;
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
    if (element?.name === 'plot') {
      // The series need it: only its ground and frame can go.
      this.change(tr('Delete'), { fill: { type: 'none' }, outline: { none: true } });
    } else if (element && element.name !== 'chart') {
      this.change(tr('Delete'), null);
      if (element.kind === 'legendEntry') this.choose('legend');
    } else if (!this.inner.remove?.()) host.objects.remove();
  }

  key(event: Parameters<NonNullable<ObjectEditor['key']>>[0]): boolean {
    return pressChartKey(this, event);
  }

  async picture(id: string): Promise<Blob | undefined> {
    return this.host.objects.picture?.(id);
  }

  get letters(): LetterPaint | undefined {
    return this.facts ? undefined : this.host.objects.letters;
  }

  get pictures(): DocumentPictures | undefined {
    return this.host.objects.pictures;
  }

  duplicate(): void {
    this.host.objects.duplicate?.();
  }

  async group(): Promise<void> {
    await this.host.objects.group?.();
  }

  async ungroup(): Promise<void> {
    await this.host.objects.ungroup?.();
  }

  changed(): void {
    this.host.objects.changed();
  }

  formatName(): string | undefined {
    return this.element && formatName(this.element);
  }

  /** What the format pane has for the chosen element beside fill, line and effects. */
  ownSections(): readonly FormatSection[] {
    return chartSections(this);
  }

  lastSections(): readonly FormatSection[] {
    const isWhole = !this.element || this.element.name === 'chart';
    return isWhole ? (this.host.objects.lastSections?.() ?? []) : [];
  }
}
