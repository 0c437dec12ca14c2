// Reads a presentation piece by piece: each slide when it is asked for, layouts and masters when a slide needs them.
import { attr, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { readClips } from '#pptx/animations/read-clips.ts';
import { canChangeEffects, readEffects } from '#pptx/animations/read-effects.ts';
import type { DeckModel, MediaEntry } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout, SlideMaster } from '#pptx/deck-model/slide.ts';
import type { ColorMap } from '#pptx/deck-model/theme.ts';
import { readLinks } from '#pptx/reading/links/read-links.ts';
import { DeckOutline } from '#pptx/reading/package/deck-outline.ts';
import { DeckPackage, type ListedPart } from '#pptx/reading/package/deck-package.ts';
import type { DeckContext, PartContext } from '#pptx/reading/part-context.ts';
import { PictureStore } from '#pptx/reading/pictures/picture-store.ts';
import { type ReadRecords, RecordKeeper } from '#pptx/reading/reuse/read-records.ts';
import { readShapes } from '#pptx/reading/shapes/read-shapes.ts';
import { inheritedBackground, readBackground } from '#pptx/reading/slides/backgrounds.ts';
import { CommentReader } from '#pptx/reading/slides/comments.ts';
import { inheritedEffects } from '#pptx/reading/slides/inherited-effects.ts';
import { colorMapOverride, LayoutLayer, MasterLayer } from '#pptx/reading/slides/layers.ts';
import { readNotes } from '#pptx/reading/slides/notes.ts';
import { readOlderInk } from '#pptx/reading/slides/older-ink.ts';
import { readTransition } from '#pptx/reading/slides/transition.ts';
import { TableStyles } from '#pptx/reading/tables/table-styles.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { emuPerPoint } from '#types/units.ts';
import { readSettings } from './settings.ts';

export interface ParseOptions {
  /** Puts pictures into `media` instead of writing them into the records as base64. */
  readonly mediaBytes?: boolean;
  /** Leaves the shapes of layouts that no slide uses for later. */
  readonly lazyLayouts?: boolean;
}

const defaultSize = { cx: 12_192_000, cy: 6_858_000 };

/** One presentation while it is being read. All records that it gives stay as they are. */
export class DeckReader {
  readonly #deck: DeckContext;
  readonly #options: ParseOptions;
  readonly #comments: CommentReader;
  readonly #outline: DeckOutline;
  readonly #records: RecordKeeper;
  readonly #masterLayers = new Map<string, MasterLayer>();
  readonly #layoutLayers = new Map<string, LayoutLayer>();
  readonly #layoutRecords = new Map<string, SlideLayout>();
  readonly #usedLayouts = new Set<string>();

  /** Takes over from `before` what still holds. Fails when the parts hold no presentation. */
  constructor(parts: PartMap, options: ParseOptions = {}, before?: ReadRecords) {
    const source = new DeckPackage(parts);
    this.#options = options;
    this.#outline = new DeckOutline(source);
    this.#records = new RecordKeeper(this.#outline, String(options.mediaBytes === true), before);
    this.#comments = new CommentReader(source);
    const slidePaths = this.#outline.slides.map(slide => slide.path);
    this.#deck = {
      package: source,
      pictures: new PictureStore(source, options.mediaBytes === true),
      slidePaths,
      links: (properties, path) => readLinks(properties, { package: source, slidePaths, path }),
      tableStyles: new TableStyles(source),
    };
  }

  get slideCount(): number {
    return this.#outline.slides.length;
  }

  /** What this reading leaves for the next one of the same presentation; to be asked for when it is through. */
  left(): ReadRecords {
    return this.#records.left();
  }

  /** Whether the slide at a position reads as it did in the version before, wherever it stood there. */
  isSameSlide(index: number): boolean {
    return this.#records.isSame(this.#outline.slides[index]!.path);
  }

  /** The slide at a position of the deck. One whose part is missing or holds no slide comes out empty. */
  slide(index: number): Slide {
    const path = this.#outline.slides[index]?.path;
    if (path === undefined) throw new RangeError(`The presentation has no slide ${index + 1}`);
    const earlier = this.#records.earlier('slide', path);
    if (earlier) {
      this.#usedLayouts.add(this.#outline.layoutOf(path));
      this.#deck.pictures.meet(earlier);
    }
    const slide = earlier ? { ...earlier, index } : this.#readSlide(path, this.stub(index));
    if (!slide.unreadable) this.#records.keep('slide', path, slide);
    return slide;
  }

  #readSlide(path: string, head: Slide): Slide {
    const root = this.#deck.package.treeOnce(path);
    if (root?.name !== 'sld') {
      const unreadable = this.#deck.package.parts.has(path) ? 'damaged' : 'missing';
      return { ...head, stub: undefined, unreadable } as Slide;
    }
    const override = colorMapOverride(root);
    const layout = this.#layoutOf(path, override);
    const context: PartContext = { ...layout.context, path };
    const name = attr(child(root, 'cSld'), 'name');
    const transition = readTransition(root, context);
    const animations = readEffects(root, context.colors);
    const clips = readClips(root);
    const notes = readNotes(this.#deck.package, path, master => this.#master(master));
    const comments = this.#comments.comments(path);
    const layoutId = this.#outline.layouts.get(layout.path)?.listed.number;
    const surroundings = layout.surroundings(context);
    const tree = child(child(root, 'cSld'), 'spTree');
    const shapes = readShapes(tree, surroundings);
    const hidesGraphics = booleanAttr(root, 'showMasterSp') === false;
    const inheritedAnimations = inheritedEffects(layout, { tree, shapes, hidesGraphics });
    const ink = readOlderInk(surroundings);
    const { stub: _, ...place } = head;
    return {
      ...place,
      ...(name && { name }),
      ...(layoutId !== undefined && { layoutId }),
      hidden: booleanAttr(root, 'show') === false,
      shapes,
      ...(ink.length > 0 && { ink }),
      ...(override && { colorMap: override }),
      ...inheritedBackground(readBackground(root, context), layout.background),
      ...(hidesGraphics && { hideBackgroundGraphics: true }),
      ...(transition && { transition }),
      ...(animations.length > 0 && { animations }),
      ...(inheritedAnimations.length > 0 && { inheritedAnimations }),
      ...(!canChangeEffects(root) && { animationsFixed: true as const }),
      ...(clips.length > 0 && { clips }),
      ...(notes && { notes }),
      ...(comments && { comments }),
    };
  }

  /**
   * The shapes of a slide, layout or master as they come out there, from a document element of the caller's: an edit
   * asks for one shape without reading all others.
   */
  shapesIn(path: string, root: XmlNode): SlideShape[] {
    const tree = child(child(root, 'cSld'), 'spTree');
    if (root.name === 'sldMaster') return readShapes(tree, this.#master(path).surroundings);
    if (root.name === 'sldLayout') return readShapes(tree, this.#layout(path).ownSurroundings);
    const layout = this.#layoutOf(path, colorMapOverride(root));
    return readShapes(tree, layout.surroundings({ ...layout.context, path }));
  }

  /** The picture in a part, as it is stored; nothing when there is none. */
  picture(path: string): MediaEntry | undefined {
    return this.#deck.pictures.stored(path);
  }

  /** The place of a slide that isn't read yet. */
  stub(index: number): Slide {
    const listed = this.#outline.slides[index]!;
    return {
      index,
      ...(listed.number !== undefined && { sldId: listed.number }),
      partPath: listed.path,
      hidden: false,
      shapes: [],
      stub: true,
    };
  }

  #master(path: string, colorMap?: ColorMap): MasterLayer {
    const key = path + (colorMap ? JSON.stringify(colorMap) : '');
    let layer = this.#masterLayers.get(key);
    if (layer === undefined)
      this.#masterLayers.set(key, (layer = new MasterLayer(path, this.#deck, colorMap)));
    return layer;
  }

  /** The layout behind a slide. */
  #layoutOf(slidePath: string, override: ColorMap | undefined): LayoutLayer {
    const path = this.#outline.layoutOf(slidePath);
    this.#usedLayouts.add(path);
    return this.#layout(path, override);
  }

  #layout(path: string, override?: ColorMap): LayoutLayer {
    const key = path + (override ? JSON.stringify(override) : '');
    let layer = this.#layoutLayers.get(key);
    if (layer === undefined) {
      const master = this.#outline.masterOf(path);
      const colorMap = override ?? colorMapOverride(this.#deck.package.tree(path));
      this.#layoutLayers.set(key, (layer = new LayoutLayer(path, this.#master(master, colorMap))));
    }
    return layer;
  }

  /** A master's layouts, all read. */
  layoutsOf(masterPath: string): SlideLayout[] {
    return [...this.#outline.layouts]
      .filter(([, { master }]) => master === masterPath)
      .map(([path]) => this.#layoutRecord(path, false));
  }

  #layoutRecord(path: string, lazily: boolean): SlideLayout {
    const known = this.#layoutRecords.get(path);
    if (known !== undefined) return known;
    const { listed } = this.#outline.layouts.get(path)!;
    if (lazily && !this.#usedLayouts.has(path)) return lazyLayout(this.#layout(path), listed);
    const earlier = this.#records.earlier('layout', path);
    if (earlier) this.#deck.pictures.meet(earlier);
    const record = earlier ?? this.#layout(path).record(listed);
    this.#layoutRecords.set(path, record);
    this.#records.keep('layout', path, record);
    return record;
  }

  #masterRecord(listed: ListedPart): SlideMaster {
    const earlier = this.#records.earlier('master', listed.path);
    if (earlier) this.#deck.pictures.meet(earlier);
    const record = earlier ?? this.#master(listed.path).record(listed);
    this.#records.keep('master', listed.path, record);
    return record;
  }

  /** The deck around slides that were read already; those left out stay to be read. */
  deck(slides: readonly Slide[]): DeckModel {
    const source = this.#deck.package;
    const size = child(source.presentation, 'sldSz');
    const firstMaster = this.#master(this.#outline.masters[0]?.path ?? '');
    const layouts = [...this.#outline.layouts.keys()].map(path =>
      this.#layoutRecord(path, this.#options.lazyLayouts === true),
    );
    const masters = this.#outline.masters.map(listed => this.#masterRecord(listed));
    const notesPath = source.related(source.mainPath, 'notesMaster');
    const notesMaster = notesPath && source.tree(notesPath) && this.#masterRecord({ path: notesPath });
    const damagedParts = source.damagedParts();
    const media = this.#deck.pictures.media();
    return {
      slides: this.#outline.slides.map((_, index) => slides[index] ?? this.stub(index)),
      layouts,
      masters,
      dimensions: {
        width: numberAttr(size, 'cx', defaultSize.cx) / emuPerPoint,
        height: numberAttr(size, 'cy', defaultSize.cy) / emuPerPoint,
      },
      theme: firstMaster.theme,
      ...(notesMaster && { notesMaster }),
      ...readSettings(source, this.#outline.slides),
      ...(damagedParts.length > 0 && { damagedParts }),
      ...(media && { media }),
    };
  }
}

function lazyLayout(layer: LayoutLayer, listed: ListedPart): SlideLayout {
  return {
    ...layer.head(listed),
    shapes: [],
    ownShapes: [],
    masterPlaceholderShapes: [],
    colorMapInheritedFromMaster: true,
    hideBackgroundGraphics: false,
    backgroundInheritedFromMaster: true,
    lazy: true,
  };
}
