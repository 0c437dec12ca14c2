// A presentation that is being changed: its parts, and the lists that hold it together.
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { childNamed, plainAttribute } from './find-elements.ts';
import { linkedPart, linksOf } from './package-links.ts';
import { relationshipIdOf, type SlideEntry, slideEntries } from './slide-list.ts';

/** A layout as galleries and edits name it. */
export interface CatalogLayout {
  /** Its registration id, as text. */
  readonly id: string;
  readonly name: string;
  readonly partPath: string;
}

export interface CatalogMaster extends CatalogLayout {
  readonly layouts: readonly CatalogLayout[];
}

/**
 * The parts of one presentation, for one batch of changes. Bytes are never changed in place, so a copy of `parts` is
 * a snapshot of the whole.
 */
export class PptxBuilder {
  readonly parts: PartMap;
  readonly presentationPartPath: string;

  /** Fails when the parts hold no presentation. `presentation` is its part where the package's own links miss it. */
  constructor(parts: PartMap, presentation?: string) {
    this.parts = parts;
    if (!parts.has('/_rels/.rels')) throw new Error('Invalid PPTX: missing /_rels/.rels');
    const main = presentation ?? linkedPart(parts, '/', 'officeDocument');
    if (main === undefined) throw new Error('Invalid PPTX: no officeDocument relationship');
    this.presentationPartPath = main;
  }

  /** From the file of a presentation. */
  static fromBuffer(bytes: Uint8Array): PptxBuilder {
    return new PptxBuilder(readPackage(bytes));
  }

  getPartXml(path: string): string | undefined {
    return getPartXml(this.parts, path);
  }

  setPartXml(path: string, xml: string): void {
    setPartXml(this.parts, path, xml);
  }

  getPresentationXml(): string {
    return this.getPartXml(this.presentationPartPath)!;
  }

  setPresentationXml(xml: string): void {
    if (xml !== this.getPresentationXml()) this.setPartXml(this.presentationPartPath, xml);
  }

  /** The entries of the slide list whose slide is in the package, each with its part. */
  getSlides(): (SlideEntry & { readonly path: string })[] {
    const links = new Map(linksOf(this.parts, this.presentationPartPath).map(link => [link.id, link]));
    return slideEntries(this.getPresentationXml()).flatMap(entry => {
      const link = links.get(entry.relationshipId);
      return link === undefined || link.external ? [] : [{ ...entry, path: link.target }];
    });
  }

  /** The slides' parts in the order of the deck. */
  getSlidePartPaths(): string[] {
    return this.getSlides().map(slide => slide.path);
  }

  /** All masters with their layouts, in registration order. */
  getSlideMasterCatalog(): CatalogMaster[] {
    return this.#registered(this.presentationPartPath, 'sldMasterIdLst').map(master => ({
      ...master,
      layouts: this.#registered(master.partPath, 'sldLayoutIdLst'),
    }));
  }

  #registered(owner: string, list: string): CatalogLayout[] {
    const links = linksOf(this.parts, owner).filter(link => !link.external && this.parts.has(link.target));
    const root = readable(this.getPartXml(owner));
    // A damaged master lists nothing, but its links still lead to its layouts.
    if (root === undefined)
      return links.filter(({ kind }) => kind === 'slideLayout').map(({ target }) => this.#entry('', target));
    const linked = new Map(links.map(({ id, target }) => [id, target]));
    return (childNamed(root, list)?.children ?? []).flatMap(entry => {
      const part = linked.get(relationshipIdOf(entry));
      return part === undefined ? [] : [this.#entry(plainAttribute(entry, 'id') ?? '', part)];
    });
  }

  #entry(id: string, partPath: string): CatalogLayout {
    return { id, name: this.#nameOf(partPath), partPath };
  }

  /** A layout's or master's own name; a master without one is known by its theme's. */
  #nameOf(path: string): string {
    const root = readable(this.getPartXml(path));
    const own = readAttributes(childNamed(root, 'cSld')?.xml ?? '').name;
    if (own || root?.localName !== 'sldMaster') return own ?? '';
    const theme = linkedPart(this.parts, path, 'theme');
    return theme === undefined
      ? ''
      : (readAttributes(readable(this.getPartXml(theme))?.xml ?? '').name ?? '');
  }
}

/** A damaged master or layout doesn't keep anybody from working with the others. */
function readable(text: string | undefined): NativeElement | undefined {
  try {
    return text === undefined ? undefined : rootElement(text);
  } catch {
    return undefined;
  }
}
