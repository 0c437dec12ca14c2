// What a shape shows, so that two versions of it can be compared.
import { crc32 } from '#core/bytes/codecs.ts';
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import {
  childNamed,
  elementsNamed,
  plainAttribute,
  relationshipReferences,
} from '#pptx/building/find-elements.ts';
import { type Link, linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { comparableMarkup } from '#pptx/stored/markup/comparable.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import type { ShapeAspect } from './revisions.ts';
import { isNear, placeOf } from './same-shapes.ts';
import type { ComparedShape } from './same-things.ts';
import { linesOf, textOf } from './shape-text.ts';

export interface ShapeLook {
  /** All that counts. */
  readonly markup: string;
  readonly text: string;
  readonly position: string;
  readonly size: string;
  /** The markup without the letters and the place. */
  readonly formatting: string;
  /** Names and numbers of a chart. */
  readonly numbers: string;
}

/** What programs write beside the text and nobody sees. */
const marks = new Set(['dirty', 'err', 'smtClean']);
/** What has an id that only tells it from others. */
const identified = new Set(['cNvPr', 'creationId', 'fld']);
/** What a part needs of these isn't its own. */
const shared = new Set(['slide', 'slideLayout', 'slideMaster', 'notesSlide', 'notesMaster', 'theme']);

/** Tells the looks of the shapes of one presentation. */
export class ShapeLooks {
  readonly #builder: PptxBuilder;
  readonly #slideIds: ReadonlyMap<string, number>;
  readonly #keys = new Map<string, string>();

  constructor(builder: PptxBuilder) {
    this.#builder = builder;
    this.#slideIds = new Map(builder.getSlides().map(({ path, id }) => [path, id]));
  }

  /** An element of a part as far as it counts; `attribute` gives other values than those that are stored, or none. */
  markup(
    part: string,
    element: NativeElement,
    attribute: (element: NativeElement, name: string, value: string) => string | undefined,
    leavesOut: (element: NativeElement) => boolean = () => false,
  ): string {
    const links = new Map(linksOf(this.#builder.parts, part).map(link => [link.id, link]));
    return comparableMarkup(element, this.#builder.getPartXml(part)!, {
      attribute: (owner, name, value) => {
        const link = name.includes(':') ? links.get(value) : undefined;
        return link ? this.#targetKey(link, [part]) : attribute(owner, name, value);
      },
      leavesOut,
    });
  }

  of(slide: string, { owner }: ComparedShape): ShapeLook {
    const { frame } = owner;
    const [place] = elementsNamed(frame, 'xfrm');
    // Dates and numbers follow the day and the order of slides.
    const kept = new Set(elementsNamed(frame, 'fld').flatMap(field => elementsNamed(field, 't')));
    const counted = (element: NativeElement, name: string, value: string) =>
      marks.has(name) || (name === 'id' && identified.has(element.localName)) ? undefined : value;
    const write = (leavesOut: (element: NativeElement) => boolean) =>
      this.markup(slide, frame, counted, leavesOut);
    const numbers = () => this.#numbersOf(slide, frame);
    const words = () => this.#shownParts(slide, frame, 'diagramData').map(diagramText).join('\n');
    const pair = (name: string, ...of: string[]) =>
      of.map(each => plainAttribute(childNamed(place, name), each)).join();
    return {
      markup: write(element => kept.has(element)),
      text: textOf(frame, kept) || words(),
      position: pair('off', 'x', 'y'),
      size: pair('ext', 'cx', 'cy'),
      // Asked only of shapes that changed.
      get formatting() {
        return write(element => element === place || ['t', 'relIds'].includes(element.localName));
      },
      get numbers() {
        return numbers();
      },
    };
  }

  #numbersOf(slide: string, frame: NativeElement): string {
    return this.#shownParts(slide, frame, 'chart')
      .flatMap(part => elementsNamed(part, 'pt'))
      .map(({ xml }) => decodeSlideXmlEntities(xml.replace(/<[^>]*>/g, '')).trim())
      .map(text => (text !== '' && Number.isFinite(Number(text)) ? String(Number(text)) : text))
      .join('\n');
  }

  /** The charts or the data of diagrams that a frame shows. */
  #shownParts(slide: string, frame: NativeElement, kind: 'chart' | 'diagramData'): readonly NativeElement[] {
    const showing = [...elementsNamed(frame, 'chart'), ...elementsNamed(frame, 'relIds')];
    const ids = new Set(showing.flatMap(relationshipReferences).map(({ id }) => id));
    if (ids.size === 0) return [];
    const shown = linksOf(this.#builder.parts, slide).filter(
      link => ids.has(link.id) && link.kind.startsWith(kind),
    );
    return shown
      .map(({ target }) => this.#builder.getPartXml(target))
      .filter(text => text !== undefined)
      .map(text => rootElement(text));
  }

  /** What a link leads to, whatever its id is. */
  #targetKey({ external, kind, target }: Link, above: readonly string[]): string {
    if (external) return `external:${target}`;
    const slide = kind === 'slide' ? this.#slideIds.get(target) : undefined;
    return slide === undefined ? `part:${this.#partKey(target, above, kind)}` : `slide:${slide}`;
  }

  /** The same for parts of the same bytes that need the same. */
  #partKey(part: string, above: readonly string[], kind: string): string {
    const { parts } = this.#builder;
    const known = this.#keys.get(part);
    if (known !== undefined) return known;
    const bytes = kind === 'diagramData' ? this.#diagramBytes(part) : parts.get(part);
    if (!bytes) return `missing:${part}`;
    const own = `${crc32(bytes)}.${bytes.length}`;
    if (above.includes(part)) return own;
    const needed = linksOf(parts, part)
      .filter(link => !shared.has(link.kind))
      .map(link => `${link.id}=${this.#targetKey(link, [...above, part])}`);
    const key = needed.length > 0 ? `${own}{${needed.join()}}` : own;
    this.#keys.set(part, key);
    return key;
  }

  /** Without the id by which the data names the drawing: the slide of each version has its own. */
  #diagramBytes(part: string): Uint8Array | undefined {
    const text = this.#builder.getPartXml(part);
    if (text === undefined) return undefined;
    const attribute = (_: NativeElement, name: string, value: string) =>
      marks.has(name) || name === 'relId' ? undefined : value;
    const counted = comparableMarkup(rootElement(text), text, { attribute, leavesOut: () => false });
    return new TextEncoder().encode(counted);
  }
}

/** What a diagram's data says, a line for each paragraph. */
const diagramText = (data: NativeElement): string =>
  linesOf(elementsNamed(data, 'pt').flatMap(point => childNamed(point, 't') ?? []))
    .filter(line => line !== '')
    .join('\n');

/** In what two versions of a shape differ; nothing when they look the same. */
export function changedAspects(before: ShapeLook, after: ShapeLook): readonly ShapeAspect[] {
  if (before.markup === after.markup) return [];
  const aspects = (['text', 'position', 'size', 'formatting'] as const).filter(
    each => before[each] !== after[each],
  );
  return aspects.length > 0 ? aspects : ['formatting'];
}

/** The same where another program wrote all markup anew: only what both say in the same way counts. */
export function changedContent(
  before: ShapeLook,
  after: ShapeLook,
  places: readonly [ComparedShape, ComparedShape],
): readonly ShapeAspect[] {
  const [one, other] = places.map(({ owner }) => placeOf(owner.frame));
  const isMoved = (from: number, to: number) =>
    one !== undefined &&
    other !== undefined &&
    one.slice(from, to).some((value, at) => !isNear(value, other[from + at]!));
  return [
    ...(before.text === after.text ? [] : (['text'] as const)),
    ...(isMoved(0, 2) ? (['position'] as const) : []),
    ...(isMoved(2, 4) ? (['size'] as const) : []),
    ...(before.numbers === after.numbers ? [] : (['formatting'] as const)),
  ];
}
