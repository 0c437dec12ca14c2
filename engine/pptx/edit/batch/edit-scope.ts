// What the operations of one batch share: the presentation as it stands, and the names that they gave to new things.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { canonicalPartPath, getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import type { OperationHead, PptxEditOperation } from './operation.ts';
import { slidesDeletedBy } from './plan-order.ts';

export class EditScope {
  readonly builder: PptxBuilder;
  /** The package as it was before the batch. */
  readonly original: PartMap;
  readonly #partNames = new Map<string, string>();
  readonly #shapeIds = new Map<string, string>();
  readonly #waiting: PptxEditOperation[];

  constructor(builder: PptxBuilder, original: PartMap, operations: readonly PptxEditOperation[] = []) {
    this.builder = builder;
    this.original = original;
    this.#waiting = [...operations];
  }

  /** Tells that the next operation of the batch begins. */
  begin(): void {
    this.#waiting.shift();
  }

  /** The masters that operations still to come need: they stay also when no slide is on them for a while. */
  neededMasters(): Set<string> {
    const catalog = this.builder.getSlideMasterCatalog();
    const needed = this.#waiting.flatMap((operation): string[] => {
      const { type, layoutPath, layoutId, slideMasterId } = operation;
      if (type !== 'deck.insertSlide' && type !== 'deck.changeLayout') return [];
      const isMeant = (layout: { readonly id: string; readonly partPath: string }) =>
        typeof layoutPath === 'string' ? layout.partPath === this.part(layoutPath) : layout.id === layoutId;
      const found = catalog.filter(
        master => (!slideMasterId || master.id === slideMasterId) && master.layouts.some(isMeant),
      );
      return found.length === 1 ? [found[0]!.partPath] : [];
    });
    return new Set(needed);
  }

  /** The slides that operations still to come delete. */
  doomedSlides(): ReadonlySet<string> {
    return slidesDeletedBy(this.#waiting, this.builder.getSlidePartPaths());
  }

  get parts(): PartMap {
    return this.builder.parts;
  }

  /** The part of a slide, counted from 0. Fails when the deck has no such slide. */
  slide(index: number): string {
    const path = this.builder.getSlidePartPaths()[index];
    if (path === undefined || !this.parts.has(path)) throw new Error(`Slide ${index} does not exist`);
    return path;
  }

  /** The part that an operation edits: its target, else its slide. */
  partOf({ target, slideIndex }: OperationHead): string {
    if (target === undefined) return this.slide(slideIndex);
    const path = this.part(target.partPath);
    if (!this.parts.has(path)) throw new Error(`Part not found: ${path}`);
    return path;
  }

  /** The part that stands for a name planned by an earlier operation, or the one of that very name. */
  part(planned: string): string {
    const path = canonicalPartPath(planned);
    return this.#partNames.get(path) ?? path;
  }

  /** Has later operations find a part under the name that was planned for it. */
  namePart(planned: string, path: string): void {
    this.#partNames.set(canonicalPartPath(planned), path);
  }

  /** A shape's id on its part; the one asked for may have been taken when the shape was made. */
  shapeId(part: string, id: string): string {
    return this.#shapeIds.get(`${part}#${id}`) ?? id;
  }

  /** Has later operations find a new shape under the id that was asked for. */
  nameShape(part: string, asked: string | null | undefined, id: string): void {
    if (asked) this.#shapeIds.set(`${part}#${asked}`, id);
  }

  /** The text of a part that must be there. */
  text(part: string): string {
    const text = getPartXml(this.parts, part);
    if (text === undefined) throw new Error(`Part not found: ${part}`);
    return text;
  }

  /** Stores a part's text when it differs from the one that it had. */
  write(part: string, before: string, after: string): void {
    if (after !== before) setPartXml(this.parts, part, after);
  }

  /** Rewrites the text of a part. */
  rewrite(part: string, change: (text: string) => string): void {
    const text = this.text(part);
    this.write(part, text, change(text));
  }
}
