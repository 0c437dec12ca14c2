// Which slides, layouts and masters a presentation lists, and which of them stand on which.
import type { DeckPackage, ListedPart } from './deck-package.ts';

export interface ListedLayout {
  readonly listed: ListedPart;
  /** The path of its master. */
  readonly master: string;
}

export class DeckOutline {
  readonly package: DeckPackage;
  readonly slides: readonly ListedPart[];
  readonly masters: readonly ListedPart[];
  /** By their paths, those of the first master first. */
  readonly layouts: ReadonlyMap<string, ListedLayout>;
  readonly #listedSlides: ReadonlyMap<string, ListedPart>;

  constructor(source: DeckPackage) {
    this.package = source;
    this.slides = source.slides();
    this.masters = source.masters();
    this.layouts = new Map(
      this.masters.flatMap(({ path: master }) =>
        source.layouts(master).map(listed => [listed.path, { listed, master }] as const),
      ),
    );
    this.#listedSlides = new Map(this.slides.map(slide => [slide.path, slide]));
  }

  /** The layout of a slide; an empty path for a slide without one, as some programs write them. */
  layoutOf(slidePath: string): string {
    return this.package.related(slidePath, 'slideLayout') ?? '';
  }

  /** The master of a layout. What has none stands on the first. */
  masterOf(layoutPath: string): string {
    return (
      this.layouts.get(layoutPath)?.master ??
      this.package.related(layoutPath, 'slideMaster') ??
      this.masters[0]?.path ??
      ''
    );
  }

  /** A slide, layout or master, and behind it what it stands on. */
  layers(path: string): readonly ListedPart[] {
    const slide = this.#listedSlides.get(path);
    if (slide) return [slide, ...this.#layoutLayers(this.layoutOf(path))];
    const master = this.masters.find(each => each.path === path);
    return master ? [master] : this.#layoutLayers(path);
  }

  #layoutLayers(path: string): readonly ListedPart[] {
    return [this.layouts.get(path)?.listed ?? { path }, { path: this.masterOf(path) }];
  }
}
