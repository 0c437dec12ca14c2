// What a shape shows, so that two versions of it can be compared.
import { crc32 } from '#core/bytes/codecs.ts';
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { type Link, linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { comparableMarkup } from '#pptx/stored/markup/comparable.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { identityElement } from '#pptx/stored/shape-index/identity.ts';
import type { ShapeAspect } from './revisions.ts';
import type { ComparedShape } from './same-things.ts';

export interface ShapeLook {
  /** All that counts. */
  readonly markup: string;
  readonly text: string;
  readonly position: string;
  readonly size: string;
  /** The markup without the letters and the place. */
  readonly formatting: string;
}

/** What programs write beside the text and nobody sees. */
const marks = new Set(['dirty', 'err', 'smtClean']);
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
    const identity = identityElement(frame);
    const [place] = elementsNamed(frame, 'xfrm');
    // Dates and numbers follow the day and the order of slides.
    const kept = new Set(elementsNamed(frame, 'fld').flatMap(field => elementsNamed(field, 't')));
    const counted = (element: NativeElement, name: string, value: string) =>
      marks.has(name) || (element === identity && name === 'id') ? undefined : value;
    const write = (leavesOut: (element: NativeElement) => boolean) =>
      this.markup(slide, frame, counted, leavesOut);
    const pair = (name: string, ...of: string[]) =>
      of.map(each => plainAttribute(childNamed(place, name), each)).join();
    return {
      markup: write(element => kept.has(element)),
      text: textOf(frame, kept),
      position: pair('off', 'x', 'y'),
      size: pair('ext', 'cx', 'cy'),
      // Asked only of shapes that changed.
      get formatting() {
        return write(element => element === place || element.localName === 't');
      },
    };
  }

  /** What a link leads to, whatever its id is. */
  #targetKey({ external, kind, target }: Link, above: readonly string[]): string {
    if (external) return `external:${target}`;
    const slide = kind === 'slide' ? this.#slideIds.get(target) : undefined;
    return slide === undefined ? `part:${this.#partKey(target, above)}` : `slide:${slide}`;
  }

  /** The same for parts of the same bytes that need the same. */
  #partKey(part: string, above: readonly string[]): string {
    const { parts } = this.#builder;
    const known = this.#keys.get(part);
    if (known !== undefined) return known;
    const bytes = parts.get(part);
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
}

/** A line for each paragraph. */
export function textOf(shape: NativeElement, without: ReadonlySet<NativeElement> = new Set()): string {
  const letters = (paragraph: NativeElement) =>
    elementsNamed(paragraph, 't')
      .filter(each => !without.has(each))
      .map(({ xml }) => decodeSlideXmlEntities(xml.replace(/<[^>]*>/g, '')))
      .join('');
  const bodies = elementsNamed(shape, 'txBody');
  return bodies.flatMap(body => body.children.filter(each => each.localName === 'p').map(letters)).join('\n');
}

/** In what two versions of a shape differ; nothing when they look the same. */
export function changedAspects(before: ShapeLook, after: ShapeLook): readonly ShapeAspect[] {
  if (before.markup === after.markup) return [];
  const aspects = (['text', 'position', 'size', 'formatting'] as const).filter(
    each => before[each] !== after[each],
  );
  return aspects.length > 0 ? aspects : ['formatting'];
}
